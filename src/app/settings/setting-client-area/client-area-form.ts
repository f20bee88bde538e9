import { TcDisplayPlace } from '@core/constants/settings.constants';
import type { ServerRecord } from '@core/data/reply';
import { CLIENT_AREA_FLAGS, type ClientAreaFlag } from '@core/people/client-area-flags';
import { isTrue, readDecimal } from '@core/records/numbers';
import { wordsOf } from '@core/records/show-markup';

const { CLIENT_SIGNUP, PURCHASING_MEMBERSHIP, PURCHASING_PACKAGE, PURCHASING_PRODUCT } = TcDisplayPlace;

/** Where clients can be asked to accept the terms, in the order in which they are stored. */
export const TERMS_PLACES = [CLIENT_SIGNUP, PURCHASING_PACKAGE, PURCHASING_MEMBERSHIP, PURCHASING_PRODUCT];

/** The start of a website address that hasn't been entered yet. */
const NO_SITE = 'http://';

export const StartRule = {
  CUSTOM: 'custom',
  DAY_OF_WEEK: 'day_of_week',
  DAY_OF_MONTH: 'day_of_month',
  SPECIFIC_DATE: 'specific_date',
} as const;

/** These are on the client form tab, which saves them itself. */
type FormFlag = 'quests_enabled' | 'force_client_fill_questions';
type AreaFlag = Exclude<ClientAreaFlag, FormFlag>;

const FLAGS = CLIENT_AREA_FLAGS.filter(
  (name): name is AreaFlag => !['quests_enabled', 'force_client_fill_questions'].includes(name),
);

const TEXTS = [
  'redirect_after_signup',
  'redirect_after_login',
  'client_area_homepage_text',
  'custom_book_class_text',
  'client_submits_session_request',
  'signup_class_pay_options',
  'signup_session_pay_options',
  'restrict_clients_booking_period',
  'restrict_clients_sessions_booking_period',
  'default_category_id',
  'default_location_id',
  'timeslots_increment',
  'membership_enforce_start_date',
  'membership_enforce_day_of_month',
  'membership_enforce_fixed_start_date',
  'terms_conditions_message',
] as const;

const NUMBERS = [
  'restrict_booking_before_hours',
  'restrict_clients_booking_period_count',
  'restrict_sessions_booking_before_hours',
  'restrict_clients_sessions_booking_period_count',
  'session_cancellation_policy',
  'hourly_session_rate',
  'session_default_minutes',
  'client_allow_blocked_requests_max_count',
] as const;

/** Switches that exist only in the form. The service just checks whether their fields are filled in. */
interface Switches {
  readonly hasOwnSite: boolean;
  readonly hasBookClassText: boolean;
  readonly hasClassNotice: boolean;
  readonly hasClassHorizon: boolean;
  readonly hasSessionNotice: boolean;
  readonly hasSessionHorizon: boolean;
  readonly hasOccupiedLimit: boolean;
  readonly hasStartRule: boolean;
  readonly hasTerms: boolean;
}

type Values = Readonly<Record<AreaFlag, boolean>> &
  Readonly<Record<(typeof TEXTS)[number], string>> &
  Readonly<Record<(typeof NUMBERS)[number], number | string | null | undefined>>;

/** The client area settings in the form. */
export interface ClientAreaForm extends Values, Switches {
  /** The settings as received from the service, so that unchanged ones are sent back as they were. */
  readonly source: ServerRecord;
  /** The first part of the client area's address. */
  readonly webaddr: string;
  readonly website_custom_url: string | null;
  /** Whether one-off purchases can only be paid with PayPal. */
  readonly clientpay_onceoff_allowed: boolean;
  readonly terms_conditions_options: readonly string[];
  /** The day and the number of days. The service stores them in `membership_enforce_start_date`. */
  readonly membership_enforce_day_of_week: string;
  readonly membership_enforce_fixed_start_date_custom: string;
}

export interface AreaChoice {
  readonly id: string;
  readonly name: string;
}

const entriesOf = (map: unknown): readonly [string, unknown][] =>
  map && typeof map === 'object' ? Object.entries(map) : [];

/** Converts a map from the server to options, sorted by id. */
export const choicesIn = (map: unknown): readonly AreaChoice[] =>
  entriesOf(map)
    .map(([id, name]) => ({ id, name: String(name) }))
    .sort((a, b) => (a.id < b.id ? -1 : 1));

/** The pages that can open first for clients. The service sends each as a record with one key. */
export const landingsIn = ({ redirects_array }: ServerRecord): readonly string[] =>
  (Array.isArray(redirects_array) ? redirects_array : []).flatMap((page) =>
    Object.keys(page ?? {}).slice(0, 1),
  );

/** The types of start dates for memberships, and the days of the week for one of them. */
export function startRules({ membership_enforce_start_date_array: map }: ServerRecord): {
  readonly types: readonly AreaChoice[];
  readonly weekDays: readonly AreaChoice[];
} {
  const all = entriesOf(map).map(([id, entry]) => {
    const { title, is_hide } = (entry ?? {}) as { title?: string; is_hide?: unknown };
    return { id, name: title ?? '', isDay: Boolean(is_hide) };
  });
  const custom = { id: StartRule.CUSTOM, name: '1-365 days from the date (customisable)' };
  return {
    types: [...all.filter(({ isDay }) => !isDay), custom],
    weekDays: all.filter(({ isDay }) => isDay),
  };
}

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

const firstKey = (map: unknown): string => entriesOf(map)[0]?.[0] ?? '';

const LANDINGS = new Set(['redirect_after_signup', 'redirect_after_login']);

export function toForm(source: ServerRecord): ClientAreaForm {
  const texts = Object.fromEntries(TEXTS.map((name) => [name, textOf(source[name])]));
  const values = {
    ...Object.fromEntries(FLAGS.map((name) => [name, isTrue(source[name])])),
    ...texts,
    ...Object.fromEntries(NUMBERS.map((name) => [name, readDecimal(source[name]) || 0])),
  } as unknown as Values;
  const landings = landingsIn(source);
  const landing = (page: string) => (landings.includes(page) ? page : (landings[0] ?? page));
  const places = termsPlaces(source['terms_conditions_options']);
  return {
    source,
    ...values,
    ...startRule(source),
    webaddr: nameIn(source['siteurl']),
    website_custom_url: textOf(source['website_custom_url']) || NO_SITE,
    redirect_after_signup: landing(values.redirect_after_signup),
    redirect_after_login: landing(values.redirect_after_login),
    client_submits_session_request:
      values.client_submits_session_request || firstKey(source['client_submits_session_request_array']),
    signup_class_pay_options:
      values.signup_class_pay_options || firstKey(source['signup_class_pay_options_array']),
    restrict_clients_booking_period_count: values.restrict_clients_booking_period_count || 1,
    restrict_clients_sessions_booking_period_count:
      values.restrict_clients_sessions_booking_period_count || 1,
    clientpay_onceoff_allowed: source['clientpay_onceoff_allowed'] === 'paypal',
    terms_conditions_options: places ?? [],
    hasOwnSite: Boolean(source['website_custom_url']),
    hasBookClassText: Boolean(values.custom_book_class_text),
    hasClassNotice: Boolean(values.restrict_booking_before_hours),
    hasClassHorizon: Boolean(values.restrict_clients_booking_period),
    hasSessionNotice: Boolean(values.restrict_sessions_booking_before_hours),
    hasSessionHorizon: Boolean(values.restrict_clients_sessions_booking_period),
    hasOccupiedLimit: Boolean(values.client_allow_blocked_requests_max_count),
    hasTerms: places !== null,
  };
}

/** The service sends a list or its JSON. Null if no terms have to be accepted. */
function termsPlaces(stored: unknown): readonly string[] | null {
  if (!stored) return null;
  const text = Array.isArray(stored) ? JSON.stringify(stored) : textOf(stored);
  return TERMS_PLACES.filter((place) => text.includes(`"${place}"`));
}

function startRule(source: ServerRecord) {
  const stored = textOf(source['membership_enforce_start_date']);
  const { types, weekDays } = startRules(source);
  const has = (choices: readonly AreaChoice[]) => choices.some(({ id }) => id === stored);
  const isDay = has(weekDays);
  const isCustom = Boolean(stored) && !isDay && !has(types);
  return {
    hasStartRule: Boolean(stored),
    membership_enforce_start_date: isDay ? StartRule.DAY_OF_WEEK : isCustom ? StartRule.CUSTOM : stored,
    membership_enforce_day_of_week: isDay ? stored : (weekDays[0]?.id ?? ''),
    membership_enforce_fixed_start_date_custom: isCustom ? stored : '1',
  };
}

type DependentField = readonly [field: keyof ClientAreaForm, whenOn: unknown, whenOff: unknown];

/** The field values that each switch sets: when switched on, if the field is empty, and when switched off. */
const SWITCHED = new Map<keyof ClientAreaForm, readonly DependentField[]>([
  ['hasOwnSite', [['website_custom_url', NO_SITE, null]]],
  ['hasBookClassText', [['custom_book_class_text', '', '']]],
  ['hasClassNotice', [['restrict_booking_before_hours', 1, null]]],
  [
    'hasClassHorizon',
    [
      ['restrict_clients_booking_period_count', 1, null],
      ['restrict_clients_booking_period', '-1', ''],
    ],
  ],
  ['hasSessionNotice', [['restrict_sessions_booking_before_hours', 1, 0]]],
  [
    'hasSessionHorizon',
    [
      ['restrict_clients_sessions_booking_period_count', 1, null],
      ['restrict_clients_sessions_booking_period', '-1', ''],
    ],
  ],
  ['hasOccupiedLimit', [['client_allow_blocked_requests_max_count', null, null]]],
]);

/** Fields that belong together when merging changes. */
export const TOGETHER = [
  ...[...SWITCHED].map(([name, dependents]) => [...dependents.map(([field]) => field), name]),
  [
    'membership_enforce_start_date',
    'membership_enforce_day_of_week',
    'membership_enforce_day_of_month',
    'membership_enforce_fixed_start_date',
    'membership_enforce_fixed_start_date_custom',
    'hasStartRule',
  ],
  ['terms_conditions_options', 'hasTerms'],
];

/** Returns the form after a switch was changed, including its dependent fields. */
export function withSwitch(form: ClientAreaForm, name: keyof ClientAreaForm, isOn: boolean): ClientAreaForm {
  const next = { ...form, [name]: isOn };
  switch (name) {
    case 'hide_payments':
      return isOn ? { ...next, hide_charges_payments: true } : next;
    case 'hasTerms':
      return isOn ? { ...next, terms_conditions_options: TERMS_PLACES } : next;
    case 'hasStartRule': {
      const first = startRules(form.source).types[0].id;
      return {
        ...next,
        membership_enforce_start_date: isOn ? form.membership_enforce_start_date || first : '',
      };
    }
    default: {
      const dependents = SWITCHED.get(name) ?? [];
      const values = dependents.map(([field, whenOn, whenOff]) => [
        field,
        isOn ? form[field] || whenOn : whenOff,
      ]);
      return { ...next, ...Object.fromEntries(values) } as ClientAreaForm;
    }
  }
}

/** Converts the form to the fields that the server expects. */
function fieldsOf(form: ClientAreaForm): ServerRecord {
  const { CUSTOM, DAY_OF_WEEK } = StartRule;
  const { membership_enforce_start_date: rule, website_custom_url: site } = form;
  const names = [...FLAGS, ...TEXTS, ...NUMBERS];
  const { restrict_clients_booking_period: classUnit, restrict_clients_sessions_booking_period: unit } = form;
  return {
    ...Object.fromEntries(names.map((name) => [name, form[name] ?? null])),
    // The count is only sent together with its unit, as it may just be the default.
    restrict_clients_booking_period_count: classUnit ? form.restrict_clients_booking_period_count : null,
    restrict_clients_sessions_booking_period_count: unit
      ? form.restrict_clients_sessions_booking_period_count
      : null,
    website_custom_url: site === NO_SITE ? '' : site,
    membership_enforce_start_date:
      rule === CUSTOM
        ? form.membership_enforce_fixed_start_date_custom
        : rule === DAY_OF_WEEK
          ? form.membership_enforce_day_of_week
          : rule,
    clientpay_onceoff_allowed: form.clientpay_onceoff_allowed,
    terms_conditions_options: form.hasTerms
      ? JSON.stringify(TERMS_PLACES.filter((place) => form.terms_conditions_options.includes(place)))
      : null,
  };
}

/** The latest settings from the server, with the user's changes. */
export function toSave(form: ClientAreaForm, latest: ServerRecord): ServerRecord {
  const before = fieldsOf(toForm(form.source));
  const now = fieldsOf(form);
  // If the stored page no longer exists, the one shown instead is saved.
  const isGone = (name: string) => {
    const page = LANDINGS.has(name) && textOf(form.source[name]);
    return Boolean(page) && !landingsIn(form.source).includes(page || '');
  };
  const changed = Object.entries(now).filter(
    ([name, value]) => String(value ?? '') !== String(before[name] ?? '') || (value && isGone(name)),
  );
  const { clientpay_onceoff_allowed, terms_conditions_options } = fieldsOf(toForm(latest));
  // The service returns and accepts different formats for these two.
  return {
    ...latest,
    clientpay_onceoff_allowed,
    terms_conditions_options,
    ...Object.fromEntries(changed),
    ...(hasNewName(form) && { webaddr: form.webaddr.trim() }),
  };
}

export const hasNewName = ({ webaddr, source }: ClientAreaForm): boolean =>
  webaddr.trim() !== nameIn(source['siteurl']);

/** Whether the terms are empty. An empty text may still contain an empty paragraph. */
export const lacksTerms = ({ hasTerms, terms_conditions_message }: ClientAreaForm): boolean =>
  hasTerms && !wordsOf(terms_conditions_message).trim();

/** Whether the start date needs a day. A stored rule without a day doesn't block other changes. */
export const lacksStartDay = (form: ClientAreaForm): boolean =>
  hasNoStartDay(form) && !hasNoStartDay(toForm(form.source));

const hasNoStartDay = (form: ClientAreaForm): boolean =>
  (form.membership_enforce_start_date === StartRule.DAY_OF_MONTH && !form.membership_enforce_day_of_month) ||
  (form.membership_enforce_start_date === StartRule.SPECIFIC_DATE &&
    !form.membership_enforce_fixed_start_date);

/** Returns the name of the client area, i.e. the first part of its address. */
export const nameIn = (siteurl: unknown): string => /^https?:\/\/([^./:]+)/i.exec(textOf(siteurl))?.[1] ?? '';
