/*
 * Edits a working copy of the calendar's filter in a modal and hands it back on saving. Each row
 * opens a selection modal, whose changed result is merged into `#chosen` by `#choose`. `#ids`
 * derives the filter without deleted items from it, and the rows, the selection modals and saving
 * all read that. Saving first updates the phone's storage, then closes the modal with the filter.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import type { Choices } from '@core/data/choices';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { PlainDirective } from '@core/pipes/plain.directive';
import { selectionSummary } from '@core/records/selection-summary';
import { StorageService } from '@core/session/storage.service';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { type FilterLists, NO_FILTER, type OthersFilter, storeFilter } from './calendar-filter';
import { CategorySelectionComponent } from './category-selection.component';
import { LocationSelectionComponent } from './location-selection.component';

// The template refers to this icon by its registered name, `chevron-forward`.
addIcons({ chevronForward });

type Ids = readonly string[];

/** Filters the calendar by category, location and client. Going back discards changes. */
@Component({
  selector: 'app-calendar-onthers-filter-component',
  imports: [FORM, IonIcon, ModalFrameComponent, PlainDirective, RetryComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Calendar filters">
      <app-retry [lists]="[lists().categories, lists().locations, lists().clients]" />
      <div class="kinds">
        @for (kind of kinds(); track kind.title) {
          <button type="button" class="row plain" [disabled]="!kind.list.isLoaded()" (click)="kind.open()">
            <span class="row-body">
              <span class="row-title">{{ kind.title }}</span>
              <span class="row-text" [class.set]="kind.isSet" [plain]="kind.text"></span>
            </span>
            <ion-icon class="row-icon" name="chevron-forward" aria-hidden="true" />
          </button>
        }
      </div>
      <label class="tick-row">
        <input type="checkbox" [(ngModel)]="remember" />
        <span>Remember/save the filter after refresh</span>
      </label>
      <button type="button" class="text-button" (click)="onClear()">Clear filter</button>
      <app-save-footer slot="foot" text="Apply filters" [save]="onSave" />
    </app-modal-frame>
  `,
  styles: `
    .kinds {
      padding: 8px 0 16px;
    }

    .row {
      min-height: 64px;
      padding-block: 11px;
    }

    .set {
      color: var(--text);
    }

    .text-button {
      display: block;
      min-height: 44px;
      padding: 0 var(--side) 0 52px;
    }
  `,
})
export class CalendarOnthersFilterComponent implements OnInit {
  readonly #modal = inject(ModalService);
  readonly #storage = inject(StorageService);
  readonly handle = injectModal<OthersFilter & { readonly isChanges: boolean }>();

  readonly filter = input(NO_FILTER);
  readonly lists = input.required<FilterLists>();
  /**
   * Writable, but starts again from the input if that changes. Choices are kept here, so the
   * caller's filter isn't touched.
   */
  readonly #chosen = linkedSignal(() => this.filter());
  readonly #ids = computed(() => this.lists().withoutDeleted(this.#chosen()));
  /**
   * Set by `#choose` without comparing, so choosing something and then undoing it still counts as
   * a change. The tick box alone doesn't set it.
   */
  readonly #isChanges = signal(false);
  /**
   * Separate from `#chosen`, so code that resets the filter has to reset this too.
   */
  protected readonly remember = linkedSignal(() => this.filter().rememberOtherFilter);

  /**
   * Reads the lists' signals as well as the ids, so a row becomes enabled and gets its text as
   * soon as its own list has loaded.
   */
  protected readonly kinds = computed(() => {
    const { categories, locations, clients } = this.lists();
    const { categoryIds, locationIds, clientIds } = this.#ids();
    const nameOf = ({ name }: { readonly name: string }) => name;
    return [
      {
        title: 'Categories',
        list: categories,
        isSet: categoryIds.length > 0,
        open: () => this.openCategorySelection(),
        text: summary(categoryIds, categories, nameOf),
      },
      {
        title: 'Locations',
        list: locations,
        isSet: locationIds.length > 0,
        open: () => this.openLocationSelection(),
        text: summary(locationIds, locations, nameOf),
      },
      {
        title: 'Clients',
        list: clients,
        isSet: clientIds.length > 0,
        open: () => this.openClientSelection(),
        text: summary(clientIds, clients, ({ shownName }) => shownName),
      },
    ];
  });

  ngOnInit(): void {
    const { categories, locations, clients } = this.lists();
    // Runs here and not in a constructor, because a required input can't be read before it is set.
    // The three lists load side by side, and a slow one doesn't hold up the others' rows.
    for (const list of [categories, locations, clients]) void list.load();
  }

  protected async openCategorySelection(): Promise<void> {
    // The rows can be read without waiting, as the button that leads here is disabled until the
    // list has loaded.
    const categories = this.lists().categories.rows();
    const inputs = { categories, selectedIds: this.#ids().categoryIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(CategorySelectionComponent, inputs);
    // Closing the selection without a result or without changes leaves the working copy as it was.
    if (choice?.isChanges) this.#choose({ categoryIds: choice.selectedIds });
  }

  protected async openLocationSelection(): Promise<void> {
    const locations = this.lists().locations.rows();
    const inputs = { locations, selectedIds: this.#ids().locationIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(LocationSelectionComponent, inputs);
    if (choice?.isChanges) this.#choose({ locationIds: choice.selectedIds });
  }

  protected async openClientSelection(): Promise<void> {
    const { clients: list } = this.lists();
    const clients = list.rows();
    const inputs = { clients, selectedIds: this.#ids().clientIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(ClientSelectionComponent, inputs);
    // The selection may return its own list of clients. It replaces the rows even if the choice is
    // unchanged, because `#ids` checks the chosen ids against them: a client missing there would
    // be dropped from the filter.
    if (choice?.clients) list.rows.set(choice.clients);
    // Without ids the filter becomes empty, which means all clients.
    if (choice?.isChanges) this.#choose({ clientIds: choice.selectedIds ?? [] });
  }

  protected onClear(): void {
    // Nothing is stored yet: the cleared filter takes effect only when it is saved.
    this.#choose(NO_FILTER);
    this.remember.set(false);
  }

  /**
   * An arrow function, as the template passes it to the footer as a value and it still needs
   * `this`.
   */
  protected readonly onSave = (): unknown => {
    // The tick box has to come last. If the filter arrived with `rememberOtherFilter` true and the
    // user unticks it, the spread still contains true, and this replaces it with false.
    const filter = { ...this.#ids(), rememberOtherFilter: this.remember() };
    storeFilter(this.#storage, filter);
    return this.handle.dismiss({ ...filter, isChanges: this.#isChanges() });
  };

  #choose(ids: Partial<OthersFilter>): void {
    // Merges only the given fields, so `{ categoryIds }` keeps the locations and clients, while
    // `NO_FILTER` replaces everything.
    this.#chosen.update((before) => ({ ...before, ...ids }));
    this.#isChanges.set(true);
  }
}

/** Describes the selection, or returns "" until the names have loaded. */
function summary<T extends { readonly id: string }>(
  ids: Ids,
  list: Choices<T>,
  nameOf: (item: T) => string,
): string {
  // Ids can't be turned into names before the rows are there. An empty selection needs no names,
  // so it is described at once.
  if (ids.length && !list.isLoaded()) return '';
  const words = { all: `All ${list.name}`, some: `${list.name} selected`, nameOf };
  return selectionSummary(ids, list.rows(), words);
}
