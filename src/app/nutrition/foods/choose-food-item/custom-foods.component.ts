/*
 * Lists the custom foods and offers a menu on each to add, edit or delete it. Choosing "Add" only
 * emits `chosen`, and the parent takes it from there. Edits and deletions are saved first, then
 * applied to the row on screen, and finally emitted, so the parent hears only of changes that went
 * through.
 */
import { Component, inject, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, createOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { NutritionCustomFoodFormModal } from '../custom-food-form/nutrition-custom-food-form.component';
import { FoodItemModel } from '../food-item.model';
import { NutritionFoodService } from '../nutrition-food.service';

// The first, second and fourth are for the menu entries, which name their icons as strings. The
// third is for the rows.
addIcons({ addOutline, createOutline, ellipsisVertical, trashOutline });

/** The business's custom foods. */
@Component({
  selector: 'app-custom-foods',
  imports: [IonIcon, ListFrameComponent, PlainDirective],
  template: `
    <app-list-frame
      [list]="list"
      skeleton="line"
      picture="assets/img/client_nutritions_empty.svg"
      text="You haven't added any custom food items yet"
      action="New custom food"
      (add)="edit()"
    >
      @for (food of list.rows(); track food.id) {
        <button type="button" class="row plain" (click)="openMenu(food)">
          <span class="row-body"><span class="row-title" [plain]="food.name"></span></span>
          <ion-icon class="row-icon" name="ellipsis-vertical" />
        </button>
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    .row {
      min-height: 52px;
    }
  `,
})
export class CustomFoodsComponent {
  readonly #foods = inject(NutritionFoodService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  readonly chosen = output<FoodItemModel>();
  readonly changed = output<FoodItemModel>();
  readonly removed = output<FoodItemModel>();

  /**
   * Has no page size or search text, as one request fetches the custom foods.
   */
  protected readonly list = new PagedList({
    load: () => this.#foods.getCustomFoods(),
    record: FoodItemModel,
  });

  /**
   * Loads on creation. The parent creates this component anew whenever its tab is opened, so the
   * foods are fetched again each time.
   */
  constructor() {
    void this.list.enter();
  }

  /**
   * The menu entries call back into this component, so the food clicked is captured by each of
   * them.
   */
  protected openMenu(food: FoodItemModel): Promise<void> {
    return this.#menu.open(food.name, [
      { text: 'Add', icon: 'add-outline', act: () => this.chosen.emit(food) },
      { text: 'Edit', icon: 'create-outline', act: () => this.edit(food) },
      { text: 'Delete', icon: 'trash-outline', isDanger: true, act: () => this.#remove(food) },
    ]);
  }

  protected async edit(food?: FoodItemModel): Promise<void> {
    const result = await this.#modal.openModal(NutritionCustomFoodFormModal, { food });
    if (!result) return;
    // A new food has no row to replace, so the list is loaded again. It isn't emitted as changed
    // either, since no meal can hold an older copy of it.
    if (!food) return this.list.reload();
    this.list.replaceRow(result.changedFood);
    this.changed.emit(result.changedFood);
  }

  async #remove(food: FoodItemModel): Promise<void> {
    const isRemoved = await this.#writes.runWrite({
      ask: {
        header: 'Confirmation',
        message: 'Are you sure you want to remove this custom food item?',
        no: 'Cancel',
        yes: 'OK',
      },
      send: () => this.#foods.deleteCustomFood(food.id),
      rule: 'result',
      ok: 'Custom food item has been deleted',
      refused: 'An error occurred. Please try again',
    });
    // If the deletion didn't go through, the row stays and the parent isn't told.
    if (!isRemoved) return;
    this.list.dropRow(food);
    this.removed.emit(food);
  }
}
