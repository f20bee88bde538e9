/*
 * Lets the user build a payment filter and hands it back to the opener, without loading any
 * payments itself. Edits gather in `#values`, a signal that starts from the `data` input, and the
 * form fields and the two choosers write to it through `filter`. Each way out in this class
 * dismisses with a filter and `isSet`, which tells the opener whether to apply the filter or just
 * remember it.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Choices } from '@core/data/choices';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { ClientService } from '@core/people/client.service';
import { TrainerSelectionComponent } from '@core/people/trainer-selection.component';
import { TrainerService } from '@core/people/trainer.service';
import { fields } from '@core/records/fields';
import { selectionSummary } from '@core/records/selection-summary';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PaymentCategoryService } from '../payment-category.service';
import { NO_FILTER, type PaymentFilter } from './payment-filter';

const WORDS = { all: 'All selected', some: 'selected' };

/** Filters the list of payments. Going back keeps the choices for next time, but doesn't apply them. */
@Component({
  selector: 'app-payment-filter-modal',
  imports: [FORM, ModalFrameComponent, RetryComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Filter payments" [back]="leave">
      <app-retry [lists]="[categories]" />
      <app-choice-field
        label="Payment category"
        [choices]="categories.rows()"
        none="All"
        [(chosen)]="filter.category_id"
      />
      <app-link-field label="Select clients" [value]="clientsText()" (follow)="chooseClients()" />
      <app-link-field label="Select trainers" [value]="trainersText()" (follow)="chooseTrainers()" />
      <app-field label="From date" [isShort]="true">
        <app-date-control [(model)]="filter.fromDate" />
      </app-field>
      <app-field label="To date" [isShort]="true">
        <app-date-control [(model)]="filter.toDate" />
      </app-field>
      <button type="button" class="action-row" (click)="clear()">Clear filter</button>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentFilterModal {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #trainers = inject(TrainerService);
  /** `isSet` if the filter should be applied. */
  readonly handle = injectModal<{ readonly filter: PaymentFilter; readonly isSet: boolean }>();

  readonly data = input(NO_FILTER);
  /**
   * Writable, unlike the input, so edits stay in this modal until it is dismissed. It would start
   * again from `data` if the opener passed another filter.
   */
  readonly #values = linkedSignal(() => this.data());
  /**
   * One signal per filter field, which is what lets the template bind `filter.fromDate` two-way
   * and the choosers call `set` on a single field.
   */
  protected readonly filter = fields(this.#values);
  /** Including removed ones, as payments may still have them. */
  protected readonly categories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithRemoved(),
  );
  /**
   * Computed from the field's signal, so the text follows as soon as `chooseClients` stores a new
   * selection.
   */
  protected readonly clientsText = computed(() =>
    selectionSummary(this.filter.selectedClientIds(), [], WORDS),
  );
  protected readonly trainersText = computed(() =>
    selectionSummary(this.filter.selectedTrainerIds(), [], WORDS),
  );

  constructor() {
    // Not awaited, as a constructor can't wait: the modal is shown while the categories are still
    // loading.
    void this.#loader.during(this.categories.load);
  }

  protected async chooseClients(): Promise<void> {
    // Read once before the request, so the list of clients and the chooser start from the same
    // selection.
    const selectedIds = this.filter.selectedClientIds();
    const clients = await this.#loader.duringVisit(() => this.#clients.getActiveMasterClients(selectedIds));
    const choice = await this.#modal.openModal(ClientSelectionComponent, { clients, selectedIds });
    // A chooser closed without a result or without changes leaves the filter as it was. A change
    // with no ids stores an empty list, which means all clients.
    if (choice?.isChanges) this.filter.selectedClientIds.set(choice.selectedIds ?? []);
  }

  protected async chooseTrainers(): Promise<void> {
    const trainers = await this.#loader.duringVisit(() => this.#trainers.getAll());
    const selectedIds = this.filter.selectedTrainerIds();
    const inputs = { trainers, selectedIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(TrainerSelectionComponent, inputs);
    if (!choice?.isChanges) return;
    // "All trainers" should include clients without a trainer.
    const ids = choice.selectedIds ?? [];
    // With 3 trainers, choosing all 3 stores an empty list, and `toRequest` then sends no trainer
    // field; choosing 2 stores those 2 ids. The comparison is by count, so `trainers` must be the
    // same list that the chooser was given.
    this.filter.selectedTrainerIds.set(ids.length === trainers.length ? [] : ids);
  }

  /**
   * Arrow functions in fields, as the template passes `leave` and `save` on as values and they
   * must keep their `this`.
   */
  protected readonly leave = (): unknown => this.handle.dismiss({ filter: this.#values(), isSet: false });
  protected readonly save = (): unknown => this.handle.dismiss({ filter: this.#values(), isSet: true });

  protected clear(): void {
    // Applies at once, without a press on save. It passes the `NO_FILTER` object itself and not a
    // copy, because `toRequest` recognises it by identity.
    void this.handle.dismiss({ filter: NO_FILTER, isSet: true });
  }
}
