import { readRecord } from '@core/records/read-record';
import { isNull } from '@core/records/texts';
import {
  type Measure,
  TOTAL_FIELD,
  type Value,
  foldSums,
  girthTotal,
  measured,
  waistToHip,
} from './measures';

/** A girth or a skin fold with its label. */
export interface AssessmentField extends Measure {
  readonly name: string;
}

/** A measure that the business has added for all its clients, with its value in this assessment. */
export interface AssessmentCustomField {
  readonly id?: string;
  readonly name?: string;
  /** The id of its unit, which is also what stands behind the value. */
  readonly measurement?: string;
  readonly value?: Value;
}

/** What the service tells of an assessment, or a form gives back. */
type Data = Readonly<Record<string, unknown>>;

/** One assessment of one client. What wasn't measured is empty, never 0. */
export class AssessmentModel {
  static readonly CODE = 'assessments';
  static readonly ASSESSMENT_REQUEST = 'assessment';
  static readonly GET_ONE_REQUEST = 'get_one_assessment';
  static readonly PREVIOUS_REQUEST = 'client_previous_assessments';
  static readonly OWN_REQUEST = 'client_assessment_data';
  static readonly BMI_REQUEST = 'calculate_bmi';
  static readonly MEASUREMENTS_CODE = 'get_assessment_measurements';
  static readonly CUSTOM_FIELD_REQUEST = 'assessment_custom';

  declare readonly id?: string;
  declare readonly client_id?: string;
  declare readonly date?: string | null;
  declare readonly weight?: Value;
  declare readonly mea_weight?: string;
  declare readonly mea_long?: string;
  /** Whether the height is in feet and inches. */
  declare readonly mea_imperial?: boolean | number;
  declare readonly height?: Value;
  declare readonly height_f?: Value;
  declare readonly height_i?: Value;
  declare readonly bmi?: Value;
  declare readonly fat?: Value;
  declare readonly fat_method?: string | null;
  declare readonly bp?: Value;
  declare readonly bp_denominator?: Value;
  declare readonly notes?: string | null;
  declare readonly whr?: Value;
  declare readonly girth: readonly AssessmentField[];
  declare readonly folds: readonly AssessmentField[];
  declare readonly folds_skin_total?: Value;
  declare readonly folds_skin_average?: Value;
  declare readonly customs: readonly AssessmentCustomField[];
  /** Full years. With the gender it comes from the client's record. */
  declare readonly clientAge?: number | null;
  declare readonly clientGender?: string | null;

  constructor(data: object = {}) {
    const record = data as Data;
    const values = Object.entries(record).map(([name, value]) => [name, value === 0 ? null : value]);
    readRecord(this, {
      ...Object.fromEntries(values),
      girth: readFields(record['girth']),
      folds: readFields(record['folds']),
      customs: readCustoms(record['customs']),
    });
  }
}

const orNone = (value: unknown) => (value === 0 ? null : value) as Value;

const readFields = (entries: unknown): readonly AssessmentField[] =>
  (Array.isArray(entries) ? (entries as Measure[]) : []).map(({ field, value }) => ({
    field,
    name: labelOf(field),
    value: orNone(value),
  }));

function readCustoms(entries: unknown): readonly AssessmentCustomField[] {
  if (!entries || typeof entries !== 'object') return [];
  return Object.entries(entries as Readonly<Record<string, AssessmentCustomField>>).map(([id, entry]) => ({
    id,
    ...entry,
    value: orNone(entry.value),
  }));
}

/** "folds_right_arm" is the "Right Arm". */
export const labelOf = (field: string | undefined): string =>
  (field ?? '')
    .replace(/^folds_/, '')
    .replaceAll('_', ' ')
    .toLowerCase()
    .replace(/\b[a-z]/g, (letter) => letter.toUpperCase());

/** By its key: who types fast is a value ahead of what the page has drawn, and names an entry of the record before. */
const change = <T extends { readonly value?: Value }>(
  entries: readonly T[],
  key: keyof T,
  changed: T,
  value: Value,
) => entries.map((entry) => (entry[key] === changed[key] ? { ...entry, value } : entry));

/** With another girth the total follows, and with waist or hip their ratio. */
export function withGirth(
  assessment: AssessmentModel,
  entry: AssessmentField,
  value: Value,
): AssessmentModel {
  const girth = change(assessment.girth, 'field', entry, value);
  const isInRatio = ['waist', 'hip'].includes(entry.field.toLowerCase());
  return new AssessmentModel({
    ...assessment,
    girth: withTotal(girth),
    ...(isInRatio && { whr: waistToHip(girth) }),
  });
}

const withTotal = (girth: readonly AssessmentField[]) =>
  girth.map((entry) => (entry.field === TOTAL_FIELD ? { ...entry, value: girthTotal(girth) } : entry));

export function withFold(assessment: AssessmentModel, entry: AssessmentField, value: Value): AssessmentModel {
  const folds = change(assessment.folds, 'field', entry, value);
  const { total, average } = foldSums(folds);
  return new AssessmentModel({
    ...assessment,
    folds,
    folds_skin_total: total,
    folds_skin_average: average,
  });
}

export const withCustom = (
  assessment: AssessmentModel,
  entry: AssessmentCustomField,
  value: Value,
): AssessmentModel =>
  new AssessmentModel({ ...assessment, customs: change(assessment.customs, 'id', entry, value) });

/** The client's latest assessment: all values side by side, the business's own under their ids. */
export interface PreviousAssessment extends Data {
  readonly custom_fields?: Readonly<Record<string, { readonly value?: Value }>>;
}

const COPIED = [
  'weight',
  'height',
  'height_f',
  'height_i',
  'bmi',
  'fat',
  'bp',
  'bp_denominator',
  'whr',
  'folds_skin_total',
  'folds_skin_average',
] as const;

/** Begins with what was measured last time. What wasn't, stays as it is; so do the day and the notes. */
export function withPrevious(assessment: AssessmentModel, previous: PreviousAssessment): AssessmentModel {
  const take = (value: unknown, present: Value) => measured(value as Value) || present;
  const fields = (entries: readonly AssessmentField[]) =>
    entries.map((entry) => ({ ...entry, value: take(previous[entry.field], entry.value) }));
  const girth = fields(assessment.girth);
  const folds = fields(assessment.folds);
  const sums = foldSums(folds);
  return new AssessmentModel({
    ...assessment,
    ...Object.fromEntries(COPIED.map((name) => [name, take(previous[name], assessment[name])])),
    ...(!measured(previous['folds_skin_total'] as Value) && { folds_skin_total: sums.total }),
    ...(!measured(previous['folds_skin_average'] as Value) && { folds_skin_average: sums.average }),
    girth: measured(previous[TOTAL_FIELD] as Value) ? girth : withTotal(girth),
    folds,
    customs: assessment.customs.map((entry) => ({
      ...entry,
      value: take(previous.custom_fields?.[entry.id ?? '']?.value, entry.value),
    })),
  });
}

/** What is kept of a form. The client's gender is only part of it when it was changed there. */
export const draftOf = (assessment: AssessmentModel, stored: AssessmentModel): object => {
  const { clientGender, ...draft } = assessment;
  return { ...draft, ...(clientGender !== stored.clientGender && { clientGender }) };
};

/**
 * What was entered before goes on in a form that is loaded anew. The business may have other fields by now, and the client
 * another birthday.
 */
export const withDraft = (assessment: AssessmentModel, draft: AssessmentModel): AssessmentModel =>
  new AssessmentModel({
    ...assessment,
    ...draft,
    clientAge: assessment.clientAge,
    customs: assessment.customs.map((entry) => ({
      ...entry,
      // One that was emptied stays empty.
      value: (draft.customs.find(({ id }) => id === entry.id) ?? entry).value,
    })),
  });

/** What means something only together, for a save of what others may have changed too. */
export const TOGETHER = [
  ['weight', 'height', 'height_f', 'height_i', 'bmi'],
  ['fat', 'fat_method'],
  ['bp', 'bp_denominator'],
  ['girth', 'whr'],
  ['folds', 'folds_skin_total', 'folds_skin_average'],
];

const orZero = (value: unknown) => (isNull(value) || value === false ? 0 : value);

/** As the service takes it: 0 for what wasn't measured. */
export function toSave({ girth, folds, customs, ...rest }: AssessmentModel): object {
  const measures = (entries: readonly AssessmentField[]) =>
    entries.map(({ field, value }) => ({ field, value: orZero(value) }));
  return {
    ...Object.fromEntries(Object.entries(rest).map(([name, value]) => [name, orZero(value)])),
    notes: rest.notes ?? '',
    clientAge: undefined,
    girth: measures(girth),
    folds: measures(folds),
    customs: Object.fromEntries(
      customs.map(({ id, name, measurement, value }) => [id, { name, measurement, value: orZero(value) }]),
    ),
  };
}
