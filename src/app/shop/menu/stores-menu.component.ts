/*
 * Shows one menu entry for each section of the store, with its label, icon and item count.
 * Sections and items come from the store service, and the list frame handles loading and the empty
 * state around the menu. The component doesn't load anything by itself: the page that contains it
 * must call `enter`. Two pages do so, the plain store menu and the one that clients reach from a
 * booking.
 */
import { Component, computed, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { bagHandleOutline, cubeOutline, ribbonOutline } from 'ionicons/icons';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import type { ServiceType } from '@app/catalogue/service-cate.service';
import { storeState } from '../shop.state';
import { storeList } from '../store-list';
import { StoreService } from '../store.service';

addIcons({ bagHandleOutline, cubeOutline, ribbonOutline });

/**
 * The `Record` type requires an entry for each `ServiceType`, so a new type without a look here
 * fails to compile.
 */
const LOOKS: Readonly<Record<ServiceType, Pick<MenuEntry, 'label' | 'icon' | 'tint'>>> = {
  package: { label: 'Packages', icon: 'cube-outline', tint: 'blue' },
  membership: { label: 'Memberships', icon: 'ribbon-outline', tint: 'green' },
  product: { label: 'Products', icon: 'bag-handle-outline', tint: 'yellow' },
};

/** Menu of the item types in the store, with the number of items for sale. */
@Component({
  selector: 'app-stores-menu-component',
  imports: [ListFrameComponent, MenuListComponent],
  template: `
    <app-list-frame [list]="list" skeleton="menu" [picture]="empty().picture" [text]="empty().text">
      <app-menu-list [entries]="entries()" />
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    app-menu-list {
      padding: 0;
    }
  `,
})
export class StoresMenuComponent {
  readonly #state = inject(StateService);
  readonly #store = inject(StoreService);
  readonly #users = inject(UserService);

  /** Whether the client came from a booking. */
  readonly isBooking = input(false);

  /**
   * Without sections the list counts as empty even if items are loaded, so the frame shows the
   * empty text rather than a blank menu.
   */
  protected readonly list = storeList(() => (this.#store.sections().length ? this.#store.items() : []));
  protected readonly entries = computed(() =>
    this.#store.sections().map(({ type, count }) => ({
      ...LOOKS[type],
      text: `${count} available`,
      // Runs on a tap, and passes on the type of the section that the entry was built from.
      open: () => this.#store.getStoreCategories(type),
    })),
  );
  protected readonly empty = computed(() => {
    // The text about online payments needs both conditions: a client who came from a booking, and
    // a store that is closed to them. In every other case the general text is shown.
    const isClosed = this.#state.of(storeState).setting().noStoreAvailable || this.#store.isSubClient();
    return this.isBooking() && isClosed
      ? {
          picture: 'assets/img/client_memberships_empty.svg',
          text: 'Your PT has not enabled online payments',
        }
      : { picture: 'assets/img/client_products_empty.svg', text: 'This store is empty' };
  });

  /** Call this each time the page opens. */
  async enter(): Promise<void> {
    // These two requests run in the background. What they change in the state reaches the menu
    // through its signals, so only the list itself is awaited.
    void this.#users.getClientSettings();
    void this.#users.getUserLogined();
    await this.list.enter();
  }
}
