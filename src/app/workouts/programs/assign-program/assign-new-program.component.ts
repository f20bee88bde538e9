/*
 * Collects the clients, start date and starting day for a program, then sends the assignment. The
 * form's signals are turned into one request, which is first sent with "ask". If the response
 * lists clients who already have the program, that becomes a question, and agreeing to it allows
 * the same request to go out again with `is_again: 1`. After success, the training data is marked
 * as changed and the modal closes with `isUpdate`.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import type { WriteQuestion } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientsFieldComponent } from '@core/people/clients-field.component';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { toDay } from '@core/records/days';
import { markup } from '@core/records/markup';
import { selectedCount } from '@core/records/selection-summary';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { planAssigner } from '../../assigning/plan-assigner';
import { ProgramService } from '../../program.service';
import { TrainingService } from '../../training.service';
import { WorkoutProgramModel } from '../../workout-program.model';

/** The response if clients already have the program with a different start. */
interface HeldBy {
  readonly held_by: readonly { readonly client_name: string; readonly program_start_date: string }[];
}

/**
 * Tells the two kinds of response apart by the presence of the key alone; the list itself isn't
 * examined.
 */
const isHeld = (payload: object): payload is HeldBy => 'held_by' in payload;

/** Assigns a program to clients, starting at any of its days. */
@Component({
  selector: 'app-assign-new-program-modal',
  imports: [ClientsFieldComponent, FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Assign New Program">
      <app-field label="Program Name" [isLocked]="true">
        <span [plain]="program().program_name"></span>
      </app-field>
      @if (clientId()) {
        <app-field label="Clients" [isShort]="true" [isLocked]="true">{{
          selectedCount(1, 'client')
        }}</app-field>
      } @else {
        <app-clients-field [(chosen)]="clients" />
      }
      <app-field label="Start Date" [isShort]="true" [hasError]="errors.has('date')">
        <app-date-control controlId="program_start_date" [(model)]="date" />
      </app-field>
      <app-field [label]="startLabel()" [isShort]="true" [isSelect]="true">
        <select [(ngModel)]="startDay">
          @for (week of weeks(); track week) {
            <optgroup [label]="'-- Week ' + (week + 1) + '--'">
              @for (day of DAYS; track day) {
                <option [ngValue]="week * 7 + day">Day {{ day }}</option>
              }
            </optgroup>
          }
        </select>
      </app-field>
      <app-save-footer slot="foot" text="Assign Program" [save]="onAssign" />
    </app-modal-frame>
  `,
})
export class AssignNewProgramModal {
  readonly #dates = inject(DateTimePipe);
  readonly #assignPlans = planAssigner();
  readonly #programs = inject(ProgramService);
  readonly #training = inject(TrainingService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly program = input(new WorkoutProgramModel());
  /** If set, the program is assigned to this client only. */
  readonly clientId = input<string>();

  /**
   * Days within a week, counted from 1, while `weeks` counts from 0. The option for day 3 of the
   * second week therefore has the value 1 * 7 + 3 = 10.
   */
  protected readonly DAYS = [1, 2, 3, 4, 5, 6, 7];
  protected readonly selectedCount = selectedCount;
  /**
   * A duration of "4" gives 0, 1, 2, 3. A missing, zero or unreadable one counts as a single week,
   * so there are always days to choose from.
   */
  protected readonly weeks = computed(() => [
    ...Array(Math.max(1, Number(this.program().program_duration_weeks) || 1)).keys(),
  ]);

  protected readonly clients = signal<readonly ClientModel[]>([]);
  protected readonly date = signal<Date | string | null | undefined>(null);
  /** The day of the program, counted across all weeks. */
  protected readonly startDay = signal(1);
  /** Includes the week, as the options have the same names in each week. */
  protected readonly startLabel = computed(() => {
    // Days 1 to 7 give week 1, and day 8 gives 8 / 7 rounded up, which is week 2.
    const week = Math.ceil(this.startDay() / 7);
    return week > 1 ? `Start Day in week ${week}` : 'Start Day';
  });
  /**
   * The date control's value may be a `Date`, a string or empty. Both the check and the request
   * use this one normalised day, so they can't disagree.
   */
  readonly #day = computed(() => toDay(this.date()));
  protected readonly errors = new FieldErrors(() => ({ date: !this.#day() }));

  /**
   * An arrow function, because the footer gets it as a value and calls it without the component.
   */
  protected readonly onAssign = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // A fixed client takes precedence over the chosen ones, just as the template hides the chooser
    // in that case.
    const clientId = this.clientId();
    // Built once, before anything is sent, so a repeat after the question carries the same
    // clients, date and day as the first attempt.
    const request = {
      program_id: this.program().program_id,
      program_assigned_clients: clientId ? [clientId] : this.clients().map(({ id }) => id),
      program_start_date: this.#day(),
      program_start_day: this.startDay(),
    };
    const assigned = await this.#assignPlans({
      adds: `${this.program().program_name} assignment`,
      rule: 'result',
      ok: 'Program has been assigned',
      refused: 'An error occurred. Please try again',
      // The order matters: `answers` comes last, so its `is_again: 1` replaces "ask". Spread
      // earlier, it would be overwritten and the question would come back.
      send: (answers) => this.#programs.setAssignClient({ ...request, is_again: 'ask', ...answers }),
      // Null means that the response needs no question.
      questionIn: (payload) => (isHeld(payload) ? this.#askAgain(payload) : null),
    });
    // The modal stays open with its values, so the user can try again.
    if (!assigned) return;
    this.#training.markChanged();
    await this.handle.dismiss({ isUpdate: true });
  };

  /**
   * Each client gets a line with the start date they already have, so the user can judge whether
   * the new days would overlap.
   */
  #askAgain({ held_by }: HeldBy): WriteQuestion {
    const names = held_by.map(
      ({ client_name, program_start_date }) =>
        markup`<b>${client_name}</b>, from ${this.#dates.transform(program_start_date)}`,
    );
    // `yesFields` has the form that `onAssign` spreads over its request.
    return {
      header: 'Assign it again?',
      message: `Clients who already have this program:<br/>${names.join('<br/>')}<br/>They would get its workouts twice, on different days.`,
      yes: 'Assign again',
      no: 'Cancel',
      yesFields: { is_again: 1 },
    };
  }
}
