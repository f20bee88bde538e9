import { newClient } from '../clients/new-client.ts';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';

/** For `fill` of a new service: so many further clients in its first business, by their numbers. */
export function manyClients(count: number): (service: Service) => void {
  return (service) => {
    const [business] = service.accounts.businesses.all();
    if (!business) return;
    const { id: person } = service.accounts.owner(business.id);
    const context = Context.as(service, { role: 'owner', business: business.id, person });
    const today = dayOf(context.now);
    for (let number = 1; number <= count; number++)
      context.clients.add({ ...newClient(today, number), first: 'Client', last: String(number) });
  };
}
