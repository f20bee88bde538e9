/*
 * Lists the assigned clients that came with a plan and leads from one of them to the client's
 * workouts. The list entry supplies the name and avatar, but the full client is loaded by id on
 * tapping. After that the modal closes, the client becomes the current one, and the app navigates.
 */
import { Component, inject, input } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { NavService } from '@core/utilities/nav.service';
import { type AssignedClient, WorkoutModel } from '../workout.model';

/** The clients with upcoming workouts of a plan. Tapping one opens their workouts. */
@Component({
  selector: 'app-workout-assigned-clients-modal',
  imports: [AvatarRandomComponent, ModalFrameComponent, PlainDirective],
  template: `
    <app-modal-frame [title]="'Assigned Clients - ' + workout().name">
      <div class="rows">
        @for (client of workout().assigned_clients; track client.id) {
          <button type="button" class="row" [disabled]="!mayOpen" (click)="open(client)">
            <app-avatar-random-component
              [first]="client.first"
              [last]="client.last"
              [color]="client.avatar_color"
              [isClient]="true"
            />
            <span class="row-body"><span class="row-title" [plain]="nameOf(client)"></span></span>
          </button>
        }
      </div>
    </app-modal-frame>
  `,
})
export class WorkoutAssignedClientsModal {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);

  readonly handle = injectModal();
  /**
   * The empty model lets the template read a name before an input is given.
   */
  readonly workout = input(new WorkoutModel());
  /**
   * Goes through `ClientModel` so that the name is put together by the same getter as for full
   * clients.
   */
  protected readonly nameOf = (client: AssignedClient) => new ClientModel(client).shownName;
  protected readonly mayOpen = inject(BusinessService).trainerAllowed(TrainerConstants.CLIENTS_PERMISSION);

  protected async open({ id }: AssignedClient): Promise<void> {
    const client = await this.#loader.duringVisit(() => this.#clients.getByIdAsync(id));
    // Stops if no client was loaded or the modal did not close, leaving the current client
    // unchanged.
    if (!client || !(await this.handle.dismiss())) return;
    // Must come before navigating: the route has no client id, so the target page can't learn from
    // the URL whose workouts to show.
    this.#clients.refreshCurrentClientManage(client);
    await this.#nav.navigateForward('/clients-training/workouts');
  }
}
