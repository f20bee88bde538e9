import { toDay } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { compare } from '@core/records/objects';
import type { PreviewedPlan } from '../preview/plan-preview';

/** The tabs for a client's workouts. The key of the Past tab is "archived". */
export type DayTab = 'active' | 'archived' | 'unscheduled';

export interface RestDay {
  readonly id: string;
  readonly assigned_day?: string | null;
}

/** A client's plan as listed by the service. */
export interface ClientPlan extends PreviewedPlan {
  readonly assign_id: string;
  readonly is_recurring?: boolean | number | string | null;
  /** Set if it is part of a program. */
  readonly program_client_assign_id?: string | null;
}

interface Dated {
  /** Unique in the list. */
  readonly key: string;
  /** "yyyy-MM-dd", or "" if undated. */
  readonly day: string;
  readonly tab: DayTab;
}

export type PlanDayItem = ClientPlan &
  Dated & { readonly isMissed: boolean; readonly is_rest_day?: undefined };
export type RestDayItem = RestDay & Dated & { readonly is_rest_day: true };

/** A client's workout or rest day. */
export type AssignedWorkoutDayItem = PlanDayItem | RestDayItem;

/**
 * Combines a client's workouts and rest days, earliest first. On the same day, workouts come before rest days
 * and stay in the service's order.
 */
export function dayItems(
  plans: readonly ClientPlan[],
  restDays: readonly RestDay[],
  today: string,
): readonly AssignedWorkoutDayItem[] {
  const workouts = plans.map((plan): PlanDayItem => {
    const day = toDay(plan.assigned_date);
    const tab = day >= today ? 'active' : day ? 'archived' : 'unscheduled';
    const isCompleted = isTrue(plan.is_completed_workout) || Boolean(plan.completed_record_date);
    const isMissed = isTrue(plan.is_missed_workout);
    return { ...plan, key: `plan ${plan.assign_id}`, day, tab, isCompleted, isMissed };
  });
  const rests = restDays.map((rest): RestDayItem => {
    const day = toDay(rest.assigned_day);
    return {
      ...rest,
      key: `rest ${rest.id}`,
      day,
      tab: day >= today ? 'active' : 'archived',
      is_rest_day: true,
    };
  });
  return [...workouts, ...rests].sort((a, b) => Number(!a.day) - Number(!b.day) || compare(a.day, b.day));
}

/** The items of a tab. `isActive` limits the undated workouts to active or archived ones. */
export const itemsOf = (
  items: readonly AssignedWorkoutDayItem[],
  tab: DayTab,
  isActive?: boolean,
): readonly AssignedWorkoutDayItem[] =>
  items.filter(
    (item) =>
      item.tab === tab &&
      (tab !== 'unscheduled' ||
        isActive === undefined ||
        item.is_rest_day ||
        isTrue(item.is_active) === isActive),
  );
