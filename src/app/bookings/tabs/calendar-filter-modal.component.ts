/*
 * Edits a copy of the trainer filter and returns it only on saving. The copy starts from the ids
 * passed in; choosing trainers in a second modal or clearing the filter both go through one
 * method, which also records whether anything changed. The caller gets the ids and that flag
 * together when the modal closes.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { TrainerSelectionComponent } from '@core/people/trainer-selection.component';
import type { TrainerModel } from '@core/people/trainer.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { selectionSummary } from '@core/records/selection-summary';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';

addIcons({ chevronForward });

/** Filters the classes by trainer. Going back changes nothing. */
@Component({
  selector: 'app-calendar-filter-modal-component',
  imports: [IonIcon, ModalFrameComponent, PlainDirective, SaveFooterComponent],
  template: `
    <app-modal-frame title="Calendar filters">
      <button type="button" class="row plain" (click)="openTrainerSelection()">
        <span class="row-body">
          <span class="row-title">Trainers</span>
          <span class="row-text" [plain]="names()"></span>
        </span>
        <ion-icon class="row-icon" name="chevron-forward" aria-hidden="true" />
      </button>
      <button type="button" class="text-button" (click)="onClear()">Clear filter</button>
      <app-save-footer slot="foot" [save]="onSave" />
    </app-modal-frame>
  `,
  styles: `
    .row {
      min-height: 64px;
      margin-top: 8px;
    }

    .text-button {
      margin: 8px var(--side);
    }
  `,
})
export class CalendarFilterModalComponent {
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<{ readonly selectedIds: readonly string[]; readonly isChanges: boolean }>();

  readonly trainers = input<readonly TrainerModel[]>([]);
  readonly trainerIds = input<readonly string[]>([]);
  /**
   * Starts with the ids passed in but can be changed here without touching the caller's list. If
   * the input changes, the copy starts again from it.
   */
  readonly #ids = linkedSignal(() => this.trainerIds());
  readonly #isChanges = signal(false);

  protected readonly names = computed(() =>
    selectionSummary(this.#ids(), this.trainers(), {
      all: 'All trainers',
      some: 'trainers selected',
      none: 'No trainer selected',
      nameOf: ({ fullName }) => fullName,
    }),
  );

  protected async openTrainerSelection(): Promise<void> {
    const inputs = { trainers: this.trainers(), selectedIds: this.#ids(), isShowSelectAll: true };
    const choice = await this.#modal.openModal(TrainerSelectionComponent, inputs);
    // Closing the selection without an answer leaves the ids as they are.
    if (choice?.selectedIds) this.#choose(choice.selectedIds, choice.isChanges);
  }

  protected onClear(): void {
    // An empty list stands for no filter, and clearing counts as a change even if the list was
    // empty already.
    this.#choose([], true);
  }

  protected readonly onSave = (): unknown =>
    this.handle.dismiss({ selectedIds: this.#ids(), isChanges: this.#isChanges() });

  #choose(ids: readonly string[], isChange = false): void {
    this.#ids.set(ids);
    // The flag is only ever raised: after "Clear filter", a selection that reports no changes
    // doesn't lower it again.
    if (isChange) this.#isChanges.set(true);
  }
}
