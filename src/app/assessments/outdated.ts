import { isEqual } from '@core/records/objects';
import { AssessmentModel, type PreviousAssessment } from './assessment.model';
import { sizeOf } from './bmi.service';
import { BodyFatMethod, bodyFat } from './body-fat';
import { type Value, bodyMassIndex, measured } from './measures';

const bmiOf = (assessment: AssessmentModel): number => {
  const { weight, height } = sizeOf(assessment);
  return weight && height ? bodyMassIndex(weight, height, Boolean(assessment.mea_imperial)) : 0;
};

/** Without the method, as choosing another one doesn't change the measurements. */
const fatDataOf = ({ folds, clientAge, clientGender }: AssessmentModel) => ({
  clientAge,
  clientGender,
  folds: folds.map(({ value }) => measured(value)),
});

/** The body fat by each method, as the user may have chosen another one since calculating it. */
const fatsOf = (assessment: AssessmentModel) =>
  Object.values(BodyFatMethod).map((fat_method) => bodyFat({ ...assessment, fat_method }));

/** Clears the BMI or body fat if the measurements behind it have changed, but keeps a value that the user typed. */
export function withoutOutdated(
  before: AssessmentModel,
  after: AssessmentModel,
  previous: PreviousAssessment | null,
): AssessmentModel {
  const isFrom = (name: 'bmi' | 'fat', calculated: readonly Value[]) =>
    measured(after[name]) > 0 &&
    [...calculated, previous?.[name] as Value].some((value) => measured(value) === measured(after[name]));
  const isBmiOld = !isEqual(sizeOf(before), sizeOf(after)) && isFrom('bmi', [bmiOf(before)]);
  const isFatOld = !isEqual(fatDataOf(before), fatDataOf(after)) && isFrom('fat', fatsOf(before));
  if (!isBmiOld && !isFatOld) return after;
  return new AssessmentModel({ ...after, ...(isBmiOld && { bmi: null }), ...(isFatOld && { fat: null }) });
}
