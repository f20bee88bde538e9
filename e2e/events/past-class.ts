/*
 * Prepares classes through the service for tests that open them in the browser. Both builders sign
 * in as the owner and save a class at 05:00, one for tomorrow and one for yesterday. The class of
 * yesterday has its clients in a fixed order of payment options, and its names and holdings are
 * read from the same list, so tests can match them by position. A page opened with openEventPage
 * shows a fixed title and price, whatever the event holds.
 */
import type { Page } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { openPage } from '../open-page.ts';

interface Entry {
  readonly client_id: string;
  readonly firstlast: string;
  readonly client_balance: number;
  /**
   * Just tested for being filled: an empty value puts the client among those without a payment
   * type.
   */
  readonly clientpay_type: string;
  /**
   * The credits are added up over the packages: 3 and 2 left give 5, and no package gives 0.
   */
  readonly packages: readonly { readonly count_classes_leave: number }[];
  readonly memberships: readonly object[];
}

/** Tomorrow's class "Open day", with Ben Carter, four other clients and free spots. */
export async function upcomingClass(url: string): Promise<void> {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const all: { id: string; email: string }[] = Object.values(await owner.get('clients'));
  const isBen = ({ email }: { email: string }) => email === 'ben.carter@example.com';
  // The client with the known address goes last, after at most four others.
  const clients = [...all.filter((one) => !isBen(one)).slice(0, 4), ...all.filter(isBen)];
  // Nobody has another booking at that time.
  const hour = { date: dayAhead(1), time: '05:00' };
  await save(owner, newClass({ ...hour, description: 'Open day', clients: clients.map(({ id }) => id) }));
}

/** Yesterday's class, with a client for each payment option, and ways to read their balances. */
export async function pastClass(url: string) {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const all: { id: string; status: string }[] = Object.values(await owner.get('clients'));
  const active = all.filter(({ status }) => status === 'active').map(({ id }) => id);
  const values = { date: dayAhead(-1), time: '05:00', class_max_number: -1 };
  const entries = async (event_id: string): Promise<readonly Entry[]> =>
    (await owner.get('reconcile_event_data', { event_id })).event_clients;

  // A trial class with the active clients, saved just to learn from the reconciling data how each
  // can pay. It is removed before the real class takes the same hour.
  const draft = await save(owner, newClass({ ...values, clients: active }));
  const found = await entries(draft.id);
  await owner.remove('event', draft.id);
  const without = found.filter(({ packages, memberships }) => packages.length + memberships.length === 0);
  // The order is what tests rely on: first a client with a package and no membership, then one
  // with a payment type, then up to four with neither. A missing kind is dropped, which moves the
  // later ones up a place.
  const chosen = [
    found.find(({ packages, memberships }) => packages.length > 0 && memberships.length === 0),
    without.find(({ clientpay_type }) => clientpay_type),
    ...without.filter(({ clientpay_type }) => !clientpay_type).slice(0, 4),
  ].filter((entry) => entry !== undefined);
  const clients = chosen.map(({ client_id }) => client_id);
  const event = await save(owner, newClass({ ...values, clients }));
  /** The balance, and the credits for classes. */
  const holdings = async () =>
    (await entries(event.id)).map(({ client_balance, packages }) => [
      client_balance,
      packages.reduce((sum, { count_classes_leave: left }) => sum + left, 0),
    ]);
  const names = (await entries(event.id)).map(({ firstlast }) => firstlast);
  return { event, names, holdings, owner };
}

/** Opens a page about an event in the same way as its row. */
export const openEventPage = (page: Page, path: string, event: object): Promise<void> =>
  openPage(page, path, { event, eventDisplay: { title: 'Circuit', price: '$20.00' } });
