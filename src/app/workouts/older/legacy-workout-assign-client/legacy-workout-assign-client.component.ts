/*
 * Loads the clients, those who already have the plan and the default email text, then lets the
 * user change the selection. The rows of `assigned` are the baseline: saving compares the
 * selection with them to find added and removed clients. The save merges that selection with a
 * fresh read, sends the resulting list with the weekdays, and closes the form. Emails go out last,
 * so they depend on a successful assignment.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { ClientService } from '@core/people/client.service';
import { selectedCount } from '@core/records/selection-summary';
import { WeekDaysComponent } from '@core/ui/controls/week-days.component';
import type { Choice } from '@core/ui/field/radio-choices.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { type AssignedClient, unassignQuestion } from './assigned-clients';

type Recipients = 'newly' | 'all';

const RECIPIENTS: readonly Choice<Recipients>[] = [
  { key: 'newly', title: 'Email this workout to newly assigned clients only' },
  { key: 'all', title: 'Email this workout to ALL assigned clients from the list above' },
];

/** One field per client, so that `MergeService` can merge changes client by client. */
const clientFields = (ids: readonly string[]): { readonly clients: Readonly<Record<string, boolean>> } => ({
  clients: Object.fromEntries(ids.map((id) => [id, true])),
});

const FAILED = 'An error occurred. Please try again';

/** Sets the clients of an older plan, and the weekdays on which they get it. */
@Component({
  selector: 'app-legacy-workout-assign-client-modal',
  imports: [
    FORM,
    ModalFrameComponent,
    RetryComponent,
    RichTextComponent,
    SaveFooterComponent,
    WeekDaysComponent,
  ],
  template: `
    <app-modal-frame [title]="workout().name" [back]="leave">
      <app-retry [lists]="[clients, assigned]" />
      @if (isReady()) {
        <app-link-field
          label="Clients"
          [value]="clientsText()"
          [hasError]="errors.has('clients')"
          (follow)="chooseClients()"
        />
        <app-week-days [isRow]="true" [(chosen)]="days" />
        <app-switch-field label="Email workout plan to client" [(isOn)]="isEmailToClients" />
        @if (isEmailToClients()) {
          <app-retry [lists]="[email]" />
          <app-radio-choices
            label="Who to email"
            [options]="recipients"
            [isEitherOr]="true"
            [(value)]="emailClientChoose"
          />
          <app-switch-field label="Preview Email" [(isOn)]="isPreviewEmail" />
          @if (isPreviewEmail()) {
            <app-rich-text
              placeholder="Enter Text"
              [hasAllTools]="true"
              [hasError]="errors.has('email')"
              [(markup)]="body"
            />
          }
        }
      }
      <app-save-footer slot="foot" [disabled]="!isReady()" [save]="save" />
    </app-modal-frame>
  `,
})
export class LegacyWorkoutAssignClientModal implements OnInit {
  readonly #clients = inject(ClientService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  /**
   * Leaving hands back the plan as `workoutEdited`, while a successful save hands back `isUpdate`.
   */
  readonly handle = injectModal<{ readonly isUpdate?: true; readonly workoutEdited?: WorkoutModel }>();
  readonly workout = input(new WorkoutModel());

  protected readonly recipients = RECIPIENTS;
  protected readonly clients = new Choices('clients', () => this.#clients.getAll());
  /**
   * Serves both the first load and the fresh read during a save. It reads the plan's id at the
   * time of the call, so the input must be set by then.
   */
  readonly #loadAssigned = async () =>
    rowsOf<AssignedClient>(await lastValueFrom(this.#workouts.getClientsAssigned(this.workout().id)));
  protected readonly assigned = new Choices('clients who have this workout', this.#loadAssigned);
  /**
   * `Choices` works with rows, so the text becomes a list of one. A reply that isn't a string
   * gives no rows. `isReady` leaves this list out, so clients can be assigned even if the text
   * fails to load.
   */
  protected readonly email = new Choices('email text', async () => {
    const text = payloadOf(await lastValueFrom(this.#workouts.getWorkoutClientsAssignedEmail()));
    return typeof text === 'string' ? [text] : [];
  });
  /** Saving replaces the whole list, so a partly loaded one would remove the plan from clients. */
  protected readonly isReady = computed(() => this.clients.isLoaded() && this.assigned.isLoaded());

  /**
   * Follows the loaded clients until the picker overwrites it; loading `assigned` again resets the
   * selection.
   */
  protected readonly assignedClientIds = linkedSignal<readonly string[]>(() =>
    this.assigned.rows().map(({ client_id }) => client_id),
  );
  protected readonly clientsText = computed(() => selectedCount(this.assignedClientIds().length, 'client'));
  /**
   * With two clients before and none selected, the check passes and the save takes the plan from
   * both. With none before and none selected, it fails. The email text only matters while the
   * switch is on.
   */
  protected readonly errors = new FieldErrors(() => ({
    // The list may only be empty if the plan had clients before.
    clients: !this.assignedClientIds().length && !this.assigned.rows().length,
    email: this.isEmailToClients() && !this.body() && 'Please enter Email message',
  }));
  protected readonly days = signal<readonly string[]>([]);
  protected readonly isEmailToClients = signal(false);
  /**
   * On save, everything except 'all' counts as 'newly', including null.
   */
  protected readonly emailClientChoose = signal<Recipients | null | undefined>('newly');
  protected readonly isPreviewEmail = signal(false);
  /** Keeps what the user wrote before the default text has loaded. */
  protected readonly body = linkedSignal<readonly string[], string | null | undefined>({
    source: this.email.rows,
    // On the first run there is no earlier value, so the loaded text is used, or an empty one if
    // there are no rows. If the user typed "Hi" before the load finished, "Hi" stays.
    computation: ([text = ''], before) => before?.value || text,
  });

  ngOnInit(): void {
    // Inputs are set by now, unlike in the constructor, and loading `assigned` needs the plan's
    // id. The three loads run side by side, without waiting for each other.
    for (const list of [this.clients, this.assigned, this.email]) void list.load();
  }

  protected readonly leave = (): unknown => this.handle.dismiss({ workoutEdited: this.workout() });

  protected async chooseClients(): Promise<void> {
    const chosen = await this.#modal.openModal(ClientSelectionComponent, {
      clients: this.clients.rows(),
      selectedIds: this.assignedClientIds(),
    });
    // The picker can return a new client list even if the selection is unchanged, so the two
    // results are handled separately.
    if (chosen?.clients) this.clients.rows.set(chosen.clients);
    if (chosen?.selectedIds && chosen.isChanges) this.assignedClientIds.set(chosen.selectedIds);
  }

  /**
   * Checks the form, merges and sends the clients, closes, and then emails. A failed check or save
   * ends it early and leaves the form open.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) {
      // The text editor is only rendered in the preview, so its error would otherwise stay hidden.
      if (this.errors.has('email')) this.isPreviewEmail.set(true);
      return;
    }
    const { id } = this.workout();
    // Read once, so that the question, the merge and the emails all work with the same selection.
    const client_ids = this.assignedClientIds();
    const before = new Set(this.assigned.rows().map(({ client_id }) => client_id));
    // With 1 and 4 before and 1 and 2 selected, `added` holds client 2 and `removed` holds client
    // 4. Both lists only feed the question asked before saving.
    const added = this.clients
      .rows()
      .filter((client) => client_ids.includes(client.id) && !before.has(client.id));
    const removed = this.assigned.rows().filter(({ client_id }) => !client_ids.includes(client_id));
    // Other trainers may have changed the clients since they were loaded.
    const saved = await this.#merges.save({
      ask: unassignQuestion(
        added.map(({ shownName }) => shownName),
        removed,
      ),
      opened: clientFields([...before]),
      typed: clientFields(client_ids),
      // All three sides of the merge must have the same shape, in which a missing id means that
      // the client doesn't have the plan.
      read: async () => clientFields((await this.#loadAssigned()).map(({ client_id }) => client_id)),
      // Sends the complete merged list, not the differences. If the form opened with 1 and 4, the
      // user added 2, and the fresh read gives 1 and 3, then 1, 2 and 3 are sent.
      send: ({ clients }) =>
        this.#workouts.assign([id], 'workout', {
          client_ids: Object.keys(clients).filter((client) => clients[client]),
          assigned_days: { [id]: this.days() },
        }),
      ok: 'Workout successfully assigned to client(s)',
      refused: FAILED,
    });
    if (!saved) return;
    await this.handle.dismiss({ isUpdate: true });
    // 'newly' compares with the clients from when the form was loaded: with 1 and 4 before and 1,
    // 4 and 2 selected, only 2 gets the email.
    const recipients =
      this.emailClientChoose() === 'all' ? client_ids : client_ids.filter((id) => !before.has(id));
    // If no client is new, no request is sent, even with the switch on.
    if (this.isEmailToClients() && recipients.length) await this.#sendEmails(recipients);
  };

  /** The plan is already assigned, even if sending the emails fails. */
  async #sendEmails(clients: readonly string[]): Promise<void> {
    // The form is closed by now, but its signals still hold the user's values. The fallback for
    // `mode` matches the way the recipients were chosen.
    const request = {
      mode: this.emailClientChoose() ?? 'newly',
      workout_id: this.workout().id,
      clients,
      body: this.body() ?? '',
    };
    await this.#writes.runWrite({
      send: () => this.#workouts.setEmailMass(request),
      refused: "The workout was assigned, but the emails couldn't be sent",
    });
  }
}
