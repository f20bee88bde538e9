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
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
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
          where: (request) => (held) => held.product_id === idOf(request['service_id']),
        }),
        packages: ofEveryClient(clientPackages, packageRow, {
          where: (request) => (held) => held.package_id === idOf(request['service_id']) && isRunning(held),
        }),
        memberships: ofEveryClient(clientMemberships, membershipRow, {
          where: (request) => (held) => held.membership_id === idOf(request['service_id']) && isRunning(held),
        }),
      }),
    },
  },
};

function productRow(context: Context) {
  return (held: Stored<ClientProduct>): object => ({
    id: held.id,
    client_name: fullName(context.clients.get(held.client_id)),
    price: context.price(held.product_price),
  });
}

function packageRow(context: Context) {
  const write = packageWriter(context);
  return (record: Stored<ClientPackage>): object => {
    const held = write(record);
    return {
      ...pick(held, 'id', 'client_id', 'client_name', 'date_added', 'renew_make_payment'),
      cost: context.price(held.owing),
      description: held.package_description,
      expiry_date: held.expiry_date ? format(dateOf(held.expiry_date), 'dd MMMM, yyyy') : '',
      is_renew: held.renew,
      sessions: creditsText(held.count_sessions, held.count_sessions_leave),
      classes: creditsText(held.count_classes, held.count_classes_leave),
    };
  };
}

function membershipRow(context: Context) {
  const write = membershipWriter(context);
  return (record: Stored<ClientMembership>): object => {
    const held = write(record);
    return {
      ...held,
      recurring_connected: connectionOf(context, record),
      recurring_paused: held.is_paused ? '(paused)' : '',
    };
  };
}

/** Says how the membership is paid, or that automatic payments can be set up. */
function connectionOf(context: Context, held: ClientMembership): string {
  if (held.upfront_paid) return '(paid in advance)';
  if (held.clientpay_recurring_payment_id) return 'Linked payment options';
  // With Paysmart, payments can only be set up when the membership is sold.
  const isAtPaysmart = context.business.payment_gateway?.includes(Gateway.PAYSMART);
  const canBeLinked = held.owing && !isAtPaysmart && storedPaymentType(context, held.client_id);
  return canBeLinked ? 'Setup linked payment schedule' : '';
}
