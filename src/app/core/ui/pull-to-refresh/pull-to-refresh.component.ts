import { Component, input } from '@angular/core';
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
})
export class PullToRefreshComponent {
  /** The indicator disappears when the promise settles, even if it fails. */
  readonly load = input.required<() => unknown>();

  protected async pull({ target }: RefresherCustomEvent): Promise<void> {
    try {
      await this.load()();
    } finally {
      void target.complete();
    }
  }
}
