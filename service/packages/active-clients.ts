/*
 * Lists the clients who hold one particular product, package or membership, chosen by the
 * `service_id` of the request. Each of the three lists pairs a filter on the stored holdings with
 * a row function that works in two steps: it first takes the context and prepares its lookups,
 * then turns one record after another into a row. Nothing is stored here; prices, names and
 * payment links are worked out while reading.
 */
import { format } from 'date-fns';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import type { ClientProduct } from '../catalogue/product-record.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { byMode, ofEveryClient } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { idOf, pick } from '../core/values.ts';
import { currentPrices } from '../finances/ledger.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { isConnected } from '../settings/provider-options.ts';
import { membershipWriter } from './membership-writer.ts';
import { packageWriter } from './package-writer.ts';
import { clientMemberships, clientPackages, creditsText, isRunning } from './records.ts';
import type { ClientMembership, ClientPackage } from './records.ts';

export const activeClients: Area = {
  codes: {
    service_active_clients: {
      needs: TrainerConstants.SERVICES_PERMISSION,
      get: byMode({
        products: ofEveryClient(clientProducts, productRow, {
          // Products are matched by their id alone. The two lists below also ask `isRunning`, so
          // holdings that have ended drop out there.
          where: (request) => (holding) => holding.product_id === idOf(request['service_id']),
        }),
        packages: ofEveryClient(clientPackages, packageRow, {
          where: (request) => (holding) =>
            holding.package_id === idOf(request['service_id']) && isRunning(holding),
        }),
        memberships: ofEveryClient(clientMemberships, membershipRow, {
          where: (request) => (holding) =>
            holding.membership_id === idOf(request['service_id']) && isRunning(holding),
        }),
      }),
    },
  },
};

function productRow(context: Context) {
  // Made outside the inner function, so that one lookup serves all records given to it.
  const priceFor = currentPrices(context);
  return (holding: Stored<ClientProduct>): object => ({
    id: holding.id,
    client_name: fullName(context.clients.get(holding.client_id)),
    price: context.price(priceFor(holding.charge_id, holding.product_price)),
  });
}

function packageRow(context: Context) {
  const write = packageWriter(context);
  return (record: Stored<ClientPackage>): object => {
    const holding = write(record);
    // The fields come from the writer's result, not from the stored record. An expiry date of
    // 2026-03-05 is shown as "05 March, 2026", and none as "".
    return {
      ...pick(
        holding,
        'id',
        'client_id',
        'client_name',
        'date_added',
        'renew_make_payment',
        'payment_changes',
      ),
      cost: context.price(holding.owing),
      description: holding.package_description,
      expiry_date: holding.expiry_date ? format(dateOf(holding.expiry_date), 'dd MMMM, yyyy') : '',
      is_renew: holding.renew,
      sessions: creditsText(holding.count_sessions, holding.count_sessions_leave),
      classes: creditsText(holding.count_classes, holding.count_classes_leave),
    };
  };
}

function membershipRow(context: Context) {
  const write = membershipWriter(context);
  return (record: Stored<ClientMembership>): object => {
    const holding = write(record);
    // Passes on everything the writer returns, so a field added there also appears in this list.
    // `connectionOf` gets the stored record instead, as it works on the membership's own fields.
    return {
      ...holding,
      recurring_connected: connectionOf(context, record),
      recurring_paused: holding.is_paused ? '(paused)' : '',
    };
  };
}

/** Says how the membership is paid, or that automatic payments can be set up. */
function connectionOf(context: Context, holding: ClientMembership): string {
  // The order matters: a membership paid in advance is reported as such even if it also has a
  // linked payment.
  if (holding.upfront_paid) return '(paid in advance)';
  if (holding.clientpay_recurring_payment_id) return 'Linked payment options';
  // With Paysmart, payments can only be set up when the membership is sold.
  const isAtPaysmart = isConnected(context, Gateway.PAYSMART);
  // Nothing can be set up for a free membership. The stored payment method is looked up last, so
  // only if the other two conditions hold.
  const canBeLinked = holding.owing && !isAtPaysmart && storedPaymentType(context, holding.client_id);
  return canBeLinked ? 'Setup linked payment schedule' : '';
}
