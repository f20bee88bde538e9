/*
 * Describes five lists of the business through one class, so that the same screens can show, save
 * and delete different kinds of entries. For each list, a function joins its texts to a `Source`,
 * which wraps the calls of a service. `ReferenceList` adds loading, lookup, naming and the
 * question before a deletion. `entries` is what the screen shows and `source.list` is the cached
 * list behind it. The exported functions call `inject`, so they must run in an injection context.
 */
import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { Choices } from '@core/data/choices';
import type { CachedList } from '@core/data/cached-list';
import { requireFound } from '@core/data/merge.service';
import type { DoneRule } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';
import type { Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { EventCategoryModel } from '@app/events/event-category.model';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventLocationModel } from '@app/events/event-location.model';
import { EventLocationService } from '@app/events/event-location.service';
import { ExpenseCategoryModel } from '@app/expenses/expense-category.model';
import { ExpensesCategoryService } from '@app/expenses/expenses-category.service';
import { PaymentCategoryModel } from '@app/finances/payment-category.model';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { type Uses, usesText } from './uses-text';

/** The fields that all entries have. */
export interface Entry {
  readonly id?: string | null;
  readonly name?: string;
  /**
   * Needed for the question before a deletion, which tells the user where the entry is used.
   */
  readonly uses?: Uses;
}

/** The texts of a list on the screen. */
interface Texts {
  readonly title: string;
  /** E.g. "location". */
  readonly noun: string;
  readonly add: string;
  /** Completes the message about a missing name. */
  readonly missing: string;
  /** The labels of the two buttons in each dialog: no, yes. */
  readonly edit: readonly [string, string];
  readonly remove: readonly [string, string];
  readonly unsaved: string;
  readonly unremoved: string;
}

interface Source<T extends Entry> {
  /**
   * The class of the entries, which lets `named` create one of the right kind.
   */
  readonly record: new (data: object) => T;
  readonly getAll: () => Promise<readonly T[]>;
  /**
   * Can cover more than `getAll` returns: the session and class categories both use the list of
   * `EventCategoryService`, but each loads only its own kind.
   */
  readonly list: CachedList<T>;
  readonly save: (entry: T) => Observable<Reply>;
  readonly remove: (entry: T) => Observable<Reply>;
  readonly removed?: DoneRule;
  /** Additional fields of a new entry. */
  readonly defaults?: () => object;
}

/** One of the business's lists, such as its locations or payment categories. */
export class ReferenceList<T extends Entry = Entry> {
  readonly entries: Choices<T>;

  constructor(
    readonly texts: Texts,
    readonly source: Source<T>,
  ) {
    // Forms the plural: `class category` becomes `class categorie` and then `class categories`,
    // while `location` only gets the `s`.
    this.entries = new Choices(`${texts.noun.replace(/y$/, 'ie')}s`, source.getAll);
  }

  /** Reloads from the service, as another user may have changed the list. */
  async reload(): Promise<void> {
    // Must finish before the entries are loaded, or they could still come from the old cache.
    await this.source.list.refreshStorage();
    await this.entries.load();
  }

  /**
   * The question before an entry is deleted, which says where it is used. Null if that couldn't be loaded.
   */
  async removalQuestion({ id, name }: Entry): Promise<Question | null> {
    // Reloaded first, so that the question names the current uses and not those from when the list
    // was opened.
    await this.reload();
    // Without fresh data, the question could leave out a use, so there is no question at all.
    if (this.entries.hasFailed()) return null;
    // Undefined if the entry has since been deleted elsewhere. The question is then still built,
    // but without uses from an entry.
    const entry = this.entries.rows().find((other) => other.id === id);
    const [no, yes] = this.texts.remove;
    const question = markup`Are you sure you want to delete the ${this.texts.noun} ${name}?`;
    return { message: question + usesText(entry?.uses), no, yes };
  }

  /** Returns the latest version of an entry. */
  readonly find = async ({ id }: Entry): Promise<T> => {
    // Searches the latest list of the service and not `entries`, which may be older. The noun
    // tells `requireFound` what is missing if there is no match.
    const entries = await this.source.list.getLatest();
    return requireFound(
      entries.find((other) => other.id === id),
      this.texts.noun,
    );
  };

  /** Returns the entry with a new name, or a new entry. */
  named(name: string, entry?: T): T {
    // `name` comes last, so it replaces the old one. An existing entry keeps its other fields,
    // such as its ID and colours. The defaults are used only for a new entry, so renaming doesn't
    // pick new colours.
    return new this.source.record({ ...(entry ?? this.source.defaults?.()), name });
  }
}

/** New categories get one of these pairs at random. */
const COLORS = [
  { color: '#36A000', color_text: '#EAF5E5' },
  { color: '#EAC94C', color_text: '#FCF8E5' },
  { color: '#FF8E64', color_text: '#FCF9ED' },
  { color: '#7956EC', color_text: '#F1EEFD' },
  { color: '#2FB9F8', color_text: '#EAF8FE' },
];

/**
 * The order is no, then yes, as in `Texts`. `as const` keeps this a pair, which the type there
 * requires.
 */
const NO_YES = ['No', 'Yes'] as const;
const CANCEL_SUBMIT = ['Cancel', 'Submit'] as const;

/**
 * The flag selects the texts, limits what is loaded and is stored in new entries, so a category
 * added to the class list is also a class category.
 */
function eventCategories(is_class: boolean): ReferenceList<EventCategoryModel> {
  const service = inject(EventCategoryService);
  const noun = is_class ? 'class category' : 'session category';
  const texts = {
    title: is_class ? 'Manage Class Categories' : 'Manage Session Categories',
    noun,
    add: 'Add category',
    missing: `${noun} name`,
    edit: CANCEL_SUBMIT,
    remove: ['Back', 'Remove'],
    unsaved: 'Unable to save event category',
    unremoved: 'Unable to delete event category',
  } as const;
  return new ReferenceList(texts, {
    record: EventCategoryModel,
    getAll: () => service.getAll(is_class),
    list: service,
    save: (category) => service.setCategory(category),
    remove: (category) => service.deleteCategory(category),
    // A function, so that each new category draws its own pair. `Math.random()` stays below 1,
    // which with five pairs gives an index from 0 to 4: 0.5 becomes 2.5 and then 2.
    defaults: () => ({ is_class, ...COLORS[Math.floor(Math.random() * COLORS.length)] }),
  });
}

/**
 * There are no defaults here, so a new location starts with just its name.
 */
function locations(): ReferenceList<EventLocationModel> {
  const service = inject(EventLocationService);
  const texts = {
    title: 'Manage locations',
    noun: 'location',
    add: 'Add location',
    missing: 'location name',
    edit: NO_YES,
    remove: ['Cancel', 'OK'],
    unsaved: 'Unable to save event location',
    unremoved: 'Unable to delete event location',
  } as const;
  return new ReferenceList(texts, {
    record: EventLocationModel,
    getAll: () => service.getAll(),
    list: service,
    save: (location) => service.setLocation(location),
    remove: (location) => service.deleteLocation(location),
  });
}

/**
 * The noun appears in the middle of sentences, so it is in lower case: `payment category` gives
 * `Unable to save payment category`.
 */
const moneyTexts = (noun: string, title: string): Texts => ({
  title,
  noun,
  add: 'Add category',
  missing: noun,
  edit: CANCEL_SUBMIT,
  remove: NO_YES,
  unsaved: `Unable to save ${noun}`,
  unremoved: `Unable to remove ${noun}`,
});

function paymentCategories(): ReferenceList<PaymentCategoryModel> {
  const service = inject(PaymentCategoryService);
  return new ReferenceList(moneyTexts('payment category', 'Manage Payment Categories'), {
    record: PaymentCategoryModel,
    getAll: () => service.getAll(),
    list: service,
    save: (category) => service.setPaymentCategory(category),
    remove: (category) => service.deletePaymentCategory(category),
  });
}

function expenseCategories(): ReferenceList<ExpenseCategoryModel> {
  const service = inject(ExpensesCategoryService);
  return new ReferenceList(moneyTexts('expenses category', 'Manage Expenses Categories'), {
    record: ExpenseCategoryModel,
    getAll: () => service.getAll(),
    list: service,
    save: (category) => service.setExpensesCategory(category),
    remove: (category) => service.deleteExpensesCategory(category),
    // One of the two fields is enough, but it must be exactly `true`; a value such as 1 doesn't
    // count as removed.
    removed: ({ result, success }) => result === true || success === true,
  });
}

/** Categories of sessions and classes, which also have colours. */
export const categoryLists = () => [eventCategories(false), eventCategories(true)] as const;
/** Lists whose entries only have a name. */
export const nameLists = () => [locations(), paymentCategories(), expenseCategories()] as const;
