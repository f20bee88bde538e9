import { absorbTapsOutside } from './late-taps';

export type Overlay = HTMLIonModalElement | HTMLIonAlertElement;

/** The usual time, in milliseconds, between closing one overlay and opening the next one or another page. */
export const TIME_TO_GO_ON = 700;

const openOverlay = () =>
  document.querySelector<Overlay>('ion-modal:not(.overlay-hidden), ion-alert:not(.overlay-hidden)');

/** Whether a modal or dialog is open. */
export const isPageCovered = (): boolean => openOverlay() !== null;

const isTyping = () => document.activeElement?.matches('input, textarea, [contenteditable="true"]');

/** Waits until all modals and dialogs are closed and the user isn't typing. */
export async function untilPageIsClear(): Promise<void> {
  while (isPageCovered() || isTyping()) {
    await openOverlay()?.onDidDismiss();
    await new Promise((done) => setTimeout(done, TIME_TO_GO_ON));
  }
}

/** Call this for every modal and dialog that opens. */
export function tidyUpAfter(overlay: Overlay): void {
  uncoverPageAfter(overlay);
  absorbTapsOutside(overlay);
}

/**
 * Works around a bug in the framework: it hides the page from screen readers while an overlay is open, and
 * doesn't show it again if two overlays close at about the same time.
 */
function uncoverPageAfter(overlay: Overlay): void {
  void overlay.onDidDismiss().then(() =>
    setTimeout(() => {
      if (isPageCovered()) return;
      document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
      document.body.classList.remove('backdrop-no-scroll');
    }),
  );
}

/** Closes all modals, or all dialogs, without an answer, starting from the top. */
export async function dismissAll(controller: { getTop(): Promise<Overlay | undefined> }): Promise<void> {
  let top = await controller.getTop();
  while (top && (await top.dismiss())) top = await controller.getTop();
}
