import { Component, type Signal, computed, input } from '@angular/core';
import { wordsOf } from '@core/records/show-markup';
import { enumerated } from '@core/records/texts';

/** Anything that a page loads, such as its `Choices`. */
interface Loadable {
  readonly name: string;
  readonly hasFailed: Signal<boolean>;
  /** The reason given by the service, or "". */
  readonly refusal: Signal<string>;
  readonly load: () => unknown;
}

/**
 * Tells the user which of a page's lists couldn't be loaded, and offers to try again. Pass everything that the page
 * loads: nothing is shown if all is well. Lists that failed for the same reason share a row.
 */
@Component({
  selector: 'app-retry',
  template: `
    @for (failure of failures(); track failure.reason) {
      <p role="status">
        <span>Unable to load the {{ failure.names }}. {{ failure.reason }}</span>
        <button type="button" class="text-button" (click)="failure.load()">Try again</button>
      </p>
    }
  `,
  styles: `
    p {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 12px;
      min-height: 44px;
      /* Leaves space above, as a message of two lines below the toolbar would cover the button. */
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
  readonly lists = input.required<readonly Loadable[]>();
  protected readonly failures = computed(() => {
    const failed = this.lists().filter((list) => list.hasFailed());
    const reasonOf = (list: Loadable) => wordsOf(list.refusal());
    return [...new Set(failed.map(reasonOf))].map((reason) => {
      const lists = failed.filter((list) => reasonOf(list) === reason);
      return {
        reason,
        names: enumerated(lists.map(({ name }) => name)),
        load: () => lists.forEach((list) => void list.load()),
      };
    });
  });
}
