import type { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';

interface Person {
  readonly id: string;
  readonly first: string;
  readonly last: string;
}

/**
 * Returns the id of a member of the demo's Okafor family. Daniel has the master account; Grace and Samuel
 * belong to it.
 */
export async function okafor(owner: Visitor, name: string): Promise<string> {
  const clients: Person[] = await owner.get('clients');
  const client = clients.find(({ first, last }) => first === name && last === 'Okafor');
  if (!client) throw new Error(`There is no ${name}`);
  return client.id;
}

export const charge = async (owner: Visitor, name: string, amount: number) =>
  owner.set('client_charge', {
    client_id: await okafor(owner, name),
    charge: amount,
    created: dayAhead(),
    description: 'Swimming camp',
  });
