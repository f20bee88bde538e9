import { Component, inject, signal } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ClientPage } from '@core/page/client-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';

/** What the business has sold to a client: a tab for each kind. */
@Component({
  selector: 'app-clients-services',
  imports: [IonRouterOutlet, PageHeaderComponent, SegmentComponent],
  template: `
    <app-page-header title="Services" [subtitle]="clientName()" [back]="back">
      <app-segment slot="below" [options]="tabs" [chosen]="activeTab()" (chosenChange)="open($event)" />
    </app-page-header>
    <div class="tab"><ion-router-outlet [swipeGesture]="false" /></div>
  `,
  styles: `
    .tab {
      position: relative;
      flex: 1;
    }
  `,
})
export default class ClientsServicesPage extends ClientPage {
  readonly #nav = inject(NavService);

  protected readonly tabs = [
    { key: 'packages', title: 'Packages' },
    { key: 'memberships', title: 'Memberships' },
    { key: 'products', title: 'Products' },
  ];
  protected readonly activeTab = signal(this.tabs[0].key);
  protected readonly back = (): unknown => this.#nav.navigateBack('/clients-setting');

  protected onClientEnter(): void {
    this.activeTab.set(this.router.url.split(/[/?#]/)[2]);
  }

  /** Tabs take each other's place in the history: the phone's way back leads out of the page, not through them. */
  protected open(tab: string | null): void {
    void this.#nav.navigateRoot(`/clients-services/${tab}`, { animated: false, replaceUrl: true });
  }
}
