/*
 * Checks which height fields sizeOf reads for imperial and metric assessments.
 */
import { AssessmentModel } from './assessment.model';
import { sizeOf } from './bmi.service';

it('converts feet and inches to inches, even if one is missing', () => {
  const heightOf = (values: object) => sizeOf(new AssessmentModel(values)).height;
  // 5 * 12 + 0 = 60, as null inches count as zero.
  expect(heightOf({ mea_imperial: 1, height_f: 5, height_i: null })).toBe(60);
  expect(heightOf({ mea_imperial: 1, height_f: 0, height_i: 11, height: 172 })).toBe(11);
  expect(heightOf({ mea_imperial: 0, height_f: 5, height: '172' })).toBe(172);
});
