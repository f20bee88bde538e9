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

/** Carries those changes into the form. `spots` is how many the class has at the service. */
export function joinClients(form: EventForm, before: Ids, now: Ids, spots: number): EventForm {
  const { left, added } = clientChanges(form.clientSelected, before, now);
  const clientSelected = [...without(form.clientSelected, left), ...added];
  const { is_class, class_max_number } = form;
  const isLimited = is_class && !isUnlimited(class_max_number);
  const isTooSmall = added.length > 0 && isLimited && Number(class_max_number) < clientSelected.length;
  return {
    ...form,
    clientSelected,
    class_max_number: isTooSmall ? Math.max(spots, clientSelected.length) : class_max_number,
  };
}

/**
 * The clients as they were chosen. A session with a single one has that client's usual trainer and price; a class stays its
 * trainer's, whoever comes. Who has no price of their own pays what the session costs: 0 stands for none, not for a free
 * session.
 */
export function chooseClients(
  form: EventForm,
  ids: Ids,
  clients: readonly ClientModel[],
  usual: { readonly canAssign: boolean; readonly ownerId: string | null; readonly cost: number },
): EventForm {
  const only = ([id, ...others]: Ids) => (others.length ? undefined : clients.find((one) => one.id === id));
  const [before, client] = [only(form.clientSelected), only(ids)];
  if (!client || form.is_class) return { ...form, clientSelected: ids };
  const isTheirs = Boolean(form.cost) && form.cost === before?.default_session_cost;
  return {
    ...form,
    clientSelected: ids,
    ...(usual.canAssign && { trainer_id: client.trainer_id || usual.ownerId }),
    cost: client.default_session_cost || (isTheirs ? usual.cost : form.cost),
  };
}

/**
 * A session that was opened for a client has that client's own price, as if they had been chosen here: as soon as the
 * clients are known, unless it has been given another price by then.
 */
export function withOwnPrice(form: EventForm, opened: EventForm, clients: readonly ClientModel[]): EventForm {
  const isUntouched = form.cost === opened.cost && form.clientSelected === opened.clientSelected;
  const client = clients.find(({ id }) => id === form.clientSelected[0]);
  return isUntouched && !form.is_class && client?.default_session_cost
    ? { ...form, cost: client.default_session_cost }
    : form;
}
