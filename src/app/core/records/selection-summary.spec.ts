/*
 * Checks the summary of a client filter over five clients, for selections that are empty,
 * complete, partial or hold a deleted client.
 */
import { selectionSummary } from './selection-summary';

// ID 9 matches no client: it adds to the number in "5 clients selected" but can't be named. Names
// follow the list, so 2, 1 gives "Client 1, Client 2".
it.each([
  [[], 'All clients'],
  [['1', '2', '3', '4', '5'], 'All clients'],
  [['2', '1'], 'Client 1, Client 2'],
  [['1', '2', '9'], 'Client 1, Client 2'],
  [['9'], 'No client selected'],
  [['1', '2', '3', '4', '9'], '5 clients selected'],
  [['1', '2', '3', '4'], '4 clients selected'],
])('summarises the selection %j as "%s"', (ids, text) => {
  const clients = ['1', '2', '3', '4', '5'].map((id) => ({ id }));
  const words = { all: 'All clients', some: 'clients selected', none: 'No client selected' };
  expect(selectionSummary(ids, clients, { ...words, nameOf: ({ id }) => `Client ${id}` })).toBe(text);
});
