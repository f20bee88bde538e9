/**
 * To be called with every modal and dialog that opens. While one is open the framework hides the page from screen readers,
 * and when two go at about the same time it forgets to show the page again.
 */
export function uncoverPageAfter(overlay: HTMLIonModalElement | HTMLIonAlertElement): void {
  void overlay.onDidDismiss().then(() =>
    setTimeout(() => {
      if (document.querySelector('ion-modal:not(.overlay-hidden), ion-alert:not(.overlay-hidden)')) return;
      document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
      document.body.classList.remove('backdrop-no-scroll');
    }),
  );
}
