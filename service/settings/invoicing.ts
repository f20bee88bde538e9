import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { trainerName } from '../core/people.ts';
import type { Collection } from '../core/store.ts';

export const INVOICING = {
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
  /** The lowest next number. Numbers are never reused, even if their invoice is deleted. */
  invoice_personal_id_minimal: 1,
  include_invoice_default_due_date: 1,
  invoice_default_due_date: 14,
  include_custom_note: 0,
  custom_note: '',
  include_tax: 0,
  tax_name: '',
  tax_rate: 0,
  tax_deduct_type: 'inclusive',
};

export const INVOICING_KIND = 'invoice_settings';

export const invoiceSettings = (context: Context) => context.setting(INVOICING_KIND, INVOICING);

/** The details of the business and its tax that applied until a certain day. */
interface FormerSeller {
  readonly until: string;
  readonly seller: ReturnType<typeof sellerNow>;
}

const formerSellers = (context: Context): Collection<FormerSeller> => context.collection('former_seller');

function sellerNow(context: Context) {
  const { include_tax, tax_name, tax_rate } = invoiceSettings(context);
  return { ...issuerOf(context), include_tax, tax_name, tax_rate };
}

/**
 * Wrap changes to these details in this, so that earlier invoices and receipts keep the old ones. They include the
 * owner's name and email address.
 */
export function withSellerHistory(context: Context, change: () => void): void {
  const [until, seller] = [dayOf(context.now), sellerNow(context)];
  change();
  if (JSON.stringify(seller) !== JSON.stringify(sellerNow(context)))
    formerSellers(context).add({ until, seller });
}

/**
 * The business's details for a receipt or a sent invoice, as they were when `id` was new: the store counts ids up. Payments
 * of an earlier `day` have the details of that day.
 */
export const sellerFor = (context: Context, id: number, day = dayOf(context.now)) =>
  formerSellers(context).where((former) => day < former.until || id < Number(former.id))[0]?.seller ??
  sellerNow(context);

/** The details of the business, as far as its settings include them. */
export function issuerOf(context: Context) {
  const settings = invoiceSettings(context);
  const { business } = context;
  const [owner] = context.trainers.where(({ is_owner }) => is_owner === 1);
  const { address, city, state, zip } = business;
  return {
    logo: settings.show_logo ? business.photo : null,
    from: settings.from_name === 'first_last' && owner ? trainerName(owner) : business.business_name,
    address: settings.include_addr
      ? { address, city, state: state ?? '', zip }
      : { address: '', city: '', state: '', zip: '' },
    phone: settings.include_phone ? business.phone : '',
    email: settings.include_email ? (owner?.email ?? '') : '',
    registration:
      settings.business_data && settings.business_data_value
        ? [settings.business_data_name, settings.business_data_value].filter(Boolean).join(' ')
        : '',
  };
}

export const letterheadOf = (
  context: Context,
  { address, email, from, logo, phone, registration }: ReturnType<typeof issuerOf>,
) => ({
  sender: from,
  lines: [Object.values(address).filter(Boolean).join(', '), phone, email, registration].filter(Boolean),
  logo: context.service.files.at(logo),
});
