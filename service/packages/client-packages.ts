/*
 * Sells packages to clients and changes those they hold. Most changes go through `changing`, which
 * requires a running package and the right to edit it, then stores only the fields that the given
 * function returns. Deleting and restoring go around it, because they must also work on packages
 * that have ended. A deleted package keeps its record but loses its charge, and restoring it
 * charges it again. What a renewal costs the client to set up is kept apart from how the sale
 * itself is collected.
 */
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { dayAt } from '../../src/app/core/records/plain-days.ts';
import { costOf } from '../catalogue/discounts.ts';
import { packages } from '../catalogue/package-records.ts';
import { SELL_PERMISSION, sellOnce } from '../catalogue/sold.ts';
import type { Sale } from '../catalogue/sold.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { byMode, ofClient, recordFor, requiredName } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseDay, parseTerm } from '../core/terms.ts';
import { fieldsOf, flag, limitOf, longText, momentOf, parsePrice, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { endRetries } from '../finances/collect.ts';
import { amountOwed, removeCharge } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import type { OfLaterAreas } from './client-memberships.ts';
import { isExpired, usesText } from './credits.ts';
import { AT_ONCE, chargePackage, updatePackages, sellPackage } from './package-sale.ts';
import type { Collecting } from './package-sale.ts';
import { packageWriter } from './package-writer.ts';
import { clientPackages, HELD, isRunning, visibleHolding } from './records.ts';
import type { ClientPackage } from './records.ts';
import { paymentChanges, renewalPayments, renewsIfRestored } from './renewal.ts';
import type { PackageChange } from './renewal.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;

export const packagesOfClients = ({ askAboutBookings }: Pick<OfLaterAreas, 'askAboutBookings'>): Area => ({
  daily: updatePackages,
  codes: {
    client_packages: {
      needs: [CLIENTS, SELL_PERMISSION],
      get: ofClient(clientPackages, packageWriter, HELD),
    },
    get_package_schedule_data: {
      who: 'both',
      needs: [CLIENTS, SELL_PERMISSION],
      // Lists the bookings that used a credit, either for classes or for sessions.
      get: (request, context) =>
        usesText(
          visibleHolding(context, clientPackages, request['package_client_id']),
          request['event_type'],
        ),
    },
    assign_package: {
      needs: SELL_PERMISSION,
      set: sellOnce(ServiceConstants.PACKAGE_TYPE, assignPackage),
    },
    update_client_package: {
      needs: [CLIENTS, SELL_PERMISSION],
      set: askAboutBookings((request, context) => {
        const holding = runningPackage(request['id'], context);
        const renew = flag(request['renew']);
        // An empty date means that the package doesn't expire.
        const expiry_date = request['expiry_date'] ? parseDay(request['expiry_date']) : null;
        // An unchanged expiry date isn't compared with today, so it can't stop the other fields
        // from being saved. The way renewals are paid is only kept if they were on and stay on;
        // turning them on or off resets it.
        clientPackages(context).change(holding.id, {
          name: requiredName(request['package_name']),
          package_description: longText(request['package_description']),
          count_sessions: limitOf(request['count_sessions']),
          count_classes: limitOf(request['count_classes']),
          expiry_date:
            expiry_date === holding.expiry_date ? expiry_date : requireFutureDay(expiry_date, context),
          renew,
          // The form doesn't ask how renewals are paid. If they are only turned on here, they are paid by hand.
          ...(!(renew && holding.renew) && renewalPayments(holding, false)),
        });
      }),
    },
    package_management: {
      needs: [CLIENTS, SELL_PERMISSION],
      set: askAboutBookings(
        byMode({
          set_expiry_date: changing((request, context) => ({
            expiry_date: requireFutureDay(parseDay(request['expiry_date']), context),
          })),
          renew: changing((request, context, holding) => {
            const renew = flag(request['renew']);
            if (renew && (holding.count_sessions === -1 || holding.count_classes === -1))
              throw refuse("A package with unlimited credits never runs out, so it can't renew.");
            // A request to collect payments is ignored if renewals are turned off by the same
            // request, and then needs no right either.
            const isCollected = renew === 1 && flag(request['collect_pay_for_auto_renew']) === 1;
            if (isCollected) context.requireRight(TAKES_MONEY);
            return { renew, ...renewalPayments(holding, isCollected) };
          }),
          update_credits_count: changing((request) => {
            // This is the total, not what is left: a count of 10 with 3 used leaves 7. The other
            // kind of credits isn't changed.
            const count = limitOf(request['credits_count']);
            return request['event_type'] === 'classes' ? { count_classes: count } : { count_sessions: count };
          }),
          cancel: changing((_request, context, holding) => {
            // `changing` has already checked the right to edit; cancelling can need the right to
            // take money where editing doesn't.
            requirePaymentRight(context, holding, 'cancel');
            endRetries(context, holding);
            const cancelled_on = timeOf(context.now);
            // Renewals stop, but `was_renewing` remembers whether they were on. Restoring the
            // package clears it again.
            return { type: 'cancelled', cancelled_on, renew: 0, was_renewing: holding.renew };
          }),
          delete: (request, context) => {
            // Not `runningPackage`, as packages that were cancelled or have expired can be deleted
            // too.
            const holding = recordFor(context, clientPackages, request['package_client_id']);
            requirePaymentRight(context, holding, 'delete');
            // Keep a corrected amount, in case the package is restored.
            const owing = amountOwed(context, holding.charge_id, holding.owing);
            // Must follow `amountOwed`, which looks at this charge.
            removeCharge(context, holding.charge_id);
            // Only a running package becomes cancelled; one that ended in another way keeps its
            // type.
            const type = isRunning(holding) ? 'cancelled' : holding.type;
            clientPackages(context).change(holding.id, { type, deleted: 1, charge_id: null, owing });
          },
          restore: (request, context) => {
            const holding = recordFor(context, clientPackages, request['package_client_id']);
            requirePaymentRight(context, holding, 'restore');
            // Read from the package before the change below, which sets `was_renewing` back to 0.
            const renew = renewsIfRestored(holding);
            // An expired package needs a new expiry date, or it would end again at once.
            const isOver = isExpired(holding, dayOf(context.now));
            const expiry_date = isOver
              ? requireFutureDay(parseDay(request['expiry_date']), context)
              : holding.expiry_date;
            // Only deleting removed the charge, so a package that was just cancelled isn't charged
            // a second time. This comes after the expiry date is checked, as a refused date must
            // not leave a new charge behind.
            if (holding.deleted) chargePackage(context, holding);
            const restored = { type: 'active', deleted: 0, expiry_date, renew, was_renewing: 0 } as const;
            clientPackages(context).change(holding.id, restored);
          },
        }),
      ),
    },
  },
});

/**
 * `paymentChanges` names the changes that affect payments for this package. Others pass without
 * the right to take money.
 */
function requirePaymentRight(context: Context, holding: ClientPackage, change: PackageChange): void {
  if (paymentChanges(holding).includes(change)) context.requireRight(TAKES_MONEY);
}

function runningPackage(id: unknown, context: Context): Stored<ClientPackage> {
  const holding = recordFor(context, clientPackages, id);
  if (!isRunning(holding)) throw refuse('This package is no longer active.');
  requirePaymentRight(context, holding, 'edit');
  return holding;
}

/**
 * The fields are worked out completely before anything is stored, so if `changes` refuses, the
 * package stays as it was.
 */
function changing(
  changes: (request: Fields, context: Context, holding: Stored<ClientPackage>) => Partial<ClientPackage>,
): Handler {
  return (request, context) => {
    const holding = runningPackage(request['package_client_id'], context);
    clientPackages(context).change(holding.id, changes(request, context, holding));
  };
}

function requireFutureDay(day: string | null, context: Context): string | null {
  // Today is refused because a package no longer pays for events on its expiry date. On
  // 2026-03-10, the earliest date allowed is 2026-03-11, which makes the 10th the last day of use.
  // Null, for no expiry, is accepted.
  if (day !== null && day <= dayOf(context.now)) throw refuse('Expiry date must be greater than today');
  return day;
}

function assignPackage(request: Fields, context: Context, sale: Sale): Stored<ClientPackage> {
  const pack = packages(context).get(request['package_id']);
  const custom = fieldsOf(request['custom_fields']);
  const seconds = momentOf(request['expiry_date_ts']);
  const renew = flag(request['renew']);
  // Decided by whether the field is there, not by its value. It is ignored for a package that
  // doesn't renew.
  const isSplit = renew && 'reccuring_payment_for_package_count' in request;
  // `renewal_payments` is either the number of payments that each renewal is split into, or a flag
  // of 0 or 1. Four weekly payments give 4 along with the id of the weekly period; without
  // renewals it is 0. The expiry date arrives in seconds, while `dayAt` is given milliseconds.
  const values = {
    ...sale,
    name: text(custom['package_name']) || pack.name,
    package_description: longText(custom['package_description']),
    count_sessions: limitOf(custom['count_sessions']),
    count_classes: limitOf(custom['count_classes']),
    ...costOf(parsePrice(custom['owing']), pack, custom, context),
    expiry_date: seconds ? requireFutureDay(dayAt(seconds * 1000), context) : null,
    renew,
    ...(isSplit
      ? {
          renewal_payments: parseTerm(request['reccuring_payment_for_package_count']),
          renewal_period: rolloverPeriod(request['reccuring_payment_for_package_period']),
        }
      : { renewal_payments: renew && flag(request['collect_pay_for_auto_renew']) }),
  };
  // Any value but 0 means automatic payments, so the right is needed before the package is sold.
  if (values.renewal_payments) context.requireRight(TAKES_MONEY);
  return sellPackage(context, pack, values, collectingIn(request));
}

function collectingIn(request: Fields): Collecting | undefined {
  // These fields are about paying for the sale now. Those for the renewals are read in
  // `assignPackage`.
  const { collect_pay_now_for_package_count: count, collect_pay_now_for_package_period: period } = request;
  // A count takes precedence over the plain flag below, which stands for a single payment at once.
  // With neither, the result is undefined and nothing is to be collected.
  if (count !== undefined) return { count: parseTerm(count), period: rolloverPeriod(period) };
  return flag(request['collect_pay_now_for_package']) ? AT_ONCE : undefined;
}

/** "Weekly" */
function rolloverPeriod(title: unknown): string {
  // The request has the title, but the period's id is what gets stored. The title must match
  // exactly, and an unknown one is refused instead of falling back to some period.
  const period = RepeatTypes.REPEAT_TYPES.find(({ rolloverTitle }) => rolloverTitle === title);
  if (!period) throw refuse('Please choose a period.');
  return period.id;
}
