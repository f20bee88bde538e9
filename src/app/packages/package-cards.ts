import { EventConstants } from '@core/constants/event.constants';
import { DAY_PATTERN, format } from '@core/records/days';
import { readNumber } from '@core/records/money';
import { isEmpty } from '@core/records/texts';
import { ClientPackageModel } from './package.model';
import { byField } from './card-order';

/** How the catalogue lists who holds a package: in words. */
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
  readonly renew_make_payment?: string;
  /** "unlimited" or "3 left from 10" */
  readonly sessions?: string;
  readonly classes?: string;
}

/** The packages of a client in the order in which they show. Deleted ones stand last in the history. */
export function packageCards(records: unknown, isActive: boolean): readonly ClientPackageModel[] {
  if (!Array.isArray(records)) return [];
  const cards = records.map((record: object) => new ClientPackageModel(record)).sort(byField('created'));
  return isActive ? cards : cards.sort((a, b) => Number(a.deleted) - Number(b.deleted));
}

/** Somebody's package from the list of who holds it. */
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
    owing: readNumber(record.cost),
    expiry_date: format(DAY_PATTERN, record.expiry_date, 'dd MMMM, yyyy') || null,
    package_count_sessions: sessions,
    count_sessions_leave: sessionsLeft,
    package_count_classes: classes,
    count_classes_leave: classesLeft,
  });
}

/** The credits given, and those left, of "3 left from 10". */
function creditsOf(text: string | undefined): readonly [given: number, left: number | null] {
  if (isEmpty(text) || !text) return [0, null];
  if (text === EventConstants.UNLIMITED_TITLE) return [EventConstants.UNLIMITED_VALUE, null];
  const words = text.split(' ');
  return [Number(words.at(-1)), Number(words[0])];
}

/** "Exp. on 05 March, 2021", while it will end on that day. */
export function expiryText({ type, expiry_date, renew }: ClientPackageModel): string {
  if (type !== ClientPackageModel.ACTIVE_TYPE || !expiry_date || renew) return '';
  return `Exp. on ${format('dd MMMM, yyyy', expiry_date)}`;
}
