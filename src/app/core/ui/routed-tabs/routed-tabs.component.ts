import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map } from 'rxjs';
import { NavService } from '@core/utilities/nav.service';
import { SegmentComponent, type SegmentOption } from '../segment/segment.component';

/** One without a title has its page, but no place among the tabs. */
export interface RoutedTab extends SegmentOption {
  /** A right can hide a tab; its route has to refuse those people too. */
  readonly isShown?: boolean;
  /** For a tab that first has to find out which page it is: it leads there itself. */
  readonly open?: () => Promise<unknown>;
}

/**
 * The tabs of a page whose contents are child routes, in the header's `slot="below"`. The page shows the children with
 * <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>. An address without a tab, or with one that
 * this user doesn't have, leads to the tab that was open last, else to the first.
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
    /* The header has it for those that stand in it. */
    :host(:not([slot])) {
      display: block;
      padding: 0 var(--gutter);
    }
  `,
})
export class RoutedTabsComponent {
  readonly #nav = inject(NavService);
  readonly #router = inject(Router);

  /** The page's own address: "/clients-services". */
  readonly home = input.required<string>();
  /** The keys are the paths of the child routes. */
  readonly tabs = input.required<readonly RoutedTab[]>();
  protected readonly shown = computed(() => this.tabs().filter((tab) => tab.isShown !== false));
  protected readonly titled = computed(() => this.shown().filter((tab) => tab.title));

  /** Where the user is, once each navigation has ended. */
  readonly #address = toSignal(
    this.#router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(() => this.#router.url),
    ),
    { initialValue: this.#router.currentNavigation() ? '' : this.#router.url },
  );
  /** The tab in the address: empty when there is none, null while another page is open. */
  readonly #asked = computed(() => {
    const [path] = this.#address().split(/[?#]/);
    if (path === this.home()) return '';
    return path.startsWith(`${this.home()}/`) ? path.slice(this.home().length + 1).split('/')[0] : null;
  });
  protected readonly active = linkedSignal<string | null, string | null>({
    source: this.#asked,
    computation: (asked, previous) => (this.#has(asked) ? asked : (previous?.value ?? null)),
  });

  constructor() {
    effect(() => {
      const asked = this.#asked();
      if (asked === null || this.#has(asked)) return;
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

  /** Tabs take each other's place in the history: the phone's way back leads out of the page, not through them. */
  protected async open(key: string | null): Promise<void> {
    const tab = this.shown().find((other) => other.key === key);
    this.active.set(key);
    try {
      await (tab?.open?.() ??
        this.#nav.navigateRoot(`${this.home()}/${key}`, { animated: false, replaceUrl: true }));
    } finally {
      // Nothing has opened when it didn't find out. Another tab may have been tapped meanwhile.
      if (this.active() === key) this.active.set(this.#asked() || null);
    }
  }
}
