import { Component, type Signal, input } from '@angular/core';
import { wordsOf } from '@core/records/show-markup';

/** What a page loads, such as its `Choices`. */
interface Loadable {
  readonly name: string;
  readonly hasFailed: Signal<boolean>;
  /** Why, in the words of the service; "" where it gave none. */
  readonly refusal: Signal<string>;
  readonly load: () => unknown;
}

/**
 * Says which of a page's lists couldn't be read, with the service's reason if it gave one, and tries that one again. Nothing
 * shows while all is well.
 */
@Component({
  selector: 'app-retry',
  template: `
    @for (list of lists(); track list.name) {
      @if (list.hasFailed()) {
        <p role="status">
          <span>Unable to load the {{ list.name }}. {{ wordsOf(list.refusal()) }}</span>
          <button type="button" class="text-button" (click)="list.load()">Try again</button>
        </p>
      }
    }
  `,
  styles: `
    p {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 12px;
      min-height: 44px;
      /* Just beneath the toolbar, a message of two lines over that would cover the button. */
      padding: 20px var(--side) 8px;
      margin: 0;
      border-bottom: 0.55px solid var(--line);
      color: var(--text-2);
      font-size: 14px;
    }

    button {
      flex: none;
    }
  `,
})
export class RetryComponent {
  protected readonly wordsOf = wordsOf;
  readonly lists = input.required<readonly Loadable[]>();
}
