/*
 * Lays out a workout plan for printing. Newer and older plans store their exercises differently,
 * so `newer` and `older` first reduce each one to an exercise id and a list of parts, and the rest
 * of the layout is the same for both. `planDocument` describes the pages, which is what the plan
 * emails attach, and `planPdf` makes a file of them for download.
 */
import { counted } from '../../src/app/core/records/texts.ts';
import { shortLabel } from '../../src/app/workouts/sets/short-label.ts';
import { serviceCategories } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import type { FileToSend } from '../core/files.ts';
import type { PdfDocument, PdfCell, PdfPart } from '../core/pdf-parts.ts';
import { documentFile } from '../core/pdf.ts';
import { libraryOf } from './exercise-record.ts';
import { groupsOf, isSkipped } from './plan-record.ts';
import type { OlderExercise, Plan, PlanItem, SetValue } from './plan-record.ts';

/** Times are formatted as minutes:seconds. */
const valueText = ({ name, value }: SetValue) =>
  name === 'Time (min:sec)'
    ? `${Math.floor(Number(value) / 60)}:${String(Number(value) % 60).padStart(2, '0')}`
    : String(value);

/** One exercise. The last column is left empty for notes by hand. */
function partsOf(
  heading: string,
  notes: string,
  names: readonly string[],
  sets: readonly (readonly string[])[],
): PdfPart[] {
  // The same test on the column's position filters both headings and cells, which keeps them
  // aligned. A cell beyond the last name is kept, since a missing name counts as "".
  const isUsed = (_: string, column: number) => !isSkipped(names[column] ?? '');
  const columns = names.filter(isUsed).map((name) => ({ title: shortLabel(name) }));
  // Sets are numbered from 1. Rows have no cell for "Done", which leaves that column blank.
  const rows = sets.map((cells, index) => [String(index + 1), ...cells.filter(isUsed)]);
  return [
    { heading },
    ...(notes ? [{ text: notes }] : []),
    ...(rows.length ? [{ columns: [{ title: 'Set' }, ...columns, { title: 'Done', share: 2 }], rows }] : []),
  ];
}

function newer({ name, notes, exercise_id, exercise_sets }: PlanItem, number: string) {
  // The last set supplies the headings for the whole table. Without sets there are no names or
  // rows, and `partsOf` omits the table.
  const names = (exercise_sets.at(-1) ?? []).map((cell) => cell.name);
  // A time is stored in seconds, so 95 is printed as 1:35.
  const values = exercise_sets.map((cells) => cells.map(valueText));
  return { exercise_id, parts: partsOf(`${number}  ${name}`, notes, names, values) };
}

function older({ id, name, note, type, exercises_count, sets }: OlderExercise, number: string) {
  const rounds = type === 'Circuits/Rounds' ? counted(exercises_count, 'round') : '';
  // Empty texts are removed before joining, so a missing note or round count leaves no blank line.
  const notes = [rounds, note].filter(Boolean).join('\n');
  return { exercise_id: id, parts: partsOf(`${number}  ${name}`, notes, sets.names, sets.values) };
}

/** Numbers the exercises: "2", or "2b" within a superset. */
const numbered = <T, P>(groups: readonly (readonly T[])[], print: (exercise: T, number: string) => P): P[] =>
  groups.flatMap((group, index) =>
    group.map((exercise, position) =>
      print(exercise, `${index + 1}${group.length > 1 ? String.fromCharCode(97 + position) : ''}`),
    ),
  );

/** The business's letterhead. */
export const pdfLetterhead = ({ business, service }: Context): PdfPart => ({
  sender: business.business_name,
  lines: [business.phone].filter(Boolean),
  logo: service.files.at(business.photo),
});

export const planPdf = (context: Context, plan: Plan): Promise<FileToSend> =>
  documentFile(planDocument(context, plan));

/** The plan as a PDF for the gym: with drawings, space to write, and no exercise split across pages. */
export function planDocument(context: Context, plan: Plan): PdfDocument {
  // Newer plans are grouped by `batch_id`. In older ones an exercise leads a group with its
  // sub-exercises, so a second exercise with one sub-exercise gives 2a and 2b.
  const exercises = plan.is_qz_workout
    ? numbered(groupsOf(plan.items), newer)
    : numbered(
        plan.exercises.map((exercise) => [exercise, ...exercise.sub_exercises]),
        older,
      );
  const rows = exercises.map(({ exercise_id, parts }): PdfCell[] => {
    // Pictures come only from the library. Other exercises get an empty cell, so each row still
    // fills both columns.
    const picture = context.service.files.at(libraryOf(context).find(exercise_id)?.image_url);
    return [parts, picture ? [{ picture, width: 72 }] : ''];
  });
  // A plan without a category, or whose category isn't found, is printed without that line.
  const category = serviceCategories(context).find(plan.service_category_id)?.name;
  const parts: PdfPart[] = [
    pdfLetterhead(context),
    { title: plan.name },
    ...[category, plan.qz_start_notes].flatMap((text) => (text ? { text } : [])),
    { columns: [{ share: 5 }, { share: 1 }], rows },
    ...(plan.qz_end_notes ? [{ text: plan.qz_end_notes }] : []),
  ];
  return { title: `workout ${plan.name}`, parts };
}
