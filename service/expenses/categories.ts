import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area, Handler } from '../core/area.ts';
import { kind } from '../core/kind.ts';
import { byMode, required } from '../core/list.ts';
import { idOf, idsOf } from '../core/values.ts';
import { SEES_ALL_MONEY } from '../finances/rights.ts';

export const expenseCategories = kind('expense_category', { name: required });

const needs = TrainerConstants.SETTINGS_PERMISSION;

const save: Handler = (request, context) => {
  const categories = expenseCategories(context);
  const name = required(request['name']);
  const id = idOf(request['id']);
  if (!id) return { success: true, result: categories.add({ name }).id };
  categories.change(id, { name });
  return { success: true, result: true };
};

/** Expenses of a category that is removed stay without one. */
const remove: Handler = (request, context) => {
  for (const id of idsOf(request['ids'])) {
    expenseCategories(context).remove(id);
    context.service.store.replaceMentions(context.business.id, 'category_id', id, '');
  }
  return { result: true };
};

export const expenseCategoryCodes: Area = {
  codes: {
    expense_categories: {
      needs: [],
      set: byMode(
        {
          get: {
            needs: [SEES_ALL_MONEY, needs],
            run: (_request, context) => ({ result: expenseCategories(context).all() }),
          },
          edit: { needs, run: save },
          delete: { needs, run: remove },
        },
        'action',
      ),
    },
  },
};
