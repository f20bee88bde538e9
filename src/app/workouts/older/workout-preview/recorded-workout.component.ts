/*
 * Shows one recorded workout with its date, read-only. The record already has the format of a
 * plan, so it goes through `OlderPlan` and `plannedEntries` like a planned workout, without the
 * matching that `recordedEntries` does.
 */
import { Component, computed, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { format, toDay } from '@core/records/days';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { OlderPlan } from '../older-plan';
import { PlanEntriesComponent } from './plan-entries.component';
import { plannedEntries } from './plan-view';

/** A recorded workout of an older plan. */
@Component({
  selector: 'app-recorded-workout-modal',
  imports: [FORM, ModalFrameComponent, PlanEntriesComponent],
  template: `
    <app-modal-frame [title]="name()">
      <app-field label="Recorded Date" [isShort]="true" [isLocked]="true">{{ day() }}</app-field>
      <app-plan-entries [entries]="entries()" />
    </app-modal-frame>
  `,
})
export class RecordedWorkoutModal {
  readonly handle = injectModal();
  readonly name = input('');
  /** The record in the format of a plan. */
  readonly record = input<object>({});

  /**
   * Turns the raw exercises into `PlanEntry` objects, which `plannedEntries` needs, and is rebuilt
   * only when the record changes.
   */
  readonly #plan = computed(() => new OlderPlan(this.record()));
  /**
   * The date is read from the raw record, whose input type says nothing about its fields.
   */
  protected readonly day = computed(() =>
    format('dd/MM/yyyy', toDay((this.record() as { readonly date_history?: string }).date_history)),
  );
  protected readonly entries = computed(() => plannedEntries(this.#plan().exercises ?? []));
}
