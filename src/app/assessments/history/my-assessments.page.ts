/*
 * Lists the signed-in client's assessments, 20 to a page, and opens the tapped one on a page of
 * its own. The list depends on the client's id, which the session already supplies, so it can load
 * before the whole record has arrived. The tapped assessment travels through the navigation state,
 * not the address.
 */
import { Component, inject } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { AssessmentModel } from '../assessment.model';
import { AssessmentService } from '../assessment.service';
import { ownClient } from '../own-client';
import { AssessmentHistoryComponent } from './assessment-history.component';

/** The signed-in client's assessments. */
@Component({
  selector: 'app-my-assessments',
  imports: [AssessmentHistoryComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Assessments" [back]="onBack" />
    <app-assessment-history [client]="own.client()" [list]="list" (openAssessment)="openAssessment($event)" />
  `,
})
export default class MyAssessmentsPage extends BasePage {
  readonly #assessments = inject(AssessmentService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);

  protected readonly own = ownClient();
  protected readonly list = new PagedList<AssessmentModel>({
    load: ({ page }) => this.#assessments.getClientAssessments(page),
    // Loading the whole record keeps the same id, so it doesn't change this dependency.
    dependsOn: () => this.own.client().id,
    pageSize: 20,
  });

  async ngOnEnter(): Promise<void> {
    // Not awaited, so a slow client record doesn't hold up the list.
    void this.own.load();
    await this.list.enter();
  }

  protected openAssessment(assessment: AssessmentModel): void {
    // Must be set before navigating, as the next page reads it on entry.
    this.#navParams.state = { assessment };
    void this.#nav.navigateForward('/my-assessment');
  }

  protected readonly onBack = (): unknown => this.#nav.navigateBack('/tabs/more');
}
