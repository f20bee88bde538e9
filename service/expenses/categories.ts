import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Records } from '../core/kind.ts';
import { byMode, required, writesTo } from '../core/list.ts';
import { idsOf } from '../core/values.ts';
import { SEES_ALL_MONEY } from '../finances/rights.ts';

export const expenseCategories: Records<{ readonly name: string }> = (context) =>
  context.collection('expense_category');

const needs = TrainerConstants.SETTINGS_PERMISSION;

const { set: save } = writesTo(expenseCategories, {
  values: ({ name }) => ({ name: required(name) }),
  saved: ({ id }, isNew) => ({ success: true, result: isNew ? id : true }),
});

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
