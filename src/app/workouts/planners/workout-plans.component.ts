/*
 * Lists plans and connects their previews, editor, copying and deletion to that one list. Opening
 * a plan picks the modal for its kind, and the modal's result decides whether the plan is deleted,
 * the list reloaded or nothing done. Previews receive callbacks for editing or duplicating, so
 * those writes run here while the preview is open. After a change, the search is cleared before
 * the list reloads. The modals for plans are imported on demand, which keeps their code out of the
 * initial load of this list.
 */
import { Component, type OnInit, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward, informationCircleOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import type { QzPlan } from '../builder/plan-form';
import { type WorkoutModel, isQzPlan } from '../workout.model';
import { WorkoutService } from '../workout.service';
import { WorkoutAssignedClientsModal } from './workout-assigned-clients.component';

addIcons({ chevronForward, informationCircleOutline });

const FAILED = 'An error occurred. Please try again';

/** The category id for plans without a category. */
export const OTHERS = 'others';

const LEGACY_HELP =
  'We recommend replacing older legacy workout plans with new plans in Korvanta3. It has much improved functionality and includes a new exercise video library.';

/** The older and newer workout plans of a category. */
@Component({
  selector: 'app-workout-plans',
  imports: [HelpTipDirective, IonIcon, ListFrameComponent, PlainDirective, SearchBarComponent],
  templateUrl: './workout-plans.component.html',
  styleUrls: ['../fills-page.css', './workout-plans.component.css'],
})
export class WorkoutPlans implements OnInit {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  /** "" or `OTHERS` for plans without a category. */
  readonly catId = input('');
  readonly showCatButton = input(false);
  readonly openCategoriesManage = output<void>();
  /** Emits when the user pulls down to refresh. */
  readonly pulled = output<void>();

  protected readonly isQzPlan = isQzPlan;
  protected readonly legacyHelp = LEGACY_HELP;
  /**
   * Both forms of "no category" become undefined for requests: "" and `others` give undefined,
   * while an id such as "7" is passed on as it is.
   */
  readonly #category = computed(() => (this.catId() === OTHERS ? undefined : this.catId() || undefined));
  protected readonly list = new PagedList<WorkoutModel>({
    load: () => this.#workouts.getWorkoutsInCategory(this.#category()),
    textOf: ({ name }) => name,
    isQuiet: true,
  });

  /**
   * Makes the list load even where the parent can't call `enter` yet, as when the categories turn
   * out to be empty and this component is created late.
   */
  ngOnInit(): void {
    void this.enter();
  }

  /** Call this each time the page opens. */
  readonly enter = (): Promise<void> => this.list.enter();

  /**
   * Tells the parent first, so a parent showing categories can refresh them at the same time. The
   * returned promise covers the plans alone, not the parent's refresh.
   */
  protected readonly refresh = (): Promise<void> => {
    this.pulled.emit();
    this.list.text.set('');
    return this.list.refresh();
  };

  /** Clears the search, so that the new or changed plan is visible. */
  async #showAll(): Promise<void> {
    this.list.text.set('');
    await this.list.reload();
  }

  protected showClients(workout: WorkoutModel): Promise<undefined> {
    return this.#modal.openModal(WorkoutAssignedClientsModal, { workout });
  }

  /**
   * Closing a preview without a result changes nothing. A deletion is carried out here, after the
   * preview has closed, and `#remove` reloads by itself, hence the `else`.
   */
  protected async open(plan: WorkoutModel): Promise<void> {
    const result = await (isQzPlan(plan) ? this.#openNewer(plan) : this.#openOlder(plan));
    if (result?.isDelete) await this.#remove(plan);
    else if (result) await this.#showAll();
  }

  async #openNewer(workout: WorkoutModel) {
    const { QzWorkoutPlanPreviewModal } = await this.#loader.duringVisit(
      () => import('../preview/qz-workout-plan-preview.component'),
    );
    return this.#modal.openModal(QzWorkoutPlanPreviewModal, {
      workout,
      // The arrow function keeps `this` bound to the list when the preview calls it. Editing from
      // the preview therefore reloads this list as well.
      openEdit: (plan: QzPlan) => this.edit(plan),
      duplicateWorkout: this.#duplicate,
    });
  }

  async #openOlder(workout: WorkoutModel) {
    const { WorkoutPreviewModal } = await this.#loader.duringVisit(
      () => import('../older/workout-preview/workout-preview.component'),
    );
    return this.#modal.openModal(WorkoutPreviewModal, { workout, duplicateWorkout: this.#duplicate });
  }

  /**
   * Without a plan this opens the editor for a new one, with the current category passed along.
   * The list is reloaded only if the editor returns a result, so cancelling keeps the search text.
   */
  protected async edit(workout?: QzPlan): Promise<void> {
    const { QzWorkoutPlanCreateModal } = await this.#loader.duringVisit(
      () => import('../builder/qz-workout-plan-create/qz-workout-plan-create.component'),
    );
    const inputs = { workout, categoryId: this.#category() };
    if (await this.#modal.openModal(QzWorkoutPlanCreateModal, inputs)) await this.#showAll();
  }

  /**
   * A field with an arrow function rather than a method, since it is handed to the previews and
   * must keep its `this`. It reports whether the write gave a result and doesn't reload; that
   * follows in `open` once the preview closes with a result.
   */
  readonly #duplicate = async (copy: WorkoutModel): Promise<boolean> => {
    const send = () => this.#workouts.duplicateWorkout(copy);
    return Boolean(
      await this.#writes.runWrite({ send, adds: 'workout plan', ok: 'Workout duplicated', refused: FAILED }),
    );
  };

  async #remove(plan: WorkoutModel): Promise<void> {
    const send = () => this.#workouts.deleteWorkout(plan);
    await this.#writes.runWrite({ send, rule: 'result', ok: 'Workout removed forever', refused: FAILED });
    // Runs whatever result the write returned, so after a refusal the list is also loaded anew.
    await this.#showAll();
  }
}
