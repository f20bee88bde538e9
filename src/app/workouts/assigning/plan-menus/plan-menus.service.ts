/*
 * Opens action menus for plans, in one form for a client's assigned plan and another for a plan of
 * the library. The assigned menu takes its items from assignedPlanActions and leaves the work to
 * the page's handlers, except for the download, which is added here. The library menu builds its
 * own items, whose actions record their outcome in a local variable that openLibrary returns once
 * the menu has settled.
 */
import { Injectable, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import {
  archiveOutline,
  arrowUndoOutline,
  copyOutline,
  createOutline,
  downloadOutline,
  mailOutline,
  checkmarkOutline,
  removeCircleOutline,
  swapHorizontalOutline,
  trashOutline,
} from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { markup } from '@core/records/markup';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import type { AssignedPlan } from '../../assigned-plan';
import type { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { type AssignedPlanHandlers, assignedPlanActions } from './assigned-plan-actions';
import { type DuplicatePlan, WorkoutDuplicateModal } from './duplicate-plan.component';

// The menu items name their icons as strings, such as 'archive-outline' for archiveOutline. An
// icon used in a new item must be registered here as well.
addIcons({
  archiveOutline,
  arrowUndoOutline,
  copyOutline,
  createOutline,
  downloadOutline,
  mailOutline,
  checkmarkOutline,
  removeCircleOutline,
  swapHorizontalOutline,
  trashOutline,
});

/** What the user did with a plan of the library. */
export type LibraryPlanResult = 'duplicated' | 'removed' | undefined;

/**
 * Builds the question as markup. With the programs A and B it ends in "these programs: A, B.",
 * with A alone in "this program: A.", and with no programs the second paragraph is left out.
 */
function removalText({ programs = [] }: WorkoutModel): string {
  const question =
    'Are you sure you want to remove this workout? It will not be removed from any client profiles which have it assigned.';
  if (!programs.length) return question;
  const from = programs.length > 1 ? 'these programs' : 'this program';
  return question + markup`<br/><br/>It will be removed from ${from}: ${programs.join(', ')}.`;
}

/** The action menus of workout plans. */
@Injectable({ providedIn: 'root' })
export class PlanMenus {
  readonly #alert = inject(AlertService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);

  /** Opens the business's menu for a client's plan. */
  openAssigned(plan: AssignedPlan, handlers: AssignedPlanHandlers): Promise<void> {
    const download = () => this.#workouts.downloadPlan(plan);
    // The download comes after the handlers in the spread, so this one wins.
    return this.#menu.open(plan.name, assignedPlanActions(plan, { ...handlers, download }));
  }

  /** Opens the client's menu for their own plan. */
  openOwn(plan: AssignedPlan, undo: () => unknown): Promise<void> {
    // With undo as the only handler, a completed plan offers Download and Undo, and any other plan
    // just Download.
    return this.openAssigned(plan, { undo });
  }

  /** Opens the menu for a plan of the library. Returns what the user chose; the page does the removal. */
  async openLibrary(workout: WorkoutModel, store?: DuplicatePlan | null): Promise<LibraryPlanResult> {
    // Stays undefined if the user closes the menu, downloads the plan or backs out of a dialog.
    let result: LibraryPlanResult;
    // Must not settle before the chosen act has finished, or the result would be returned too
    // early.
    await this.#menu.open(workout.name, [
      { text: 'Download', icon: 'download-outline', act: () => this.#workouts.downloadPlan(workout) },
      {
        text: 'Duplicate',
        icon: 'copy-outline',
        isShown: Boolean(store),
        act: async () => {
          // The item is hidden without a store; this check also narrows the type for the dialog's
          // input.
          if (!store) return;
          // The dialog calls store itself and closes with the copy only if that succeeded. Its
          // Back button closes it without a value, which leaves the result undefined.
          const stored = await this.#modal.openModal(
            WorkoutDuplicateModal,
            { workout, store },
            'modal-popup',
          );
          if (stored) result = 'duplicated';
        },
      },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        act: async () => {
          const answer = await this.#alert.ask({
            header: 'Remove workout plan',
            message: removalText(workout),
            no: 'Close',
            yes: 'Remove workout plan',
          });
          // Only records the decision; the workout still exists when openLibrary returns.
          if (answer === 'yes') result = 'removed';
        },
      },
    ]);
    return result;
  }
}
