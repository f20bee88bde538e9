import { Component, inject, input, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { injectModal } from '@core/feedback/modal.service';
import { leaveField } from '@core/page/leave-field';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '../page-header/page-header.component';

/**
 * A full-page modal: header with a way back, a scrolling body, and whatever stands in `slot="foot"` beneath it. The slots
 * of the page header (`end`, `below`) work here too. With `isBare` the content brings its own scrolling, as a list frame
 * does.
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
  /** What the back arrow does; it closes the modal without a result when not given. */
  readonly back = input<() => unknown>(() => this.#handle.dismiss());
  /** Asked before: that of its `Typed`. */
  readonly mayLeave = input<() => Promise<boolean>>();
  protected readonly content = viewChild(IonContent);
  protected readonly header = viewChild.required(PageHeaderComponent);

  constructor() {
    const state = inject(StateService);
    // The phone's own button does what the back arrow does, which may hand something over; nothing where there is none, nor
    // while something is being stored, whose result the opener waits for.
    this.#handle.canDismiss = (_result, role) => {
      const isBack = role === 'backdrop';
      if (isBack && this.hasBack() && !state.globalState.isLoadingScreen()) {
        leaveField();
        this.header().leave();
      }
      return Promise.resolve(!isBack);
    };
  }

  /** For another tab of the form. */
  scrollToTop(): void {
    void this.content()?.scrollToTop();
  }
}
