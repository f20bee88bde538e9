/*
 * Edits a custom exercise as a pair: the record itself and the options chosen for each option
 * field. `#toForm` splits an exercise into that pair, and `toRequest` joins it again for comparing
 * and saving. The option fields are loaded from the server, so a complete pair needs them; the
 * form gets `isReady` for this, and `save` checks once more. A successful save or deletion closes
 * the modal with `isUpdate`.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { Choices } from '@core/data/choices';
import { MergeService, findIn } from '@core/data/merge.service';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ExerciseMediaComponent } from '../exercise-media.component';
import type { ExerciseField } from '../exercise-options.model';
import { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { type ChosenOptions, missing, optionsOf, toSave } from './exercise-form';
import { ExerciseSelectionFieldsModal } from './exercise-selection-fields.component';

addIcons({ trashOutline });

/**
 * Adapts `toSave`, which takes two arguments, to the single value that the form holds. The opened,
 * typed and reread versions all pass through here, so they are compared in the same shape.
 */
const toRequest = ({
  exercise,
  chosen,
}: {
  readonly exercise: ExerciseModel;
  readonly chosen: ChosenOptions;
}) => toSave(exercise, chosen);

/**
 * The lines are joined with `<br/>`, so the field's help must be shown as markup for them to
 * break.
 */
const LINKS = [
  'https://www.youtube.com/embed/…',
  'https://youtu.be/…',
  'https://player.vimeo.com/video/…',
  'https://www.brighteon.com/embed/…',
].join('<br/>');

/** Creates or edits one of the business's own exercises for newer plans. */
@Component({
  selector: 'app-exercise-editor',
  imports: [FORM, ExerciseMediaComponent, IonIcon, ModalFrameComponent, RetryComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="isNew() ? 'Add Exercise' : record().name" [mayLeave]="edited.mayLeave">
      @if (!isNew()) {
        <button slot="end" type="button" class="bar-button" aria-label="Delete exercise" (click)="remove()">
          <ion-icon name="trash-outline" />
        </button>
      }
      <app-retry [lists]="[options]" />
      <app-field label="Exercise Name" [isRequired]="true" [hasError]="errors.has('name')">
        <input type="text" maxlength="255" autocomplete="off" [(ngModel)]="form.name" />
      </app-field>
      <app-field
        label="YouTube, Vimeo or Brighteon link"
        [isRequired]="true"
        [help]="links"
        [hasError]="errors.has('qz_video_url')"
      >
        <input
          type="url"
          maxlength="500"
          autocomplete="off"
          autocapitalize="off"
          [(ngModel)]="form.qz_video_url"
        />
      </app-field>
      <app-exercise-media [exercise]="shown()" [isVideo]="true" [hidesButton]="true" />
      <app-field label="Instructions" [isRequired]="true" [hasError]="errors.has('description')">
        <textarea rows="3" [(ngModel)]="form.description"></textarea>
      </app-field>
      @for (field of options.rows(); track field.value) {
        <app-link-field
          [label]="field.name"
          [value]="chosen()[field.value].join(', ')"
          (follow)="choose(field)"
        />
      }
      <app-save-footer
        slot="foot"
        [text]="(isNew() ? 'Add' : 'Save') + ' exercise'"
        [disabled]="!options.isLoaded()"
        [save]="save"
      />
    </app-modal-frame>
  `,
})
export class ExerciseEditorComponent {
  readonly #exercises = inject(ExerciseService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  /** The exercise to edit, or null for a new one. */
  readonly exercise = input<ExerciseModel | null>(null);

  protected readonly links = LINKS;
  protected readonly isNew = computed(() => !this.exercise());
  /**
   * Each row brings its label, the key under which `chosen` keeps the picks, and the options to
   * pick from.
   */
  protected readonly options = new Choices(
    'options',
    async () => (await this.#exercises.getStaticData()).exerciseFields,
  );
  /**
   * `optionsOf` works from the loaded rows, so a pair made before they arrive would lack the
   * exercise's own options.
   */
  readonly #toForm = (exercise: ExerciseModel) => ({
    exercise,
    chosen: optionsOf(exercise, this.options.rows()),
  });
  /**
   * `options` must be declared above this, because `isLoaded` is read while the object is being
   * built. `save` may come later, as it is looked up only when called.
   */
  protected readonly edited = new EditedForm('exercise', {
    opened: () => this.#toForm(this.exercise() ?? new ExerciseModel()),
    recordId: () => this.exercise()?.id ?? '',
    isReady: this.options.isLoaded,
    comparedValues: toRequest,
    save: () => this.save(),
  });
  /**
   * Gives access to the parts of one form value: `record` and `chosen` are its two halves, and
   * `form` splits `record` again for the inputs. A name typed into `form.name` therefore ends up
   * in `edited.form()`, which is what gets saved.
   */
  readonly #fields = fields(this.edited.form);
  protected readonly record = this.#fields.exercise;
  protected readonly chosen = this.#fields.chosen;
  protected readonly form = fields(this.record);
  /**
   * Looks at the record alone, so no option field is ever reported as missing.
   */
  protected readonly errors = new FieldErrors(() => missing(this.record()));
  /** A separate value, so that the player reloads only if the link changes. */
  protected readonly shown = computed(
    () => new ExerciseModel({ name: 'the exercise', qz_video_url: this.form.qz_video_url() }),
  );

  constructor() {
    // Not awaited: the form is drawn at once, and its save button stays disabled until the options
    // have arrived.
    void this.options.load();
  }

  /**
   * Lets the user choose the options of one field, whose key in `chosen` is `value`. With the key
   * 'k', picking ['A', 'B'] replaces only the entry for 'k', and the row then reads 'A, B'.
   */
  protected async choose({ name: title, value, options }: ExerciseField): Promise<void> {
    const inputs = { title, options, selectedOptions: this.chosen()[value] };
    const picked = await this.#modal.openModal(ExerciseSelectionFieldsModal, inputs);
    // A cancelled choice keeps the earlier picks. The copy gives the signal a new object and
    // leaves the other fields' entries as they were.
    if (picked) this.chosen.update((chosen) => ({ ...chosen, [value]: picked.selectedOptions }));
  }

  protected readonly save = async (): Promise<void> => {
    // Comes first, so that missing fields are reported without waiting for the options.
    if (!this.errors.check()) return;
    // When leaving, the user may save before the options have loaded. The exercise would lose its own.
    if (!this.options.isLoaded()) await this.#loader.during(this.options.load);
    // Checked again because the load itself may fail. Nothing is sent then, and the editor stays
    // open.
    if (!this.options.isLoaded()) return;
    const before = this.exercise();
    // The versions go in as requests, not as form pairs. `read` is false for a new exercise, and
    // `names` adds the label of each loaded option field to the three fixed ones, so that the
    // options have readable names too.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: toRequest(this.edited.opened()),
      typed: toRequest(this.edited.form()),
      read:
        before !== null &&
        (async () => {
          const { id } = before;
          const list = this.#exercises.getQzExercises({ id: id ?? '' });
          // The stored exercise takes the same two steps as the opened one. Skipping either would
          // make equal values look different.
          return toRequest(this.#toForm(await findIn(list, ExerciseModel, id, 'exercise')));
        }),
      // Receives a value already in the shape that `toRequest` makes, so it needs no further
      // conversion.
      send: (exercise) => this.#exercises.setQzExercise(exercise),
      names: {
        name: 'Exercise name',
        qz_video_url: 'Video link',
        description: 'Instructions',
        ...Object.fromEntries(this.options.rows().map(({ name, value }) => [value, name])),
      },
      adds: this.isNew() ? 'exercise' : undefined,
      rule: 'result',
      ok: `Exercise ${this.isNew() ? 'created' : 'saved'}`,
      loader: 'form',
    });
    // Without a successful save the editor stays open and keeps what was typed.
    if (saved) await this.handle.dismiss({ isUpdate: true });
  };

  protected async remove(): Promise<void> {
    // Looked up before the question, because the text is added to the message right after the
    // question mark.
    const uses = await this.#loader.duringVisit(() => this.#exercises.usesOf(this.record().id));
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirmation',
        message: `Are you sure you want to delete this exercise?${uses}`,
        no: 'Cancel',
        yes: 'OK',
      },
      // `CustomExerciseActions` deletes exercises for older plans through the same method, so a
      // change to it affects both.
      send: () => this.#exercises.deleteCustomExercise(this.record().id),
      rule: 'result',
      ok: 'Exercise has been removed',
    });
    // Gives the same result as a save, so the opener can't tell a deletion from an edit by it.
    if (removed) await this.handle.dismiss({ isUpdate: true });
  }
}
