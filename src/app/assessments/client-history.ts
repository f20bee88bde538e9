/*
 * Turns a row of the signed-in client's history into an AssessmentModel. Measurements arrive as
 * tables with labels and values apart, so they are joined by position into field and value pairs.
 * Totals and averages among the skin folds become properties of their own.
 */
import { toDay } from '@core/records/days';
import { AssessmentModel } from './assessment.model';
import type { Value } from './measures';

/** A group of measurements: the column labels, and the values in the same order by assessment id. */
interface Table {
  readonly fields?: readonly string[];
  /**
   * Keyed by assessment id, so one table can hold the values of several assessments.
   */
  readonly values?: Readonly<Record<string, readonly Value[] | undefined>>;
}

/** An assessment in the signed-in client's history. */
export interface ClientAssessment {
  readonly id: string;
  readonly assessment_date: string;
  readonly body_fat?: Value;
  readonly note?: string | null;
  readonly girth_circumference?: Table | null;
  readonly skin_folds?: Table | null;
  readonly custom_fields?: Table | null;
}

/**
 * The keys are in lower case because labels are converted before the lookup.
 */
const SUMS = new Map([
  ['total', 'folds_skin_total'],
  ['average', 'folds_skin_average'],
]);

/** Converts an assessment from the client's history. */
export function toAssessment(row: ClientAssessment): AssessmentModel {
  // Takes out the properties that are renamed or converted below. The others are passed on
  // unchanged through `values`.
  const { girth_circumference, skin_folds, custom_fields, assessment_date, body_fat, note, ...values } = row;
  // Without a table there are no columns. A label without a value for this assessment is kept with
  // null.
  const columns = (table: Table | null | undefined) =>
    (table?.fields ?? []).map((field, at) => ({ field, value: table?.values?.[row.id]?.[at] ?? null }));
  const folds = columns(skin_folds);
  // Custom fields get their position as id, such as '0' for the first, as the tables only have
  // labels.
  return new AssessmentModel({
    ...values,
    date: toDay(assessment_date.slice(0, 10)),
    fat: body_fat,
    notes: note,
    girth: columns(girth_circumference),
    folds: folds.filter(({ field }) => !SUMS.has(field.toLowerCase())),
    ...Object.fromEntries(
      folds.flatMap(({ field, value }) => {
        const name = SUMS.get(field.toLowerCase());
        return name ? [[name, value]] : [];
      }),
    ),
    customs: columns(custom_fields).map(({ field, value }, at) => ({ id: String(at), name: field, value })),
  });
}
