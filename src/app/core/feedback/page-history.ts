import { PathLocationStrategy, PlatformLocation } from '@angular/common';
import { Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { LEADS_BACK } from './back-navigation';
import { type Overlay, TIME_TO_GO_ON } from './overlays';

/** How long an overlay has to close before the way back counts as refused. */
const TIME_TO_LEAVE = 100;
const LONGEST_STEP = 5000;
/** How long the browser may take to leave the app. */
const TIME_TO_UNLOAD = 2000;
/** The same on the slowest road, for what can wait. */
const LONGEST_UNLOAD = 60_000;

/** What each step of the browser's history says about itself. */
interface Step {
  /** Its place, counted from where the app was opened. */
  readonly place?: number;
  /** Nothing but a page that something lies over. */
  readonly isCover?: boolean;
  /** The address of the page that was here, until a back arrow of the app left it: for the way forward. */
  readonly left?: string;
}

/**
 * The browser's way back. While anything lies over a page, the history has one step more, of the same address: the way back
 * then ends there, does what the overlay's own back arrow does, and the page beneath hears nothing of it. The step goes
 * with the last overlay, and a page that opens meanwhile takes its place.
 *
 * Where the app leads back by itself, the history goes back with it, so that the browser's way back goes on from there.
 */
@Injectable({ providedIn: 'root' })
export class PageHistory extends PathLocationStrategy {
  readonly #injector = inject(Injector);
  /** It needs this class itself, and so comes later. */
  #router?: Router;
  readonly #browser = inject(PlatformLocation);
  /** What lies over the page, the topmost last. */
  readonly #overlays: Overlay[] = [];
  #coming?: Promise<Overlay>;
  /** Where the page on the screen has its own step. */
  #page = this.#pageHere();
  #wasCover = Boolean(this.#here().isCover);
  /** The user has gone back from the further step, which is still ahead. */
  #isCoverAhead = false;
  /** Where a step that was taken here will end, and what waits for it. */
  #target?: number;
  #next?: () => void;
  #waiting?: ReturnType<typeof setTimeout>;
  /** The router or a page has asked for the next step. */
  #isAsked = false;
  /** When the browser began to leave the app for another address: a step in the history would call that off. */
  #unloadStart = -Infinity;
  /** The page beneath has got another address, which its own step doesn't have yet. */
  #renewPage?: () => void;

  /** Makes an overlay: from now on the way back means that one, not what lies beneath. */
  async expect<T extends Overlay>(coming: Promise<T>): Promise<T> {
    this.#coming = coming;
    try {
      return await coming;
    } finally {
      this.#coming = undefined;
    }
  }

  /** To be called with every overlay that opens. */
  cover(overlay: Overlay): void {
    this.#isAsked = false;
    this.#overlays.push(overlay);
    this.#settle();
    void overlay.onWillDismiss().then(() => this.#overlays.splice(this.#overlays.indexOf(overlay), 1));
    // Often the next overlay or page follows soon, and takes the step over, or the user goes back.
    void overlay.onDidDismiss().then(() => setTimeout(() => this.#settle(), TIME_TO_GO_ON));
  }

  /** Does what the back arrow of the topmost overlay does. What only its own buttons close stays. */
  leaveOverlay(): void {
    if (this.#coming) {
      const leave = () => setTimeout(() => this.leaveOverlay());
      void this.#coming.then(leave, leave);
      return;
    }
    const top = this.#overlays.at(-1);
    if (!top) return;
    const asks = 'canDismiss' in top && typeof top.canDismiss === 'function';
    if (top.backdropDismiss || asks) void top.dismiss(undefined, 'backdrop');
  }

  override onPopState(listener: Parameters<PathLocationStrategy['onPopState']>[0]): void {
    super.onPopState((event) => {
      if (event.type !== 'popstate' || this.#isForPages()) listener(event);
    });
    addEventListener('beforeunload', () => (this.#unloadStart = performance.now()));
    // The framework lets Escape close only what a tap beside it closes too.
    addEventListener('keydown', ({ key }) => {
      if (key === 'Escape' && !this.#overlays.at(-1)?.backdropDismiss) this.leaveOverlay();
    });
    // The app may have been loaded again with something open.
    setTimeout(() => this.#settle());
  }

  override pushState(state: object | null, title: string, url: string, query: string): void {
    const { place = 0, isCover } = this.#here();
    this.#renewPage = undefined;
    this.#isCoverAhead = this.#wasCover = false;
    const back = this.#stepsBackTo(url);
    this.#page = place + (back ?? Number(!isCover));
    const step = { ...state, place: this.#page };
    if (back) {
      // Until the browser has gone there, the address is right already.
      super.replaceState({ ...state, place, isCover, left: this.path(true) }, title, url, query);
      this.#renewPage = () => super.replaceState(step, title, url, query);
      this.#go(back);
    } else if (this.#page === place) super.replaceState(step, title, url, query);
    else super.pushState(step, title, url, query);
    if (this.#overlays.length) setTimeout(() => this.#settle());
  }

  override replaceState(state: object | null, title: string, url: string, query: string): void {
    const { place = 0, isCover, left } = this.#here();
    super.replaceState({ ...state, place, isCover, left }, title, url, query);
    const page = this.#page;
    if (isCover || left)
      this.#renewPage = () =>
        super.replaceState({ ...state, place: page, left: undefined }, title, url, query);
    else this.#isCoverAhead = false;
  }

  /** Leaves the page, whatever lies over it. */
  override back(): void {
    if (this.#target === undefined) this.historyGo(this.#here().isCover ? -2 : -1);
    else this.#next = () => this.back();
  }

  override historyGo(steps: number): void {
    this.#isAsked = true;
    super.historyGo(steps);
  }

  /** The router counts by this number how far somebody went who may not leave the page, and leads them back. */
  override getState(): object {
    return { ...(super.getState() as object | null), ɵrouterPageId: this.#page };
  }

  #here(): Step {
    return (super.getState() ?? {}) as Step;
  }

  /** When the app leads back: how far to where that page was last, or else to the page that it takes the place of. */
  #stepsBackTo(url: string): number | undefined {
    // Not every browser tells which steps it has.
    const { navigation } = window as { navigation?: Navigation };
    const here = navigation?.currentEntry?.index;
    const isBack = this.#navigation()?.extras.info === LEADS_BACK && !this.#isUnloading(TIME_TO_UNLOAD);
    if (!isBack || this.#target !== undefined || !navigation || here === undefined) return undefined;
    const { href } = new URL(this.prepareExternalUrl(url), location.href);
    const earlier = navigation
      .entries()
      .findLastIndex((step) => step.index < here && step.sameDocument && step.url === href);
    return earlier < 0 ? -Number(this.#here().isCover ?? false) : earlier - here;
  }

  #pageHere(): number {
    const { place = 0, isCover } = this.#here();
    return isCover ? place - 1 : place;
  }

  /** After each step in the history: whether it leads to another page. */
  #isForPages(): boolean {
    const { place = 0, isCover = false, left } = this.#here();
    if (left) super.replaceState({ place, isCover }, '', left, '');
    const [target, wasCover, isAsked] = [this.#target, this.#wasCover, this.#isAsked];
    this.#target = undefined;
    clearTimeout(this.#waiting);
    this.#wasCover = isCover;
    this.#isAsked = false;
    if (place === this.#page) {
      this.#renewPage?.();
      this.#renewPage = undefined;
    }
    if (place === target) {
      const next = this.#next ?? (() => this.#settle());
      this.#next = undefined;
      this.#isAsked = isAsked;
      next();
      return false;
    }
    if (!isAsked && this.#overlays.length) {
      // Closes the question whether this page may be left: the router leads back from here.
      if (this.#isLeaving()) this.#page = this.#pageHere();
      this.#isCoverAhead ||= wasCover;
      this.leaveOverlay();
      setTimeout(() => this.#settle(), TIME_TO_LEAVE);
      return false;
    }
    if (!isAsked && wasCover && place === this.#page) {
      // The overlay had just gone: the user means the page.
      super.back();
      return false;
    }
    const isOther = this.#pageHere() !== this.#page;
    this.#page = this.#pageHere();
    this.#isCoverAhead = false;
    if (isCover) this.#settle();
    return isOther;
  }

  /** Gives the page the further step, or takes it away, as what lies over it now demands. */
  #settle(): void {
    if (this.#target !== undefined || this.#isLeaving()) return;
    const { place = 0, isCover = false } = this.#here();
    const isCovered = this.#overlays.length > 0;
    const isAway = this.#pageHere() !== this.#page;
    // It can also have been a link to the mail program, after which the app goes on. A step too many does no harm
    // meanwhile.
    const patience = isCover && !isCovered && !isAway ? LONGEST_UNLOAD : TIME_TO_UNLOAD;
    if (this.#isUnloading(patience)) {
      setTimeout(() => this.#settle(), patience);
      return;
    }
    if (isAway || (isCovered && !isCover && this.#isCoverAhead)) {
      this.#go(this.#page + Number(isCovered && this.#isCoverAhead) - place);
    } else if (isCover && !isCovered) this.#go(-1);
    else if (isCovered && !isCover) {
      const step = { ...this.#here(), place: place + 1, isCover: true };
      this.#browser.pushState(step, '', this.path(true));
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
    // A frame in the page can have taken the step instead.
    clearTimeout(this.#waiting);
    this.#waiting = setTimeout(() => (this.#target = undefined), LONGEST_STEP);
  }

  /** Whether the browser shows the address of another page already, for which this one may still ask something. */
  #isLeaving(): boolean {
    return this.#navigation()?.trigger === 'popstate';
  }

  #navigation() {
    this.#router ??= this.#injector.get(Router);
    return this.#router.currentNavigation();
  }
}
