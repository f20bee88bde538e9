import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { RefusedRead, payloadOf, rowsOf } from '@core/data/read-reply';
import { BusinessService } from '@core/people/business.service';
import { ProgramService } from '../program.service';
import type { WorkoutProgramModel } from '../workout-program.model';
import type { StoredProgram } from './program-form';

export interface ProgramDetails {
  readonly program_data: StoredProgram;
  /** The names of the clients who have the program, by id. */
  readonly clients_assigned?: Readonly<Record<string, string>>;
}

/** A client's copy of a program. */
export interface AssignedClient {
  readonly assign_id: string;
  readonly client_name: string;
  /** Markup. */
  readonly client_avatar?: string;
}

/** The inputs of the program editor; empty for a new program. */
export interface OpenedProgram {
  readonly program?: WorkoutProgramModel;
  readonly details?: ProgramDetails;
  readonly clients?: readonly AssignedClient[];
}

@Injectable({ providedIn: 'root' })
export class ProgramReader {
  readonly #business = inject(BusinessService);
  readonly #programs = inject(ProgramService);

  /** Whether the user can see a program's clients and assign it. */
  get mayAssign(): boolean {
    return this.#business.trainerAllowed(TrainerConstants.CLIENTS_PERMISSION);
  }

  async details(program_id: string): Promise<ProgramDetails> {
    const details = payloadOf<Partial<ProgramDetails>>(
      await lastValueFrom(this.#programs.getDetails({ program_id })),
    );
    const { program_data } = details;
    // Otherwise the editor would overwrite the program with an empty one.
    if (!program_data) throw new RefusedRead('');
    return { ...details, program_data };
  }

  async clients(programId: string): Promise<readonly AssignedClient[]> {
    if (!this.mayAssign) return [];
    return rowsOf<AssignedClient>(await lastValueFrom(this.#programs.getAssignedClients(programId)));
  }
}
