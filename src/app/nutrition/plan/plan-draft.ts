import { type WritableSignal, effect, inject, signal, untracked } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { Drafts } from '@core/session/drafts';
import { NutritionMealModel } from '../nutrition-plan.model';
import { type Meal, type PlanForm, toMeals } from './plan-form';

interface Stored {
  readonly form: PlanForm;
  readonly meals: readonly object[];
}

interface Editor {
  readonly form: WritableSignal<PlanForm>;
  readonly meals: WritableSignal<readonly Meal[]>;
  /** Tells the plan from others. */
  readonly of: () => string;
  /** All is there that can be changed. */
  readonly isOpen: () => boolean;
  readonly isChanged: () => boolean;
}

/**
 * Keeps what is written in the editor of a plan until it is saved: the phone may ring, or the session end. Who opens the editor
 * the next time can go on from there. Make it in a field.
 */
export class PlanDraft {
  readonly #alert = inject(AlertService);
  readonly #drafts = new Drafts<Stored>('nutrition plan');
  readonly #isKept = signal(false);

  constructor(private readonly editor: Editor) {
    effect(() => {
      if (editor.isOpen()) void untracked(() => this.#resume());
    });
    effect(() => {
      const [form, meals, isChanged] = [editor.form(), editor.meals(), editor.isChanged()];
      untracked(() => {
        if (isChanged) this.#keep(form, meals);
        else if (this.#isKept()) this.drop();
        this.#isKept.set(isChanged);
      });
    });
  }

  drop(): void {
    this.#drafts.drop(this.editor.of());
  }

  #keep(form: PlanForm, meals: readonly Meal[]): void {
    const stored = meals.map(({ name, note, foods }) => ({
      name,
      note,
      items: foods.map(({ food }) => food),
    }));
    this.#drafts.keep(this.editor.of(), { form, meals: stored });
  }

  async #resume(): Promise<void> {
    const draft = this.#drafts.find(this.editor.of());
    if (!draft) return;
    const answer = await this.#alert.ask({
      header: 'Unsaved nutrition plan',
      message:
        'You have already worked on this nutrition plan, but not saved it. Do you want to go on from there?',
    });
    if (answer === 'no') this.drop();
    if (answer !== 'yes') return;
    const meals = draft.meals.map((meal) => new NutritionMealModel(meal));
    this.editor.form.set(draft.form);
    this.editor.meals.set(toMeals(meals, []));
  }
}
