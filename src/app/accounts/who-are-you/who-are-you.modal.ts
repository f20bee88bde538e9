/*
 * Asks a question in a popup and hands the answer through `handle` to whoever opened it. The tiles
 * and the frame's close action all end in `onClose`, which dismisses the popup with a `Choice`.
 * `closeWithPage` covers the case that the page beneath is left without an answer.
 */
import { Component } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

/**
 * Closing without a choice leaves both undefined, so check `isSubmit` first: a missing `isClient`
 * would otherwise read as trainer.
 */
interface Choice {
  readonly isSubmit?: boolean;
  readonly isClient?: boolean;
}

/** Asks whether the visitor is a trainer or a client. Branded apps don't need to ask. */
@Component({
  selector: 'app-who-are-you-modal',
  imports: [PopupFrameComponent],
  template: `
    <app-popup-frame title="Who are you?" [close]="leave">
      <div class="tiles">
        <button type="button" (click)="onClose(true, false)">
          <img src="assets/img/trainer.png" alt="" />
          <b>Personal Trainer</b>
        </button>
        <button type="button" (click)="onClose(true, true)">
          <img src="assets/img/client.png" alt="" />
          <b>Client</b>
          <small>of a trainer</small>
        </button>
      </div>
    </app-popup-frame>
  `,
  styles: `
    .tiles {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
      padding-top: 8px;
    }

    button {
      display: flex;
      flex-direction: column;
      align-items: center;
      min-height: 164px;
      box-sizing: border-box;
      padding: 16px 8px;
      border-radius: 14px;
      background: color-mix(in srgb, var(--text) 6%, transparent);
      text-align: center;
    }

    button:active {
      filter: brightness(0.96);
    }

    img {
      width: 80px;
      height: 80px;
      margin-bottom: 10px;
    }

    small {
      color: var(--text-2);
      font-size: 14px;
      line-height: 19px;
    }
  `,
})
export class WhoAreYouModal {
  readonly handle = injectModal<Choice>();
  /**
   * Calls `onClose` without arguments, so nothing that the frame might pass is taken for an
   * answer. As an arrow function, it keeps `this` when handed over as an input.
   */
  protected readonly leave = () => this.onClose();

  constructor() {
    closeWithPage(this.handle);
  }

  onClose(isSubmit?: boolean, isClient?: boolean): void {
    void this.handle.dismiss({ isSubmit, isClient });
  }
}
