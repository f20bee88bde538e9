/*
 * Answers which packages and memberships an event or template can require for booking, and which
 * of them it requires now. The request's ids lead to the current restriction, while the lists
 * combine what is on sale with what clients still hold. Each list is then matched against the
 * chosen ids to mark the ticked entries.
 */
import { memberships, packages } from '../catalogue/package-records.ts';
import { UNRESTRICTED } from '../catalogue/restriction.ts';
import type { Restriction } from '../catalogue/restriction.ts';
import { classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { flag, idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import { events } from './event-record.ts';

/**
 * The first id that is present wins: an event comes before a class template, and that before a
 * template of either kind.
 */
function restrictedBy(request: Fields, context: Context): Restriction {
  const [event, classTemplate, template] = ['event_id', 'class_template_id', 'template_id'].map((name) =>
    idOf(request[name]),
  );
  if (event) return events(context).get(event);
  if (classTemplate) return classTemplates(context).get(classTemplate);
  // Something new has no restriction yet, but the reply still needs all its fields, as the chosen
  // ids are searched below.
  if (!template) return UNRESTRICTED;
  // `template_id` alone doesn't tell which kind of template it belongs to, so the flag selects the
  // collection.
  return flag(request['is_session_tamplate'])
    ? sessionTemplates(context).get(template)
    : classTemplates(context).get(template);
}

interface Item {
  readonly id: string;
  readonly name: string;
}

/** Adds packages and memberships that are no longer sold but that clients still have. */
function withHeld(sold: readonly Item[], holdings: readonly Item[]): Item[] {
  // Keyed by id, so several clients with the same package add it once, and what is still sold
  // keeps its plain name. With A sold and A, B, B held, the result is A and "B (no longer sold)".
  const items = new Map(sold.map((item) => [item.id, item]));
  for (const { id, name } of holdings)
    if (!items.has(id)) items.set(id, { id, name: `${name} (no longer sold)` });
  return [...items.values()];
}

/**
 * Only running packages count, so one that is no longer sold drops out once no client has it
 * running.
 */
const packagesOf = (context: Context) =>
  withHeld(
    packages(context).all(),
    clientPackages(context)
      .where(isRunning)
      .map(({ package_id: id, package_name: name }) => ({ id, name })),
  );

/**
 * Held memberships carry their name in `original_name`, which is mapped to the shape that sold
 * ones have.
 */
const membershipsOf = (context: Context) =>
  withHeld(
    memberships(context).all(),
    clientMemberships(context)
      .where(isRunning)
      .map(({ membership_id: id, original_name: name }) => ({ id, name })),
  );

export const bookingRestrictions: Area = {
  codes: {
    booking_restrictions_data: {
      needs: [],
      get: (request, context) => {
        const { restrict_booking_opts, restrict_booking_package_ids, restrict_booking_membership_ids } =
          restrictedBy(request, context);
        // Goes through the items on offer rather than the chosen ids, so unticked entries are
        // listed too.
        const choices = (items: readonly Item[], chosen: readonly string[]) =>
          items.map(({ id, name }) => ({
            id,
            text: name,
            checked: flag(chosen.includes(id)),
            related: 0,
            related_items: '',
          }));
        return {
          restrict_booking_opts,
          packages: choices(packagesOf(context), restrict_booking_package_ids),
          memberships: choices(membershipsOf(context), restrict_booking_membership_ids),
        };
      },
    },
  },
};
