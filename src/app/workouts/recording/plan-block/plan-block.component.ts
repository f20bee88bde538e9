/*
 * Shows one group of a newer plan, either a single exercise or a superset, with notes, sets and
 * video buttons. The parent passes the exercises and their tables as two parallel lists, and the
 * block merges them into one row per exercise. It keeps only the unfolded state itself; changes to
 * a table are announced through an output, so the parent stays the owner of the data.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  checkmarkCircle,
  chevronDown,
  chevronUp,
  closeCircleOutline,
  playCircleOutline,
} from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { escapeText } from '@core/records/markup';
import { counted, toNoteMarkup } from '@core/records/texts';
import { groupColor, letterOf } from '../../qz-plan';
import { SetTableComponent } from '../../sets/set-table.component';
import type { SetTable } from '../../sets/sets';
import { ExercisePreview } from '../exercise-preview';
import type { RecordTables, RecordedItem } from '../record-format';

addIcons({ checkmarkCircle, chevronDown, chevronUp, closeCircleOutline, playCircleOutline });

/** Converts a typed note to safe markup, with line breaks and links. */
export const typedNote = (text: string | null | undefined): string => toNoteMarkup(escapeText(text));

/**
 * A group of exercises in a newer plan, with their sets. With `isFolded`, tapping the number of sets shows
 * them.
 */
@Component({
  selector: 'app-plan-block',
  imports: [IonIcon, PlainDirective, SafePipe, SetTableComponent],
  templateUrl: './plan-block.component.html',
  styleUrls: ['../../group-bar.css', '../../../core/ui/line-below.css', './plan-block.component.css'],
  host: { '[style.--group]': 'color()' },
})
export class PlanBlockComponent {
  protected readonly preview = inject(ExercisePreview);
  protected readonly counted = counted;

  /** Its position in the plan, from 0. */
  readonly index = input(0);
  readonly items = input.required<readonly RecordedItem[]>();
  /**
   * Must be in the same order as `items`, since the two are matched by position.
   */
  readonly tables = input.required<RecordTables>();
  readonly isFolded = input(false);
  readonly isEditable = input(false);
  /** Shows the video button only for the first exercise. */
  readonly hasOneVideo = input(false);
  readonly hidesVideos = input(false);
  /** Shows for each exercise whether it was completed. */
  readonly isRecorded = input(false);
  readonly note = input('');
  readonly tableChange = output<{ readonly position: number; readonly table: SetTable }>();

  /**
   * Positions of the exercises whose sets the user has unfolded. It has no effect unless
   * `isFolded` is set.
   */
  readonly #open = signal<ReadonlySet<number>>(new Set());
  /**
   * The colours start again from the first when the plan has more groups than there are colours.
   */
  protected readonly color = computed(() => groupColor(this.index()));
  protected readonly noteMarkup = computed(() => typedNote(this.note()));
  /**
   * Two exercises of group 2 are labelled "2a" and "2b", while a single one is just "2". With
   * `hasOneVideo`, position 0 keeps its button and later positions lose it. An exercise whose name
   * was typed has no library id and so no video.
   */
  protected readonly rows = computed(() => {
    const items = this.items();
    return items.map((item, position) => ({
      item,
      label: `${item.batch_id}${items.length > 1 ? letterOf(position) : ''}`,
      notes: typedNote(item.notes),
      table: this.tables().at(position),
      isOpen: !this.isFolded() || this.#open().has(position),
      hasVideo: Boolean(item.exercise_id) && !this.hidesVideos() && !(this.hasOneVideo() && position),
    }));
  });

  protected toggle(position: number): void {
    // Builds a new set each time, because a signal compares by identity and wouldn't notice a
    // change made inside the old one.
    this.#open.update(
      (open) =>
        new Set(open.has(position) ? [...open].filter((other) => other !== position) : [...open, position]),
    );
  }
}
