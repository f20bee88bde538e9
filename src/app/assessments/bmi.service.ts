import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { RefusedRead } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { isEqual } from '@core/records/objects';
import type { AssessmentModel } from './assessment.model';
import { AssessmentService } from './assessment.service';
import { measured } from './measures';

/** Lets the service calculate a body mass index in the units of the business. */
@Injectable({ providedIn: 'root' })
export class BmiService {
  readonly #assessments = inject(AssessmentService);
  readonly #loader = inject(LoaderService);
  readonly #toast = inject(ToastService);

  /** Returns an error message for each missing value. */
  missing(assessment: AssessmentModel): readonly string[] {
    const { weight, height } = sizeOf(assessment);
    return [
      ...(weight ? [] : ["You must enter their 'Weight' first"]),
      ...(height ? [] : ["You must enter their 'Height' first"]),
    ];
  }

  isSame(one: AssessmentModel, other: AssessmentModel): boolean {
    return isEqual(sizeOf(one), sizeOf(other));
  }

  /** Resolves to null if the reply has no number, or to undefined if a value is missing or the request failed. */
  async calculate(assessment: AssessmentModel): Promise<number | null | undefined> {
    if (this.missing(assessment).length) return undefined;
    const { weight, height } = sizeOf(assessment);
    try {
      return await this.#loader.during(() => lastValueFrom(this.#assessments.calculateBmi(weight, height)));
    } catch (error) {
      // The user has already seen a message about a broken connection.
      if (error instanceof RefusedRead) this.#toast.danger(error.message || 'Unable to calculate the BMI');
      return undefined;
    }
  }
}

/** Imperial heights are converted to inches. */
export const sizeOf = ({ weight, height, height_f, height_i, mea_imperial }: AssessmentModel) => ({
  weight: measured(weight),
  height: mea_imperial ? measured(height_f) * 12 + measured(height_i) : measured(height),
});
