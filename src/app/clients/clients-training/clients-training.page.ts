/*
 * Frames a client's training pages with a header, a row of tabs and a router outlet, in which the
 * child route of the selected tab renders. The page itself loads nothing. It only remembers, when
 * it is created, where its back button leads.
 */
import { Component, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ClientPage } from '@core/page/client-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RoutedTabsComponent } from '@core/ui/routed-tabs/routed-tabs.component';
import { NavService } from '@core/utilities/nav.service';

const HOME = '/clients-training';

/** A client's workouts, programs and nutrition plans. */
@Component({
  selector: 'app-clients-training',
  imports: [IonRouterOutlet, PageHeaderComponent, RoutedTabsComponent],
  template: `
    <app-page-header title="Training" [subtitle]="clientName()" [back]="back">
      <app-routed-tabs slot="below" [home]="home" [tabs]="tabs" />
    </app-page-header>
    <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>
  `,
})
export default class ClientsTrainingPage extends ClientPage {
  readonly #nav = inject(NavService);

  protected readonly home = HOME;
  /**
   * Each `key` is also the path of a child route of `clients-training`, so rename both together.
   */
  protected readonly tabs = [
    { key: 'workouts', title: 'Workouts' },
    { key: 'assigned-programs', title: 'Assigned Programs' },
    { key: 'nutritions', title: 'Nutrition' },
    { key: 'assessments', title: '' },
  ];

  /** Where the user came from. Saved now, as changing tabs also changes `previousRoute`. */
  readonly #origin = this.state.previousRoute;
  /**
   * Without a previous route, it leads to the client's settings. As an arrow function it keeps
   * `this` when the header calls it.
   */
  protected readonly back = (): unknown => this.#nav.navigateBack(this.#origin || '/clients-setting');

  protected onClientEnter(): void {
    // Each tab loads its own data.
  }
}
