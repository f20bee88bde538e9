type Overlay = HTMLIonModalElement | HTMLIonAlertElement;

/** Whether a modal or a dialog lies over the page. */
export function isPageCovered(): boolean {
  return document.querySelector('ion-modal:not(.overlay-hidden), ion-alert:not(.overlay-hidden)') !== null;
}

/**
 * To be called with every modal and dialog that opens. While one is open the framework hides the page from screen readers,
 * and when two go at about the same time it forgets to show the page again.
 */
export function uncoverPageAfter(overlay: Overlay): void {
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
