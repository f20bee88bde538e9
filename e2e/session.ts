/*
 * Signs a user in through the service's login address, without opening the app, and arranges the
 * answer as a Playwright storage state, so that a browser context given it starts out signed in.
 */
import { demoPassword } from '../service/demo/logins.ts';

interface LoginResult {
  readonly token: string;
  readonly module: string;
  readonly user: object;
}

/** The stored data of a phone on which this user is signed in. */
export async function sessionOf(url: string, email: string) {
  const login = await fetch(`${url}/hapi/login/`, {
    method: 'POST',
    body: JSON.stringify({ email, password: demoPassword }),
  });
  const { result } = (await login.json()) as { result: LoginResult };
  const { token, module, user } = result;
  const stored = {
    korvanta_token: token,
    korvanta_module: module,
    korvanta_user_logined: JSON.stringify({ ...user, is_client: module === 'client' }),
  };
  // Playwright takes local storage as a list of name and value pairs, not as an object.
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }));
  return { cookies: [], origins: [{ origin: url, localStorage }] };
}
