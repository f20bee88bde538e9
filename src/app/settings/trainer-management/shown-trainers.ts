import { Injectable, inject } from '@angular/core';
import type { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { ListState, createSlice, sessionSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';

const trainers = sessionSlice(() => createSlice(ListState<TrainerModel>, { timeRefresh: 0 }));

/** The trainers as the management lists them, asked for at each visit. */
@Injectable({ providedIn: 'root' })
export class ShownTrainers {
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);

  readonly slice = (): ListState<TrainerModel> => this.#state.of(trainers);

  /** To be called after each change: whoever has gone back to the list before it was stored sees it there too. */
  async renew(): Promise<void> {
    await this.#trainers.refreshStorage();
    this.#state.markStale(this.slice());
  }
}
