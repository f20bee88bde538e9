import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map } from 'rxjs';
import { NavService } from '@core/utilities/nav.service';
import { SegmentComponent, type SegmentOption } from '../segment/segment.component';

/** A tab without a title has a page, but isn't shown among the tabs. */
export interface RoutedTab extends SegmentOption {
  /** Hides the tab, e.g. if the user lacks a right. Its route needs a guard as well. */
  readonly isShown?: boolean;
  /** For a tab that first has to find out which page to open, and then opens it. */
  readonly open?: () => Promise<unknown>;
}

/**
 * The tabs of a page whose contents are child routes. It goes into the header's `slot="below"`. The page shows the
 * children with:
 *
 *   <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>
 *
 * If the address has no tab, or one that is hidden from this user, the last open tab is shown, or else the first.
 */
@Component({
  selector: 'app-routed-tabs',
  imports: [SegmentComponent],
  template: `
    @if (titled().length > 1) {
      <app-segment [options]="titled()" [chosen]="active()" (chosenChange)="open($event)" />
    }
  `,
  styles: `
    /* In a header, the header sets the padding. */
    :host(:not([slot])) {
      display: block;
      padding: 0 var(--gutter);
    }
  `,
})
export class RoutedTabsComponent {
  readonly #nav = inject(NavService);
  readonly #router = inject(Router);

  /** The address of the page, e.g. "/clients-services". */
  readonly home = input.required<string>();
  /** The keys are the paths of the child routes. */
  readonly tabs = input.required<readonly RoutedTab[]>();
  protected readonly shown = computed(() => this.tabs().filter((tab) => tab.isShown !== false));
  protected readonly titled = computed(() => this.shown().filter((tab) => tab.title));

  /** The current address, updated after each navigation. */
  readonly #address = toSignal(
    this.#router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(() => this.#router.url),
    ),
    { initialValue: this.#router.currentNavigation() ? '' : this.#router.url },
  );
  /** The tab in the address, "" if there is none, or null while another page is open. */
  readonly #requested = computed(() => {
    const [path] = this.#address().split(/[?#]/);
    if (path === this.home()) return '';
    return path.startsWith(`${this.home()}/`) ? path.slice(this.home().length + 1).split('/')[0] : null;
  });
  protected readonly active = linkedSignal<string | null, string | null>({
    source: this.#requested,
    computation: (requested, previous) => (this.#has(requested) ? requested : (previous?.value ?? null)),
  });

  constructor() {
    effect(() => {
      const requested = this.#requested();
      if (requested === null || this.#has(requested)) return;
      const [first] = this.shown();
      untracked(() => {
        const active = this.active();
        const next = this.#has(active) ? active : first?.key;
        if (next) void this.open(next);
      });
    });
  }

  #has(key: string | null): boolean {
    return this.shown().some((tab) => tab.key === key);
  }

  /** Tabs replace each other in the history, so that the phone's back button leaves the page. */
  protected async open(key: string | null): Promise<void> {
    const tab = this.shown().find((other) => other.key === key);
    this.active.set(key);
    try {
      await (tab?.open?.() ??
        this.#nav.navigateRoot(`${this.home()}/${key}`, { animated: false, replaceUrl: true }));
    } finally {
      // If it found no page, mark the previous tab again, unless the user has tapped another one since.
      if (this.active() === key) this.active.set(this.#requested() || null);
    }
  }
}
