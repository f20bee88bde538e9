import type { Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

export interface AssignedClient {
  readonly client_id: string;
  readonly client_name: string;
}

/**
 * The question before removing the plan from clients; undefined if none are removed. `added` has the names of
 * new clients.
 */
export function unassignQuestion(
  added: readonly string[],
  removed: readonly AssignedClient[],
): Question | undefined {
  if (!removed.length) return undefined;
  const gained = markup`The following clients will be assigned this workout: <b>${added.join(', ')}</b><br>`;
  const names = removed.map(({ client_name }) => client_name).join(', ');
  const lost = markup`The following clients will be unassigned this workout: <b>${names}</b>`;
  return {
    header: 'Client Assignment',
    message: added.length ? gained + lost : lost,
    no: 'Cancel',
    yes: 'Proceed',
  };
}
