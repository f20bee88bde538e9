/*
 * Lists the programs assigned to the open client, split into two tabs, and lets the user assign,
 * archive or remove them. One request loads both kinds, and the chosen tab merely filters the
 * loaded rows. Each change follows the same path: confirm, write, mark the training data as
 * changed, then reload the list. A program is archived from the first tab and can be removed only
 * from the second.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { addIcons } from 'ionicons';
import { checkmarkOutline, trashOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { type Write, WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { ClientPage } from '@core/page/client-page';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { readWhole } from '@core/records/numbers';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { ProgramService } from '../../program.service';
import { TrainingService } from '../../training.service';
import { WorkoutProgramModel } from '../../workout-program.model';
import { weeksText } from '../program-form';
import { DaysLeftComponent } from './days-left.component';
import { ProgramsList } from './programs-list.component';

// Registered under the names with hyphens that the menu entries below use, such as
// 'checkmark-outline'.
addIcons({ checkmarkOutline, trashOutline });

const ACTIVE_TAB = 'active';
const ARCHIVED_TAB = 'archived';
/**
 * Button texts shared by the questions for archiving and removing.
 */
const ANSWERS = { no: 'Cancel', yes: 'OK' };

/** The open client's active and archived programs. */
@Component({
  selector: 'app-assigned-programs',
  imports: [DateTimePipe, DaysLeftComponent, ListFrameComponent, PlainDirective, SegmentComponent],
  template: `
    <app-segment [options]="tabs" [isSwitch]="true" [chosen]="tab()" (pick)="show($event)" />
    <app-list-frame
      [list]="list"
      skeleton="lines"
      picture="assets/img/client_workouts_empty.svg"
      [text]="isActive() ? 'No programs assigned.' : 'No programs archived'"
      [action]="isActive() && list.isEmpty() ? 'Assign one now?' : 'Assign program'"
      (add)="openAssignProgramModal()"
    >
      @for (program of list.rows(); track program.assign_id) {
        <button type="button" class="row plain" (click)="openActions(program)">
          <span class="row-body">
            <span class="row-text">{{
              program.program_start_date ? (program.program_start_date | dateTime) : ''
            }}</span>
            <span class="row-title" [plain]="program.program_name"></span>
            <span class="row-text">{{ weeksText(program.program_weeks_duration) }}</span>
          </span>
          <app-days-left
            [left]="readWhole(program.program_remaining_days)"
            [length]="readWhole(program.program_duration_days)"
          />
        </button>
      }
    </app-list-frame>
  `,
  styles: `
    app-segment {
      flex: none;
      margin: 4px var(--gutter) 0;
    }
  `,
})
export default class AssignedPrograms extends ClientPage {
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #programs = inject(ProgramService);
  readonly #training = inject(TrainingService);
  readonly #writes = inject(WriteService);

  protected readonly tabs = [
    { key: ACTIVE_TAB, title: 'Active' },
    { key: ARCHIVED_TAB, title: 'Archived' },
  ] as const;
  protected readonly tab = signal<typeof ACTIVE_TAB | typeof ARCHIVED_TAB>(ACTIVE_TAB);
  protected readonly isActive = computed(() => this.tab() === ACTIVE_TAB);
  /**
   * Can't be read until the view has been created, so use it from event handlers such as `show`,
   * not from the constructor.
   */
  protected readonly frame = viewChild.required(ListFrameComponent);

  protected readonly list = new PagedList({
    // Asks for the client's programs without naming a tab, so active and archived ones arrive
    // together.
    load: () => this.#programs.getClientWorkoutPrograms({ get_params: { client_id: this.client().id } }),
    record: WorkoutProgramModel,
    // The rows belong to one client, so the list has to follow a change of the client's id.
    dependsOn: () => this.client().id,
    // The id of the assignment, not of the program: a client can be given the same program twice,
    // and both rows need their own identity.
    idOf: ({ assign_id }) => assign_id,
    // The negation applies before the comparison. A program with no `is_archived` gives true,
    // which matches the active tab; an archived one gives false, which matches the other.
    arrange: (programs) => programs.filter(({ is_archived }) => !is_archived === this.isActive()),
  });

  /**
   * Templates can reach only members of the class, so the imported functions are exposed as
   * fields.
   */
  protected readonly readWhole = readWhole;
  protected readonly weeksText = weeksText;

  constructor() {
    super();
    this.enterOnReturn();
  }

  protected onClientEnter(): Promise<void> {
    return this.list.enter();
  }

  /**
   * The other tab shows different rows in the same scroll area, so the old position would mean
   * nothing there.
   */
  protected show(tab: typeof ACTIVE_TAB | typeof ARCHIVED_TAB): void {
    this.tab.set(tab);
    this.frame().scrollToTop();
  }

  protected async openAssignProgramModal(): Promise<void> {
    // Closing the program list without a result skips the reload, as nothing was assigned.
    if (await this.#modal.openModal(ProgramsList, { client: this.client() })) await this.list.reload();
  }

  /**
   * Exactly one of the two entries is shown for a program, depending on `is_archived`.
   */
  protected openActions(program: WorkoutProgramModel): Promise<void> {
    const { assign_id = '', is_archived } = program;
    // Shared by both entries, which supply the question, the request and the success text. If the
    // write doesn't go through, nothing is marked and the list stays as it is.
    const change = async (write: Omit<Write, 'rule'>) => {
      if (!(await this.#writes.runWrite({ ...write, rule: 'result' }))) return;
      this.#training.markChanged();
      // The reload is what takes the program off the current tab; the row isn't changed locally.
      await this.list.reload();
    };
    return this.#menu.open(program.program_name, [
      {
        text: 'Move to Archived',
        icon: 'checkmark-outline',
        isShown: !is_archived,
        act: () =>
          change({
            ask: { message: 'Are you sure you want to archive this program?', ...ANSWERS },
            send: () => this.#programs.setProgramArchive(assign_id),
            ok: 'Program has been archived',
          }),
      },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isShown: Boolean(is_archived),
        isDanger: true,
        act: () =>
          change({
            ask: { message: 'Are you sure you want to remove this program assignment?', ...ANSWERS },
            // Deletes this client's assignment by its own id. The program in the business's
            // library is a separate record and isn't addressed here.
            send: () => this.#programs.deleteProgramAssign(assign_id),
            ok: 'Program assignment has been removed',
          }),
      },
    ]);
  }
}
