import { Component, inject, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { HeaderComponent } from '@core/ui/header/header.component';
import { storeState } from '../shop.state';
import { StoresMenuComponent } from './stores-menu.component';

/** The way into the store. */
@Component({
  selector: 'app-stores-menu',
  imports: [HeaderComponent, StoresMenuComponent],
  template: `
    <app-header-component title="Stores" />
    <app-stores-menu-component />
  `,
})
export default class StoresMenuPage extends BasePage {
  readonly #state = inject(StateService);
  protected readonly header = viewChild.required(HeaderComponent);
  protected readonly menu = viewChild.required(StoresMenuComponent);

  async ngOnEnter(): Promise<void> {
    // Whoever was booking something has given it up.
    this.#state.of(storeState).visit.set(null);
    void this.header().checkUnreadExpired();
    await this.menu().enter();
  }
}
