import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  model,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  arrowDownOutline,
  arrowUpOutline,
  reorderTwoOutline,
  searchOutline,
  trashOutline,
} from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { counted } from '@core/records/texts';
import { scrollerOf } from '@core/ui/sortable/sort-drag';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { groupColor, letterOf } from '../../qz-plan';
import { SetTableComponent } from '../../sets/set-table.component';
import { withSet } from '../../sets/sets';
import {
  type PlanEntry,
  type PlanGroup,
  isNamed,
  withEntry,
  withMember,
  swapWithNext,
  withoutMember,
} from '../plan-form';
import { SelectionExerciseByCategory } from '../selection-exercise-by-category/selection-exercise-by-category.component';

addIcons({ arrowDownOutline, arrowUpOutline, reorderTwoOutline, searchOutline, trashOutline });

/** One group in the plan builder: an exercise, a superset or a circuit. */
@Component({
  selector: 'app-plan-group',
  imports: [IonIcon, SetTableComponent, SortHandleComponent],
  templateUrl: './plan-group.component.html',
  styleUrls: [
    '../../group-bar.css',
    '../../../core/ui/line-below.css',
    '../../../core/ui/sortable/held-block.css',
    './plan-group.component.css',
  ],
  host: { '[style.--group]': 'color()', '[style.contain-intrinsic-height]': 'height()' },
})
export class PlanGroupComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #modal = inject(ModalService);

  readonly group = model.required<PlanGroup>();
  /** Its position in the plan, from 1. */
  readonly number = input.required<number>();
  readonly isOnly = input(false);
  /** Marks missing names after the user has tried to save. */
  readonly wasSubmitted = input(false);
  /** The measurements available for a column of sets. */
  readonly options = input<readonly string[]>([]);
  readonly removed = output<void>();

  protected readonly circuitHint = [
    'Instructions',
    'Exercise 1 - 10x Push Up',
    'Exercise 2 - 10x Squats',
    'Exercise 3 - 500m Run',
  ].join('\n');
  protected readonly isNamed = isNamed;
  protected readonly color = computed(() => groupColor(this.number() - 1));
  protected readonly labels = computed(() => {
    const { entries } = this.group();
    return entries.map((_, index) => `${this.number()}${entries.length > 1 ? letterOf(index) : ''}`);
  });
  /** The space to reserve while the browser skips drawing this group. */
  protected readonly height = computed(() => {
    const { entries } = this.group();
    const heights = entries.map(({ sets: { rows } }) => 110 + (rows.length && 43 + 42.6 * rows.length));
    return `auto ${heights.reduce((sum, height) => sum + height, entries.length > 1 ? 64 : 20)}px`;
  });
  protected readonly names = computed(() =>
    this.group()
      .entries.map(({ name }) => name)
      .filter(Boolean)
      .join(', '),
  );

  protected change({ key }: PlanEntry, change: Partial<PlanEntry>): void {
    this.group.update((group) => withEntry(group, key, change));
  }

  /** Renaming unlinks it from the library, as the library's video and instructions may no longer match. */
  protected rename(entry: PlanEntry, name: string): void {
    this.change(entry, { name, exercise_id: null });
  }

  /** Removes line breaks. Long names wrap by themselves. */
  protected oneLine(field: HTMLTextAreaElement): string {
    if (field.value.includes('\n')) field.value = field.value.replace(/\s*\n\s*/g, ' ');
    return field.value;
  }

  protected async find(entry: PlanEntry): Promise<void> {
    const chosen = (await this.#modal.openModal(SelectionExerciseByCategory))?.exercise;
    if (chosen) this.change(entry, { name: chosen.name, exercise_id: chosen.id });
  }

  /** Keeps the button in place on the screen, so that another set can be added right away. */
  protected addSet(entry: PlanEntry, button: HTMLElement): void {
    const { top } = button.getBoundingClientRect();
    const latest = this.group().entries.find(({ key }) => key === entry.key) ?? entry;
    this.change(entry, { sets: withSet(latest.sets) });
    this.#afterRender(() => {
      scrollerOf(button).scrollTop += button.getBoundingClientRect().top - top;
    });
  }

  /** Announces the number of sets to screen readers, as the new set appears before the focused button. */
  protected readonly setsText = ({ sets }: PlanEntry): string =>
    sets.rows.length ? counted(sets.rows.length, 'set') : '';

  protected addMember(): void {
    const { length } = this.group().entries;
    this.group.update(withMember);
    if (this.group().entries.length > length) this.#afterRender(() => this.focusName());
  }

  /** Focuses the name of the last entry. */
  focusName(): void {
    [...this.#element.querySelectorAll<HTMLElement>('.name')].at(-1)?.focus();
  }

  /** Swaps an exercise with the next one, and focuses the one that the user moved, now at position `to`. */
  protected swap(position: number, to: number, direction: 'up' | 'down'): void {
    this.group.update((group) => swapWithNext(group, position));
    const article = this.#element.querySelectorAll('article')[to];
    const button =
      article.querySelector<HTMLElement>(`.${direction}`) ?? article.querySelector<HTMLElement>('.up, .down');
    button?.focus();
  }

  /**
   * Ignores the second tap of a double tap: there is no confirmation, and it would remove the next exercise.
   */
  protected remove({ key }: PlanEntry, position: number, { detail: taps }: MouseEvent): void {
    if (taps > 1) return;
    if (position === 0) this.removed.emit();
    else this.group.update((group) => withoutMember(group, key));
  }

  #afterRender(act: () => void): void {
    afterNextRender(act, { injector: this.#injector });
  }
}
