/**
 * Defines the fixed values of the invoice code: request names, item types, tax and email options,
 * filters and status texts. The types at the top limit what a line or an invoice may hold, and the
 * maps by item type link a line to the field with its id. InvoiceModel extends the class and
 * compares its status with the texts, not with their keys, so changing a text also changes which
 * invoices count as paid.
 */
export interface InvoiceOption {
  readonly label: string;
  readonly value: string;
  /**
   * Marks the preselected choice. Each list below has exactly one.
   */
  readonly default?: true;
}

/** How an invoice shows the tax included in its prices. */
export type TaxDeductType = 'exclusive' | 'inclusive' | 'none';
/**
 * Each type needs an entry in ITEM_ID_FIELDS, because lines are stored and read through that map.
 */
export type InvoiceItemType = 'event' | 'package' | 'membership' | 'product';

export class InvoiceConstants {
  /**
   * Also the name of the field that wraps the settings when they are saved.
   */
  static readonly SETTING_REQUEST = 'invoices_settings';
  static readonly HISTORY_REQUEST = 'invoice_history';
  static readonly CLIENT_HISTORY_REQUEST = 'client_invoices';
  static readonly GET_PREVIEW_REQUEST = 'invoice_history_view';
  static readonly DELETE_INVOICE_REQUEST = 'delete_invoices';
  static readonly SEND_EMAIL_REQUEST = 'send_invoices';
  static readonly GET_INVOICE_PDF_INFO = 'invoice_pdf';
  static readonly GET_INVOICE_PREVIEW_INFO = 'invoice_preview';
  static readonly INVOICE_REQUEST = 'invoice';
  static readonly ITEMS_REQUEST = 'invoice_items';
  static readonly PAYMENTS_REQUEST = 'invoice_payments';
  static readonly ASSIGN_PAYMENT_REQUEST = 'assign_payment';

  static readonly DELETE_ACTION = 'delete_invoice';
  static readonly UPDATE_ACTION = 'update_invoice';
  static readonly EMAIL_ACTION = 'email_invoice';

  static readonly ITEM_TYPE_EVENT = 'event';
  static readonly ITEM_TYPE_PACKAGE = 'package';
  static readonly ITEM_TYPE_MEMBERSHIP = 'membership';
  /**
   * Custom items use this type too. What sets them apart is that their id is null.
   */
  static readonly ITEM_TYPE_PRODUCT = 'product';
  /** The field of a stored line with the id of its item, by type. */
  static readonly ITEM_ID_FIELDS = {
    event: 'events_clients_id',
    package: 'packages_clients_id',
    membership: 'membership_client_owings_id',
    product: 'store_products_clients_id',
  } as const;

  /** The request field for the selected ids, by type. The service returns lines in this order. */
  static readonly PICKED_IDS_FIELDS = [
    ['event', 'events_ids'],
    ['product', 'products_ids'],
    ['membership', 'memberships_owings_ids'],
    ['package', 'packages_ids'],
  ] as const;

  /**
   * Readonly without a type annotation keeps the literal type, so these values can be used as a
   * TaxDeductType.
   */
  static readonly TAX_DEDUCT_TYPE_EXCLUSIVE = 'exclusive';
  static readonly TAX_DEDUCT_TYPE_INCLUSIVE = 'inclusive';
  static readonly TAX_DEDUCT_TYPE_NO_TAX = 'none';
  static readonly TAX_DEDUCT_TYPE_OPTIONS: readonly InvoiceOption[] = [
    { label: 'Tax exclusive', value: 'exclusive' },
    { label: 'Tax inclusive', value: 'inclusive', default: true },
    { label: 'No tax', value: 'none' },
  ];

  static readonly SEND_EMAIL_NOW = 'now';
  /**
   * Only takes effect together with email_to_client. Otherwise, the invoice is saved with "now".
   */
  static readonly SEND_EMAIL_SCHEDULE = 'scheduled';
  static readonly OPTIONS_SEND_EMAIL: readonly InvoiceOption[] = [
    { label: 'Now', value: 'now', default: true },
    { label: 'Schedule', value: 'scheduled' },
  ];

  /**
   * The service class sends the same default, "notyet", when it loads billable items without
   * another filter.
   */
  static readonly OPTIONS_INVOICE_FILTER: readonly InvoiceOption[] = [
    { label: 'Not invoiced yet', value: 'notyet', default: true },
    { label: 'Already Invoiced', value: 'already' },
    { label: 'Show All', value: 'all' },
  ];
  static readonly OPTIONS_ACTIVE_FILTER: readonly InvoiceOption[] = [
    { label: 'Active', value: 'active', default: true },
    { label: 'Cancelled/Finished', value: 'notactive' },
    { label: 'Show All', value: 'all' },
  ];

  /** Texts for an invoice's payment status. */
  static readonly EMAIL_STATES = {
    not_paid: 'Not paid',
    partially_paid: 'Partially paid',
    paid: 'Paid',
  } as const;
  /**
   * Used for both businesses and clients when the email status is derived from a sent flag.
   */
  static readonly EMAILED = 'Emailed';
  static readonly NOT_EMAILED = 'Not Emailed';
  static readonly OUTDATED = 'Changed since emailed';
}
