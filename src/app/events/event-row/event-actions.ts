/*
 * Defines the menu of an event's row as data: each entry pairs a text, icon and action with a
 * condition on the same facts. Filtering the array by these conditions gives the menu. The
 * conditions don't know of each other, so View and Edit, or Cancel and Uncancel, exclude each
 * other only because they test opposite values of one flag.
 */
import type { EventModel } from '../event.model';

/**
 * View and Edit share "edit", so an action alone doesn't tell which entry was chosen.
 */
export type EventAction =
  'edit' | 'checkin' | 'reconcile' | 'unreconcile' | 'wait' | 'client' | 'cancel' | 'uncancel' | 'delete';

/** What the menu of an event's row depends on. */
export interface EventFacts {
  readonly event: Pick<
    EventModel,
    'disabled_edition' | 'reconcile_only_allowed' | 'cancelled' | 'is_class' | 'hasUnlimitedSpaces'
  >;
  readonly isCalendar: boolean;
  readonly mayEditAll: boolean;
  readonly mayReconcile: boolean;
  /** The event is reconciled, and the user can undo that. */
  readonly mayUnreconcile: boolean;
}

interface EventActionRule {
  readonly text: string;
  readonly icon: string;
  readonly action: EventAction;
  readonly isDanger?: true;
  readonly isShown: (facts: EventFacts) => boolean;
}

/**
 * In menu order. Reconciling can only be undone in the calendar. Outside the calendar, some events can be
 * reconciled but not edited.
 */
export const EVENT_ACTIONS: readonly EventActionRule[] = [
  {
    text: 'View',
    icon: 'eye-outline',
    action: 'edit',
    isShown: ({ event }) => event.disabled_edition,
  },
  {
    text: 'Check-in',
    icon: 'thumbs-up-outline',
    action: 'checkin',
    isShown: ({ event }) => !event.cancelled,
  },
  {
    text: 'Reconcile',
    icon: 'checkmark-circle-outline',
    action: 'reconcile',
    // A locked event can be reconciled in the calendar if mayReconcile is true. In a list the lock
    // blocks that, unless reconcile_only_allowed is set, which shows the entry even when
    // mayReconcile is false.
    isShown: ({ event, isCalendar, mayReconcile }) =>
      isCalendar ? mayReconcile : (!event.disabled_edition && mayReconcile) || event.reconcile_only_allowed,
  },
  {
    text: 'Unreconcile',
    icon: 'checkmark-circle-outline',
    action: 'unreconcile',
    isShown: ({ isCalendar, mayUnreconcile }) => isCalendar && mayUnreconcile,
  },
  {
    text: 'Waiting list',
    icon: 'watch-outline',
    action: 'wait',
    isShown: ({ event }) => !event.disabled_edition && event.is_class && !event.hasUnlimitedSpaces,
  },
  {
    text: 'Clients',
    icon: 'people-outline',
    action: 'client',
    // In the calendar this entry gives way to Unreconcile: with mayUnreconcile true it is hidden
    // there, but stays in a list.
    isShown: ({ isCalendar, mayEditAll, mayUnreconcile }) => mayEditAll && !(isCalendar && mayUnreconcile),
  },
  {
    text: 'Edit',
    icon: 'create-outline',
    action: 'edit',
    isShown: ({ event, isCalendar }) =>
      !event.disabled_edition && (isCalendar || !event.reconcile_only_allowed),
  },
  {
    text: 'Cancel',
    icon: 'ban-outline',
    action: 'cancel',
    isShown: ({ event }) => !event.disabled_edition && !event.cancelled,
  },
  {
    text: 'Uncancel',
    icon: 'backspace-outline',
    action: 'uncancel',
    isShown: ({ event }) => !event.disabled_edition && event.cancelled,
  },
  {
    text: 'Remove',
    icon: 'trash-outline',
    action: 'delete',
    isDanger: true,
    isShown: ({ event }) => !event.disabled_edition,
  },
];
