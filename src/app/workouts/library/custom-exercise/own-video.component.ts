/*
 * Shows an exercise's video link with buttons to edit or delete it, or an offer to add one.
 * Setting a link goes through a popup that stores it, while deleting asks and writes here; both
 * end in `#show`, which tells the parent and refreshes the stored plans. The displayed link comes
 * from the `exercise` input, so the view follows a change only when the parent passes the updated
 * exercise back in.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, createOutline, playOutline, trashOutline } from 'ionicons/icons';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { StorageService } from '@core/session/storage.service';
import { WorkoutService } from '../../workout.service';
import { type ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { ExerciseVideoLinkComponent } from './exercise-video-link.component';

// Registers the icons when the module loads. The template refers to them by name, so an icon
// missing here wouldn't be drawn.
addIcons({ addOutline, createOutline, playOutline, trashOutline });

/** The business's own video for an exercise. Changes are saved immediately. */
@Component({
  selector: 'app-own-video',
  imports: [IonIcon],
  template: `
    @if (exercise().video_link; as link) {
      <ion-icon name="play-outline" />
      <span>{{ link }}</span>
      @if (!isClientApp) {
        <button type="button" class="icon-button" aria-label="Edit video link" (click)="setVideo()">
          <ion-icon name="create-outline" />
        </button>
        <button type="button" class="icon-button" aria-label="Delete video link" (click)="removeVideo()">
          <ion-icon name="trash-outline" />
        </button>
      }
    } @else if (!isClientApp) {
      <ion-icon name="add-outline" />
      <button type="button" class="text-button" (click)="setVideo()">
        or set your own custom video link
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 52px;
      padding: 0 var(--side);
      border-bottom: var(--hairline) solid var(--line);
    }

    :host > ion-icon {
      flex: none;
      color: var(--icon);
      font-size: 20px;
    }

    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }

    .icon-button {
      margin: 0 -12px 0 0;
    }

    .text-button {
      padding: 0;
      text-align: left;
    }
  `,
})
export class OwnVideoComponent {
  readonly #exercises = inject(ExerciseService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  readonly exercise = input.required<ExerciseModel>();
  /** The new link, or "" if it was deleted. */
  readonly changed = output<string>();

  /**
   * Read once, on creation. In the client app the buttons are left out, so a link can be seen but
   * not changed, and without a link nothing is drawn.
   */
  protected readonly isClientApp = inject(StorageService).isClientApp();

  /**
   * Serves both adding and editing, since the popup starts with the exercise's current link or an
   * empty field.
   */
  protected async setVideo(): Promise<void> {
    const inputs = { exercise: this.exercise() };
    const set = await this.#modal.openModal(ExerciseVideoLinkComponent, inputs, 'modal-popup');
    // The popup has already saved the link, so no write is needed here. Without a result, after a
    // cancel or an unchanged link, nothing is emitted or reloaded.
    if (set) this.#show(set.video_link);
  }

  protected async removeVideo(): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirmation',
        message: 'Are you sure you want to delete this custom video link?',
      },
      send: () => this.#exercises.deleteExerciseVideoLink(this.exercise()),
    });
    if (removed) this.#show('');
  }

  /** Reloads the plans stored on the phone, which include the videos. */
  #show(video_link: string): void {
    // Emitted first, so that the parent can update the screen without waiting for the reload,
    // which isn't awaited.
    this.changed.emit(video_link);
    void this.#workouts.refreshStorage();
  }
}
