import { Component, input, output, viewChild } from '@angular/core';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { AddButtonComponent } from '../add-button/add-button.component';
import { EmptyStateComponent } from '../empty-state/empty-state.component';
import { EventSkeletonListComponent } from '../event-skeleton/event-skeleton-list.component';
import { LoadMoreComponent } from '../load-more/load-more.component';
import { SkeletonComponent, type SkeletonKind } from '../skeleton/skeleton.component';

/**
 * The body of a list page: pull-to-refresh, bars until the first load has ended, a picture when there is nothing, further
 * rows on the way down, and the floating button. The rows themselves are its content.
 */
@Component({
  selector: 'app-list-frame',
  imports: [
    AddButtonComponent,
    EmptyStateComponent,
    EventSkeletonListComponent,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    LoadMoreComponent,
    SkeletonComponent,
  ],
  templateUrl: './list-frame.component.html',
  styles: `
    :host {
      position: relative;
      display: flex;
      flex: 1;
      min-height: 0;
    }

    /* A footer stands beneath. */
    :host(:not(:last-child)) {
      --floor: 0px;
    }

    .failed {
      padding: 96px 24px;
      color: var(--text-2);
      font-size: 17px;
      text-align: center;
    }
  `,
})
export class ListFrameComponent {
  readonly isLoaded = input(true);
  /** The load has failed. While nothing was ever loaded, the list offers to try again. */
  readonly hasFailed = input(false);
  readonly isEmpty = input(false);
  readonly skeleton = input<SkeletonKind>('person');
  readonly picture = input('assets/img/upcoming_events_empty.svg');
  readonly text = input('');
  /** What the add button is called; without it, or without the right to add, there is none. */
  readonly action = input('');
  /** Whether the floating button shows beside the rows. The empty list has its own button all the same. */
  readonly hasButton = input(true);
  /** Loads the list again. Its promise ends the indicator, whatever comes of it. */
  readonly refresh = input<(() => unknown) | null>(null);
  /** Loads the next rows; set only while there are more. */
  readonly more = input<(() => unknown) | null>(null);
  readonly moreText = input('Loading more...');
  readonly add = output<void>();

  protected readonly content = viewChild.required(IonContent);

  protected async pull(event: RefresherCustomEvent): Promise<void> {
    try {
      await this.refresh()?.();
    } finally {
      void event.target.complete();
    }
  }

  scrollToTop(): void {
    void this.content().scrollToTop();
  }
}
