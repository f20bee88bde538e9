import { Component, computed, effect, input, output, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import type { ShownList } from '@core/data/shown-list';
import { wordsOf } from '@core/records/show-markup';
import { AddButtonComponent } from '../add-button/add-button.component';
import { EmptyStateComponent } from '../empty-state/empty-state.component';
import { EventSkeletonListComponent } from '../event-skeleton/event-skeleton-list.component';
import { LoadMoreComponent } from '../load-more/load-more.component';
import { PullToRefreshComponent } from '../pull-to-refresh/pull-to-refresh.component';
import { SkeletonComponent, type SkeletonKind } from '../skeleton/skeleton.component';

/**
 * The body of a list page, for its `PagedList`. It handles pulling down to refresh, the placeholder while loading,
 * errors, the empty list, loading more rows while scrolling, and the add button. The rows are its content.
 * `slot="above"` is always shown above them, `slot="empty"` only if there are none.
 */
@Component({
  selector: 'app-list-frame',
  imports: [
    AddButtonComponent,
    EmptyStateComponent,
    EventSkeletonListComponent,
    IonContent,
    LoadMoreComponent,
    PullToRefreshComponent,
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

    /* If there is a footer below the list. */
    :host(:not(:last-child)) {
      --floor: 0px;
    }

    app-add-button.loading {
      visibility: hidden;
    }

    .failed {
      padding: 96px 24px;
      color: var(--text-2);
      font-size: 17px;
      text-align: center;
    }

    /*
     * In the space after the last row, beside the round buttons. When it disappears at the end of the list, no row
     * moves under the user's finger.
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
  /** Shown instead of the placeholder while the service is searching. */
  readonly searching = input('');
  readonly picture = input('assets/img/upcoming_events_empty.svg');
  readonly text = input('');
  /** The label of the add button. Without it, e.g. if the user isn't allowed to add anything, there is no button. */
  readonly action = input('');
  readonly icon = input('add-outline');
  /** Whether the add button floats over the rows. An empty list has its own button in any case. */
  readonly hasButton = input(true);
  /** Called when the user pulls down, if that loads more than the list. */
  readonly refresh = input<(() => Promise<unknown>) | null>(null);
  readonly moreText = input('Loading more...');
  /** If no row can be tapped, the rows themselves get the focus, so that they can be scrolled by keyboard. */
  readonly isDisplayOnly = input(false);
  readonly add = output<void>();

  protected readonly wordsOf = wordsOf;
  protected readonly content = viewChild.required(IonContent);

  protected readonly onPull = computed(() => this.refresh() ?? this.list().refresh);

  constructor() {
    // Start at the top after a search, or if another list is shown.
    let isSame = false;
    effect(() => {
      const { text, scrollToTopCount } = this.list();
      text();
      scrollToTopCount?.();
      if (isSame) this.scrollToTop();
      isSame = true;
    });
  }

  scrollToTop(): void {
    void this.content().scrollToTop();
  }
}
