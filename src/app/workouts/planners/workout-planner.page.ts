/*
 * Hosts three lists behind one segment and keeps them alive by hiding instead of removing them.
 * The segment writes to `activeTab`, which the template compares with the tab keys to decide what
 * is hidden. On entering the page the three lists are entered together, including the hidden ones,
 * so switching tabs needs no call of its own.
 */
import { Component, inject, linkedSignal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map } from 'rxjs';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { ExerciseService } from '../library/exercise.service';
import { WorkoutExercises } from '../library/exercises/workout-exercises.component';
import { WorkoutPrograms } from '../programs/workout-programs.component';
import { WorkoutPlansCategories } from './workout-plans-categories.component';

/**
 * These values also appear in the URL: the listing page returns with `tab` set to `plans`.
 */
const WORKOUT_TABS = { EXERCISES: 'exercises', PLANS: 'plans', PROGRAMS: 'programs' } as const;
const TABS = [
  { key: WORKOUT_TABS.EXERCISES, title: 'Exercises' },
  { key: WORKOUT_TABS.PLANS, title: 'Plans' },
  { key: WORKOUT_TABS.PROGRAMS, title: 'Programs' },
] as const;

/** The business's exercises, plans and programs. All tabs are created at once and keep their state. */
@Component({
  selector: 'app-workout-planner',
  imports: [PageHeaderComponent, SegmentComponent, WorkoutExercises, WorkoutPlansCategories, WorkoutPrograms],
  template: `
    <app-page-header title="Workout Planner" [back]="onBackToClientTab">
      <app-segment slot="below" [options]="tabs" [(chosen)]="activeTab" />
    </app-page-header>
    <app-workout-exercises [hidden]="activeTab() !== keys.EXERCISES" />
    <app-workout-plans-categories [hidden]="activeTab() !== keys.PLANS" />
    <app-workout-programs [hidden]="activeTab() !== keys.PROGRAMS" />
  `,
  styles: `
    [hidden] {
      display: none;
    }
  `,
})
export default class WorkoutPlannerPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #requestedTab = toSignal(
    inject(ActivatedRoute).queryParamMap.pipe(map((query) => query.get('tab'))),
  );

  protected readonly keys = WORKOUT_TABS;
  protected readonly tabs = TABS;
  /** The tab in the URL is only the initial one. */
  protected readonly activeTab = linkedSignal<string | null | undefined, string | null>({
    source: this.#requestedTab,
    // Runs again when the tab in the URL changes, not when the user picks another. With `plans` in
    // the URL it gives `plans`. If the parameter then disappears while the user is on `programs`,
    // that choice stays. Without either, it starts with `exercises`.
    computation: (tab, before) => tab || (before?.value ?? WORKOUT_TABS.EXERCISES),
  });
  /**
   * A required query throws if its component is absent, so these three rely on the tabs being
   * hidden with `[hidden]` rather than left out by a condition.
   */
  protected readonly exercises = viewChild.required(WorkoutExercises);
  protected readonly plans = viewChild.required(WorkoutPlansCategories);
  protected readonly programs = viewChild.required(WorkoutPrograms);

  /**
   * The request isn't awaited, so the page opens without it. The empty `catch` keeps a failure
   * from becoming an unhandled rejection.
   */
  constructor() {
    super();
    // Preloads the options for the exercise editors, which retry if this fails.
    void inject(ExerciseService)
      .getStaticData(true)
      .catch(() => undefined);
  }

  async ngOnEnter(): Promise<void> {
    await Promise.all([this.exercises().list.enter(), this.plans().enter(), this.programs().enter()]);
  }

  protected readonly onBackToClientTab = (): unknown => this.#nav.navigateBack('/tabs/clients');
}
