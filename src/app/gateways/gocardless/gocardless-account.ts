import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import { isEmpty } from '@core/records/texts';
import type { GocardlessSetting } from '../client-gateway-settings';

const { AUSTRALIA, EURO_ZONE, NEW_ZEALAND, UK } = PaymentGatewayConstants.GOCARDLESS_SCHEME;

/** A bank account as it is being typed. It lives no longer than its form, and is sent, never stored or logged. */
export interface GocardlessAccount {
  readonly accountHolderName?: string;
  readonly email?: string;
  readonly phone?: string;
  readonly address?: string;
  readonly city?: string;
  readonly zip?: string;
  /** The halves of an Australian BSB. */
  readonly bsb1?: string;
  readonly bsb2?: string;
  readonly bankCode?: string;
  readonly branchCode?: string;
  readonly accountNo?: string;
  /** New Zealand writes the account in two parts. */
  readonly accountNo1?: string;
  readonly accountNo2?: string;
}

type Part = keyof GocardlessAccount;

/** The schemes of Australia and New Zealand. */
export const isBecs = (scheme: string | undefined): boolean => scheme === AUSTRALIA || scheme === NEW_ZEALAND;

/** A row of the form: one field, or a number in parts. */
export interface AccountRow {
  readonly label: string;
  readonly parts: readonly Part[];
  readonly type?: 'tel' | 'email';
}

/** How the parts of a number are typed. */
export const NUMBER_PARTS: Readonly<Partial<Record<Part, { title: string; mask: string; sample: string }>>> =
  {
    bsb1: { title: 'BSB', mask: '000', sample: '123' },
    bsb2: { title: 'BSB, second half', mask: '000', sample: '456' },
    bankCode: { title: 'Bank', mask: '00', sample: 'XX' },
    branchCode: { title: 'Branch', mask: '0000', sample: 'XXXX' },
    accountNo1: { title: 'Account', mask: '0000000', sample: 'XXXXXXX' },
    accountNo2: { title: 'Suffix', mask: '00', sample: 'XX' },
  };

/** What a bank account consists of where the client's mandate is given. All of it has to be filled in. */
export function accountRows(settings: GocardlessSetting): readonly AccountRow[] {
  const { account_number_text: number = '', scheme = '', show_account_holder_name } = settings;
  const isIn = (...schemes: readonly string[]) => schemes.includes(scheme);
  const hasAddress = isIn(NEW_ZEALAND, UK, EURO_ZONE);
  const rows: readonly (AccountRow | false)[] = [
    Boolean(show_account_holder_name) && { label: 'Account holder name', parts: ['accountHolderName'] },
    isIn(AUSTRALIA) && { label: 'BSB', parts: ['bsb1', 'bsb2'] },
    isIn(NEW_ZEALAND)
      ? { label: number, parts: ['bankCode', 'branchCode', 'accountNo1', 'accountNo2'] }
      : // An IBAN begins with letters, which a keypad for digits doesn't have.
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

export const missingInRows = (rows: readonly AccountRow[], account: GocardlessAccount) =>
  Object.fromEntries(rows.flatMap(({ parts }) => parts.map((part) => [part, isEmpty(account[part])])));

/** The form begins with what is known of the client. */
export const newAccount = (settings: GocardlessSetting): GocardlessAccount => ({
  accountHolderName: settings.account_holder_name,
  email: settings.email,
  phone: settings.phone_number,
  address: settings.address,
  city: settings.city,
  zip: settings.zip_code,
});

/** The account of a mandate, as far as the service tells its numbers. */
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

/** By what the provider finds the name of the account's bank; nothing where it knows no names. */
export function toLookUp(scheme: string | undefined, account: GocardlessAccount): ServerRecord | null {
  const { accountNo, accountNo1, accountNo2, bankCode, branchCode, bsb1, bsb2 } = account;
  if (scheme === AUSTRALIA)
    return { account_number: accountNo, branch_code: `${bsb1}${bsb2}`, bank_code: null };
  if (scheme !== NEW_ZEALAND) return null;
  const account_number = [bankCode, branchCode, accountNo1, accountNo2].join('');
  return { account_number, branch_code: null, bank_code: 'ABNA' };
}

/** The account as the provider's requests take it. */
export function toSave(clientId: string, scheme: string | undefined, account: GocardlessAccount): object {
  const { accountNo1, accountNo2, address, bankCode: bank_code, bsb1, bsb2, city, phone, zip } = account;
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

type Line = readonly [caption: string, value: string | undefined];

/** What the client is shown before the mandate is given. */
export function linesToConfirm(
  scheme: string | undefined,
  account: GocardlessAccount,
  date: string,
  bankName?: string,
): readonly Line[] {
  const { accountNo, accountNo1, accountNo2, bankCode, branchCode } = account;
  const whole: readonly Line[] = [
    ['Date', date],
    ['Account holder name', account.accountHolderName],
    ['Email', account.email],
  ];
  switch (scheme) {
    case EURO_ZONE:
      return [
        ...whole,
        ['IBAN', accountNo],
        ['Bank Code', bankCode],
        ['Address', account.address],
        ['Reference', 'Available after confirmation'],
      ];
    case AUSTRALIA:
      return [
        ...whole,
        ['BSB', `${account.bsb1} - ${account.bsb2}`],
        ['Account number', accountNo],
        ['Bank name', bankName],
      ];
    case NEW_ZEALAND:
      return [
        ...whole,
        ['Account number', [bankCode, branchCode, accountNo1, accountNo2].join(' - ')],
        ['Phone', account.phone],
        ['Bank name', bankName],
      ];
    case UK:
      return [...whole, ['Account number', accountNo], ['Branch code', branchCode]];
    default:
      return [...whole, ['Account number', accountNo]];
  }
}

interface MandateStatus {
  readonly title: string;
  readonly help?: string;
}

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

/** How a mandate stands, in words. A code that is new here is shown as it is. */
export const mandateStatus = (code = ''): MandateStatus => STATUSES.get(code) ?? { title: code };
