/*
 * Builds the request handlers for the two lists by which events are sorted, from one function that
 * is given the records and the field of an event that names them. Reading adds how often each
 * entry is used, saving first looks for a removed entry to bring back, and deleting clears what
 * would offer the entry for new events while leaving the events alone.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Kind } from '../core/kind.ts';
import { removeEntry, restoreEntry } from '../core/list-entries.ts';
import type { ListEntry } from '../core/list-entries.ts';
import { newId, writesTo } from '../core/list.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';
import { events } from './event-record.ts';

type Field = 'location_id' | 'category_id';

interface Entry extends ListEntry {
  readonly is_class?: 0 | 1;
}

/**
 * Each template comes with the collection it was found in, as a change must go to that same
 * collection.
 */
const templatesWith = (context: Context, field: Field, id: string) =>
  [classTemplates(context), sessionTemplates(context)].flatMap((templates) =>
    templates.where((one) => one[field] === id).map((template) => ({ templates, template })),
  );

/** Event locations and categories. Events keep one that was removed, but it can't be chosen for others. */
function codesFor<T extends Entry>(records: Kind<T>, field: Field) {
  const { set } = writesTo(records, { saved: newId });
  return {
    rows: {
      who: 'both',
      needs: [],
      get: (_request: Fields, context: Context): object[] => {
        const all = records(context).all();
        // Clients get the plain rows, without the counts and template names.
        if (context.isClient) return all;
        const now = timeOf(context.now);
        // Grouping once spares a search through all events for each record.
        const uses = Map.groupBy(events(context).all(), (event) => event[field]);
        return all.map((record) => {
          const own = uses.get(record.id) ?? [];
          const past = own.filter(({ date }) => date < now).length;
          const templates = templatesWith(context, field, record.id).map(({ template }) => template.name);
          return { ...record, uses: { past, upcoming: own.length - past, templates } };
        });
      },
    },
    writes: {
      needs: TrainerConstants.SETTINGS_PERMISSION,
      set: (request: Fields, context: Context): unknown => {
        // An entry without is_class fits any request; otherwise both must agree, so that one for
        // sessions isn't restored for a class.
        const id = restoreEntry(
          request,
          records(context),
          ({ is_class }) => is_class === undefined || is_class === flag(request['is_class']),
        );
        if (!id) return set(request, context);
        // The restored entry also takes the other values of the request, under its old id.
        set({ ...request, id }, context);
        return { success: id };
      },
      delete: (request: Fields, context: Context): true => {
        const { id } = records(context).get(request['delete_id']);
        // Templates and defaults are emptied, but events aren't changed here and keep the id.
        for (const { templates, template } of templatesWith(context, field, id))
          templates.change(template.id, { [field]: '' });
        context.service.store.replaceMentions(context.business.id, `default_${field}`, id, '');
        removeEntry(context, records(context), id, [field]);
        return true;
      },
    },
  } as const;
}

const locations = codesFor(eventLocations, 'location_id');
const categories = codesFor(eventCategories, 'category_id');

export const locationsAndCategories: Area = {
  codes: {
    eventslocations: locations.rows,
    event_location: locations.writes,
    eventscategories: categories.rows,
    event_category: categories.writes,
  },
};
