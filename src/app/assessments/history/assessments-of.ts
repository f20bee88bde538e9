import { inject } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import type { ClientModel } from '@core/people/client.model';
import { NavService } from '@core/utilities/nav.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { type AssessmentRow, AssessmentService } from '../assessment.service';

/** A client's assessments for a trainer's page. Call this in a field of the page, as it injects services. */
export function assessmentsOf(client: () => ClientModel) {
  const assessments = inject(AssessmentService);
  const nav = inject(NavService);
  const navParams = inject(NavParamsService);
  return {
    list: new PagedList<AssessmentRow>({
      load: ({ page }) => assessments.getByClientId(page, client().id),
      dependsOn: () => client().id,
      pageSize: 20,
    }),
    /** Opens an assessment, or a new one if omitted. */
    open: (assessment: AssessmentRow = {}): void => {
      navParams.state = { assessment, client: client() };
      void nav.navigateForward('/assessment');
    },
  };
}
