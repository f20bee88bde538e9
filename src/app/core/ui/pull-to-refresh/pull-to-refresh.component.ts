import { Component, ElementRef, input, viewChild } from '@angular/core';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';

/**
 * Loads a page again when the user pulls it down. It goes into an `ion-content`, with `slot="fixed"`. `app-list-frame`
 * and `app-editor-frame` include it.
 */
@Component({
  selector: 'app-pull-to-refresh',
  imports: [IonRefresher, IonRefresherContent],
  template: `
    <ion-refresher slot="fixed" (ionRefresh)="pull($any($event))"><ion-refresher-content /></ion-refresher>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
  host: { '(document:pointerdown)': 'pauseInField($event)' },
})
export class PullToRefreshComponent {
  /** The indicator disappears when the promise settles, even if it fails. */
  readonly load = input.required<() => unknown>();
  protected readonly refresher = viewChild.required<unknown, ElementRef<HTMLIonRefresherElement>>(
    IonRefresher,
    { read: ElementRef },
  );

  /** Dragging the mouse in a field selects its text. The page mustn't move along. */
  protected pauseInField({ pointerType, target }: PointerEvent): void {
    const isInField = (target as Element).closest('input, textarea, [contenteditable="true"]') !== null;
    this.refresher().nativeElement.disabled = pointerType === 'mouse' && isInField;
  }

  protected async pull({ target }: RefresherCustomEvent): Promise<void> {
    try {
      await this.load()();
    } finally {
      void target.complete();
    }
  }
}
