import { Component, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import { ModalService } from '@core/feedback/modal.service';
import { ClientService } from '@core/people/client.service';
import type { AssignedPlan } from '@app/workouts/assigned-plan';
import { AssignWorkoutPlan } from '@app/workouts/assigning/assign-workout-plan/assign-workout-plan.component';
import { ShiftWorkoutAssignedDateModal } from '@app/workouts/assigning/shift-assigned-date/shift-assigned-date.component';

/** Opens what a client's page will lead to. */
@Component({ selector: 'app-assigning', template: `<main class="ion-page"><h1>Assigning</h1></main>` })
export default class AssigningPage {
  readonly #clients = inject(ClientService);
  readonly #modal = inject(ModalService);

  constructor() {
    const assign = async (id: string) => {
      const client = (await this.#clients.getAll()).find((one) => one.id === id);
      return this.#modal.openModal(AssignWorkoutPlan, { client });
    };
    const shift = async (client_id: string, assign_id: string) => {
      const plans = await lastValueFrom(this.#clients.hapiGet('client_workouts', { client_id }));
      const workout = rowsOf<AssignedPlan>(plans).find((plan) => plan.assign_id === assign_id);
      return this.#modal.openModal(ShiftWorkoutAssignedDateModal, { workout });
    };
    Object.assign(window, { assign, shift });
  }
}
