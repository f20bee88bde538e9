import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { fullName } from '../clients/client-record.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { byMode, ofClient, recordFor, required } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, longText, momentOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { charges } from '../finances/ledger.ts';
import { isExpired, packageCredits, usesText } from './credits.ts';
import { instalmentsOf, renewedExpiry } from './periods.ts';
import { clientPackages, isRunning, packages } from './records.ts';
import type { ClientPackage, Package } from './records.ts';
import { collect, creditsIn, dayIn, priceOf, termIn } from './sale.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;
export const SELLS = TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION;

export const packagesOfClients: Area = {
  daily: packagesToday,
  codes: {
    client_packages: {
      needs: [CLIENTS, SELLS],
      get: ofClient(clientPackages, packageWriter, {
        where:
          ({ mode }) =>
          (held) =>
            isRunning(held) === (mode !== 'history'),
      }),
    },
    get_package_schedule_data: {
      who: 'both',
      needs: [CLIENTS, SELLS],
      get: (request, context) =>
        usesText(recordFor(context, clientPackages, request['package_client_id']), request['event_type']),
    },
    assign_package: { needs: SELLS, set: assignPackage },
    update_client_package: {
      needs: [CLIENTS, SELLS],
      set: (request, context) => {
        const held = runningPackage(request['id'], context);
        const expiry_date = request['expiry_date'] ? dayIn(request['expiry_date']) : null;
        clientPackages(context).change(held.id, {
          name: required(request['package_name']),
          package_description: longText(request['package_description']),
          count_sessions: creditsIn(request['count_sessions']),
          count_classes: creditsIn(request['count_classes']),
          expiry_date: expiry_date === held.expiry_date ? expiry_date : toCome(expiry_date, context),
          renew: flag(request['renew']),
        });
      },
    },
    package_management: {
      needs: [CLIENTS, SELLS],
      set: byMode({
        set_expiry_date: (request, context) => {
          const { id } = runningPackage(request['package_client_id'], context);
          clientPackages(context).change(id, { expiry_date: toCome(dayIn(request['expiry_date']), context) });
        },
        renew: (request, context) => {
          const held = runningPackage(request['package_client_id'], context);
          const renew = flag(request['renew']);
          if (renew && (held.count_sessions === -1 || held.count_classes === -1))
            throw refuse('A package with unlimited credits never runs out.');
          const renewal_payments = renew && flag(request['collect_pay_for_auto_renew']);
          clientPackages(context).change(held.id, { renew, renewal_payments });
        },
        update_credits_count: (request, context) => {
          const { id } = runningPackage(request['package_client_id'], context);
          const count = creditsIn(request['credits_count']);
          const isClass = request['event_type'] === 'classes';
          clientPackages(context).change(id, isClass ? { count_classes: count } : { count_sessions: count });
        },
        cancel: (request, context) => {
          const { id } = runningPackage(request['package_client_id'], context);
          clientPackages(context).change(id, { type: 'cancelled', renew: 0, instalments: [] });
        },
        delete: (request, context) => {
          const held = recordFor(context, clientPackages, request['package_client_id']);
          if (charges(context).find(held.charge_id)) charges(context).remove(held.charge_id);
          const type = isRunning(held) ? 'cancelled' : held.type;
          clientPackages(context).change(held.id, { type, deleted: 1, charge_id: null, instalments: [] });
        },
        restore: (request, context) => {
          const held = recordFor(context, clientPackages, request['package_client_id']);
          clientPackages(context).change(held.id, {
            type: 'active',
            deleted: 0,
            ...(held.deleted && { charge_id: charge(context, held) }),
            // It would be over again at once.
            ...(isExpired(held, dayOf(context.now)) && { expiry_date: null }),
          });
        },
      }),
    },
  },
};

function runningPackage(id: unknown, context: Context): Stored<ClientPackage> {
  const held = recordFor(context, clientPackages, id);
  if (!isRunning(held)) throw refuse('This package is no longer active.');
  return held;
}

function toCome(day: string | null, context: Context): string | null {
  if (day !== null && day <= dayOf(context.now)) throw refuse('Expiry date must be greater than today');
  return day;
}

function assignPackage(request: Fields, context: Context): void {
  const client = clientFor(context, request['client_id']);
  const service = packages(context).get(request['package_id']);
  const custom = fieldsOf(request['custom_fields']);
  const seconds = momentOf(request['expiry_date_ts']);
  const [count_sessions, count_classes] = [
    creditsIn(custom['count_sessions']),
    creditsIn(custom['count_classes']),
  ];
  const renew = flag(request['renew']);
  const isSplit = renew && 'reccuring_payment_for_package_count' in request;
  const { price, ...cost } = priceOf(custom, service, context);
  const held = sellPackage(context, service, {
    client_id: client.id,
    name: text(custom['package_name']) || service.name,
    package_description: longText(custom['package_description']),
    count_sessions,
    count_classes,
    price,
    ...cost,
    expiry_date: seconds ? toCome(new Date(seconds * 1000).toISOString().slice(0, 10), context) : null,
    renew,
    ...(isSplit
      ? {
          renewal_payments: termIn(request['reccuring_payment_for_package_count']),
          renewal_period: rolloverPeriod(request['reccuring_payment_for_package_period']),
        }
      : { renewal_payments: renew && flag(request['collect_pay_for_auto_renew']) }),
  });
  const payments = 'collect_pay_now_for_package_count' in request;
  if (!payments && !flag(request['collect_pay_now_for_package'])) return;
  if (!client.force_clientpay_type)
    throw refuse(`${client.first} has stored nothing that this could be taken from.`);
  payIn(
    context,
    held,
    payments ? termIn(request['collect_pay_now_for_package_count']) : 1,
    payments ? rolloverPeriod(request['collect_pay_now_for_package_period']) : RepeatTypes.WEEKLY_NUM_TYPE,
  );
}

/** "Weekly" */
function rolloverPeriod(title: unknown): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ rolloverTitle }) => rolloverTitle === title);
  if (!period) throw refuse('Please choose a period.');
  return period.id;
}

/** Gives a package to a client and charges for it. What isn't said is as in the catalogue. */
export function sellPackage(
  context: Context,
  service: Stored<Package>,
  values: Partial<ClientPackage> & Pick<ClientPackage, 'client_id'>,
): Stored<ClientPackage> {
  const held: ClientPackage = {
    package_id: service.id,
    name: service.name,
    package_name: service.name,
    package_description: service.package_description,
    type: 'active',
    payment_category_id: service.payment_category_id,
    price: service.total_cost,
    owing: service.total_cost,
    discount_id: null,
    subscription_discount: 0,
    charge_id: null,
    count_sessions: service.count_sessions,
    count_classes: service.count_classes,
    expiry_date: null,
    renew: 0,
    renewal_payments: 0,
    renewal_period: RepeatTypes.WEEKLY_NUM_TYPE,
    instalments: [],
    uses: [],
    created: timeOf(context.now),
    deleted: 0,
    ...values,
  };
  return clientPackages(context).add({ ...held, charge_id: charge(context, held) });
}

function charge(context: Context, held: ClientPackage): string | null {
  const {
    client_id,
    owing: amount,
    created: date,
    name: description,
    payment_category_id: category_id,
  } = held;
  return amount ? charges(context).add({ client_id, date, amount, description, category_id }).id : null;
}

/** Takes the price from what the client has stored, the first part now. */
function payIn(context: Context, held: Stored<ClientPackage>, count: number, period: string): void {
  const instalments = held.owing ? instalmentsOf(held.owing, count, period, dayOf(context.now)) : [];
  takeInstalments(context, clientPackages(context).change(held.id, { instalments }));
}

/** What can't be taken today is tried again tomorrow. */
function takeInstalments(context: Context, held: Stored<ClientPackage>): void {
  const { client_id, payment_category_id: category_id, name: notes } = held;
  const left = held.instalments.filter(
    ({ date, amount }) =>
      date > dayOf(context.now) || !collect(context, { client_id, amount, category_id, notes }),
  );
  if (left.length < held.instalments.length) clientPackages(context).change(held.id, { instalments: left });
}

/** The same package once more, at the full price. */
export function renewPackage(context: Context, held: Stored<ClientPackage>): void {
  const next: ClientPackage = {
    ...omit(held, 'id'),
    type: 'active',
    owing: held.price,
    discount_id: null,
    subscription_discount: 0,
    expiry_date: renewedExpiry(held, dayOf(context.now)),
    instalments: [],
    uses: [],
    created: timeOf(context.now),
    renewed_as: null,
  };
  const renewed = clientPackages(context).add({ ...next, charge_id: charge(context, next) });
  clientPackages(context).change(held.id, { renewed_as: renewed.id });
  if (held.renewal_payments) payIn(context, renewed, held.renewal_payments, held.renewal_period);
}

/**
 * A used up package that has a credit again goes on. What it was given anew as has come too early and goes, unless it has
 * been used, or paid from what the client has stored.
 */
export function resumePackage(context: Context, held: Stored<ClientPackage>): void {
  const next = clientPackages(context).find(held.renewed_as);
  const isEarly = next && isRunning(next) && next.uses.length === 0 && !held.renewal_payments;
  if (isEarly) {
    if (charges(context).find(next.charge_id)) charges(context).remove(next.charge_id);
    clientPackages(context).remove(next.id);
  }
  clientPackages(context).change(held.id, { type: 'active', renew: isEarly ? 1 : 0, renewed_as: null });
}

/** What becomes of packages as a day begins. */
export function packagesToday(context: Context): void {
  const today = dayOf(context.now);
  for (const held of clientPackages(context).where(isRunning)) {
    if (isExpired(held, today)) {
      clientPackages(context).change(held.id, { type: 'finished', renew: 0 });
      if (held.renew) renewPackage(context, held);
    }
  }
  for (const held of clientPackages(context).where(({ instalments }) => instalments.length > 0))
    takeInstalments(context, held);
}

/** Turns clients' packages into what the app reads; made once for a whole list. */
export function packageWriter(context: Context) {
  const sales = clientPackages(context).where(({ discount_id }) => discount_id !== null);
  return (held: Stored<ClientPackage>) => ({
    ...omit(held, 'uses', 'instalments', 'charge_id', 'renewed_as'),
    client_name: fullName(context.clients.get(held.client_id)),
    date_added: held.created,
    package_count_sessions: held.count_sessions,
    package_count_classes: held.count_classes,
    count_sessions_leave: packageCredits(held, false),
    count_classes_leave: packageCredits(held, true),
    text_for_collect_pay_for_auto_renew: renewalText(held),
    renew_make_payment: renewalText(held),
    count_using_discount: sales.filter(
      ({ client_id, discount_id }) => client_id === held.client_id && discount_id === held.discount_id,
    ).length,
  });
}

function renewalText({ renew, renewal_payments: count, renewal_period }: ClientPackage): string {
  if (!renew || !count) return '';
  if (count === 1) return 'The payment is taken from what the client has stored.';
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === renewal_period);
  return markup`Paid in ${count} ${period?.rolloverTitle.toLowerCase()} payments from what the client has stored.`;
}
