import { PathLocationStrategy, PlatformLocation } from '@angular/common';
import { Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { LEADS_BACK } from './back-navigation';
import { type Overlay, TIME_TO_GO_ON } from './overlays';

/** How long an overlay has to close before going back counts as refused, in milliseconds. */
const TIME_TO_LEAVE = 100;
/** How long the browser can take to go to another entry of its history. */
const LONGEST_STEP = 5000;
/** How long the browser usually needs to leave the app. */
const TIME_TO_UNLOAD = 2000;
/** How long leaving can take on a very slow connection. Only used when waiting does no harm. */
const LONGEST_UNLOAD = 60_000;

/** The data that this class stores with each entry of the browser's history. */
interface Entry {
  /** Its index, counted from where the app was opened. */
  readonly place?: number;
  /** An extra entry for the same page, added while an overlay is open. */
  readonly isCover?: boolean;
  /** The URL that this entry had before the app went back from it, for the browser's forward button. */
  readonly left?: string;
}

/** Sets all fields. After a reload, `state` has those of the entry that was open, which may have been an extra one. */
const withEntry = (state: object | null, place: number, isCover = false, left?: string): Entry => ({
  ...state,
  place,
  isCover,
  left,
});

/**
 * Makes the browser's back button work with modals and dialogs. While any of them is open, the history has an
 * extra entry with the same URL. Going back then only removes that entry, and closes the overlay just like
 * its own back arrow. The extra entry goes away with the last overlay, or is replaced by the next page.
 *
 * When the app itself goes back, the browser's history goes back too, so that the back button continues from
 * there.
 */
@Injectable({ providedIn: 'root' })
export class PageHistory extends PathLocationStrategy {
  readonly #injector = inject(Injector);
  /** The router needs this class, so it can't be injected in the constructor. */
  #router?: Router;
  readonly #browser = inject(PlatformLocation);
  /** The open overlays, with the top one last. */
  readonly #overlays: Overlay[] = [];
  #opening?: Promise<Overlay>;
  /** The history index of the current page. */
  #page = this.#pageHere();
  #wasCover = Boolean(this.#here().isCover);
  /** The user has gone back from the extra entry, which is still in the forward history. */
  #isCoverAhead = false;
  /** The index that a step started by this class leads to. */
  #target?: number;
  /** What to do after that step. */
  #next?: () => void;
  #waiting?: ReturnType<typeof setTimeout>;
  /** The next step, if the router or a page has requested it. Overtaken if another page opens before it is taken. */
  #request?: 'running' | 'overtaken';
  /** When the browser began to leave the app for another address. Changing the history would stop that. */
  #unloadStart = -Infinity;
  /** Updates the page's own history entry after its URL has changed. */
  #renewPage?: () => void;

  /**
   * Call this while an overlay is being created: going back then closes the overlay, not the page beneath.
   */
  async expect<T extends Overlay>(opening: Promise<T>): Promise<T> {
    this.#opening = opening;
    try {
      return await opening;
    } finally {
      this.#opening = undefined;
    }
  }

  /** Call this for every overlay that opens. */
  cover(overlay: Overlay): void {
    this.#request = undefined;
    this.#overlays.push(overlay);
    this.#settle();
    void overlay.onWillDismiss().then(() => this.#overlays.splice(this.#overlays.indexOf(overlay), 1));
    // Wait, as another overlay or page often follows, which can reuse the extra entry.
    void overlay.onDidDismiss().then(() => setTimeout(() => this.#settle(), TIME_TO_GO_ON));
  }

  /**
   * Closes the top overlay like its own back arrow. Overlays that only close with their own buttons stay
   * open.
   */
  #leaveOverlay(): void {
    if (this.#opening) {
      const leave = () => setTimeout(() => this.#leaveOverlay());
      void this.#opening.then(leave, leave);
      return;
    }
    const top = this.#overlays.at(-1);
    if (!top) return;
    const asks = 'canDismiss' in top && typeof top.canDismiss === 'function';
    if (top.backdropDismiss || asks) void top.dismiss(undefined, 'backdrop');
  }

  override onPopState(listener: Parameters<PathLocationStrategy['onPopState']>[0]): void {
    super.onPopState((event) => {
      if (event.type !== 'popstate' || this.#handleStep()) listener(event);
    });
    addEventListener('beforeunload', () => (this.#unloadStart = performance.now()));
    // The framework only closes overlays on Escape if a tap outside closes them too.
    addEventListener('keydown', ({ key }) => {
      if (key === 'Escape' && !this.#overlays.at(-1)?.backdropDismiss) this.#leaveOverlay();
    });
    // The app may have been reloaded while an overlay was open.
    setTimeout(() => this.#settle());
  }

  override pushState(state: object | null, title: string, url: string, query: string): void {
    const { place = 0, isCover } = this.#here();
    this.#renewPage = undefined;
    this.#isCoverAhead = this.#wasCover = false;
    // A new entry cancels a step that is still to be taken.
    this.#request = undefined;
    const back = this.#stepsBackTo(url);
    this.#page = place + (back ?? Number(!isCover));
    const entry = withEntry(state, this.#page);
    if (back) {
      // Show the new URL at once, before the browser has gone back.
      super.replaceState(withEntry(state, place, isCover, this.path(true)), title, url, query);
      this.#renewPage = () => super.replaceState(entry, title, url, query);
      this.#go(back);
    } else if (this.#page === place) super.replaceState(entry, title, url, query);
    else super.pushState(entry, title, url, query);
    if (this.#overlays.length) setTimeout(() => this.#settle());
  }

  override replaceState(state: object | null, title: string, url: string, query: string): void {
    const { place = 0, isCover, left } = this.#here();
    if (this.#request) this.#request = 'overtaken';
    super.replaceState(withEntry(state, place, isCover, left), title, url, query);
    const entry = withEntry(state, this.#page);
    if (isCover || left) this.#renewPage = () => super.replaceState(entry, title, url, query);
    else this.#isCoverAhead = false;
  }

  /** Leaves the page, even if an overlay is open. */
  override back(): void {
    if (this.#target === undefined) this.historyGo(this.#here().isCover ? -2 : -1);
    else this.#next = () => this.back();
  }

  override historyGo(steps: number): void {
    this.#request = 'running';
    super.historyGo(steps);
  }

  /** If a page can't be left, the router uses this number to return to it. */
  override getState(): object {
    return { ...(super.getState() as object | null), ɵrouterPageId: this.#page };
  }

  #here(): Entry {
    return (super.getState() ?? {}) as Entry;
  }

  /**
   * When the app goes back, returns how far that page is in the history. If it isn't there, the new page
   * replaces the current one.
   */
  #stepsBackTo(url: string): number | undefined {
    // Not all browsers support this.
    const { navigation } = window as { navigation?: Navigation };
    const here = navigation?.currentEntry?.index;
    const isBack = this.#navigation()?.extras.info === LEADS_BACK && !this.#isUnloading(TIME_TO_UNLOAD);
    if (!isBack || this.#target !== undefined || !navigation || here === undefined) return undefined;
    const { href } = new URL(this.prepareExternalUrl(url), location.href);
    const earlier = navigation
      .entries()
      .findLastIndex((entry) => entry.index < here && entry.sameDocument && entry.url === href);
    return earlier < 0 ? -Number(this.#here().isCover ?? false) : earlier - here;
  }

  #pageHere(): number {
    const { place = 0, isCover } = this.#here();
    return isCover ? place - 1 : place;
  }

  /** Called after each step in the history. Returns whether it leads to another page. */
  #handleStep(): boolean {
    const { place = 0, isCover = false, left } = this.#here();
    if (left) super.replaceState(withEntry(null, place, isCover), '', left, '');
    const [target, wasCover, request] = [this.#target, this.#wasCover, this.#request];
    this.#target = undefined;
    clearTimeout(this.#waiting);
    this.#wasCover = isCover;
    this.#request = undefined;
    if (place === this.#page) {
      this.#renewPage?.();
      this.#renewPage = undefined;
    }
    if (place === target) {
      const next = this.#next ?? (() => this.#settle());
      this.#next = undefined;
      // The requested step is still to come.
      this.#request = request;
      next();
      return false;
    }
    if (request === 'overtaken') {
      // The user went back during a save, which then closed the form before the browser had returned to it.
      this.#settle();
      return false;
    }
    if (!request && this.#overlays.length) {
      // This closes the question about leaving the page. The router then returns to the page from here.
      if (this.#isLeaving()) this.#page = this.#pageHere();
      this.#isCoverAhead ||= wasCover;
      this.#leaveOverlay();
      setTimeout(() => this.#settle(), TIME_TO_LEAVE);
      return false;
    }
    if (!request && wasCover && place === this.#page) {
      // The overlay had just closed, so the user wants to leave the page.
      super.back();
      return false;
    }
    const isOther = this.#pageHere() !== this.#page;
    this.#page = this.#pageHere();
    this.#isCoverAhead = false;
    if (isCover) this.#settle();
    return isOther;
  }

  /** Adds or removes the extra history entry, depending on whether an overlay is open. */
  #settle(): void {
    if (this.#target !== undefined || this.#isLeaving()) return;
    const { place = 0, isCover = false } = this.#here();
    const isCovered = this.#overlays.length > 0;
    const isAway = this.#pageHere() !== this.#page;
    // The user may only have opened an email link, so that the app stays open. Until that is clear, an extra
    // entry does no harm.
    const patience = isCover && !isCovered && !isAway ? LONGEST_UNLOAD : TIME_TO_UNLOAD;
    if (this.#isUnloading(patience)) {
      setTimeout(() => this.#settle(), patience);
      return;
    }
    if (isAway || (isCovered && !isCover && this.#isCoverAhead)) {
      this.#go(this.#page + Number(isCovered && this.#isCoverAhead) - place);
    } else if (isCover && !isCovered) this.#go(-1);
    else if (isCovered && !isCover) {
      this.#browser.pushState(withEntry(this.getState(), place + 1, true), '', this.path(true));
      this.#wasCover = true;
    }
    this.#isCoverAhead = false;
  }

  #isUnloading(patience: number): boolean {
    return performance.now() - this.#unloadStart < patience;
  }

  #go(steps: number): void {
    this.#target = (this.#here().place ?? 0) + steps;
    super.historyGo(steps);
    // A frame in the page may have gone back instead.
    clearTimeout(this.#waiting);
    this.#waiting = setTimeout(() => (this.#target = this.#next = undefined), LONGEST_STEP);
  }

  /** Whether the browser already shows the URL of another page while this page may still ask a question. */
  #isLeaving(): boolean {
    return this.#navigation()?.trigger === 'popstate';
  }

  #navigation() {
    this.#router ??= this.#injector.get(Router);
    return this.#router.currentNavigation();
  }
}
