/*
 * Edits one meal held in the two-way `meal` model. Changes replace the meal with a new object,
 * which the model emits to the parent; nothing is saved here. Handlers that open a modal or ask a
 * question read the meal again after the answer, so that they build on its current state. Removing
 * the whole meal and showing a changed custom food elsewhere are left to the parent, by way of
 * outputs.
 */
import { Component, ElementRef, inject, input, model, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  addOutline,
  documentTextOutline,
  reorderTwoOutline,
  removeOutline,
  trashOutline,
} from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { moveItem } from '@core/records/move-item';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';
import { FigurePipe } from '../../figure.pipe';
import { ChooseFoodItemModal } from '../../foods/choose-food-item/choose-food-item.component';
import { NutritionFoodDetailsModal } from '../../foods/food-details/nutrition-food-details.component';
import type { FoodItemModel } from '../../foods/food-item.model';
import { addNutrients } from '../../foods/nutrients';
import { COLUMNS, type Meal, type MealFood, withChoice } from '../plan-form';

addIcons({ addOutline, documentTextOutline, reorderTwoOutline, removeOutline, trashOutline });

/** Shows or edits a meal with its foods and their nutrients. */
@Component({
  selector: 'app-plan-meal',
  imports: [FigurePipe, IonIcon, PlainDirective, SortHandleComponent, SortableDirective],
  templateUrl: './plan-meal.component.html',
  styleUrls: [
    '../../../core/ui/line-below.css',
    '../../../core/ui/sortable/held-block.css',
    '../columns.css',
    './plan-meal.component.css',
  ],
})
export class PlanMealComponent {
  readonly #alert = inject(AlertService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #modal = inject(ModalService);

  readonly meal = model.required<Meal>();
  readonly isPreview = input(false);
  /** Marks a missing name after the user has tried to save. */
  readonly wasSubmitted = input(false);
  readonly removed = output<void>();
  /** Emits when a custom food was changed. */
  readonly foodChanged = output<FoodItemModel>();

  protected readonly columns = COLUMNS;
  protected readonly isCollapsed = signal(false);

  protected change(change: Partial<Meal>): void {
    // A new object is needed, as a signal set to the same object would notify nobody.
    this.meal.update((meal) => ({ ...meal, ...change }));
  }

  /** The name can wrap, but mustn't contain line breaks. */
  protected rename(field: HTMLTextAreaElement): void {
    // "Lunch \n large" becomes "Lunch large". The field is written only if it has a line break, as
    // setting its value moves the caret.
    if (field.value.includes('\n')) field.value = field.value.replace(/\s*\n\s*/g, ' ');
    this.change({ name: field.value });
  }

  focusName(): void {
    this.#element.querySelector<HTMLElement>('textarea')?.focus();
  }

  /** The rounded values, as used for the total. */
  protected figuresOf({ food }: MealFood) {
    // With a list of one food, the sum is that food's own rounded values, and missing nutrients
    // show as 0.
    return addNutrients([food.nutrients]);
  }

  protected async add(): Promise<void> {
    const choice = await this.#modal.openModal(ChooseFoodItemModal);
    if (!choice) return;
    // The meal is updated before the changed foods are emitted. What the parent changes in
    // response reaches this input only at the next change detection, so a later update would start
    // from the older meal.
    this.meal.update((meal) => withChoice(meal, choice));
    for (const food of choice.changedFoods) this.foodChanged.emit(food);
  }

  protected async open({ key, food }: MealFood): Promise<void> {
    const inputs = { food, readonly: this.isPreview() };
    const changed = (await this.#modal.openModal(NutritionFoodDetailsModal, inputs))?.food;
    if (!changed) return;
    // Read after the modal has closed, and matched by key, as positions may have changed. The row
    // keeps its key and gets the changed food.
    const { foods } = this.meal();
    this.change({ foods: foods.map((other) => (other.key === key ? { key, food: changed } : other)) });
  }

  /** Adds an empty note, or removes the existing one. */
  protected async toggleNote(): Promise<void> {
    const { note, hasNote } = this.meal();
    const message = 'Are you sure you want to remove the notes for this meal?';
    // Only a note with visible text needs a confirmation; a blank one is dropped at once.
    if (note.trim() && (await this.#alert.ask({ message })) !== 'yes') return;
    this.change({ note: '', hasNote: !hasNote });
  }

  protected sort({ from, to }: Moved): void {
    this.change({ foods: moveItem(this.meal().foods, from, to) });
  }

  protected async remove(): Promise<void> {
    const message = 'Are you sure you want to remove this meal?';
    if ((await this.#alert.ask({ message })) === 'yes') this.removed.emit();
  }

  protected async removeFood({ key }: MealFood): Promise<void> {
    const message = 'Are you sure you want to remove this food item from the meal plan?';
    if ((await this.#alert.ask({ message })) !== 'yes') return;
    // Filters the list as it is after the answer, not as it was when the question was asked.
    this.change({ foods: this.meal().foods.filter((other) => other.key !== key) });
  }
}
