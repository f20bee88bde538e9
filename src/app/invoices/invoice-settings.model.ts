/*
 * Holds the business's invoice settings with typed fields, filled from a record by readRecord. The
 * fields are only declared, so they create no properties themselves: what an instance has comes
 * from the constructor. The boolean and number fields are also named in its lists, so a new one
 * belongs in both places.
 */
import { readRecord } from '@core/records/read-record';

/** Settings for invoices, receipts and tax. Without data, all fields stay undefined. */
export class InvoiceSettingsModel {
  static readonly FIRST_LAST = 'first_last';
  static readonly BUSINESS_NAME = 'business_name';
  static readonly INCLUSIVE = 'inclusive';
  static readonly EXCLUSIVE = 'exclusive';

  declare readonly from_name?: string;
  declare readonly show_logo: boolean;
  declare readonly include_email: boolean;
  declare readonly include_phone: boolean;
  declare readonly include_addr: boolean;
  declare readonly include_client_addr: boolean;
  /** Print a registration number, under its own label. */
  declare readonly business_data: boolean;
  declare readonly business_data_name?: string;
  declare readonly business_data_value?: string;
  declare readonly include_payment_details: boolean;
  declare readonly payment_details?: string;
  declare readonly add_prefix_invoice_number: boolean;
  declare readonly prefix_invoice_number?: string;
  declare readonly invoice_personal_id_start: number;
  declare readonly invoice_personal_id_minimal: number;
  /**
   * If off, defaultDueDate uses one day instead of the number below.
   */
  declare readonly include_invoice_default_due_date: boolean;
  /** In days. */
  declare readonly invoice_default_due_date: number;
  declare readonly include_custom_note: boolean;
  declare readonly custom_note?: string;
  /**
   * If off, defaultTax picks "none", whatever tax_deduct_type says.
   */
  declare readonly include_tax: boolean;
  declare readonly tax_name?: string;
  /** In percent. */
  declare readonly tax_rate: number;
  /**
   * Any text is possible here. defaultTax narrows it to the known types.
   */
  declare readonly tax_deduct_type?: string;

  constructor(data?: object) {
    // The flags stay undefined here, which still counts as off in conditions.
    if (!data) return;
    readRecord(this, data, {
      flags: [
        'show_logo',
        'include_email',
        'include_phone',
        'include_addr',
        'include_client_addr',
        'business_data',
        'include_payment_details',
        'add_prefix_invoice_number',
        'include_invoice_default_due_date',
        'include_custom_note',
        'include_tax',
      ],
      decimals: [
        'invoice_personal_id_start',
        'invoice_personal_id_minimal',
        'invoice_default_due_date',
        'tax_rate',
      ],
    });
  }
}
