import {
  EventLocationConstants,
  PaymentCategoryConstants,
} from '../../src/app/core/constants/category.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { newId, required, writesTo } from '../core/list.ts';
import type { Collection } from '../core/store.ts';
import { flag, text } from '../core/values.ts';

interface Named {
  readonly name: string;
}

export interface EventCategory extends Named {
  readonly is_class: 0 | 1;
  readonly color: string;
  readonly color_text: string;
}

export const eventCategories = (context: Context): Collection<EventCategory> =>
  context.collection('event_category');
export const eventLocations = (context: Context): Collection<Named> => context.collection('event_location');
export const paymentCategories = (context: Context): Collection<Named> =>
  context.collection('payment_category');

const writes = TrainerConstants.SETTINGS_PERMISSION;

/** The small lists that events and payments are sorted by. A record that is removed leaves "" behind. */
const list = <T extends Named>(
  records: (context: Context) => Collection<T>,
  mentions: readonly string[],
  values: (request: Readonly<Record<string, unknown>>) => T,
) =>
  writesTo<T>({
    records,
    values,
    saved: newId,
    removed: ({ id }, { service, business }) =>
      mentions.forEach((field) => service.store.replaceMentions(business.id, field, id, '')),
    deleted: true,
  });

export const settingsLists: Area = {
  codes: {
    eventscategories: { who: 'both', get: (_request, context) => eventCategories(context).all() },
    event_category: {
      writes,
      ...list(eventCategories, ['category_id', 'default_category_id'], (request) => ({
        name: required(request['name']),
        is_class: flag(request['is_class']),
        color: text(request['color']),
        color_text: text(request['color_text']),
      })),
    },
    [EventLocationConstants.CODE]: { who: 'both', get: (_request, context) => eventLocations(context).all() },
    [EventLocationConstants.EVENT_LOCATION_REQUEST]: {
      writes,
      ...list(eventLocations, ['location_id', 'default_location_id'], (request) => ({
        name: required(request['name']),
      })),
    },
    [PaymentCategoryConstants.CODE]: { get: (_request, context) => paymentCategories(context).all() },
    [PaymentCategoryConstants.PAYMENT_CATEGORY_REQUEST]: {
      writes,
      ...list(paymentCategories, ['payment_category_id', 'category_id'], (request) => ({
        name: required(request['name']),
      })),
    },
  },
};
