/*
 * Turns tables of week patterns into stored programs and assigns some of them to the first four
 * clients it is given. The workout plans must already be stored, since a letter leads to a plan
 * name and from there to the ids of the plans with that name. An assignment takes over the
 * program's fields and then gets its days, and the one that started longest ago is archived.
 */
import { addDays } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import { plans } from '../workouts/plan-record.ts';
import { archiveProgram, addProgramDays } from '../workouts/program-days.ts';
import { programAssigns, programs } from '../workouts/program-record.ts';
import type { Program } from '../workouts/program-record.ts';

/** The days of each week: a letter for a plan, "r" for a rest day, "-" for a day without a plan. */
const PROGRAMS = [
  {
    program_name: 'Strong start',
    program_description:
      'For the first four weeks at Northlane: learn the movements, then add a little weight.',
    plans: { a: 'First session', b: 'After the first month', m: 'Hip and shoulder mobility' },
    weeks: ['a-ar-m-', 'a-ar-m-', 'b-br-m-', 'b-br-br-'],
  },
  {
    program_name: 'Looser hips in four weeks',
    program_description: 'Ten minutes, twice a week, on top of whatever else you do.',
    plans: { m: 'Hip and shoulder mobility', s: 'Strong back for desk workers' },
    weeks: ['-m--s-r', '-m--s-r', '-m--s-r', '-m--s-r'],
  },
  {
    program_name: 'Twelve weeks of strength',
    program_description: 'Four days a week. Every fourth week is easy. Keep it that way.',
    plans: {
      u: 'Upper body strength',
      l: 'Lower body strength',
      a: 'Full body A',
      b: 'Full body B',
      m: 'Hip and shoulder mobility',
    },
    weeks: Array.from({ length: 12 }, (_, week) => (week % 4 === 3 ? 'a--m--r' : 'ulrabrr')),
  },
  {
    program_name: 'Fit for the city run',
    program_description: 'From the sofa to five kilometres in six weeks.',
    plans: { f: 'Five-kilometre run, easy', i: 'Rowing intervals', h: 'Hotel room, 20 minutes' },
    weeks: ['f--h-fr', 'f--h-fr', 'f-i-h-f', 'f-i-h-f', 'f-ih-fr', 'i-f-r-f'],
  },
] as const;

export function addPrograms(context: Context, clients: readonly Stored<Client>[]): void {
  const made = PROGRAMS.map(({ program_name, program_description, plans: letters, weeks }) => {
    // "r" and "-" have no entry, so neither finds a plan; only "r" sets the rest flag.
    const names = new Map<string, string>(Object.entries(letters));
    // A name that matches no stored plan gives a day without plans, not an error.
    const plansFor = (letter: string) => plans(context).where(({ name }) => name === names.get(letter));
    const toDay = (letter: string) => ({
      is_rest_day: flag(letter === 'r'),
      plan_ids: plansFor(letter).map(({ id }) => id),
    });
    // One character is one day: "a-ar-m-" gives plans on days 1, 3 and 6 and rest on day 4.
    return programs(context).add({
      program_name,
      program_description,
      weeks: weeks.map((week) => [...week].map(toDay)),
    });
  });

  const today = dayOf(context.now);
  const [start, hips, strength] = made;
  const give = (
    program: Stored<Program> | undefined,
    client: Stored<Client> | undefined,
    daysAgo: number,
  ) => {
    if (!program || !client) return undefined;
    // Takes the id out of the copy and keeps it as program_id, so the program's own id isn't
    // passed on as that of the assignment.
    const { id: program_id, ...copy } = program;
    const assigned = programAssigns(context).add({
      ...copy,
      client_id: client.id,
      program_id,
      start_day: 1,
      is_archived: 0,
      start_date: addDays(today, -daysAgo),
    });
    addProgramDays(context, assigned);
    return assigned;
  };
  const [first, second, third, fourth] = clients;
  give(hips, first, 10);
  give(hips, third, 3);
  // A start 31 days ago puts this client in week five, just after the first easy week.
  give(strength, fourth, 31);
  // A negative number starts the program in the future, here four days from now.
  give(start, second, -4);
  // Begun 70 days ago, so this program of four weeks is over and can be archived.
  const over = give(start, first, 70);
  if (over) archiveProgram(context, over);
}
