import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, contentChild, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SelectionFrameComponent } from '../selection-frame/selection-frame.component';

addIcons({ checkmarkOutline });

/** An item, as a row shows it. */
export interface Item {
  readonly id: string;
  readonly name: string;
  /** Shown below the name. */
  readonly note?: string | null;
}

export interface Picked {
  readonly selectedIds: readonly string[];
  /** Whether the user has changed the selection. */
  readonly isChanges: boolean;
}

/** How long the chosen row is highlighted before the modal closes, in milliseconds. */
const SHOWN_FOR = 200;

/**
 * The content of a modal to select items of any type: several, or one with `isSingle`. It emits the selection when the
 * user leaves.
 *
 *     <app-picker one="category" many="categories" [items]="categories()" (done)="handle.dismiss($event)" />
 *
 * An `<ng-template let-item>` inside draws the picture of an item, or of the "All …" row if it gets none. `slot="end"`
 * is in the header, `slot="foot"` below the list.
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
  /** The singular and plural for the items: "category", "categories". */
  readonly one = input.required<string>();
  readonly many = input.required<string>();
  /** Replaces "Select categories". */
  readonly title = input('');
  readonly placeholder = input('Search');
  readonly items = input.required<readonly T[]>();
  readonly selectedIds = input<readonly string[] | null>([]);
  /** The user can only select one item, and a tap on it closes the modal. */
  readonly isSingle = input(false);
  /** Adds a row to select all items. If none are selected at first, all are. */
  readonly hasAll = input(false);
  /** Called by the back arrow. By default it emits the selection. */
  readonly back = input<() => unknown>();
  /** Emits an item when the user ticks it. */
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
  /** Only includes the rows that match the search. */
  protected readonly isAll = computed(() => this.list.found().every(({ id }) => this.list.isChosen(id)));

  protected toggleAll(isChosen: boolean): void {
    const ids = this.list.found().map(({ id }) => id);
    this.list.toggleAll(ids, isChosen);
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

  /** Emits the selection. */
  readonly leave = (): void => {
    const isChanges = !this.list.hasExactly(this.selectedIds());
    this.done.emit({ selectedIds: this.list.chosenIds, isChanges });
  };
}
