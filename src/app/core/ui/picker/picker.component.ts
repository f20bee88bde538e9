import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, contentChild, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SelectionFrameComponent } from '../selection-frame/selection-frame.component';

addIcons({ checkmarkOutline });

/** What the rows show of an item. */
export interface Item {
  readonly id: string;
  readonly name: string;
  /** A second line. */
  readonly note?: string | null;
}

export interface Picked {
  readonly selectedIds: readonly string[];
  /** The choice differs from the one before. */
  readonly isChanges: boolean;
}

/** A tapped row shows as chosen for a moment before the modal goes. */
const SHOWN_FOR = 200;

/**
 * The modal in which items are picked, whatever they are: any number of them, or one with `isSingle`. It reports the choice
 * when it is left. `<ng-template let-item>` in it draws an item's picture, that of "All …" without an item. `slot="end"`
 * stands in the header, `slot="foot"` beneath the list.
 *
 *     <app-picker one="category" many="categories" [items]="categories()" (done)="handle.dismiss($event)" />
 */
@Component({
  selector: 'app-picker',
  imports: [IonIcon, NgTemplateOutlet, PlainDirective, SelectionFrameComponent],
  template: `
    <app-selection-frame
      [title]="title() || 'Select ' + (isSingle() ? one() : many())"
      [placeholder]="placeholder()"
      [notice]="'No ' + one() + ' found'"
      [moreText]="'Loading more ' + many() + '...'"
      [list]="list"
      [back]="back() ?? leave"
    >
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      @if (hasAll()) {
        <label class="row" [class.plain]="!picture()">
          <ng-container [ngTemplateOutlet]="picture() ?? null" />
          <span class="row-body"
            ><span class="row-title">All {{ many() }}</span></span
          >
          <input #all type="checkbox" [checked]="isAll()" (change)="toggleAll(all.checked)" />
        </label>
      }
      @for (item of list.shown(); track item.id) {
        @if (isSingle()) {
          <button
            type="button"
            class="row"
            [class.plain]="!picture()"
            [class.active]="list.isChosen(item.id)"
            (click)="pick(item)"
          >
            <ng-container [ngTemplateOutlet]="body" [ngTemplateOutletContext]="{ $implicit: item }" />
            @if (list.isChosen(item.id)) {
              <ion-icon class="row-chosen" name="checkmark-outline" aria-label="Selected" />
            }
          </button>
        } @else {
          <label class="row" [class.plain]="!picture()">
            <ng-container [ngTemplateOutlet]="body" [ngTemplateOutletContext]="{ $implicit: item }" />
            <input type="checkbox" [checked]="list.isChosen(item.id)" (change)="toggle(item)" />
          </label>
        }
      }
      <ng-content select="[slot=foot]" ngProjectAs="[slot=foot]" />
    </app-selection-frame>

    <ng-template #body let-item>
      <ng-container [ngTemplateOutlet]="picture() ?? null" [ngTemplateOutletContext]="{ $implicit: item }" />
      <span class="row-body">
        <span class="row-title" [plain]="item.name"></span>
        @if (item.note) {
          <span class="row-text" [plain]="item.note"></span>
        }
      </span>
    </ng-template>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PickerComponent<T extends Item> {
  /** What one of the items is called, and what several are: "category", "categories". */
  readonly one = input.required<string>();
  readonly many = input.required<string>();
  /** Where "Select categories" doesn't do. */
  readonly title = input('');
  readonly placeholder = input('Search');
  readonly items = input.required<readonly T[]>();
  readonly selectedIds = input<readonly string[] | null>([]);
  /** A tap picks an item, and leaves. */
  readonly isSingle = input(false);
  /** Offers all of them at once. None chosen at first then stands for all. */
  readonly hasAll = input(false);
  /** What the back arrow does, where it doesn't report the choice. */
  readonly back = input<() => unknown>();
  /** An item has just been ticked. */
  readonly ticked = output<T>();
  readonly done = output<Picked>();

  protected readonly picture = contentChild(TemplateRef);
  readonly list = new SelectionList<T>({
    all: this.items,
    idOf: ({ id }) => id,
    textOf: ({ name }) => name,
    chosen: computed(() => {
      const ids = this.selectedIds() ?? [];
      return ids.length || !this.hasAll() ? ids : this.items().map(({ id }) => id);
    }),
  });
  readonly #isLeaving = signal(false);
  /** "All" speaks for the rows that can be seen. */
  protected readonly isAll = computed(() => this.list.shown().every(({ id }) => this.list.isChosen(id)));

  protected toggleAll(isChosen: boolean): void {
    const shown = this.list.shown().map(({ id }) => id);
    this.list.toggleAll(shown, isChosen);
  }

  protected toggle(item: T): void {
    this.list.toggle(item.id);
    if (this.list.isChosen(item.id)) this.ticked.emit(item);
  }

  protected pick({ id }: T): void {
    if (this.#isLeaving()) return;
    this.#isLeaving.set(true);
    this.list.choose([id]);
    setTimeout(this.leave, SHOWN_FOR);
  }

  /** Reports the choice. */
  readonly leave = (): void => {
    const selectedIds = this.list.chosenIds;
    const before = new Set(this.selectedIds());
    const isChanges = before.size !== selectedIds.length || selectedIds.some((id) => !before.has(id));
    this.done.emit({ selectedIds, isChanges });
  };
}
