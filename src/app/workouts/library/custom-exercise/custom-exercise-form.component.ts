/*
 * Edits a custom exercise through `EditedForm`, with `record` as the whole value and `form` as its
 * separate fields. Saving checks the required fields, passes the opened, typed and freshly read
 * versions to the merge service, and closes with the saved exercise. The video takes a path of its
 * own because it is stored at once, so the check for unsaved changes ignores it and `close`
 * reports it separately.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MergeService } from '@core/data/merge.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { isEqual } from '@core/records/objects';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ExerciseCategorySelectionModal } from '../category-selection/exercise-category-selection.component';
import type { ExerciseCategoryModel } from '../exercise-category.model';
import { ExerciseMediaComponent } from '../exercise-media.component';
import { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { VideoSetting } from '../video-setting';
import { OwnVideoComponent } from './own-video.component';

/** Creates or edits one of the business's own exercises for older plans, and its video. */
@Component({
  selector: 'app-custom-exercise-form',
  imports: [ExerciseMediaComponent, FORM, ModalFrameComponent, OwnVideoComponent, SaveFooterComponent],
  templateUrl: './custom-exercise-form.component.html',
})
export class CustomExerciseForm {
  readonly #exercises = inject(ExerciseService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly exerciseChanged?: ExerciseModel }>();
  /** The exercise to edit, or null for a new one. */
  readonly exercise = input<ExerciseModel | null>(null);
  readonly exerciseCategories = input<readonly ExerciseCategoryModel[]>([]);

  protected readonly isEdit = computed(() => Boolean(this.exercise()));
  protected readonly video = new VideoSetting();
  protected readonly edited = new EditedForm('exercise', {
    // A new exercise starts in the first category. If the list is empty, the id is undefined and
    // the category check blocks saving until one is chosen.
    opened: () => this.exercise() ?? new ExerciseModel({ category_id: this.exerciseCategories().at(0)?.id }),
    // Exercise 12 gets `custom/12`, and a new one gets `custom/` with nothing after it.
    recordId: () => `custom/${this.exercise()?.id ?? ''}`,
    // The video is saved separately, so it isn't an unsaved change.
    comparedValues: (exercise) => ({ ...exercise, video_link: null }),
    // Wrapped in a function because the `save` field is assigned further down and is still
    // undefined when this object is built.
    save: () => this.save(),
  });
  protected readonly record = this.edited.form;
  protected readonly form = fields(this.record);
  /**
   * Undefined if no category has the record's id, so whatever shows it must allow for that.
   */
  protected readonly category = computed(() =>
    this.exerciseCategories().find(({ id }) => id === this.record().category_id),
  );
  /**
   * Each entry is the message if the value is missing, and falsy if the field is fine.
   */
  protected readonly errors = new FieldErrors(() => ({
    name: isEmpty(this.record().name) && 'Please enter custom exercise name field',
    category_id: !this.record().category_id && 'Please choose a category',
  }));

  constructor() {
    void this.video.load();
  }

  /** The video is already saved, so the list needs it even if the form is cancelled. */
  protected readonly close = (): unknown => {
    // Looks at the video alone. If the link changed, the caller gets the exercise as it was opened
    // plus the new link; other typed values are left out, since they were never saved. A new
    // exercise has no `before` and closes without a result.
    const { video_link } = this.record();
    const before = this.exercise();
    return before && video_link !== before.video_link
      ? this.handle.dismiss({
          dismissed: true,
          exerciseChanged: new ExerciseModel({ ...before, video_link }),
        })
      : this.handle.dismiss();
  };

  protected async chooseCategory(): Promise<void> {
    // The selection modal expects null for no category, so undefined is converted.
    const inputs = { categories: this.exerciseCategories(), selectedId: this.record().category_id ?? null };
    const picked = await this.#modal.openModal(ExerciseCategorySelectionModal, inputs);
    // Storing the id is enough, because `category` finds the matching record from it.
    if (picked) this.form.category_id.set(picked.category.id);
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const before = this.exercise();
    // Unlike `comparedValues`, this comparison includes the video link. If only the video changed,
    // saving therefore goes on and the caller receives the new link; if nothing changed, the form
    // closes without a request.
    if (before && isEqual(before, this.record())) return void this.handle.dismiss();
    // The merge gets the exercise as opened, as typed and, through `read`, as it is stored now.
    // For a new exercise `read` is false, since there is no stored version to fetch.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: this.edited.opened(),
      typed: this.record(),
      read: before !== null && (() => this.#exercises.findCustomExercise(before.id)),
      send: (exercise) => this.#exercises.saveCustomExercise(exercise),
      names: { category_id: 'Body part' },
      adds: before ? undefined : 'exercise',
      ok: `Custom exercise has been ${before ? 'updated' : 'created'}`,
      loader: 'form',
    });
    if (!saved) return;
    // An edited exercise keeps its id. For a new one, the id is taken from `success` in the reply
    // and turned into text, so 57 becomes '57'.
    const id = before?.id ?? String(saved.payload['success']);
    // Built from the record that the merge returned, not from the typed one, as the two may
    // differ. The flag marks the result as custom whatever the record held.
    const exerciseChanged = new ExerciseModel({ ...saved.record, id, is_custom_exercise: true });
    await this.handle.dismiss({ dismissed: true, exerciseChanged });
  };
}
