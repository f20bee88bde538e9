/*
 * Shows one expense in a modal and saves it, whether new or stored. The stored or empty record
 * becomes form state, which the user's changes replace with new copies, while the trainer and
 * category lists load alongside. Defaults from those lists are laid over the form when it is read,
 * not written into it. Display, validation and saving all use that completed form. Saving goes
 * through the merge service, which receives the opened, typed and latest stored values in the same
 * shape, and the modal closes once that succeeds.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { RepeatTypes } from '@core/constants/repeat-types';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { choicesFor } from '@core/data/cached-list';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { BusinessService } from '@core/people/business.service';
import { TrainerService } from '@core/people/trainer.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { WeekDaysComponent } from '@core/ui/controls/week-days.component';
import { EntryNameComponent } from '@core/ui/entry-name/entry-name.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ExpenseCategoryModel } from '../expense-category.model';
import { ExpenseModel, repeatsByWeek } from '../expense.model';
import { ExpensesCategoryService } from '../expenses-category.service';
import { ExpensesService } from '../expenses.service';
import { type ExpenseForm, formErrors, toForm, toSave, withDate, withRecurring } from './expense-form';

addIcons({ alertCircleOutline });

/** Adds or edits an expense. How it repeats can only be chosen when it is new. */
@Component({
  selector: 'app-expense-modal',
  imports: [
    DateTimePipe,
    FORM,
    IonIcon,
    ModalFrameComponent,
    RetryComponent,
    SaveFooterComponent,
    WeekDaysComponent,
  ],
  templateUrl: './expense-modal.component.html',
  styles: `
    .warning {
      margin: 12px var(--side);
    }

    /* Leave room for several lines. */
    textarea {
      min-height: 72px;
    }
  `,
})
export class ExpenseModal {
  readonly #categories = inject(ExpensesCategoryService);
  readonly #expenses = inject(ExpensesService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #trainers = inject(TrainerService);
  readonly handle = injectModal();

  /**
   * Left out to add an expense: the default has no id, and `isStored` goes by the id.
   */
  readonly expense = input(new ExpenseModel());

  protected readonly edited = new EditedForm('expense', {
    opened: () => toForm(this.expense()),
    recordId: () => this.expense().id ?? '',
    // Gives the values as they would be sent, defaults included. Leaving the trainer untouched and
    // picking the first one by hand therefore give the same result.
    comparedValues: (form) => toSave(this.#withDefaults(form)),
    // Wrapped in a function because `save` is a field set further down, which is still undefined
    // while this one is initialised.
    save: () => this.save(),
  });
  protected readonly field = fields(this.edited.form);
  protected readonly trainers = new Choices('trainers', () => this.#trainers.getAll());
  protected readonly categories = new Choices('categories', () => this.#categories.getAllWithRemoved());
  /**
   * Passes on the expense's own category as well, since the loaded list includes removed ones and
   * a stored expense may still have one of them.
   */
  protected readonly offeredCategories = computed(() =>
    choicesFor(this.categories.rows(), this.expense().category_id),
  );
  /**
   * Recomputed when the lists arrive, so the defaults appear then without overwriting anything the
   * user has entered.
   */
  protected readonly form = computed(() => this.#withDefaults(this.edited.form()));
  protected readonly mayAddCategory = inject(BusinessService).trainerAllowed(
    TrainerConstants.SETTINGS_PERMISSION,
  );
  protected readonly errors = new FieldErrors(() => formErrors(this.form()));

  protected readonly isStored = computed(() => Boolean(this.expense().id));
  /**
   * For example, "fortnight(s)" for a fortnightly expense.
   */
  protected readonly unit = computed(() => `${ExpenseModel.RepeatTypeNames[this.form().repeatype]}(s)`);
  protected readonly currencySign = inject(StateService).globalState.currencySign;
  protected readonly types = ExpenseModel.RepeatTypes;
  protected readonly monthDays = ExpenseModel.RepeatMonthDays;
  protected readonly longest = RepeatTypes.LONGEST_TERM;
  protected readonly repeatsByWeek = repeatsByWeek;

  /** A new expense defaults to the first trainer and the first category. */
  #withDefaults(form: ExpenseForm): ExpenseForm {
    // These defaults replace undefined but not null. A stored expense without a trainer has null
    // from `toForm`, so it isn't given the first trainer by accident.
    const { trainer_id = this.trainers.rows()[0]?.id, category_id = this.offeredCategories()[0]?.id } = form;
    return { ...form, trainer_id, category_id };
  }

  constructor() {
    // The field initialisers have run by now, so both lists exist. Nothing waits for the loading,
    // and until it is done the defaults may be undefined.
    void inject(LoaderService).during(() => Promise.all([this.trainers.load(), this.categories.load()]));
  }

  protected changeDate(date: Date | string | null | undefined): void {
    // In a new expense this also moves the repeat days to the new date. Clearing the date leaves
    // them as they were.
    this.edited.form.update((form) => withDate(form, date ? String(date) : null));
  }

  protected changeRecurring(isOn: boolean): void {
    // Turning this on without an end date makes the series unlimited. Turning it off again doesn't
    // reset that.
    this.edited.form.update((form) => withRecurring(form, isOn));
  }

  protected async addCategory(): Promise<void> {
    // Stays empty if the user leaves the popup without submitting, in which case there is nothing
    // to reload or select.
    let sentName = '';
    const list = {
      texts: {
        noun: 'expenses category',
        missing: 'expenses category name',
        edit: ['Cancel', 'Submit'],
        unsaved: 'Unable to save expenses category',
      },
      source: {
        save: (category: ExpenseCategoryModel) => {
          sentName = category.name ?? '';
          return this.#categories.setExpensesCategory(category);
        },
      },
      named: (name: string) => new ExpenseCategoryModel({ name }),
    } as const;
    await this.#modal.openModal(EntryNameComponent, { list }, 'modal-popup');
    if (!sentName) return;
    // Even if the user has cancelled after an error, the category may have been saved.
    await this.#categories.refreshStorage();
    // Has to follow the refresh, or the rows could still lack the new category.
    await this.categories.load();
    // The popup's result isn't used, so the category is found by the name that was sent. If
    // several share it, the last one is taken; if none has it, the selection stays.
    const added = this.offeredCategories().findLast(({ name }) => name === sentName);
    if (added) this.field.category_id.set(added.id);
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const expense = this.expense();
    // All versions go through `toSave`, so that they can be compared field by field. A new expense
    // has no stored version to read, so `read` is false for it.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: toSave(this.edited.opened()),
      typed: toSave(this.form()),
      read: this.isStored() && (async () => toSave(toForm(await this.#expenses.getLatest(expense)))),
      send: (changed) => this.#expenses.saveExpenses(changed),
      names: { supplier: 'Supplier/Vendor' },
      adds: this.isStored() ? undefined : 'expense',
      rule: 'result',
      ok: 'Expense saved',
    });
    // Otherwise the modal stays open with what was typed.
    if (saved) await this.handle.dismiss();
  };
}
