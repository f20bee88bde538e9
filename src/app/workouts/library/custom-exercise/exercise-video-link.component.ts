/*
 * Asks for a video link in a popup, stores it and returns it to the opener. The typed text lives
 * in `link`; Save trims and checks it, sends a copy of the exercise with the new link, and closes
 * once that has succeeded. Cancel and an unchanged link both close without a result.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { isUrlValid } from '@core/records/texts';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';

/** Sets the business's own video for an exercise. */
@Component({
  selector: 'app-exercise-video-link',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Exercise Video Link" [answers]="answers()">
      <app-field label="Video link">
        <input
          type="url"
          maxlength="500"
          autocomplete="off"
          autocapitalize="off"
          placeholder="Set your own custom video link"
          [(ngModel)]="link"
        />
      </app-field>
    </app-popup-frame>
  `,
})
export class ExerciseVideoLinkComponent {
  readonly #exercises = inject(ExerciseService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly video_link: string }>();
  readonly exercise = input(new ExerciseModel());

  /**
   * A missing link becomes '', because the input needs text.
   */
  protected readonly link = linkedSignal(() => this.exercise().video_link ?? '');
  protected readonly answers = computed<readonly PopupAnswer[]>(() => [
    { text: 'Cancel', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.save(), isMain: true },
  ]);

  protected async save(): Promise<void> {
    // Trimmed first, so that spaces around a pasted link neither fail the check nor count as a
    // change.
    const video_link = this.link().trim();
    // The popup stays open after the message, so the user can correct the text.
    if (!isUrlValid(video_link)) return this.#toast.danger('Please enter a valid URL');
    const isUnchanged = video_link === this.exercise().video_link;
    // A copy, because the exercise belongs to the opener and must not change before the request
    // has succeeded.
    const changed = new ExerciseModel({ ...this.exercise(), video_link });
    const saved =
      isUnchanged ||
      (await this.#writes.runWrite({ send: () => this.#exercises.editExerciseVideoLink(changed) }));
    // For an unchanged link, `||` stops at true and no request is sent. Closing without a result
    // then tells the opener that there is nothing to update.
    if (saved) await this.handle.dismiss(isUnchanged ? undefined : { video_link });
  }
}
