import { Component, input, model, output } from '@angular/core';
import { SwitchFieldComponent } from '../field/switch-field.component';
import { type PopupAnswer, PopupFrameComponent } from '../popup-frame/popup-frame.component';

/**
 * Asks before one of a client's plans is changed or removed. With `isSeries`, the user can include the later ones of
 * its series. The question itself is the content.
 */
@Component({
  selector: 'app-series-question',
  imports: [PopupFrameComponent, SwitchFieldComponent],
  template: `
    <app-popup-frame [title]="title()" [answers]="answers()" [close]="back">
      <p><ng-content /></p>
      @if (isSeries()) {
        <app-switch-field [label]="also()" [(isOn)]="isForAll" />
      }
    </app-popup-frame>
  `,
  styles: `
    /* Keeps the frame within the height of the dialog, so that the answers stay visible. */
    :host {
      display: contents;
    }

    p {
      margin: 0;
      line-height: 22px;
      overflow-wrap: anywhere;
    }
  `,
})
export class SeriesQuestionComponent {
  readonly title = input.required<string>();
  /** The text of the main button, e.g. "Remove". */
  readonly yes = input.required<string>();
  readonly isSeries = input(false);
  readonly also = input('');
  readonly isForAll = model(false);
  /** True if the main button was tapped. */
  readonly answered = output<boolean>();

  protected readonly back = () => this.answered.emit(false);

  protected answers(): readonly PopupAnswer[] {
    return [
      { text: 'Back', act: this.back },
      { text: this.yes(), act: () => this.answered.emit(true), isMain: true },
    ];
  }
}
