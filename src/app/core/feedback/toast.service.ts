import { Injectable } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { showMarkup } from '@core/records/show-markup';

/** The shortest time that a message shows, and the time per character for longer ones, in milliseconds. */
const SHOWN_FOR = 3000;
const PER_LETTER = 60;
const BACKDROP_AFTER = 500;
const FADE = 500;

/**
 * Shows a short message at the top of the screen, one at a time. Use `info` after a success, and `danger` for
 * errors.
 */
@Injectable({ providedIn: 'root' })
export class ToastService {
  /** Screen readers only announce texts added to an existing status region. Alerts are announced anywhere. */
  readonly #statusRegion = document.body.appendChild(document.createElement('div'));

  constructor() {
    this.#statusRegion.setAttribute('role', 'status');
  }

  info(message: string): void {
    this.show(message);
  }

  danger(message: string): void {
    this.show(message, MessageConstants.DANGER_COLOR);
  }

  show(message: string, kind: string = MessageConstants.INFO_COLOR): void {
    const isAlert = kind === MessageConstants.DANGER_COLOR;
    const { toast, tag } = this.#insert(
      `<div class="toast toast-${kind}"${isAlert ? ' role="alert"' : ''}><div class="toast-category ${kind}"></div><div></div></div>`,
      message,
      isAlert ? document.body : this.#statusRegion,
    );
    const hide = () => this.hide(tag);
    const time = Math.max(SHOWN_FOR, message.replace(/<[^>]*>/g, '').length * PER_LETTER);
    setTimeout(hide, time);
    const shownAt = Date.now();
    // The toast itself ignores taps, so that buttons beneath it still work.
    const onTap = (tap: MouseEvent) => {
      const isBesidePopup = (tap.composedPath()[0] as Element).localName === 'ion-backdrop';
      if (isOver(toast, tap) || (isBesidePopup && Date.now() > shownAt + BACKDROP_AFTER)) hide();
    };
    document.addEventListener('click', onTap, { capture: true, signal: AbortSignal.timeout(time) });
  }

  /** Shows that something is in progress. Call `hide` with the returned tag when it has finished. */
  loading(message: string): string {
    return this.#insert(
      `<div class="toast toast-loading"><span class="toast-spinner"></span><div></div></div>`,
      message,
      this.#statusRegion,
    ).tag;
  }

  hide(tag: string): void {
    const toast = document.getElementById(MessageConstants.GLOBAL_ID);
    if (!toast?.classList.contains(tag)) return;
    toast.className = 'korvanta-toast animated fadeOut';
    setTimeout(() => toast.remove(), FADE);
  }

  #insert(content: string, message: string, region: HTMLElement): { toast: HTMLElement; tag: string } {
    const tag = `korvanta-toast_${Math.floor(Math.random() * 1_000_000) + 1}`;
    document.getElementById(MessageConstants.GLOBAL_ID)?.remove();
    const toast = document.createElement('div');
    toast.id = MessageConstants.GLOBAL_ID;
    toast.className = `korvanta-toast animated fadeIn ${tag}`;
    toast.innerHTML = content;
    const text = toast.firstElementChild?.lastElementChild;
    if (text) void showMarkup(text, message);
    region.prepend(toast);
    return { toast, tag };
  }
}

function isOver(element: HTMLElement, { clientX, clientY }: MouseEvent): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}
