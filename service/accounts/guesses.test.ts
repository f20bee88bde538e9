import assert from 'node:assert/strict';
import { it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { openService } from '../testing/service.ts';
import { guessGuard, Guesses, LOGIN } from './guesses.ts';
import { login } from './login.ts';

it('lets people mistype, and makes who goes on guessing wait longer and longer, alone', async () => {
  let now = 0;
  let waited = 0;
  const guesses = new Guesses(
    10,
    () => now,
    (ms) => {
      waited += ms;
      return Promise.resolve().then(() => void (now += ms));
    },
  );
  const guess = async (name: string, times: number) => {
    const before = waited;
    for (let time = 0; time < times; time++) if (await guesses.turn(name)) guesses.missed(name);
    return waited - before;
  };
  assert.equal(await guess('one', 10), 0);
  const [first, second] = [await guess('one', 20), await guess('one', 20)];
  assert.ok(first > 10_000 && second > 2 * first, `${first} ms, then ${second} ms`);
  assert.equal(await guess('other', 10), 0);
  now += 3_600_000 * 10;
  assert.equal(await guess('one', 10), 0);

  const flooded = new Guesses(
    0,
    () => now,
    () => Promise.resolve(),
  );
  flooded.missed('one');
  const turns = await Promise.all(Array.from({ length: 500 }, () => flooded.turn('one')));
  assert.ok(turns.filter((mayTry) => mayTry).length < 100);
});

it('slows who guesses a password, and neither its owner on their own phone nor anybody else', async () => {
  let service: Service | undefined;
  // Its clock stands still, or a busy machine would have waited enough already.
  const clock = new Date();
  const { close } = await openService({ now: () => clock, fill: (filled) => (service = filled) });
  try {
    assert.ok(service);
    let waited = 0;
    const guard = guessGuard(service, (ms) => Promise.resolve((waited += ms)));
    /** How long somebody had to wait for the answer. */
    const signIn = async (
      source: string,
      device_token: string,
      password: string,
      email = 'owner@example.com',
    ) => {
      waited = 0;
      const body = { email, password, device_token, remember_me: 1 };
      const answer = () => login(service as Service, body);
      const reply = (await guard(LOGIN, source, body, answer)) as { error?: true };
      return { waited, isIn: !reply.error };
    };
    const welcome = { waited: 0, isIn: true };
    assert.deepEqual(await signIn('home', 'C31', demoPassword), welcome);
    for (let time = 0; time < 13; time++) await signIn('gym', 'C32', 'a-guess');
    assert.ok((await signIn('gym', 'C32', 'a-guess')).waited > 0);
    assert.deepEqual(await signIn('gym', 'C31', demoPassword), welcome);
    assert.deepEqual(await signIn('home', 'C33', demoPassword), welcome);
    assert.deepEqual(await signIn('gym', 'C32', demoPassword, 'client@example.com'), welcome);
    assert.ok((await signIn('gym', 'C34', demoPassword)).isIn);
  } finally {
    await close();
  }
});
