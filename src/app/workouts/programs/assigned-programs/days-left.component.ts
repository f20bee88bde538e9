/*
 * Draws a ring around the number of days left, where a computed share of elapsed days sets how far
 * the second circle covers the first.
 */
import { Component, computed, input } from '@angular/core';

/** The remaining days of a program, in a progress ring. */
@Component({
  selector: 'app-days-left',
  template: `
    <svg viewBox="0 0 56 56" aria-hidden="true">
      <circle cx="28" cy="28" r="26" />
      @if (share()) {
        <circle
          class="gone"
          cx="28"
          cy="28"
          r="26"
          pathLength="100"
          [attr.stroke-dasharray]="share() + ' 100'"
        />
      }
    </svg>
    <b>{{ left() }}</b>
    {{ left() === 1 ? 'day' : 'days' }}
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex: none;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      width: 56px;
      height: 56px;
      color: var(--text-2);
      font: 700 11px/12px var(--ion-font-family);
      text-size-adjust: none;
    }

    b {
      color: var(--text);
      font: 700 18px/18px var(--figures);
    }

    svg {
      position: absolute;
      inset: 0;
      transform: rotate(-90deg);
    }

    circle {
      fill: none;
      stroke: var(--fill);
      stroke-linecap: round;
      stroke-width: 4;
    }

    .gone {
      stroke: var(--brand-ink);
    }
  `,
})
export class DaysLeftComponent {
  readonly left = input.required<number>();
  /** The total number of days. */
  readonly length = input.required<number>();

  /**
   * The elapsed part in percent, used as a dash length on a circle whose pathLength is 100: with 7
   * of 28 days left it is 75. At 0 the template leaves the circle out, as its round line caps
   * would still paint a dot.
   */
  protected readonly share = computed(() => {
    const [left, length] = [this.left(), this.length()];
    // The clamp gives 0 when more days are left than the program has, and 100 when left is
    // negative. The check on length avoids a division by zero.
    return length > 0 ? Math.min(100, Math.max(0, ((length - left) / length) * 100)) : 0;
  });
}
