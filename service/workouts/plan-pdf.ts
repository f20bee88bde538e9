import { shortLabel } from '../../src/app/workouts/sets/short-label.ts';
import { serviceCategories } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import type { FileToSend } from '../core/files.ts';
import type { Paper, PdfCell, PdfPart } from '../core/pdf-parts.ts';
import { paperFile } from '../core/pdf.ts';
import { libraryOf } from './exercise-record.ts';
import { groupsOf } from './plan-record.ts';
import type { OlderExercise, Plan, PlanItem, SetValue } from './plan-record.ts';

/** An exercise as it is printed. */
interface Printed {
  /** "2", or "2b" when several are done in turn. */
  readonly number: string;
  readonly name: string;
  readonly notes: string;
  readonly exercise_id: string | null;
  readonly columns: readonly string[];
  readonly sets: readonly (readonly string[])[];
}

const SKIPPED = /^not applicable/i;

/** Seconds as on a watch. */
const valueText = ({ name, value }: SetValue) =>
  name === 'Time (min:sec)'
    ? `${Math.floor(Number(value) / 60)}:${String(Number(value) % 60).padStart(2, '0')}`
    : String(value);

function newer({ name, notes, exercise_id, exercise_sets }: PlanItem, number: string): Printed {
  const sets = exercise_sets.map((cells) => cells.filter((cell) => !SKIPPED.test(cell.name)));
  const columns = (sets.at(-1) ?? []).map((cell) => shortLabel(cell.name));
  return { number, name, notes, exercise_id, columns, sets: sets.map((cells) => cells.map(valueText)) };
}

function older({ id, name, note, type, exercises_count, sets }: OlderExercise, number: string): Printed {
  const rounds = type === 'Circuits/Rounds' ? `${exercises_count} rounds` : '';
  return {
    number,
    name,
    notes: [rounds, note].filter(Boolean).join('\n'),
    exercise_id: id,
    columns: sets.names,
    sets: sets.values,
  };
}

function numbered<T>(groups: readonly (readonly T[])[], print: (exercise: T, number: string) => Printed) {
  return groups.flatMap((group, at) =>
    group.map((exercise, place) =>
      print(exercise, `${at + 1}${group.length > 1 ? String.fromCharCode(97 + place) : ''}`),
    ),
  );
}

/** The last column is for a pencil. */
function partsOf({ number, name, notes, columns, sets }: Printed): PdfPart[] {
  return [
    { heading: `${number}  ${name}` },
    ...(notes ? [{ text: notes }] : []),
    ...(sets.length
      ? [
          {
            columns: [{ title: 'Set' }, ...columns.map((title) => ({ title })), { title: 'Done', share: 2 }],
            rows: sets.map((cells, at) => [String(at + 1), ...cells]),
          },
        ]
      : []),
  ];
}

/** How the business heads what clients train and eat by. */
export const senderOf = ({ business, service }: Context): PdfPart => ({
  sender: business.business_name,
  lines: [business.phone].filter(Boolean),
  logo: service.files.at(business.photo),
});

export const planPdf = (context: Context, plan: Plan): Promise<FileToSend> =>
  paperFile(planPaper(context, plan));

/** As it lies beside the weights: with drawings, room to write, and no exercise cut in two. */
export function planPaper(context: Context, plan: Plan): Paper {
  const exercises = plan.is_qz_workout
    ? numbered(groupsOf(plan.items), newer)
    : numbered(
        plan.exercises.map((exercise) => [exercise, ...exercise.sub_exercises]),
        older,
      );
  const rows = exercises.map((exercise): PdfCell[] => {
    const picture = context.service.files.at(libraryOf(context).find(exercise.exercise_id)?.image_url);
    return [partsOf(exercise), picture ? [{ picture, width: 72 }] : ''];
  });
  const category = serviceCategories(context).find(plan.service_category_id)?.name;
  const parts: PdfPart[] = [
    senderOf(context),
    { title: plan.name },
    ...[category, plan.qz_start_notes].flatMap((text) => (text ? { text } : [])),
    { columns: [{ share: 5 }, { share: 1 }], rows },
    ...(plan.qz_end_notes ? [{ text: plan.qz_end_notes }] : []),
  ];
  return { title: `workout ${plan.name}`, parts };
}
