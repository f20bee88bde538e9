import { format } from 'date-fns';
import { addMoney, taxIncluded } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import type { FileToSend } from '../core/files.ts';
import type { PdfPart } from '../core/pdf-parts.ts';
import { pdfFile } from '../core/pdf.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { send } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { invoiceSettings, issuerOf } from '../settings/invoicing.ts';
import { paymentCategories } from '../settings/lists.ts';
import { isTold } from '../settings/notifications.ts';
import { payerOf } from './former-clients.ts';
import type { Payer } from './former-clients.ts';
import { explain } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { titleOf } from './payment-types.ts';
import { accounts } from './whose-money.ts';

/** Whom a receipt is for: some clients need their company on it. */
const nameOf = (client: Payer) =>
  (client.business_name_receipt_enabled && client.client_business_name) || fullName(client);

const addressOf = ({ address, city, state, zip }: Payer) =>
  [address, city, state, zip].filter(Boolean).join(', ');

function sellerOf(context: Context): PdfPart {
  const { address, email, from, logo, phone, registration } = issuerOf(context);
  const place = Object.values(address).filter(Boolean).join(', ');
  return {
    sender: from,
    lines: [place, phone, email, registration].filter(Boolean),
    logo: logo ? context.service.files.at(logo) : undefined,
  };
}

export function receiptOf(context: Context, payment: Stored<Payment>): Promise<FileToSend> {
  const { id, amount, date, client_id, type, category_id, notes, refunded, refunded_amount } = payment;
  const settings = invoiceSettings(context);
  const account = accounts(context)(payment);
  const payer = payerOf(context, account);
  const member = account === client_id ? undefined : payerOf(context, client_id);
  const parts: PdfPart[] = [
    sellerOf(context),
    { title: 'Receipt', value: context.price(amount) },
    {
      facts: [
        ['Receipt number', id],
        ['Payment date', format(dateOf(date), 'd MMMM yyyy')],
        ['Received from', payer ? nameOf(payer) : ''],
        ['Address', payer && settings.include_client_addr ? addressOf(payer) : ''],
        ['For', member ? fullName(member) : ''],
        [
          `Includes ${settings.tax_name} of`,
          settings.include_tax
            ? context.price(taxIncluded(addMoney(amount, -refunded_amount), settings.tax_rate))
            : '',
        ],
        ['Payment type', titleOf(type)],
        ['Category', paymentCategories(context).find(category_id)?.name ?? ''],
        ['Notes', notes],
        ['Status', explain(payment)],
      ],
    },
  ];
  if (refunded) {
    const kept = context.price(addMoney(amount, -refunded_amount));
    parts.push({
      totals: [
        ['Payment', context.price(amount)],
        ['Refunded', context.price(refunded_amount)],
        ['Total paid', kept],
      ],
    });
  }
  if (settings.include_custom_note && settings.custom_note) parts.push({ text: settings.custom_note });
  return pdfFile(`Payment ${id}`, parts);
}

/** Whom receipts go to; nothing for who has no address, or was removed. */
export function payerAddress(context: Context, payment: Payment): string {
  return context.clients.find(accounts(context)(payment))?.email ?? '';
}

/** Where the business wants that: for what clients have paid by themselves, and what is taken again and again. */
export function sendOwnReceipt(context: Context, payment: Stored<Payment>): void {
  const isPaid = payment.amount > 0 && payment.status === '';
  const hasAddress = Boolean(payerAddress(context, payment));
  const isWanted =
    (context.isClient && clientArea(context).send_receipt_after_online_payments) ||
    (payment.is_recurring && isTold(context, 'email_receipt_when_recurring_payment'));
  if (isPaid && hasAddress && isWanted) sendReceipt(context, payment);
}

export function sendReceipt(context: Context, payment: Stored<Payment>): void {
  const letter = {
    type: 'email',
    subject: `Your receipt from ${context.business.business_name}`,
    text: `Thank you for your payment of ${context.price(payment.amount)}. The receipt is attached.`,
  } as const;
  const payer = context.clients.find(accounts(context)(payment));
  if (!payer || !send(context, payer, letter)) throw refuse('No email address has been set for this client');
}
