/*
 * Turns a `ClassOffer` into the last column of a class's row. `closed` is checked first: if it has
 * a text, that text goes into a help tip and `action` is ignored. Otherwise `action` picks the
 * words. The spaces follow them, except under 'cancel', where a line about cancelling takes their
 * place: a help tip if `cancelText` is set, underlined text if not.
 */
import { Component, computed, input } from '@angular/core';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { ClassOffer } from './event-display';

/**
 * The end of a class's row: what the client can do, and how many spots are left. Taps go to the whole row.
 */
@Component({
  selector: 'app-class-offer',
  imports: [HelpTipDirective],
  template: `
    @let shown = offer();
    @if (shown.closed) {
      <span class="tip" [attr.aria-label]="closedLabel()" [helpTip]="shown.closed">
        @if (shown.hasReason) {
          @if (!isFull()) {
            <span class="pill off">Book</span>&ngsp;
          }
          <span [class.full]="isFull()">{{ spaces() }}</span>
        } @else {
          Unavailable
        }
      </span>
    } @else {
      @switch (shown.action) {
        @case ('book') {
          <span class="pill">Book</span>
        }
        @case ('cancel') {
          <span class="words">Booked In</span>
        }
        @case ('join') {
          <span class="words">Join Waiting&nbsp;List</span>
        }
        @case ('leave') {
          <span class="words leave">Leave Waiting&nbsp;List</span>
        }
      }
      @if (shown.action !== 'cancel') {
        <span [class.full]="isFull()">{{ spaces() }}</span>
      } @else if (shown.cancelText) {
        <span class="tip" aria-label="Cancel this booking" [helpTip]="shown.cancelText">
          Cancel this booking
        </span>
      } @else {
        <u>Cancel this booking</u>
      }
    }
  `,
  styles: `
    :host,
    .tip {
      display: flex;
      flex: none;
      flex-direction: column;
      gap: 4px;
      align-items: flex-end;
      width: min-content;
      min-width: 76px;
      color: var(--text-2);
      font: 400 13px/16px var(--ion-font-family);
      text-align: right;
    }

    :host {
      margin-left: -4px;
    }

    /* Above the button that opens the row, and large enough for a thumb. */
    .tip {
      position: relative;
      z-index: 1;
      justify-content: center;
      min-height: 44px;
      margin: -6px 0;
    }

    .pill {
      box-sizing: border-box;
      min-width: 64px;
      padding: 0 14px;
      border-radius: 16px;
      background: var(--fill);
      color: var(--text);
      font: 700 14px/32px var(--ion-font-family);
      text-align: center;
    }

    .off {
      color: var(--text-2);
    }

    .words {
      color: var(--green-ink);
      font: 700 14px/17px var(--ion-font-family);
    }

    .leave {
      color: var(--danger);
    }

    .full {
      color: var(--text);
      font-weight: 700;
    }

    u {
      text-decoration-color: var(--icon);
      text-underline-offset: 2px;
    }
  `,
})
export class ClassOfferComponent {
  readonly offer = input.required<ClassOffer>();
  /** How many spots are left, in words. */
  readonly spaces = input('');
  /**
   * Makes the spaces bold, and removes the greyed "Book" from a closed offer. It doesn't change
   * which action is shown, so it has to agree with `offer`.
   */
  readonly isFull = input(false);
  /** Starts with the visible text, so that voice control finds it. */
  protected readonly closedLabel = computed(() => {
    // Follows the template's order. With `spaces` at "3 left" this gives "Book 3 left", or just "3
    // left" if the class is full. The filter drops `false` and '', so no stray space remains.
    const seen = [!this.isFull() && 'Book', this.spaces()].filter(Boolean).join(' ');
    // Without `hasReason` the template shows only "Unavailable", so the label is the same word.
    // With it, "Book 3 left" becomes "Book 3 left: unavailable". The check on `seen` keeps a full
    // class without `spaces` from getting a label that starts with a colon.
    return this.offer().hasReason && seen ? `${seen}: unavailable` : 'Unavailable';
  });
}
