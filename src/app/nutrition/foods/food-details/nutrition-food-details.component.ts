/*
 * Lets the user enter an amount and a unit for a food, and requests the matching nutrients. The
 * text and unit are combined into `#quantity`, while `calculated` holds the food with the last
 * quantity that has nutrients, so the two differ until a reply arrives. Typing requests after a
 * pause, choosing a unit does so at once, and saving waits for the result. `#quantity` returns the
 * same object until its text or unit changes, and the request methods rely on that identity to
 * tell whether a reply is still wanted.
 */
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

/** Milliseconds without typing before the nutrients are requested. */
const PAUSE = 300;

interface Row {
  readonly name: Nutrient;
  readonly label: string;
  readonly unit?: 'kcal';
  /** Already included in the row above. */
  readonly isPart?: true;
}

/**
 * The order matters: a row marked `isPart` must come right after the row that includes it, as
 * sugar does after carbohydrates.
 */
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

/** Sets the quantity of a food, and shows its nutrients. */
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

  /**
   * Can be typed over, but starts again from the stored amount if another food is passed in.
   */
  protected readonly typed = linkedSignal(() => String(this.food().quantity.amount));
  protected readonly unitId = linkedSignal(() => this.food().quantity.unit_id);
  /** Reads "1,333" cups as 1.333, as nobody enters thousands of cups. */
  readonly #amountText = computed(() =>
    this.unitId() === GRAMS ? this.typed() : this.typed().replace(/^(\D*\d{1,3}),(?=\d{3}(?![\d.,]))/, '$1.'),
  );
  /** The amount is 0 if the text isn't a number. It can't be saved then. */
  readonly #quantity = computed<FoodQuantity>(() => ({
    amount: Math.max(0, singleNumber(this.#amountText()) ?? 0),
    unit_id: this.unitId(),
  }));
  /** The food with the quantity and nutrients calculated last. */
  protected readonly calculated = linkedSignal(() => {
    // Starts with the stored quantity and nutrients, so opening a food needs no request.
    const food = this.food();
    return food.withQuantity(food.quantity, food.nutrients);
  });
  protected readonly nutrients = computed(() => addNutrients([this.calculated().nutrients]));
  /**
   * Compares by content, so returning to the amount calculated last counts as current without
   * another request.
   */
  protected readonly isCurrent = computed(() => isEqual(this.calculated().quantity, this.#quantity()));
  protected readonly errors = new FieldErrors(() => ({ amount: this.#amountError() }));

  /** The latest request. */
  readonly #latest = signal<{ readonly quantity: FoodQuantity; readonly reply: Promise<boolean> } | null>(
    null,
  );
  protected readonly keys = new Subject<void>();
  protected readonly amount = viewChild.required<ElementRef<HTMLInputElement>>('amount');

  /**
   * Each key restarts the timer, so a burst of typing leads to one calculation.
   * `takeUntilDestroyed` needs the injection context of the constructor, and drops a pending timer
   * when the modal goes.
   */
  constructor() {
    this.keys
      .pipe(
        debounce(() => timer(PAUSE)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.#change());
  }

  /**
   * Tests `readonly` first, as a required query throws if it is read without a matching element.
   */
  ionViewDidEnter(): void {
    if (!this.readonly()) this.amount().nativeElement.focus();
  }

  /**
   * The unit has to be set first, because `#resetAmount` picks the new amount by it.
   */
  protected chooseUnit(id: string): void {
    this.unitId.set(id);
    this.#resetAmount();
    void this.#calculate();
  }

  /**
   * Stays open if the calculation fails or is overtaken by a newer quantity. `calculated` is read
   * after the wait, so it includes the reply.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    if (await this.#loader.during(() => this.#calculate()))
      await this.handle.dismiss({ food: this.calculated() });
  };

  readonly #isTooMuch = (): boolean => this.#quantity().amount > HIGHEST_AMOUNT_OF_FOOD;

  readonly #amountError = (): boolean | string => {
    const typed = this.typed().trim();
    if (this.#isTooMuch()) return `Please enter an amount of ${HIGHEST_AMOUNT_OF_FOOD} or less`;
    // An amount left as it was stored is accepted even if it would be unclear when typed, such as
    // "1.333" grams.
    const isStored = typed === String(this.food().quantity.amount);
    // "1.333" cups are a cup and a third, but "1.333" grams could also mean 1,333.
    const isSure = this.unitId() !== GRAMS || !isUnclear(typed);
    const isRead = isStored || (singleNumber(typed) !== null && isSure);
    // An empty text or an amount of 0 gives true, an error without a message of its own.
    return typed && !isRead ? 'Please enter a number, such as 12.5' : !this.#quantity().amount;
  };

  /**
   * Too large an amount is reported while typing and never requested.
   */
  #change(): void {
    if (this.#isTooMuch()) this.errors.check();
    else void this.#calculate();
  }

  /**
   * Keeping the number would turn 150 grams into 150 cups.
   */
  #resetAmount(): void {
    this.typed.set(this.unitId() === GRAMS ? '100' : '1');
  }

  /** Resolves to true once the nutrients are for the chosen quantity. Saving waits for a request that is already running. */
  async #calculate(): Promise<boolean> {
    if (this.isCurrent()) return true;
    const quantity = this.#quantity();
    const latest = this.#latest();
    // The same quantity is already on its way, for example if the user saves just after the pause,
    // so both callers share one reply.
    if (latest?.quantity === quantity) return latest.reply;
    const reply = this.#request(quantity);
    this.#latest.set({ quantity, reply });
    return reply;
  }

  /** Ignores the reply if the quantity has changed since. */
  async #request(quantity: FoodQuantity): Promise<boolean> {
    try {
      // An amount of 0 needs no request, as it is the sum of no foods.
      const values = quantity.amount
        ? await lastValueFrom(this.#foods.calculateFoodItem(this.food().id, quantity))
        : addNutrients([]);
      // If 12 was requested and 125 has been typed since, the reply for 12 is dropped.
      if (quantity !== this.#quantity()) return false;
      this.calculated.update((food) => food.withQuantity(quantity, values));
      return true;
    } catch (error) {
      // Forgets the failed request. Otherwise, trying the same quantity again would return its old
      // result instead of sending a new one.
      this.#latest.set(null);
      // The user has already seen a message about a broken connection.
      if (error instanceof RefusedRead) {
        this.#toast.danger(error.message || MessageConstants.CLIENT_ERROR_MESSAGE);
        this.#state.globalState.latestRefusalTime.set(now());
      }
      return false;
    }
  }
}
