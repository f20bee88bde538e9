/*
 * Keeps the days on which clients rest and answers requests to list, add, move and delete them.
 * Adding and moving both ask `hasRestDay` first, so neither gives a client a second rest day on
 * the same date. Dates from requests go through `parseStart` before they are compared or stored,
 * as the comparison is plain string equality.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedClient, clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requiredClientId, recordFor } from '../core/list.ts';
import type { Collection } from '../core/store.ts';
import { parseStart } from '../core/terms.ts';
import { idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

export interface RestDay {
  readonly client_id: string;
  readonly assigned_day: string;
  /** The day on which the program has it, if it was moved. */
  readonly series_date?: string;
  /** The client's program, if the rest day is part of one. */
  readonly program_assign_id: string | null;
}

export const restDays = (context: Context): Collection<RestDay> => context.collection('rest_day');

const hasRestDay = (context: Context, client_id: string, day: string): boolean =>
  restDays(context).where((restDay) => restDay.client_id === client_id && restDay.assigned_day === day)
    .length > 0;

/** Does nothing if the day is already a rest day. */
export function addRestDay(
  context: Context,
  client_id: string,
  assigned_day: string,
  program_assign_id: string | null = null,
): void {
  if (!hasRestDay(context, client_id, assigned_day))
    restDays(context).add({ client_id, assigned_day, program_assign_id });
}

/**
 * An id in the request means a move. The client is then the one on the stored record, whatever
 * `client_id` was sent.
 */
function save(request: Fields, context: Context): void {
  const id = idOf(request['rest_day_id']);
  if (id) {
    const { client_id, ...day } = recordFor(context, restDays, id);
    const assigned_day = parseStart(request['shift_date'], context);
    // With rest days on the 3rd and the 5th, moving the first to the 5th just removes it. A move
    // to its own day is ruled out beforehand, as `hasRestDay` would find the record itself and it
    // would be deleted. `series_date` keeps the first origin: moved from the 3rd to the 5th and on
    // to the 7th, it stays the 3rd.
    if (assigned_day !== day.assigned_day && hasRestDay(context, client_id, assigned_day))
      restDays(context).remove(day.id);
    else restDays(context).change(day.id, { assigned_day, series_date: day.series_date ?? day.assigned_day });
    return;
  }
  const client = clientFor(context, requiredClientId(request['client_id'])).id;
  addRestDay(context, client, parseStart(request['rest_day_date'], context));
}

const needs = TrainerConstants.CLIENTS_PERMISSION;

export const restDayCodes: Area = {
  codes: {
    training_rest_days: {
      who: 'both',
      hiddenBy: 'hide_workout',
      needs,
      get: (request, context) => {
        const { id } = requestedClient(context, request);
        return restDays(context)
          .where(({ client_id }) => client_id === id)
          .map((day) => ({ id: day.id, assigned_day: day.assigned_day }));
      },
    },
    training_rest_day: {
      needs,
      set: save,
      delete: (request, context) =>
        restDays(context).remove(recordFor(context, restDays, request['delete_id']).id),
    },
  },
};
