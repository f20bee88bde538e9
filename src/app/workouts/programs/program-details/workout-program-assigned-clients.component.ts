/*
 * Lists the assignments of one program and lets the user archive them. The rows start as the
 * clients passed in by the opener and are read from the server again after an archive request.
 * Leaving returns the list's clients, so that the opener can bring its own count and names up to
 * date.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, ellipsisVertical } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { ClientPictureComponent } from '../../client-picture.component';
import { ProgramService } from '../../program.service';
import { TrainingService } from '../../training.service';
import { WorkoutProgramModel } from '../../workout-program.model';
import { type AssignedClient, ProgramReader } from '../program-reader';

addIcons({ checkmarkOutline, ellipsisVertical });

/**
 * The modal changes assignments only; the program itself serves for its id.
 */
@Component({
  selector: 'app-workout-program-assigned-clients-modal',
  imports: [ClientPictureComponent, IonIcon, ListFrameComponent, ModalFrameComponent, PlainDirective],
  template: `
    <app-modal-frame title="Assigned clients" [isBare]="true" [back]="leave">
      <app-list-frame [list]="list" text="No clients have this program">
        @for (client of list.rows(); track client.assign_id) {
          <button type="button" class="row" (click)="open(client)">
            <app-client-picture [picture]="client.client_avatar" />
            <span class="row-body"><span class="row-title" [plain]="client.client_name"></span></span>
            <ion-icon class="row-icon" name="ellipsis-vertical" />
          </button>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
})
export class WorkoutProgramAssignedClientsModal implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #menu = inject(ActionMenuService);
  readonly #programs = inject(ProgramService);
  readonly #reader = inject(ProgramReader);
  readonly #training = inject(TrainingService);
  readonly #writes = inject(WriteService);

  /** The clients who still have the program. */
  readonly handle = injectModal<{ readonly clients: readonly AssignedClient[] }>();
  readonly assignedClients = input<readonly AssignedClient[]>([]);
  /**
   * The default is an empty program, so the value is never undefined.
   */
  readonly program = input(new WorkoutProgramModel());

  protected readonly list = new PagedList<AssignedClient>({
    // Reads the id when the list loads, as the input has no value yet when this field is
    // initialised. The reader returns no rows to a user who may not see clients.
    load: () => this.#reader.clients(this.program().program_id),
    // Rows are told apart by assignment rather than by client, so two assignments of the same
    // client stay two rows.
    idOf: ({ assign_id }) => assign_id,
  });

  ngOnInit(): void {
    // The inputs have their values by now, unlike when the list was created.
    this.list.show(this.assignedClients());
  }

  /**
   * Takes the clients from the list, not from the input, which still holds those that have been
   * archived since.
   */
  protected readonly leave = (): Promise<boolean> => this.handle.dismiss({ clients: this.list.found() });

  protected open(client: AssignedClient): Promise<void> {
    return this.#menu.open(client.client_name, [
      { text: 'Archive', icon: 'checkmark-outline', act: () => this.#archive(client) },
    ]);
  }

  async #archive({ assign_id, client_name }: AssignedClient): Promise<void> {
    const question = markup`Are you sure you want to archive this program assignment for ${client_name}?`;
    // Any answer other than yes ends here, before anything is sent.
    if ((await this.#alert.ask({ message: question, no: 'Close' })) !== 'yes') return;
    // The outcome isn't used here. The messages for success and refusal are given to the write
    // itself.
    await this.#writes.runWrite({
      send: () => this.#programs.setProgramArchive(assign_id),
      rule: 'result',
      ok: 'Program has been archived',
      refused: 'An error occurred. Please try again',
    });
    // Comes before the reload, so that a failing reload can't keep the change from being marked.
    this.#training.markChanged();
    // Also runs after a refused write that returns normally, so the rows come from the server and
    // not from an assumed outcome.
    await this.list.reload();
  }
}
