/*
 * Checks which calculated values survive an edit. Each case starts from the same assessment, gives
 * it its own BMI and body fat, applies one change and compares the two values afterwards. Null
 * stands for a cleared value.
 */
import { AssessmentModel } from './assessment.model';
import { bodyFat } from './body-fat';
import { withoutOutdated } from './outdated';

const FOLDS = ['tricep', 'bicep', 'subscapular', 'suprailiac'].map((name) => ({
  field: `folds_${name}`,
  value: 12,
}));
/**
 * The BMI matches the size: 80 / 1.8² is 24.69, rounded to 24.7. It therefore counts as calculated
 * unless a case overrides it.
 */
const BEFORE = new AssessmentModel({
  weight: 80,
  height: 180,
  bmi: 24.7,
  folds: FOLDS,
  fat_method: 'durnin_womersley',
  clientAge: 30,
  clientGender: 'Male',
});
const fat = bodyFat(BEFORE);
const OTHER_METHOD = { fat_method: 'jackson_pollock' };
/**
 * `with` copies the array, so the folds in `BEFORE` keep their value of 12.
 */
const thicker = FOLDS.with(0, { ...FOLDS[0], value: 20 });

it.each<[string, object, object, readonly unknown[]]>([
  ['calculated, and the weight changes', { fat }, { weight: 82 }, [null, fat]],
  ['calculated, and a fold changes', { fat }, { folds: thicker }, [24.7, null]],
  ['calculated, and the gender is corrected', { fat }, { clientGender: 'Female' }, [24.7, null]],
  ['calculated, and another method is chosen', { fat }, OTHER_METHOD, [24.7, fat]],
  [
    'calculated by another method, and a fold changes',
    { fat, ...OTHER_METHOD },
    { folds: thicker },
    [24.7, null],
  ],
  ['calculated, and only a note is added', { fat }, { notes: 'Well' }, [24.7, fat]],
  ['typed', { bmi: 25, fat: 18 }, { weight: 82, folds: thicker }, [25, 18]],
  ['copied from the last assessment', { bmi: 26, fat: 21 }, { weight: 82, folds: thicker }, [null, null]],
])('clears values calculated from outdated measurements: %s', (_, own, change, expected) => {
  const before = new AssessmentModel({ ...BEFORE, ...own });
  // The last assessment's values are the same in each case. Its body fat is a text on purpose:
  // "21" must still match 21.
  const after = withoutOutdated(before, new AssessmentModel({ ...before, ...change }), {
    bmi: 26,
    fat: '21',
  });
  expect([after.bmi, after.fat]).toEqual(expected);
});
