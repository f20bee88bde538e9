import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';

addIcons({ addOutline });

/**
 * Shown instead of an empty list: a picture, a text, and a button to add the first entry. `app-list-frame` includes it.
 * Without a picture, the text is where the first row would be. If there are several ways to start, put their buttons
 * inside.
 */
@Component({
  selector: 'app-empty-state',
  imports: [IonIcon],
  template: `
    @if (picture()) {
      <img [src]="picture()" alt="" width="176" height="176" draggable="false" />
    }
    @if (text()) {
      <p role="status">{{ text() }}</p>
    }
    @if (action()) {
      <button type="button" class="main-button" (click)="act.emit()">
        <ion-icon [name]="icon()" />{{ action() }}
      </button>
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      box-sizing: border-box;
      min-height: 100%;
      padding: 24px;
      text-align: center;
    }

    /* Slightly above the middle of the page. */
    :host:has(img) {
      justify-content: center;
      height: 100%;
      min-height: max-content;
      padding-block: 0 var(--floor);
    }

    :host:has(img)::after {
      flex: 0 1 24%;
      content: '';
    }

    img {
      flex: none;
    }

    p {
      color: var(--text-2);
      font-size: 17px;
      line-height: 24px;
    }

    button {
      flex: none;
      margin-top: 24px;
    }

    ion-icon {
      margin-left: -6px;
      font-size: 24px;
    }
  `,
})
export class EmptyStateComponent {
  readonly picture = input('assets/img/upcoming_events_empty.svg');
  readonly text = input('');
  /** The text of the button. Without it, there is no button. */
  readonly action = input('');
  readonly icon = input('add-outline');
  readonly act = output<void>();
}
