/*
 * Checks the body fat equations with worked values, and the cases in which there is no result:
 * missing folds, an impossible percentage or an unknown gender.
 */
import { type BodyFatData, BodyFatMethod, bodyFat, isGenderMissing, missingFolds } from './body-fat';

const { DURNIN_WOMERSLEY, JACKSON_POLLOCK } = BodyFatMethod;

const fold = (name: string, value: number | string | null) => ({ field: `folds_${name}`, value });
/**
 * The seven folds add up to 100. One value is a string, as form values can be texts too.
 */
const SEVEN = [
  fold('chest', 10),
  fold('midaxillary', '12.5'),
  fold('tricep', 12.5),
  fold('subscapular', 15),
  fold('abdominal', 20),
  fold('suprailiac', 15),
  fold('thigh', 15),
];
/**
 * Splits the sum evenly, as the equations only use the total of the folds.
 */
const four = (sum: number) =>
  ['tricep', 'bicep', 'subscapular', 'suprailiac'].map((name) => fold(name, sum / 4));

describe('bodyFat', () => {
  it('follows the published equations', () => {
    // For the first case the density is 1.112 - 0.043499 + 0.0055 - 0.0086478 = 1.0653532, and 495
    // / 1.0653532 - 450 = 14.63. A missing age counts as 0, and Jackson-Pollock uses the female
    // equation unless the gender is 'Male'. Ages 19 and 20 are on either side of a limit in the
    // Durnin-Womersley table.
    const cases: [
      method: string,
      gender: string,
      age: number | null,
      folds: BodyFatData['folds'],
      fat: number,
    ][] = [
      [JACKSON_POLLOCK, 'Male', 30, SEVEN, 14.63],
      [JACKSON_POLLOCK, 'Female', 30, SEVEN, 20.63],
      [JACKSON_POLLOCK, 'Female', null, SEVEN, 18.91],
      [JACKSON_POLLOCK, 'Not known', null, SEVEN, 18.91],
      [DURNIN_WOMERSLEY, 'Female', 35, four(40), 25.48],
      [DURNIN_WOMERSLEY, 'Male', 35, four(40), 19.17],
      [DURNIN_WOMERSLEY, 'Male', 19, four(60), 21.44],
      [DURNIN_WOMERSLEY, 'Male', 20, four(60), 21.11],
      [DURNIN_WOMERSLEY, 'Male', null, four(60), 26.44],
    ];
    for (const [fat_method, clientGender, clientAge, folds, fat] of cases) {
      const data = { fat_method, clientGender, clientAge, folds };
      expect(bodyFat(data), JSON.stringify(data)).toBe(fat);
    }
  });

  it('is null if a fold is missing, and missing folds are in the order of the form', () => {
    const folds = SEVEN.map((entry) =>
      ['folds_thigh', 'folds_chest'].includes(entry.field) ? { ...entry, value: null } : entry,
    );
    expect([bodyFat({ folds }), missingFolds({ folds })]).toEqual([null, ['folds_chest', 'folds_thigh']]);
    // Without any entries in the form, all four folds of the method are reported as missing.
    const unknown = { fat_method: DURNIN_WOMERSLEY, folds: [], clientGender: 'Male' };
    expect([bodyFat(unknown), missingFolds(unknown).length]).toEqual([null, 4]);
  });

  it('is null for impossible folds', () => {
    // Folds of 1 aren't missing, but their sum of 7 gives about -1.55%, which is below the
    // accepted range of 0 to 100.
    const folds = SEVEN.map((entry) => ({ ...entry, value: 1 }));
    const person = { clientGender: 'Male', clientAge: 18 };
    expect([bodyFat({ ...person, folds }), missingFolds({ folds })]).toEqual([null, []]);
    expect(bodyFat({ ...person, folds: four(4), fat_method: DURNIN_WOMERSLEY })).toBeNull();
  });

  it('needs the gender for Durnin and Womersley', () => {
    // All four folds are present, so the null can only come from the gender.
    const data = { fat_method: DURNIN_WOMERSLEY, folds: four(40), clientGender: 'Not known' };
    expect([bodyFat(data), isGenderMissing(data), isGenderMissing({ folds: SEVEN })]).toEqual([
      null,
      true,
      false,
    ]);
  });
});
