/*
 * Shows a link row with the number of chosen clients and, when it is followed, opens a modal to
 * change them. The list starts loading with the component, so that it may be ready by the first
 * tap. The modal can return a changed list, and `chosen` is rebuilt from that list, so parents
 * receive whole clients rather than ids.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { Choices } from '@core/data/choices';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { selectedCount } from '@core/records/selection-summary';
import { LinkFieldComponent } from '@core/ui/field/link-field.component';
import { ClientSelectionComponent } from './client-selection/client-selection.component';
import type { ClientModel } from './client.model';
import { ClientService } from './client.service';

/** A form row that shows how many clients are selected, and opens the list to select them. */
@Component({
  selector: 'app-clients-field',
  imports: [LinkFieldComponent],
  template: `
    <app-link-field [label]="label()" [value]="count()" [hasError]="hasError()" (follow)="choose()" />
  `,
})
export class ClientsFieldComponent {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  readonly label = input('Clients');
  readonly hasError = input(false);
  readonly chosen = model.required<readonly ClientModel[]>();

  readonly #all = new Choices('clients', () => this.#clients.getAll());
  protected readonly count = computed(() => selectedCount(this.chosen().length, 'client'));

  constructor() {
    void this.#all.load();
  }

  protected async choose(): Promise<void> {
    if (!this.#all.isLoaded()) await this.#loader.duringVisit(() => this.#all.load());
    // If the list still isn't loaded, the modal stays closed and the selection is left alone.
    if (!this.#all.isLoaded()) return;
    const choice = await this.#modal.openModal(ClientSelectionComponent, {
      clients: this.#all.rows(),
      selectedIds: this.chosen().map(({ id }) => id),
    });
    // Comes before the return below, so that a changed list is kept even if the selection is the
    // same.
    if (choice?.clients) this.#all.rows.set(choice.clients);
    if (!choice?.isChanges) return;
    const ids = new Set(choice.selectedIds);
    // The result follows the order of the list, and ids that aren't in it are dropped.
    this.chosen.set(this.#all.rows().filter(({ id }) => ids.has(id)));
  }
}
