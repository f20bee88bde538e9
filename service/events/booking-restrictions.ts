import { EventConstants } from '../../src/app/events/event.constants.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import { classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { flag, idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events } from './event-record.ts';

interface Restricted {
  readonly restrict_booking_opts: string;
  readonly restrict_booking_package_ids: readonly string[];
  readonly restrict_booking_membership_ids: readonly string[];
}

/** A new event or template has none yet. */
const NONE: Restricted = {
  restrict_booking_opts: 'none',
  restrict_booking_package_ids: [],
  restrict_booking_membership_ids: [],
};

function restrictedBy(request: Fields, context: Context): Restricted {
  const [event, classTemplate, template] = ['event_id', 'class_template_id', 'template_id'].map((name) =>
    idOf(request[name]),
  );
  if (event) return events(context).get(event);
  if (classTemplate) return classTemplates(context).get(classTemplate);
  if (!template) return NONE;
  return flag(request['is_session_tamplate'])
    ? sessionTemplates(context).get(template)
    : classTemplates(context).get(template);
}

export const bookingRestrictions: Area = {
  codes: {
    [EventConstants.GET_BOOKING_RESTRICTIONS_REQUEST]: {
      needs: [],
      get: (request, context) => {
        const { restrict_booking_opts, restrict_booking_package_ids, restrict_booking_membership_ids } =
          restrictedBy(request, context);
        const choices = (records: Collection<{ readonly name: string }>, chosen: readonly string[]) =>
          records.all().map(({ id, name }) => ({
            id,
            text: name,
            checked: flag(chosen.includes(id)),
            related: 0,
            related_items: '',
          }));
        return {
          restrict_booking_opts,
          packages: choices(packages(context), restrict_booking_package_ids),
          memberships: choices(memberships(context), restrict_booking_membership_ids),
        };
      },
    },
  },
};
