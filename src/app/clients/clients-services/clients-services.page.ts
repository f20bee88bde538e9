/*
 * Frames three fixed tabs for what a client has bought and shows the chosen one in a nested router
 * outlet. It loads nothing itself, and the tabs don't depend on the user's rights. Going back
 * leads to the client's menu whichever tab is open.
 */
import { Component, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ClientPage } from '@core/page/client-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RoutedTabsComponent } from '@core/ui/routed-tabs/routed-tabs.component';
import { NavService } from '@core/utilities/nav.service';

/** A client's packages, memberships and products. */
@Component({
  selector: 'app-clients-services',
  imports: [IonRouterOutlet, PageHeaderComponent, RoutedTabsComponent],
  template: `
    <app-page-header title="Services" [subtitle]="clientName()" [back]="back">
      <app-routed-tabs slot="below" home="/clients-services" [tabs]="tabs" />
    </app-page-header>
    <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>
  `,
})
export default class ClientsServicesPage extends ClientPage {
  readonly #nav = inject(NavService);

  /**
   * Each key is the last part of a route under "/clients-services", so "packages" belongs to
   * "/clients-services/packages". A changed key needs the same change in the routes.
   */
  protected readonly tabs = [
    { key: 'packages', title: 'Packages' },
    { key: 'memberships', title: 'Memberships' },
    { key: 'products', title: 'Products' },
  ];
  protected readonly back = (): unknown => this.#nav.navigateBack('/clients-setting');

  protected onClientEnter(): void {
    // Each tab loads its own data.
  }
}
