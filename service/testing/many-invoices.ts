/*
 * Fills a service with unpaid invoices, one for each past hour, spread in turn over the active
 * clients.
 */
import { subHours } from 'date-fns';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { invoices } from '../finances/invoice-record.ts';
import { nextNumber } from '../invoices/settings.ts';

/** For `fill` of a new service: so many further invoices in its first business, none of them paid. */
export function manyInvoices(count: number): (service: Service) => void {
  return (service) => {
    const [business] = service.accounts.businesses.all();
    if (!business) return;
    const { id: person } = service.accounts.owner(business.id);
    const context = Context.as(service, { role: 'owner', business: business.id, person });
    const clients = context.clients.where(({ status }) => status === 'active');
    // Counts down so that later numbers go to later dates: with a count of 3, the invoices are
    // dated 3, 2 and 1 hours ago.
    for (let at = count; at > 0; at--) {
      // Without active clients, the remainder is NaN and the lookup finds nothing, so no invoice
      // is added.
      const client = clients[at % clients.length];
      if (!client) return;
      const date = subHours(context.now, at);
      // Charges vary in steps of 0.25 and repeat after 90 invoices: 10 for `at` 90, 32.25 for 89.
      invoices(context).add({
        number: nextNumber(context),
        prefix: '',
        client_id: client.id,
        bill_to: fullName(client),
        date: timeOf(date),
        due_date: dayOf(date),
        reference: '',
        message: '',
        tax_deduct_type: 'none',
        tax_name: '',
        tax_rate: 0,
        lines: [{ type: 'product', item_id: null, description: 'Training', charge: 10 + (at % 90) / 4 }],
        payment_ids: [],
        is_sent_mail: 0,
        send_at: null,
      });
    }
  };
}
