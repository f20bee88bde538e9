/*
 * Shows a message as HTML in a modal frame. One click handler on the container serves all links in
 * it, since Angular binds no listeners to elements inserted by `innerHTML`.
 */
import { Component, input } from '@angular/core';
import { openExternal } from '@core/device/open-external';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ModalFrameComponent } from '../modal-frame/modal-frame.component';

/** The terms and conditions. Their links open outside the app. */
@Component({
  selector: 'app-tc-modal',
  imports: [ModalFrameComponent, SafePipe],
  template: `
    <app-modal-frame title="Terms &amp; Conditions">
      <div class="terms" [innerHTML]="message() | safe" (click)="open($event)"></div>
    </app-modal-frame>
  `,
  styles: `
    .terms {
      padding: 16px var(--side) 40px;
      overflow-wrap: anywhere;
      user-select: text;
    }
  `,
})
export class TcModal {
  readonly handle = injectModal();
  readonly message = input<string | null>('');

  constructor() {
    closeWithPage(this.handle);
  }

  protected open(event: Event): void {
    // Applies to every click in the text, so that a link doesn't navigate the app's own window.
    event.preventDefault();
    // The tap may hit an element inside the link, e.g. a `<b>`.
    const link = (event.target as Element).closest('a');
    // `getAttribute` returns the address as written, while `link.href` would resolve it against
    // the app's own. A link without the attribute opens its text.
    if (link) openExternal(link.getAttribute('href') ?? link.textContent);
  }
}
