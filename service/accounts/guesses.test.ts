/*
 * Tests the delays after wrong guesses, first on `Guesses` alone, then with `guessGuard` around
 * real calls of `login`. The clock and the wait function are passed in, so delays are added up
 * instead of slept through. Counters persist within a test, so the order of its steps matters.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { openService } from '../testing/service.ts';
import { guessGuard, Guesses, LOGIN } from './guesses.ts';
import { login } from './login.ts';

it('each further wrong guess waits longer, without delaying others', async () => {
  let now = 0;
  let waited = 0;
  const guesses = new Guesses(
    10,
    () => now,
    (ms) => {
      // The clock moves in a later microtask, as a real wait would also end after the call.
      waited += ms;
      return Promise.resolve().then(() => void (now += ms));
    },
  );
  const guess = async (name: string, times: number) => {
    const before = waited;
    for (let time = 0; time < times; time++) if (await guesses.waitForTurn(name)) guesses.addMiss(name);
    return waited - before;
  };
  // The tenth guess sees 9 misses, which is still below the 10 free ones.
  assert.equal(await guess('one', 10), 0);
  const [first, second] = [await guess('one', 20), await guess('one', 20)];
  assert.ok(first > 10_000 && second > 2 * first, `${first} ms, then ${second} ms`);
  assert.equal(await guess('other', 10), 0);
  // Ten hours take off up to 100 misses, more than the 50 made so far.
  now += 3_600_000 * 10;
  assert.equal(await guess('one', 10), 0);

  const flooded = new Guesses(
    0,
    () => now,
    () => Promise.resolve(),
  );
  // One miss with none free spaces the turns 200 ms apart. Starts more than 10,000 ms ahead are
  // turned down, so 51 of the 500 calls get a turn.
  flooded.addMiss('one');
  const turns = await Promise.all(Array.from({ length: 500 }, () => flooded.waitForTurn('one')));
  assert.ok(turns.filter((mayTry) => mayTry).length < 100);
});

it("guessing a password delays neither its owner's phone nor other people", async () => {
  let service: Service | undefined;
  // The clock doesn't advance, as a slow test run would otherwise use up the waiting time.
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
    /** Signs in, and returns how long the reply was delayed. */
    const signIn = async (
      source: string,
      device_token: string,
      password: string,
      email = 'owner@example.com',
    ) => {
      waited = 0;
      const body = { email, password, device_token, remember_me: 1 };
      // The cast is needed because the check above doesn't narrow a `let` inside a closure.
      const answer = () => login(service as Service, body);
      const reply = (await guard(LOGIN, source, body, answer)) as { error?: true };
      return { waited, isSignedIn: !reply.error };
    };
    const immediate = { waited: 0, isSignedIn: true };
    // This sign-in makes C31 a remembered device, which the later steps rely on.
    assert.deepEqual(await signIn('home', 'C31', demoPassword), immediate);
    for (let time = 0; time < 13; time++) await signIn('gym', 'C32', 'a-guess');
    assert.ok((await signIn('gym', 'C32', 'a-guess')).waited > 0);
    // The key of a remembered device contains the device instead of the source, so the misses at
    // the gym don't count for it.
    assert.deepEqual(await signIn('gym', 'C31', demoPassword), immediate);
    assert.deepEqual(await signIn('home', 'C33', demoPassword), immediate);
    assert.deepEqual(await signIn('gym', 'C32', demoPassword, 'client@example.com'), immediate);
    // The right password still works on an unknown device there, but may be delayed, so only the
    // sign-in is checked.
    assert.ok((await signIn('gym', 'C34', demoPassword)).isSignedIn);

    // An attacker gets no extra guesses by registering a business with the victim's email address.
    const attacker = {
      email: 'manager@example.com',
      password: 'first-of-mine',
      password_confirm: 'first-of-mine',
    };
    const more = { first: 'Eve', last: 'Moss', country_id: '36', currency: 'AUD', webaddr: 'eve' };
    await visitor.set('register_business', { ...attacker, ...more });
    const session = await visitor.signIn(attacker.email, attacker);
    let longest = 0;
    // The other account with this email address isn't remembered on these phones. Its misses are
    // counted by source, so they add up across phones: 3 × 6 = 18, more than the 10 free ones.
    for (let time = 0; time < 3; time++) {
      const phone = `E${time}`;
      assert.ok((await signIn('cafe', phone, attacker.password, attacker.email)).isSignedIn);
      for (let guess = 0; guess < 5; guess++)
        longest = Math.max(longest, (await signIn('cafe', phone, 'a-guess', attacker.email)).waited);
    }
    assert.ok(longest > 0);
    longest = 0;
    let old_password = attacker.password;
    // Each sign-in is correct for one account but a miss for the other. The 11th sees 10 misses
    // and only sets the next start, so the 12th is the first to wait. Fewer rounds would show no
    // delay.
    for (let time = 0; time < 12; time++) {
      const new_password = `a-guess-${time}`;
      const change = { old_password, new_password, new_password_confirm: new_password };
      assert.ok((await session.set('update_user_profile', { new_password: change })).success);
      longest = Math.max(longest, (await signIn('bar', 'E9', new_password, attacker.email)).waited);
      old_password = new_password;
    }
    assert.ok(longest > 0);
  } finally {
    await close();
  }
});
