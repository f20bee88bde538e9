/*
 * Connects the page's `ClientForm` to the template that shows it. The state, loading and saving
 * live in that object, which the page creates and passes in, so this component keeps no copy of
 * the answers. Starting to fill in the form goes straight to the object, while clearing is left to
 * the parent through an output.
 */
import { Component, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { PreferenceTableComponent } from '@core/people/client-questions/preference-table.component';
import { Question } from '@core/people/client-questions/question.component';
import { QuestionListComponent } from '@core/people/client-questions/question-list.component';
import { SignatureComponent } from '@core/people/client-questions/signature.component';
import { SafePipe } from '@core/pipes/safe.pipe';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import type { ClientForm } from './client-form';

addIcons({ alertCircleOutline });

/**
 * A client's form: the submitted answers or the questions to fill in, with the matching button. Projected content
 * is shown if the business has turned its form off.
 */
@Component({
  selector: 'app-client-form',
  imports: [
    EmptyStateComponent,
    IonContent,
    IonIcon,
    PreferenceTableComponent,
    Question,
    QuestionListComponent,
    RetryComponent,
    SafePipe,
    SaveFooterComponent,
    SignatureComponent,
    SkeletonComponent,
  ],
  templateUrl: './client-form.component.html',
  styleUrl: './client-form.component.css',
})
export class ClientFormComponent {
  readonly form = input.required<ClientForm>();
  readonly canClear = input(false);
  /**
   * Only an event: nothing in this class resets the submission, so the parent has to act on it.
   */
  readonly clear = output<void>();

  /**
   * An arrow function keeps `this` when the template passes it on as a value. It reads `form()` at
   * the time of the call, so it uses the current form.
   */
  protected readonly fillIn = (): Promise<void> => this.form().fillIn();
}
