/*
 * Checks the date rules of a suspension against a fixed day, so the results don't depend on the
 * clock.
 */
import { findSuspensionErrors } from './suspension';

const START = 'Start date must be in the future';
const NO_END = 'Please enter suspension end date';
const EARLY_END = 'End date must be greater than start date';

// The rows cover the limits: a start today fails, tomorrow passes, and an end on the start day is
// allowed. An unlimited suspension accepts even an end before its start.
it.each<[start: string | null, end: string | null, isUnlimited: boolean, errors: readonly string[]]>([
  [null, null, false, [START, NO_END]],
  ['2026-12-23', '2026-12-23', false, [START]],
  ['2026-12-24', '2026-12-24', false, []],
  ['2026-12-24', '2026-12-23', false, [EARLY_END]],
  ['2026-12-24', null, true, []],
  ['2026-12-24', '2026-12-01', true, []],
])(
  'a suspension from %s to %s (unlimited: %s) has the errors %j on 23 December',
  (start, end, isUnlimited, errors) => {
    const days = { suspension_start_date: start, suspension_end_date: end };
    const found = findSuspensionErrors({ ...days, is_unlimited_suspension: isUnlimited }, '2026-12-23');
    // A passed check leaves `false` in the result, which the filter drops. The start error comes
    // first, as in the returned object.
    expect(Object.values(found).filter(Boolean)).toEqual(errors);
  },
);
