import { absorbTapAfter, absorbTapsBefore } from './late-taps';

export type Overlay = HTMLIonModalElement | HTMLIonAlertElement;

/** How soon after an overlay the next one follows, or the page that it leads to. */
export const TIME_TO_GO_ON = 700;

const openOverlay = () =>
  document.querySelector<Overlay>('ion-modal:not(.overlay-hidden), ion-alert:not(.overlay-hidden)');

/** Whether a modal or a dialog lies over the page. */
export const isPageCovered = (): boolean => openOverlay() !== null;

const isTyping = () => document.activeElement?.matches('input, textarea, [contenteditable="true"]');

/** Waits until the user is done with all that lies over the page, and with what they are typing. */
export async function untilPageIsClear(): Promise<void> {
  while (isPageCovered() || isTyping()) {
    await openOverlay()?.onDidDismiss();
    await new Promise((done) => setTimeout(done, TIME_TO_GO_ON));
  }
}

/** To be called with every modal and dialog that opens. */
export function tidyUpAfter(overlay: Overlay): void {
  uncoverPageAfter(overlay);
  absorbTapsBefore(overlay);
  absorbTapAfter(overlay.onWillDismiss());
}

/**
 * While an overlay is open the framework hides the page from screen readers, and when two go at about the same time it
 * forgets to show the page again.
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

/** Takes the open modals, or dialogs, away without an answer, the topmost first. */
export async function dismissAll(controller: { getTop(): Promise<Overlay | undefined> }): Promise<void> {
  let top = await controller.getTop();
  while (top && (await top.dismiss())) top = await controller.getTop();
}
