/*
 * Numbers new invoices, and reads and saves the invoice settings. Each setting has a reader in
 * `READERS` that converts or refuses what was sent. The counter for the next number is stored with
 * the settings, but only `nextNumber` moves it on.
 */
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, fieldsOf, flag, longText, numberOf, text } from '../core/values.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { INVOICING, INVOICING_KIND, invoiceSettings, withSellerHistory } from '../settings/invoicing.ts';

const HIGHEST_TAX = 100;

/** Returns the number and prefix of a new invoice, and reserves the number. */
export function nextNumber(context: Context): Pick<Invoice, 'number' | 'prefix'> {
  const settings = invoiceSettings(context);
  // With a start of 100 and a minimum of 42, this gives 100 and stores 101. Lowering the start to
  // 50 afterwards still gives 101, so no number is used twice.
  const number = Math.max(settings.invoice_personal_id_start, settings.invoice_personal_id_minimal);
  context.saveSetting(INVOICING_KIND, { invoice_personal_id_minimal: number + 1 });
  return { number, prefix: settings.add_prefix_invoice_number ? settings.prefix_invoice_number : '' };
}

/**
 * The type of the default picks the reader: a number means a switch. A setting that holds a real
 * number needs its own reader below.
 */
const READERS = new Map<string, (value: unknown) => unknown>(
  Object.entries(INVOICING).map(([name, value]) => [name, typeof value === 'number' ? flag : text]),
);
READERS.set('payment_details', longText)
  .set('custom_note', longText)
  .set('invoice_personal_id_start', (value) => Math.trunc(numberOf(value)))
  .set('invoice_default_due_date', (value) => countOf(value))
  .set('tax_rate', (value) => {
    // NaN tells an unreadable rate from a rate of 0, which is allowed.
    const rate = numberOf(value, NaN);
    if (Number.isNaN(rate)) throw refuse('Please enter the tax rate.');
    if (rate > HIGHEST_TAX) throw refuse(`The tax rate can't be more than ${HIGHEST_TAX}%.`);
    return rate;
  })
  .set('tax_deduct_type', (value) => (value === 'exclusive' ? value : 'inclusive'))
  .set('from_name', (value) => (value === 'first_last' ? value : 'business_name'));
// Without a reader, a sent value is ignored, so a request can't set the counter back.
READERS.delete('invoice_personal_id_minimal');

export const invoiceSettingsCodes: Area = {
  codes: {
    invoices_settings: {
      reads: [...SEES_MONEY, TrainerConstants.SETTINGS_PERMISSION],
      writes: TrainerConstants.SETTINGS_PERMISSION,
      get: (_request, context) => invoiceSettings(context),
      set: (request, context) => {
        const sent = fieldsOf(request[InvoiceConstants.SETTING_REQUEST]);
        // Settings that weren't sent are left out, rather than read as empty or off.
        const sentReaders = [...READERS].filter(([name]) => Object.hasOwn(sent, name));
        const values = Object.fromEntries(sentReaders.map(([name, read]) => [name, read(sent[name])]));
        withSellerHistory(context, () => context.saveSetting(INVOICING_KIND, values));
        return true;
      },
    },
  },
};
