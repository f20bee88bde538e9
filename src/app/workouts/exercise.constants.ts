/**
 * Holds fixed values for exercises: text codes, the default picture, the names of the exercise
 * types, and the colours and units used for plans. All of it is static, so it is read from the
 * class without an instance.
 */
export class ExerciseConstants {
  static readonly CODE = 'exercises';
  static readonly QZ_CODE = 'qzexercises';
  static readonly QZ_SET_CODE = 'qzexercise';
  static readonly EXERCISE_DETAILS_REQUEST = 'exercise_details';
  static readonly CUSTOM_EXERCISES_REQUEST = 'custom_exercises';
  static readonly CUSTOM_EXERCISE_SAVE_REQUEST = 'custom_exercise';
  static readonly MANAGE_EXERCISE_VIDEO_REQUEST = 'manage_exercise_video';
  static readonly MEASUREMENT_TYPE_REQUEST = 'measurement_type';
  static readonly DEFAULT_MEASUREMENT_VALUES_REQUEST = 'default_measurement_values';
  static readonly STATIC_DATA = 'static_data';

  static readonly DEFAULT_IMG = 'assets/img/Abdominals.gif';
  /**
   * `as const` keeps each value as its own literal type, so a misspelt comparison fails to
   * compile. Keys and values aren't interchangeable: `CircuitsRounds` stands for
   * 'Circuits/Rounds'.
   */
  static readonly EXERCISE_TYPE = {
    Sets: 'Sets',
    Supersets: 'Supersets',
    CircuitsRounds: 'Circuits/Rounds',
  } as const;
  /** Used in turn for the groups of a newer plan. */
  static readonly EXERCISE_COLORS: readonly string[] = [
    '#2FB9F8',
    '#36A000',
    '#EAC94C',
    '#7956EC',
    '#FF8E64',
  ];
  /** The units of each measurement of an older plan, starting with the default. */
  static readonly EXERCISE_MEASUREMENT_UNITS: Readonly<Record<string, readonly string[]>> = {
    Weight: ['kg', 'lbs'],
    'Rest Period': ['m', 's'],
    Time: ['m', 's'],
    Speed: ['kph', 'mph'],
    Distance: ['kilometres', 'miles'],
    'Not Applicable (Skip)': [],
    Reps: [],
  };
}
