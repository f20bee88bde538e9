/*
 * Runs the `get` and `set` handlers of all areas against a filled service, as the owner, the
 * client or both. A first run with valid values records which fields a handler reads; these are
 * then replaced by the odd values one by one, and `faultOf` tells what went wrong. All runs share
 * one service, so each is undone by a transaction. Faults are collected and compared with an empty
 * list at the end, so that one run reports them together.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { areas } from './areas.ts';
import type { Handler } from './core/area.ts';
import { Context } from './core/context.ts';
import type { Service } from './core/context.ts';
import { Refusal, SessionEnded } from './core/refusal.ts';
import type { Fields } from './core/values.ts';
import { openService } from './testing/service.ts';

/*
 * Sends each request values that no app sends, one field at a time. The test finds a request's fields by watching which ones
 * it reads, so new requests are tested automatically. A request can refuse or ignore such a value. It must not crash, store
 * the value, or break a page for anyone.
 */

const LONG = 'W'.repeat(100_000);
/**
 * The keys are only labels for the fault messages. The two words are names that plain objects
 * inherit, so looking one up in an object literal finds a value that nobody put there.
 */
const ODD = new Map<string, unknown>(
  Object.entries({
    '"constructor"': 'constructor',
    '"__proto__"': '__proto__',
    '-1000000': -1_000_000,
    '1e300': 1e300,
    '100,000 characters': LONG,
  }),
);
/** Fields for long texts. */
const WITH_ROOM =
  /description|notes?$|note_body|reason|text$|message|answers?|formData|goals|injuries|conditions|plan|nutrition|^body$|preview$/;

/** Fields that contain other fields. */
const NESTED = [
  'organization',
  'personal',
  'custom_fields',
  'recurring_data',
  'session_data',
  'request',
  'payment',
  'qzworkout',
  'get_params',
  'program_details',
];

let running: Awaited<ReturnType<typeof openService>>;
let service: Service;
let contexts: readonly Context[];
/** Valid values, which take a request past its first checks. */
let validValues: ReadonlyMap<string, unknown>;

before(async () => {
  // The clock stands still at 8:00 on 10 March 2026, as months count from 0, so fixed dates such
  // as 17 March stay in the future. `fill` has to run before the promise resolves, as the next
  // step uses `service`.
  running = await openService({ fill: (filled) => (service = filled), now: () => new Date(2026, 2, 10, 8) });
  // Hashing passwords is slow on purpose.
  Object.assign(service.accounts, { setPassword: () => undefined, passwordFits: () => true });
  // The order matters: the owner comes first and the client second, which both the destructuring
  // below and the choice of who asks rely on.
  contexts = ['owner@example.com', 'client@example.com'].flatMap((email) =>
    service.accounts.withEmail(email).map((account) => Context.as(service, account)),
  );
  const [owner, client] = contexts;
  // Takes the last matching record. If there is none, the id is undefined and the field reads as
  // if it wasn't sent.
  const idOf = (kind: string, test: (record: Fields) => boolean = () => true) =>
    owner?.collection<Fields>(kind).where(test).at(-1)?.id;
  const isTheirs = ({ client_id }: Fields) => client_id === client?.clientId;
  // Dates written with the year first can be compared as text, so this finds a class that is still
  // to come by the test's clock.
  const event = idOf('event', ({ is_class, date }) => is_class === 1 && String(date) > '2026-03-11');
  // These are looked up by the bare name, so `amount` also serves as `payment.amount`. A handler
  // that refuses a request early hides the fields it would read later, so a new required field may
  // need a value here.
  validValues = new Map<string, unknown>(
    Object.entries({
      client_id: client?.clientId,
      cid: client?.clientId,
      parent_client_id: client?.clientId,

      event_id: event,
      eid: event,
      checkin_event_id: event,
      class_id: event,
      classes_ids: event,
      trainer_id: owner?.trainerId,
      product_id: idOf('product'),
      package_id: idOf('package'),
      membership_id: idOf('membership'),
      package_client_id: idOf('client_package', isTheirs),
      payment_id: idOf('payment', isTheirs),

      membership_client_id: idOf('client_membership', ({ type }) => type === 'active'),
      service: 'product',
      type: 'cash',
      client_ids: [client?.clientId],
      program_assigned_clients: [client?.clientId],
      f_name: 'Odd',
      program_id: idOf('workout_program'),
      program_start_date: '2026-03-17',
      program_name: 'Odd',
      week_days: [[{ is_rest_day: 1 }]],
      assign_date: '2026-03-17',
      nutrition_start_date: '2026-03-17',
      nutrition_id: idOf('nutrition_plan', ({ client_id: whose }) => whose === null),
      food_item_id: idOf('custom_food'),
      rest_day_id: idOf('rest_day', isTheirs),
      workout_id: idOf('workout_plan'),
      workout_start_date: '2026-03-17',
      qz_workout_name: 'Odd',
      ...Object.fromEntries(
        ['workout_assign_id', 'recurring_item_id', 'assigned_id'].map((name) => [
          name,
          idOf('workout_assign', isTheirs),
        ]),
      ),
      shift_date: '2026-03-17',
      record_date: '2026-03-17',
      rest_day_date: '2026-03-17',

      subscription_type: 'product',
      promocode: 'ODD',
      discount: 5,
      first: 'Ada',
      last: 'Park',
      name: 'Odd',

      first_name: 'Ada',
      last_name: 'Park',
      package_name: 'Odd',
      payment_name: 'Odd',
      password: 'odd-values',
      password_confirm: 'odd-values',
      email: 'odd@example.com',
      country_id: '36',
      currency: 'AUD',
      date: '2026-03-17',
      time: '10:00',
      start_date: '2026-03-17',
      created: '2026-03-09',
      charge: 5,

      payment_start_date: '2026-03-17',
      payment_term_count: 3,
      payment_term_period: '7',
      term_period: '7',
      count_sessions_period: '7',
      count_classes_period: '7',
      payment_amount: 5,
      amount: 5,
      owing: 5,

      duration_hours: 1,
      duration_m: 60,
      repeat_type: 'weekly',
      description: 'Odd',
      class_max_number: 5,

      webaddr: 'odd-one',
      pt_id: owner?.business.id,
      summary_client_id: client?.clientId,
      term_count: 3,

      new_price: 5,
      recurring_item_amount: 5,
      total_cost: 5,
      payment_price: 5,
      expiry_date: '2026-06-01',
      ccnumber: '4242424242424242',
      exp_month: '10',
      exp_year: '2030',
      bsb1: '062',
      bsb2: '000',
      account_name: 'A Park',
      account_number: '12345678',
      account_no: '12345678',
      phone1: '1',

      product_price: 5,
      price: 5,
      cost: 5,
      rate: 5,
      class_rate: 5,
      payment_period_count: 1,
      is_class: 1,
    }),
  );
});
after(() => running.close());

/** A request that remembers which of its fields are read. */
function requestOf(values: ReadonlyMap<string, unknown>, fieldsRead: Set<string>, path = ''): Fields {
  // Reading `payment` returns another such request, and reading `amount` from that records
  // `payment.amount`. Given values are found by this full path, so an odd value reaches just the
  // one field. Only top-level names can contain fields. Symbols are ignored, as the language
  // itself asks for them.
  const read = (name: string | symbol): unknown => {
    if (typeof name === 'symbol') return undefined;
    if (!path && NESTED.includes(name)) return requestOf(values, fieldsRead, `${path}${name}.`);
    fieldsRead.add(path + name);
    return values.has(path + name) ? values.get(path + name) : validValues.get(name);
  };
  // `configurable` must be true, as a proxy throws a TypeError if it reports a fixed property that
  // its target doesn't have. `enumerable` makes `Object.keys` and spreading include the field.
  const describe = (name: string | symbol) => {
    const value = read(name);
    return value === undefined ? undefined : { value, configurable: true, enumerable: true };
  };
  return new Proxy(
    {},
    {
      get: (_, name) => read(name),
      // Some handlers check whether there are any fields.
      ownKeys: () => (path ? ['name'] : []),
      // A check with `in` counts as a read too, so a field that is only checked this way is also
      // tried.
      has: (_, name) => read(name) !== undefined,
      getOwnPropertyDescriptor: (_, name) => describe(name),
    },
  );
}

/**
 * Thrown after work that succeeded, just to make the transaction roll back.
 */
class Undone extends Error {}

/** Returns the error if a request isn't handled correctly. All changes are undone. */
function faultOf(work: () => void, check: () => string | null = () => null): string | null {
  let fault: string | null = null;
  try {
    service.store.transaction(() => {
      work();
      // The check runs before the rollback, so it sees what the work has changed.
      fault = check();
      throw new Undone();
    });
  } catch (error) {
    // After `Undone`, `fault` holds the result of the check; after a refusal it is still null, as
    // refusing is a valid answer. Any other error is a crash, and its message is cut in case it
    // quotes the long text.
    const isAnswer = [Undone, Refusal, SessionEnded].some((kind) => error instanceof kind);
    return isAnswer ? fault : `crashes: ${String(error).slice(0, 200)}`;
  }
  return fault;
}

function isStored(odd: unknown): boolean {
  // Almost any text is valid as a name.
  if (odd !== LONG && typeof odd !== 'number') return false;
  // The numbers are searched for as `:-1000000` and `:1e+300`, the way JSON writes them after a
  // field's name. The long text only counts if all of its 100,000 characters are found together,
  // so a shortened one passes.
  const written = typeof odd === 'number' ? `:${JSON.stringify(odd)}` : LONG;
  const records = service.store.database.prepare('SELECT id FROM records WHERE instr(data, ?) LIMIT 1');
  return records.get(written) !== undefined;
}

/** The reads of one area, and the first request of every page. */
const readsOf = (codes: (typeof areas)[number]['codes']): readonly Handler[] => [
  ...Object.values(codes).flatMap(({ get }) => get ?? []),
  ...areas.flatMap((area) => area.codes['user_logined']?.get ?? []),
];

it('no request crashes on an odd value or stores it, whatever the field', () => {
  const faults = new Set<string>();
  let tries = 0;
  for (const { codes } of areas) {
    const reads = readsOf(codes);
    // Reads the pages with valid values while the odd value's changes are still in place, as it is
    // called from the check of an outer `faultOf`. The transactions are therefore nested, and the
    // inner `Undone` is caught before it reaches the outer one.
    const openFault = () => {
      for (const context of contexts)
        for (const get of reads) {
          const fault = faultOf(() => get(requestOf(new Map(), new Set()), context));
          if (fault) return `breaks a page, which ${fault}`;
        }
      return null;
    };
    for (const [code, { who, get, set }] of Object.entries(codes)) {
      // For "client" the first slice drops the owner and the second keeps the client. If `who` is
      // not set, only the owner asks.
      const asking = who === 'both' ? contexts : contexts.slice(who === 'client' ? 1 : 0).slice(0, 1);
      for (const [verb, handler] of Object.entries({ get, set })) {
        if (!handler) continue;
        // A handler with modes is tried once in each, as the mode may decide which fields it
        // reads. Others get a single run without given values.
        const modes = handler.modes?.names.map(
          (mode) => new Map<string, unknown>([[handler.modes?.field ?? '', mode]]),
        );
        for (const mode of modes ?? [new Map<string, unknown>()]) {
          for (const context of asking) {
            const fieldsRead = new Set<string>();
            // Only fills `fieldsRead`, so its result is ignored. The later runs get a set of their
            // own, which keeps this one unchanged while it is looped over.
            faultOf(() => handler(requestOf(mode, fieldsRead), context));
            for (const field of fieldsRead) {
              for (const [name, odd] of ODD) {
                if (odd === LONG && WITH_ROOM.test(field)) continue;
                // The odd value comes last, so it replaces the mode if the field is the mode's
                // own.
                const request = requestOf(new Map([...mode, [field, odd]]), new Set());
                tries++;
                // A read can only fail by crashing. After a write, numbers and the long text must
                // not be stored; the short words may be, as they could be names, but the pages
                // must still open.
                const fault = faultOf(
                  () => handler(request, context),
                  () =>
                    verb === 'get'
                      ? null
                      : isStored(odd)
                        ? 'stores it'
                        : typeof odd === 'string' && odd !== LONG
                          ? openFault()
                          : null,
                );
                // The text doesn't say who asked, so the same fault for the owner and the client
                // is listed once.
                if (fault) faults.add(`${code} ${[...mode.values()].join('')}, ${field} ${name}: ${fault}`);
              }
            }
          }
        }
      }
    }
  }
  // Without this, the test would pass with nothing tried if the fields were no longer found.
  assert.ok(tries > 3000, `only ${tries} tries`);
  assert.deepEqual([...faults], []);
});
