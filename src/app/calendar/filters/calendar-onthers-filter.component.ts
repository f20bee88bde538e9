import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { Choices } from '@core/data/choices';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { ClientService } from '@core/people/client.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { selectionSummary } from '@core/records/selection-summary';
import { StorageService } from '@core/session/storage.service';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventLocationService } from '@app/events/event-location.service';
import { CalendarService } from '../calendar.service';
import { NO_FILTER, type OthersFilter, existing, storeFilter } from './calendar-filter';
import { CategorySelectionComponent } from './category-selection.component';
import { LocationSelectionComponent } from './location-selection.component';

addIcons({ chevronForward });

type Ids = readonly string[];

/** Narrows the calendar to categories, locations and clients. The way back changes nothing. */
@Component({
  selector: 'app-calendar-onthers-filter-component',
  imports: [FORM, IonIcon, ModalFrameComponent, PlainDirective, RetryComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Calendar filters">
      <app-retry [lists]="[categories, locations, clients]" />
      <div class="kinds">
        @for (kind of kinds(); track kind.title) {
          <button type="button" class="row plain" [disabled]="!kind.list.isLoaded()" (click)="kind.open()">
            <span class="row-body">
              <span class="row-title">{{ kind.title }}</span>
              <span class="row-text" [class.set]="kind.isSet" [plain]="kind.text"></span>
            </span>
            <ion-icon class="row-sign" name="chevron-forward" aria-hidden="true" />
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
export class CalendarOnthersFilterComponent {
  readonly #business = inject(BusinessService);
  readonly #calendar = inject(CalendarService);
  readonly #categories = inject(EventCategoryService);
  readonly #clients = inject(ClientService);
  readonly #locations = inject(EventLocationService);
  readonly #modal = inject(ModalService);
  readonly #storage = inject(StorageService);
  readonly handle = injectModal<OthersFilter & { readonly isChanges: boolean }>();

  readonly filter = input(NO_FILTER);
  readonly #ids = linkedSignal(() => this.filter());
  readonly #isChanges = signal(false);
  protected readonly remember = linkedSignal(() => this.filter().rememberOtherFilter);

  protected readonly categories = new Choices('categories', () => this.#categories.getAll());
  protected readonly locations = new Choices('locations', () => this.#locations.getAll());
  protected readonly clients = new Choices('clients', () => this.#loadClients());

  protected readonly kinds = computed(() => {
    const { categoryIds, locationIds, clientIds } = this.#ids();
    const nameOf = ({ name }: { readonly name: string }) => name;
    return [
      {
        title: 'Categories',
        list: this.categories,
        isSet: categoryIds.length > 0,
        open: () => this.openCategorySelection(),
        text: summary(categoryIds, this.categories, ['categories', 'category'], nameOf),
      },
      {
        title: 'Locations',
        list: this.locations,
        isSet: locationIds.length > 0,
        open: () => this.openLocationSelection(),
        text: summary(locationIds, this.locations, ['locations', 'location'], nameOf),
      },
      {
        title: 'Clients',
        list: this.clients,
        isSet: clientIds.length > 0,
        open: () => this.openClientSelection(),
        text: summary(clientIds, this.clients, ['clients', 'client'], ({ shownName }) => shownName),
      },
    ];
  });

  constructor() {
    for (const list of [this.categories, this.locations, this.clients]) void list.load();
  }

  protected async openCategorySelection(): Promise<void> {
    const categories = this.categories.rows();
    const inputs = { categories, selectedIds: this.#ids().categoryIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(CategorySelectionComponent, inputs);
    if (choice?.isChanges) this.#choose({ categoryIds: this.#narrowing(choice.selectedIds, categories) });
  }

  protected async openLocationSelection(): Promise<void> {
    const locations = this.locations.rows();
    const inputs = { locations, selectedIds: this.#ids().locationIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(LocationSelectionComponent, inputs);
    if (choice?.isChanges) this.#choose({ locationIds: this.#narrowing(choice.selectedIds, locations) });
  }

  protected async openClientSelection(): Promise<void> {
    const clients = this.clients.rows();
    const inputs = { clients, selectedIds: this.#ids().clientIds, isShowSelectAll: true };
    const choice = await this.#modal.openModal(ClientSelectionComponent, inputs);
    if (choice?.clients) this.clients.rows.set(choice.clients);
    if (choice?.isChanges)
      this.#choose({ clientIds: this.#narrowing(choice.selectedIds ?? [], this.clients.rows()) });
  }

  protected onClear(): void {
    this.#choose(NO_FILTER);
    this.remember.set(false);
  }

  protected readonly onSave = (): unknown => {
    const filter = { ...this.#ids(), rememberOtherFilter: this.remember() };
    storeFilter(this.#storage, filter);
    return this.handle.dismiss({ ...filter, isChanges: this.#isChanges() });
  };

  #choose(ids: Partial<OthersFilter>): void {
    this.#ids.update((before) => ({ ...before, ...ids }));
    this.#isChanges.set(true);
  }

  /** All of a kind are kept as none, so that one that comes later belongs to them. */
  #narrowing(ids: Ids, all: readonly { readonly id: string }[]): Ids {
    const chosen = existing(ids, all);
    return this.#calendar.isFullFilter(chosen, all) ? [] : chosen;
  }

  /** Who may see their own clients only still sees who comes to the others' events. */
  #loadClients() {
    const key = TrainerConstants.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION;
    return this.#business.isLimitedBy(key)
      ? this.#clients.getAll(true, this.#storage.getUser().trainer_id)
      : this.#clients.getAll();
  }
}

/** Nothing is said of names that aren't there yet. */
function summary<T extends { readonly id: string }>(
  ids: Ids,
  list: Choices<T>,
  [some, one]: readonly [string, string],
  nameOf: (item: T) => string,
): string {
  if (ids.length && !list.isLoaded()) return '';
  const words = { all: `All ${some}`, some: `${some} selected`, none: `No ${one} selected`, nameOf };
  return selectionSummary(ids, list.rows(), words);
}
