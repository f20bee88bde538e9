/*
 * Builds the PDF for one or more payments and emails it to whoever pays for the client.
 * receiptDocument puts a letterhead on top, adds the parts of each payment from partsOf and ends
 * with the business's note; downloads and emails both use it. sendOwnReceipt decides whether a
 * receipt is wanted at all and hands on to sendReceipt, which words the email. Where several
 * payments share a receipt, the first one decides the letterhead, the note and the wording.
 */
import { format } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney, taxIncluded } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayText } from '../core/dates.ts';
import type { FileToSend } from '../core/files.ts';
import type { PdfDocument, PdfPart } from '../core/pdf-parts.ts';
import { documentFile } from '../core/pdf.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { send } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { invoiceSettings, letterheadOf, sellerFor } from '../settings/invoicing.ts';
import { paymentCategories } from '../settings/lists.ts';
import { isNotificationOn } from '../settings/notifications.ts';
import { addressOf, payerOf } from './former-clients.ts';
import type { Payer } from './former-clients.ts';
import { explain, hasFailed, isReceived, keptOf, refundsOf } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { typeTitle } from './payment-types.ts';
import { accounts } from './account-of.ts';

/** The name on the receipt. Some clients need their company's name. */
const nameOf = (client: Payer) =>
  (client.business_name_receipt_enabled && client.client_business_name) || fullName(client);

/** There are also receipts for pending and failed payments. */
function titleOf(payment: Payment): string {
  // Whatever is neither received nor failed counts as pending.
  if (isReceived(payment)) return 'Receipt';
  return hasFailed(payment) ? 'Failed payment' : 'Pending payment';
}

/** One or more payments of a client that were made at the same time. */
type PaidTogether = readonly [Stored<Payment>, ...Stored<Payment>[]];

export const receiptOf = (context: Context, payment: Stored<Payment>): Promise<FileToSend> =>
  documentFile(receiptDocument(context, [payment]));

function receiptDocument(context: Context, made: PaidTogether): PdfDocument {
  const [first] = made;
  const { include_custom_note, custom_note } = invoiceSettings(context);
  // The letterhead appears once, even for several payments, and shows the seller as of the first.
  const parts: PdfPart[] = [letterheadOf(context, sellerOf(context, first))];
  for (const payment of made) parts.push(...partsOf(context, payment));
  // This note usually says thank you, so leave it out if no money has arrived.
  if (isReceived(first) && include_custom_note && custom_note) parts.push({ text: custom_note });
  return { title: `Payment ${made.map(({ id }) => id).join(', ')}`, parts };
}

/**
 * Takes the id as well as the date, because the seller's details can change between two payments
 * of the same day.
 */
const sellerOf = (context: Context, { id, date }: Stored<Payment>) => sellerFor(context, Number(id), date);

function partsOf(context: Context, payment: Stored<Payment>): PdfPart[] {
  const { id, amount, date, client_id, type, category_id, notes, refunded } = payment;
  const settings = invoiceSettings(context);
  // Looked up for each payment, so the tax follows the rate that applied to it. It is worked out
  // on what was kept after refunds: 110 with 55 refunded leaves 55, of which 5.00 is tax at 10%.
  const seller = sellerOf(context, payment);
  // The account that pays can be another client. That one is then named as the payer, and the
  // client whom the payment is for appears under "For".
  const account = accounts(context)(payment);
  // May find nobody, in which case name and address are left empty and the rest of the receipt is
  // still made.
  const payer = payerOf(context, account);
  const member = account === client_id ? undefined : payerOf(context, client_id);
  const parts: PdfPart[] = [
    { title: titleOf(payment), value: context.price(amount) },
    {
      facts: [
        [isReceived(payment) ? 'Receipt number' : 'Payment number', id],
        ['Payment date', format(dateOf(date), 'd MMMM yyyy')],
        [isReceived(payment) ? 'Received from' : 'Payment from', payer ? nameOf(payer) : ''],
        ['Address', payer && settings.include_client_addr ? addressOf(payer) : ''],
        ['For', member ? fullName(member) : ''],
        [
          `Includes ${seller.tax_name || 'tax'} of`,
          seller.include_tax && isReceived(payment)
            ? context.price(taxIncluded(keptOf(payment), seller.tax_rate))
            : '',
        ],
        ['Payment type', typeTitle(type)],
        ['Category', paymentCategories(context).find(category_id)?.name ?? ''],
        ['Notes', notes],
        ['Status', explain(payment)],
      ],
    },
  ];
  // Shows how the total comes about: a payment of 50 with 20 refunded gives lines for 50, 20 and a
  // total of 30.
  if (refunded) {
    parts.push({
      totals: [
        ['Payment', context.price(amount)],
        ...refundsOf(payment).map(
          (refund) => [`Refunded on ${dayText(refund.date)}`, context.price(refund.amount)] as const,
        ),
        ['Total paid', context.price(keptOf(payment))],
      ],
    });
  }
  return parts;
}

/**
 * Sends one receipt for online or recurring payments that were made together, if the business has turned that on.
 */
export function sendOwnReceipt(context: Context, ...made: readonly Stored<Payment>[]): void {
  // Each payment is judged by itself, and only the wanted ones share the receipt. If none is
  // wanted, nothing is sent.
  const [first, ...others] = made.filter((payment) => isReceiptWanted(context, payment));
  if (first) sendReceipt(context, first, ...others);
}

function isReceiptWanted(context: Context, { amount, status, by_client, is_recurring }: Payment): boolean {
  // Leaves out free items, and payments that are pending or have failed.
  const isPaid = amount > 0 && status === '';
  // Either reason is enough: the client paid online and the client area's setting is on, or the
  // payment recurs and that notification is on.
  const isWanted =
    ((context.isClient || by_client) && clientArea(context).send_receipt_after_online_payments) ||
    (is_recurring && isNotificationOn(context, 'email_receipt_when_recurring_payment'));
  return Boolean(isPaid && isWanted);
}

/** Returns false if the client has no email address, or was removed. */
export function sendReceipt(context: Context, ...made: PaidTogether): boolean {
  const [payment] = made;
  const { business_name } = context.business;
  // Only used in the wordings for payments that haven't been received.
  const outcome = hasFailed(payment) ? 'has failed' : 'is on its way';
  // The email gives the sum of all payments: two of 20 make 40. The PDF shows them one by one.
  const price = context.price(addMoney(...made.map(({ amount }) => amount)));
  const message = {
    type: 'email',
    subject: isReceived(payment)
      ? `Your receipt from ${business_name}`
      : `Your payment to ${business_name} ${outcome}`,
    text: isReceived(payment)
      ? markup`Thank you for your payment of ${price}. The receipt is attached to the email.`
      : markup`Your payment of ${price} ${outcome}. ${explain(payment)} The details are attached to the email.`,
  } as const;
  // Looks among the present clients only, so a removed one gives false here and no document is
  // built.
  const payer = context.clients.find(accounts(context)(payment));
  if (!payer) return false;
  const sent = send(context, payer, message, { attached: receiptDocument(context, made) });
  // `send` gives null if nothing went out, which callers get as false.
  return sent !== null;
}
