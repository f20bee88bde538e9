/*
 * Lists, saves and removes the categories of one kind of service at a time. Saving and removing
 * both go through `writesTo`, and each calls `checkKind` before it goes on, so the right needed
 * depends on the kind of the category and not just on the request code.
 */
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requiredName, writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { pick, text } from '../core/values.ts';
import { SOLD_TYPES, inOrder, serviceCategories } from './sold.ts';

/** Any trainer can edit workout categories. The others require the services right. */
function checkKind(context: Context, service: string): void {
  if (service === ServiceConstants.WORKOUT) return;
  if (!SOLD_TYPES.includes(service)) throw refuse('Unknown kind of service.');
  context.requireRight(TrainerConstants.SERVICES_PERMISSION);
}

export const catalogueCategories: Area = {
  codes: {
    service_categories: {
      who: 'both',
      needs: [],
      get: (request, context) =>
        inOrder(serviceCategories(context).where(({ service }) => service === request['service'])).map(
          (category) => pick(category, 'id', 'name', 'order'),
        ),
      ...writesTo(serviceCategories, {
        values: (request, context, before) => {
          // The stored kind wins over the requested one. A category therefore can't move to
          // another kind, and the right is checked for the kind it really has.
          const service = before?.service ?? text(request['service']);
          checkKind(context, service);
          const others = serviceCategories(context).where((other) => other.service === service);
          // Orders 1, 2 and 5 give 6 for a new category. The 0 covers an empty list, for which
          // `Math.max` would return -Infinity.
          const last = Math.max(0, ...others.map(({ order }) => order));
          return { service, order: before?.order ?? last + 1, name: requiredName(request['name']) };
        },
        removed: ({ id, service }, context) => {
          checkKind(context, service);
          context.service.store.replaceMentions(context.business.id, 'service_category_id', id, '');
        },
      }),
    },
  },
};
