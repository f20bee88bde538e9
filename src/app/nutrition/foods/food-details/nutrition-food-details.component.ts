import {
  Component,
  type ElementRef,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, debounce, lastValueFrom, timer } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { RefusedRead } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { isUnclear, singleNumber } from '@core/records/numbers';
import { isEqual } from '@core/records/objects';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { FigurePipe } from '../../figure.pipe';
import { FoodItemModel, type FoodQuantity, GRAMS } from '../food-item.model';
import { HIGHEST_AMOUNT_OF_FOOD, type Nutrient, addNutrients } from '../nutrients';
import { NutritionFoodService } from '../nutrition-food.service';

/** How long typing must have paused, in milliseconds. */
const PAUSE = 300;

interface Row {
  readonly name: Nutrient;
  readonly label: string;
  readonly unit?: 'kcal';
  /** It is counted in the row above it. */
  readonly isPart?: true;
}

const GROUPS: readonly { readonly title: string; readonly rows: readonly Row[] }[] = [
  {
    title: 'Macronutrients',
    rows: [
      { name: 'energy', label: 'Energy', unit: 'kcal' },
      { name: 'protein', label: 'Protein' },
      { name: 'carbohydrates', label: 'Carbohydrates' },
      { name: 'carbohydrates_sugar', label: 'Sugar content in carbohydrates', isPart: true },
      { name: 'fat', label: 'Fat' },
      { name: 'fat_saturated', label: 'Saturated fat content in fats', isPart: true },
    ],
  },
  {
    title: 'Others',
    rows: [
      { name: 'fibres', label: 'Fibre' },
      { name: 'sodium', label: 'Sodium' },
    ],
  },
];

/** How much of a food there is, and what that much holds. */
@Component({
  selector: 'app-nutrition-food-details-modal',
  imports: [FigurePipe, FORM, ModalFrameComponent, SaveFooterComponent],
  templateUrl: './nutrition-food-details.component.html',
  styleUrl: './nutrition-food-details.component.css',
})
export class NutritionFoodDetailsModal {
  readonly #foods = inject(NutritionFoodService);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);

  readonly handle = injectModal<{ readonly food: FoodItemModel }>();
  readonly food = input(new FoodItemModel());
  readonly readonly = input(false);

  protected readonly groups = GROUPS;
  protected readonly grams = GRAMS;
  protected readonly isClientApp = inject(StorageService).isClientApp();

  protected readonly typed = linkedSignal(() => String(this.food().quantity.amount));
  protected readonly unitId = linkedSignal(() => this.food().quantity.unit_id);
  /** "1,333" cups are "1.333", as nobody means thousands of them. */
  readonly #amountText = computed(() =>
    this.unitId() === GRAMS ? this.typed() : this.typed().replace(/^(\D*\d{1,3}),(?=\d{3}(?![\d.,]))/, '$1.'),
  );
  /** What can't be read is nothing, and isn't saved. */
  readonly #quantity = computed<FoodQuantity>(() => ({
    amount: Math.max(0, singleNumber(this.#amountText()) ?? 0),
    unit_id: this.unitId(),
  }));
  /** The food as it was worked out last. */
  protected readonly known = linkedSignal(() => {
    const food = this.food();
    return food.withQuantity(food.quantity, food.nutrients);
  });
  protected readonly nutrients = computed(() => addNutrients([this.known().nutrients]));
  protected readonly isKnown = computed(() => isEqual(this.known().quantity, this.#quantity()));
  protected readonly errors = new FieldErrors(() => ({ amount: this.#fault() }));

  /** The last question. */
  readonly #asked = signal<{ readonly quantity: FoodQuantity; readonly answer: Promise<boolean> } | null>(
    null,
  );
  protected readonly keys = new Subject<void>();
  protected readonly amount = viewChild.required<ElementRef<HTMLInputElement>>('amount');

  constructor() {
    this.keys
      .pipe(
        debounce(() => timer(PAUSE)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.#change());
  }

  /** How much of it is the one question here. */
  ionViewDidEnter(): void {
    if (!this.readonly()) this.amount().nativeElement.focus();
  }

  protected chooseUnit(id: string): void {
    this.unitId.set(id);
    this.#putBack();
    void this.#calculate();
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    if (await this.#loader.during(() => this.#calculate())) await this.handle.dismiss({ food: this.known() });
  };

  readonly #isTooMuch = (): boolean => this.#quantity().amount > HIGHEST_AMOUNT_OF_FOOD;

  readonly #fault = (): boolean | string => {
    const typed = this.typed().trim();
    if (this.#isTooMuch()) return `Please enter an amount of at most ${HIGHEST_AMOUNT_OF_FOOD}`;
    const isStored = typed === String(this.food().quantity.amount);
    // "1.333" cups are a cup and a third; of grams it may be as many hundreds.
    const isSure = this.unitId() !== GRAMS || !isUnclear(typed);
    const isRead = isStored || (singleNumber(typed) !== null && isSure);
    return typed && !isRead ? 'Please enter an amount such as 12.5' : !this.#quantity().amount;
  };

  #change(): void {
    if (this.#isTooMuch()) this.errors.check();
    else void this.#calculate();
  }

  #putBack(): void {
    this.typed.set(this.unitId() === GRAMS ? '100' : '1');
  }

  /** Whether what shows is for the quantity that is chosen now. Who saves before the answer is there waits for that one. */
  async #calculate(): Promise<boolean> {
    if (this.isKnown()) return true;
    const quantity = this.#quantity();
    const asked = this.#asked();
    if (asked?.quantity === quantity) return asked.answer;
    const answer = this.#ask(quantity);
    this.#asked.set({ quantity, answer });
    return answer;
  }

  /** Of several answers only the one to the last question counts. */
  async #ask(quantity: FoodQuantity): Promise<boolean> {
    try {
      const values = quantity.amount
        ? await lastValueFrom(this.#foods.calculateFoodItem(this.food().id, quantity))
        : addNutrients([]);
      if (quantity !== this.#quantity()) return false;
      this.known.update((food) => food.withQuantity(quantity, values));
      return true;
    } catch (error) {
      this.#asked.set(null);
      // Of a broken connection the user has been told.
      if (error instanceof RefusedRead) {
        this.#toast.danger(error.message || MessageConstants.CLIENT_ERROR_MESSAGE);
        this.#state.globalState.lastestRefusalTime.set(now());
      }
      return false;
    }
  }
}
