/*
 * Asks the user to confirm, sends the delete request through the write service and reports the
 * outcome as a boolean. The texts for success and refusal are fixed here, so callers only need to
 * act on the result.
 */
import { Injectable, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { markup } from '@core/records/markup';
import type { AssessmentCustomField } from '../assessment.model';
import { AssessmentService } from '../assessment.service';

/** Removes a custom field from all assessments. */
@Injectable({ providedIn: 'root' })
export class CustomFieldRemoval {
  readonly #assessments = inject(AssessmentService);
  readonly #writes = inject(WriteService);

  async remove({ id, name }: AssessmentCustomField): Promise<boolean> {
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove custom field',
        message: markup`If you remove '${name}', it will also be removed for all other<br/>client assessments that may be using this field and have previous data stored. Are you sure you want to permanently remove this?`,
      },
      // Runs only when the write service calls it. A null or undefined id is sent as an empty
      // string.
      send: () => this.#assessments.deleteCustomField(id ?? ''),
      rule: 'result',
      ok: 'Custom field has been removed successfully',
      refused: 'Unable to remove custom field',
      ignoresServiceText: true,
    });
    // Only null counts as not removed. An empty reply object still gives true.
    return removed !== null;
  }
}
