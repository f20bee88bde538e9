/*
 * Lists payment categories with their uses, and adds, restores and removes them. Removing one
 * treats its users differently: products, packages, memberships and templates lose it, while
 * payments keep theirs. Adding a category first tries to restore a removed entry and creates a new
 * one only if there is none to restore.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { removeEntry, restoreEntry } from '../core/list-entries.ts';
import type { Records } from '../core/kind.ts';
import { newId, writesTo } from '../core/list.ts';
import { payments } from '../finances/ledger.ts';
import { paymentCategories } from '../settings/lists.ts';
import { memberships, packages } from './package-records.ts';
import { products } from './product-record.ts';
import { classTemplates, sessionTemplates } from './templates.ts';

/** New payments take their category from these. */
const CATEGORY_SOURCES: readonly Records<{ readonly name: string; readonly payment_category_id: string }>[] =
  [products, packages, memberships, classTemplates, sessionTemplates];

/**
 * Each result keeps its `kind`, because ids alone don't tell which collection a later change must
 * go to.
 */
const sourcesOf = (context: Context, category: string) =>
  CATEGORY_SOURCES.flatMap((kind) =>
    kind(context)
      .where(({ payment_category_id }) => payment_category_id === category)
      .map(({ id, name }) => ({ kind, id, name })),
  );

/**
 * Only `set` is taken from here, as removal needs the steps below.
 */
const { set } = writesTo(paymentCategories, { saved: newId });

export const paymentCategoryCodes: Area = {
  codes: {
    payment_categories: {
      needs: [],
      get: (_request, context) => {
        // Grouping the payments once avoids going through all of them again for each category. One
        // without payments has no group and counts as 0.
        const uses = Map.groupBy(payments(context).all(), ({ category_id }) => category_id);
        return paymentCategories(context)
          .all()
          .map((category) => ({
            ...category,
            uses: {
              payments: uses.get(category.id)?.length ?? 0,
              services: sourcesOf(context, category.id).map(({ name }) => name),
            },
          }));
      },
    },
    payment_category: {
      needs: TrainerConstants.SETTINGS_PERMISSION,
      set: (request, context) => {
        const id = restoreEntry(request, paymentCategories(context));
        return id ? { success: id } : set(request, context);
      },
      delete: (request, context) => {
        const { id } = paymentCategories(context).get(request['delete_id']);
        // Once cleared, these items no longer pass the category on to new payments.
        for (const source of sourcesOf(context, id))
          source.kind(context).change(source.id, { payment_category_id: '' });
        // Recurring payments also keep the category.
        removeEntry(context, paymentCategories(context), id, ['category_id', 'payment_category_id']);
        return true;
      },
    },
  },
};
