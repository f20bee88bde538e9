/*
 * Start page of the store, opened outside a booking. On entry it first ends any visit that began
 * from a booking, then starts the check behind the header and loads the menu.
 */
import { Component, inject, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { HeaderComponent } from '@core/ui/header/header.component';
import { StoreService } from '../store.service';
import { StoresMenuComponent } from './stores-menu.component';

@Component({
  selector: 'app-stores-menu',
  imports: [HeaderComponent, StoresMenuComponent],
  template: `
    <app-header-component title="Stores" />
    <app-stores-menu-component />
  `,
})
export default class StoresMenuPage extends BasePage {
  readonly #store = inject(StoreService);
  protected readonly header = viewChild.required(HeaderComponent);
  /**
   * A required query throws if it is read before the view exists, so it is read in `ngOnEnter` and
   * not in a field.
   */
  protected readonly menu = viewChild.required(StoresMenuComponent);

  async ngOnEnter(): Promise<void> {
    // The client has left their booking.
    this.#store.endVisit();
    // Not awaited, so the menu doesn't wait for this check.
    void this.header().checkUnreadExpired();
    await this.menu().enter();
  }
}
