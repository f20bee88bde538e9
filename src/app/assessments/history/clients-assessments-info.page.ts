/*
 * Connects the shared assessment list to the client that is open: one object made from `client`
 * supplies the list, and its `open` serves both events, without an argument for a new assessment
 * and with the tapped one otherwise.
 */
import { Component } from '@angular/core';
import { ClientPage } from '@core/page/client-page';
import { AssessmentHistoryComponent } from './assessment-history.component';
import { assessmentsOf } from './assessments-of';

/** The "Assessments" tab of the open client's training. */
@Component({
  selector: 'app-clients-assessments-info',
  imports: [AssessmentHistoryComponent],
  template: `
    <app-assessment-history
      action="New assessment"
      [client]="client()"
      [hasBanner]="false"
      [list]="assessments.list"
      (add)="assessments.open()"
      (openAssessment)="assessments.open($event)"
    />
  `,
})
export default class ClientsAssessmentsInfoPage extends ClientPage {
  protected readonly assessments = assessmentsOf(this.client);

  protected onClientEnter(): Promise<void> {
    return this.assessments.list.enter();
  }
}
