/*
 * Turns the loosely typed records of four payment providers into objects for their forms.
 * Debitsuccess and Paysmart both produce rows of extra fields, and Ezidebit splits its fees by
 * kind. GoCardless copies the whole record and lays the results of small helpers over it, each of
 * which returns an empty object if it has nothing to add. The functions keep no state and don't
 * change the record they get.
 */
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import { DAY_PATTERN, format, parse, toDay } from '@core/records/days';
import { environment } from '@environment';

type Texts = Readonly<Record<string, string | null>>;

/** A client detail that a provider requires. */
export interface ExtraField {
  readonly key: string;
  readonly label: string;
  /**
   * Null if the client has no such detail yet.
   */
  readonly value: string | null;
  readonly isMobile: boolean;
  /**
   * Set for Debitsuccess only, as `isBirthDay` is for Paysmart only. Elsewhere they are undefined,
   * which counts as false.
   */
  readonly isState?: boolean;
  readonly isBirthDay?: boolean;
  /**
   * True if none of the special kinds above applies.
   */
  readonly isDefault: boolean;
}

export interface DebitsuccessForm {
  readonly extraFields: readonly ExtraField[];
  readonly debitTerm?: string;
  readonly creditCardTerm?: string;
  readonly agreedNotice?: string;
}

interface Fee {
  readonly name: string;
  readonly amount: string;
}

export interface EzidebitForm {
  readonly agreementDate?: string;
  readonly debitFees: readonly Fee[];
  readonly creditCardFees: readonly Fee[];
  readonly endPoint?: string;
  readonly publicKey?: string;
}

export interface PaysmartForm {
  readonly extraFields: readonly ExtraField[];
  readonly terms: readonly { readonly key: string; readonly label: string }[];
  readonly fees: readonly unknown[];
  /** The payment that a new one replaces, or "" if none. Undefined if the service doesn't say. */
  readonly replaces?: string;
}

/** A client's bank account and mandate, with the field names of the service. */
export interface GocardlessSetting extends ServerRecord {
  readonly scheme?: string;
  readonly show_account_holder_name?: unknown;
  readonly account_holder_name?: string;
  readonly account_number_text?: string;
  readonly email?: string;
  readonly phone_number?: string;
  readonly address?: string;
  readonly city?: string;
  readonly zip_code?: string;
  readonly direct_debit_logo?: string;
  readonly guarantee_url?: string;
  readonly gocardless_term_label?: string;
  readonly direct_debit_gc_id_label?: string;
  readonly gc_cr_id?: string;
  readonly gc_name?: string;
  readonly business_name?: string;
  readonly reference?: string;
  readonly status?: string;
  readonly gocardless_info?: { readonly mandate_status?: string };
  /**
   * In the converted result this is dd/MM/yyyy, while the service sends yyyy-MM-dd.
   */
  readonly next_possible_charge_date?: string;
  readonly account_number?: string;
  /**
   * This and `account_number2` are set for New Zealand only: a fixed mask, then the last two
   * digits.
   */
  readonly account_number1?: string;
  readonly account_number2?: string;
  readonly bank_code?: string;
  readonly bank_name?: string;
  readonly branch_code?: string;
  /**
   * The two halves of the branch code, set for Australia only.
   */
  readonly bsb1?: string;
  readonly bsb2?: string;
  readonly confirm_modal_title?: string;
  readonly show_privacy_notice?: unknown;
  readonly tooltip_pt_info?: string;
  readonly uk_already_setup_dd_text?: string;
}

/**
 * Lets the callers read keys without checks: null, undefined and plain values such as strings
 * become an empty record.
 */
const toRecord = (value: unknown) => (value && typeof value === 'object' ? value : {}) as ServerRecord;
/**
 * Only tells the compiler the type. Nothing is converted, so a number would stay a number.
 */
const toText = (value: unknown) => value as string | undefined;

/** Converts the client's Debitsuccess record for the form. */
export function debitsuccessForm(data: ServerRecord): DebitsuccessForm {
  // The record can carry the labels under either of two names. The second is used only if the
  // first is null or undefined, so an empty first record still wins.
  const labels = toRecord(
    data['debitsuccess_default_extra_client_fields'] ?? data['debitsuccess_extra_fields'],
  ) as Texts;
  const values = toRecord(
    data['debitsuccess_clientpay_extra_fields'] ?? data['debitsuccess_extra_fields_values'],
  ) as Texts;
  // The labels decide which rows exist: a value without a label is dropped, and an empty value
  // becomes null.
  const extraFields = Object.entries(labels).map(([key, label]) => {
    const isMobile = key === Gateway.MOBILE_EXTRA_FIELD_KEY;
    const isState = key === Gateway.STATE_EXTRA_FIELD_KEY;
    return {
      key,
      label: label ?? '',
      value: values[key] || null,
      isMobile,
      isState,
      isDefault: !isMobile && !isState,
    };
  });
  return {
    extraFields,
    debitTerm: toText(data['debitsuccess_terms_direct_debit']),
    creditCardTerm: toText(data['debitsuccess_terms_credit_card']),
    agreedNotice: toText(data['debitsuccess_agreed_notice']),
  };
}

export function ezidebitForm(data: ServerRecord): EzidebitForm {
  // Returns the fees of one kind in the order sent, or an empty list if that kind is missing or
  // isn't a list.
  const feesOf = (kind: string) => {
    const rows = toRecord(data['customerFees'])[kind];
    return (Array.isArray(rows) ? (rows as Readonly<Record<string, string>>[]) : []).map((fee) => ({
      name: fee['FeeName'],
      amount: fee['FeeAmount'],
    }));
  };
  return {
    agreementDate: toText(data['clientpay_ezidebit_service_agreement_date']),
    debitFees: feesOf('Direct Debit Bank Account'),
    creditCardFees: feesOf('Direct Debit Card Account'),
    endPoint: toText(data['ezidebit_endpoint']),
    publicKey: toText(data['ezidebit_public_key']),
  };
}

const PAYSMART_FIELDS: Texts = {
  Suburb: null,
  State: null,
  PostCode: null,
  Address: null,
  Mobile: null,
  Birthday: null,
  birthday_year: null,
};

/** The provider stores a birthday as "12 Mar" and the year separately. */
const birthdayOf = (day: string | null, year: string | null): string | null =>
  toDay(day) || format(DAY_PATTERN, `${day} ${year}`, 'dd MMM yyyy') || null;

export function paysmartForm(data: ServerRecord): PaysmartForm {
  const form = toRecord(data['clientpay_form_data']);
  // The defaults come first to fix the order of the rows. A sent value replaces its default in
  // place, and unknown keys are added at the end.
  const values = { ...PAYSMART_FIELDS, ...(toRecord(form['clientpay_extra_fields']) as Texts) };
  // The year gets no row of its own, but it's still read from `values` below to complete the
  // birthday: "12 Mar" and "1990" are parsed as "12 Mar 1990".
  const extraFields = Object.entries(values)
    .filter(([key]) => key !== Gateway.BIRTHDAY_YEAR_EXTRA_FIELD_KEY)
    .map(([key, value]) => {
      // State is an ordinary field here, unlike in the Debitsuccess form.
      const isMobile = key === Gateway.MOBILE2_EXTRA_FIELD_KEY;
      const isBirthDay = key === Gateway.BIRTHDAY_EXTRA_FIELD_KEY;
      return {
        key,
        label: isMobile ? 'Mobile Phone' : key,
        value: isBirthDay ? birthdayOf(value, values[Gateway.BIRTHDAY_YEAR_EXTRA_FIELD_KEY]) : value,
        isMobile,
        isBirthDay,
        isDefault: !isMobile && !isBirthDay,
      };
    });
  const terms = Object.entries(toRecord(form['authorisation'])).map(([key, text]) => ({
    key,
    label: String(text).replace('href="#"', ''),
  }));
  const { replaces } = toRecord(data['clientpay_paysmart_data']) as Pick<PaysmartForm, 'replaces'>;
  return { extraFields, terms, fees: Array.isArray(form['fees']) ? form['fees'] : [], replaces };
}

const JOINT_ACCOUNT_TERM =
  '<p>If more than one person is required to authorise Direct Debit Requests on this account you should' +
  ' obtain the authorisation of all required parties before completing this form.' +
  ' By clicking “Add Bank Account” you are confirming you have obtained this authorisation.</p>';
const SINGLE_ACCOUNT_TERM =
  'I confirm that I am the account holder and am authorised to set up Direct Debit payments on this account.';

const isAustralian = (scheme: unknown) => scheme === Gateway.GOCARDLESS_SCHEME.AUSTRALIA;
const isNewZealand = (scheme: unknown) => scheme === Gateway.GOCARDLESS_SCHEME.NEW_ZEALAND;

/** Converts the service's GoCardless record for the form and the mandate's card. Don't pass the result in again. */
export function gocardlessSetting(data: ServerRecord): GocardlessSetting {
  // The order matters, as later parts win: converted values replace the raw ones from `data`, and
  // the mandate's reference replaces the creditor's.
  return {
    ...data,
    ...contactOf(data),
    ...termOf(data),
    ...creditorOf(data),
    ...mandateOf(data),
    ...chargeOf(data),
    confirm_modal_title: toText(data['confirm_modal_title']),
  };
}

/**
 * Needs the client's details. Without them the raw fields of the record remain as they are.
 */
function contactOf(data: ServerRecord): GocardlessSetting {
  if (!data['client']) return {};
  const client = toRecord(data['client']) as Readonly<Record<string, string | undefined>>;
  // An empty string counts as missing here, so an empty `phone1` gives way to `phone2`. The base
  // URL is put before `guarantee_url`, so converting a result again would add it twice.
  return {
    account_number_text: toText(data['account_number_text']) || 'Account Number',
    email: client['email'],
    phone_number: client['phone1'] || client['phone2'] || '',
    address: client['address'],
    city: client['city'],
    zip_code: client['zip'],
    direct_debit_logo: `${environment.BASE_URL}/images/direct_debit2x.png`,
    guarantee_url: `${environment.BASE_URL}${data['guarantee_url'] ?? ''}`,
  };
}

/**
 * The scheme decides which checkbox setting counts: the one for joint accounts in Australia and
 * New Zealand, the other in the UK. In all other cases a label that the record already has is
 * kept.
 */
function termOf({
  scheme,
  show_confirm_multi_account_checkbox,
  show_confirm_checkbox,
}: ServerRecord): GocardlessSetting {
  if ((isAustralian(scheme) || isNewZealand(scheme)) && show_confirm_multi_account_checkbox)
    return { gocardless_term_label: JOINT_ACCOUNT_TERM };
  return scheme === Gateway.GOCARDLESS_SCHEME.UK && show_confirm_checkbox
    ? { gocardless_term_label: SINGLE_ACCOUNT_TERM }
    : {};
}

function creditorOf(data: ServerRecord): GocardlessSetting {
  if (!data['creditor_info']) return {};
  const { gc_cr_id, gc_name, reference } = toRecord(data['creditor_info']) as Readonly<
    Record<string, string | undefined>
  >;
  return { gc_cr_id, gc_name: gc_name || 'GoCardless', reference };
}

/** The earliest date of a payment. The service may send it before there is a mandate. */
function chargeOf(data: ServerRecord): GocardlessSetting {
  const name = 'next_possible_charge_date';
  // The mandate's date comes first, and the one at the top level is used if the mandate has none.
  const day = toText(toRecord(data['gocardless_info'])[name] ?? data[name]);
  // For example, 2026-03-09 becomes 09/03/2026. Without a date nothing is added, so there is no
  // attempt to parse an empty one.
  return day ? { [name]: format('dd/MM/yyyy', parse(day)) } : {};
}

function mandateOf(data: ServerRecord): GocardlessSetting {
  if (!data['gocardless_info']) return {};
  const info = toRecord(data['gocardless_info']) as Readonly<Record<string, string | undefined>>;
  // The default lets the branch code be sliced below even if the service doesn't send one.
  const { account_number, bank_code, bank_name, branch_code = '', reference } = info;
  const mandate = {
    status: info['mandate_status'] === 'pending_submission' ? 'Pending Submission' : 'Active',
    account_number,
    bank_code,
    bank_name,
    branch_code,
    reference,
  };
  // For example, 062000 becomes 062 and 000.
  if (isAustralian(data['scheme']))
    return { ...mandate, bsb1: branch_code.slice(0, 3), bsb2: branch_code.slice(3) };
  if (!isNewZealand(data['scheme'])) return mandate;
  // These come after the mandate's own values in order to replace them. With branch code 062000
  // and an account number ending in 42, the card gets 2000 and 42, with asterisks for the rest.
  return {
    ...mandate,
    bank_code: '**',
    branch_code: branch_code.slice(2),
    account_number1: '*******',
    account_number2: account_number?.slice(-2),
  };
}
