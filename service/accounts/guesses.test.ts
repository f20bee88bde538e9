import assert from 'node:assert/strict';
import { it } from 'node:test';
import { openService } from '../testing/service.ts';
import { Guesses } from './guesses.ts';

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
  const { visitor, close } = await openService({ now: () => new Date(2026, 2, 10, 8) });
  const timed = async (work: () => Promise<unknown>) => {
    const started = performance.now();
    await work();
    return performance.now() - started;
  };
  try {
    const email = 'owner@example.com';
    const phone = { remember_me: 1, device_token: 'C31' };
    await visitor.signIn(email, phone);
    const guess = () => visitor.login({ email, password: 'a-guess', device_token: 'C32' });
    for (let time = 0; time < 13; time++) await guess();
    assert.ok((await timed(guess)) >= 500);
    assert.ok((await timed(() => visitor.signIn(email, phone))) < 500);
    assert.ok((await timed(() => visitor.signIn('client@example.com'))) < 500);
  } finally {
    await close();
  }
});
