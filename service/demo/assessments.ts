/*
 * Gives five clients, matched by first name, up to a year of assessments for the demo.
 * `addAssessments` first registers the extra fields, then walks through each client's dates from
 * the oldest to the newest. Every record starts from an interpolated weight, from which girths,
 * folds, body mass index and body fat follow, so the numbers of one date agree with each other.
 */
import { subDays } from 'date-fns';
import { bodyFat, BodyFatMethod } from '../../src/app/assessments/body-fat.ts';
import { bodyMassIndex, foldSums, waistToHip } from '../../src/app/assessments/measures.ts';
import { roundMoney } from '../../src/app/core/records/money.ts';
import { assessments, FOLDS, GIRTHS, customFields } from '../assessments/assessment-record.ts';
import type { Assessment } from '../assessments/assessment-record.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { activeClients } from './people.ts';

const OWN_FIELDS = [
  ['Grip strength, right', 'kg', 31],
  ['Plank', 's', 95],
  ['Resting heart rate', 'bpm', 58],
  ['Sit and reach', 'cm', 12.5],
] as const;

/** The measured clients: number of assessments, days between them, weight today and a year ago, and height today. */
const MEASURED: readonly (readonly [
  first: string,
  times: number,
  every: number,
  weight: number,
  before: number,
  height: number,
])[] = [
  ['Hannah', 26, 14, 70.4, 74.8, 172],
  ['Aaliyah', 13, 28, 63.2, 65.1, 166],
  ['Kenji', 12, 30, 81.5, 77.9, 178],
  ['Emma', 7, 30, 58.9, 60.2, 169],
  ['Noor', 1, 30, 66.3, 66.3, 163],
];

/**
 * Shares of the height, matched to `GIRTHS` by position, so both lists need the same order; a
 * field without a share gets 0. Hannah's second girth today is 0.55 * 172 = 94.6, stored as 94.5.
 */
const GIRTH_SHARES = [0.2, 0.55, 0.46, 0.59, 0.18, 0.177, 0.35, 0.347, 0.22, 0.218];
const FOLD_SHARES = [9, 11, 18, 8, 14, 21, 16, 24];

const halves = (number: number) => Math.round(number * 2) / 2;

/** Adds a year of assessments, the last one two days ago, including fields that this business has added. */
export function addAssessments(context: Context): void {
  const own = OWN_FIELDS.map(
    ([name, measurement, value]) => [customFields(context).add({ name, measurement }).id, value] as const,
  );
  for (const [first, times, every, weightNow, weightBefore, height] of MEASURED) {
    const client = activeClients(context).find((other) => other.first === first);
    if (!client) continue;
    for (let ago = times - 1; ago >= 0; ago--) {
      // How far back towards last year's weight this record lies. Hannah's oldest one is 25 * 14 =
      // 350 days before her latest, which gives 0.96.
      const share = (ago * every) / 365;
      // Progress is never a straight line.
      const wobble = Math.sin(ago * 2.1) * 0.3 * Math.min(ago, 1);
      // At `ago` 0 both the share and the wobble are 0, so the latest record has exactly the
      // weight in `MEASURED`.
      const weight = Math.round((weightNow + (weightBefore - weightNow) * share + wobble) * 10) / 10;
      const girth = GIRTHS.map((field, at) => ({
        field,
        value: halves(height * (GIRTH_SHARES[at] ?? 0) * (weight / weightNow) ** 0.5),
      }));
      // Folds follow the square of the weight ratio, and girths its square root: at 10% more
      // weight, folds grow by 21% but girths by only 5%.
      const folds = FOLDS.map((field, at) => ({
        field,
        value: halves((FOLD_SHARES[at] ?? 0) * (weight / weightNow) ** 2),
      }));
      const age = context.now.getFullYear() - Number(client.birthday_year);
      const sums = foldSums(folds);
      const values = {
        client_id: client.id,
        weight,
        height,
        bmi: bodyMassIndex(weight, height, false),
        fat: bodyFat({ folds, clientAge: age, clientGender: client.gender }) ?? 0,
        fat_method: BodyFatMethod.JACKSON_POLLOCK,
        bp: 118 + (ago % 4),
        bp_denominator: 76 + (ago % 3),
        whr: roundMoney(waistToHip(girth)),
        notes:
          ago || first !== 'Hannah'
            ? ''
            : 'Left knee pain-free. Measured before training, on an empty stomach.',
        girth,
        folds,
        folds_skin_total: sums.total,
        folds_skin_average: sums.average,
      };
      // `date` and `customs` come after the spread, so they replace whatever `read` returned for
      // them. The keys of `customs` are the field ids in `own`.
      assessments(context).add({
        ...assessments.read(values, context, true),
        date: dayOf(subDays(context.now, ago * every + 2)),
        customs: Object.fromEntries(own.map(([id, value]) => [id, value + (ago % 3)])),
      } as Assessment);
    }
  }
}
