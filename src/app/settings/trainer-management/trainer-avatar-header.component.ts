/*
 * Heads the trainer form and shares its fields with the page around it. `shownPhoto` and
 * `shownStatus` start from the inputs, take the user's newest choice at once and follow the inputs
 * again when those change. A status change first asks the user, naming what the trainer keeps, and
 * falls back to the earlier status if it doesn't go through. Saved changes mark the trainer list
 * as changed, and a saved status is also reported to the parent.
 */
import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { ClientConstants } from '@core/constants/client.constants';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { TrainerService } from '@core/people/trainer.service';
import { keptItemsText, unreconciledText } from './kept-items-text';
import { FileService } from '@core/photos/file.service';
import type { Fields } from '@core/records/fields';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { PersonHeadComponent } from '@core/ui/person-head/person-head.component';
import { PersonStatusComponent } from '@core/ui/person-head/person-status.component';
import { ColorPicker } from '../color-picker/color-picker.component';
import { ShownTrainers } from './shown-trainers';
import type { TrainerForm } from './trainer-form';

const { ACTIVE_STATUS, DEACTIVATE_STATUS } = ClientConstants;

/**
 * The photo, status and colour of a trainer. Photo and status are saved immediately. The colour, and the photo
 * of a new trainer, are saved with the form.
 */
@Component({
  selector: 'app-trainer-avatar-header',
  imports: [ColorPicker, PersonHeadComponent, PersonStatusComponent],
  template: `
    @let color = form().avatar_color();
    <app-person-head
      [photo]="shownPhoto()"
      [first]="form().first_name()"
      [last]="form().last_name()"
      [color]="color"
      [isClient]="false"
      [canChange]="canChangePhoto()"
      (changePhoto)="openAvatarAction()"
    >
      @if (!isOwner()) {
        <app-person-status
          [options]="statuses"
          [disabled]="!id() || !canManage()"
          [chosen]="shownStatus()"
          (chosenChange)="onSaveStatus($event)"
        />
      }
    </app-person-head>
    @if (canChangeColor()) {
      <button
        type="button"
        class="swatch"
        aria-label="Avatar color"
        [attr.aria-expanded]="showColorPicker()"
        [style.--color]="color"
        (click)="displayColorPicker()"
      ></button>
      @if (showColorPicker()) {
        <app-color-picker
          label="Avatar color"
          [canClose]="true"
          [chosen]="color"
          (colorChange)="form().avatar_color.set($event)"
          (close)="showColorPicker.set(false)"
        />
      }
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }

    /* On the opposite side of the camera button. */
    .swatch {
      position: absolute;
      top: 59px;
      left: calc(var(--side) - 4px);
      width: 34px;
      height: 34px;
      border: 5px solid var(--surface);
      border-radius: 50%;
      background: var(--color);
      box-shadow: var(--shadow-low);
    }

    .swatch::after {
      position: absolute;
      inset: -10px;
      content: '';
    }
  `,
})
export class TrainerAvatarHeader {
  readonly #files = inject(FileService);
  readonly #shown = inject(ShownTrainers);
  readonly #state = inject(StateService);
  readonly #loader = inject(LoaderService);
  readonly #storage = inject(StorageService);
  readonly #trainers = inject(TrainerService);
  readonly #writes = inject(WriteService);

  /**
   * These are the parent's own fields, so setting a colour or photo here changes the form that the
   * parent saves.
   */
  readonly form = input.required<Fields<TrainerForm>>();
  /** Null until the trainer is saved. */
  readonly id = input<string | null>(null);
  readonly status = input<string>(ACTIVE_STATUS);
  readonly photo = input('');
  readonly isOwner = input(false);
  readonly canManage = input(true);
  readonly canChangePhoto = input(true);
  readonly statusSaved = output();

  protected readonly showColorPicker = signal(false);
  protected readonly shownPhoto = linkedSignal<string | undefined>(() => this.photo());
  /**
   * Linked rather than computed, because onSaveStatus sets it before the answer is known and may
   * have to set it back.
   */
  protected readonly shownStatus = linkedSignal(() => this.status());
  /**
   * The swatch goes away once a photo is shown. It depends on the saved `status`, not on
   * `shownStatus`, so it stays in place while the question about deactivating is still open.
   */
  protected readonly canChangeColor = computed(
    () => !this.isOwner() && this.canManage() && this.status() === ACTIVE_STATUS && !this.shownPhoto(),
  );
  protected readonly statuses = [
    { key: ACTIVE_STATUS, title: 'Active', color: 'var(--green)' },
    { key: DEACTIVATE_STATUS, title: 'Deactivated', color: 'var(--danger)' },
  ];

  protected openAvatarAction(): void {
    // A new trainer has no id to pass, and the last argument is true in that case. The callback
    // then puts the photo into the form.
    void this.#files.openAvatarActionSheet(
      this.shownPhoto(),
      ImageUploadActions.SET_TRAINER_PROFILE_AVATAR,
      (photo, isSaved) => this.onAvatarChange(photo, isSaved),
      this.id() ?? undefined,
      !this.id(),
    );
  }

  protected onAvatarChange(photo: string | undefined, isSaved: boolean): void {
    this.shownPhoto.set(photo);
    // Without an id there is no trainer to attach the photo to, so it waits in the form until the
    // details page has saved the trainer and uploads it. No photo is held as ''.
    if (!this.id()) this.form().photo.set(photo ?? '');
    if (!isSaved) return;
    void this.#shown.markChanged();
    const { user } = this.#state.globalState;
    // From here on, only users who changed their own photo are concerned.
    if (user().ownTrainerId !== this.id()) return;
    // The signal in memory and the stored user each hold a copy of the photo, so both are
    // replaced. The signal needs a new object, as it wouldn't notify its readers if the same one
    // were changed in place.
    user.update((own) => new UserModel({ ...own, photo }));
    this.#storage.setUser(new UserModel({ ...this.#storage.getUser(), photo }));
  }

  protected displayColorPicker(): void {
    this.showColorPicker.update((isShown) => !isShown);
  }

  /** Null if it couldn't be loaded. */
  async #keptTextsOf(id: string): Promise<readonly string[] | null> {
    try {
      const trainer = await this.#loader.during(() => this.#trainers.getTrainerById(id));
      // Empty texts are dropped so that they leave no blank lines in the question. A trainer with
      // 2 clients and nothing to reconcile gives a list of one text.
      return [keptItemsText(trainer?.charge), unreconciledText(trainer?.charge)].filter(Boolean);
    } catch {
      // Null makes onSaveStatus stop, whereas an empty list means that there is nothing to mention
      // and the question is still asked.
      return null;
    }
  }

  protected async onSaveStatus(status = ''): Promise<void> {
    const id = this.id();
    if (!id) return;
    // The chosen status is shown straight away, so the earlier one is kept for two ways back: the
    // texts couldn't be loaded, or the write didn't go through.
    const before = this.shownStatus();
    const isActive = status === ACTIVE_STATUS;
    this.shownStatus.set(status);
    // Only the question about deactivating mentions what is kept, so reactivating skips this
    // request.
    const keptTexts = isActive ? [] : await this.#keptTextsOf(id);
    // The error has already been shown.
    if (!keptTexts) return this.shownStatus.set(before);
    const saved = await this.#writes.runWrite({
      ask: isActive
        ? { header: 'Reactivate Trainer', message: 'Are you sure you want to reactivate this Trainer?' }
        : {
            header: 'Deactivate Trainer',
            message: [
              "Are you sure you want to deactivate/suspend this Trainer's account? Their history will be kept and you can reactivate their account at any time.",
              ...keptTexts,
            ].join('<br/>'),
          },
      // The second argument is true to deactivate and false to reactivate, hence the negation.
      send: () => this.#trainers.deactivateTrainer(id, !isActive),
      ok: `Trainer has been ${isActive ? 'activated' : 'deactivated'}`,
      refused: 'An error occurred. Please try again',
    });
    if (!saved) return this.shownStatus.set(before);
    // Awaited so that the stored trainers are refreshed before the parent reacts to `statusSaved`.
    await this.#shown.markChanged();
    this.statusSaved.emit();
  }
}
