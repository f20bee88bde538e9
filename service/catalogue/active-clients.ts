/*
 * Lists the clients who hold a certain product, package or membership. The request's mode picks
 * the kind of record, `service_id` narrows it down to one service, and a row function turns each
 * record that is left into what the app shows. Packages and memberships only count while they are
 * running, but a product counts whenever it was sold.
 */
import { format } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { fullName } from '../clients/client-record.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { byMode, ofEveryClient } from '../core/list.ts';
import type { Stored } from '../core/store.ts';
import { idOf } from '../core/values.ts';
import { clientMemberships, clientPackages, creditsText, isRunning } from '../packages/records.ts';
import type { ClientMembership, ClientPackage } from '../packages/records.ts';
import { durationText } from '../packages/sold-services.ts';
import { clientProducts } from './product-record.ts';
import type { ClientProduct } from './product-record.ts';

/**
 * Records only hold the client's id, so the name is looked up for each row and follows a client
 * who is renamed.
 */
const nameOf = (context: Context, held: { readonly client_id: string }) =>
  fullName(context.clients.get(held.client_id));

export const activeClients: Area = {
  codes: {
    service_active_clients: {
      needs: TrainerConstants.SERVICES_PERMISSION,
      get: byMode({
        products: ofEveryClient(clientProducts, productRow, {
          // Takes the request first and returns the test for a single record. Products have no
          // check with `isRunning`, unlike the two kinds below.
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

/**
 * Like the other row functions, takes the context once and returns the function that writes a
 * single row.
 */
function productRow(context: Context) {
  return (held: Stored<ClientProduct>): object => ({
    id: held.id,
    client_name: nameOf(context, held),
    price: context.price(held.product_price),
  });
}

/**
 * Names its fields one by one, so a new field of the record only reaches the app once it is added
 * here. A package without an expiry date gets an empty text, as there is no day to format;
 * 2026-03-05 becomes "05 March, 2026".
 */
function packageRow(context: Context) {
  return (held: Stored<ClientPackage>): object => ({
    id: held.id,
    client_id: held.client_id,
    client_name: nameOf(context, held),
    cost: context.price(held.owing),
    date_added: held.date_added,
    description: held.package_description,
    expiry_date: held.expiry_date ? format(dateOf(held.expiry_date), 'dd MMMM, yyyy') : '',
    is_renew: held.renew,
    renew_make_payment: held.renew_make_payment,
    sessions: creditsText(held.count_sessions, held.count_sessions_leave),
    classes: creditsText(held.count_classes, held.count_classes_leave),
  });
}

/**
 * Passes on the whole record, so a field added to memberships is sent as well. The spread has to
 * come first: the fields after it replace stored ones of the same name.
 */
function membershipRow(context: Context) {
  return (held: Stored<ClientMembership>): object => ({
    ...held,
    client_name: nameOf(context, held),
    sessions: creditsText(held.count_sessions, held.count_sessions_leave),
    classes: creditsText(held.count_classes, held.count_classes_leave),
    duration: durationText(held),
    is_paused: held.type === 'paused' ? 1 : 0,
    recurring_connected: '',
    recurring_paused: '',
  });
}
