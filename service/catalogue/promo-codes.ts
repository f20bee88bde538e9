/*
 * Lets the business list, save and remove discount codes for each type in `SOLD_TYPES`, and lets
 * clients check a code in the store. A save goes through `values`, which checks the request and
 * builds the record, and then `saved`, which shapes the reply. Removing a code also takes its id
 * out of the items of its type, so that none of them still refers to it.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import { timeOf } from '../core/dates.ts';
import { writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { numberOf, pick, text } from '../core/values.ts';
import { checkCode } from './discounts.ts';
import { SOLD_TYPES, promoCodes } from './sold.ts';
import type { PromoCode } from './sold.ts';

const { SERVICES_PERMISSION, CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION } = TrainerConstants;

export const cataloguePromoCodes: Area = {
  codes: {
    services_discount_promocodes: {
      needs: [SERVICES_PERMISSION, CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION],
      get: (_request, context) =>
        Object.fromEntries(
          SOLD_TYPES.map((type) => [
            type,
            promoCodes(context)
              .where(({ subscription_type }) => subscription_type === type)
              .map((code) => pick(code, 'id', 'promocode', 'discount')),
          ]),
        ),
    },
    client_check_store_promocode: { who: 'client', get: checkCode },
    service_discount: {
      needs: SERVICES_PERMISSION,
      ...writesTo(promoCodes, {
        values: (request, context, before) => {
          const values = {
            subscription_type: text(request['subscription_type']),
            promocode: text(request['promocode']),
            discount: numberOf(request['discount']),
          };
          const { subscription_type: type, promocode, discount } = values;
          // A discount of 100 is accepted, while 0 and 100.5 are refused.
          if (!SOLD_TYPES.includes(type) || !promocode || discount <= 0 || discount > 100) {
            throw refuse('Please enter a code and a discount of up to 100%.');
          }
          // Case is ignored and the type counts: "SPRING" and "spring" clash for packages, but a
          // product can have the same code as a package.
          const isSame = (code: PromoCode) =>
            code.subscription_type === type && code.promocode.toLowerCase() === promocode.toLowerCase();
          // Skips the record that is being edited, or it would clash with itself when only the
          // discount changes.
          if (
            promoCodes(context)
              .where(isSame)
              .some(({ id }) => id !== before?.id)
          )
            throw refuse('This promo code already exists.');
          // A change of discount or case keeps `since`, so earlier purchases still count towards a
          // limit. Another code or type starts anew.
          return { ...values, since: before && isSame(before) ? before.since : timeOf(context.now) };
        },
        saved: ({ id }, isNew) => ({ success: true, ...(isNew && { new_item_id: id }) }),
        removed: ({ id, subscription_type }, context) => {
          const items = context.collection<{ readonly discounts_ids: readonly string[] }>(subscription_type);
          for (const item of items.where(({ discounts_ids }) => discounts_ids.includes(id))) {
            items.change(item.id, {
              discounts_ids: item.discounts_ids.filter((other) => other !== id),
            });
          }
        },
      }),
    },
  },
};
