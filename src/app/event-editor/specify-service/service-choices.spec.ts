import { type Offer, defaultChoice, firstChoice, toOffers } from './service-choices';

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
  const choice = firstChoice({ packages: [], memberships: [], ...offer });
  const found = [
    choice.use_package && `package ${choice.client_package_id}`,
    choice.use_membership && `membership ${choice.membership_owing_id}`,
  ];
  expect(found.filter(Boolean).join()).toBe(used);
});

it('reports clients without packages and memberships', () => {
  const some = { memberships: { 3: { membership_name_f: 'Gold (-1 left from -1)' } } };
  const { byClient, clientsWithoutCredits } = toOffers({ 1: some, 2: {} });
  expect(clientsWithoutCredits).toBe('some');
  expect(Object.keys(byClient)).toEqual(['1']);
  expect(byClient['1']?.memberships).toEqual([{ id: '3', name: 'Gold (unlimited)' }]);
  expect([toOffers({ 2: {} }).clientsWithoutCredits, toOffers({ 1: some }).clientsWithoutCredits]).toEqual([
    'all',
    'none',
  ]);
});

it('a package is only renewed if the trainer chooses it', () => {
  const [ten, intro] = [...held('5'), { id: '6', name: 'Intro', renewal: 'Then renews: $600.00' }];
  const used = [ten, intro].map((one) => defaultChoice({ packages: one ? [one] : [], memberships: [] }));
  expect(used.map((choice) => choice?.client_package_id)).toEqual(['5', undefined]);
});
