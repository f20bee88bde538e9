/*
 * Frames the dashboard: a header with the tab bar for staff, and below it a router outlet that
 * shows the matching child route. In the client app the tab bar is left out.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { BasePage } from '@core/page/base-page';
import { StorageService } from '@core/session/storage.service';
import { HeaderComponent } from '@core/ui/header/header.component';
import { RoutedTabsComponent } from '@core/ui/routed-tabs/routed-tabs.component';

/**
 * Each key is also the path of a child route in `dashboard.route.ts`, so change both together.
 */
const DASHBOARD_TABS = [
  { key: 'upcoming', title: 'Upcoming' },
  { key: 'past', title: 'Past' },
  { key: 'summary', title: 'Summary' },
  { key: 'reminders', title: 'Reminders' },
] as const;

/** The start page of both staff and clients. */
@Component({
  selector: 'app-dashboard',
  imports: [HeaderComponent, IonRouterOutlet, RoutedTabsComponent],
  template: `
    <app-header-component title="Dashboard">
      @if (!isClientApp()) {
        <app-routed-tabs slot="below" home="/tabs/dashboard" [tabs]="tabs" />
      }
    </app-header-component>
    <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>
  `,
})
export default class DashboardPage extends BasePage {
  readonly #storage = inject(StorageService);
  protected readonly header = viewChild.required(HeaderComponent);
  protected readonly tabs = DASHBOARD_TABS;
  protected readonly isClientApp = signal(this.#storage.isClientApp());

  ngOnEnter(): void {
    // The signal holds a copy of the stored value, so it has to be read again for the tab bar to
    // follow a change.
    this.isClientApp.set(this.#storage.isClientApp());
    void this.header().checkUnreadExpired();
  }
}
