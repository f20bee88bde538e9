/*
 * Turns a plan's state and a page's handlers into menu items. Each candidate pairs a condition on
 * the state with a handler, and is kept only if the condition holds and the handler exists. The
 * order of the candidates is the order in the menu.
 */
import { toDay } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import type { AssignedPlan } from '../../assigned-plan';
import { isQzPlan } from '../../workout.model';

/**
 * Shared by the entry and the isDanger comparison below, so that rewording it can't separate the
 * two.
 */
const REMOVE = 'Remove/Unassign Workout';

/** A page's actions for a client's plan. Missing ones aren't offered. */
export interface AssignedPlanHandlers {
  readonly edit?: () => unknown;
  readonly shiftDate?: () => unknown;
  readonly undo?: () => unknown;
  readonly email?: () => unknown;
  /** Archives an active plan, and restores an archived one. */
  readonly archiveOrRestore?: () => unknown;
  readonly unassign?: () => unknown;
}

/** The menu items that the state of a client's plan allows. */
export function assignedPlanActions(
  plan: AssignedPlan,
  { edit, shiftDate, download, undo, email, archiveOrRestore, unassign }: AssignedPlanHandlers & Download,
): readonly MenuAction[] {
  const isActive = isTrue(plan.is_active);
  const isDated = Boolean(toDay(plan.assigned_date));
  const isDone = Boolean(plan.isCompleted);
  // The two entries for archiveOrRestore exclude each other through isActive. An active plan with
  // a date gets neither.
  const entries: readonly [isOffered: boolean, text: string, icon: string, act?: () => unknown][] = [
    [isActive && !isDone && isQzPlan(plan), 'Edit', 'create-outline', edit],
    [isActive && isDated, 'Shift assigned date', 'swap-horizontal-outline', shiftDate],
    [true, 'Download', 'download-outline', download],
    [isDone, 'Undo completed workout', 'arrow-undo-outline', undo],
    [isActive && !isDated, 'Email', 'mail-outline', email],
    [isActive && !isDated, 'Move to Archived', 'archive-outline', archiveOrRestore],
    [!isActive, 'Restore to Active', 'checkmark-outline', archiveOrRestore],
    [true, REMOVE, 'remove-circle-outline', unassign],
  ];
  // An empty array drops the entry. Testing act here also narrows its type, so the resulting item
  // has a handler for certain.
  return entries.flatMap(([isOffered, text, icon, act]) =>
    isOffered && act ? [{ text, icon, act, isDanger: text === REMOVE }] : [],
  );
}

/**
 * Kept apart from AssignedPlanHandlers because pages don't supply it: PlanMenus adds the download
 * itself.
 */
interface Download {
  readonly download: () => unknown;
}
