import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import type { Business } from '../core/people.ts';
import { waysToPay } from '../finances/stored-ways.ts';

/**
 * For `fill` of a new service: makes its first business another one. With a payment provider of its own its clients have
 * nothing stored there yet.
 */
export function asBusiness(changes: Partial<Business>): (service: Service) => void {
  return (service) => {
    const [business] = service.accounts.businesses.all();
    if (!business) return;
    service.accounts.businesses.change(business.id, changes);
    if (!('payment_gateway' in changes)) return;
    const person = service.accounts.owner(business.id).id;
    const context = Context.as(service, { role: 'owner', business: business.id, person });
    for (const { id } of waysToPay(context).all()) waysToPay(context).remove(id);
    for (const { id } of context.clients.all()) context.clients.change(id, { force_clientpay_type: null });
  };
}
