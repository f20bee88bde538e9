/**
 * Holds the request codes for workouts and a limit on program length. `WorkoutModel` extends this
 * class, so the services read the codes as its inherited statics, such as `WorkoutModel.CODE`.
 */
export class WorkoutConstants {
  static readonly CODE = 'workouts';
  /**
   * Used for saving an older plan and also for deleting a plan from either editor, so changing it
   * affects both.
   */
  static readonly UPDATE_WORKOUT_REQUEST = 'workout';
  static readonly UPDATE_QZ_WORKOUT_REQUEST = 'qz_workout';
  static readonly WORKOUT_DUPLICATE_REQUEST = 'workout_duplicate';
  static readonly WORKOUT_EXERCISES = 'workout_exercises';
  /**
   * The code is also a key in replies: the service's test nests the payload in `result` under this
   * name.
   */
  static readonly WORKOUT_ASSIGN_LIST = 'workout_assign_list';
  static readonly ASSIGN_WORKOUT_REQUEST = 'assign_workout';
  static readonly WORKOUT_CLIENTS_ASSIGNED_REQUEST = 'workout_clients_assigned';
  static readonly WORKOUT_CLIENTS_ASSIGNED_EMAIL_REQUEST = 'workout_clients_assigned_email';
  static readonly MANAGE_WORKOUT_REQUEST = 'manage_workout';
  static readonly WORKOUT_RECURRING = 'workout_recurring';
  static readonly INSTANT_WORKOUT_COMPLETE = 'instant_workout_complete';
  static readonly UNDO_WORKOUT_COMPLETION = 'undo_workout_completion';
  static readonly COMPLETE_EX_DATA = 'complete_ex_data';
  static readonly TRAINING_REST_DAYS = 'training_rest_days';
  static readonly TRAINING_REST_DAY = 'training_rest_day';
  static readonly SHIFT_TRAINING_ITEM = 'shift_training_item';
  static readonly OWN_WORKOUTS_REQUEST = 'client_get_workouts';
  static readonly RECORD_WORKOUT_REQUEST = 'set_record_workout';
  static readonly GRAPHS_DATA_REQUEST = 'get_workout_graphs_data';
  static readonly DELETE_TRAINING_ITEM_REQUEST = 'delete_training_item';

  /**
   * 104 weeks are two years of 52 weeks.
   */
  static readonly MAX_PROGRAM_WEEKS = 104;
}
