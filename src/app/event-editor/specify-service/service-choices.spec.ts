/*
 * Checks how credits are chosen without the trainer's help, how the service's offers are
 * converted, and which credits are given back. The cases build small offers by hand and compare
 * plain results.
 */
import { type Offer, defaultCredits, firstChoice, returnedCredits, toOffers } from './service-choices';

/**
 * The name equals the id, as these cases only look at ids.
 */
const held = (...ids: string[]) => ids.map((id) => ({ id, name: id }));

it.each<[string, Partial<Offer>, used: string]>([
  ['the first package if there are only packages', { packages: held('1', '2') }, 'package 1'],
  ['the package suggested by the service', { packages: held('1', '2'), client_package_id: '2' }, 'package 2'],
  ['the first membership if there are only memberships', { memberships: held('3') }, 'membership 3'],
  [
    'the membership suggested by the service',
    { packages: held('1'), memberships: held('3', '4'), membership_owing_id: '4' },
    'membership 4',
  ],
  [
    'the package if the service suggests both',
    { packages: held('1'), memberships: held('3'), client_package_id: '1', membership_owing_id: '3' },
    'package 1',
  ],
  ['neither if the client has both kinds', { packages: held('1'), memberships: held('3') }, ''],
])('the default is %s', (_, offer, used) => {
  // Each case only names what differs from an empty offer.
  const choice = firstChoice({ packages: [], memberships: [], ...offer });
  // Built from the flags, not the ids: with both kinds and no suggestion, ids are filled in but
  // neither is used. If both were used, the joined text would name both and fail.
  const found = [
    choice.use_package && `package ${choice.client_package_id}`,
    choice.use_membership && `membership ${choice.membership_owing_id}`,
  ];
  expect(found.filter(Boolean).join()).toBe(used);
});

it('reports clients without packages and memberships', () => {
  const some = { memberships: { 3: { membership_name_f: 'Gold (-1 left from -1)' } } };
  // Client 2 has nothing, so one of two is left out: "some".
  const { byClient, clientsWithoutCredits } = toOffers({ 1: some, 2: {} });
  expect(clientsWithoutCredits).toBe('some');
  expect(Object.keys(byClient)).toEqual(['1']);
  expect(byClient['1']?.memberships).toEqual([{ id: '3', name: 'Gold (unlimited)' }]);
  expect([toOffers({ 2: {} }).clientsWithoutCredits, toOffers({ 1: some }).clientsWithoutCredits]).toEqual([
    'all',
    'none',
  ]);
});

it('the trainer chooses between packages and memberships, and whether to renew a package', () => {
  const last = [{ id: '6', name: 'Intro', renewal: 'Then renews: $600.00' }];
  // Client 2 is left out because the package would renew. Client 3 has the same package but pays
  // with the suggested membership. Client 4 has both kinds and no suggestion.
  const credits = defaultCredits({
    1: { packages: held('5'), memberships: [] },
    2: { packages: last, memberships: [] },
    3: { packages: last, memberships: held('7'), membership_owing_id: '7' },
    4: { packages: held('5'), memberships: held('7') },
  });
  expect(Object.keys(credits)).toEqual(['1', '3']);
});

it("gives back the trainer's credits, but not those with which clients booked", () => {
  const paid = { charged: 0, client_package_name: 'Ten' };
  const credits = returnedCredits([
    { ...paid, client_id: '1' },
    { ...paid, client_id: '2', is_booked: 1 },
    { charged: 20, client_id: '3' },
    { charged: 0, client_id: '4', client_membership_name: 'Gold', is_booked: 0 },
  ]);
  // Client 2 booked with the credit and client 3 used none. An empty choice has no flags set.
  expect(credits).toEqual({ 1: {}, 4: {} });
});
