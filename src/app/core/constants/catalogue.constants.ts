/**
 * Holds fixed texts for services and products: names of requests and types, and labels with styles
 * for a status. Each constant's type is its exact text, so the compiler can tell "product" from
 * "package".
 */
export class ServiceConstants {
  static readonly SERVICE_CATEGORY_REQUEST = 'service_categories';
  static readonly SERVICE_WORKOUT_REQUEST = 'services_workouts';
  static readonly GET_ACTIVCE_CLIENTS = 'service_active_clients';
  static readonly SET_SORT_ORDER = 'service_sort_order';
  static readonly OTHER_CATEGORY_ID = 'otherId';
  static readonly PRODUCT_TYPE = 'product';
  static readonly PACKAGE_TYPE = 'package';
  static readonly MEMBERSHIP_TYPE = 'membership';
  static readonly WORKOUT = 'workout';
  static readonly SESSION_TEMPLATE_TYPE = 'session_template';
  static readonly CLASS_TEMPLATE_TYPE = 'class_template';
  /**
   * Label and style go in pairs: "Paused" with "danger", "Active" with "success".
   */
  static readonly PAUSED_STATUS_LABEL = 'Paused';
  static readonly PAUSED_STATUS_STYLE = 'danger';
  static readonly ACTIVE_STATUS_LABEL = 'Active';
  static readonly ACTIVE_STATUS_STYLE = 'success';
}

export class ProductConstants {
  /**
   * This text and the next differ only in their plurals, so use the constants rather than typing
   * them.
   */
  static readonly GET_ALL_SERVICES_REQUEST = 'services_products';
  static readonly SERVICE_REQUEST = 'service_product';
  static readonly CLIENT_REQUEST = 'client_products';
  static readonly MANAGE_REQUEST = 'product_management';
  static readonly ASSIGN_CLIENT_REQUEST = 'assign_product';
  static readonly PRODUCT_PHOTO = 'product_photo';
  static readonly MANAGE_DELETE_MODE = 'delete';
}
