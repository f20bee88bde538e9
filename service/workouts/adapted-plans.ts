import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import { adaptedFor } from './assigned-days.ts';
import type { Copy } from './assigned-record.ts';
import { planCopies, plans, withDefaults } from './plan-record.ts';
import type { Plan } from './plan-record.ts';

/** The clients' own versions of these plans, for those who have one. */
export const adaptedPlans = (
  context: Context,
  clients: readonly string[],
  planIds: Iterable<string>,
): readonly Copy[] => {
  const existing = [...planIds].filter((id) => plans(context).find(id));
  return clients.flatMap((client_id) =>
    existing.flatMap((workout_id) => {
      const copy_id = adaptedFor(context, client_id, workout_id);
      return copy_id ? { client_id, workout_id, copy_id } : [];
    }),
  );
};

/**
 * Lists what was changed for clients, so that the trainer can decide whether new days get the changes.
 * `isNamed` adds the name of the plan.
 */
export const listAdaptedChanges = (context: Context, adapted: readonly Copy[], isNamed = false): object =>
  changesResponse(
    context,
    adapted.map(({ client_id, workout_id, copy_id }) => {
      const plan = plans(context).get(workout_id);
      const [was, now] = [namesIn(withDefaults(plan)), namesIn(planCopies(context).get(copy_id))];
      const change = changeText(was, now) || 'different sets or notes';
      return { client_id, change: isNamed ? `${plan.name} (${change})` : change };
    }),
  );

/**
 * Names clients whose days lack their own changes although the trainer asked for them, because a colleague
 * has just assigned the same days.
 */
export const unchangedResponse = (context: Context, clients: readonly string[]): object => ({
  unchanged_for: clients.map((id) => fullName(context.clients.get(id))),
});

const namesIn = ({ items, exercises }: Plan) => [...items, ...exercises].map(({ name }) => name);

export const changesResponse = (
  context: Context,
  changes: readonly { readonly client_id: string; readonly change: string }[],
): object => ({
  error: 'This plan was changed for a client.',
  changed_for: changes.map(({ client_id, change }) => ({
    client_name: fullName(context.clients.get(client_id)),
    change,
  })),
});

/** "6 exercises removed, Leg press added"; "" if both have the same ones. */
export function changeText(before: readonly string[], after: readonly string[], noun = 'exercise'): string {
  const difference = (names: readonly string[], others: readonly string[], change: string) => {
    const found = [...new Set(names)].filter((name) => !others.includes(name));
    return found.length
      ? [`${found.length > 2 ? counted(found.length, noun) : found.join(' and ')} ${change}`]
      : [];
  };
  return [...difference(before, after, 'removed'), ...difference(after, before, 'added')].join(', ');
}
