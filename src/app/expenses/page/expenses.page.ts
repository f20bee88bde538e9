/*
 * Shows expenses under two tabs, each with its own paged list and search text. Both lists load
 * through `#load`, which combines paging and search with what is special to the tab. The `tab` and
 * `filter` signals decide which list is visible and which expenses it holds. Entering the page
 * starts the visible list, and `choose` resets the searches and the filter before it switches
 * tabs.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand, filterOutline } from 'ionicons/icons';
import { type ListRequest, PagedList } from '@core/data/paged-list';
import { BasePage } from '@core/page/base-page';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { compare } from '@core/records/objects';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { ExpenseModel } from '../expense.model';
import { ExpensesService } from '../expenses.service';
import { ExpenseList } from './expense-list.component';

addIcons({ chevronExpand, filterOutline });

const TABS = [
  { key: 'Expenses', title: 'Expenses' },
  { key: 'Upcoming', title: 'Upcoming recurring expenses' },
] as const;
/**
 * Derived from the keys above, so it is 'Expenses' | 'Upcoming' and follows any change to `TABS`.
 */
type Tab = (typeof TABS)[number]['key'];

/**
 * These are also the option values of the select, so `filter` can be compared with them directly.
 */
const PAST_FILTER = 'expense_past';
const ALL_FILTER = 'expense_all';
const LIMIT = 20;
/**
 * As text, no date in the form YYYY-MM-DD sorts after this one, so using it as the limit keeps all
 * dated rows.
 */
const LAST_DAY = '9999-12-31';

@Component({
  selector: 'app-expenses',
  imports: [ExpenseList, FormsModule, IonIcon, PageHeaderComponent, SearchBarComponent, SegmentComponent],
  template: `
    <app-page-header title="Expenses">
      <app-segment slot="below" [options]="tabs" [chosen]="tab()" (chosenChange)="$event && choose($event)" />
      @if (isUpcoming()) {
        <app-search-bar slot="below" [pause]="500" [(text)]="upcoming.text" />
      } @else {
        <div slot="below" class="strip">
          <app-search-bar [pause]="500" [(text)]="expenses.text" />
          <label class="pick">
            <ion-icon name="filter-outline" aria-hidden="true" />
            <select aria-label="Filter expenses" [(ngModel)]="filter">
              <option [value]="pastFilter">past</option>
              <option [value]="allFilter">all</option>
            </select>
            <ion-icon name="chevron-expand" aria-hidden="true" />
          </label>
        </div>
      }
    </app-page-header>
    @if (isUpcoming()) {
      <app-expense-list [list]="upcoming" [upcoming]="true" [refresh]="refresh" [reload]="reload" />
    } @else {
      <app-expense-list [list]="expenses" [refresh]="refresh" [reload]="reload" />
    }
  `,
  styles: `
    .strip {
      display: flex;
      align-items: center;
    }

    app-search-bar {
      flex: 1;
      min-width: 0;
    }

    .pick {
      padding-right: var(--side);
    }

    .pick ion-icon:first-child {
      color: inherit;
      font-size: 20px;
    }
  `,
})
export default class Expenses extends BasePage {
  readonly #service = inject(ExpensesService);

  protected readonly tabs = TABS;
  protected readonly pastFilter = PAST_FILTER;
  protected readonly allFilter = ALL_FILTER;
  protected readonly tab = signal<Tab>('Expenses');
  protected readonly isUpcoming = computed(() => this.tab() === 'Upcoming');
  protected readonly filter = signal(PAST_FILTER);

  protected readonly expenses = new PagedList<ExpenseModel>({
    // The day is worked out for each request, so a page left open overnight asks for expenses up
    // to the new day.
    load: (request) =>
      this.#load(request, this.filter() === PAST_FILTER ? { filter_to: toDay(now()) } : undefined),
    // `load` and `arrange` give other rows when the filter changes, so the list is told that it
    // depends on it.
    dependsOn: () => this.filter(),
    arrange: (rows) => {
      // A service may ignore `filter_to`.
      const until = this.filter() === PAST_FILTER ? toDay(now()) : LAST_DAY;
      // Dates are compared as text, which puts YYYY-MM-DD in order of time. If today is
      // 2030-05-10, an expense of that day stays and one of 2030-05-11 is dropped. A row with an
      // undefined date counts as '' and so passes either limit.
      return rows
        .filter(({ date = '' }) => date <= until)
        .toSorted((a, b) => compare(b.date ?? '', a.date ?? ''));
    },
    pageSize: LIMIT,
  });
  /**
   * Needs no date limit, as these expenses lie ahead. `getExpenses` delivers them by descending
   * id.
   */
  protected readonly upcoming = new PagedList<ExpenseModel>({
    load: (request) => this.#load(request, { mode: 'upcoming' }),
    pageSize: LIMIT,
  });

  /** Changes to recurring expenses affect both lists. */
  readonly #shown = computed(() => (this.isUpcoming() ? [this.upcoming, this.expenses] : [this.expenses]));
  /**
   * This and `reload` look up `#shown` when they are called, so they act on the tab that is open
   * at that moment.
   */
  protected readonly refresh = () => Promise.all(this.#shown().map((list) => list.refresh()));
  protected readonly reload = () => Promise.all(this.#shown().map((list) => list.reload()));

  ngOnEnter(): Promise<void> {
    return (this.isUpcoming() ? this.upcoming : this.expenses).enter();
  }

  /** Shows the other tab without search or filter. */
  protected choose(tab: Tab): void {
    // Without this check, choosing the open tab again would wipe its search and filter.
    if (tab === this.tab()) return;
    this.expenses.text.set('');
    this.upcoming.text.set('');
    this.filter.set(PAST_FILTER);
    this.tab.set(tab);
    // Only this list has to be started here: the page opens on the other tab, whose list
    // `ngOnEnter` starts.
    if (tab === 'Upcoming') void this.upcoming.enter();
  }

  async #load({ offset, text, isRefresh }: ListRequest<ExpenseModel>, filter?: object) {
    // Awaited first, because `getExpenses` takes its categories and trainers from the lists
    // renewed here. Ordinary page loads skip this and use the lists as they are.
    if (isRefresh) await this.#service.refreshNames();
    // An empty search is left out. Searching past expenses for "rent" at offset 20 sends offset
    // 20, limit 20, search "rent" and today as `filter_to`.
    return this.#service.getExpenses({ offset, limit: LIMIT, ...(text && { search: text }), ...filter });
  }
}
