/*
 * Builds codes from `byMode` and starts them with `codesOf`, to check that a mode without rights
 * of its own is accepted only where the code's rights restrict it.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import type { Handler, Rights } from './area.ts';
import { byMode } from './list.ts';
import { codesOf } from './protocol.ts';

it("the service doesn't start if a mode is open to every trainer by default", () => {
  const run: Handler = () => undefined;
  const start = (rights: Rights, modes: Parameters<typeof byMode>[0]) =>
    codesOf([{ codes: { rooms: { ...rights, set: byMode(modes) } } }]);
  const open = [{ needs: [] }, { reads: 'ROOMS', writes: [] }];
  const restricted = [{ needs: 'ROOMS' }, { reads: [], writes: ['ROOMS'] }, { who: 'client' }] as const;
  // A bare handler as `edit` makes `byMode` set `wantsRight`; the next loop differs only in giving
  // `edit` its own `needs`.
  for (const rights of open) assert.throws(() => start(rights, { get: { needs: [], run }, edit: run }));
  for (const rights of open) start(rights, { get: { needs: [], run }, edit: { needs: 'ROOMS', run } });
  for (const rights of restricted) start(rights, { get: run, edit: run });
});
