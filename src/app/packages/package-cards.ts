import { DAY_PATTERN, format, isFuture, parse } from '@core/records/days';
import { readNumber } from '@core/records/money';
import { EventConstants } from '@app/events/event.constants';
import { byField } from './card-order';
import { ClientPackageModel } from './client-package.model';
import { NO_CREDITS } from './membership-card';

/** A client who has a package, as listed in the catalogue. */
export interface ActivePackageClient {
  readonly id: string;
  readonly client_id: string;
  readonly client_name: string;
  readonly cost?: string;
  readonly date_added?: string;
  readonly description?: string;
  /** "05 March, 2021" */
  readonly expiry_date?: string | null;
  readonly is_renew?: unknown;
  readonly payment_changes?: readonly string[];
  readonly renew_make_payment?: string;
  /** "unlimited" or "3 left from 10" */
  readonly sessions?: string;
  readonly classes?: string;
}

/** Returns a client's packages in the order in which they are shown. Deleted ones are last in the history. */
export function packageCards(records: unknown, isActive: boolean): readonly ClientPackageModel[] {
  if (!Array.isArray(records)) return [];
  const cards = records.map((record: object) => new ClientPackageModel(record)).sort(byField('created'));
  return isActive ? cards : cards.sort((a, b) => Number(a.deleted) - Number(b.deleted));
}

/** Converts a row from the list of a package's clients. */
export function activePackageCard(record: ActivePackageClient, name: string): ClientPackageModel {
  const [sessions, sessionsLeft] = creditsOf(record.sessions);
  const [classes, classesLeft] = creditsOf(record.classes);
  return new ClientPackageModel({
    id: record.id,
    client_id: record.client_id,
    client_name: record.client_name,
    date_added: record.date_added,
    renew_make_payment: record.renew_make_payment,
    type: ClientPackageModel.ACTIVE_TYPE,
    name,
    package_description: record.description,
    renew: record.is_renew,
    payment_changes: record.payment_changes,
    owing: readNumber(record.cost),
    expiry_date: format(DAY_PATTERN, record.expiry_date, 'dd MMMM, yyyy') || null,
    package_count_sessions: sessions,
    count_sessions_leave: sessionsLeft,
    package_count_classes: classes,
    count_classes_leave: classesLeft,
  });
}

/** Reads the total and the remaining credits from "3 left from 10". */
function creditsOf(text: string | undefined): readonly [given: number, left: number | null] {
  if (!text) return [0, null];
  if (text === EventConstants.UNLIMITED_TITLE) return [EventConstants.UNLIMITED_VALUE, null];
  const words = text.split(' ');
  return [Number(words.at(-1)), Number(words[0])];
}

/**
 * When the package expires or has expired. The business only sees this while it is active and doesn't renew.
 */
export function cardExpiry(
  { type, expiry_date, renew }: ClientPackageModel,
  isForClient: boolean,
): { readonly text: string; readonly isOver: boolean } | null {
  if (!expiry_date) return null;
  if (isForClient) {
    // `expiry_date` is the first day after the package.
    const isOver = !isFuture(parse(expiry_date));
    return { text: `${isOver ? 'Expired' : 'Expires'}: ${format('dd MMM, yyyy', expiry_date)}`, isOver };
  }
  if (type !== ClientPackageModel.ACTIVE_TYPE || renew) return null;
  return { text: `Exp. on ${format('dd MMMM, yyyy', expiry_date)}`, isOver: false };
}

interface CardCredits {
  readonly text: string;
  /** The total after the text, in a field that the business can edit. Null if it can't. */
  readonly total: number | null;
  readonly share: number | null;
}

/** The session or class credits of a package, as shown on its card. */
export function cardCredits(
  holding: ClientPackageModel,
  isClass: boolean,
  isActive: boolean,
  isForClient: boolean,
): CardCredits {
  const [isUnlimited, total, left, count] = isClass
    ? [
        holding.packageClassUnlimited,
        holding.package_count_classes,
        holding.count_classes_leave,
        holding.count_classes,
      ]
    : [
        holding.packageSessionUnlimited,
        holding.package_count_sessions,
        holding.count_sessions_leave,
        holding.count_sessions,
      ];
  const plain = (text: string) => ({ text, total: null, share: null });
  if (isUnlimited) return plain(EventConstants.UNLIMITED_TITLE);
  if (!isActive) return plain(`${left} left from ${total || count}`);
  if (!total) return plain(NO_CREDITS);
  const share = Math.min(1, left / total);
  return isForClient
    ? { text: `${left} left from ${total}`, total: null, share }
    : { text: `${left} left from`, total, share };
}
