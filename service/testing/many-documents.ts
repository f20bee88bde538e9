import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { addDocument } from '../forms/documents.ts';

/** For `fill` of a new service: so many further shared files of its first business, by their numbers. */
export function manyDocuments(count: number): (service: Service) => void {
  return (service) => {
    const [business] = service.accounts.businesses.all();
    if (!business) return;
    const { id: person } = service.accounts.owner(business.id);
    const context = Context.as(service, { role: 'owner', business: business.id, person });
    for (let number = 1; number <= count; number++) {
      const content = new TextEncoder().encode(`Plan ${number}`);
      addDocument(
        context,
        { title: `Plan ${number}.txt`, content },
        { place: 'business', client_id: null, is_shared: 1 },
      );
    }
  };
}
