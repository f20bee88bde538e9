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

/** A custom field of the business, with its value in this assessment. */
export interface AssessmentCustomField {
  readonly id?: string;
  readonly name?: string;
  /** The unit's id, which is also shown after the value. */
  readonly measurement?: string;
  readonly value?: Value;
}

/** The data of an assessment from the service or a form. */
type Data = Readonly<Record<string, unknown>>;

/** An assessment of a client. Values that weren't measured are null, never 0. */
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
  /** In full years. Age and gender come from the client's record. */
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

/** "folds_right_arm" becomes "Right Arm". */
export const labelOf = (field: string | undefined): string =>
  (field ?? '')
    .replace(/^folds_/, '')
    .replaceAll('_', ' ')
    .toLowerCase()
    .replace(/\b[a-z]/g, (letter) => letter.toUpperCase());

/** Finds the entry by its key, as `changed` may be outdated if the user types faster than the page updates. */
const change = <T extends { readonly value?: Value }>(
  entries: readonly T[],
  key: keyof T,
  changed: T,
  value: Value,
) => entries.map((entry) => (entry[key] === changed[key] ? { ...entry, value } : entry));

/** Changes a girth, and updates the total and the waist-to-hip ratio. */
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

/** The client's latest assessment as a flat record, with the custom fields by id. */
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

/** Copies the values measured last time. All other values, the date and the notes stay as they are. */
export function withPrevious(assessment: AssessmentModel, previous: PreviousAssessment): AssessmentModel {
  const take = (value: unknown, present: Value) => measured(value as Value) || present;
  const fields = (entries: readonly AssessmentField[]) =>
    entries.map((entry) => ({ ...entry, value: take(previous[entry.field], entry.value) }));
  const girth = fields(assessment.girth);
  const folds = fields(assessment.folds);
  /** The last total is wrong if some values were only measured this time. */
  const isTotalOf = (name: string, entries: readonly AssessmentField[]) =>
    measured(previous[name] as Value) > 0 &&
    entries.every(({ field, value }) => measured(previous[field] as Value) === measured(value));
  const isSameGirth = isTotalOf(TOTAL_FIELD, girth);
  const ratio = waistToHip(girth);
  const { total, average } = foldSums(folds);
  return new AssessmentModel({
    ...assessment,
    ...Object.fromEntries(COPIED.map((name) => [name, take(previous[name], assessment[name])])),
    ...(!isTotalOf('folds_skin_total', folds) && { folds_skin_total: total, folds_skin_average: average }),
    ...(!isSameGirth && ratio > 0 && { whr: ratio }),
    girth: isSameGirth ? girth : withTotal(girth),
    folds,
    customs: assessment.customs.map((entry) => ({
      ...entry,
      value: take(previous.custom_fields?.[entry.id ?? '']?.value, entry.value),
    })),
  });
}

/** Returns the form's content for a draft, with the client's gender only if it was changed. */
export const draftOf = (assessment: AssessmentModel, stored: AssessmentModel): object => {
  const { clientGender, ...draft } = assessment;
  return { ...draft, ...(clientGender !== stored.clientGender && { clientGender }) };
};

/**
 * Restores a draft in a newly loaded form. The custom fields and the client's age are the latest ones, as both may have
 * changed since.
 */
export const withDraft = (assessment: AssessmentModel, draft: AssessmentModel): AssessmentModel =>
  new AssessmentModel({
    ...assessment,
    ...draft,
    clientAge: assessment.clientAge,
    customs: assessment.customs.map((entry) => ({
      ...entry,
      // A field cleared in the draft stays empty.
      value: (draft.customs.find(({ id }) => id === entry.id) ?? entry).value,
    })),
  });

/** Fields that belong together, and are never merged with somebody else's changes to one of them. */
export const TOGETHER = [
  ['weight', 'height', 'height_f', 'height_i', 'bmi'],
  ['fat', 'fat_method'],
  ['bp', 'bp_denominator'],
  ['girth', 'whr'],
  ['folds', 'folds_skin_total', 'folds_skin_average'],
];

const orZero = (value: unknown) => (isNull(value) || value === false ? 0 : value);

/** The request to save an assessment, with 0 for values that weren't measured. */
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
