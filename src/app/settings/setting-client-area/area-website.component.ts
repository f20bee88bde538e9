/*
 * Shows the stored address of the client area and lets the user change its name or give a website
 * of their own. Typing changes the name in the shared record, while the address shown comes from
 * the settings last received. The button next to the name alternates between unlocking the input
 * and asking the parent to save. A new address from the service locks the input again.
 */
import { Component, computed, linkedSignal, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { copyOutline, createOutline, openOutline, saveOutline } from 'ionicons/icons';
import { copyText } from '@core/device/clipboard';
import { openExternal } from '@core/device/open-external';
import { FORM } from '@core/ui/form';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { AreaSection } from './area-section';

// The template refers to icons by name, such as "copy-outline" for `copyOutline`. A name has to be
// registered before `ion-icon` can find it.
addIcons({ copyOutline, createOutline, openOutline, saveOutline });

/** The address of the client area. The icon next to it saves a new name immediately. */
@Component({
  selector: 'app-area-website',
  imports: [FORM, HelpTipDirective, IonIcon],
  template: `
    <section>
      <h2 class="heading staying">
        Client Area Website
        <ion-icon
          name="help-circle-outline"
          helpTip="This is your unique website address where your clients can access the Client Area"
        />
      </h2>
      <app-field class="address" label="Client Area name">
        <input
          type="text"
          autocapitalize="none"
          autocomplete="off"
          [readonly]="!isEditable()"
          [(ngModel)]="data.webaddr"
        />
        <button
          type="button"
          [attr.aria-label]="isEditable() ? 'Save name' : 'Change name'"
          (click)="onSaveWebAddressClick()"
        >
          <ion-icon [name]="isEditable() ? 'save-outline' : 'create-outline'" />
        </button>
      </app-field>
      <div class="site">
        <span>{{ address() }}</span>
        <button type="button" aria-label="Copy address" (click)="onCopyWebAddress()">
          <ion-icon name="copy-outline" />
        </button>
        <button type="button" aria-label="Open Client Area" (click)="onPreviewWebAddress()">
          <ion-icon name="open-outline" />
        </button>
      </div>
      <app-switch-field
        label="Already have my own website"
        help="Your own website address will be displayed throughout Korvanta e.g in email notifications sent to clients"
        [isOn]="data.hasOwnSite()"
        (isOnChange)="setSwitch('hasOwnSite', $event)"
      />
      @if (data.hasOwnSite()) {
        <app-field class="hanging">
          <input
            type="url"
            aria-label="My own website address"
            autocapitalize="none"
            [(ngModel)]="data.website_custom_url"
          />
        </app-field>
      }
    </section>
  `,
  styleUrl: './area-section.css',
  styles: `
    .address::after {
      background: none;
    }

    .site {
      position: relative;
      display: flex;
      align-items: center;
      min-height: 44px;
      box-sizing: border-box;
      padding: 4px var(--side);
    }

    .site::after {
      position: absolute;
      right: 0;
      bottom: 0;
      left: var(--side);
      height: var(--hairline);
      background: var(--line);
      content: '';
    }

    .site span {
      flex: 1;
      min-width: 0;
      color: var(--text-2);
      font-size: 15px;
      line-height: 20px;
      overflow-wrap: anywhere;
    }

    button {
      display: grid;
      flex: none;
      place-items: center;
      width: 44px;
      height: 44px;
      color: var(--icon);
      font-size: 22px;
    }

    .site button:last-child,
    .address button {
      margin-right: -11px;
    }

    .address button {
      margin-block: -20px 0;
    }
  `,
})
export class AreaWebsiteComponent extends AreaSection {
  /**
   * Carries no value, as the typed name is already in `webaddr` of the shared record.
   */
  readonly saveName = output();

  /**
   * Read from the source and not from the typed name, so copying and opening use the address that
   * exists now. Typing "southside" over "northside" changes nothing here until the source is
   * replaced.
   */
  protected readonly address = computed(() => String(this.source()['siteurl'] ?? ''));
  /** Editing ends when a new name has been saved. */
  protected readonly isEditable = linkedSignal({ source: this.address, computation: () => false });

  protected onSaveWebAddressClick(): void {
    // The first click only unlocks the input; the second one emits and locks it. The check must
    // come before the update, or the unlocking click would ask for a save. It emits even if the
    // name is unchanged; `hasNewName` tells the two cases apart.
    if (this.isEditable()) this.saveName.emit();
    this.isEditable.update((isEditable) => !isEditable);
  }

  /**
   * The result of copying isn't awaited here, so nothing in this class reacts to it.
   */
  protected onCopyWebAddress(): void {
    void copyText(this.address());
  }

  protected onPreviewWebAddress(): void {
    openExternal(this.address());
  }
}
