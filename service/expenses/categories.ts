/*
 * Lets users list, add, rename, remove and restore the categories of expenses, with the request's
 * `action` choosing the step. Either of the two rights is enough to read the list, but changes
 * need the settings right.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { removeEntry, restoreEntry } from '../core/list-entries.ts';
import type { ListEntry } from '../core/list-entries.ts';
import type { Records } from '../core/kind.ts';
import { byMode, requiredName, writesTo } from '../core/list.ts';
import { idsOf } from '../core/values.ts';
import { SEES_ALL_MONEY } from '../finances/rights.ts';
import { expenses } from './expense-record.ts';

export const expenseCategories: Records<ListEntry> = (context) => context.collection('expense_category');

const needs = TrainerConstants.SETTINGS_PERMISSION;

const { set: save } = writesTo(expenseCategories, {
  values: ({ name }) => ({ name: requiredName(name) }),
  // A new category is answered with its id, a renamed one with `true`.
  saved: ({ id }, isNew) => ({ success: true, result: isNew ? id : true }),
});

/**
 * Restoring has to be tried first: `save` would add a second category where a removed one can be
 * brought back under its old id.
 */
const edit: Handler = (request, context) => {
  const id = restoreEntry(request, expenseCategories(context));
  return id ? { success: true, result: id } : save(request, context);
};

const remove: Handler = (request, context) => {
  // Expenses that use a removed category keep it, and can still be found by its name.
  for (const id of idsOf(request['ids']))
    removeEntry(context, expenseCategories(context), id, ['category_id']);
  return { result: true };
};

function rows(context: Context): object[] {
  // Groups the expenses once for the whole list. A category without expenses has no group and
  // counts as 0.
  const uses = Map.groupBy(expenses(context).all(), ({ category_id }) => category_id);
  return expenseCategories(context)
    .all()
    .map((category) => ({ ...category, uses: { expenses: uses.get(category.id)?.length ?? 0 } }));
}

export const expenseCategoryCodes: Area = {
  codes: {
    expense_categories: {
      needs: [],
      set: byMode(
        {
          get: {
            needs: [SEES_ALL_MONEY, needs],
            run: (_request, context) => ({ result: rows(context) }),
          },
          edit: { needs, run: edit },
          delete: { needs, run: remove },
        },
        'action',
      ),
    },
  },
};
