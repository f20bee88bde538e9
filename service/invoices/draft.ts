/*
 * Turns the editor's request into an invoice draft and checks it. `readDraft` settles the client,
 * the tax and the lines, and gives each line the cost and date of the stored item it stands for.
 * `requireValid` relies on that cost to tell whether a new item still exists, so it needs a draft
 * from `readDraft`. `invoicedBefore` names new items that another invoice already has, without
 * refusing them.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { InvoiceItemType, TaxDeductType } from '../../src/app/invoices/invoice.constants.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import {
  readDay,
  fieldsOf,
  flag,
  idOf,
  moneyOf,
  numberOf,
  pick,
  signedMoneyOf,
  text,
} from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { requireKnownClient, payerOf } from '../finances/former-clients.ts';
import type { Payer } from '../finances/former-clients.ts';
import { totalOf } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { accountOf } from '../finances/account-of.ts';
import { billableOf } from './billable.ts';
import { itemsOn } from './items.ts';
import { invoiceSettings } from '../settings/invoicing.ts';

const MAX_LINES = 1000;
const TYPES = Object.keys(InvoiceConstants.ITEM_ID_FIELDS);
const TAXES = InvoiceConstants.TAX_DEDUCT_TYPE_OPTIONS.map(({ value }) => value as TaxDeductType);

/** The fields of an invoice that come from the editor. */
export type InvoiceDraft = Omit<Invoice, 'number' | 'prefix' | 'payment_ids' | 'is_sent_mail' | 'send_at'>;

export function readDraft(request: Fields, context: Context, before?: Stored<Invoice>): InvoiceDraft {
  // An unknown tax type counts as 'none'.
  const tax_deduct_type = TAXES.find((type) => type === text(request['tax_deduct_type'])) ?? 'none';
  // An existing invoice keeps its client, whatever the request says.
  const client_id = before?.client_id ?? billedFor(context, idOf(request['client_id'] ?? request['cid']));
  const items = new Map(billableOf(context, client_id).map((item) => [item.id, item]));
  // `saved` takes a new id from the store, because `issuedAt` compares it with the ids of payments
  // to see which came later.
  return {
    client_id,
    bill_to: before?.bill_to ?? billTo(payerOf(context, client_id), flag(request['enable_business_name'])),
    date: readDay(request['invoice_date']) || timeOf(context.now),
    due_date: readDay(request['due_date']).slice(0, 10),
    reference: text(request['reference']),
    message: text(request['message']),
    tax_deduct_type,
    ...taxFor(context, tax_deduct_type, numberOf(request['tax_rate'], NaN), before),
    saved: Number(context.service.store.nextId()),
    lines: linesIn(request['invoice_charges']).map((line) => {
      // Custom lines and items that can't be found stay without a cost.
      const item = items.get(line.item_id ?? '');
      return item ? { ...line, cost: item.cost, date: item.date } : line;
    }),
  };
}

/** If the tax rate has changed, an existing invoice keeps its own, unless the user has switched to the current one. */
function taxFor(
  context: Context,
  type: TaxDeductType,
  requestedRate: number,
  before?: Stored<Invoice>,
): Pick<Invoice, 'tax_name' | 'tax_rate'> {
  const current = invoiceSettings(context);
  const isNewlyTaxed = type !== 'none' && before?.tax_deduct_type === 'none';
  // For an invoice saved at 10 when the setting is now 15, sending 10 keeps 10 and sending 15
  // switches. A missing rate is NaN, which equals nothing, so it never switches.
  const hasSwitched = requestedRate === current.tax_rate && requestedRate !== before?.tax_rate;
  // Name and rate come from the same source, so an invoice never mixes an old name with a new
  // rate.
  return pick(before && !isNewlyTaxed && !hasSwitched ? before : current, 'tax_name', 'tax_rate');
}

/** The account billed for a client: in a family, the master account. Removed clients can still owe money. */
function billedFor(context: Context, clientId: string | null): string {
  const account = accountOf(context, clientId ?? '');
  // Both the client and the account have to be known, as they differ within a family.
  for (const id of [clientId ?? '', account]) requireKnownClient(context, id);
  return account;
}

/**
 * Falls back to the full name if the business name is empty.
 */
const billTo = (client: Payer | undefined, isForCompany: 0 | 1) =>
  client ? (isForCompany && client.client_business_name) || fullName(client) : '';

function linesIn(value: unknown): InvoiceLine[] {
  // Anything but a list becomes no lines, which `requireValid` then refuses.
  const rows = Array.isArray(value) ? value.map(fieldsOf) : [];
  if (rows.length > MAX_LINES) throw refuse(`An invoice can have up to ${MAX_LINES} items.`);
  const usedIds = new Set<string>();
  return rows.map((row) => {
    const [type, item_id] = [text(row['type']), idOf(row['id'])];
    if (!TYPES.includes(type)) throw refuse('Unknown item.');
    if (item_id && usedIds.has(item_id)) throw refuse('An item can only be on an invoice once.');
    // Custom lines all add "", but the check above skips them, so an invoice can have several.
    usedIds.add(item_id ?? '');
    // Only custom lines can be negative, as discounts.
    const charge = (item_id ? moneyOf : signedMoneyOf)(row['charge'], NaN);
    if (Number.isNaN(charge)) throw refuse('Please enter an amount for each item.');
    return { type: type as InvoiceItemType, item_id, description: text(row['description']), charge };
  });
}

/** The lines for items that weren't on the invoice before. */
function newItems({ lines }: InvoiceDraft, before?: Stored<Invoice>): InvoiceLine[] {
  // The null counts as known, so custom lines are never new items.
  const previous = new Set([null, ...(before?.lines ?? []).map(({ item_id }) => item_id)]);
  return lines.filter(({ item_id }) => !previous.has(item_id));
}

/** Refuses an invoice without items, with too large a discount, or with new items that the client doesn't have. */
export function requireValid(draft: InvoiceDraft, before?: Stored<Invoice>): void {
  if (!draft.lines.length) throw refuse('Please add an item.');
  // A product at 20 with a discount of 25 is refused, but a discount of 20 passes with a total of
  // 0.
  if (totalOf(draft) < 0) throw refuse("The discount can't be more than the rest of the invoice.");
  // Items that exist have a price.
  const gone = newItems(draft, before)
    .filter(({ cost }) => cost === undefined)
    .map(({ description }) => description)
    .join('; ');
  if (gone) throw refuse(markup`${gone} can no longer be billed. Please remove it from the invoice.`);
}

/** Names new items that are already on another invoice. "" if there are none. */
export function invoicedBefore(context: Context, draft: InvoiceDraft, before?: Stored<Invoice>): string {
  // Uses the items of the whole account, so in a family it finds those of other members too.
  const items = itemsOn(context, draft.client_id);
  return newItems(draft, before)
    .flatMap(({ item_id, description }) => {
      const number = items.get(item_id ?? '')?.invoiced;
      return number === undefined ? [] : `${description} (invoice #${number})`;
    })
    .join('; ');
}
