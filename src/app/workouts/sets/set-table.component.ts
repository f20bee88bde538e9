import { Component, computed, inject, input, model, output } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { selectFieldValue } from '@core/ui/controls/mark-value';
import { RpeInput } from './rpe-input.component';
import {
  NO_SETS,
  type SetTable,
  cellText,
  digitsOf,
  earlierCell,
  kindOf,
  toMinutesAndSeconds,
  shortLabel,
  unitsOf,
  withCell,
  withColumn,
  withoutSet,
} from './sets';
import { TimeInput } from './time-input.component';

/** Relative column widths while recording a workout. */
const SHARES = { number: 1, rpe: 1, time: 1.7, none: 0.2 } as const;

/**
 * The sets of an exercise, read-only unless `isEditable`. Focusing a value selects it, and the keyboard's
 * Next key moves to the next one. With `options`, the column headings let the user choose the measurement;
 * with `hasHeadButtons`, tapping one emits `headTapped`. While recording (`isRecord`), the values are large,
 * with those of `earlier` below them.
 */
@Component({
  selector: 'app-set-table',
  imports: [RpeInput, TimeInput],
  templateUrl: './set-table.component.html',
  styleUrls: ['./set-table.component.css', './record-look.css', './set-ticks.css'],
  host: {
    '(keydown.enter)': 'focusNext($event)',
    '(focusin)': 'selectValue($event)',
    '(click)': 'focusNearest($event)',
    '[class.record]': 'isRecord()',
    '[class.narrow]': 'table().names.length > 3',
    '[class.rounds]': 'rounds()',
    '[style.contain-intrinsic-height]': 'height()',
  },
})
export class SetTableComponent {
  readonly #toast = inject(ToastService);
  readonly table = model(NO_SETS);
  /** The exercise's name, for screen readers. */
  readonly label = input('');
  readonly isEditable = input(false);
  readonly canRemove = input(false);
  readonly options = input<readonly string[]>([]);
  readonly hasHeadButtons = input(false);
  readonly headTapped = output<number>();
  /** The number of times that the single set is repeated. */
  readonly rounds = input('');
  readonly isRecord = input(false);
  /** The completed sets, if each can be ticked off. */
  readonly done = model<readonly boolean[] | null>(null);
  /** The same sets from the last workout. */
  readonly earlier = input<SetTable | null>(null);

  /** The space to reserve while the browser skips drawing this table. */
  protected readonly height = computed(() => {
    const head = this.options().length ? 43 : 34;
    return `auto ${head + (this.isRecord() ? 60 : 42.5) * this.table().rows.length}px`;
  });
  protected readonly kindOf = kindOf;
  protected readonly toMinutesAndSeconds = toMinutesAndSeconds;
  protected readonly shortLabel = shortLabel;
  protected readonly unitsOf = unitsOf;

  /** In percent. A duration has two fields; a skipped column leaves its space to the others. */
  protected readonly widths = computed(() => {
    if (!this.isRecord()) return [];
    const shares = this.table().names.map((name) => SHARES[kindOf(name)]);
    const all = shares.reduce((sum, share) => sum + share, 0);
    const room = this.done() ? 76 : 90;
    return shares.map((share) => (room * share) / all);
  });

  protected earlierOf(row: number, column: number): string {
    const name = this.table().names[column];
    // The rest times of the last workout don't matter.
    if (/^rest/i.test(name)) return '';
    const cell = earlierCell(this.earlier() ?? NO_SETS, row, column, name);
    return cell?.value ? cellText(name, cell) : '';
  }

  protected selectValue({ target }: Event): void {
    if (target instanceof HTMLInputElement) selectFieldValue(target);
  }

  /** Makes the whole cell tappable while recording, not only its figures. */
  protected focusNearest({ target, clientX }: MouseEvent): void {
    if (!this.isRecord() || !(target instanceof Element) || target.closest('input')) return;
    const fields = [...(target.closest('td')?.querySelectorAll<HTMLInputElement>('input[type=text]') ?? [])];
    (fields.findLast((field) => field.getBoundingClientRect().left < clientX) ?? fields.at(0))?.focus();
  }

  protected nameOf(row: number, column: number): string {
    return `${this.label()} set ${row + 1}, ${this.table().names[column]}`.trim();
  }

  protected type(row: number, column: number, field: HTMLInputElement): void {
    // A text such as "8-10" in an older plan stays until it is replaced.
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
    this.done.update((done) =>
      this.table().rows.map((_, index) => Boolean(done?.[index]) !== (index === row)),
    );
  }

  protected focusNext(event: Event): void {
    const table = event.currentTarget as HTMLElement;
    const fields = [...table.querySelectorAll<HTMLInputElement>('input:not([type=checkbox])')];
    const index = fields.indexOf(event.target as HTMLInputElement);
    if (index < 0) return;
    event.preventDefault();
    const next = fields.at(index + 1);
    if (index + 1 < fields.length && next) next.focus();
    else fields[index].blur();
  }
}
