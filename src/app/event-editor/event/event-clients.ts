import type { ClientModel } from '@core/people/client.model';
import type { TrainerModel } from '@core/people/trainer.model';
import { mergeChoice } from '@core/records/merge-choice';
import { isUnlimited } from '@core/records/numbers';
import type { EventForm } from './event-form';

type Ids = readonly string[];

const without = (ids: Ids, others: Ids): Ids => ids.filter((id) => !others.includes(id));

/** The client, if exactly one is selected. */
export const onlyClient = ([id, ...others]: Ids, clients: readonly ClientModel[]): ClientModel | undefined =>
  others.length ? undefined : clients.find((client) => client.id === id);

/** The clients whom the user and others have both added, or both removed. */
export const commonChanges = (chosen: Ids, before: Ids, now: Ids): Ids => [
  ...without(before, [...now, ...chosen]),
  ...without(now, before).filter((id) => chosen.includes(id)),
];

/** Applies the others' changes to the form. `spots` is the class size known to the service. */
export function joinClients(form: EventForm, before: Ids, now: Ids, spots: number): EventForm {
  const clientSelected = mergeChoice(form.clientSelected, before, now);
  const { is_class, class_max_number } = form;
  const isLimited = is_class && !isUnlimited(class_max_number);
  const hasNew = clientSelected.some((id) => !form.clientSelected.includes(id));
  const isTooSmall = hasNew && isLimited && Number(class_max_number) < clientSelected.length;
  return {
    ...form,
    clientSelected,
    class_max_number: isTooSmall ? Math.max(spots, clientSelected.length) : class_max_number,
  };
}

/**
 * Sets the selected clients. A session with a single client also gets that client's default price, and their trainer
 * unless deactivated, or else the owner. `ownerId` is null for other trainers, who keep the trainer they have chosen.
 * A default price of 0 means that the client has none, not that the session is free.
 */
export function chooseClients(
  form: EventForm,
  ids: Ids,
  clients: readonly ClientModel[],
  defaults: {
    readonly canAssign: boolean;
    readonly trainers: readonly TrainerModel[];
    readonly ownerId: string | null;
    readonly cost: number;
  },
): EventForm {
  const [before, client] = [onlyClient(form.clientSelected, clients), onlyClient(ids, clients)];
  if (!client || form.is_class) return { ...form, clientSelected: ids };
  const hasLeft = defaults.trainers.some((row) => row.id === client.trainer_id && row.is_deactivated);
  const isClientPrice = Boolean(form.cost) && form.cost === before?.default_session_cost;
  const trainerId = (!hasLeft && client.trainer_id) || defaults.ownerId || form.trainer_id;
  return {
    ...form,
    clientSelected: ids,
    ...(defaults.canAssign && { trainer_id: trainerId }),
    cost: client.default_session_cost || (isClientPrice ? defaults.cost : form.cost),
  };
}

/**
 * For a session opened for a client, applies the client's default price once the clients have loaded, unless the user
 * has changed the price or clients by then.
 */
export function withClientPrice(
  form: EventForm,
  opened: EventForm,
  clients: readonly ClientModel[],
): EventForm {
  const isUntouched = form.cost === opened.cost && form.clientSelected === opened.clientSelected;
  const client = clients.find(({ id }) => id === form.clientSelected[0]);
  return isUntouched && client?.default_session_cost ? { ...form, cost: client.default_session_cost } : form;
}
