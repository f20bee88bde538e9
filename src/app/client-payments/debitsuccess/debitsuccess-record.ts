/*
 * Turns the server's loosely typed data about Debitsuccess into fixed shapes for the pages. The
 * small helpers replace missing or unsuitable values with empty records, lists and texts, so
 * `debitsuccessRecord` and `subAccount` give a complete result even from an empty record.
 * `debitsuccessMethod` returns null instead when nothing is stored, which callers use as the test
 * for a stored method. `holdsPayments` works on the suspensions that `debitsuccessRecord` returns
 * and depends on the current day.
 */
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import { now } from '@core/records/clock';
import { DATE_TIME_PATTERN, format, parse, toDay } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { cardImage } from '@app/gateways/card-brand';
import { type StoredMethod, storedMethod } from '../stored-method';

/**
 * Only a view for the compiler: the values are not checked at run time, so they still go through
 * `textOf`, `isTrue` or `dayOf` before use.
 */
type Texts = Readonly<Record<string, string | number | null | undefined>>;

export interface DebitsuccessMethod extends StoredMethod {
  readonly picture: string;
}

export interface DebitsuccessSchedule {
  readonly ds_id: string;
  readonly payment_frequency?: string;
  readonly is_active_today?: unknown;
  readonly has_connected_membership?: unknown;
  readonly membership_minimal_term?: string;
  readonly membership_client_id?: string;
  readonly start_date?: string;
  readonly end_date?: string;
  readonly installment?: number | string;
}

export interface DebitsuccessSuspension {
  /**
   * Also the key by which `debitsuccessRecord` finds the note of this suspension.
   */
  readonly ds_id: string;
  readonly start_date?: string;
  readonly end_date?: string;
  readonly installment?: number | string;
  /**
   * Not part of the server's row. It is joined from a separate list and is empty if there is no
   * note for this id.
   */
  readonly note: string;
}

/**
 * Whether removing the suspension collects the payments that it has held. There are none before it begins,
 * and once it has run out, they are never collected.
 */
export function holdsPayments({ start_date, end_date }: DebitsuccessSuspension): boolean {
  // Whole days are compared, and both ends count. On 23 December 2026, a suspension from 1 to 23
  // December still holds payments, one that ended on the 22nd doesn't, and one that starts on the
  // 24th doesn't yet. Without an end day it goes on holding them.
  const [first = '', last] = [start_date, end_date].map((day) => toDay(parse(day, 'dd MMM yyyy')));
  const today = toDay(now());
  return first <= today && (!last || last >= today);
}

/** Debitsuccess's data about a client. */
export interface DebitsuccessRecord {
  readonly reference: string;
  readonly term: string;
  readonly started: string;
  readonly category: string;
  readonly categoryName: string;
  readonly schedules: readonly DebitsuccessSchedule[];
  readonly suspensions: readonly DebitsuccessSuspension[];
  readonly isMembershipConnected: boolean;
  /** The id of the client's membership that the schedules pay for. */
  readonly membershipId: string;
}

/** Another account of the client, with its own schedules. */
export interface SubAccount {
  readonly id: string;
  /**
   * Follows from the presence of a cancellation reason, not from `status`.
   */
  readonly isCancelled: boolean;
  readonly isFixedTerm: boolean;
  /** Markup from the provider. */
  readonly note: string;
  readonly status: string;
  readonly reason: string;
  readonly term: string;
  readonly reference: string;
  readonly started: string;
  /**
   * Passed on as received, whether number or text. Only a missing value becomes an empty text, so
   * a total of 0 stays 0.
   */
  readonly total: number | string;
  readonly balance: number | string;
  readonly schedules: readonly {
    readonly frequency: string;
    readonly isActive: boolean;
    readonly start: string;
    readonly end: string;
    readonly installment: number | string;
  }[];
}

/**
 * Null, texts and numbers become an empty record, so nested fields can be read in a chain without
 * a check at each level. Arrays are objects and pass through.
 */
const recordOf = (value: unknown) => (value && typeof value === 'object' ? value : {}) as ServerRecord;
/**
 * Accepts an array as well as an object with numbers as keys, whose rows come in ascending order
 * of those numbers. Any other value gives no rows.
 */
const rowsIn = <T>(value: unknown) => Object.values(recordOf(value)) as readonly T[];
/**
 * Only null and undefined become empty: 0 gives "0" and false gives "false".
 */
const textOf = (value: unknown) => String(value ?? '');
/**
 * Tries the value as a plain day first, and as a day with a time if that gives nothing. For
 * example, "2026-03-05" becomes "05 March, 2026".
 */
const dayOf = (value: unknown) =>
  format('dd MMMM, yyyy', textOf(value)) || format('dd MMMM, yyyy', textOf(value), DATE_TIME_PATTERN);

/**
 * The payment method, with the details that Debitsuccess has confirmed. Until it has confirmed them, only the
 * client's own pages show the details as entered.
 */
export function debitsuccessMethod(data: ServerRecord, isClientApp: boolean): DebitsuccessMethod | null {
  const { card_data, bank_account_data } = data;
  // The spread comes last, so a card or bank account in `clientpay_data` replaces one at the top
  // level.
  const stored = storedMethod({ card_data, bank_account_data, ...recordOf(data['clientpay_data']) });
  if (!stored) return null;
  const confirmed = recordOf(recordOf(data['ds_customer'])['Paymethod']) as Texts;
  const isCard = stored.type === Gateway.CREDIT_CARD;
  // Relies on the order of facts from `storedMethod`: the holder is first, and for a card the
  // expiry date is second.
  const [[, enteredHolder], expiry] = stored.facts;
  let [number, holder] = isClientApp ? [stored.number, enteredHolder] : ['', ''];
  // The presence of the key is what counts as confirmation, even if its value is empty. A card
  // keeps its stored number and takes only the holder from the provider. A bank account takes
  // both, so "XXXX89" is shown as "****89".
  if ('AccountHolder' in confirmed) {
    number = isCard ? stored.number : textOf(confirmed['AccountNo']).replaceAll('X', '*');
    holder = textOf(confirmed['AccountHolder']);
  }
  // The spread comes first so that the number and facts chosen above replace the stored ones. The
  // expiry date of a card stays even before confirmation, when the business sees no number or
  // holder.
  return {
    ...stored,
    picture: isCard && confirmed['CreditCardType'] ? cardImage(textOf(confirmed['CreditCardType'])) : '',
    number,
    facts: [['Card holder', holder], ...(isCard && expiry ? [expiry] : [])],
  };
}

export function debitsuccessRecord(data: ServerRecord): DebitsuccessRecord {
  const { AccountReferenceNo, Term, TermType, DateAccountStarted } = recordOf(data['ds_customer']);
  const notes = recordOf(data['ds_susp_notes']);
  const isMembershipConnected = isTrue(data['has_membership_connected']);
  // The membership is read from the schedule with the key 1 alone. If there is none, the
  // membership id is empty.
  const first = recordOf(recordOf(data['ds_schedules'])['1']) as Texts;
  return {
    reference: textOf(AccountReferenceNo),
    term: Term ? `${textOf(Term)} ${textOf(TermType)}` : '',
    started: dayOf(DateAccountStarted),
    category: textOf(data['payment_category_id']),
    categoryName: textOf(data['payment_category_name']),
    schedules: rowsIn(data['ds_schedules']),
    suspensions: rowsIn<DebitsuccessSuspension>(data['ds_suspensions']).map((row) => ({
      ...row,
      note: textOf(notes[row.ds_id]),
    })),
    isMembershipConnected,
    membershipId: isMembershipConnected ? textOf(first['membership_client_id']) : '',
  };
}

export function subAccount({ id, status, clientpay_debitsuccess_data }: ServerRecord): SubAccount {
  // Every detail except the id and the status comes from this nested record. If it is missing, the
  // texts are empty, the flags are decided from missing values and there are no schedules.
  const data = recordOf(recordOf(clientpay_debitsuccess_data)['customer_data']) as Texts;
  return {
    id: textOf(id),
    isCancelled: Boolean(data['CancelReason']),
    isFixedTerm: isTrue(data['FixedTerm']),
    note: textOf(data['AccountNotes']),
    status: textOf(status),
    reason: textOf(data['CancelReason']),
    term: [data['Term'], data['TermType']].filter(Boolean).join(' '),
    reference: textOf(data['AccountReferenceNo']),
    started: dayOf(data['DateAccountStarted']),
    total: data['MinTermTotalValue'] ?? '',
    balance: data['OutstandingBalance'] ?? '',
    schedules: rowsIn<Texts>(data['RecurringSchedules']).map((schedule) => ({
      frequency: textOf(schedule['PaymentFrequency']),
      isActive: isTrue(schedule['Active']),
      start: dayOf(schedule['StartDate']),
      end: dayOf(schedule['EndDate']),
      installment: schedule['Installment'] ?? '',
    })),
  };
}
