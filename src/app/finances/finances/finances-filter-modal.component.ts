/*
 * Lets the user choose the clients by which a finance page is filtered. The ids are kept in
 * `items`, a working copy of the input that `choose` replaces from a nested selection modal. The
 * caller gets nothing until this modal is dismissed with a `FinanceFilter`.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { ClientService } from '@core/people/client.service';
import { selectedCount } from '@core/records/selection-summary';
import { LinkFieldComponent } from '@core/ui/field/link-field.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { FinanceFilter } from '../finances.service';

/** Filters a finance page by client. Going back applies the selection, too. */
@Component({
  selector: 'app-finances-filter-modal',
  imports: [LinkFieldComponent, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Invoices" [back]="save">
      <app-link-field label="Clients" [value]="selectedCount(items().length, 'Client')" (follow)="choose()" />
      <button type="button" class="action-row" (click)="clear()">Clear Filter</button>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class FinancesFilterModal {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<FinanceFilter>();

  readonly selectedClientIds = input<readonly string[]>([]);
  protected readonly selectedCount = selectedCount;
  /**
   * Can be set here, but still follows the input: a new value of `selectedClientIds` replaces the
   * choice made so far.
   */
  protected readonly items = linkedSignal(() => this.selectedClientIds());

  protected async choose(): Promise<void> {
    // Read once, so that the loaded clients and the selection modal are based on the same ids.
    const selectedIds = this.items();
    const clients = await this.#loader.duringVisit(() => this.#clients.getActiveMasterClients(selectedIds));
    const choice = await this.#modal.openModal(ClientSelectionComponent, { clients, selectedIds });
    // Without changes, the ids stay as they are. A changed choice that has no ids counts as an
    // empty selection.
    if (choice?.isChanges) this.items.set(choice.selectedIds ?? []);
  }

  /**
   * An arrow function, because the template hands it to the frame and the footer as a value, and a
   * method would lose its `this`.
   */
  protected readonly save = (): unknown =>
    this.handle.dismiss({ selectedClientIds: this.items(), isClear: false });

  /**
   * Closes the modal at once with an empty selection, whatever `items` holds.
   */
  protected clear(): void {
    void this.handle.dismiss({ selectedClientIds: [], isClear: true });
  }
}
