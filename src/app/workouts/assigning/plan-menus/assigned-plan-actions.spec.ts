/*
 * Pins down which menu items each plan state yields, and in which order. The first test passes
 * every handler, so only the state decides; the second passes just two, so missing handlers
 * decide.
 */
import type { AssignedPlan } from '../../assigned-plan';
import { assignedPlanActions } from './assigned-plan-actions';

const act = () => undefined;
const ALL = {
  edit: () => 1,
  shiftDate: act,
  download: act,
  undo: act,
  email: act,
  archiveOrRestore: act,
  unassign: () => 2,
};
/**
 * The flag is a string here and a boolean in FREE, so both forms must be understood.
 */
const DATED = { is_active: '1', assigned_date: '2026-03-05' };
const FREE = { is_active: true, assigned_date: null };
const QZ = { is_qz_workout: 1 };

// In the last row is_active is absent, which counts as archived and so offers Restore. The third
// row shows that completion removes Edit from an otherwise editable plan.
it.each<[string, Partial<AssignedPlan>, string]>([
  ['with a date', { ...DATED, ...QZ }, 'Edit, Shift, Download, Remove'],
  ['of the older kind with a date', { ...DATED, is_qz_workout: '0' }, 'Shift, Download, Remove'],
  ['completed on its day', { ...DATED, ...QZ, isCompleted: true }, 'Shift, Download, Undo, Remove'],
  ['without a date', { ...FREE, ...QZ }, 'Edit, Download, Email, Move, Remove'],
  ['of the older kind without a date', FREE, 'Download, Email, Move, Remove'],
  ['completed without a date', { ...FREE, isCompleted: true }, 'Download, Undo, Email, Move, Remove'],
  ['in the archive', { ...DATED, ...QZ, is_active: '0' }, 'Download, Restore, Remove'],
  ['completed and archived', { isCompleted: true }, 'Download, Undo, Restore, Remove'],
])('offers the right actions for a plan %s', (_, state, expected) => {
  const actions = assignedPlanActions({ id: '1', name: 'A', ...state }, ALL);
  // Splitting at a space or slash keeps the first word, so 'Remove/Unassign Workout' becomes
  // 'Remove' and 'Shift assigned date' becomes 'Shift'.
  expect(actions.map(({ text }) => text.split(/[ /]/)[0]).join(', ')).toBe(expected);
  expect(actions.filter(({ isDanger }) => isDanger).map(({ text }) => text)).toEqual([
    'Remove/Unassign Workout',
  ]);
});

it("leaves out actions that the page doesn't support", () => {
  // This plan's state would also allow Edit, Email and Move, but they have no handler here.
  const actions = assignedPlanActions(
    { id: '1', name: 'A', ...FREE, ...QZ },
    { download: act, unassign: act },
  );
  expect(actions.map(({ text }) => text)).toEqual(['Download', 'Remove/Unassign Workout']);
});
