import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { Guard } from '@core/feedback/guard';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { closeOutline } from '../first-icons';

addIcons({ closeOutline });

export interface PopupAnswer {
  readonly text: string;
  /** Return a promise for everything that this does: other taps are ignored until it settles. */
  readonly act: () => unknown;
  readonly isMain?: boolean;
  readonly isDanger?: boolean;
  readonly isDisabled?: boolean;
}

/**
 * The frame of a small dialog with fields: a title, the content, and the answers in one row. Open it with `openModal`
 * and 'modal-popup'. For a question without fields, use `AlertService.ask`.
 */
@Component({
  selector: 'app-popup-frame',
  imports: [PlainDirective, IonIcon],
  template: `
    <header>
      <h2 [plain]="title()"></h2>
      @if (hasClose()) {
        <button type="button" class="close" aria-label="Close" (click)="guard.run(close())">
          <ion-icon name="close-outline" />
        </button>
      }
    </header>
    <div class="body"><ng-content /></div>
    @if (answers().length) {
      <footer>
        @for (answer of answers(); track answer.text) {
          <button
            type="button"
            [class.main]="answer.isMain"
            [class.danger]="answer.isDanger"
            [disabled]="answer.isDisabled"
            (click)="guard.run(answer.act)"
          >
            {{ answer.text }}
          </button>
        }
      </footer>
    }
  `,
  styleUrl: './popup-frame.component.css',
})
export class PopupFrameComponent {
  readonly #handle = injectModal();
  protected readonly guard = new Guard();

  readonly title = input('');
  readonly hasClose = input(true);
  readonly answers = input<readonly PopupAnswer[]>([]);
  readonly close = input<() => unknown>(() => this.#handle.dismiss());

  constructor() {
    // The phone's back button does the same as the close button, even if there is none.
    this.#handle.canDismiss = (_result, role) => {
      const isBack = role === 'backdrop';
      if (isBack) void this.guard.run(this.close());
      return Promise.resolve(!isBack);
    };
  }
}
