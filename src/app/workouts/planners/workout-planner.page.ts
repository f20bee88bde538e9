import { Component, computed, effect, signal, untracked, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { WorkoutExercises } from '../library/exercises/workout-exercises.component';
import { WorkoutPlans } from './workout-plans.component';

const TABS = [
  { key: 'exercises', title: 'Exercises' },
  { key: 'plans', title: 'Plans' },
] as const;

/** What the business trains its clients by. */
@Component({
  selector: 'app-workout-planner',
  imports: [PageHeaderComponent, SegmentComponent, WorkoutExercises, WorkoutPlans],
  template: `
    <app-page-header title="Workout Planner">
      <app-segment slot="below" [options]="tabs" [(chosen)]="tab" />
    </app-page-header>
    <app-workout-exercises [hidden]="tab() !== 'exercises'" />
    <app-workout-plans [hidden]="tab() !== 'plans'" />
  `,
  styles: `
    [hidden] {
      display: none;
    }
  `,
})
export default class WorkoutPlannerPage extends BasePage {
  protected readonly tabs = TABS;
  protected readonly tab = signal<(typeof TABS)[number]['key'] | null>('exercises');
  protected readonly exercises = viewChild(WorkoutExercises);
  protected readonly plans = viewChild(WorkoutPlans);
  readonly #list = computed(() => (this.tab() === 'plans' ? this.plans() : this.exercises())?.list);
  readonly #isOpen = signal(false);

  constructor() {
    super();
    // Each list loads when its tab is opened first.
    effect(() => {
      const list = this.#list();
      if (this.#isOpen() && list) untracked(() => list.isLoaded() || void list.enter());
    });
  }

  async ngOnEnter(): Promise<void> {
    this.#isOpen.set(true);
    await this.#list()?.enter();
  }
}
