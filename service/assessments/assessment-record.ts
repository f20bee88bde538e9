/*
 * Defines the records for assessments and custom fields, and how their fields are read from a
 * request. Most numbers go through readers that round them and refuse those above a limit, while
 * girths and folds arrive as lists and are stored as objects keyed by name. The date, the units
 * and the custom values only have defaults here, so the code that saves an assessment has to
 * supply them.
 */
import { BodyFatMethod } from '../../src/app/assessments/body-fat.ts';
import { roundMoney } from '../../src/app/core/records/money.ts';
import { kind } from '../core/kind.ts';
import type { RecordOf } from '../core/kind.ts';
import { requiredClientId, requiredName } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, numberOf, text } from '../core/values.ts';

export const GIRTHS = [
  'neck',
  'chest',
  'waist',
  'hip',
  'right_arm',
  'left_arm',
  'right_thigh',
  'left_thigh',
  'right_calf',
  'left_calf',
] as const;

export const FOLDS = [
  'folds_chest',
  'folds_midaxillary',
  'folds_tricep',
  'folds_bicep',
  'folds_subscapular',
  'folds_abdominal',
  'folds_suprailiac',
  'folds_thigh',
] as const;

/** The units for custom fields. */
export const UNITS = {
  cm: 'Centimetres',
  in: 'Inches',
  m: 'Metres',
  kg: 'Kilograms',
  lb: 'Pounds',
  s: 'Seconds',
  min: 'Minutes',
  bpm: 'Beats per minute',
  reps: 'Repetitions',
  '%': 'Per cent',
  '°': 'Degrees',
  pts: 'Points',
  '': 'No unit',
};

/**
 * Makes a reader with an upper limit. Rounding comes first, so the limit applies to the number
 * that would be stored: with a limit of 100, 100 passes and 101 is refused.
 */
const bounded = (most: number) => (value: unknown) => {
  const number = roundMoney(numberOf(value));
  if (number > most) throw refuse(`Please enter a measurement of ${most.toLocaleString('en')} or less.`);
  return number;
};

/** 0 means not measured. */
export const measure = bounded(10_000);
const percent = bounded(100);

/**
 * Partial, so code that reads a measure has to handle a missing name.
 */
type Measures<F extends string> = Readonly<Partial<Record<F, number>>>;

/** Reads the fields in `names` from a list of `field` and `value`, and ignores others. */
const measuresOf =
  <F extends string>(names: readonly F[]) =>
  (value: unknown): Measures<F> => {
    const sent = (Array.isArray(value) ? value : []).map(fieldsOf);
    // Goes through `names`, not the sent list, so a list with only the waist also writes the other
    // girths. If a name was sent twice, the first entry counts.
    return Object.fromEntries(
      names.map((name) => [name, measure(sent.find(({ field }) => field === name)?.['value'])]),
    ) as Measures<F>;
  };

/**
 * Any value but the one method named here becomes the other, without a refusal.
 */
const methodOf = (value: unknown) =>
  value === BodyFatMethod.DURNIN_WOMERSLEY ? value : BodyFatMethod.JACKSON_POLLOCK;

export const assessments = kind(
  'assessment',
  {
    client_id: requiredClientId,
    weight: measure,
    height: measure,
    height_f: measure,
    height_i: measure,
    bmi: percent,
    fat: percent,
    fat_method: methodOf,
    bp: measure,
    bp_denominator: measure,
    // Too high a ratio is lowered to the limit instead of refused: 150 is stored as 100.
    whr: (value) => Math.min(numberOf(value), 100),
    // The number 0 stands for no note, and would otherwise be read as text.
    notes: (value) => (value === 0 ? '' : text(value)),
    girth: measuresOf(GIRTHS),
    folds: measuresOf(FOLDS),
    folds_skin_total: measure,
    folds_skin_average: measure,
  },
  (): {
    readonly date: string;
    /** Whether the weight and lengths are in imperial units. */
    readonly is_imperial: 0 | 1;
    /**
     * Keyed by the id of the custom field.
     */
    readonly customs: Readonly<Record<string, number>>;
  } => ({ date: '', is_imperial: 0, customs: {} }),
);
export type Assessment = RecordOf<typeof assessments>;

function unitOf(value: unknown): string {
  const unit = text(value);
  // `hasOwn` also refuses names that every object inherits, such as `constructor`, which `in`
  // would accept.
  if (!Object.hasOwn(UNITS, unit)) throw refuse('Please choose a field type.');
  return unit;
}

/** The custom fields of the business, which are in all its assessments. */
export const customFields = kind('assessment_field', { name: requiredName, measurement: unitOf });
