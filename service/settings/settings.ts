/*
 * Answers the requests that read and change a business's settings, and the push settings that each
 * user has. A request is dispatched by its code and then, for some codes, by a mode or action
 * field. Values are converted before they reach context.saveSetting, and reads go through
 * context.setting with defaults declared here, except for notifications, which are mostly handled
 * by their own module.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import {
  SENDER_ID_TOO_LONG,
  isSenderIdValid,
} from '../../src/app/settings/setting-notifications/sender-id.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, flag, idsOf, readSentFields, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { notificationsOf, saveNotifications } from './notifications.ts';

const SETTINGS = TrainerConstants.SETTINGS_PERMISSION;

/**
 * These are the defaults and also the list of names that can be saved: saveSettings reads no other
 * fields for this setting, so a new switch has to be added here.
 */
const SWITCHES = { hide_watch_exercise_video: 0, calendar_hide_prices: 0, start_calendar_week_on_sunday: 0 };
const PUSH = { allow_push_notify: 1, time_before_event: '30' };
const NOTIFY = { sms: 0, email: 0 };

/** The business's switches. */
export const switches = (context: Context) => context.setting('switches', SWITCHES);

/** The requested switches. */
function switchesOf(request: Fields, context: Context): object {
  const requested = idsOf(request['fields']);
  const all = Object.entries(switches(context));
  // Filtering the known switches, rather than looking up the requested names, means that an
  // unknown name is left out of the reply instead of causing an error.
  return Object.fromEntries(all.filter(([name]) => requested.includes(name)));
}

function saveSettings(request: Fields, context: Context): void {
  switch (request['mode']) {
    case 'notifications':
    case 'sms_notifications':
      return saveNotifications(request, context);
    // Both modes write to the same stored setting. Only the fields read from the request are
    // passed on, each converted with flag.
    case 'watch-exercise-video':
    case 'calendar_settings':
      return context.saveSetting('switches', readSentFields(request, Object.keys(SWITCHES), flag));
    default:
      throw refuse('Unknown settings.');
  }
}

/** Each user has their own. */
export const pushSettings = (context: Context, person: string) => context.setting(`push_${person}`, PUSH);

/**
 * The key comes from the session and not from the request, so users can only read and change their
 * own settings. Staff and clients share these two functions.
 */
const pushCode = {
  get: (_request: Fields, context: Context) => pushSettings(context, context.session.person),
  // allow_push_notify is written on every save, even if the request lacks it, while
  // time_before_event goes through readSentFields. The minutes are stored as text, like the
  // default '30'.
  set: (request: Fields, context: Context) =>
    context.saveSetting(`push_${context.session.person}`, {
      allow_push_notify: flag(request['allow_push_notify']),
      ...readSentFields(request, ['time_before_event'], (minutes) => String(countOf(minutes))),
    }),
};

export const settings: Area = {
  codes: {
    settings: {
      reads: [],
      writes: SETTINGS,
      // Unlike saving, reading doesn't refuse an unknown mode: anything but 'notifications' is
      // answered with the requested switches.
      get: (request, context) =>
        request['mode'] === 'notifications' ? notificationsOf(context) : switchesOf(request, context),
      set: saveSettings,
    },
    client_pt_settings: { who: 'client', get: switchesOf },
    push_settings: { needs: [], ...pushCode },
    client_push_settings: { who: 'client', ...pushCode },
    sms_sender: {
      needs: SETTINGS,
      set: (request, context) => {
        const sms_sender_id = text(request['sms_sender_id']);
        // This has to come before saving, as nothing after it checks the ID.
        if (!isSenderIdValid(sms_sender_id)) throw refuse(SENDER_ID_TOO_LONG);
        context.saveSetting('notifications', { sms_sender_id });
      },
    },
    notify_clients: {
      needs: [],
      set: byMode(
        {
          get: {
            needs: [],
            // Reading needs no permission, while editing needs the one for settings. The outer
            // entry therefore has no needs of its own.
            run: (_request, context) => ({ result: context.setting('notify_clients', NOTIFY) }),
          },
          edit: {
            needs: SETTINGS,
            run: ({ sms, email }, context) =>
              context.saveSetting('notify_clients', { sms: flag(sms), email: flag(email) }),
          },
        },
        'action',
      ),
    },
  },
};
