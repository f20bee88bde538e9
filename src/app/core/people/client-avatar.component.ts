/*
 * Hands a client's picture path, name and colour on to the shared avatar component, with
 * `isClient` always set. The host is `display: contents`, so it adds no box and the avatar takes
 * part directly in the parent's layout.
 */
import { Component, input } from '@angular/core';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import type { ClientModel } from './client.model';

/** A client's round picture, or their initials if they have none. */
@Component({
  selector: 'app-client-avatar',
  imports: [AvatarRandomComponent],
  template: `
    <app-avatar-random-component
      [src]="client().photo_filename_webpath"
      [first]="client().first"
      [last]="client().last"
      [color]="client().color"
      [isClient]="true"
      [size]="size()"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ClientAvatarComponent {
  readonly client =
    input.required<Pick<ClientModel, 'photo_filename_webpath' | 'first' | 'last' | 'color'>>();
  readonly size = input<number>();
}
