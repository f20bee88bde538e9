import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import { kind } from '../core/kind.ts';
import type { Kind } from '../core/kind.ts';
import { newId, required, writesTo } from '../core/list.ts';
import { flag, text } from '../core/values.ts';

export const eventCategories = kind('event_category', {
  name: required,
  is_class: flag,
  color: text,
  color_text: text,
});
export const eventLocations = kind('event_location', { name: required });
export const paymentCategories = kind('payment_category', { name: required });

/** The small lists that events and payments are sorted by. A record that is removed leaves "" behind. */
const list = <T extends object>(records: Kind<T>, ...mentions: readonly string[]) => ({
  needs: TrainerConstants.SETTINGS_PERMISSION,
  ...writesTo(records, {
    saved: newId,
    removed: ({ id }, { service, business }) =>
      mentions.forEach((field) => service.store.replaceMentions(business.id, field, id, '')),
    deleted: true,
  }),
});

export const settingsLists: Area = {
  codes: {
    eventscategories: {
      who: 'both',
      needs: [],
      get: (_request, context) => eventCategories(context).all(),
    },
    event_category: list(eventCategories, 'category_id', 'default_category_id'),
    eventslocations: {
      who: 'both',
      needs: [],
      get: (_request, context) => eventLocations(context).all(),
    },
    event_location: list(eventLocations, 'location_id', 'default_location_id'),
    payment_categories: {
      needs: [],
      get: (_request, context) => paymentCategories(context).all(),
    },
    payment_category: list(paymentCategories, 'payment_category_id', 'category_id'),
  },
};
