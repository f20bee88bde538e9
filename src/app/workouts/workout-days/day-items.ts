import { toDay } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { compare } from '@core/records/objects';
import type { PreviewedPlan } from '../preview/plan-preview';

/** Under these tabs clients and their trainers find what is to be done. The Past is called "archived". */
export type DayTab = 'active' | 'archived' | 'unscheduled';

export interface RestDay {
  readonly id: string;
  readonly assigned_day?: string | null;
}

/** A plan as the service lists it among those of a client. */
export interface ClientPlan extends PreviewedPlan {
  readonly assign_id: string;
  readonly is_recurring?: boolean | number | string | null;
  /** It comes from a program. */
  readonly program_client_assign_id?: string | null;
}

interface Dated {
  /** Tells the row from the others. */
  readonly key: string;
  /** "yyyy-MM-dd", or "" for no day in particular. */
  readonly day: string;
  readonly tab: DayTab;
}

export type PlanDayItem = ClientPlan &
  Dated & { readonly isMissed: boolean; readonly is_rest_day?: undefined };
export type RestDayItem = RestDay & Dated & { readonly is_rest_day: true };

/** What a client has on a day, or for no day in particular: a plan, or a rest. */
export type AssignedWorkoutDayItem = PlanDayItem | RestDayItem;

/** All that a client has, the earliest day first. On one day the plans come before the rest, in the service's order. */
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
  return [...workouts, ...rests].sort(
    (one, other) => Number(!one.day) - Number(!other.day) || compare(one.day, other.day),
  );
}

/** What a tab shows. Of the plans without a day only those to be done, or only the archived ones, when `isActive` says so. */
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
