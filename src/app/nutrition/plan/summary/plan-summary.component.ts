import { Component, computed, input, model } from '@angular/core';
import { NumberControl } from '@core/ui/form';
import { FigurePipe } from '../../figure.pipe';
import { COLUMNS, type Column, type Target, isWhole, remainingOf, toTarget } from '../plan-form';

/**
 * The total of a day's meals, which stays visible while scrolling. The targets and what remains of them follow at the end of
 * the plan.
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
  /** False for clients, who don't see the targets. */
  readonly hasTarget = input(true);
  readonly isEditable = input(false);

  protected readonly columns = COLUMNS;
  protected readonly isWhole = isWhole;
  protected readonly remaining = computed(() => remainingOf(this.target(), this.total()));

  protected setTarget(name: Column, value: unknown): void {
    this.target.update((target) => ({ ...target, [name]: value }));
  }
}
