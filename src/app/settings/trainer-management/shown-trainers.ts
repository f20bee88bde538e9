import { Injectable, inject } from '@angular/core';
import type { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { ListState, createSlice, sessionSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';

const trainers = sessionSlice(() => createSlice(ListState<TrainerModel>, { timeRefresh: 0 }));

/** The list of trainers, reloaded on each visit. */
@Injectable({ providedIn: 'root' })
export class ShownTrainers {
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);

  readonly slice = (): ListState<TrainerModel> => this.#state.of(trainers);

  /** Call this after each change, as the user may have returned to the list before it was saved. */
  async markChanged(): Promise<void> {
    await this.#trainers.refreshStorage();
    this.#state.markStale(this.slice());
  }
}
