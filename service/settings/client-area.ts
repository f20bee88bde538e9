/*
 * Answers the requests that read and save the client area's settings, the order of the store's
 * sections, the client form and the sign-up fields. Reading joins the saved settings with the
 * choices and with values worked out for the person asking. Saving the main settings reads the
 * flags and the other values separately, checks them against the choices and the start rule, and
 * only then stores them under client_area. Another request stores flags alone in that same record.
 */
import {
  ClientAreaSettingsConstants,
  TcDisplayPlace,
} from '../../src/app/core/constants/settings.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { CLIENT_AREA_FLAGS } from '../../src/app/core/people/client-area-flags.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { requireNotPast } from '../core/terms.ts';
import {
  countOf,
  fieldsOf,
  flag,
  idsOf,
  longText,
  moneyOf,
  numberOf,
  readSentFields,
  text,
} from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import {
  CHOICES,
  CLIENT_AREA_VALUES,
  clientArea,
  clientForm,
  isLeadLockedOut,
} from './client-area-record.ts';
import { eventCategories, eventLocations } from './lists.ts';
import { isPaypalOnly, takesPaypal } from './provider-options.ts';
import { questionsIn } from './questions.ts';
import { SIGN_UP_FIELDS, signUpFields } from './sign-up-fields.ts';
import { freeAddress, siteOf } from './web-address.ts';

const SETTINGS = TrainerConstants.SETTINGS_PERMISSION;
/**
 * Both the default order and the complete set: a new order must contain exactly these names.
 */
const SECTIONS = ['packages', 'products', 'memberships'];

/**
 * Passed in by the caller, so this code needs to know only the answer and not how the shop reaches
 * it.
 */
interface OfShop {
  /** Whether the signed-in client can get anything in the store. */
  readonly isStoreOpen: (context: Context) => boolean;
}

export const clientAreaSettings = ({ isStoreOpen }: OfShop): Area => ({
  codes: {
    client_area_settings: {
      who: 'both',
      reads: [],
      writes: SETTINGS,
      get: (_request, context) => ({
        ...clientArea(context),
        ...CHOICES,
        siteurl: siteOf(context),
        has_two_payment_method: flag(Boolean(context.business.payment_gateway) && takesPaypal(context)),
        quests_builder_options: {
          quests_builder_data: clientForm(context).questions,
          quests_custom_data: formExtras(context),
        },
      }),
      set: (request, context) => {
        // Lower case comes before the comparison, so the current address typed in capitals doesn't
        // count as a change. An empty or absent address leaves the current one alone.
        const webaddr = text(request['webaddr']).toLowerCase();
        if (webaddr && webaddr !== context.business.webaddr) {
          context.accounts.businesses.change(context.business.id, {
            webaddr: freeAddress(context.service, webaddr),
          });
        }
        const values = valuesIn(request, context);
        // The sent values are laid over the saved ones, so a day saved earlier counts. If 15 is
        // stored as the day of the month, sending only day_of_month passes.
        if ('membership_enforce_start_date' in values)
          checkStartRule({ ...clientArea(context), ...values }, context);
        context.saveSetting('client_area', { ...flagsIn(request), ...values });
      },
    },
    client_check_settings: {
      who: 'both',
      needs: [],
      // The business sees the flags as saved, but a client gets the outcome for them personally.
      // These two entries must stay after the spread settings to replace them. For a client who
      // isn't a lead, hide_online_store_purchases is 0 even when the business has set it to 1.
      get: (_request, context) => {
        const settings = clientArea(context);
        return {
          mywebsite: {
            ...settings,
            clientpay_onceoff_allowed: isPaypalOnly(context) ? settings.clientpay_onceoff_allowed : '',
            mywebsite_show_clients_stre: settings.mywebsite_show_clients_store,
            show_following_text_on_book_footer: flag(Boolean(settings.custom_book_class_text)),
            fixed_cost_by_session: 0,
            ...(context.isClient && {
              hide_store: flag(!isStoreOpen(context)),
              hide_online_store_purchases: flag(isLeadLockedOut(context)),
            }),
          },
        };
      },
    },
    store_types_order: {
      who: 'both',
      reads: [],
      writes: SETTINGS,
      get: (_request, context) => storeOrder(context),
      set: (request, context) => {
        // Anything but a list becomes an empty one, which the check below refuses. Sections with
        // orders 3, 1 and 2 for packages, products and memberships are saved as products,
        // memberships, packages.
        const sections = (Array.isArray(request['data']) ? request['data'] : [])
          .map(fieldsOf)
          .toSorted((a, b) => numberOf(a['order']) - numberOf(b['order']))
          .map(({ type }) => text(type));
        // Comparing sorted copies ignores the order but catches a missing, repeated or unknown
        // section. The copies leave the chosen order intact for saving.
        if (sections.toSorted().join() !== SECTIONS.toSorted().join())
          throw refuse('Unknown section of the store.');
        context.saveSetting('store_order', { sections });
      },
    },
    my_website_settings: {
      needs: SETTINGS,
      // Picks out the flags only, so other settings in the request are ignored.
      set: (request, context) => context.saveSetting('client_area', flagsIn(request)),
    },
    pt_questions: {
      needs: SETTINGS,
      // An empty label stands for no signature. If a signature is wanted but its label is blank, a
      // default label is stored, or the choice would be lost.
      set: (request, context) =>
        context.saveSetting('client_form', {
          questions: JSON.stringify(questionsIn(longText(request['formData']))),
          signature_label: flag(request['need_add_signature'])
            ? longText(request['signature_label']) || 'Your signature'
            : '',
          communication_preferences: flag(request['need_add_communication_preferences']),
        }),
    },
    custom_sign_up_fields: {
      reads: [],
      writes: SETTINGS,
      get: (_request, context) => ({
        default_fields: Object.fromEntries(SIGN_UP_FIELDS),
        added_fields: Object.fromEntries(
          Object.entries(signUpFields(context)).map(([key, mandatory]) => [key, { value: 1, mandatory }]),
        ),
      }),
      set: (request, context) => {
        // The list mixes field names with names ending in _mandatory. A field sent with its
        // _mandatory partner is saved as 1, and one sent alone as 0. The partner alone adds
        // nothing, and going through SIGN_UP_FIELDS drops unknown names.
        const chosen = idsOf(request['fields']);
        const fields = [...SIGN_UP_FIELDS.keys()]
          .filter((key) => chosen.includes(key))
          .map((key) => [key, flag(chosen.includes(`${key}_mandatory`))]);
        context.saveSetting('sign_up_fields', { fields: Object.fromEntries(fields) });
      },
    },
  },
});

/** The sections by position, starting at 1. */
export function storeOrder(context: Context): object {
  // With the default order this gives packages at 1, products at 2 and memberships at 3.
  const { sections } = context.setting('store_order', { sections: SECTIONS });
  return Object.fromEntries(sections.map((section, index) => [index + 1, section]));
}

/**
 * Builds the form's additions from the saved answers. Each appears only if it was switched on, and
 * the signature comes first.
 */
function formExtras(context: Context): object[] {
  const { signature_label, communication_preferences } = clientForm(context);
  return [
    ...(signature_label ? [{ type: 'digital_signature', label: signature_label }] : []),
    ...(communication_preferences
      ? [{ type: 'communication_preferences', label: 'Communication Preferences' }]
      : []),
  ];
}

const flagsIn = (request: Fields) => readSentFields(request, CLIENT_AREA_FLAGS, flag);

/**
 * Each choice is an object with a single key, so this flattens them into a plain list of page
 * names.
 */
const START_PAGES = CHOICES.redirects_array.flatMap((page) => Object.keys(page));
/**
 * Kept as strings, because a sent value is turned into text before it is looked up here.
 */
const PERIODS = ['', '-1', '1', '7', '30'];
const MONTH_DAYS = Array.from({ length: 31 }, (_, index) => String(index + 1));

/** Fields with a fixed set of values. */
const OFFERED: ReadonlyMap<string, readonly string[]> = new Map([
  ['redirect_after_signup', START_PAGES],
  ['redirect_after_login', START_PAGES],
  ['client_submits_session_request', Object.keys(CHOICES.client_submits_session_request_array)],
  ['signup_class_pay_options', Object.keys(CHOICES.signup_class_pay_options_array)],
  ['signup_session_pay_options', Object.keys(CHOICES.signup_session_pay_options_array)],
  ['restrict_clients_booking_period', PERIODS],
  ['restrict_clients_sessions_booking_period', PERIODS],
  ['timeslots_increment', ClientAreaSettingsConstants.TIMESLOTS_INCREMENT.map(String)],
  ['membership_enforce_day_of_month', ['', ...MONTH_DAYS]],
  [
    'membership_enforce_start_date',
    [
      '',
      ...Object.keys(CHOICES.membership_enforce_start_date_array),
      ...Array.from({ length: 366 }, (_, at) => String(at + 1)),
    ],
  ],
]);

/** Fields that aren't a short text or a number. */
const READERS = new Map<string, (value: unknown, context: Context) => unknown>([
  ['client_area_homepage_text', longText],
  ['custom_book_class_text', longText],
  ['terms_conditions_message', longText],
  ['hourly_session_rate', (value) => moneyOf(value)],
  // These may have been deleted while the settings were open.
  ['default_category_id', (value, context) => eventCategories(context).find(text(value))?.id ?? ''],
  ['default_location_id', (value, context) => eventLocations(context).find(text(value))?.id ?? ''],
  ['clientpay_onceoff_allowed', (value) => (text(value) === 'paypal' || flag(value) ? 'paypal' : '')],
  ['terms_conditions_options', placesIn],
]);

/**
 * Goes through the known settings and not the request, so unknown names are ignored. A setting
 * that wasn't sent is left out of the result instead of getting its default, while one sent empty
 * is included.
 */
function valuesIn(request: Fields, context: Context): Partial<typeof CLIENT_AREA_VALUES> {
  const stored = new Map(Object.entries(clientArea(context)));
  const sent = Object.entries(CLIENT_AREA_VALUES).filter(([name]) => Object.hasOwn(request, name));
  const values = sent.map(([name, usual]): [string, unknown] => {
    const value = request[name];
    // Both sides of the comparison become strings, because a setting saved as the number 30 may
    // come back as the text 30.
    const choices = OFFERED.get(name);
    // A value from an earlier version can stay.
    if (choices && String(value ?? '') !== String(stored.get(name)) && !choices.includes(text(value)))
      throw refuse('Please choose one of the options.');
    // A field's own reader takes precedence. Otherwise the default decides: 0 for
    // restrict_booking_before_hours means a count, and Dashboard for redirect_after_login means
    // text.
    const read = READERS.get(name);
    if (read) return [name, read(value, context)];
    return [name, typeof usual === 'number' ? countOf(value) : text(value)];
  });
  return Object.fromEntries(values);
}

/** A start date without its day would have no effect. */
function checkStartRule(rule: typeof CLIENT_AREA_VALUES, context: Context): void {
  const { membership_enforce_start_date: kind, membership_enforce_fixed_start_date: fixed } = rule;
  // Still holds the saved settings, so this check has to run before the new ones are stored.
  // Afterwards, nothing would look new.
  const before = clientArea(context);
  // The choice day_of_week is only a heading and always lacks its day; a chosen weekday is sent as
  // monday, for example. The date must be a real one, so 2026-02-30 is refused here, before it is
  // compared with today.
  const lacksDay =
    kind === 'day_of_week' ||
    (kind === 'day_of_month' && !rule.membership_enforce_day_of_month) ||
    (kind === 'specific_date' && !isDay(fixed));
  if (lacksDay) throw refuse('Please choose the day memberships start.');
  // A date that has passed since it was saved doesn't block other changes.
  const isNew =
    kind !== before.membership_enforce_start_date || fixed !== before.membership_enforce_fixed_start_date;
  if (kind === 'specific_date' && isNew) requireNotPast(fixed, context);
}

const PLACES = new Set<unknown>(Object.values(TcDisplayPlace));

/**
 * Accepts a list or the same list as JSON text. Null means that no list was given, while an empty
 * list means that none of the given places is known.
 */
function placesIn(value: unknown): readonly string[] | null {
  // Unknown places are dropped without an error, so a list with only "anywhere" becomes empty.
  if (Array.isArray(value)) return value.filter((place) => PLACES.has(place)).map(String);
  if (typeof value !== 'string' || !value) return null;
  try {
    const places: unknown = JSON.parse(value);
    // The call to itself goes one level deep at most, since it passes on a list. Valid JSON that
    // isn't a list, such as 5, gives null, and only broken JSON is refused.
    return Array.isArray(places) ? placesIn(places) : null;
  } catch {
    throw refuse('The terms and conditions could not be read.');
  }
}
