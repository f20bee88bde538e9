/*
 * Tests that a failed load is repeated and a successful one is shared.
 */
import { fetchLater, later } from './later';

it('fetches once, and again only what could not be fetched', async () => {
  const load = vi.fn(() => Promise.resolve('code')).mockRejectedValueOnce(new Error('offline'));
  const get = later(load);
  await fetchLater();
  expect(await Promise.all([get(), get()])).toEqual(['code', 'code']);
  // One failed call by `fetchLater`, and one that both `get` calls share.
  expect(load).toHaveBeenCalledTimes(2);
});
