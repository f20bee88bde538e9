/*
 * Shows one exercise and leads to the editor for a custom one. On creation it starts loading the
 * option lists and the video setting, while the exercise itself comes in as an input, so its name
 * and instructions wait for neither. Once the lists arrive, `facts` joins them with the exercise's
 * own choices.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { Choices } from '@core/data/choices';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { ExerciseMediaComponent } from '../exercise-media.component';
import { chosenOptions } from '../exercise-options.model';
import { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { VideoSetting } from '../video-setting';
import { ExerciseEditorComponent } from './exercise-editor.component';

addIcons({ createOutline });

/** Shows an exercise of the newer library, with its video, instructions and options. */
@Component({
  selector: 'app-workout-exercise-details-modal',
  imports: [ExerciseMediaComponent, IonIcon, ModalFrameComponent, RetryComponent],
  template: `
    <app-modal-frame [title]="exercise().name">
      @if (exercise().is_custom_exercise && !hideAllActions()) {
        <button slot="end" type="button" class="bar-button" aria-label="Edit exercise" (click)="edit()">
          <ion-icon name="create-outline" />
        </button>
      }
      <app-exercise-media [exercise]="exercise()" [hidesButton]="video.isHidden()" />
      @if (exercise().description) {
        <h2 class="heading">Instructions</h2>
        <p class="told">{{ exercise().description }}</p>
      }
      <app-retry [lists]="[options]" />
      <dl class="exercise-facts">
        @for (fact of facts(); track fact.name) {
          <dt>{{ fact.name }}</dt>
          <dd>{{ fact.text }}</dd>
        }
      </dl>
    </app-modal-frame>
  `,
  styleUrl: '../exercise-facts.css',
})
export class WorkoutExerciseDetailsModal {
  readonly #exercises = inject(ExerciseService);
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly exercise = input(new ExerciseModel());
  readonly hideAllActions = input(false);

  protected readonly video = new VideoSetting();
  /**
   * `getStaticData` rejects when it gets no data, so a missing reply isn't taken for a library
   * without options.
   */
  protected readonly options = new Choices(
    'details',
    async () => (await this.#exercises.getStaticData()).exerciseFields,
  );
  /**
   * A list's `value` is the key to look up in the exercise, its `name` the label. For the list {
   * name: 'Muscles', value: 'muscles' } and an exercise whose `muscles` is '["Back","Legs"]', the
   * text is 'Back, Legs'. A list without a choice still gives a row, with empty text.
   */
  protected readonly facts = computed(() =>
    this.options
      .rows()
      .map(({ name, value }) => ({ name, text: chosenOptions(this.exercise(), value).join(', ') })),
  );

  constructor() {
    void this.options.load();
    void this.video.load();
  }

  /**
   * Closing the editor without a result leaves this modal open. Otherwise the result is passed on,
   * so that the opener learns of the change and can reload; the `exercise` input isn't updated
   * here.
   */
  protected async edit(): Promise<void> {
    const changed = await this.#modal.openModal(ExerciseEditorComponent, { exercise: this.exercise() });
    if (changed) await this.handle.dismiss(changed);
  }
}
