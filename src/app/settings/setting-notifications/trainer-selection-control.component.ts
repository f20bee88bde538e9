/*
 * Shows a summary of the chosen trainers and opens a modal for changing them. The modal works on
 * the IDs passed to it, and only a confirmed change is written back through the two-way
 * trainerIds.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { TrainerSelectionComponent } from '@core/people/trainer-selection.component';
import type { TrainerModel } from '@core/people/trainer.model';
import { isAllSelected, selectedCount } from '@core/records/selection-summary';
import { LinkFieldComponent } from '@core/ui/field/link-field.component';

/** Selects the trainers who are notified. An empty selection means all, including those who join later. */
@Component({
  selector: 'app-trainer-selection-control',
  imports: [LinkFieldComponent],
  template: `
    <app-link-field label="Trainers" [value]="trainerSelectedTitle()" (follow)="openTrainerSelection()" />
  `,
})
export class TrainerSelectionControl {
  readonly #modal = inject(ModalService);

  readonly trainers = input<readonly TrainerModel[]>([]);
  readonly trainerIds = model<readonly string[]>([]);

  protected readonly trainerSelectedTitle = computed(() => {
    const ids = this.trainerIds();
    // The number of IDs is shown only for a partial selection.
    return isAllSelected(ids, this.trainers())
      ? 'All trainers selected'
      : selectedCount(ids.length, 'trainer');
  });

  protected async openTrainerSelection(): Promise<void> {
    const choice = await this.#modal.openModal(TrainerSelectionComponent, {
      trainers: this.trainers(),
      selectedIds: this.trainerIds(),
      isShowSelectAll: true,
    });
    // Closing the modal without a choice, or confirming without a change, must leave the IDs
    // alone, so that the form does not appear edited.
    if (!choice?.selectedIds || !choice.isChanges) return;
    // With three trainers, choosing all three stores [], while choosing two stores their IDs.
    // Storing all three IDs would leave out a trainer who joins afterwards.
    this.trainerIds.set(isAllSelected(choice.selectedIds, this.trainers()) ? [] : choice.selectedIds);
  }
}
