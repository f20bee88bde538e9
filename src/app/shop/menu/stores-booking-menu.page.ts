import { Component, inject, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { isBookingsRoute } from '@core/utilities/routes';
import { bookingsState } from '@app/bookings/bookings.state';
import { storeState } from '../shop.state';
import { StoreService } from '../store.service';
import { StoresMenuComponent } from './stores-menu.component';

/** The store for clients who need a package or membership for a booking. It leads back to that booking. */
@Component({
  selector: 'app-stores-booking-menu',
  imports: [PageHeaderComponent, StoresMenuComponent],
  template: `
    <app-page-header title="Stores" [back]="back" />
    <app-stores-menu-component [isBooking]="true" />
  `,
})
export default class StoresBookingMenuPage extends BasePage {
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #store = inject(StoreService);
  protected readonly menu = viewChild.required(StoresMenuComponent);
  protected readonly back = (): void => this.#store.onBackRoute(true);

  async ngOnEnter(): Promise<void> {
    // `storeVisit` is empty if the client gets here by the browser's forward button.
    const visit = this.#state.of(bookingsState).storeVisit();
    if (visit && isBookingsRoute(this.#state.previousRoute)) this.#store.enterFromBooking(visit);
    if (this.#state.of(storeState).visit()) await this.menu().enter();
    else this.#navParams.backRouter();
  }
}
