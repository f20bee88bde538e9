import { PathLocationStrategy, PlatformLocation } from '@angular/common';
import { Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { type Overlay, TIME_TO_GO_ON } from './overlays';

/** How long an overlay has to close before the way back counts as refused. */
const TIME_TO_LEAVE = 100;
const LONGEST_STEP = 5000;
/** How long the browser may take to leave the app. */
const TIME_TO_UNLOAD = 2000;

/** What each step of the browser's history says about itself. */
interface Step {
  /** Its place, counted from where the app was opened. */
  readonly place?: number;
  /** Nothing but a page that something lies over. */
  readonly isCover?: boolean;
}

/**
 * The browser's way back. While anything lies over a page, the history has one step more, of the same address: the way back
 * then ends there, does what the overlay's own back arrow does, and the page beneath hears nothing of it. The step goes
 * with the last overlay, and a page that opens meanwhile takes its place.
 */
@Injectable({ providedIn: 'root' })
export class PageHistory extends PathLocationStrategy {
  readonly #injector = inject(Injector);
  /** It needs this class itself, and so comes later. */
  #router?: Router;
  readonly #browser = inject(PlatformLocation);
  /** What lies over the page, the topmost last. */
  readonly #overlays: Overlay[] = [];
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
    // The app may have been loaded again with something open.
    setTimeout(() => this.#settle());
  }

  override pushState(state: object | null, title: string, url: string, query: string): void {
    const { place = 0, isCover } = this.#here();
    this.#renewPage = undefined;
    this.#isCoverAhead = this.#wasCover = false;
    this.#page = isCover ? place : place + 1;
    const step = { ...state, place: this.#page };
    if (isCover) super.replaceState(step, title, url, query);
    else super.pushState(step, title, url, query);
    if (this.#overlays.length) setTimeout(() => this.#settle());
  }

  override replaceState(state: object | null, title: string, url: string, query: string): void {
    const { place = 0, isCover } = this.#here();
    super.replaceState({ ...state, place, isCover }, title, url, query);
    if (isCover)
      this.#renewPage = () => super.replaceState({ ...state, place: place - 1 }, title, url, query);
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

  #here(): Step {
    return (this.getState() ?? {}) as Step;
  }

  #pageHere(): number {
    const { place = 0, isCover } = this.#here();
    return isCover ? place - 1 : place;
  }

  /** After each step in the history: whether it leads to another page. */
  #isForPages(): boolean {
    const { place = 0, isCover = false } = this.#here();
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
    // It can also have been a link to the mail program, after which the app goes on.
    if (performance.now() - this.#unloadStart < TIME_TO_UNLOAD) {
      setTimeout(() => this.#settle(), TIME_TO_UNLOAD);
      return;
    }
    const { place = 0, isCover = false } = this.#here();
    const isCovered = this.#overlays.length > 0;
    const isAway = this.#pageHere() !== this.#page;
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

  #go(steps: number): void {
    this.#target = (this.#here().place ?? 0) + steps;
    super.historyGo(steps);
    // A frame in the page can have taken the step instead.
    clearTimeout(this.#waiting);
    this.#waiting = setTimeout(() => (this.#target = undefined), LONGEST_STEP);
  }

  /** Whether the browser shows the address of another page already, for which this one may still ask something. */
  #isLeaving(): boolean {
    this.#router ??= this.#injector.get(Router);
    return this.#router.currentNavigation()?.trigger === 'popstate';
  }
}
