/*
 * Keeps no list or index of its own: the opener passes `step`, which moves the row, and
 * `positionNow`, which reads its place. A tap on either button calls the first, then the second,
 * and the answer goes into the status line.
 */
import { Component, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { arrowDownOutline, arrowUpOutline } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';

/**
 * The card with "Up" and "Down", to move a row without dragging it. It stays open for further moves, and shows the new
 * position.
 */
@Component({
  selector: 'app-move-menu',
  imports: [IonIcon, PlainDirective],
  template: `
    <div class="head">
      <h2 [plain]="title()"></h2>
      <p class="note" role="status">{{ position() }}</p>
    </div>
    <div class="actions">
      <button type="button" (click)="move(-1)"><ion-icon name="arrow-up-outline" />Up</button>
      <button type="button" (click)="move(1)"><ion-icon name="arrow-down-outline" />Down</button>
    </div>
  `,
  styleUrl: '../action-menu/action-menu.component.css',
  styles: `
    .note {
      margin: -14px var(--side) 16px;
    }
  `,
})
export class MoveMenuComponent {
  readonly handle = injectModal();
  readonly title = input('');
  readonly step = input.required<(by: 1 | -1) => void>();
  readonly positionNow = input.required<() => string>();
  /**
   * Needs to be writable: the handle's `positionNow` counts DOM elements, which no signal tracks,
   * so a move alone wouldn't update the text.
   */
  protected readonly position = linkedSignal(() => this.positionNow()());

  constructor() {
    addIcons({ arrowDownOutline, arrowUpOutline });
    closeWithPage(this.handle);
  }

  protected move(by: 1 | -1): void {
    // Has to come first. The list redraws before `step` returns, so "2 of 5" is read as "3 of 5"
    // after Down. At either end nothing moves and the text stays.
    this.step()(by);
    this.position.set(this.positionNow()());
  }
}
