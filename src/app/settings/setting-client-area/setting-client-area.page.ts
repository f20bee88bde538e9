import { Component, inject, signal, viewChild } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { BasePage } from '@core/page/base-page';
import { ClientAreaSettingsModel } from '@core/people/client-area-settings.model';
import { ClientAreaService } from '@core/people/client-area.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { FormSetup } from '@app/forms/form-setup/form-setup.component';

/** How the business sets up its client area: so far, the form that its clients fill in. */
@Component({
  selector: 'app-setting-client-area',
  imports: [EditorFrameComponent, FormSetup, RetryComponent],
  template: `
    <app-editor-frame title="Client Area" [back]="back" [canSave]="setup()?.canSave() ?? false" [save]="save">
      <app-retry [lists]="[stored]" />
      @if (stored.isLoaded()) {
        <app-form-setup [(settings)]="settings" />
      }
    </app-editor-frame>
  `,
})
export default class SettingClientAreaPage extends BasePage {
  readonly #area = inject(ClientAreaService);
  readonly #loader = inject(LoaderService);
  readonly #navParams = inject(NavParamsService);

  protected readonly settings = signal<ClientAreaSettingsModel | null>(null);
  protected readonly setup = viewChild(FormSetup);
  protected readonly stored = new Choices('settings of your client area', () => this.#read());
  /** To a client's form, for which there was none yet, or to the menu. */
  protected readonly back = (): unknown => this.isOnTop() && this.#navParams.goBack('/setting-menu');

  async ngOnEnter(): Promise<void> {
    await this.#loader.during(this.stored.load);
  }

  protected readonly save = async (): Promise<void> => {
    if (await this.setup()?.save('Client Area settings have been saved')) await this.back();
  };

  async #read(): Promise<readonly ClientAreaSettingsModel[]> {
    const reply = await lastValueFrom(this.#area.getClientAreaSettings());
    const settings = new ClientAreaSettingsModel(payloadOf<object>(reply));
    this.settings.set(settings);
    return [settings];
  }
}
