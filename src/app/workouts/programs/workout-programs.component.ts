/*
 * Lists a business's programs in a searchable list and opens one details modal for both a tapped
 * program and a new one. A tap first loads the program's details and clients, then hands them to
 * the method that the add action calls with nothing. Whether a program was handed over later
 * separates an edit from an addition. When the modal closes with a result, a requested deletion is
 * sent first and the list is reloaded last.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward, trophyOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { ProgramService } from '../program.service';
import { WorkoutProgramModel } from '../workout-program.model';
import { type OpenedProgram, ProgramReader } from './program-reader';

// The template refers to these icons by their dashed names, which work only once they are
// registered here.
addIcons({ chevronForward, trophyOutline });

/** The business's programs: several weeks of workouts to assign to clients. */
@Component({
  selector: 'app-workout-programs',
  imports: [IonIcon, ListFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <div class="tab-strip"><app-search-bar [pause]="500" [(text)]="list.text" /></div>
    <app-list-frame
      [list]="list"
      skeleton="line"
      [picture]="list.text() ? '' : 'assets/img/client_workouts_empty.svg'"
      text="No programs found"
      action="Add program"
      (add)="openProgramDetailsModal()"
    >
      @for (program of list.rows(); track program.program_id) {
        <button type="button" class="row plain" (click)="openProgramSettings(program)">
          <ion-icon class="trophy" name="trophy-outline" />
          <span class="row-body"><span class="row-title" [plain]="program.program_name"></span></span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
  styleUrl: '../fills-page.css',
  styles: `
    .row {
      --row-edge: 50px;
    }

    .trophy {
      flex: none;
      color: var(--icon);
      font-size: 22px;
    }
  `,
})
export class WorkoutPrograms {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #programs = inject(ProgramService);
  readonly #reader = inject(ProgramReader);
  readonly #writes = inject(WriteService);

  protected readonly list = new PagedList({
    // The search text goes to the service as a name filter, so a search isn't limited to the rows
    // already loaded.
    load: ({ text }) => this.#programs.getList({ name_filter: text }),
    record: WorkoutProgramModel,
    idOf: ({ program_id }) => program_id,
    isQuiet: true,
  });

  /** Call this each time the page opens. */
  readonly enter = (): Promise<void> => this.list.enter();

  protected async openProgramSettings(program: WorkoutProgramModel): Promise<void> {
    const { program_id } = program;
    // The two requests don't depend on each other, so they run at the same time. If either fails,
    // `Promise.all` rejects, and the modal isn't opened with half of the data.
    const [details, clients] = await this.#loader.duringVisit(() =>
      Promise.all([this.#reader.details(program_id), this.#reader.clients(program_id)]),
    );
    await this.openProgramDetailsModal({ program, details, clients });
  }

  protected async openProgramDetailsModal(opened: OpenedProgram = {}): Promise<void> {
    // The modal's code is fetched when it is first needed; later calls get the same module without
    // another download.
    const { WorkoutProgramDetailsModal } = await this.#loader.duringVisit(
      () => import('./program-details/workout-program-details.component'),
    );
    const result = await this.#modal.openModal(WorkoutProgramDetailsModal, opened);
    // Closing without a result leaves the search text and the rows as they are.
    if (!result) return;
    // The deletion is awaited because a reload running alongside it could still return the deleted
    // program.
    if (result.isDelete && opened.program) await this.#remove(opened.program);
    // Clear the search so that the new program is visible.
    if (!opened.program) this.list.text.set('');
    await this.list.reload();
  }

  async #remove(program: WorkoutProgramModel): Promise<void> {
    await this.#writes.runWrite({
      send: () => this.#programs.deleteProgram(program),
      rule: 'result',
      ok: 'Program has been removed',
      refused: 'An error occurred. Please try again',
    });
  }
}
