import type { EventForm } from './event-form';

type Ids = readonly string[];

const without = (ids: Ids, others: Ids): Ids => ids.filter((id) => !others.includes(id));

/** What has happened elsewhere to the clients of an event, as far as it isn't what was done here too. */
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
  const isTooSmall = !form.classUnlimited && Number(form.class_max_number) < clientSelected.length;
  const class_max_number = isTooSmall ? Math.max(places, clientSelected.length) : form.class_max_number;
  return { ...form, clientSelected, class_max_number };
}
