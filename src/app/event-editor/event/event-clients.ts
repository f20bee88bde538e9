import type { ClientModel } from '@core/people/client.model';
import { isUnlimited } from '@core/records/numbers';
import type { EventForm } from './event-form';

type Ids = readonly string[];

const without = (ids: Ids, others: Ids): Ids => ids.filter((id) => !others.includes(id));

/** What has happened elsewhere to the clients of an event, as far as the same wasn't done here. */
export function clientChanges(
  chosen: Ids,
  before: Ids,
  now: Ids,
): { readonly left: Ids; readonly added: Ids } {
  return {
    left: without(before, now).filter((id) => chosen.includes(id)),
    added: without(without(now, before), chosen),
  };
}

/** Carries those changes into the form. `places` is how many the class has at the service. */
export function joinClients(form: EventForm, before: Ids, now: Ids, places: number): EventForm {
  const { left, added } = clientChanges(form.clientSelected, before, now);
  const clientSelected = [...without(form.clientSelected, left), ...added];
  const { is_class, class_max_number } = form;
  const isLimited = is_class && !isUnlimited(class_max_number);
  const isTooSmall = added.length > 0 && isLimited && Number(class_max_number) < clientSelected.length;
  return {
    ...form,
    clientSelected,
    class_max_number: isTooSmall ? Math.max(places, clientSelected.length) : class_max_number,
  };
}

/** The clients as they were chosen. With a single one, the trainer and a session's price are that client's usual ones. */
export function chooseClients(
  form: EventForm,
  ids: Ids,
  clients: readonly ClientModel[],
  { canAssign, ownerId }: { readonly canAssign: boolean; readonly ownerId: string | null },
): EventForm {
  const client = ids.length === 1 ? clients.find(({ id }) => id === ids[0]) : undefined;
  return {
    ...form,
    clientSelected: ids,
    ...(client && canAssign && { trainer_id: client.trainer_id || ownerId }),
    ...(client && !form.is_class && { cost: client.default_session_cost }),
  };
}
