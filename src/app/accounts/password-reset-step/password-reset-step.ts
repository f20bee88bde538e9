/*
 * Holds what the password reset pages share: the services, the typed text, the error mark and the
 * way back to sign-in. A subclass supplies the texts and `submit`, and can call `showError` to
 * mark the answer and explain why in a toast. The mark stays until it is cleared, which
 * `ngOnEnter` does.
 */
import { Directive, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';
import { WriteService } from '@core/data/write.service';
import { ToastService } from '@core/feedback/toast.service';
import { UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { FieldComponent } from '@core/ui/field/field.component';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';

/** Imports of the template that both steps share. */
export const STEP_IMPORTS = [FieldComponent, FormsModule, SignInFrameComponent];

/** Base of the pages for resetting a password. Each asks one question. */
@Directive()
export abstract class PasswordResetStep extends BasePage {
  protected readonly state = inject(StateService);
  protected readonly users = inject(UserService);
  protected readonly writes = inject(WriteService);
  protected readonly toast = inject(ToastService);
  protected readonly nav = inject(NavController);

  abstract readonly label: string;
  abstract readonly button: string;
  readonly lead: string = '';
  readonly inputMode: string = 'text';

  protected readonly text = signal('');
  protected readonly hasError = signal(false);
  /**
   * Follows the app-wide loading state, so loading begun outside this page counts too.
   */
  protected readonly isBusy = computed(() => this.state.globalState.isLoading());

  abstract readonly submit: () => Promise<void>;

  /**
   * Removes only the mark of an earlier error; the typed text stays.
   */
  ngOnEnter(): void {
    this.hasError.set(false);
  }

  readonly gotoSignIn = async (): Promise<void> => {
    await this.nav.navigateBack('/authentication-login');
  };

  /**
   * Has to come after `gotoSignIn`, as fields get their values in order; above it, this would be
   * undefined.
   */
  readonly onBack: () => unknown = this.gotoSignIn;

  protected showError(message: string): void {
    this.hasError.set(true);
    this.toast.danger(message);
  }
}
