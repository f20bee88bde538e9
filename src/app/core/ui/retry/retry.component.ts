import { Component, type Signal, computed, input } from '@angular/core';
import { wordsOf } from '@core/records/show-markup';

/** What a page loads, such as its `Choices`. */
interface Loadable {
  readonly name: string;
  readonly hasFailed: Signal<boolean>;
  /** Why, in the words of the service; "" where it gave none. */
  readonly refusal: Signal<string>;
  readonly load: () => unknown;
}

const LISTED = new Intl.ListFormat('en-GB');

/**
 * Says which of a page's lists couldn't be read, with the service's reason if it gave one, and tries those again. Without a
 * connection that may be all of them: what has failed for the same reason shares a row. Nothing shows while all is well.
 */
@Component({
  selector: 'app-retry',
  template: `
    @for (fault of faults(); track fault.reason) {
      <p role="status">
        <span>Unable to load the {{ fault.names }}. {{ fault.reason }}</span>
        <button type="button" class="text-button" (click)="fault.load()">Try again</button>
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
  readonly lists = input.required<readonly Loadable[]>();
  protected readonly faults = computed(() => {
    const failed = this.lists().filter((list) => list.hasFailed());
    const reasonOf = (list: Loadable) => wordsOf(list.refusal());
    return [...new Set(failed.map(reasonOf))].map((reason) => {
      const lists = failed.filter((list) => reasonOf(list) === reason);
      return {
        reason,
        names: LISTED.format(lists.map(({ name }) => name)),
        load: () => lists.forEach((list) => void list.load()),
      };
    });
  });
}
