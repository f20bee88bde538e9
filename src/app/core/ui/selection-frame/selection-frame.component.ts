import { Component, input, output } from '@angular/core';
import type { SelectionList } from '@core/data/selection-list';
import { injectModal } from '@core/feedback/modal.service';
import { ListFrameComponent } from '../list-frame/list-frame.component';
import { ModalFrameComponent } from '../modal-frame/modal-frame.component';
import { SearchBarComponent } from '../search-bar/search-bar.component';

/**
 * The frame of a modal to select from a `SelectionList`: title, search bar and, as its content, the rows. Use it if the
 * rows need more than `app-picker` can show. Slots: `end` in the header, `above` above the rows, `empty` below the
 * notice if there are no rows, and `foot` below the list.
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
  /** Shown if there are no rows, with `picture` if it is given. */
  readonly notice = input('');
  readonly picture = input('');
  readonly moreText = input('Loading more...');
  readonly hasBack = input(true);
  /** Called by the back arrow. By default it closes the modal without a result. */
  readonly back = input<() => unknown>(() => this.#handle.dismiss());
  /** Loads the rows again when the user pulls down. */
  readonly refresh = input<(() => Promise<unknown>) | null>(null);
  /** The label of the button to add a row. Without it, there is no button. */
  readonly action = input('');
  readonly add = output<void>();
}
