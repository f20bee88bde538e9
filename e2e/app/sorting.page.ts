/*
 * Shows sortable groups of sortable exercises with editable set tables, and below them one older
 * table twice, once to edit and once to read. Two signals hold the state. A move or an edit in the
 * groups makes new arrays and objects along the path to the change and keeps the rest. Groups and
 * exercises are found by name, so the names have to be unique.
 */
import { Component, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { type SetTable, fromPlanSets, fromQzSets } from '@app/workouts/sets/sets';
import { SetTableComponent } from '@app/workouts/sets/set-table.component';
import { moveItem } from '@core/records/move-item';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';

/**
 * The name is also the key by which the template tracks an exercise and `change` finds it.
 */
interface Entry {
  readonly name: string;
  readonly sets: SetTable;
}

/**
 * Three sets of 8 reps, at 60, 70 and 80 kg. All sixty exercises start with this same table, so an
 * edit has to replace an exercise's `sets` and not write into them.
 */
const sets = fromQzSets(
  [60, 70, 80].map((kg) => [
    { name: 'kg', value: kg },
    { name: 'Reps', value: 8 },
    { name: 'Time (min:sec)', value: 90 },
  ]),
);

/** Twenty groups of three exercises, each with its sets: as large as a plan gets. */
@Component({
  selector: 'app-sorting',
  imports: [IonContent, PageHeaderComponent, SetTableComponent, SortHandleComponent, SortableDirective],
  template: `
    <app-page-header title="Sorting" />
    <ion-content>
      <div class="groups" appSortable (sorted)="moveGroup($event)">
        @for (group of groups(); track group.name) {
          <section class="group">
            <header>
              <h2>{{ group.name }}</h2>
              <app-sort-handle [label]="'Move ' + group.name" />
            </header>
            <div class="entries" appSortable (sorted)="moveEntry(group.name, $event)">
              @for (entry of group.entries; track entry.name) {
                <article>
                  <header>
                    <h3>{{ entry.name }}</h3>
                    <app-sort-handle [label]="'Move ' + entry.name" />
                  </header>
                  <app-set-table
                    [label]="entry.name"
                    [table]="entry.sets"
                    [isEditable]="true"
                    [canRemove]="true"
                    [options]="['kg', 'Reps', 'Time (min:sec)']"
                    (tableChange)="change(group.name, entry.name, $event)"
                  />
                </article>
              }
            </div>
          </section>
        }
      </div>
      <section class="older">
        <app-set-table label="Older plan" [(table)]="older" [isEditable]="true" [hasHeadButtons]="true" />
        <app-set-table label="To read" [table]="older()" />
      </section>
    </ion-content>
  `,
  styles: `
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      height: 52px;
    }

    section,
    article {
      padding: 0 16px;
      background: var(--page);
    }

    .groups.sorting > .group > .entries,
    .entries.sorting app-set-table {
      display: none;
    }

    .held {
      position: relative;
      z-index: 1;
      box-shadow: var(--shadow-high);
    }
  `,
})
export default class SortingPage {
  /**
   * The first round, with `at` 0, gives `Group 1` with `Exercise 1a`, `Exercise 1b` and `Exercise
   * 1c`.
   */
  protected readonly groups = signal(
    Array.from({ length: 20 }, (_, at) => ({
      name: `Group ${at + 1}`,
      entries: ['a', 'b', 'c'].map((letter): Entry => ({ name: `Exercise ${at + 1}${letter}`, sets })),
    })),
  );

  /**
   * Bound both ways to the first older table and one way to the second, so an edit in the first
   * also shows in the second.
   */
  protected readonly older = signal(
    fromPlanSets({
      names: ['Weight', 'Reps', 'Rest Period'],
      values: [
        ['102.5 kg', '8-10', '1m 30s'],
        ['45 lbs', '8', '0m 0s'],
      ],
    }),
  );

  /**
   * The spread makes a new array in any case. A signal tells its readers nothing if it gets the
   * same array again.
   */
  protected moveGroup({ from, to }: Moved): void {
    this.groups.update((groups) => [...moveItem(groups, from, to)]);
  }

  /**
   * Both positions count within the group called `name`, so an exercise can't move to another
   * group.
   */
  protected moveEntry(name: string, { from, to }: Moved): void {
    this.#changeEntries(name, (entries) => [...moveItem(entries, from, to)]);
  }

  /**
   * The template binds `[table]` one way, so an edit reaches `groups` only through here.
   */
  protected change(group: string, name: string, sets: SetTable): void {
    this.#changeEntries(group, (entries) =>
      entries.map((entry) => (entry.name === name ? { ...entry, sets } : entry)),
    );
  }

  /**
   * Groups with another name stay the same objects. If no group has the name, the content stays as
   * it was.
   */
  #changeEntries(name: string, change: (entries: Entry[]) => Entry[]): void {
    this.groups.update((groups) =>
      groups.map((group) => (group.name === name ? { ...group, entries: change(group.entries) } : group)),
    );
  }
}
