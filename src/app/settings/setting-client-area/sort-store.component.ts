/*
 * Loads the stored order of the store sections, lets the user move them and sends the new order
 * back. `#order` is the working copy: `#read` fills it, each move replaces it and `onSaveSort`
 * turns it into numbered entries. Rows and the save button wait for the load to succeed, so the
 * default order can't overwrite a stored one that hasn't arrived.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { cubeOutline, pricetagOutline, ribbonOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ClientAreaService } from '@core/people/client-area.service';
import { moveItem } from '@core/records/move-item';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';

addIcons({ cubeOutline, pricetagOutline, ribbonOutline });

/**
 * The order to start from if none has been stored.
 */
const STORE_TYPES = ['products', 'packages', 'memberships'];

/**
 * Keyed by the section names that the service uses. A name without an entry still gets a row,
 * which is why the template reads `look` with optional chaining.
 */
const LOOKS = new Map([
  ['products', { icon: 'pricetag-outline', tint: 'yellow' }],
  ['packages', { icon: 'cube-outline', tint: 'blue' }],
  ['memberships', { icon: 'ribbon-outline', tint: 'green' }],
]);

/** Sorts the sections of the store. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- a dialog, which no template uses
  selector: 'sort-store',
  imports: [
    IonIcon,
    ModalFrameComponent,
    RetryComponent,
    SaveFooterComponent,
    SortableDirective,
    SortHandleComponent,
  ],
  template: `
    <app-modal-frame title="Store management">
      <app-retry [lists]="[stored]" />
      <div appSortable (sorted)="doReorderStoreTypes($event)">
        @for (type of rows(); track type.name) {
          <div class="row menu">
            <span [class]="'tile ' + type.look?.tint"><ion-icon [name]="type.look?.icon" /></span>
            <span class="row-body"
              ><span class="row-title">{{ type.title }}</span></span
            >
            <app-sort-handle [label]="'Move ' + type.title" />
          </div>
        }
      </div>
      <app-save-footer slot="foot" [disabled]="!stored.isLoaded()" [save]="onSaveSort" />
    </app-modal-frame>
  `,
  styles: `
    app-sort-handle {
      margin-right: -10px;
    }

    .held {
      z-index: 1;
      background: var(--page);
      box-shadow: 0 2px 12px rgb(0 0 0 / 18%);
    }
  `,
})
export class SortStore {
  readonly #area = inject(ClientAreaService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal();

  readonly #order = signal<readonly string[]>(STORE_TYPES);
  /**
   * Tracks whether the load succeeded and lets the user retry it. The rows are taken from `#order`
   * instead, as that also contains the moves.
   */
  protected readonly stored = new Choices('display order of your store', () => this.#read());
  /**
   * The title is the name with a capital first letter: "products" becomes "Products".
   */
  protected readonly rows = computed(() =>
    this.stored.isLoaded()
      ? this.#order().map((name) => ({
          name,
          title: name.charAt(0).toUpperCase() + name.slice(1),
          look: LOOKS.get(name),
        }))
      : [],
  );

  constructor() {
    void this.stored.load();
  }

  /**
   * Changes only the working copy. Nothing is sent until the user saves.
   */
  protected doReorderStoreTypes({ from, to }: Moved): void {
    this.#order.update((order) => moveItem(order, from, to));
  }

  /**
   * An arrow function, so that `this` is kept when the footer calls it.
   */
  protected readonly onSaveSort = async (): Promise<void> => {
    // Positions start at 1, as in the reply that `#read` handles. With memberships moved to the
    // top, the entries are memberships 1, products 2 and packages 3.
    const order = this.#order().map((type, index) => ({ type, order: index + 1 }));
    const send = () => this.#area.setStoreTypesSorting(order);
    // The dialog closes only after a successful write. Otherwise it stays open with the chosen
    // order, ready for another attempt.
    if (await this.#writes.runWrite({ send, ok: 'Order sorting has been saved' }))
      await this.handle.dismiss();
  };

  /**
   * The service returns the sections by position, starting at 1, or an empty list if they were never sorted.
   */
  async #read(): Promise<readonly string[]> {
    const stored = payloadOf<Readonly<Record<string, string>>>(
      await lastValueFrom(this.#area.getStoreTypesSorting()),
    );
    // The keys are positions in text form and are compared as numbers, since as text "10" would
    // come before "2". A reply with packages at 2 and products at 1 gives products, packages.
    const order = Object.entries(stored)
      .sort(([a], [b]) => Number(a) - Number(b))
      .map(([, type]) => type);
    // An empty reply leaves the default order in place, as the dialog would have no rows
    // otherwise.
    if (order.length) this.#order.set(order);
    return order;
  }
}
