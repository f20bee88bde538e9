/*
 * Edits a custom food, with its nutrients given for a selectable weight. The food passed in is
 * normalised into `#stored`, which opens the `EditedForm`; the inputs then write to its record.
 * Choosing another weight converts the nutrients at once, through `measureBy`. Saving checks the
 * name, closes without a result if nothing has changed, and otherwise sends the values through the
 * merge service before handing the saved food to the opener.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { MergeService, findIn } from '@core/data/merge.service';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { FoodItemModel } from '../food-item.model';
import { type Nutrient } from '../nutrients';
import { NutritionFoodService } from '../nutrition-food.service';
import { forGrams, normalised } from './custom-food';

/**
 * Each name is also a key of the form and part of the group that `save` merges as a whole, so an
 * entry added here gets both an input and a place in that group.
 */
const FIELDS: readonly { readonly name: Nutrient; readonly label: string }[] = [
  { name: 'energy', label: 'Calories(Kcal)' },
  { name: 'protein', label: 'Protein(g)' },
  { name: 'carbohydrates', label: 'Carbs(g)' },
  { name: 'carbohydrates_sugar', label: 'Sugar(g)' },
  { name: 'fat', label: 'Fat(g)' },
  { name: 'fibres', label: 'Fibre(g)' },
  { name: 'sodium', label: 'Sod.(g)' },
  { name: 'fat_saturated', label: 'Saturated fat' },
];

/** Adds or changes a custom food. */
@Component({
  selector: 'app-nutrition-custom-food-form-modal',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Custom food item" [mayLeave]="edited.mayLeave">
      <app-field label="Name" [hasError]="errors.has('name')">
        <input type="text" maxlength="255" autocomplete="off" [(ngModel)]="form.name" />
      </app-field>
      <app-field label="Measurement type" [isShort]="true" [isLocked]="true">g</app-field>
      <app-field label="Gram" [isShort]="true" [isSelect]="true">
        <select [ngModel]="record().gram" (ngModelChange)="measureBy($event)">
          @for (gram of grams(); track gram) {
            <option [ngValue]="gram">{{ gram }}</option>
          }
        </select>
      </app-field>
      @for (field of nutrients; track field.name) {
        <app-field [label]="field.label" [isShort]="true">
          <app-number-control [decimal]="true" [min]="0" [(model)]="form[field.name]" />
        </app-field>
      }
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class NutritionCustomFoodFormModal {
  readonly #foods = inject(NutritionFoodService);
  readonly #merges = inject(MergeService);

  readonly handle = injectModal<{ readonly changedFood: FoodItemModel }>();
  /** The food to change, or undefined to add a new one. */
  readonly food = input<FoodItemModel>();

  protected readonly nutrients = FIELDS;
  /**
   * Without a food, this is an empty one with a weight of 100 and a `pt_id` of 0.
   */
  readonly #stored = computed(() => normalised(this.food()));
  /**
   * Values are compared after normalising, so a stored weight of "50" and a chosen 50 don't count
   * as a change.
   */
  protected readonly edited = new EditedForm('food', {
    opened: this.#stored,
    recordId: () => this.food()?.id ?? '',
    comparedValues: normalised,
    // Wrapped in a function because `save` is a field assigned further down, and is still
    // undefined when this line runs.
    save: () => this.save(),
  });
  protected readonly record = this.edited.form;
  protected readonly form = fields(this.record);
  /** The values as typed, and as converted to another weight. */
  readonly #measured = linkedSignal(() => ({ food: this.#stored(), shown: this.#stored() }));
  /** Includes the stored weight, which may not be one of the usual three. */
  protected readonly grams = computed(() => [
    ...new Set([100, 50, 25, Number(this.#stored().gram), Number(this.record().gram)]),
  ]);
  protected readonly errors = new FieldErrors(() => ({
    name: isEmpty(this.record().name) && 'Please enter food name field',
  }));

  /** Always converts from the typed values, so that switching back and forth doesn't round them twice. */
  protected measureBy(gram: number): void {
    // If the record is still the object shown by the last conversion, nothing has been typed
    // since, and the earlier values remain the source. Going from 100 to 25 and then to 50 grams
    // thus converts 100 to 50, not 25 to 50. The comparison is by identity, so an edit must put a
    // new object in the record.
    const typed = this.#measured();
    const food = typed.shown === this.record() ? typed.food : this.record();
    const shown = forGrams(food, gram);
    // Must hold the same object as the record set next, or the next switch would take the
    // converted values for typed ones.
    this.#measured.set({ food, shown });
    this.record.set(shown);
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const food = normalised(this.record());
    const { id } = food;
    // Without a result, the opener treats this like going back, and no request is sent.
    if (!this.edited.isChanged()) return void (await this.handle.dismiss());
    const saved = await this.#merges.save({
      form: this.edited,
      opened: this.edited.opened(),
      typed: food,
      read:
        id !== undefined &&
        (async () => normalised(await findIn(this.#foods.getCustomFoods(), FoodItemModel, id, 'food'))),
      // Sends what the merge service hands over rather than `food`, which holds only the values of
      // this form.
      send: (latest) => this.#foods.updateOrCreateCustomFood(latest),
      // The nutrients depend on the weight, so never mix them with somebody else's.
      together: [['energy', 'gram', ...FIELDS.map(({ name }) => name).filter((name) => name !== 'energy')]],
      names: { energy: 'Calories and nutrients' },
      adds: id ? undefined : 'food',
      ok: `Custom food item has been ${id ? 'updated' : 'added'}`,
      refused: 'An error occurred. Please try again',
      loader: 'form',
    });
    if (!saved) return;
    // A new food gets its id from the reply, turned into a string as the model expects. An
    // existing one keeps its own.
    const changedFood = new FoodItemModel({ ...saved.record, id: id ?? String(saved.payload['id']) });
    await this.handle.dismiss({ changedFood });
  };
}
