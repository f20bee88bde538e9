import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import { kind } from '../core/kind.ts';
import { newId, required, writesTo } from '../core/list.ts';
import { flag, text } from '../core/values.ts';

/** It can't be chosen any more, but is still what events have. */
const kept = () => ({ is_removed: 0 as 0 | 1 });

export const eventCategories = kind(
  'event_category',
  { name: required, is_class: flag, color: text, color_text: text },
  kept,
);
export const eventLocations = kind('event_location', { name: required }, kept);
export const paymentCategories = kind('payment_category', { name: required });

export const settingsLists: Area = {
  codes: {
    payment_categories: {
      needs: [],
      get: (_request, context) => paymentCategories(context).all(),
    },
    payment_category: {
      needs: TrainerConstants.SETTINGS_PERMISSION,
      ...writesTo(paymentCategories, {
        saved: newId,
        // It leaves "" behind.
        removed: ({ id }, { service, business }) => {
          for (const field of ['payment_category_id', 'category_id'])
            service.store.replaceMentions(business.id, field, id, '');
        },
        deleted: true,
      }),
    },
  },
};
