/*
 * Puts two functions on `window` that open the modals for assigning a plan to a client and for
 * shifting the date of a plan already assigned. Both take an email and look the client up in the
 * full list first. The page itself shows only a heading.
 */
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
    // The comparison is exact, so case matters. An unknown email gives undefined, and the modals
    // still open.
    const find = async (email: string) =>
      (await this.#clients.getAll()).find((client) => client.email === email);
    const assign = async (email: string) =>
      this.#modal.openModal(AssignWorkoutPlan, { client: await find(email) });
    /** The first plan that has a day, unless another one is given. */
    const shift = async (email: string, assign_id?: string) => {
      const request = { client_id: (await find(email))?.id };
      const plans = rowsOf<AssignedPlan>(
        await lastValueFrom(this.#clients.hapiGet('client_workouts', request)),
      );
      // Without an id, plans that have no `assigned_date` are passed over. If nothing fits,
      // `workout` is undefined.
      const workout = plans.find((plan) => (assign_id ? plan.assign_id === assign_id : plan.assigned_date));
      return this.#modal.openModal(ShiftWorkoutAssignedDateModal, { workout });
    };
    Object.assign(window, { assign, shift });
  }
}
