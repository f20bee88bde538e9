/*
 * Stores the templates for classes and sessions, and writes them out for the business and its
 * clients. A save passes through `templateOf` for the fields that both kinds share, then adds
 * those of its own kind. For reading, `classRecord` and `sessionWriter` turn stored records into
 * replies, the latter with the price agreed with the signed-in client. When a template is removed,
 * `keepLabel` copies its name and payment category, so that `templateLabel` can still answer for
 * its events.
 */
import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requestedEntry } from '../core/list-entries.ts';
import { byId, ofEveryClient, requiredName, writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { countOf, durationOf, flag, idsOf, limitOf, longText, parsePrice, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';
import { memberships, packages } from './package-records.ts';
import { restrictionIn } from './restriction.ts';
import type { Restriction } from './restriction.ts';

interface Template extends Restriction {
  readonly name: string;
  /** In seconds. */
  readonly duration: number;
  readonly category_id: string;
  readonly location_id: string;
  readonly payment_category_id: string;
  /**
   * For sessions, 0 keeps the template out of the list that clients get from `sessiontemplates`.
   */
  readonly enable_booking: 0 | 1;
}

export interface ClassTemplate extends Template {
  readonly description: string;
  readonly rate: number;
  /**
   * -1 for no limit.
   */
  readonly max_number: number;
  /**
   * Counted in the unit that `cancellation_policy_type` names, for example 24 with "hours".
   */
  readonly cancellation_policy: number;
  readonly cancellation_policy_type: string;
}

export interface SessionTemplate extends Template {
  readonly cost: number;
  /**
   * With 1, clients pay for an unrestricted session with credits and don't see its price, see
   * `isPriceHidden`.
   */
  readonly use_package_membership: 0 | 1;
  /** Empty means all trainers. */
  readonly trainer_ids: readonly string[];
}

export const classTemplates = (context: Context): Collection<ClassTemplate> =>
  context.collection('class_template');
export const sessionTemplates = (context: Context): Collection<SessionTemplate> =>
  context.collection('session_template');

type Label = Pick<Template, 'name' | 'payment_category_id'>;

/**
 * Looked up by `template_id`, the id that the template had, not by the id of the record itself.
 */
const formerTemplates = (context: Context): Collection<Label & { readonly template_id: string }> =>
  context.collection('former_template');

/**
 * Runs when a template of either kind is removed. Without this copy, `templateLabel` would return
 * undefined for the events that still refer to it.
 */
const keepLabel = ({ id, name, payment_category_id }: Stored<Template>, context: Context): void => {
  formerTemplates(context).add({ template_id: id, name, payment_category_id });
};

/** The name and payment category that a template gives to its events, even after it was removed. */
export const templateLabel = (context: Context, id: string): Label | undefined =>
  classTemplates(context).find(id) ??
  sessionTemplates(context).find(id) ??
  formerTemplates(context).where(({ template_id }) => template_id === id)[0];

const SERVICES = TrainerConstants.SERVICES_PERMISSION;

/** The unit of the cancellation period. */
export const cancelUnitIn = (value: unknown): string =>
  EventConstants.CANCEL_POLICY_TYPES.find(({ key }) => key === text(value))?.key ?? 'hours';

export const catalogueTemplates: Area = {
  codes: {
    classtemplates: { needs: [], get: (_request, context) => classTemplates(context).all().map(classRecord) },
    sessiontemplates: {
      who: 'both',
      needs: [],
      // Clients only get templates with `enable_booking`, while the business gets the others too.
      // `sessionWriter` is called once for the whole list, so the agreed price is looked up once
      // and not for each template.
      get: (_request, context) =>
        sessionTemplates(context)
          .where(({ enable_booking }) => !context.isClient || enable_booking === 1)
          .map(sessionWriter(context)),
    },
    services_class_templates: {
      needs: SERVICES,
      get: byId(ofEveryClient(classTemplates, () => classRecord)),
    },
    services_session_templates: {
      needs: SERVICES,
      get: byId(ofEveryClient(sessionTemplates, sessionWriter)),
    },
    service_class_template: {
      needs: SERVICES,
      ...writesTo(classTemplates, {
        // If `max_number_unlim` is set, -1 is stored, whatever number was sent along with it.
        values: (request, context, before) => ({
          ...templateOf(request, context, before),
          rate: parsePrice(request['rate']),
          description: longText(request['description']),
          max_number: flag(request['max_number_unlim']) ? -1 : limitOf(request['max_number']),
          cancellation_policy: countOf(request['cancellation_policy']),
          cancellation_policy_type: cancelUnitIn(request['cancellation_policy_type']),
        }),
        removed: keepLabel,
      }),
    },
    service_session_template: {
      needs: SERVICES,
      ...writesTo(sessionTemplates, {
        // The request calls the price `rate` and the trainers `assigned_trainers`, but they are
        // stored as `cost` and `trainer_ids`. An empty list of trainers is accepted, as it means
        // all of them.
        values: (request, context, before) => ({
          ...templateOf(request, context, before),
          cost: parsePrice(request['rate']),
          use_package_membership: flag(request['use_package_membership']),
          trainer_ids: idsOf(request['assigned_trainers']),
        }),
        removed: keepLabel,
      }),
    },
  },
};

/**
 * Reads the shared fields. Only the restriction falls back to `before`; the other fields are taken
 * from the request alone, so a form has to send them each time. For a new template `before` is
 * undefined, and the restriction starts as `UNRESTRICTED`.
 */
function templateOf(request: Fields, context: Context, before: Template | undefined): Template {
  // The request has minutes and the record seconds, so 60 becomes 3600.
  const duration = durationOf(0, request['duration_m']);
  if (duration <= 0) throw refuse('Please enter a duration.');
  return {
    name: requiredName(request['name']),
    duration,
    category_id: requestedEntry(eventCategories(context), request['category_id']),
    location_id: requestedEntry(eventLocations(context), request['location_id']),
    payment_category_id: text(request['payment_category']),
    enable_booking: flag(request['enable_booking']),
    ...restrictionIn(request, before),
  };
}

/**
 * Repeats the restriction under shorter names next to the stored fields. The ids stay arrays here,
 * whereas `sessionWriter` sends them as JSON text.
 */
const classRecord = (template: Stored<ClassTemplate>): object => ({
  ...template,
  restriction: template.restrict_booking_opts,
  packages: template.restrict_booking_package_ids,
  memberships: template.restrict_booking_membership_ids,
});

/** The signed-in client's price for a session. Their agreed price doesn't apply if the app hides the price. */
export const templateCost = (context: Context, template: SessionTemplate): number =>
  (!isPriceHidden(template) && ownCost(context)) || template.cost;

/**
 * Whether clients don't see the price, as they pay with credits. `isShowCost` in `bookings/session/session-offers.ts` decides
 * it by the same rule.
 */
export const isPriceHidden = ({
  cost,
  restrict_booking_opts: only,
  use_package_membership,
}: SessionTemplate): boolean =>
  only === Rule.BOOKING_PACKACE_MEMBERSHIP ? !cost : only === 'none' && Boolean(use_package_membership);

/** The price for any session that was agreed with the signed-in client, or null. */
function ownCost(context: Context): number | null {
  // Without a signed-in client, or with the setting turned off, there is no agreed price and the
  // template's own applies.
  if (!context.clientId || !clientArea(context).use_client_default_session_cost) return null;
  // An agreed price of 0 becomes null here, so it counts as none, and sessions aren't free because
  // of it.
  return context.clients.find(context.clientId)?.default_session_cost || null;
}

function sessionWriter(context: Context): (template: Stored<SessionTemplate>) => object {
  // Ids without a record are left out of the names, though they remain in the JSON lists of the
  // same reply.
  const named = (records: Collection<{ readonly name: string }>, ids: readonly string[]) =>
    ids.flatMap((id) => {
      const record = records.find(id);
      return record ? [{ name: record.name }] : [];
    });
  const own = ownCost(context);
  return (template) => {
    const {
      restrict_booking_opts: restriction,
      restrict_booking_package_ids,
      restrict_booking_membership_ids,
    } = template;
    // With an agreed price of 45 and a `cost` of 60, `default_session_cost` is 45 and
    // `use_default_cost` 1. Without an agreed price they are 60 and 0. Unlike `templateCost`, this
    // doesn't ask `isPriceHidden`.
    return {
      ...template,
      default_session_cost: own ?? template.cost,
      use_default_cost: own ? 1 : 0,
      restriction,
      packages: JSON.stringify(restrict_booking_package_ids),
      memberships: JSON.stringify(restrict_booking_membership_ids),
      online_booking_restrictions: {
        restriction: restriction === 'none' ? '' : restriction,
        packages: named(packages(context), restrict_booking_package_ids),
        memberships: named(memberships(context), restrict_booking_membership_ids),
      },
    };
  };
}
