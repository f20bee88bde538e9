import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';
import { WriteService } from '@core/data/write.service';
import { ToastService } from '@core/feedback/toast.service';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { FieldComponent } from '@core/ui/field/field.component';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';

/** Asks a client for the business whose account the forgotten password opens. */
@Component({
  selector: 'app-authentication-password-reset-client-area',
  imports: [FieldComponent, FormsModule, SignInFrameComponent],
  template: `
    <app-sign-in-frame
      title="Forgot your password?"
      button="Confirm client area name"
      [back]="gotoSignIn"
      (submitted)="confirm()"
    >
      <app-field label="Client Area name" [hasError]="isMissing()">
        <input
          type="text"
          autocomplete="off"
          autocapitalize="off"
          spellcheck="false"
          enterkeyhint="next"
          [disabled]="isBusy()"
          [(ngModel)]="webaddr"
          (ngModelChange)="isMissing.set(false)"
          (keydown.enter)="confirm()"
        />
      </app-field>
      <button type="button" class="text-button" (click)="gotoSignIn()">Back to sign in</button>
    </app-sign-in-frame>
  `,
  styleUrl: '../authentication-password-reset/password-reset.css',
})
export default class AuthenticationPasswordResetAreaPage {
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);
  readonly #toast = inject(ToastService);
  readonly #nav = inject(NavController);

  protected readonly webaddr = signal('');
  protected readonly isMissing = signal(false);
  protected readonly isBusy = computed(() => this.#state.globalState.isLoading());

  readonly gotoSignIn = async (): Promise<void> => {
    await this.#nav.navigateBack('/authentication-login');
  };

  async confirm(): Promise<void> {
    if (this.isBusy()) return;
    const clientArea = this.webaddr().trim();
    this.isMissing.set(!clientArea);
    if (!clientArea) {
      this.#toast.danger('Enter your Client Area name');
      return;
    }
    const known = await this.#writes.runWrite({
      send: () => this.#users.getClientArea(clientArea),
      loader: 'form',
    });
    if (known)
      await this.#nav.navigateForward('/authentication-password-reset', { queryParams: { clientArea } });
  }
}
