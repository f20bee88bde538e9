import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';

addIcons({ addOutline });

/**
 * What a list shows when there is nothing in it: a picture, a line, and the way to the first entry. Without a picture the
 * line stands where the first row would. Several ways to begin stand inside it.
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

    /* Its middle stands a little above that of the page. */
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
  /** The text of the button; none shows when it is empty. */
  readonly action = input('');
  readonly icon = input('add-outline');
  readonly act = output<void>();
}
