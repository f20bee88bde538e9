/**
 * Holds the names that requests for plans and foods are sent under, and the path of the PDF
 * export. `NutritionPlanModel` extends the class for plans, so `NutritionService` reads these
 * static names through the model instead of importing the constants.
 */
export class NutritionConstants {
  static readonly CODE = 'nutrition_plans';
  static readonly MANAGE_NUTRITION_PLAN_REQUEST = 'nutrition_plan';
  static readonly NUTRITION_PLAN_DUPLICATE_REQUEST = 'nutrition_plan_duplicate';
  static readonly NUTRITION_PLAN_DETAILS_REQUEST = 'nutrition_plan_details';
  static readonly DEFAULT_FOOD_ITEMS_REQUEST = 'default_food_items';
  static readonly NUTRITION_RECURRING = 'nutrition_recurring';
  static readonly MY_NUTRITION_PLANS_REQUEST = 'get_client_nutrition_plans';
  /** The path of a plan's PDF on the website. */
  static readonly EXPORT_PATH = '/pts/clientnutrition/export/';
}

export class FoodConstants {
  static readonly CODE = 'food_items';
  static readonly CALCULATED_FOOD_ITEM_REQUEST = 'calculated_food_item';
  static readonly CUSTOM_FOOD_ITEMS_REQUEST = 'custom_food_items';
  static readonly MANAGE_CUSTOM_FOOD_ITEM_REQUEST = 'custom_food_item';
}
