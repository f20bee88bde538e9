import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import type { ServerRecord } from '@core/data/reply';
import { type SavedProgram, WorkoutProgramModel as Program } from './workout-program.model';

/** The business's workout programs, and its clients' copies of them. */
@Injectable({ providedIn: 'root' })
export class ProgramService extends BaseDataService {
  readonly getList = (fields: { readonly name_filter?: string } = {}) =>
    this.hapiGet(Program.PROGRAMS, fields);
  readonly getAssignedClients = (program_id: string) =>
    this.hapiGet(Program.PROGRAMS_ASSIGNED_CLIENTS, { get_params: { program_id } });
  /** The details of a program, or of one client's copy. */
  readonly getDetails = (of: { readonly program_id: string } | { readonly assign_id: string }) =>
    this.hapiGet(Program.PROGRAM_DETAILS, { get_params: of });
  readonly getClientWorkoutPrograms = (fields: ServerRecord = {}) =>
    this.hapiGet(Program.PROGRAMS_ALL_ASSIGNS, fields);
  readonly getProgramsAssignDetails = (fields: ServerRecord) =>
    this.hapiGet(Program.PROGRAMS_ASSIGN_DETAILS, { get_params: fields });

  readonly setAssignClient = (request: {
    readonly program_id: string;
    readonly program_assigned_clients: readonly string[];
    readonly program_start_date?: string;
    readonly program_start_day: number;
    /**
     * With "ask", nothing is assigned if some of the clients already have the program. The response lists
     * them.
     */
    readonly is_again: 'ask' | 1;
  }) => this.hapiSet(Program.PROGRAM_ASSIGN_CLIENTS, request);
  readonly setWorkoutProgram = (program: SavedProgram) => this.hapiSet(Program.PROGRAM, program);
  readonly setProgramArchive = (assign_id: string) => this.hapiSet(Program.PROGRAM_ARCHIVE, { assign_id });
  readonly deleteProgram = ({ program_id }: Program) => this.hapiDelete(Program.PROGRAM, program_id);
  readonly deleteProgramAssign = (assign_id: string) => this.hapiDelete(Program.PROGRAM_ASSIGN, assign_id);
}
