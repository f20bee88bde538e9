import assert from 'node:assert/strict';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import type { Business } from '../core/people.ts';
import { paymentMethods } from '../finances/stored-payment-methods.ts';
import type { Visitor } from './service.ts';

/** The context of the first business's owner, for changes that no request can make. */
export function firstOwner(service: Service): Context {
  const [business] = service.accounts.businesses.all();
  assert.ok(business);
  return Context.asOwner(service, business.id);
}

/**
 * For `fill` of a new service: changes its first business. If this sets a payment provider, the clients start without a
 * stored payment method.
 */
export function asBusiness(changes: Partial<Business>): (service: Service) => void {
  return (service) => {
    const context = firstOwner(service);
    service.accounts.businesses.change(context.business.id, changes);
    if (!('payment_gateway' in changes)) return;
    for (const { id } of paymentMethods(context).all()) paymentMethods(context).remove(id);
    for (const { id } of context.clients.all()) context.clients.change(id, { force_clientpay_type: null });
  };
}

/** Turns PayPal payments by clients on or off. */
export const setPaypal = (owner: Visitor, online_payments: 0 | 1 = 1) =>
  owner.set('payment_gateway_setting', {
    mode: 'edit',
    paypal: 1,
    online_payments,
    paypal_email: 'pay@example.com',
  });
