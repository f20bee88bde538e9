/*
 * Shows the open client's profile, using the shared client form in its read-only mode. The client
 * is fetched again on entry and on return, and the template follows `client()`, so it shows the
 * result without further steps. Editing takes place on a separate page, which receives the client
 * through the navigation state.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { ClientPage } from '@core/page/client-page';
import { ClientService } from '@core/people/client.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { AvatarHeader } from '../avatar-header/avatar-header.component';
import { ClientsDetailsComponent } from '../client-details-form/clients-details.component';

addIcons({ createOutline });

/** A read-only page with the open client's details. */
@Component({
  selector: 'app-clients-info',
  imports: [AvatarHeader, ClientsDetailsComponent, IonContent, IonIcon, PageHeaderComponent],
  template: `
    <app-page-header title="Profile" [back]="onBack">
      <button slot="end" type="button" class="bar-button" aria-label="Edit" (click)="onEdit()">
        <ion-icon name="create-outline" />
      </button>
    </app-page-header>
    <ion-content>
      @if (client().id) {
        <app-avatar-header [currentClient]="client()" />
        <app-clients-details-component [client]="client()" [isOnlyInfo]="true" />
      }
    </ion-content>
  `,
})
export default class ClientsInfoPage extends ClientPage {
  readonly #clients = inject(ClientService);
  readonly #nav = inject(NavService);

  constructor() {
    super();
    // Picks up changes made elsewhere, such as on the edit page, when the user comes back to this
    // one.
    this.reloadOnReturn(() => this.#clients.refreshOpenClient());
  }

  protected readonly onBack = (): unknown => this.#nav.navigateBack('/clients-setting');

  /**
   * Returns the promise, so the base class can wait for the refresh to finish.
   */
  protected onClientEnter(): Promise<void> {
    return this.#clients.refreshOpenClient();
  }

  protected onEdit(): void {
    // Has to be set before navigating: the details page takes its client from this state on entry
    // and shows no form without one.
    this.navParams.state = { client: this.client() };
    void this.#nav.navigateForward('/clients-details');
  }
}
