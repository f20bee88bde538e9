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

/** A note that anybody may have typed, with its lines and its web addresses. */
export const typedNote = (text: string | null | undefined): string => toNoteMarkup(escapeText(text));

/**
 * A group of exercises in a newer plan, by its number and colour, with the sets of each: to be read, or filled in. Where they
 * are folded, a tap on their count opens them.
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

  /** Its place in the plan, from 0. */
  readonly at = input(0);
  readonly items = input.required<readonly RecordedItem[]>();
  readonly tables = input.required<RecordTables>();
  readonly isFolded = input(false);
  readonly isEditable = input(false);
  /** Only the first exercise has its video. */
  readonly hasOneVideo = input(false);
  readonly hidesVideos = input(false);
  /** It was recorded: each exercise says whether it was done. */
  readonly isRecorded = input(false);
  readonly note = input('');
  readonly tableChange = output<{ readonly place: number; readonly table: SetTable }>();

  readonly #open = signal<ReadonlySet<number>>(new Set());
  protected readonly color = computed(() => groupColor(this.at()));
  protected readonly noteMarkup = computed(() => typedNote(this.note()));
  protected readonly rows = computed(() => {
    const items = this.items();
    return items.map((item, place) => ({
      item,
      label: `${item.batch_id}${items.length > 1 ? letterOf(place) : ''}`,
      notes: typedNote(item.notes),
      table: this.tables().at(place),
      isOpen: !this.isFolded() || this.#open().has(place),
      hasVideo: Boolean(item.exercise_id) && !this.hidesVideos() && !(this.hasOneVideo() && place),
    }));
  });

  protected fold(place: number): void {
    this.#open.update(
      (open) => new Set(open.has(place) ? [...open].filter((one) => one !== place) : [...open, place]),
    );
  }
}
