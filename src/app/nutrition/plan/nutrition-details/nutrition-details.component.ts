/*
 * Loads a plan's details and meals, holds them in a form, and saves the form merged with the
 * version stored by then. `stored` loads after the first render; `#opened` combines its meals with
 * the list's data and the newer details, and `edited` starts from that draft. Changes to meals go
 * through the `meals` signal, from which the total and the errors are derived. Saving checks the
 * form, asks for the scope, reads the latest plan, and only then sends. The modal closes with a
 * result that tells the opening page what to update or remove.
 */
import {
  Component,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  createOutline,
  downloadOutline,
  ellipsisVertical,
  swapHorizontalOutline,
  trashOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { DateFormats } from '@core/constants/date-formats';
import { Choices } from '@core/data/choices';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { MergeService } from '@core/data/merge.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { onReturn } from '@core/page/on-return';
import { EditedForm } from '@core/page/edited-form';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { TrainerModel } from '@core/people/trainer.model';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { moveItem } from '@core/records/move-item';
import { StorageService } from '@core/session/storage.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';
import { ShiftAssignedDateNutritionModal } from '../../assigned/shift-assigned-date/shift-assigned-date-nutrition.component';
import type { FoodItemModel } from '../../foods/food-item.model';
import { NutritionPlanModel } from '../../nutrition-plan.model';
import { NutritionService } from '../../nutrition.service';
import { LibraryMenuService } from '../library-menu/library-menu.service';
import { PlanMealComponent } from '../meal/plan-meal.component';
import {
  type Meal,
  type PlanScope,
  PlanDraft,
  isWhole,
  newMeal,
  toForm,
  toMeals,
  toSave,
  totalOf,
  scopeFields,
  withChangedFood,
} from '../plan-form';
import { PlanScopeService } from '../plan-scope.service';
import { PlanSummaryComponent } from '../summary/plan-summary.component';

addIcons({ createOutline, downloadOutline, ellipsisVertical, swapHorizontalOutline, trashOutline });

/**
 * The open return type allows both synchronous actions and ones that return a promise.
 */
type Act = (plan: NutritionPlanModel) => unknown;

/** What the user did with the plan. */
export interface NutritionResult {
  /**
   * Set after a successful save, for a new plan as well as for a changed one.
   */
  readonly isUpdate?: true;
  /** The user wants to remove the plan, which the page that opened the modal then does. */
  readonly isDelete?: true;
  /** The new copy, if the plan was duplicated. */
  readonly duplicatedNutrition?: NutritionPlanModel;
}

/** Shows or edits a nutrition plan of the business, or a client's copy for a day. */
@Component({
  selector: 'app-nutrition-details-modal',
  imports: [
    FORM,
    IonIcon,
    ModalFrameComponent,
    PlanMealComponent,
    PlanSummaryComponent,
    RetryComponent,
    SaveFooterComponent,
    SortableDirective,
  ],
  templateUrl: './nutrition-details.component.html',
  styleUrl: './nutrition-details.component.css',
})
export class NutritionDetailsModal {
  readonly #dates = inject(DateTimePipe);
  readonly #injector = inject(Injector);
  readonly #libraryMenu = inject(LibraryMenuService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);
  readonly #scopes = inject(PlanScopeService);

  readonly handle = injectModal<NutritionResult>();
  /** Undefined for a new plan. */
  readonly nutrition = input<NutritionPlanModel>();
  /**
   * Sets the mode at the start; a later change of this input also resets `isReading`.
   */
  readonly isPreview = input(false);
  /** Hides the buttons to edit and assign the plan. */
  readonly noEdit = input(false);
  /** The plan belongs to a client. The next three inputs are the actions in its menu. */
  readonly clientManage = input(false);
  /**
   * Each of these may be left out, which hides its item in the menu.
   */
  readonly openEditNutrition = input<Act>();
  readonly openUnassignConfirm = input<Act>();
  readonly exportNutrition = input<Act>();
  /** The client whose copy is edited. */
  readonly client = input<ClientModel>();

  protected readonly mayAssign = inject(BusinessService).trainerAllowed(TrainerModel.CLIENTS_PERMISSION);
  protected readonly isClientApp = inject(StorageService).isClientApp();
  /** The user can switch from reading a plan of the business to editing it, and back. */
  protected readonly isReading = linkedSignal(() => this.isPreview());
  protected readonly title = computed(() =>
    this.isReading() ? 'Preview nutrition plan' : `${this.nutrition() ? 'Edit' : 'New'} nutrition plan`,
  );

  /** Loads the meals and details that the list doesn't have. A new plan gets the default meals. */
  protected readonly stored = new Choices('meals in this plan', async () => {
    const { id, nutrition_assign_id } = this.nutrition() ?? {};
    const details: Partial<NutritionPlanModel> = id
      ? await lastValueFrom(this.#nutritions.getNutritionDetails(id, nutrition_assign_id))
      : {};
    // Set before the meals are returned, so that `#opened` combines the new rows with the details
    // of the same reply.
    this.#details.set(details);
    return this.#mealsOf(details);
  });

  /** Replaces the data from the list, which may be outdated. */
  readonly #details = signal<Partial<NutritionPlanModel>>({});
  /** The day that the client's copy is for. */
  protected readonly day = computed(() => {
    // The details come last, so their date wins over the one from the list.
    const { assigned_date } = { ...this.nutrition(), ...this.#details() };
    return toDay(assigned_date) && this.#dates.transform(assigned_date, DateFormats.EVENT_DATE);
  });
  /**
   * The state that edits are compared with and that `leave` goes back to. It is computed again
   * when the details or the meals are loaded anew.
   */
  readonly #opened = computed(
    () =>
      new PlanDraft({ ...toForm({ ...this.nutrition(), ...this.#details() }), meals: this.stored.rows() }),
  );
  protected readonly edited = new EditedForm('nutrition plan', {
    opened: this.#opened,
    // Plan 42 of the business gives "/42", a new plan "/", and assignment 9 of client 3 gives
    // "3/9". The key prefers the assignment to the plan's id, so days that share a copy stay
    // apart.
    recordId: () => `${this.client()?.id ?? ''}/${this.nutrition()?.key ?? ''}`,
    // Until the meals have loaded, a draft or a save would have none.
    isReady: () => !this.isReading() && this.stored.isLoaded(),
    comparedValues: toSave,
    // Wrapped in a function, as the `save` field below isn't assigned yet when this initializer
    // runs.
    save: () => this.save(),
  });
  protected readonly form = this.edited.form;
  protected readonly plan = fields(this.form);
  protected readonly meals = this.plan.meals;
  protected readonly total = computed(() => totalOf(this.meals()));
  protected readonly wasSubmitted = signal(false);
  /**
   * An entry is true if something is wrong. One blank name marks the meals, whereas a plan without
   * any meals passes this check.
   */
  protected readonly errors = new FieldErrors(() => ({
    name: !this.form().name.trim(),
    meals: this.meals().some(({ name }) => !name.trim()),
    target: !Object.values(this.form().target).every(isWhole),
  }));
  protected readonly mealsShown = viewChildren(PlanMealComponent);
  protected readonly foot = viewChild(SaveFooterComponent);

  constructor() {
    leaveWhenGone(
      () => [this.stored],
      () => this.handle.dismiss(),
    );
    // The inputs aren't set before the first render.
    afterNextRender(() => void this.#loader.during(() => this.stored.load()));
    // Reload when the user returns to the app, as a food may have been removed since.
    onReturn(() => {
      // While the user edits, nothing is loaded, so `#opened` stays the version that the edits
      // started from.
      if (this.isReading()) void this.stored.load();
    });
  }

  async #mealsOf({ foods = [] }: Partial<NutritionPlanModel>): Promise<readonly Meal[]> {
    // The default names are requested only if there are no meals. That is the case for a new plan,
    // and for a stored one whose list of meals is empty.
    return toMeals(foods, foods.length ? [] : await this.#nutritions.getDefaultFoodItems());
  }

  protected changeMeal(at: number, meal: Meal): void {
    // `with` copies the array, so the signal sees a change; it throws if `at` is outside the list.
    this.meals.update((meals) => meals.with(at, meal));
  }

  protected removeMeal({ key }: Meal): void {
    this.meals.update((meals) => meals.filter((other) => other.key !== key));
  }

  protected sort({ from, to }: Moved): void {
    this.meals.update((meals) => moveItem(meals, from, to));
  }

  protected addMeal(): void {
    this.meals.update((meals) => [...meals, newMeal()]);
    // The new meal's component exists only after the next render. The injector is passed because
    // an event handler has no injection context, unlike the constructor.
    afterNextRender(() => this.mealsShown().at(-1)?.focusName(), { injector: this.#injector });
  }

  protected showFood(food: FoodItemModel): void {
    // Goes through all meals, as the same food may also be in others than the one that reported
    // the change.
    this.meals.update((meals) => withChangedFood(meals, food));
  }

  protected async openLibraryMenu(): Promise<void> {
    const nutrition = this.nutrition();
    // Undefined for a new plan and if the menu ended without a copy or a removal. The modal then
    // stays open, for example after an export.
    const result = nutrition && (await this.#libraryMenu.open(nutrition));
    if (result) await this.handle.dismiss(result);
  }

  protected readonly assign = async (): Promise<void> => {
    // Imported on demand, so that this modal can open without the code for assigning.
    const { NutritionAssignClientModal } = await this.#loader.duringVisit(
      () => import('../../assigning/nutrition-assign-client/nutrition-assign-client.component'),
    );
    await this.#modal.openModal(NutritionAssignClientModal, { nutrition: this.nutrition() });
  };

  protected async openClientActions(): Promise<void> {
    const nutrition = this.nutrition();
    if (!nutrition) return;
    const [edit, remove, download] = [
      this.openEditNutrition(),
      this.openUnassignConfirm(),
      this.exportNutrition(),
    ];
    // Closes this modal before the action starts, so that whatever the action opens doesn't appear
    // on top of it. It closes without a result, as the action itself belongs to the page. Export
    // doesn't use this and keeps the modal open.
    const leaveAnd = (act?: Act) => async () => {
      await this.handle.dismiss();
      await act?.(nutrition);
    };
    await this.#menu.open(nutrition.name, [
      { text: 'Shift assigned date', icon: 'swap-horizontal-outline', act: () => this.#shift(nutrition) },
      { text: 'Edit', icon: 'create-outline', isShown: Boolean(edit), act: leaveAnd(edit) },
      {
        text: 'Export',
        icon: 'download-outline',
        isShown: Boolean(download),
        act: () => download?.(nutrition),
      },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isShown: Boolean(remove),
        isDanger: true,
        act: leaveAnd(remove),
      },
    ]);
  }

  async #shift(nutrition: NutritionPlanModel): Promise<void> {
    const result = await this.#modal.openModal(ShiftAssignedDateNutritionModal, { nutrition });
    // A completed shift closes this modal too and hands its result on; a cancelled one leaves the
    // plan open.
    if (result) await this.handle.dismiss(result);
  }

  protected download(): Promise<void> {
    return this.#nutritions.downloadPlan(this.nutrition() ?? new NutritionPlanModel());
  }

  /** Returns to the unchanged plan if the user was reading it before, or else closes the modal. */
  protected readonly leave = async (): Promise<void> => {
    // The two are equal if the mode was never switched. After going from preview to editing,
    // `isPreview` is true and `isReading` false, so the edits are dropped first and then the
    // reading view returns.
    if (this.isReading() === this.isPreview()) return void (await this.handle.dismiss());
    this.edited.begin(this.#opened());
    this.isReading.set(true);
  };

  protected readonly save = async (): Promise<void> => {
    // Set before the check, so that meals without a name are marked even though the save stops
    // here.
    this.wasSubmitted.set(true);
    if (!this.errors.check()) {
      this.foot()?.showErrors();
      return;
    }
    const nutrition = this.nutrition();
    const scope = await this.#askScope();
    // Only null, a cancelled question, stops the save; the empty scope `{}` is truthy and goes on.
    if (!scope) return;
    // `read` replaces this with the plan as stored now, so that `send` takes the scope fields from
    // that and not from the possibly outdated list. For a new plan there is nothing to read, and
    // it stays undefined.
    let latest = nutrition;
    // The opened, typed and latest versions all pass through `toSave`, so that they have the same
    // shape when they are compared.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: toSave(this.edited.opened()),
      typed: toSave(this.form()),
      read:
        nutrition &&
        (async () => {
          // With a client's id the plan is looked up by its day; without one, its details are read
          // again by its own id.
          latest = await this.#nutritions.findWithDetails(nutrition, this.client()?.id);
          // The meals are built as they were on opening, defaults included, so that default meals
          // in an empty plan don't look like a difference.
          return toSave({ ...toForm(latest), meals: await this.#mealsOf(latest) });
        }),
      // The scope fields come last, so they win over fields of the same name in the merged plan.
      send: (plan) => this.#nutritions.updateOrCreateNutrition({ ...plan, ...scopeFields(latest, scope) }),
      names: { note: 'Description', meal: 'Meals', target: 'Targets' },
      adds: nutrition ? undefined : 'nutrition plan',
      ok: `Nutrition plan has been ${nutrition ? 'updated' : 'created'}`,
      refused: 'An error occurred. Please try again',
    });
    // Leaves the modal open with the user's input if nothing was saved.
    if (!saved) return;
    await this.handle.dismiss({ isUpdate: true });
  };

  /**
   * A new plan needs no question. For a client's copy the user is asked even if nothing was
   * changed, but for a plan of the business only after a change. The caller awaits the result, so
   * a plain scope works as well as a promise.
   */
  #askScope(): Promise<PlanScope | null> | PlanScope {
    const [nutrition, client] = [this.nutrition(), this.client()];
    if (!nutrition) return {};
    if (client) return this.#scopes.ofClient(nutrition, client);
    return this.edited.isChanged() ? this.#scopes.ofBusiness(nutrition) : {};
  }
}
