/*
 * Asks a test service, without signing in, which spellings of a business it recognizes.
 */
import assert from 'node:assert/strict';
import { after, it } from 'node:test';
import { openService } from '../testing/service.ts';

const service = await openService();
const { visitor } = service;
after(() => service.close());

it('a business is found by its name, client area name or web address', async () => {
  // A refused name has no `success` in its reply, which becomes false here.
  const isKnown = async (client_area: string) =>
    Boolean((await visitor.get('check_client_area', { client_area })).success);
  const names = [
    'northlane',
    'Northlane Strength',
    'northlane  strength ',
    'https://northlane.korvanta.example.com/',
    'http://northlane.localhost:4200',
  ];
  for (const name of names) assert.equal(await isKnown(name), true, name);
  // Parts of a name and the bare domain mustn't match, nor input without any letters.
  for (const name of ['north', 'Strength', 'korvanta.example.com', '.'])
    assert.equal(await isKnown(name), false, name);
});
