import assert from 'node:assert/strict';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import type { Business } from '../core/people.ts';
import { waysToPay } from '../finances/stored-ways.ts';
import type { Visitor } from './service.ts';

/** The owner of a service's first business, for what no request can do. */
export function firstOwner(service: Service): Context {
  const [business] = service.accounts.businesses.all();
  assert.ok(business);
  return Context.asOwner(service, business.id);
}

/**
 * For `fill` of a new service: makes its first business another one. With a payment provider of its own its clients have
 * nothing stored there yet.
 */
export function asBusiness(changes: Partial<Business>): (service: Service) => void {
  return (service) => {
    const context = firstOwner(service);
    service.accounts.businesses.change(context.business.id, changes);
    if (!('payment_gateway' in changes)) return;
    for (const { id } of waysToPay(context).all()) waysToPay(context).remove(id);
    for (const { id } of context.clients.all()) context.clients.change(id, { force_clientpay_type: null });
  };
}

/** From now on the business's clients can pay with PayPal, as its owner decides, or no longer. */
export const setPaypal = (owner: Visitor, online_payments: 0 | 1 = 1) =>
  owner.set('payment_gateway_setting', {
    mode: 'edit',
    paypal: 1,
    online_payments,
    paypal_email: 'pay@example.com',
  });
