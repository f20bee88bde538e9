import { isTrue } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';

/** Several weeks of workouts and rest days: a template, or one client's copy. */
export class WorkoutProgramModel {
  static readonly PROGRAMS = 'workout_programs';
  static readonly PROGRAM = 'workout_program';
  static readonly PROGRAM_DETAILS = 'workout_program_details';
  static readonly PROGRAMS_ASSIGNED_CLIENTS = 'workout_programs_assigned_clients';
  static readonly PROGRAM_ASSIGN_CLIENTS = 'workout_program_assign_clients';
  static readonly PROGRAM_ASSIGN = 'workout_program_assign';
  static readonly PROGRAM_ARCHIVE = 'workout_program_archive';
  static readonly PROGRAMS_ALL_ASSIGNS = 'client_workout_programs_all_assigns';
  static readonly PROGRAMS_ASSIGN_DETAILS = 'client_workout_programs_assign_details';

  declare readonly program_id: string;
  declare readonly program_name: string;
  declare readonly program_description?: string;
  declare readonly program_duration_weeks?: number | string;
  declare readonly is_archived: number;

  /** Only set on a client's copy. */
  declare readonly assign_id?: string;
  declare readonly client_name?: string;
  declare readonly program_weeks_duration?: number | string;
  declare readonly program_duration_days?: number | string;
  declare readonly program_remaining_days?: number | string;
  declare readonly program_start_date?: string;

  constructor(data: object = {}) {
    readRecord(this, data);
    this.is_archived = Number(isTrue(this.is_archived));
  }
}

/** A day of a program: free, a rest day, or with plan ids separated by commas. */
export type ProgramDay =
  { readonly unassigned_day: true } | { readonly is_rest_day: true } | { readonly workouts_day: string };

export interface SavedProgram {
  readonly program_details: { readonly program_name: string; readonly program_description: string };
  /** Seven days per week. */
  readonly week_days: readonly (readonly ProgramDay[])[];
  /** "" for a new one. */
  readonly program_id: string;
  /** The client's copy to save instead of the template. */
  readonly assign_id?: string | null;
}
