/*
 * Answers the requests about workout programs: listing, saving, deleting, and giving them to
 * clients. A program is a template, and each assignment in `programAssigns` holds its own copy of
 * the content, with the client and the start. `assign` and `save` first write the copy and then
 * have its days added or updated. A copy that was edited by itself is marked `is_adapted`, and
 * assigning the program again leaves it alone. `assign` asks its questions before it writes
 * anything, so a request that ends in a question has changed nothing.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { searchTest } from '../../src/app/core/records/texts.ts';
import { requestedClient } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseStart } from '../core/terms.ts';
import { countOf, flag, idOf, omit, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { adaptedPlans, lackClientChanges, listAdaptedChanges, unchangedResponse } from './adapted-plans.ts';
import { clientAccessTest } from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { checkAmount, requireClients } from './assigned-schedule.ts';
import { assignedResponse } from './assigning.ts';
import { avatarOf } from './avatar.ts';
import { plans } from './plan-record.ts';
import {
  archiveProgram,
  upcomingOf,
  addProgramDays,
  lengthOf,
  updateDays,
  removeDays,
} from './program-days.ts';
import { entriesOf, programAssigns, programIn, programs } from './program-record.ts';
import type { Program, ProgramAssign, ProgramDay } from './program-record.ts';

/** All trainers can edit programs. */
const needs: readonly string[] = [];
/**
 * Codes that work on clients' copies name this right in `needs`. The codes for saving and showing
 * a program are open to trainers without it, so `save` and `detailsOf` check it themselves once
 * the request has an `assign_id`.
 */
const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;

const programRow = ({ id, program_name, program_description, weeks }: Stored<Program>) => ({
  program_id: id,
  program_name,
  program_description,
  program_duration_weeks: weeks.length,
  is_archived: 0,
});

/** Assignments of a program to clients whom the signed-in user can see. */
function assignmentsOf(context: Context, programId: string): Stored<ProgramAssign>[] {
  const sees = clientAccessTest(context);
  return programAssigns(context).where(
    ({ program_id, is_archived, client_id }) => program_id === programId && !is_archived && sees(client_id),
  );
}

const nameOf = (context: Context, { client_id }: ProgramAssign) => fullName(context.clients.get(client_id));

/**
 * A rest day wins over any plan ids it still has. Ids whose plan can't be found are dropped, and a
 * day left without plans gives an empty object, so its row has just the week and day numbers.
 */
function dayRow(context: Context, { is_rest_day, plan_ids }: ProgramDay): object {
  if (is_rest_day) return { is_rest_day: 1 };
  const existing = plan_ids.flatMap((id) => plans(context).find(id) ?? []);
  return existing.length
    ? { workouts_day: Object.fromEntries(existing.map(({ id, name }) => [id, name])) }
    : {};
}

/** A program, or with `assign_id` a client's copy of one. */
function detailsOf(request: Fields, context: Context): object {
  const assignId = idOf(request['assign_id']);
  if (assignId) context.requireRight(CLIENTS);
  const copy = assignId ? recordFor(context, programAssigns, assignId) : undefined;
  // The copy stands in for the program. `program_id` still points to the template, so that the
  // clients listed below are those who have the program, not just the holder of this copy.
  const program = copy ?? programs(context).get(request['program_id']);
  const program_id = copy?.program_id ?? program.id;
  // Weeks count from 1 but days from 0: the third day of the second week has week number 2 and day
  // number 2.
  return {
    program_data: {
      program_id,
      assign_id: assignId,
      program_details: pick(program, 'program_name', 'program_description'),
      week_days: program.weeks.flatMap((week, number) =>
        week.map((day, at) => ({
          program_week_number: number + 1,
          program_day_number: at,
          ...dayRow(context, day),
        })),
      ),
    },
    clients_assigned: Object.fromEntries(
      assignmentsOf(context, program_id).map((assignment) => [
        assignment.client_id,
        nameOf(context, assignment),
      ]),
    ),
  };
}

/**
 * An `assign_id` takes precedence over a `program_id`, so editing a client's copy never changes
 * the template. Without either, a new program is added.
 */
function save(request: Fields, context: Context): void {
  const program = programIn(request, context);
  const [id, assignId] = [idOf(request['program_id']), idOf(request['assign_id'])];
  if (assignId) {
    context.requireRight(CLIENTS);
    const copy = recordFor(context, programAssigns, assignId);
    // `is_adapted` is what later makes `assignTo` and `gainedPlanIds` skip this copy. `updateDays`
    // needs the copy from before the change as well as the result.
    const changed = programAssigns(context).change(copy.id, { ...program, is_adapted: 1 });
    updateDays(context, copy, changed);
  } else if (id) programs(context).change(id, program);
  else programs(context).add(program);
}

/** The plans that a client gets on further days once their program is updated. */
function gainedPlanIds(before: ProgramAssign, { weeks }: Program): ReadonlySet<string> {
  const known = entriesOf(before);
  // Compares entry keys, not plan ids, so a plan the client already has counts as gained if it
  // appears under a new key. The new weeks are put on the old assignment to keep its client and
  // start. An adapted copy gains nothing, as `assignTo` won't update it.
  const gained = before.is_adapted ? [] : [...entriesOf({ ...before, weeks })];
  return new Set(gained.filter(([key]) => !known.has(key)).map(([, { workout_id }]) => workout_id));
}

/** Gives a client a program, or its current version if they have it. Returns the workouts that stay as they are. */
function assignTo(
  context: Context,
  program: Stored<Program>,
  client: Pick<ProgramAssign, 'client_id' | 'start_date' | 'start_day'>,
  before: Stored<ProgramAssign> | undefined,
  own: readonly Copy[],
): readonly Assigned[] {
  if (before?.is_adapted) return upcomingOf(context, before.id);
  // Without this, the id of the template would be written into the client's copy.
  const current = omit(program, 'id');
  if (before) {
    const changed = programAssigns(context).change(before.id, current);
    return updateDays(context, before, changed, own);
  }
  const added = { ...current, ...client, program_id: program.id, is_archived: 0 } as const;
  return addProgramDays(context, programAssigns(context).add(added), { own });
}

function assign(request: Fields, context: Context): object {
  const program = programs(context).get(request['program_id']);
  const clients = requireClients(context, request['program_assigned_clients']);
  const start_date = parseStart(request['program_start_date'], context);
  const start_day = Math.max(1, countOf(request['program_start_day'], 1));
  // The start day counts from 1 through the whole program: with 4 weeks, day 28 is accepted and
  // day 29 refused. A program without weeks has a limit of 0, so it can't be assigned.
  if (start_day > program.weeks.length * 7) throw refuse('Please choose a day in the program.');
  const planIds = program.weeks.flat().flatMap(({ plan_ids }) => plan_ids);
  // Repeated plans count each time: 10 clients and 12 plan entries make 120.
  checkAmount(clients.length * planIds.length);

  const assignments = assignmentsOf(context, program.id).filter(({ client_id }) =>
    clients.includes(client_id),
  );
  // Assigning the same start again updates the program: the first response may have been lost, or the program
  // was corrected since.
  const isSameStart = (one: ProgramAssign) => one.start_date === start_date && one.start_day === start_day;
  const existing = new Map(assignments.filter(isSameStart).map((one) => [one.client_id, one]));
  // Clients who have the program from a different start, with days remaining on the new start
  // date. Those in `existing` are left out, because their copy is updated instead of a second one
  // being added.
  const duplicates = assignments.filter(
    (one) => !existing.has(one.client_id) && lengthOf(one, dateOf(start_date)).program_remaining_days > 0,
  );
  if (request['is_again'] === 'ask' && duplicates.length)
    return {
      error: 'Some of these clients already have this program.',
      held_by: duplicates.map((one) => ({
        client_name: nameOf(context, one),
        program_start_date: one.start_date,
      })),
    };

  // Looked up per client, since a client who already has this start gains just the added entries,
  // while a new one gets all plans of the program.
  const adapted = clients.flatMap((id) => {
    const before = existing.get(id);
    return adaptedPlans(context, [id], before ? gainedPlanIds(before, program) : new Set(planIds));
  });
  if (request['with_changes'] === 'ask' && adapted.length) return listAdaptedChanges(context, adapted, true);

  const own = flag(request['with_changes']) ? adapted : [];
  const kept = clients.flatMap((client_id) =>
    assignTo(context, program, { client_id, start_date, start_day }, existing.get(client_id), own),
  );
  if (!flag(request['with_changes'])) return assignedResponse(kept);
  // True for a client who had this start already, has no adapted plan in `own`, and whose upcoming
  // workouts lack client changes. It runs after `assignTo`, so it looks at the days as they are
  // after the update.
  const isUnchanged = (client: string) => {
    const before = existing.get(client);
    const hasOwn = own.some(({ client_id }) => client_id === client);
    return before && !hasOwn && lackClientChanges(context, upcomingOf(context, before.id));
  };
  return { ...assignedResponse(kept), ...unchangedResponse(context, clients.filter(isUnchanged)) };
}

export const programCodes: Area = {
  codes: {
    workout_programs: {
      needs,
      get: (request, context) => {
        const matchesSearch = searchTest(text(request['name_filter']));
        const found = programs(context).where(({ program_name }) => matchesSearch(program_name));
        return Object.fromEntries(found.map((program) => [program.id, programRow(program)]));
      },
    },
    workout_program: {
      needs,
      set: save,
      delete: (request, context) => programs(context).remove(request['delete_id']),
    },
    workout_program_details: {
      needs,
      get: detailsOf,
    },
    workout_programs_assigned_clients: {
      needs: CLIENTS,
      get: (request, context) => {
        const id = text(request['program_id']);
        // Keyed by assignment, so a client with two starts is listed twice. In `detailsOf` the key
        // is the client, which merges them.
        return Object.fromEntries(
          assignmentsOf(context, id).map((assignment) => [
            assignment.id,
            {
              assign_id: assignment.id,
              name: assignment.program_name,
              client_name: nameOf(context, assignment),
              client_avatar: avatarOf(context.clients.get(assignment.client_id)),
            },
          ]),
        );
      },
    },
    client_workout_programs_all_assigns: {
      who: 'both',
      hiddenBy: 'hide_workout',
      needs: CLIENTS,
      get: (request, context) => {
        const client = requestedClient(context, request).id;
        // Archived assignments are included here, unlike in `assignmentsOf`, and the latest start
        // comes first.
        return programAssigns(context)
          .where(({ client_id }) => client_id === client)
          .sort((a, b) => b.start_date.localeCompare(a.start_date))
          .map((assignment) => ({
            assign_id: assignment.id,
            program_start_date: assignment.start_date,
            ...pick(assignment, 'program_id', 'program_name', 'is_archived'),
            ...lengthOf(assignment, context.now),
          }));
      },
    },
    workout_program_assign_clients: { needs: CLIENTS, set: assign },
    workout_program_assign: {
      needs: CLIENTS,
      delete: (request, context) => {
        const program = recordFor(context, programAssigns, request['delete_id']);
        // The days go first, while the assignment they belong to is still stored.
        removeDays(context, program);
        programAssigns(context).remove(program.id);
      },
    },
    workout_program_archive: {
      needs: CLIENTS,
      set: (request, context) =>
        archiveProgram(context, recordFor(context, programAssigns, request['assign_id'])),
    },
  },
};
