import { Component, computed, effect, input, output, viewChild } from '@angular/core';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import type { ShownList } from '@core/data/shown-list';
import { wordsOf } from '@core/records/show-markup';
import { AddButtonComponent } from '../add-button/add-button.component';
import { EmptyStateComponent } from '../empty-state/empty-state.component';
import { EventSkeletonListComponent } from '../event-skeleton/event-skeleton-list.component';
import { LoadMoreComponent } from '../load-more/load-more.component';
import { SkeletonComponent, type SkeletonKind } from '../skeleton/skeleton.component';

/**
 * The body of a list page around its `PagedList`: pull-to-refresh, bars until the first load has ended, the offer to try
 * again, a picture when there is nothing, further rows on the way down, and the floating button. The rows themselves are
 * its content; `slot="above"` stands over them, also when there are none, `slot="empty"` only then, beneath the picture.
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

    /*
     * It lies in the room after the last row, beside the round buttons: as it goes at the end of the list, no row moves from
     * under a finger.
     */
    app-load-more {
      justify-content: flex-start;
      margin-bottom: -60px;
      padding: 0 var(--side);
    }

    .searching {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 10px;
      margin-top: 40px;
      color: var(--text-2);
    }

    .further {
      padding: 8px;
    }
  `,
})
export class ListFrameComponent {
  readonly list = input.required<ShownList>();
  readonly skeleton = input<SkeletonKind>('person');
  /** What shows in place of the bars while the service searches. */
  readonly searching = input('');
  readonly picture = input('assets/img/upcoming_events_empty.svg');
  readonly text = input('');
  /** What the add button is called; without it, or without the right to add, there is none. */
  readonly action = input('');
  readonly icon = input('add-outline');
  /** Whether the floating button shows beside the rows. The empty list has its own button all the same. */
  readonly hasButton = input(true);
  /** What pulling down does when it isn't only the list that loads again. */
  readonly refresh = input<(() => Promise<unknown>) | null>(null);
  readonly moreText = input('Loading more...');
  /** Nothing in the rows can be tapped. Keys still have to scroll them. */
  readonly isDisplayOnly = input(false);
  readonly add = output<void>();

  protected readonly wordsOf = wordsOf;
  protected readonly content = viewChild.required(IonContent);

  protected readonly pulls = computed(() => this.refresh() ?? this.list().refresh);

  constructor() {
    // What a search finds, and another list, is read from the top.
    let isSame = false;
    effect(() => {
      const { text, begun } = this.list();
      text();
      begun?.();
      if (isSame) this.scrollToTop();
      isSame = true;
    });
  }

  protected async pull(event: RefresherCustomEvent, refresh: () => Promise<unknown>): Promise<void> {
    try {
      await refresh();
    } finally {
      void event.target.complete();
    }
  }

  scrollToTop(): void {
    void this.content().scrollToTop();
  }
}
