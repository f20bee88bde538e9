/*
 * Answers requests to list, read, save and remove payments, to email a receipt and to download one
 * as a PDF. A save runs inside `once` under its payment_key: paymentIn builds the record from the
 * request and what was stored before, paymentTypeIn decides whether it is recorded by hand or
 * taken from a stored payment method, and only then is it stored and its receipt sent. The paths
 * that deal with one payment find it through requestedRecord. Lists go through filterIn and
 * recordVisibilityTest before they are sorted, paged and written out by paymentWriter.
 */
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { requiredClientId, latestFirst, newId } from '../core/list.ts';
import { justMadeTest, once } from '../core/once.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf, idsOf, longText, omit, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn, categoryIn, dateTimeIn } from './fields.ts';
import { requireKnownClient, clientNames, payers } from './former-clients.ts';
import { explain, hasFailed, isPending, ledgerOf, newPayment, payments, received } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { isRecordedByHand, typesInUse } from './payment-types.ts';
import { receiptOf, sendReceipt } from './receipt.ts';
import { SEES_ALL_MONEY, SEES_MONEY, TAKES_MONEY } from './rights.ts';
import {
  hasStored,
  noPaymentMethod,
  requireNotDeclined,
  storedPaymentFields,
} from './stored-payment-methods.ts';
import { requestedRecord, recordVisibilityTest, isAbout, keptAccount } from './account-of.ts';

const { NOT_ALLOW_DELETE, NOT_ALLOW_EDIT_AMOUNT, PENDING_STATUS } = PaymentTypeConstants;

/**
 * Returns a function so that the lookup of client names is set up once for a whole list. Pending
 * is tested before failed: a pending payment gets one common status, a failed one keeps its own,
 * and the others get an empty one.
 */
function paymentWriter(context: Context): (payment: Stored<Payment>) => object {
  const nameOf = clientNames(context);
  return (payment) => ({
    ...payment,
    client_name: nameOf(payment.client_id),
    pt_id: context.business.id,
    status: isPending(payment) ? PENDING_STATUS : hasFailed(payment) ? payment.status : '',
    status_tooltip: explain(payment),
    // The receipt was sent when the payment was saved. Don't preselect it for the next save.
    email_receipt: 0,
  });
}

const ALREADY_MADE =
  'This payment has already been made, without your latest changes. Please check it first.';

export const clientPayments: Area = {
  codes: {
    paymentstypes: { needs: [], get: (_request, context) => typesInUse(context) },
    payments: {
      needs: SEES_ALL_MONEY,
      get: (request, context) => {
        // The request's own filter and the visibility test both apply, so asking for another
        // client's payments doesn't widen what the user sees.
        const rows = payments(context)
          .where(filterIn(request, context))
          .filter(recordVisibilityTest(context));
        // Sorting comes before paging, or each page would only be sorted within itself. Names and
        // statuses are then worked out for the rows of this page alone.
        return pageOf(latestFirst(rows), request).map(paymentWriter(context));
      },
    },
    payment: {
      reads: SEES_MONEY,
      writes: TAKES_MONEY,
      errorField: 'errors',
      get: (request, context) => paymentWriter(context)(requestedRecord(context, payments, request['id'])),
      set: (request, context) => {
        // Without these two fields, a second try that differs only in them hands `once` the same
        // values as the first.
        const sent = omit(request, 'payments_seen', 'is_again');
        return once(context, request['payment_key'], sent, refuse(ALREADY_MADE), () => {
          const id = idOf(request['id']);
          // Undefined for a new payment. The steps below use this to choose between adding and
          // changing.
          const before = id ? requestedRecord(context, payments, id) : undefined;
          const values = paymentIn(request, context, before);
          // Has to run before the payment is stored, so that a refusal leaves nothing behind.
          if (!before) requireSeenPayments(request, context, values.client_id);
          const sold_id = idOf(request['sold_id']);
          // Set only when a payment is added. A later change doesn't touch who added it or when,
          // and ignores a sold_id in the request.
          const added = { added_on: timeOf(context.now), added_by: context.trainerId, sold_id };
          const payment = before
            ? payments(context).change(before.id, values)
            : payments(context).add({ ...values, ...added });
          // The result is ignored here: a client without an email address doesn't make the save
          // fail. The email_receipt request below does refuse in that case.
          if (payment.email_receipt) sendReceipt(context, payment);
          return newId(payment, !before);
        });
      },
      delete: (request, context) => {
        const { id, type } = requestedRecord(context, payments, request['delete_id']);
        // The type is checked on the stored payment, not on anything the request says about it.
        if (NOT_ALLOW_DELETE.includes(type)) throw refuse("This payment can't be removed.");
        payments(context).remove(id);
      },
    },
    ezi_payment: {
      needs: TAKES_MONEY,
      delete: (request, context) => {
        const payment = requestedRecord(context, payments, request['delete_id']);
        if (!isRemovableAtEzidebit(payment)) throw refuse('This payment has already been taken.');
        payments(context).remove(payment.id);
      },
    },
    email_receipt: {
      needs: SEES_MONEY,
      set: (request, context) => {
        if (!sendReceipt(context, requestedRecord(context, payments, request['payment_id'])))
          throw refuse('No email address has been set for this client');
      },
    },
  },
  downloads: {
    '/pts/payments/downloadreceiptpdf': {
      who: 'both',
      hiddenBy: 'hide_payments',
      needs: SEES_MONEY,
      file: (request, context) =>
        receiptOf(context, requestedRecord(context, payments, request['payment_id'])),
    },
  },
};

/** Refuses a new payment if the client has paid since the user last saw the payments, until the user confirms it. */
export function requireSeenPayments(request: Fields, context: Context, clientId: string): void {
  // A request without payments_seen skips the check altogether.
  const { payments_seen } = request;
  if (!payments_seen) return;
  // The test gets the time at which a payment was added, or its own date if that wasn't recorded,
  // because the date can be chosen freely by the user.
  const isJustMade = justMadeTest(context, request, payments_seen);
  // Failed payments are passed over, since trying again after one is no double payment. Among
  // several matches, the last in the ledger's order is named.
  const latest = ledgerOf(context, clientId).payments.findLast(
    (payment) =>
      !hasFailed(payment) && isJustMade(payment.id, payment.added_on ?? payment.date, payment.added_by),
  );
  if (!latest) return;
  // The sentence is sent twice: with a full stop as the message, and without one as a field of its
  // own.
  const just_paid = `${clientNames(context)(latest.client_id)} has just paid ${context.price(latest.amount)}`;
  throw refuse(`${just_paid}.`, { just_paid });
}

export const isAtEzidebit = ({ type }: Payment) => type.startsWith('ezidebit_');

/** Ezidebit's payments can be removed while they are pending, and after they have failed. */
export const isRemovableAtEzidebit = (payment: Payment) => isAtEzidebit(payment) && !received(payment);

/** Reads a payment from a request. Values that the payment provider has on record can't be changed. */
function paymentIn(request: Fields, context: Context, before: Stored<Payment> | undefined): Payment {
  const client_id = requiredClientId(request['client_id']);
  // Undefined for a new payment, so the rules for collected payments apply only to existing ones.
  const isCollected = before && !isRecordedByHand(before.type);
  if (isCollected && client_id !== before.client_id)
    throw refuse(
      "This payment was taken from the client's stored payment method, so it can't be moved to another client.",
    );
  requireKnownClient(context, client_id);
  // These values can be changed on any payment, also on one whose amount is fixed.
  const values = {
    ...keptAccount(before, client_id),
    client_id,
    category_id: categoryIn(request['category_id'], context),
    notes: longText(request['notes']),
    email_receipt: flag(request['email_receipt']),
  };
  // For refunded payments and the listed types, a date, amount or type in the request is ignored
  // without an error, and the stored ones stay.
  if (before && (before.refunded || NOT_ALLOW_EDIT_AMOUNT.includes(before.type)))
    return { ...before, ...values };
  const paid = {
    date: dateTimeIn(request['date'], before?.date),
    amount: amountIn(request['amount'], 'Please enter payment amount!'),
  };
  // Type, status and taken_from come from the stored record here, so saving a collected payment
  // again never reaches the code that takes money from a stored method.
  if (isCollected) return { ...before, ...values, ...paid };
  const taken = paymentTypeIn(request['type'], client_id, context, before);
  // Providers collect the money now, whatever the date is on the phone.
  if (!isRecordedByHand(taken.type)) paid.date = `${dayOf(context.now)} 00:00:00`;
  // The order counts: `taken` comes last so that a newly chosen type and its status replace those
  // of the stored payment.
  return newPayment({ ...before, ...values, ...paid, ...taken });
}

/**
 * Reads the type of a payment: one that is recorded by hand, or the client's stored payment method, which is charged now.
 * An existing payment can only be changed to a type that is recorded by hand.
 */
export function paymentTypeIn(
  value: unknown,
  client_id: string,
  context: Context,
  before?: Payment,
): Pick<Payment, 'type' | 'status' | 'taken_from'> {
  // Existing payments go through this list too. The type returned is the list's own value, not the
  // raw one from the request.
  const type = typesInUse(context).find((other) => other.value === value)?.value;
  if (!type) throw refuse('Please choose payment type!');
  // An empty status stands for money that has arrived, which is true at once for what is recorded
  // by hand.
  if (isRecordedByHand(type)) return { type, status: '' };
  // With an existing payment, a stored method is refused even if the client has one, so editing
  // can't charge anybody.
  if (before || !hasStored(context, client_id, type)) throw noPaymentMethod(context, client_id);
  requireNotDeclined(context, client_id, type);
  return storedPaymentFields(context, client_id, type);
}

/** Compares dates only, without times. The trainer id "0" finds clients without a trainer. */
function filterIn(request: Fields, context: Context): (payment: Payment) => boolean {
  // Keeps the day of a date with time: "2026-03-10 08:00:00" becomes "2026-03-10". In this form,
  // comparing text also compares dates.
  const dayIn = (value: unknown) => text(value).slice(0, 10);
  const [from, to] = [dayIn(request['filter_from']), dayIn(request['filter_to'])];
  // The sets and lookups are built once here, and the returned function uses them for every
  // payment.
  const trainers = new Set(idsOf(request['filter_trainers_ids']));
  const categories = new Set(idsOf(request['filter_categories_ids']));
  const matchesClients = isAbout(context, new Set(idsOf(request['filter_client_ids'])));
  const payerFor = payers(context);
  return (payment) => {
    const { date, client_id, category_id } = payment;
    // An empty filter lets everything through, and both end days are included: with an end of
    // "2026-03-10", a payment at 23:30 that day still counts. The trainer is the payer's present
    // one, not whoever added the payment.
    return (
      (!from || date.slice(0, 10) >= from) &&
      (!to || date.slice(0, 10) <= to) &&
      matchesClients(payment) &&
      (trainers.size === 0 || trainers.has(payerFor(client_id)?.trainer_id ?? '0')) &&
      (categories.size === 0 || categories.has(category_id))
    );
  };
}
