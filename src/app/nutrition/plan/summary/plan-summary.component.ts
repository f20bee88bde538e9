import { Component, computed, input, model } from '@angular/core';
import { NumberControl } from '@core/ui/form';
import { FigurePipe } from '../../figure.pipe';
import { COLUMNS, type Column, type Target, isWhole, remainingOf, toTarget } from '../plan-form';

/**
 * What the meals of a day come to, which stays in sight. At the end of the plan the day's targets follow, and what remains of
 * them.
 */
@Component({
  selector: 'app-plan-summary',
  imports: [FigurePipe, NumberControl],
  templateUrl: './plan-summary.component.html',
  styleUrls: ['../columns.css', './plan-summary.component.css'],
})
export class PlanSummaryComponent {
  readonly total = input.required<Readonly<Record<Column, number>>>();
  readonly target = model<Target>(toTarget());
  /** Clients see what they eat, not what was reckoned with. */
  readonly hasTarget = input(true);
  readonly isEditable = input(false);

  protected readonly columns = COLUMNS;
  protected readonly isWhole = isWhole;
  protected readonly remaining = computed(() => remainingOf(this.target(), this.total()));

  protected setTarget(name: Column, value: unknown): void {
    this.target.update((target) => ({ ...target, [name]: value }));
  }
}
