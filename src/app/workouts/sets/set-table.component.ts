import { Component, computed, inject, input, model, output } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { markValue } from '@core/ui/controls/mark-value';
import { RpeInput } from './rpe-input.component';
import {
  NO_SETS,
  type SetTable,
  cellText,
  digitsOf,
  kindOf,
  minutesOf,
  shortLabel,
  unitsOf,
  withCell,
  withColumn,
  withoutSet,
} from './sets';
import { TimeInput } from './time-input.component';

/** How wide the columns are, while somebody trains. */
const SHARES = { number: 1, rpe: 1, time: 1.7, none: 0.2 } as const;

/**
 * The sets of an exercise: to be read, or with `isEditable` to be filled in, where the keyboard's next key leads from value
 * to value, and a tap marks the whole one. With `options` the heads of the columns choose what they take; else a tap on one is
 * told by `headTapped`. While somebody trains they are large (`isRecord`), and beneath each value stands the one of `earlier`.
 */
@Component({
  selector: 'app-set-table',
  imports: [RpeInput, TimeInput],
  templateUrl: './set-table.component.html',
  styleUrls: ['./set-table.component.css', './record-look.css', './set-ticks.css'],
  host: {
    '(keydown.enter)': 'goOn($event)',
    '(focusin)': 'enter($event)',
    '(click)': 'enterNearest($event)',
    '[class.record]': 'isRecord()',
    '[class.narrow]': 'table().names.length > 3',
    '[class.rounds]': 'rounds()',
    '[style.contain-intrinsic-height]': 'height()',
  },
})
export class SetTableComponent {
  readonly #toast = inject(ToastService);
  readonly table = model(NO_SETS);
  /** Whose sets they are, for those who can't see it. */
  readonly label = input('');
  readonly isEditable = input(false);
  /** Sets can be taken out. */
  readonly canRemove = input(false);
  readonly options = input<readonly string[]>([]);
  readonly hasHeadButtons = input(false);
  readonly headTapped = output<number>();
  /** There is one set, which is done so many times. */
  readonly rounds = input('');
  readonly isRecord = input(false);
  /** Which sets are done, where each is ticked off. */
  readonly done = model<readonly boolean[] | null>(null);
  /** The same sets as they were done the last time. */
  readonly earlier = input<SetTable | null>(null);

  /** Tells the browser how much room to keep for a table that it doesn't draw. */
  protected readonly height = computed(() => {
    const head = this.options().length ? 43 : 34;
    return `auto ${head + (this.isRecord() ? 60 : 42.5) * this.table().rows.length}px`;
  });
  protected readonly kindOf = kindOf;
  protected readonly minutesOf = minutesOf;
  protected readonly shortLabel = shortLabel;
  protected readonly unitsOf = unitsOf;

  /** In percent. A duration takes two fields, and what a set leaves out has no room to take from the others. */
  protected readonly widths = computed(() => {
    if (!this.isRecord()) return [];
    const shares = this.table().names.map((name) => SHARES[kindOf(name)]);
    const all = shares.reduce((sum, share) => sum + share, 0);
    const room = this.done() ? 76 : 90;
    return shares.map((share) => (room * share) / all);
  });

  protected earlierOf(row: number, column: number): string {
    const { names, rows } = this.earlier() ?? NO_SETS;
    const name = this.table().names[column];
    // How long somebody has rested is no news.
    if (/^rest/i.test(name)) return '';
    const cell = rows.at(row)?.at(names.at(column) === name ? column : names.indexOf(name));
    return cell?.value && names.includes(name) ? cellText(name, cell) : '';
  }

  protected enter({ target }: Event): void {
    if (target instanceof HTMLInputElement) markValue(target);
  }

  /** Between two sets a thumb is quick: the whole box is the field, not only its figures. */
  protected enterNearest({ target, clientX }: MouseEvent): void {
    if (!this.isRecord() || !(target instanceof Element) || target.closest('input')) return;
    const fields = [...(target.closest('td')?.querySelectorAll<HTMLInputElement>('input[type=text]') ?? [])];
    (fields.findLast((field) => field.getBoundingClientRect().left < clientX) ?? fields.at(0))?.focus();
  }

  protected nameOf(row: number, column: number): string {
    return `${this.label()} set ${row + 1}, ${this.table().names[column]}`.trim();
  }

  protected type(row: number, column: number, field: HTMLInputElement): void {
    // An older plan may say "8-10": that stays until it is typed over.
    const typed = digitsOf(field.value);
    if (field.value.trim() && !typed) {
      this.#toast.danger('Please enter a number');
      field.value = this.table().rows[row][column].value;
      field.select();
      return;
    }
    const cursor = digitsOf(field.value.slice(0, field.selectionStart ?? undefined)).length;
    field.value = typed;
    field.setSelectionRange(cursor, cursor);
    this.write(row, column, typed);
  }

  protected write(row: number, column: number, value: string): void {
    this.table.update((table) => withCell(table, row, column, { value }));
  }

  protected chooseUnit(row: number, column: number, unit: string): void {
    this.table.update((table) => withCell(table, row, column, { unit }));
  }

  protected chooseColumn(column: number, name: string): void {
    this.table.update((table) => withColumn(table, column, name));
  }

  protected remove(row: number): void {
    this.table.update((table) => withoutSet(table, row));
  }

  protected toggleDone(row: number): void {
    this.done.update((done) => this.table().rows.map((_, at) => Boolean(done?.[at]) !== (at === row)));
  }

  protected goOn(event: Event): void {
    const table = event.currentTarget as HTMLElement;
    const fields = [...table.querySelectorAll<HTMLInputElement>('input:not([type=checkbox])')];
    const at = fields.indexOf(event.target as HTMLInputElement);
    if (at < 0) return;
    event.preventDefault();
    const next = fields.at(at + 1);
    if (at + 1 < fields.length && next) next.focus();
    else fields[at].blur();
  }
}
