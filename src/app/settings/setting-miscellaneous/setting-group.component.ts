/*
 * Shows a heading button that toggles a block of projected content. A tap flips one signal, which
 * drives the chevron, the aria-expanded state and whether the block is in the DOM. Angular creates
 * projected content along with the parent, so controls inside keep their state while the group is
 * closed.
 */
import { Component, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown, chevronForward } from 'ionicons/icons';

// Icons registered under camelCase keys can also be found by their kebab-case names, which the
// template uses.
addIcons({ chevronDown, chevronForward });

/** A group of settings that expands when its title is tapped. */
@Component({
  selector: 'app-setting-group',
  imports: [IonIcon],
  template: `
    <h2>
      <button type="button" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
        {{ title() }}
        <ion-icon [name]="isOpen() ? 'chevron-down' : 'chevron-forward'" />
      </button>
    </h2>
    @if (isOpen()) {
      <div class="content form-group" [class.unknown]="!isKnown()" [inert]="!isKnown()"><ng-content /></div>
    }
  `,
  styleUrl: '../../core/ui/line-below.css',
  styles: `
    h2 {
      margin: 0;
    }

    button {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 12px;
      width: 100%;
      min-height: 56px;
      padding: 8px var(--side);
      font: 700 16px/21px var(--ion-font-family);
      text-align: left;
    }

    [aria-expanded='true'] {
      color: var(--brand-ink);
    }

    ion-icon {
      flex: none;
      color: var(--icon);
      font-size: 18px;
    }

    [aria-expanded='true'] ion-icon {
      color: inherit;
    }

    .content {
      padding-bottom: 8px;
    }
  `,
})
export class SettingGroupComponent {
  /**
   * Stays visible when closed, as it labels the button.
   */
  readonly title = input.required<string>();
  /** False while its content is loading. */
  readonly isKnown = input(true);
  protected readonly isOpen = signal(false);
}
