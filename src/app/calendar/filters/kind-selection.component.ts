/*
 * Lets the user tick items in a frame and reports the ticked ids, together with whether they
 * differ from the ids given. The inputs feed a `SelectionList`, which holds the choice while the
 * checkboxes read and toggle it. Nothing is emitted on single ticks: the result leaves once the
 * frame calls `leave`.
 */
import { Component, computed, input, output } from '@angular/core';
import { SelectionList } from '@core/data/selection-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';

interface Kind {
  readonly id: string;
  readonly name: string;
  readonly color?: string | null;
  readonly color_text?: string | null;
}

export interface KindSelection {
  /**
   * The ids as chosen on leaving. If all rows are ticked, these are all the ids and not the empty
   * list that stands for "all" on the way in.
   */
  readonly selectedIds: readonly string[];
  readonly isChanges: boolean;
}

/** The modal in which categories or places are picked. */
@Component({
  selector: 'app-kind-selection',
  imports: [PlainDirective, SelectionFrameComponent],
  template: `
    <app-selection-frame
      [title]="title()"
      [notice]="notice()"
      [moreText]="moreText()"
      [list]="list"
      [back]="leave"
    >
      @if (isShowSelectAll()) {
        <label class="row" [class.plain]="!hasColors()">
          @if (hasColors()) {
            <span class="swatch all" aria-hidden="true"></span>
          }
          <span class="row-body"
            ><span class="row-title">{{ all() }}</span></span
          >
          <input #box type="checkbox" [checked]="isAll()" (change)="toggleAll(box.checked)" />
        </label>
      }
      @for (item of list.shown(); track item.id) {
        <label class="row" [class.plain]="!hasColors()">
          @if (hasColors()) {
            <span
              class="swatch"
              aria-hidden="true"
              [style.background-color]="item.color"
              [style.color]="item.color_text"
            ></span>
          }
          <span class="row-body"><span class="row-title" [plain]="item.name"></span></span>
          <input type="checkbox" [checked]="list.isChosen(item.id)" (change)="list.toggle(item.id)" />
        </label>
      }
    </app-selection-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    .row {
      min-height: 52px;
    }

    .swatch {
      display: grid;
      flex: none;
      place-items: center;
      width: 28px;
      height: 28px;
      margin-right: 12px;
      border-radius: 8px;
    }

    .swatch::after {
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: currentcolor;
      content: '';
    }

    .all {
      background: var(--fill);
      color: var(--icon);
    }
  `,
})
export class KindSelectionComponent {
  readonly title = input.required<string>();
  readonly all = input.required<string>();
  readonly notice = input.required<string>();
  readonly moreText = input.required<string>();
  readonly items = input.required<readonly Kind[]>();
  readonly selectedIds = input.required<readonly string[]>();
  readonly isShowSelectAll = input(false);
  readonly hasColors = input(false);
  readonly done = output<KindSelection>();

  /**
   * Must stay below `items` and `selectedIds`, as fields are initialised in order. The list gets
   * the `items` signal itself and a computed, not their values, because reading a required input
   * during construction throws. An empty `selectedIds` is expanded to the ids of all items, so
   * that every row starts ticked.
   */
  protected readonly list = new SelectionList<Kind>({
    all: this.items,
    idOf: ({ id }) => id,
    textOf: ({ name }) => name,
    chosen: computed(() =>
      this.selectedIds().length ? this.selectedIds() : this.items().map(({ id }) => id),
    ),
  });
  /** It speaks for the rows that can be seen. */
  protected readonly isAll = computed(() => this.list.shown().every(({ id }) => this.list.isChosen(id)));

  /**
   * Passes only the ids of the rows now shown. If a, b and c exist but just a and b are shown, c
   * isn't part of the call.
   */
  protected toggleAll(isChosen: boolean): void {
    const shown = this.list.shown().map(({ id }) => id);
    this.list.toggleAll(shown, isChosen);
  }

  /**
   * An arrow function, since the template hands it to the frame as a value and `this` would be
   * lost with a method.
   */
  protected readonly leave = (): void => {
    const selectedIds = this.list.chosenIds;
    const before = new Set(this.selectedIds());
    // Order doesn't matter. From a and b, choosing b and a is no change; choosing only a differs
    // in size; choosing a and c has the same size, but c is not in `before`.
    const isChanges = before.size !== selectedIds.length || selectedIds.some((id) => !before.has(id));
    this.done.emit({ selectedIds, isChanges });
  };
}
