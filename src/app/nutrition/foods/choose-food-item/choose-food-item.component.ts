/*
 * Lets the user pick a food by searching or from the custom foods, then opens the details modal to
 * set its quantity. Confirming there closes this modal too, with the food as its result. Going
 * back closes it without a food. Both ways out run through `#close`, which also reports the custom
 * foods edited or deleted meanwhile, so the opener can update the copies it holds.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NutritionFoodDetailsModal } from '../food-details/nutrition-food-details.component';
import { FoodItemModel } from '../food-item.model';
import { NutritionFoodService } from '../nutrition-food.service';
import { CustomFoodsComponent } from './custom-foods.component';

addIcons({ chevronForward });

/**
 * Serves as both the request's `limit` and the list's page size, so that the two count in the same
 * steps.
 */
const PAGE_LIMIT = 20;

/**
 * `as const` keeps the keys literal, as the type of `tab` is derived from them.
 */
const TABS = [
  { key: 'search', title: 'Search foods' },
  { key: 'custom', title: 'My custom foods' },
] as const;

/** The chosen food, and the custom foods changed or deleted along the way. */
export interface FoodChoice {
  /** With its quantity. Undefined if the user went back. */
  readonly food?: FoodItemModel;
  /**
   * In the order of editing. A food edited twice appears twice, with the later entry the newer
   * one, and it may also be among the deleted ones.
   */
  readonly changedFoods: readonly FoodItemModel[];
  readonly deletedCustomFoodIds: readonly string[];
}

/** Finds a food for a meal, in the library or the business's custom foods. */
@Component({
  selector: 'app-choose-food-item-modal',
  imports: [
    CustomFoodsComponent,
    IonIcon,
    ListFrameComponent,
    ModalFrameComponent,
    PlainDirective,
    SearchBarComponent,
    SegmentComponent,
  ],
  template: `
    <app-modal-frame title="Add food item" [isBare]="true" [back]="leave">
      <ng-container ngProjectAs="[slot=below]">
        <app-segment [options]="tabs" [(chosen)]="tab" />
        @if (tab() === 'search') {
          <app-search-bar
            placeholder="Enter food name to search..."
            [pause]="300"
            [(text)]="list.text"
            (textChange)="begin()"
          />
        }
      </ng-container>
      @if (tab() === 'custom') {
        <app-custom-foods
          ngProjectAs="app-list-frame"
          (chosen)="open($event)"
          (changed)="changed.set([...changed(), $event])"
          (removed)="removed.set([...removed(), $event])"
        />
      } @else if (isSearched()) {
        <app-list-frame
          [list]="list"
          skeleton="line"
          picture="assets/img/client_nutritions_empty.svg"
          text="No foods found"
          moreText="Loading more foods..."
        >
          @for (food of list.rows(); track food.id) {
            <button type="button" class="row plain" (click)="open(food)">
              <span class="row-body"><span class="row-title" [plain]="food.name"></span></span>
              <ion-icon class="row-icon" name="chevron-forward" />
            </button>
          }
        </app-list-frame>
      }
    </app-modal-frame>
  `,
  styles: `
    .row {
      min-height: 52px;
    }
  `,
})
export class ChooseFoodItemModal {
  readonly #foods = inject(NutritionFoodService);
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<FoodChoice>();

  protected readonly tabs = TABS;
  protected readonly tab = signal<(typeof TABS)[number]['key'] | null>('search');
  /**
   * Stays true once set, so clearing the search text doesn't hide the list again.
   */
  protected readonly isSearched = signal(false);
  protected readonly list = new PagedList({
    load: ({ text, offset }) => this.#foods.getList({ search: text, limit: PAGE_LIMIT, offset }),
    record: FoodItemModel,
    pageSize: PAGE_LIMIT,
    isQuiet: true,
  });
  /**
   * Kept here rather than in `app-custom-foods`, which is destroyed when the user switches to the
   * search tab.
   */
  protected readonly changed = signal<readonly FoodItemModel[]>([]);
  protected readonly removed = signal<readonly FoodItemModel[]>([]);

  /**
   * Undefined while the custom tab is shown, because the search bar is only rendered on the search
   * tab.
   */
  protected readonly searchBar = viewChild(SearchBarComponent);

  ionViewDidEnter(): void {
    this.searchBar()?.focus();
  }

  /** Loads the list on the first search, rather than showing all foods from A to Z. */
  protected begin(): void {
    // Later changes need no call, as the search bar writes straight into `list.text`.
    if (this.isSearched()) return;
    this.isSearched.set(true);
    void this.list.enter();
  }

  /**
   * If the user backs out of the details, there is no result, and this modal stays open for
   * another choice.
   */
  protected async open(food: FoodItemModel): Promise<void> {
    const result = await this.#modal.openModal(NutritionFoodDetailsModal, { food });
    if (result) await this.#close(result.food);
  }

  /**
   * An arrow field, so that `this` is still right when the frame calls it as its `back` handler.
   */
  protected readonly leave = () => this.#close();

  #close(food?: FoodItemModel): Promise<boolean> {
    return this.handle.dismiss({
      food,
      changedFoods: this.changed(),
      deletedCustomFoodIds: this.removed().map(({ id }) => id ?? ''),
    });
  }
}
