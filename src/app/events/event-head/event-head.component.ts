/*
 * Draws the heading from its inputs alone and requests nothing itself. The photo, names and title
 * come from `display`, while the start, location and amount arrive as separate, ready-made
 * strings, so the first group can be on screen while the rest is still loading. During
 * `isLoading`, grey bars stand in for the location and the amount; afterwards each of these two
 * blocks is shown only if its string isn't empty. An empty `amountLabel` keeps the amount's bar
 * away while there is no amount yet.
 */
import { Component, computed, input } from '@angular/core';
import { PlainDirective } from '@core/pipes/plain.directive';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import type { EventDisplay } from '../event-row/event-display';

/** The top of a page about one event: trainer, title, time, location and an amount. */
@Component({
  selector: 'app-event-head',
  imports: [AvatarRandomComponent, PlainDirective],
  template: `
    @let shown = display();
    <app-avatar-random-component
      [src]="shown.photo"
      [first]="shown.first"
      [last]="shown.last"
      [isClient]="false"
      [size]="40"
    />
    <div class="texts">
      <h2 [plain]="shown.title"></h2>
      <p class="parts">
        @for (part of parts(); track $index) {
          <span>{{ part }}</span>
        }
      </p>
    </div>
    <dl [attr.aria-busy]="isLoading()">
      @if (isLoading() || location()) {
        <div>
          <dt>Location</dt>
          @if (isLoading()) {
            <dd><i></i></dd>
          } @else {
            <dd [plain]="location()"></dd>
          }
        </div>
      }
      @if ((isLoading() && amountLabel()) || amount()) {
        <div class="amount">
          <dt>{{ amountLabel() }}</dt>
          <dd>
            @if (isLoading()) {
              <i></i>
            } @else {
              {{ amount() }}
            }
          </dd>
        </div>
      }
    </dl>
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      grid-template-columns: 40px 1fr;
      gap: 12px;
      padding: 16px var(--side) 14px;
    }

    :host::after {
      position: absolute;
      right: 0;
      bottom: 0;
      left: 0;
      height: var(--hairline);
      background: var(--line);
      content: '';
    }

    .texts {
      min-width: 0;
    }

    h2 {
      font: 900 18px/24px var(--ion-font-family);
      overflow-wrap: anywhere;
    }

    p {
      margin-block: 0;
      color: var(--text-2);
      font: 400 14px/19px var(--ion-font-family);
    }

    /* If large text leaves no room for a whole word, the amount moves below. */
    dl {
      display: flex;
      flex-wrap: wrap;
      grid-column: 2;
      gap: 4px 16px;
      margin: 0;
    }

    dl > :not(.amount) {
      flex: 1;
      min-width: min-content;
    }

    dt {
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    dd {
      min-height: 24px;
      margin: 0;
      font-size: 16px;
      line-height: 24px;
    }

    .amount {
      display: block;
      flex: none;
      margin-left: auto;
      font: 700 20px/24px var(--figures);
      text-align: right;
    }

    .amount dd {
      font: inherit;
    }

    i {
      display: inline-block;
      width: 72px;
      height: 14px;
      border-radius: 4px;
      background: var(--fill);
    }
  `,
})
export class EventHeadComponent {
  /** From the event's row. */
  readonly display = input.required<Pick<EventDisplay, 'photo' | 'first' | 'last' | 'title'>>();
  /** As formatted by the date pipe: "9:30 AM | 05 March, Tuesday". */
  readonly start = input('');
  /**
   * While loading, the bar is shown whatever this holds. After that, an empty string removes the
   * block together with its "Location" label.
   */
  readonly location = input('');
  /** "" if prices are hidden from the user. */
  readonly amountLabel = input('Price');
  /** If empty, the amount isn't shown. */
  readonly amount = input('');
  /** The location and the amount are still loading. */
  readonly isLoading = input(false);

  /**
   * "9:30 AM | 05 March, Tuesday" becomes two spans, "9:30 AM" and "05 March, Tuesday". Splitting
   * '' gives an array with one empty string, which `filter(Boolean)` drops, so no empty span is
   * drawn before the start is known.
   */
  protected readonly parts = computed(() => this.start().split(' | ').filter(Boolean));
}
