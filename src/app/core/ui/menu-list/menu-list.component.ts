import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';

addIcons({ chevronForward });

export interface MenuEntry {
  readonly label: string;
  /** What else there is to say, beneath it. */
  readonly text?: string;
  readonly icon: string;
  /** The pale ground that tells this kind of thing apart everywhere. */
  readonly tint?: 'blue' | 'green' | 'yellow' | 'purple' | 'orange';
  readonly isShown?: boolean;
  /** It does something at once instead of leading to a page. */
  readonly isAction?: boolean;
  readonly open: () => unknown;
}

/** The entries of a menu page. */
@Component({
  selector: 'app-menu-list',
  imports: [IonIcon],
  template: `
    @for (entry of entries(); track entry.label) {
      @if (entry.isShown !== false) {
        <button type="button" class="row menu" (click)="entry.open()">
          <span class="tile" [class]="entry.tint"><ion-icon [name]="entry.icon" /></span>
          <span class="row-body">
            <span class="row-title">{{ entry.label }}</span>
            @if (entry.text) {
              <span class="row-text">{{ entry.text }}</span>
            }
          </span>
          @if (!entry.isAction) {
            <ion-icon class="row-sign" name="chevron-forward" />
          }
        </button>
      }
    }
  `,
  host: { class: 'rows' },
  styles: `
    :host {
      display: block;
    }
  `,
})
export class MenuListComponent {
  readonly entries = input.required<readonly MenuEntry[]>();
}
