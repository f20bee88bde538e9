import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, fieldsOf, flag, longText, numberOf, text } from '../core/values.ts';
import { SEES_MONEY } from '../finances/rights.ts';

const DEFAULTS = {
  from_name: 'business_name',
  show_logo: 1,
  include_email: 1,
  include_phone: 1,
  include_addr: 1,
  include_client_addr: 1,
  business_data: 0,
  business_data_name: '',
  business_data_value: '',
  include_payment_details: 0,
  payment_details: '',
  add_prefix_invoice_number: 0,
  prefix_invoice_number: '',
  invoice_personal_id_start: 1001,
  /** The next number: none is given twice, also when the invoice that had it is removed. */
  invoice_personal_id_minimal: 1,
  include_invoice_default_due_date: 1,
  invoice_default_due_date: 14,
  include_custom_note: 0,
  custom_note: '',
  include_tax: 1,
  tax_name: 'GST',
  tax_rate: 10,
  tax_deduct_type: 'inclusive',
};

const HIGHEST_TAX = 100;
const KIND = 'invoice_settings';

export const invoiceSettings = (context: Context) => context.setting(KIND, DEFAULTS);

/** Takes the next number. */
export function nextNumber(context: Context): number {
  const { invoice_personal_id_start, invoice_personal_id_minimal } = invoiceSettings(context);
  const number = Math.max(invoice_personal_id_start, invoice_personal_id_minimal);
  context.saveSetting(KIND, { invoice_personal_id_minimal: number + 1 });
  return number;
}

const READERS = new Map<string, (value: unknown) => unknown>(
  Object.entries(DEFAULTS).map(([name, value]) => [name, typeof value === 'number' ? flag : text]),
);
READERS.set('payment_details', longText)
  .set('custom_note', longText)
  .set('invoice_personal_id_start', (value) => Math.trunc(numberOf(value)))
  .set('invoice_default_due_date', (value) => countOf(value))
  .set('tax_rate', (value) => {
    const rate = numberOf(value);
    if (rate > HIGHEST_TAX) throw refuse(`The tax rate must be at most ${HIGHEST_TAX} %.`);
    return rate;
  })
  .set('tax_deduct_type', (value) => (value === 'exclusive' ? value : 'inclusive'))
  .set('from_name', (value) => (value === 'first_last' ? value : 'business_name'));
READERS.delete('invoice_personal_id_minimal');

export const invoiceSettingsCodes: Area = {
  codes: {
    [InvoiceConstants.SETTING_REQUEST]: {
      reads: [...SEES_MONEY, TrainerConstants.SETTINGS_PERMISSION],
      writes: TrainerConstants.SETTINGS_PERMISSION,
      get: (_request, context) => invoiceSettings(context),
      set: (request, context) => {
        const sent = fieldsOf(request[InvoiceConstants.SETTING_REQUEST]);
        const known = [...READERS].filter(([name]) => Object.hasOwn(sent, name));
        context.saveSetting(KIND, Object.fromEntries(known.map(([name, read]) => [name, read(sent[name])])));
        return true;
      },
    },
  },
};
