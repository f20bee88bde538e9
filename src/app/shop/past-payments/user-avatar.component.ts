/*
 * Draws the avatar of the user in the global state, at a size that the parent may set.
 */
import { Component, inject, input } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';

/** The signed-in user's picture. */
@Component({
  selector: 'app-avatar-component',
  imports: [AvatarRandomComponent],
  template: `
    @let person = user();
    <app-avatar-random-component
      [src]="person.photo"
      [first]="person.first"
      [last]="person.last"
      [color]="person.avatar_color"
      [size]="size()"
    />
  `,
})
export class UserAvatarComponent {
  /**
   * Keeps the signal rather than its value, so a new photo, name or colour shows without reloading
   * the component.
   */
  protected readonly user = inject(StateService).globalState.user;
  readonly size = input(34);
}
