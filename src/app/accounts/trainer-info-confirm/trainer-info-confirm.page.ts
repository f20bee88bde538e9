/*
 * Looks up businesses by one of two texts and passes what it finds to the next page. `search`
 * serves both fields: its flag picks the text, the field to mark and the kind of lookup. `#show`
 * then leaves the result in `NavParamsService` and navigates, so nothing of it is in the path.
 */
import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';
import { finalize } from 'rxjs';
import { ToastService } from '@core/feedback/toast.service';
import { type FoundBusiness, UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FieldComponent } from '@core/ui/field/field.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';

/** Lets new clients search for their trainer's business by client area name or business name. */
@Component({
  selector: 'app-trainer-info-confirm',
  imports: [FieldComponent, FormsModule, SignInFrameComponent],
  templateUrl: './trainer-info-confirm.page.html',
  styleUrl: './trainer-info-confirm.page.css',
})
export default class TrainerInfoConfirmPage {
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  readonly #toast = inject(ToastService);
  readonly #nav = inject(NavController);
  readonly #navParams = inject(NavParamsService);

  protected readonly areaName = signal('');
  protected readonly businessName = signal('');
  protected readonly errors = new FieldErrors<'areaName' | 'businessName'>();

  readonly onBack = async (): Promise<void> => {
    await this.#nav.navigateBack('/authentication-login');
  };

  search(isClientArea: boolean): void {
    const { globalState } = this.#state;
    // Ignores a second tap during a search, which would send another request and navigate twice.
    if (globalState.isLoadingScreen()) return;
    // Spaces alone count as empty, and are refused below without a request.
    const searchStr = (isClientArea ? this.areaName() : this.businessName()).trim();
    // Clears both fields, as the last error may have been on the other one.
    this.errors.clear();
    if (!searchStr) {
      this.errors.mark(isClientArea ? 'areaName' : 'businessName');
      const name = isClientArea ? "your trainer's client area name" : 'a business name';
      this.#toast.danger(`Enter ${name} to search for`);
      return;
    }
    // `begin()` runs right here, before the request, and returns the function that `finalize`
    // calls at the end, on success and on error alike.
    this.#users
      .getSignupClientDetails(searchStr, isClientArea, true)
      .pipe(finalize(globalState.begin()))
      .subscribe({
        next: (trainers) => void this.#show(trainers, searchStr, isClientArea),
        // The user has already seen an error message.
        error: () => undefined,
      });
  }

  async #show(trainers: readonly FoundBusiness[], searchStr: string, isClientArea: boolean): Promise<void> {
    // Set before navigating, so that it's there when the next page opens. An empty list is passed
    // on as well.
    this.#navParams.state = { trainers, searchStr, isClientArea };
    await this.#nav.navigateForward('/authentication-trainer-business');
  }
}
