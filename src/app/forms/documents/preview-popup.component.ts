/*
 * Shows one shared image in a popup with a Close button. The popup's handle ties the parts
 * together: the button dismisses through it, the constructor passes it to `closeWithPage`, and its
 * dismissal check is replaced once the view exists.
 */
import { type AfterViewInit, Component, input } from '@angular/core';
import { UserConstants } from '@core/constants/user.constants';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import type { SharedDocumentModel } from '@core/people/client-document.model';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

@Component({
  selector: 'app-shared-document-preview-popup-component',
  imports: [ImgDefaultDirective, PopupFrameComponent],
  template: `
    <app-popup-frame title="Image Preview" [hasClose]="false" [answers]="answers">
      <img [src]="file().original_file" [default]="missing" [alt]="file().public_filename" />
    </app-popup-frame>
  `,
  styles: `
    img {
      display: block;
      width: calc(100% + 40px);
      max-width: none;
      min-height: 120px;
      max-height: 62vh;
      margin: 4px -20px -20px;
      object-fit: contain;
    }
  `,
})
export class SharedDocumentPreviewPopupComponent implements AfterViewInit {
  readonly handle = injectModal();
  /**
   * Throws if read before it is bound, so the constructor and the field initializers must not read
   * it.
   */
  readonly file = input.required<SharedDocumentModel>();

  protected readonly missing = UserConstants.DEFAULT_IMAGE;
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Close', act: () => this.handle.dismiss(), isMain: true },
  ];

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Runs after the frame in the template has been initialised, so this assignment replaces a check
   * set up to then.
   */
  ngAfterViewInit(): void {
    // There is no input to lose, so Back can close the popup.
    this.handle.canDismiss = () => Promise.resolve(true);
  }
}
