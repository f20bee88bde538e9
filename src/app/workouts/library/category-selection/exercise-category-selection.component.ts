/*
 * Offers the given categories in a single-choice picker and returns the chosen one as a whole
 * record. The picker reports ids, so `pick` looks the record up again in the same list that was
 * offered.
 */
import { Component, computed, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { type Picked, PickerComponent } from '@core/ui/picker/picker.component';
import type { ExerciseCategoryModel } from '../exercise-category.model';

/** Lets the user choose the body part of an exercise. */
@Component({
  selector: 'app-exercise-category-selection-modal',
  imports: [PickerComponent],
  template: `
    <app-picker
      title="Choose Your Category"
      one="category"
      many="categories"
      [items]="categories()"
      [selectedIds]="chosen()"
      [isSingle]="true"
      [back]="leave"
      (done)="pick($event)"
    />
  `,
})
export class ExerciseCategorySelectionModal {
  readonly handle = injectModal<{ readonly category: ExerciseCategoryModel }>();
  readonly categories = input<readonly ExerciseCategoryModel[]>([]);
  readonly selectedId = input<string | null>(null);

  /**
   * The picker takes a list of ids, so null becomes [] and '7' becomes ['7'].
   */
  protected readonly chosen = computed(() => [this.selectedId()].filter((id) => id !== null));
  protected readonly leave = (): unknown => this.handle.dismiss();

  /**
   * Uses the first id only. If the selection is empty or the id isn't in the list, no category is
   * found and the modal stays open.
   */
  protected pick({ selectedIds: [id] }: Picked): void {
    const category = this.categories().find((other) => other.id === id);
    if (category) void this.handle.dismiss({ category });
  }
}
