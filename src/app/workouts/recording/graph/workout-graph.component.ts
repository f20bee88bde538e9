/*
 * Shows how a client progresses with a plan, as a graph with a choice of exercise and measurement,
 * next to the list of records. On opening, the recorded values are requested if the plan has sets.
 * From then on signals do the work: the loaded entries determine the chosen exercise, that
 * determines the measurements on offer, and both determine the lines drawn. A flag remembers
 * whether records were changed, and closing the modal passes it on to the opener.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { subjectClientId } from '@core/people/subject-client-id';
import { StorageService } from '@core/session/storage.service';
import { ChartComponent } from '@core/ui/chart/chart.component';
import { lineColor } from '@core/ui/chart/line-color';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { shortLabel } from '../../sets/short-label';
import { isQzPlan } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { WorkoutHistory } from '../history/workout-history.component';
import { WorkoutRecordedHistoryModal } from '../history/workout-recorded-history.component';
import type { ListedPlan } from '../history/recorded-history';
import { type GraphExercise, graphLines, formatFor } from './graph-lines';

/** The fields that show whether an exercise has sets. */
interface WithSets {
  readonly exercise_sets?: readonly unknown[] | null;
  /**
   * Either an object with values or an empty array if there are no sets.
   */
  readonly sets?: { readonly values?: readonly unknown[] } | readonly [];
  readonly sub_exercises?: readonly WithSets[];
}

/**
 * Older plans can nest exercises, so this searches all levels and stops at the first set found. An
 * empty array also passes the `in` check, since arrays have a method named `values`, but that
 * method's length is 0, so the answer is still false.
 */
const hasOlderSets = ({ sets, sub_exercises = [] }: WithSets): boolean =>
  Boolean(sets && 'values' in sets && sets.values?.length) || sub_exercises.some(hasOlderSets);

/** A client's progress with a plan: a graph of the recorded values, and the list of records. */
@Component({
  selector: 'app-workout-graph',
  imports: [
    ChartComponent,
    FORM,
    ModalFrameComponent,
    RetryComponent,
    SegmentComponent,
    WorkoutHistory,
    WorkoutRecordedHistoryModal,
  ],
  templateUrl: './workout-graph.component.html',
  styles: `
    app-chart-component {
      margin: 16px var(--side) 0;
    }

    .measured {
      margin: 16px var(--side) -8px;
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 4px 16px;
      padding: 0;
      margin: 8px var(--side) 0;
      color: var(--text-2);
      font-size: 14px;
      list-style: none;
    }

    li {
      display: flex;
      align-items: center;
      gap: 6px;
    }

    i {
      width: 10px;
      height: 10px;
      border-radius: 50%;
    }
  `,
})
export class WorkoutGraph implements OnInit {
  readonly #loader = inject(LoaderService);
  readonly #workouts = inject(WorkoutService);
  readonly #subjectId = subjectClientId();
  protected readonly isClientApp = inject(StorageService).isClientApp();

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly workout = input.required<ListedPlan>();
  readonly client = input<ClientModel>();
  /** Opens a record of an older plan. */
  readonly onOpenWorkoutPreview = input<((plan: object) => unknown) | null>(null);

  /**
   * Decides whether values are requested at all. Newer plans keep the sets directly on each
   * exercise, while older ones may have them in nested exercises.
   */
  protected readonly hasSets = computed(() => {
    const exercises = (this.workout().exercises ?? []) as readonly WithSets[];
    return isQzPlan(this.workout())
      ? exercises.some(({ exercise_sets }) => exercise_sets?.length)
      : exercises.some(hasOlderSets);
  });
  /**
   * The service replies with an object, which becomes a list of entries that remember their
   * property name as `key`. The key is written after the spread so that a field of the same name
   * can't replace it. A reply without data gives an empty list.
   */
  protected readonly entries = new Choices<GraphExercise & { readonly key: string }>('graph', async () => {
    const request = this.#workouts.getWorkoutGraphData(this.#subjectId(this.client()), this.workout().id);
    const { data } = await lastValueFrom(request);
    return Object.entries((data ?? {}) as Readonly<Record<string, GraphExercise>>).map(([key, entry]) => ({
      ...entry,
      key,
    }));
  });
  /** True if there are no values or loading has failed. */
  protected readonly isEmpty = computed(
    () => (this.entries.isLoaded() || this.entries.hasFailed()) && !this.entries.rows().length,
  );
  /**
   * Starts with the first exercise and returns to it whenever the entries are loaded again, but
   * can be set in between.
   */
  protected readonly key = linkedSignal(() => this.entries.rows().at(0)?.key ?? '');
  readonly #entry = computed(() => this.entries.rows().find(({ key }) => key === this.key()));
  protected readonly headers = computed(() =>
    (this.#entry()?.headers ?? []).map((header) => ({ key: header, title: shortLabel(header) })),
  );
  /**
   * Depends on the headers of the chosen exercise, so switching exercises selects the first
   * measurement of the new one. A measurement chosen earlier might not exist there.
   */
  protected readonly header = linkedSignal<string | null>(() => this.headers().at(0)?.key ?? null);
  /**
   * Without a loaded entry or a measurement, the fallbacks give a graph with no labels and no
   * lines instead of an error.
   */
  protected readonly graph = computed(() => graphLines(this.#entry() ?? { name: '' }, this.header() ?? ''));
  protected readonly lineColor = lineColor;
  protected readonly formatFor = formatFor;

  /** Set after a record was edited or deleted, so that the previous screen reloads. */
  protected readonly isUpdate = signal(false);
  /**
   * Unchanged records give no result at all, as the result type only allows `isUpdate` to be true.
   */
  protected readonly back = () => this.handle.dismiss(this.isUpdate() ? { isUpdate: true } : undefined);

  ngOnInit(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    // A plan without sets has nothing to draw, so no request is made.
    if (this.hasSets()) await this.#loader.during(this.entries.load);
  }
}
