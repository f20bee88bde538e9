import { Component, inject, input, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { injectModal } from '@core/feedback/modal.service';
import { leaveField } from '@core/page/leave-field';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '../page-header/page-header.component';

/**
 * A modal that covers the whole page: a header with a back arrow, content that scrolls, and a footer in `slot="foot"`.
 * The slots of `app-page-header` (`end`, `below`) work here too. Use `isBare` if the content scrolls by itself, as
 * `app-list-frame` does.
 */
@Component({
  selector: 'app-modal-frame',
  imports: [IonContent, PageHeaderComponent],
  template: `
    <app-page-header
      [title]="title()"
      [subtitle]="subtitle()"
      [hasBack]="hasBack()"
      [back]="back()"
      [mayLeave]="mayLeave()"
    >
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      <ng-content select="[slot=below]" ngProjectAs="[slot=below]" />
    </app-page-header>
    @if (isBare()) {
      <ng-content select="app-list-frame" />
    } @else {
      <ion-content class="form" fixedSlotPlacement="before"><ng-content /></ion-content>
    }
    <ng-content select="[slot=foot]" />
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
  `,
})
export class ModalFrameComponent {
  readonly #handle = injectModal();

  readonly title = input('');
  readonly subtitle = input('');
  readonly hasBack = input(true);
  readonly isBare = input(false);
  /** Called by the back arrow. By default it closes the modal without a result. */
  readonly back = input<() => unknown>(() => this.#handle.dismiss());
  /** Asks before the user leaves. Pass `mayLeave` of the page's `EditedForm`. */
  readonly mayLeave = input<() => Promise<boolean>>();
  protected readonly content = viewChild(IonContent);
  protected readonly header = viewChild.required(PageHeaderComponent);

  constructor() {
    const state = inject(StateService);
    // The phone's back button does the same as the back arrow, which may return a result. It does nothing if there is
    // no back arrow, or while saving, as the opener is waiting for the result.
    this.#handle.canDismiss = (_result, role) => {
      const isBack = role === 'backdrop';
      if (isBack && this.hasBack() && !state.globalState.isLoadingScreen()) {
        leaveField();
        this.header().leave();
      }
      return Promise.resolve(!isBack);
    };
  }

  /** Call this when another tab of the form opens. */
  scrollToTop(): void {
    void this.content()?.scrollToTop();
  }
}
