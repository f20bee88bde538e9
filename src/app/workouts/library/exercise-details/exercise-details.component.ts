/*
 * Builds the displayed exercise from the `exercise` input and the details loaded from the server,
 * and offers actions on it. `shown` merges the two, and the template, the facts and the exercise
 * handed to the opener all come from that merge. A new video link is written into the loaded
 * details, so it reaches the screen and the opener the same way. Editing and deleting are
 * functions supplied by the opener, and they run after this modal has closed.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { OneRecord } from '@core/data/one-record';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, trashOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { injectModal } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { OwnVideoComponent } from '../custom-exercise/own-video.component';
import { ExerciseMediaComponent } from '../exercise-media.component';
import { type ExerciseDetails, ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { VideoSetting } from '../video-setting';

addIcons({ createOutline, trashOutline });

/**
 * Shows an exercise of the older library. The business's own exercises have buttons to edit and delete them, and the
 * others can be given a video.
 */
@Component({
  selector: 'app-exercise-details-modal',
  imports: [
    ExerciseMediaComponent,
    IonIcon,
    ModalFrameComponent,
    OwnVideoComponent,
    RetryComponent,
    SafePipe,
  ],
  template: `
    <app-modal-frame [title]="shown().name" [back]="leave">
      @if (canChange()) {
        <ng-container ngProjectAs="[slot=end]">
          <button
            type="button"
            class="bar-button"
            aria-label="Edit exercise"
            (click)="closeThen(openEditLegacy())"
          >
            <ion-icon name="create-outline" />
          </button>
          <button
            type="button"
            class="bar-button"
            aria-label="Delete exercise"
            (click)="closeThen(openDeleteLegacy())"
          >
            <ion-icon name="trash-outline" />
          </button>
        </ng-container>
      }
      <app-exercise-media [exercise]="shown()" [hidesButton]="video.isHidden()" />
      @if (canSetVideo()) {
        <app-own-video [exercise]="shown()" (changed)="showVideo($event)" />
      }
      <app-retry [lists]="[details]" />
      <dl class="exercise-facts">
        @for (fact of facts(); track fact[0]) {
          <dt>{{ fact[0] }}</dt>
          <dd>{{ fact[1] }}</dd>
        }
      </dl>
      <div class="told" [innerHTML]="shown().details?.description | safe"></div>
    </app-modal-frame>
  `,
  styleUrl: '../exercise-facts.css',
})
export class ExerciseDetailsModal implements OnInit {
  readonly #exercises = inject(ExerciseService);

  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isChanged?: true;
    readonly exerciseChanged?: ExerciseModel;
  }>();
  readonly exercise = input(new ExerciseModel());
  /** Shown to a client. `exercise` already includes the details. */
  readonly isClientView = input(false);
  readonly isPreview = input(false);
  readonly hideAllActions = input(false);
  /**
   * If the opener leaves this or `openDeleteLegacy` null, the matching button only closes the
   * modal.
   */
  readonly openEditLegacy = input<((exercise: ExerciseModel) => unknown) | null>(null);
  readonly openDeleteLegacy = input<((exercise: ExerciseModel) => unknown) | null>(null);

  protected readonly video = new VideoSetting();
  /**
   * The id is read when loading starts, because the input isn't set yet while the fields are being
   * created.
   */
  protected readonly details = new OneRecord('details', async () => {
    const { id } = this.exercise();
    return payloadOf<ExerciseDetails>(await lastValueFrom(this.#exercises.getExerciseDetails(id ?? '')));
  });
  protected readonly shown = computed(() => {
    const exercise = this.exercise();
    // Loaded details win over those already on the exercise. Until a record exists, spreading it
    // adds nothing and the exercise's own details remain.
    const details = { ...exercise.details, ...this.details.record() };
    // The default applies only if the field is undefined. With a link 'a' on the exercise and no
    // such field, the result is 'a'. After a deletion the field is '', which counts as a value and
    // keeps the old link from coming back.
    const { custom_exercise_video_url: video_link = exercise.video_link } = details;
    return new ExerciseModel({ ...exercise, details, video_link });
  });
  /**
   * Without details the four rows remain, with empty values; the template tracks them by their
   * labels.
   */
  protected readonly facts = computed(() => {
    const { cat_name, type, equipment, level } = this.shown().details ?? {};
    return [
      ['Main Muscle Worked', cat_name],
      ['Type', type],
      ['Equipment', equipment],
      ['Level', level],
    ] as const;
  });
  /**
   * `isPreview` is false by default, so the opener has to ask for these buttons, and they appear
   * only for the business's own exercises.
   */
  protected readonly canChange = computed(
    () => this.isPreview() && !this.hideAllActions() && this.exercise().is_custom_exercise,
  );
  /**
   * Waits for the details, because the current link may come from them and `showVideo` writes into
   * their record. Custom exercises are excluded, as their video is set in their own form.
   */
  protected readonly canSetVideo = computed(
    () =>
      this.details.isLoaded() &&
      !this.hideAllActions() &&
      !this.exercise().is_custom_exercise &&
      !this.video.isHidden(),
  );

  constructor() {
    // Set up before `ngOnInit` starts loading the details it watches. It closes the modal without
    // a result.
    leaveWhenGone(
      () => [this.details],
      () => this.handle.dismiss(),
    );
  }

  /**
   * Done here and not in the constructor, because `isClientView` and `exercise` have their values
   * only by now.
   */
  ngOnInit(): void {
    void this.video.load();
    if (!this.isClientView()) void this.details.load();
  }

  /**
   * `isChanged` doesn't prove an edit: it is set whenever the user leaves this way, and the
   * returned exercise may differ from the input only by the loaded details.
   */
  protected readonly leave = (): unknown =>
    this.handle.dismiss({ dismissed: true, isChanged: true, exerciseChanged: this.shown() });

  protected showVideo(video_link: string): void {
    // Creates a new object, so that the signal sees a change and `shown` is computed again.
    this.details.record.update((details) => ({ ...details, custom_exercise_video_url: video_link }));
  }

  protected async closeThen(act: ((exercise: ExerciseModel) => unknown) | null): Promise<void> {
    // Waits until this modal has closed before running the opener's function, so that the next
    // dialog doesn't open on top of it. Unlike in `leave`, the result carries no exercise; the
    // function receives it directly.
    await this.handle.dismiss({ dismissed: true });
    act?.(this.shown());
  }
}
