import { Component, input, output } from '@angular/core';
import type { SelectionList } from '@core/data/selection-list';
import { injectModal } from '@core/feedback/modal.service';
import { ListFrameComponent } from '../list-frame/list-frame.component';
import { ModalFrameComponent } from '../modal-frame/modal-frame.component';
import { SearchBarComponent } from '../search-bar/search-bar.component';

/**
 * The modal in which something is picked from a `SelectionList`: title, search bar, the rows that are its content, and a
 * notice when the search finds none, with `slot="empty"` beneath it. `slot="end"` stands in the header, `slot="above"` over
 * the rows, also when there are none, `slot="foot"` beneath the list.
 */
@Component({
  selector: 'app-selection-frame',
  imports: [ListFrameComponent, ModalFrameComponent, SearchBarComponent],
  template: `
    <app-modal-frame [title]="title()" [hasBack]="hasBack()" [back]="back()" [isBare]="true">
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      <app-search-bar slot="below" [placeholder]="placeholder()" [(text)]="list().text" />
      <app-list-frame
        [list]="list()"
        [picture]="picture()"
        [text]="notice()"
        [action]="action()"
        [refresh]="refresh()"
        [moreText]="moreText()"
        (add)="add.emit()"
      >
        <ng-content select="[slot=above]" ngProjectAs="[slot=above]" />
        <ng-content select="[slot=empty]" ngProjectAs="[slot=empty]" />
        <ng-content />
      </app-list-frame>
      <ng-content select="[slot=foot]" ngProjectAs="[slot=foot]" />
    </app-modal-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SelectionFrameComponent<T> {
  readonly #handle = injectModal();

  readonly title = input('');
  readonly list = input.required<SelectionList<T>>();
  readonly placeholder = input('Search');
  /** What stands there when no row does; with a picture where one is given. */
  readonly notice = input('');
  readonly picture = input('');
  readonly moreText = input('Loading more...');
  readonly hasBack = input(true);
  /** What the back arrow does; it closes the modal without a result when not given. */
  readonly back = input<() => unknown>(() => this.#handle.dismiss());
  /** Loads the rows again. */
  readonly refresh = input<(() => Promise<unknown>) | null>(null);
  /** What the button for a new row is called; there is none without it. */
  readonly action = input('');
  readonly add = output<void>();
}
