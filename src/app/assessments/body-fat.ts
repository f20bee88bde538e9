import { roundMoney } from '../core/records/money.ts';
import { type Measure, type Value, measured } from './measures.ts';

export const BodyFatMethod = {
  JACKSON_POLLOCK: 'jackson_pollock',
  DURNIN_WOMERSLEY: 'durnin_womersley',
} as const;

const JACKSON_POLLOCK_FOLDS = [
  'folds_abdominal',
  'folds_tricep',
  'folds_chest',
  'folds_midaxillary',
  'folds_subscapular',
  'folds_suprailiac',
  'folds_thigh',
];
const DURNIN_WOMERSLEY_FOLDS = ['folds_tricep', 'folds_bicep', 'folds_subscapular', 'folds_suprailiac'];

/** The values needed to calculate body fat. */
export interface BodyFatData {
  readonly fat_method?: string | null;
  readonly folds: readonly Measure[];
  readonly clientAge?: Value;
  readonly clientGender?: string | null;
}

const isDurnin = ({ fat_method }: BodyFatData) => fat_method === BodyFatMethod.DURNIN_WOMERSLEY;
const foldsFor = (data: BodyFatData) => (isDurnin(data) ? DURNIN_WOMERSLEY_FOLDS : JACKSON_POLLOCK_FOLDS);

/** Returns the missing skin folds for the chosen method, in the order of the form. Those not in the form come last. */
export function missingFolds(data: BodyFatData): readonly string[] {
  const needed = foldsFor(data);
  const present = data.folds.map(({ field }) => field);
  return [
    ...data.folds.filter(({ value }) => measured(value) <= 0).map(({ field }) => field),
    ...needed.filter((field) => !present.includes(field)),
  ].filter((field) => needed.includes(field));
}

/** Durnin and Womersley have no equation for people of unknown gender. */
export const isGenderMissing = (data: BodyFatData): boolean =>
  isDurnin(data) && !['Male', 'Female'].includes(data.clientGender ?? '');

/** The body fat percentage by the chosen method, or null if a value is missing or the result is impossible. */
export function bodyFat(data: BodyFatData): number | null {
  if (missingFolds(data).length || isGenderMissing(data)) return null;
  const needed = foldsFor(data);
  const folds = data.folds
    .filter(({ field }) => needed.includes(field))
    .reduce((sum, { value }) => sum + measured(value), 0);
  const person = { isMale: data.clientGender === 'Male', age: measured(data.clientAge) };
  const density = isDurnin(data) ? durninDensity(folds, person) : jacksonDensity(folds, person);
  const fat = roundMoney(495 / density - 450);
  return fat >= 0 && fat <= 100 ? fat : null;
}

interface Person {
  readonly isMale: boolean;
  readonly age: number;
}

/** The generalised equations of Jackson and Pollock for seven folds. */
const jacksonDensity = (folds: number, { isMale, age }: Person) =>
  isMale
    ? 1.112 - 0.00043499 * folds + 0.00000055 * folds ** 2 - 0.00028826 * age
    : 1.097 - 0.00046971 * folds + 0.00000056 * folds ** 2 - 0.00012828 * age;

type Line = readonly [constant: number, slope: number];

/** The equations of Durnin and Womersley for men and women, by age. */
const BY_AGE: readonly (readonly [below: number, male: Line, female: Line])[] = [
  [17, [1.1533, 0.0643], [1.1369, 0.0598]],
  [20, [1.162, 0.063], [1.1549, 0.0678]],
  [30, [1.1631, 0.0632], [1.1599, 0.0717]],
  [40, [1.1422, 0.0544], [1.1423, 0.0632]],
  [50, [1.162, 0.07], [1.1333, 0.0612]],
];
const FROM_FIFTY = [50, [1.1715, 0.0779], [1.1339, 0.0645]] as const;

function durninDensity(folds: number, { isMale, age }: Person): number {
  const [, male, female] = BY_AGE.find(([below]) => age < below) ?? FROM_FIFTY;
  const [constant, slope] = isMale ? male : female;
  return constant - slope * Math.log10(folds);
}
