export { timeIn } from '../core/dates.ts';
export { addSeconds } from '../../src/app/core/records/clock.ts';
export { addDays, addMonths, daysBetween, weekdayOf } from '../../src/app/core/records/plain-days.ts';
