import { Component, input } from '@angular/core';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';

/** The client whom a page is about: the picture, the name, and what the page puts beneath. */
@Component({
  selector: 'app-avatar-header',
  imports: [ClientAvatarComponent, PlainDirective],
  template: `
    @let client = currentClient();
    <app-client-avatar [client]="client" [size]="92" />
    @if (!hideInfo()) {
      <h2 [plain]="client.shownName"></h2>
      <ng-content />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 12px;
      padding: 20px var(--side) 12px;
    }

    h2 {
      max-width: 100%;
      font: 900 24px/32px var(--ion-font-family);
      text-align: center;
      overflow-wrap: anywhere;
    }
  `,
})
export class AvatarHeader {
  readonly currentClient = input.required<ClientModel>();
  readonly hideInfo = input(false);
}
