/**
 * Holds codes and request names, with one class per subject, so that each can have its own `CODE`.
 */
export class NotifyClientsConstants {
  static readonly CODE = 'notify_clients';
}

export class EventLocationConstants {
  static readonly CODE = 'eventslocations';
  static readonly EVENT_LOCATION_REQUEST = 'event_location';
  static readonly ALL_LOCATIO_KEY = 'all_location';
}

export class PaymentCategoryConstants {
  static readonly CODE = 'payment_categories';
  static readonly PAYMENT_CATEGORY_REQUEST = 'payment_category';
  /**
   * `as const` prevents changes at compile time only. All users share this object, so copy it
   * before changing anything.
   */
  static readonly DEFAULT_CATEGORY = { id: '', name: 'No payment category' } as const;
}

export class ExpenseCategoryConstants {
  static readonly CODE = 'expense_categories';
}

export class ExerciseCategoryConstants {
  static readonly CODE = 'exercise_categories';
}
