/*
 * Shows a searchable list of programs in a modal and hands the chosen one to the assigning modal.
 * The search bar writes to the list's text signal, which the load function sends to the service.
 * The assigning modal opens on top of this one, and this one closes with isUpdate only after that
 * modal has returned a result.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { ProgramService } from '../../program.service';
import { WorkoutProgramModel } from '../../workout-program.model';
import { AssignNewProgramModal } from '../assign-program/assign-new-program.component';

addIcons({ chevronForward });

/** Lets the trainer choose a program to assign to a client. */
@Component({
  selector: 'app-programs-list',
  imports: [IonIcon, ListFrameComponent, ModalFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <app-modal-frame title="Choose Program to Assign" [isBare]="true">
      <app-search-bar slot="below" [pause]="500" [(text)]="list.text" />
      <app-list-frame
        [list]="list"
        skeleton="line"
        picture="assets/img/client_workouts_empty.svg"
        text="No programs found"
        [refresh]="refresh"
      >
        @if (!list.text()) {
          <p slot="empty" class="form-note">Programs are created in Clients, under Workout Planner.</p>
        }
        @for (program of list.rows(); track program.program_id) {
          <button type="button" class="row plain" (click)="onOpenAssignModal(program)">
            <span class="row-body"><span class="row-title" [plain]="program.program_name"></span></span>
            <ion-icon class="row-icon" name="chevron-forward" />
          </button>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
})
export class ProgramsList implements OnInit {
  readonly #modal = inject(ModalService);
  readonly #programs = inject(ProgramService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  /**
   * Only the id is needed, to pass on to the assigning modal.
   */
  readonly client = input.required<{ readonly id: string }>();

  protected readonly list = new PagedList({
    // The service does the filtering by name, not the loaded rows.
    load: ({ text }) => this.#programs.getList({ name_filter: text }),
    record: WorkoutProgramModel,
    idOf: ({ program_id }) => program_id,
  });

  ngOnInit(): void {
    // Angular doesn't wait for a promise from this hook, so the list loads while the modal is
    // already shown.
    void this.list.enter();
  }

  /**
   * An arrow function in a field, as the template passes it to the list frame as a value and it
   * must keep its component. The search text is cleared first, so that the reload isn't limited to
   * the last search.
   */
  protected readonly refresh = (): Promise<void> => {
    this.list.text.set('');
    return this.list.refresh();
  };

  /**
   * Without a result from the assigning modal the list stays open, so the trainer can choose
   * another program.
   */
  protected async onOpenAssignModal(program: WorkoutProgramModel): Promise<void> {
    const clientId = this.client().id;
    if (await this.#modal.openModal(AssignNewProgramModal, { program, clientId }))
      await this.handle.dismiss({ isUpdate: true });
  }
}
