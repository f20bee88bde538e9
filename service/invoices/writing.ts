import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { InvoiceItemType, TaxDeductType } from '../../src/app/invoices/invoice.constants.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { readDay, fieldsOf, flag, idOf, moneyOf, numberOf, signedMoneyOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { requireKnownClient, payerOf } from '../finances/former-clients.ts';
import type { Payer } from '../finances/former-clients.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { accountOf, onAccountOf } from '../finances/whose-money.ts';
import { billableOf } from './billable.ts';
import { itemsOn } from './items.ts';
import { invoiceSettings } from '../settings/invoicing.ts';

const MOST_LINES = 1000;
const TYPES = Object.keys(InvoiceConstants.ITEM_ID_FIELDS);
const TAXES = InvoiceConstants.TAX_DEDUCT_TYPE_OPTIONS.map(({ value }) => value);

/** What is written on an invoice, apart from its number and what has become of it. */
export type InvoiceDraft = Omit<Invoice, 'number' | 'prefix' | 'payment_ids' | 'is_sent_mail' | 'send_at'>;

export function draftIn(request: Fields, context: Context, before?: Stored<Invoice>): InvoiceDraft {
  // Taxes change; what was billed before keeps its own, unless it is to have today's.
  const usual = invoiceSettings(context);
  const asked = numberOf(request['tax_rate'], NaN);
  const isKept = before && (asked === before.tax_rate || asked !== usual.tax_rate);
  const { tax_name, tax_rate } = isKept ? before : usual;
  const tax = text(request['tax_deduct_type']);
  const client_id = before?.client_id ?? billedFor(context, idOf(request['client_id'] ?? request['cid']));
  const items = new Map(billableOf(context, client_id).map((item) => [item.id, item]));
  return {
    client_id,
    bill_to: before?.bill_to ?? billTo(payerOf(context, client_id), flag(request['enable_business_name'])),
    date: readDay(request['invoice_date']) || timeOf(context.now),
    due_date: readDay(request['due_date']).slice(0, 10),
    reference: text(request['reference']),
    message: text(request['message']),
    tax_deduct_type: TAXES.includes(tax) ? (tax as TaxDeductType) : 'none',
    tax_name,
    tax_rate,
    lines: linesIn(request['invoice_charges']).map((line) => {
      const item = items.get(line.item_id ?? '');
      return item ? { ...line, cost: item.cost, date: item.date } : line;
    }),
  };
}

/** Who is billed for a client: the main account of a family. Somebody who was removed may still owe something. */
function billedFor(context: Context, clientId: string | null): string {
  const account = accountOf(context, clientId ?? '');
  for (const id of [clientId ?? '', account]) requireKnownClient(context, id);
  return account;
}

const billTo = (client: Payer | undefined, isForCompany: 0 | 1) =>
  client ? (isForCompany && client.client_business_name) || fullName(client) : '';

function linesIn(value: unknown): InvoiceLine[] {
  const rows = Array.isArray(value) ? value.map(fieldsOf) : [];
  if (rows.length > MOST_LINES) throw refuse(`An invoice has at most ${MOST_LINES} items.`);
  const known = new Set<string>();
  return rows.map((row) => {
    const [type, item_id] = [text(row['type']), idOf(row['id'])];
    if (!TYPES.includes(type)) throw refuse('Unknown item.');
    if (item_id && known.has(item_id)) throw refuse('An item can stand on an invoice only once.');
    known.add(item_id ?? '');
    const charge = (item_id ? moneyOf : signedMoneyOf)(row['charge'], NaN);
    if (Number.isNaN(charge)) throw refuse('Please enter an amount for each item.');
    return { type: type as InvoiceItemType, item_id, description: text(row['description']), charge };
  });
}

/** The lines for something of the client's that the invoice didn't bill before. */
function newItems({ lines }: InvoiceDraft, before?: Stored<Invoice>): InvoiceLine[] {
  const known = new Set([null, ...(before?.lines ?? []).map(({ item_id }) => item_id)]);
  return lines.filter(({ item_id }) => !known.has(item_id));
}

/** What was cancelled or removed while the invoice was written, or never was this client's; "" for nothing. */
export function goneFrom(draft: InvoiceDraft, before?: Stored<Invoice>): string {
  // What is there has told its price.
  return newItems(draft, before)
    .filter(({ cost }) => cost === undefined)
    .map(({ description }) => description)
    .join('; ');
}

/** What the new lines would bill a second time, in words; nothing when there is none of that. */
export function billedTwice(context: Context, draft: InvoiceDraft, before?: Stored<Invoice>): string {
  const items = itemsOn(context, onAccountOf(context, draft.client_id));
  return newItems(draft, before)
    .flatMap(({ item_id, description }) => {
      const number = items.get(item_id ?? '')?.invoiced;
      return number === undefined ? [] : `${description} (invoice #${number})`;
    })
    .join('; ');
}
