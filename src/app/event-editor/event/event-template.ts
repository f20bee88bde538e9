/*
 * Copies the values of a class or session template into an event form and returns a new form,
 * leaving the given one unchanged. Category, location and duration are worked out the same way for
 * both kinds, then `form.is_class`, not the template itself, decides which other fields follow.
 */
import type { ClientModel } from '@core/people/client.model';
import { parseSecToMin } from '@core/records/numbers';
import type { ClassTemplateModel } from '@app/catalogue/templates/class-template.model';
import type { SessionTemplateModel } from '@app/catalogue/templates/session-template.model';
import { onlyClient } from './event-clients';
import type { EventForm } from './event-form';
import { type Lists, getDefaultCategoryId, getDefaultLocationId } from './new-event';

type Options = Pick<Lists, 'categories' | 'locations'> & {
  readonly clients?: readonly ClientModel[];
  /** The business's price for a session without a template. */
  readonly defaultCost?: number;
};

/**
 * Fills in the form from a template. The template for "none" has an empty id and clears these fields, except for a session's
 * price. A session template without a price leaves the client's default price.
 */
export function useTemplate(
  form: EventForm,
  template: ClassTemplateModel | SessionTemplateModel,
  { categories, locations, clients = [], defaultCost = 0 }: Options,
): EventForm {
  // `form.is_class` must already have its new value here, as it selects the fallback category.
  // Templates store seconds and the form minutes, so 2700 becomes 45.
  const common = {
    ...form,
    category_id: getDefaultCategoryId(template.category_id, form.is_class, categories),
    location_id: getDefaultLocationId(template.location_id, locations),
    durationM: template.id ? parseSecToMin(template.duration) : 0,
  };
  if (form.is_class) return withClassTemplate(common, template as ClassTemplateModel);
  const clientCost = onlyClient(form.clientSelected, clients)?.default_session_cost;
  // `||` treats a client price of 0 as no price. Without a client price, a real template passes on
  // 0 and "none" passes on `defaultCost`.
  const otherCost = clientCost || (template.id ? 0 : defaultCost);
  return withSessionTemplate(common, template as SessionTemplateModel, otherCost);
}

/**
 * The template's own cost wins unless it is 0 or missing. The name is copied only together with an
 * id, so a name on the "none" template never reaches the form.
 */
const withSessionTemplate = (
  form: EventForm,
  { id, name, cost }: SessionTemplateModel,
  otherCost: number,
): EventForm => ({
  ...form,
  session_type_id: id ?? '',
  cost: cost || otherCost,
  big_description: (id && name) || '',
});

/**
 * Rate, cancellation policy and limit fall back to 0, but the policy type and the booking
 * restrictions fall back to the form's values. Choosing "none" after a restricted template
 * therefore keeps its restrictions. A limit of -1 is kept, as only 0 or a missing value is
 * replaced.
 */
function withClassTemplate(form: EventForm, template: ClassTemplateModel): EventForm {
  const { id, name, description, restrict_booking_package_ids, restrict_booking_membership_ids } = template;
  return {
    ...form,
    class_type_id: id ?? '',
    class_rate: template.rate || 0,
    class_cancellation_policy: template.cancellation_policy || 0,
    class_cancellation_policy_type: template.cancellation_policy_type || form.class_cancellation_policy_type,
    class_max_number: template.max_number || 0,
    class_enable_booking: template.enable_booking,
    description: (id && name) || '',
    big_description: (id && description) || '',
    restrict_booking_opts: template.restrict_booking_opts || form.restrict_booking_opts,
    restrict_booking_package_ids: restrict_booking_package_ids?.length
      ? restrict_booking_package_ids
      : form.restrict_booking_package_ids,
    restrict_booking_membership_ids: restrict_booking_membership_ids?.length
      ? restrict_booking_membership_ids
      : form.restrict_booking_membership_ids,
    isClassTemplateChanges: true,
  };
}
