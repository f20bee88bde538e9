/*
 * Returns a function that fills the first business of a service with back-dated payments, acting
 * as its owner. A service without a business stays as it is.
 */
import { subMinutes } from 'date-fns';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { newPayment, payments } from '../finances/ledger.ts';

/** For `fill` of a new service: so many further payments in its first business, numbered in their notes. */
export function manyPayments(count: number): (service: Service) => void {
  return (service) => {
    const [business] = service.accounts.businesses.all();
    if (!business) return;
    const { id: person } = service.accounts.owner(business.id);
    const context = Context.as(service, { role: 'owner', business: business.id, person });
    const clients = context.clients.where(({ status }) => status === 'active');
    for (let number = 1; number <= count; number++) {
      // The remainder deals payments out in turn: with three active clients, payments 1, 2 and 3
      // go to indexes 1, 2 and 0. With none, the index is NaN and client_id is empty.
      const client_id = clients[number % clients.length]?.id ?? '';
      const date = timeOf(subMinutes(context.now, number * 20));
      payments(context).add(
        newPayment({ client_id, date, amount: 10 + (number % 90) / 4, notes: `Payment ${number}` }),
      );
    }
  };
}
