/*
 * Shows labelled values as a definition list. While the `figures` input is null, the template
 * loops over `waiting` instead, so each entry becomes a cell with a grey bar, and the list is
 * marked as busy. Once an array arrives, the same loop draws one cell per figure. An empty array
 * counts as loaded and gives a list without cells.
 */
import { Component, input } from '@angular/core';
import { PlainDirective } from '@core/pipes/plain.directive';

export interface Figure {
  /**
   * Null and undefined become 0 in the template, while an empty string stays empty, as `??`
   * doesn't replace it. A caller that wants another placeholder must pass it as text, as
   * `dateText` does with "-".
   */
  readonly value: string | number | null | undefined;
  readonly label: string;
  /** Additional text below the label. */
  readonly under?: string;
  /**
   * Colours the value by adding the class `due`.
   */
  readonly isDue?: boolean;
}

/** Values with labels in two columns, with placeholders while loading. */
@Component({
  selector: 'app-figures',
  imports: [PlainDirective],
  template: `
    <dl [attr.aria-busy]="!figures()">
      @for (figure of figures() ?? waiting; track $index) {
        <div>
          <dt>
            {{ figure?.label }}
            @if (figure?.under) {
              <em [plain]="figure?.under"></em>
            }
          </dt>
          @if (figure) {
            <dd [class.due]="figure.isDue" [plain]="figure.value ?? 0"></dd>
          } @else {
            <dd class="bar"></dd>
          }
        </div>
      }
    </dl>
  `,
  styles: `
    dl {
      display: flex;
      flex-wrap: wrap;
      margin: 0;
    }

    /* If large text leaves no room for two columns, use one. */
    div {
      position: relative;
      display: flex;
      flex: 0 0 calc(50% - var(--side));
      flex-direction: column;
      box-sizing: border-box;
      min-height: 84px;
      min-width: min-content;
      max-width: calc(100% - var(--side));
      margin-left: var(--side);
      padding: 16px 0 14px;
    }

    /* Between rows only. */
    div:nth-child(n + 3)::before {
      position: absolute;
      top: 0;
      right: 0;
      left: 0;
      height: var(--hairline);
      background: var(--line);
      content: '';
    }

    /* Screen readers read the label first, e.g. "Total paid: $20.00". */
    dd {
      order: -1;
      margin: 0;
      font: 700 24px/30px var(--figures);
      overflow-wrap: break-word;
    }

    dt {
      color: var(--text-2);
      font-size: 14px;
      line-height: 19px;
    }

    em {
      display: block;
      color: var(--text);
      font-style: normal;
      font-weight: 700;
    }

    .due {
      color: var(--orange-ink);
    }

    .bar {
      width: 60%;
      height: 18px;
      border-radius: 6px;
      background: var(--fill);
    }
  `,
})
export class FiguresComponent {
  /** Null until loaded. */
  readonly figures = input.required<readonly Figure[] | null>();
  protected readonly waiting: readonly null[] = Array.from({ length: 6 }, () => null);
}
