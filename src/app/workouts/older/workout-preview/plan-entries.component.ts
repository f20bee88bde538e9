/*
 * Renders one article per entry and, within it, one section per exercise, so a superset stays
 * together. The superset or circuit label appears only with the first exercise, and the note
 * follows the last. The data arrives ready to show, and nothing here changes it; the button of
 * each exercise opens it through `ExerciseView`.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { playCircleOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ExerciseConstants } from '../../exercise.constants';
import { ExerciseMediaComponent } from '../../library/exercise-media.component';
import { SetTableComponent } from '../../sets/set-table.component';
import { ExerciseView } from '../exercise-view';
import type { ShownEntry } from './plan-view';

// Registers the icon under the name used by the button in the template.
addIcons({ playCircleOutline });

/** The exercises of an older plan with their sets, read-only. */
@Component({
  selector: 'app-plan-entries',
  imports: [ExerciseMediaComponent, IonIcon, PlainDirective, SetTableComponent],
  template: `
    @for (entry of entries(); track $index) {
      <article>
        @for (part of entry.parts; track $index) {
          <section>
            <div class="head">
              <app-exercise-media [exercise]="part.exercise" [isSmall]="true" />
              <div class="name">
                <h2>
                  @if ($first && entry.type === 'Supersets') {
                    Supersets:
                  }
                  <span [plain]="part.exercise.name"></span>
                </h2>
                @if ($first && entry.type === circuit) {
                  <p>{{ entry.type }}</p>
                }
              </div>
              <button
                type="button"
                class="icon-button"
                [attr.aria-label]="'View ' + part.exercise.name"
                (click)="view.open(part.exercise)"
              >
                <ion-icon name="play-circle-outline" />
              </button>
            </div>
            @if (part.sets.names.length) {
              <app-set-table [label]="part.exercise.name" [table]="part.sets" [rounds]="entry.rounds" />
            }
          </section>
        }
        @if (entry.note) {
          <p class="told">Note: {{ entry.note }}</p>
        }
      </article>
    }
  `,
  styleUrls: ['../entry.css', './plan-entries.component.css'],
})
export class PlanEntriesComponent {
  /**
   * Not private, because the template calls `open` on it.
   */
  protected readonly view = inject(ExerciseView);
  /**
   * Templates can only reach members of the class, so the constant is repeated here.
   */
  protected readonly circuit = ExerciseConstants.EXERCISE_TYPE.CircuitsRounds;
  /**
   * Entries and parts are tracked by index, since the same exercise can occur more than once in a
   * plan.
   */
  readonly entries = input.required<readonly ShownEntry[]>();
}
