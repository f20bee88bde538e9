/*
 * Turns payments and charges into one kind of row, so that both can be listed, searched and paged
 * together, and derives a balance row per client. Staff requests pass through `requestedRows`,
 * which applies the visibility test and the filters, while clients get only rows about themselves.
 * Both lists are sorted and cut to a page before `transactionWriter` converts the rows, so only
 * the rows of that page are converted. Balances take their own path and are not paged.
 */
import { searchTest } from '../../src/app/core/records/texts.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayText } from '../core/dates.ts';
import { latestFirst } from '../core/list.ts';
import type { Stored } from '../core/store.ts';
import { idOf, idsOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { paymentCategories } from '../settings/lists.ts';
import { balances, owingFirst } from './balances.ts';
import { clientNames } from './former-clients.ts';
import { charges, chargesOwed, explain, payments, refundsOf } from './ledger.ts';
import type { Charge, Payment } from './ledger.ts';
import { typeTitle } from './payment-types.ts';
import { isAtEzidebit, isRemovableAtEzidebit } from './payments.ts';
import { SEES_ALL_MONEY, SEES_MONEY } from './rights.ts';
import { recordVisibilityTest, requireVisible, isAbout } from './account-of.ts';

type Row = Stored<Charge> | Stored<Payment>;

/**
 * Tells the two apart by the presence of the key, not its value: a payment stored without
 * `refunded` would be written as a charge.
 */
const isPayment = (row: Row): row is Stored<Payment> => 'refunded' in row;
/**
 * Also the text that a search is matched against, so a payment without notes is found by the title
 * of its type.
 */
const descriptionOf = (row: Row) => (isPayment(row) ? row.notes || typeTitle(row.type) : row.description);

export const transactions: Area = {
  codes: {
    transactions: {
      needs: SEES_MONEY,
      get: (request, context) =>
        pageOf(requestedRows(request, context), request).map(transactionWriter(context)),
    },
    client_transactions: {
      who: 'client',
      hiddenBy: 'hide_payments',
      get: (request, context) => {
        const matchesClients = isAbout(context, new Set([context.self]));
        const rows = latestFirst(allRows(context).filter(matchesClients));
        return pageOf(rows, request).map(transactionWriter(context));
      },
    },
    balances: {
      needs: SEES_ALL_MONEY,
      get: (_request, context) => {
        // Clients without a family add an empty entry here, which matches no `client_id` below.
        const masterAccounts = new Set(
          context.clients.all().map((client) => client.parent_family_account_id),
        );
        // A negative balance is money owed: -50 gives `owing: 50`, 50 gives `incredit: 50`, and 0
        // gives neither field. For a former client who was also a master account, "Removed"
        // replaces "Family account", because it is spread later.
        return balances(context)
          .sort(owingFirst)
          .map(({ client_id, name, isFormer, balance, pending }) => ({
            client_id,
            client_name: name,
            ...(balance < 0 && { owing: -balance }),
            ...(balance > 0 && { incredit: balance }),
            ...(masterAccounts.has(client_id) && { subTitle: 'Family account' }),
            ...(isFormer && { subTitle: 'Removed', is_removed: 1 }),
            status: pending ? `${context.price(pending)} is on its way` : '',
            description: '',
          }));
      },
    },
  },
};

/**
 * Unsorted, and not yet limited to what the user can see, so callers have to do both.
 */
const allRows = (context: Context): Row[] => [...payments(context).all(), ...chargesOwed(context)];

/** The requested payments and charges in one list, latest first. */
function requestedRows(request: Fields, context: Context): Row[] {
  // A charge ID takes precedence over the client and search filters, which are then ignored.
  const id = idOf(request['charge_id']);
  if (id) {
    // Falls back to all charges, so that one which is no longer among those owed can still be
    // opened by its ID.
    const charge = chargesOwed(context).find((row) => row.id === id);
    // One that is gone is refused by `get`.
    return [requireVisible(context, charge ?? charges(context).get(id))];
  }
  const matchesClients = isAbout(context, new Set(idsOf(request['transaction_client_id'])));
  const search = text(request['search']);
  const matchesSearch = searchTest(search);
  return latestFirst(
    allRows(context)
      .filter(recordVisibilityTest(context))
      .filter((row) => matchesClients(row) && (!search || matchesSearch(descriptionOf(row)))),
  );
}

/**
 * Several refunds are joined by commas; without refunds, the text is empty.
 */
export const refundText = (context: Context, payment: Payment) =>
  refundsOf(payment)
    .map(({ date, amount }) => `${context.price(amount)} was refunded on ${dayText(date)}`)
    .join(', ');

/** The fields that lists show for a refunded payment. */
export const refundFields = (context: Context, payment: Payment): object =>
  payment.refunded
    ? {
        refunded_amount: payment.refunded_amount,
        refund_data: { amount: payment.refunded_amount },
        refunded_tooltip: refundText(context, payment),
      }
    : {};

/** Converts payments and charges to rows for the app. */
export function transactionWriter(context: Context): (row: Row) => object {
  // Prepared once per writer and shared by its rows, so create one writer per list, not one per
  // row.
  const nameOf = clientNames(context);
  return (row) => {
    const { id, client_id, date, amount, category_id } = row;
    const common = {
      id,
      client_id,
      client_name: nameOf(client_id),
      date,
      amount,
      category_id,
      category: paymentCategories(context).find(category_id)?.name ?? '',
      description: descriptionOf(row),
    };
    if (!isPayment(row)) return { ...common, charge_id: id, status: '' };
    // A refund hides the stored status. `is_deleteable` is present only for Ezidebit payments, as
    // 1 or 0.
    return {
      ...common,
      payment_id: id,
      is_payment: 1,
      status: row.refunded ? 'refunded' : row.status,
      status_tooltip: explain(row),
      ...refundFields(context, row),
      ...(isAtEzidebit(row) && { is_ezidebit: 1, is_deleteable: isRemovableAtEzidebit(row) ? 1 : 0 }),
    };
  };
}
