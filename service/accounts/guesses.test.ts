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
  const { close, visitor } = await openService({
    now: () => clock,
    wait: () => Promise.resolve(),
    fill: (filled) => (service = filled),
  });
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

    // Whoever has a business with the same address signs in there, and is no nearer to the others who have it.
    const own = {
      email: 'manager@example.com',
      password: 'first-of-mine',
      password_confirm: 'first-of-mine',
    };
    const more = { first: 'Eve', last: 'Moss', country_id: '36', currency: 'AUD', webaddr: 'eve' };
    await visitor.set('register_business', { ...own, ...more });
    const session = await visitor.signIn(own.email, own);
    let longest = 0;
    for (let time = 0; time < 3; time++) {
      const phone = `E${time}`;
      assert.ok((await signIn('cafe', phone, own.password, own.email)).isIn);
      for (let guess = 0; guess < 5; guess++)
        longest = Math.max(longest, (await signIn('cafe', phone, 'a-guess', own.email)).waited);
    }
    assert.ok(longest > 0);
    longest = 0;
    let old_password = own.password;
    for (let time = 0; time < 12; time++) {
      const new_password = `a-guess-${time}`;
      const change = { old_password, new_password, new_password_confirm: new_password };
      assert.ok((await session.set('update_user_profile', { new_password: change })).success);
      longest = Math.max(longest, (await signIn('bar', 'E9', new_password, own.email)).waited);
      old_password = new_password;
    }
    assert.ok(longest > 0);
  } finally {
    await close();
  }
});
