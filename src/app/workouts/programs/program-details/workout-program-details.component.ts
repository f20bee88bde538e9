/*
 * Runs the program editor, from the stored details through an editable form to a merged save. The
 * edited form holds both the opened version and the current one, and week changes go into the
 * current one. Storing checks the fields, merges with the server's latest version and makes the
 * result the new opened version. Assigning stores changes first. Assigning and archiving both end
 * by replacing the clients and names kept here, and closing reports whether anything was stored.
 */
import {
  Component,
  type TemplateRef,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline, ellipsisVertical, peopleOutline, trashOutline } from 'ionicons/icons';
import { MergeService } from '@core/data/merge.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ProgramService } from '../../program.service';
import { WorkoutProgramModel } from '../../workout-program.model';
import { WorkoutConstants } from '../../workout.constants';
import { AssignNewProgramModal } from '../assign-program/assign-new-program.component';
import { type FormDay, newWeek, toForm, toSave, weeksText } from '../program-form';
import { type AssignedClient, type ProgramDetails, ProgramReader } from '../program-reader';
import { ProgramWeekComponent } from './program-week.component';
import { WorkoutProgramAssignedClientsModal } from './workout-program-assigned-clients.component';

addIcons({ alertCircleOutline, ellipsisVertical, peopleOutline, trashOutline });

/** Creates or edits a program week by week, with workouts or rest for each day. */
@Component({
  selector: 'app-workout-program-details-modal',
  imports: [FORM, IonIcon, ModalFrameComponent, ProgramWeekComponent, SaveFooterComponent],
  templateUrl: './workout-program-details.component.html',
  styleUrl: './workout-program-details.component.css',
})
export class WorkoutProgramDetailsModal {
  readonly #alert = inject(AlertService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #programs = inject(ProgramService);
  readonly #reader = inject(ProgramReader);

  /**
   * The flag isDelete only says that the user confirmed the removal, as no request to delete is
   * sent from here.
   */
  readonly handle = injectModal<{ readonly isUpdate?: true; readonly isDelete?: true }>();
  /** Undefined for a new program. */
  readonly program = input<WorkoutProgramModel>();
  readonly details = input<ProgramDetails>();
  readonly clients = input<readonly AssignedClient[]>([]);

  /**
   * Takes functions because the inputs have no values yet at this point. Versions are compared in
   * the saved format, which has no day keys and sorts the plans, so a different key or order of
   * ticks is no change.
   */
  protected readonly edited = new EditedForm('program', {
    opened: () => toForm(this.details()?.program_data),
    recordId: () => this.program()?.program_id ?? '',
    comparedValues: (form) => toSave(form),
    save: () => this.onUpdateProgram(),
  });
  protected readonly form = this.edited.form;
  protected readonly fields = fields(this.form);
  /**
   * True marks a field as wrong. Both texts are trimmed for the check, so one made up of spaces
   * counts as missing.
   */
  protected readonly errors = new FieldErrors(() => ({
    name: !this.form().program_name.trim(),
    description: !this.form().program_description.trim(),
  }));
  /** Whether the program was saved here, so that the list must reload. */
  readonly #hasStored = signal(false);
  /** The saved version of the program, or undefined for a new one. */
  protected readonly current = computed(() => {
    // After a save the input is out of date, so the names and the number of weeks come from the
    // opened version, which the save has replaced. A program opened with 4 weeks and saved with 6
    // gets a duration of 6.
    const program = this.program();
    if (!program || !this.#hasStored()) return program;
    const { weeks, ...names } = this.edited.opened();
    return new WorkoutProgramModel({ ...program, ...names, program_duration_weeks: weeks.length });
  });
  /**
   * Starts with the input and is replaced after assigning or archiving, without the opener having
   * to pass new clients.
   */
  readonly #assignedClients = linkedSignal(() => this.clients());
  /**
   * Starts with the names in the details. Later values are taken from the client rows.
   */
  protected readonly names = linkedSignal(() => Object.values(this.details()?.clients_assigned ?? {}));

  protected readonly mayAssign = this.#reader.mayAssign;
  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  protected readonly foot = viewChild.required(SaveFooterComponent);
  protected readonly weeksText = weeksText;
  /**
   * The limit must be enforced here: weeks can't be removed, so a program with too many could never be saved.
   */
  protected readonly MAX_WEEKS = WorkoutConstants.MAX_PROGRAM_WEEKS;

  protected addWeek(): void {
    // Makes a new array, as signals compare by identity and would miss a push into the old one.
    this.fields.weeks.update((weeks) => [...weeks, newWeek()]);
  }

  protected changeWeek(index: number, days: readonly FormDay[]): void {
    // The index must belong to an existing week, as with() throws a RangeError for any other.
    this.fields.weeks.update((weeks) => weeks.with(index, days));
  }

  /**
   * The editor stays open when nothing was stored, so the user can correct the entries and try
   * again.
   */
  protected readonly onUpdateProgram = async (): Promise<void> => {
    if (await this.#store()) await this.close();
  };

  /**
   * Reports an update even if the save happened earlier, for example before assigning. Without a
   * save there is no result.
   */
  protected readonly close = (): Promise<boolean> =>
    this.handle.dismiss(this.#hasStored() ? { isUpdate: true } : undefined);

  /**
   * Returns true only when the program was stored, and callers must not go on otherwise.
   */
  async #store(): Promise<boolean> {
    if (!this.errors.check()) {
      this.foot().showErrors();
      return false;
    }
    // Keeps the form as it was when saving began, so that the steps after the request work with
    // the values that were sent to the merge.
    const [form, program] = [this.form(), this.program()];
    const stored = this.details()?.program_data;
    // The same stored record supplies the ids for the opened, typed and latest versions, so these
    // differ only in what can be edited.
    const typed = toSave(form, stored);
    // Becomes the server's version once that is read. A new program has nothing to read, so it
    // stays the typed form.
    let latest = form;
    const saved = await this.#merges.save({
      form: this.edited,
      opened: toSave(this.edited.opened(), stored),
      typed,
      read:
        program &&
        (async () => {
          // The form is kept besides the saved format, because that format has no day keys and the
          // editor needs them.
          latest = toForm((await this.#reader.details(program.program_id)).program_data);
          return toSave(latest, stored);
        }),
      send: (merged) => this.#programs.setWorkoutProgram(merged),
      names: { program_name: 'Name', program_description: 'Description', week_days: 'Weeks' },
      adds: program ? undefined : 'program',
      rule: 'result',
      ok: `Program ${program ? 'saved' : 'created'}`,
    });
    if (!saved) return false;
    const { week_days, program_details } = saved.record;
    // Compares by identity: if the record still holds the array made from the form, the user's
    // weeks were saved, otherwise the server's were. This relies on the merge taking week_days as
    // a whole, without copying it.
    const { weeks } = week_days === typed.week_days ? form : latest;
    // The order counts, as later parts win: the merged name and description replace the typed
    // ones, and the weeks chosen above come last.
    this.edited.opened.set({ ...form, ...program_details, weeks });
    this.#hasStored.set(true);
    return true;
  }

  /** Clients get the saved version, so changes are saved first. */
  protected async onAssign(): Promise<void> {
    if (!(await this.edited.offerToSave(() => this.#store()))) return;
    // Read after saving, so that the modal gets the saved names and duration.
    const program = this.current();
    if (!program || !(await this.#modal.openModal(AssignNewProgramModal, { program }))) return;
    // The rows are read from the server after assigning rather than worked out here.
    const clients = await this.#loader.duringVisit(() => this.#reader.clients(program.program_id));
    this.#setAssignedClients(clients);
  }

  protected onOpenActions(program: WorkoutProgramModel): Promise<void> {
    const assignedClients = this.#assignedClients();
    return this.#menu.open(this.head(), [
      {
        text: `Assigned Clients: ${assignedClients.length}`,
        icon: 'people-outline',
        isShown: assignedClients.length > 0,
        act: async () => {
          const left = await this.#modal.openModal(WorkoutProgramAssignedClientsModal, {
            assignedClients,
            program,
          });
          // Without a result the known clients stay. An empty array is a result and clears them,
          // which also hides this menu item.
          if (left) this.#setAssignedClients(left.clients);
        },
      },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove() },
    ]);
  }

  #setAssignedClients(clients: readonly AssignedClient[]): void {
    this.#assignedClients.set(clients);
    // A client with two assignments has two rows but is named once: A, B, A becomes A, B.
    // Different clients with the same name merge as well.
    this.names.set([...new Set(clients.map(({ client_name }) => client_name))]);
  }

  async #remove(): Promise<void> {
    const answer = await this.#alert.ask({
      message: 'Are you sure you want to remove this program?',
      no: 'Close',
    });
    if (answer === 'yes') await this.handle.dismiss({ isDelete: true });
  }
}
