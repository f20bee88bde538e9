/*
 * Holds the rules by which GoCardless schemes differ in their bank accounts, as constant tables
 * and plain functions. An account is prefilled from the settings, checked against the rows of its
 * scheme, and then turned into a bank lookup, the lines to confirm and the request to store. The
 * last three don't look for missing parts, so an entered account has to pass missingInRows first.
 * Several functions compare the scheme on their own, so a change to one scheme can touch more than
 * one of them.
 */
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import { isEmpty } from '@core/records/texts';
import type { GocardlessSetting } from '../client-gateway-settings';

const { AUSTRALIA, EURO_ZONE, NEW_ZEALAND, UK } = PaymentGatewayConstants.GOCARDLESS_SCHEME;

/** A bank account as entered. Never store or log it. */
export interface GocardlessAccount {
  /**
   * Which parts are needed depends on the scheme, so all are optional here and accountRows
   * decides.
   */
  readonly accountHolderName?: string;
  readonly email?: string;
  readonly phone?: string;
  readonly address?: string;
  readonly city?: string;
  readonly zip?: string;
  /** The halves of an Australian BSB. */
  readonly bsb1?: string;
  readonly bsb2?: string;
  /**
   * One part of a New Zealand number, but a row of its own for the euro zone.
   */
  readonly bankCode?: string;
  /**
   * One part of a New Zealand number, but a row of its own for the UK.
   */
  readonly branchCode?: string;
  /**
   * Used by every scheme but New Zealand's. The euro zone's confirmation shows it as the IBAN.
   */
  readonly accountNo?: string;
  /** New Zealand account numbers have two parts. */
  readonly accountNo1?: string;
  readonly accountNo2?: string;
}

type Part = keyof GocardlessAccount;

/** Whether the scheme is that of Australia or New Zealand. */
export const isBecs = (scheme: string | undefined): boolean => scheme === AUSTRALIA || scheme === NEW_ZEALAND;

/** A row of the form with one or more inputs. */
export interface AccountRow {
  readonly label: string;
  /**
   * The keys of the account that this row edits. Each is checked separately, so one row can have
   * several missing parts.
   */
  readonly parts: readonly Part[];
  readonly type?: 'tel' | 'email';
}

/** The inputs of a number that has several parts. */
export const NUMBER_PARTS: Readonly<Partial<Record<Part, { title: string; mask: string; sample: string }>>> =
  {
    bsb1: { title: 'BSB', mask: '000', sample: '123' },
    bsb2: { title: 'BSB, second half', mask: '000', sample: '456' },
    bankCode: { title: 'Bank', mask: '00', sample: 'XX' },
    branchCode: { title: 'Branch', mask: '0000', sample: 'XXXX' },
    accountNo1: { title: 'Account', mask: '0000000', sample: 'XXXXXXX' },
    accountNo2: { title: 'Suffix', mask: '00', sample: 'XX' },
  };

/** The rows for the business's scheme. All of them are required. */
export function accountRows(settings: GocardlessSetting): readonly AccountRow[] {
  // Without a scheme no isIn test passes, which leaves the account number and the email, plus the
  // holder name if it is to be shown.
  const { account_number_text: number = '', scheme = '', show_account_holder_name } = settings;
  const isIn = (...schemes: readonly string[]) => schemes.includes(scheme);
  const hasAddress = isIn(NEW_ZEALAND, UK, EURO_ZONE);
  // Rows that don't apply become false and are filtered out below, so this order is that of the
  // form. For the UK it gives the number, branch code, email, address, city and zip.
  const rows: readonly (AccountRow | false)[] = [
    Boolean(show_account_holder_name) && { label: 'Account holder name', parts: ['accountHolderName'] },
    isIn(AUSTRALIA) && { label: 'BSB', parts: ['bsb1', 'bsb2'] },
    isIn(NEW_ZEALAND)
      ? { label: number, parts: ['bankCode', 'branchCode', 'accountNo1', 'accountNo2'] }
      : // An IBAN starts with letters, which the numeric keypad doesn't have.
        { label: number, parts: ['accountNo'], type: isIn(EURO_ZONE) ? undefined : 'tel' },
    isIn(NEW_ZEALAND) && { label: 'Phone', parts: ['phone'], type: 'tel' },
    isIn(UK) && { label: 'Branch code', parts: ['branchCode'] },
    isIn(EURO_ZONE) && { label: 'Bank code', parts: ['bankCode'] },
    { label: 'Email', parts: ['email'], type: 'email' },
    hasAddress && { label: 'Address', parts: ['address'] },
    hasAddress && { label: 'City', parts: ['city'] },
    hasAddress && { label: 'Zip/post code', parts: ['zip'] },
  ];
  return rows.filter((row) => row !== false);
}

/**
 * Maps each part in the rows to whether it is empty. Parts without a row are left out, so a value
 * that the form doesn't show is never reported. If an Australian account has only bsb1, the result
 * is false for bsb1 and true for bsb2, accountNo and email.
 */
export const missingInRows = (rows: readonly AccountRow[], account: GocardlessAccount) =>
  Object.fromEntries(rows.flatMap(({ parts }) => parts.map((part) => [part, isEmpty(account[part])])));

/** Prefills the form with the client's details. */
export const newAccount = (settings: GocardlessSetting): GocardlessAccount => ({
  accountHolderName: settings.account_holder_name,
  email: settings.email,
  phone: settings.phone_number,
  address: settings.address,
  city: settings.city,
  zip: settings.zip_code,
});

/** The account of a mandate. The service may mask or leave out its numbers. */
export const storedAccount = (settings: GocardlessSetting): GocardlessAccount => ({
  ...newAccount(settings),
  bankCode: settings.bank_code,
  branchCode: settings.branch_code,
  accountNo: settings.account_number,
  bsb1: settings.bsb1,
  bsb2: settings.bsb2,
  accountNo1: settings.account_number1,
  accountNo2: settings.account_number2,
});

/** The request for the bank's name, or null if the scheme doesn't support that. */
export function toBankLookup(scheme: string | undefined, account: GocardlessAccount): ServerRecord | null {
  const { accountNo, accountNo1, accountNo2, bankCode, branchCode, bsb1, bsb2 } = account;
  // The halves are joined without a separator, so 062 and 104 give the branch code 062104. Both
  // must be filled, because a template string turns a missing one into the word undefined.
  if (scheme === AUSTRALIA)
    return { account_number: accountNo, branch_code: `${bsb1}${bsb2}`, bank_code: null };
  // Null means that there is nothing to ask, which the caller must keep apart from a lookup that
  // failed.
  if (scheme !== NEW_ZEALAND) return null;
  // All four parts go into the account number in this order: 12, 3456, 7654321 and 00 give
  // 123456765432100.
  const account_number = [bankCode, branchCode, accountNo1, accountNo2].join('');
  return { account_number, branch_code: null, bank_code: 'ABNA' };
}

/** The fields of the request that stores the account. */
export function toSave(clientId: string, scheme: string | undefined, account: GocardlessAccount): object {
  const { accountNo1, accountNo2, address, bankCode: bank_code, bsb1, bsb2, city, phone, zip } = account;
  // The fields that a scheme adds, keyed by the scheme's value. For a scheme without an entry, get
  // returns undefined, and spreading that below adds nothing.
  const extras = new Map<string, object>(
    Object.entries({
      [AUSTRALIA]: { bsb1, bsb2 },
      [NEW_ZEALAND]: {
        bank_code,
        account_number1: accountNo1,
        account_number2: accountNo2,
        phone_number: phone,
      },
      [EURO_ZONE]: { bank_code },
    }),
  );
  // New Zealand's number travels in account_number1 and account_number2 from the extras, while
  // accountNo has no row there. The extras are spread last, so they would replace a common field
  // of the same name.
  return {
    cid: clientId,
    account_number: account.accountNo,
    client_email: account.email,
    account_holder_name: account.accountHolderName,
    branch_code: account.branchCode,
    address,
    city,
    zip,
    ...extras.get(scheme ?? ''),
  };
}

/**
 * The value is undefined if a detail is absent, such as the name of a bank that wasn't found.
 */
type Line = readonly [caption: string, value: string | undefined];

/** The details that the client confirms before the mandate is created. */
export function confirmationLines(
  scheme: string | undefined,
  account: GocardlessAccount,
  date: string,
  bankName?: string,
): readonly Line[] {
  const { accountNo, accountNo1, accountNo2, bankCode, branchCode } = account;
  // These lines open the list for every scheme. The holder name is included even if the form has
  // no row for it, since newAccount takes it from the settings.
  const common: readonly Line[] = [
    ['Date', date],
    ['Account holder name', account.accountHolderName],
    ['Email', account.email],
  ];
  switch (scheme) {
    // The reference is a fixed text, since neither the account nor the other arguments hold one.
    case EURO_ZONE:
      return [
        ...common,
        ['IBAN', accountNo],
        ['Bank Code', bankCode],
        ['Address', account.address],
        ['Reference', 'Available after confirmation'],
      ];
    case AUSTRALIA:
      return [
        ...common,
        ['BSB', `${account.bsb1} - ${account.bsb2}`],
        ['Account number', accountNo],
        ['Bank name', bankName],
      ];
    // The parts are shown apart, as in 12 - 3456 - 7654321 - 00, whereas the bank lookup sends
    // them joined.
    case NEW_ZEALAND:
      return [
        ...common,
        ['Account number', [bankCode, branchCode, accountNo1, accountNo2].join(' - ')],
        ['Phone', account.phone],
        ['Bank name', bankName],
      ];
    case UK:
      return [...common, ['Account number', accountNo], ['Branch code', branchCode]];
    // Also covers an undefined scheme and those without a case above, such as ach.
    default:
      return [...common, ['Account number', accountNo]];
  }
}

interface MandateStatus {
  readonly title: string;
  /**
   * Absent for a status that isn't in the table.
   */
  readonly help?: string;
}

/**
 * Keyed by the status code. A Map has no inherited keys, so an unexpected code such as constructor
 * finds nothing and falls back to being its own title.
 */
const STATUSES = new Map<string, MandateStatus>(
  Object.entries({
    pending_customer_approval: {
      title: 'Pending customer approval',
      help: 'The mandate has not yet been signed by the second customer',
    },
    pending_submission: {
      title: 'Pending submission',
      help: 'The mandate has not yet been submitted to the customer’s bank',
    },
    submitted: {
      title: 'Submitted',
      help: 'The mandate has been submitted to the customer’s bank but has not been processed yet',
    },
    active: { title: 'Active', help: 'The mandate has been successfully set up by the customer’s bank' },
    failed: { title: 'Failed', help: 'The mandate could not be created' },
    cancelled: { title: 'Cancelled', help: 'The mandate has been cancelled' },
    expired: { title: 'Expired', help: 'The mandate has expired due to dormancy' },
  }),
);

/** The title and explanation of a mandate's status. Unknown statuses are shown unchanged. */
export const mandateStatus = (code = ''): MandateStatus => STATUSES.get(code) ?? { title: code };
