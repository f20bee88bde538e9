/*
 * Keeps a text message within the limit for its character set while the user types, pastes or
 * flips the UNICODE switch. The text and the switch are two-way models owned by the parent, and
 * the limit and the credits are derived from them. Both ways of changing the text go through
 * `cutOff`, so the counter and the credits match what is in the field.
 */
import { Component, computed, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline, helpCircleOutline } from 'ionicons/icons';
import { LimitToDirective } from '@core/pipes/limit-to.directive';
import { FieldComponent } from '@core/ui/field/field.component';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { cutOff, smsCredits, smsLimit } from './sms-length';

addIcons({ alertCircleOutline, helpCircleOutline });

const PARTS =
  'A standard single SMS is 160 characters. You can exceed this up to a total of 4 SMS parts for longer messages, but each additional part charges another SMS credit.';
const UNICODE =
  'UNICODE is useful to support Emojis and languages such as Arabic. Maximum length allowed for UNICODE content is 70 characters. Only enable UNICODE to send characters that are not standard characters.';

/** The input for a text message. Cuts off text that is too long, even if pasted, and shows the credits needed. */
@Component({
  selector: 'app-sms-box',
  imports: [FieldComponent, HelpTipDirective, IonIcon, LimitToDirective, SwitchFieldComponent],
  template: `
    <app-field [hasError]="hasError()">
      <textarea
        #field
        id="messaging-form-sms-body"
        rows="4"
        placeholder="Write message…"
        aria-label="SMS text message"
        [limit-to]="limit()"
        [value]="text()"
        (input)="type(field)"
      ></textarea>
    </app-field>
    @if (hasError()) {
      <p class="warning"><ion-icon name="alert-circle-outline" />Please enter SMS text message</p>
    }
    <div class="form-note parts">
      <span>
        Characters used
        <b [class.text-danger]="text().length >= limit()">{{ text().length }}/{{ limit() }}</b>
      </span>
      <span>
        SMS Credits: <b>{{ credits() }}</b> <ion-icon name="help-circle-outline" [helpTip]="parts" />
      </span>
    </div>
    <app-switch-field
      label="Enable UNICODE support"
      [help]="unicode"
      [isOn]="isUnicode()"
      (isOnChange)="change($event)"
    />
    @if (isUnicode()) {
      <p class="form-note">Maximum length allowed for unicode content is 70 characters</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    /* Four lines, until the text is longer. */
    textarea {
      min-height: 96px;
    }

    .parts {
      margin-left: calc(var(--side) - 17px);
    }

    b {
      color: var(--text);
    }

    .parts ion-icon {
      padding: 13px;
      margin: -13px -8px;
      color: var(--icon);
      font-size: 18px;
      vertical-align: -4px;
    }

    .warning {
      margin: 10px var(--side);
    }
  `,
})
export class SmsBoxComponent {
  readonly text = model('');
  /** Undefined until the user taps the switch. */
  readonly isUnicode = model<boolean>();
  /**
   * Decided by the parent. The box shows the error but doesn't check for an empty text itself.
   */
  readonly hasError = input(false);

  protected readonly parts = PARTS;
  protected readonly unicode = UNICODE;
  /**
   * An untouched switch counts as off, as undefined becomes false.
   */
  protected readonly limit = computed(() => smsLimit(Boolean(this.isUnicode())));
  /**
   * Computed from the shortened text, so characters that were cut off cost nothing.
   */
  protected readonly credits = computed(() => smsCredits(this.text().length, Boolean(this.isUnicode())));

  protected type(field: HTMLTextAreaElement): void {
    const text = cutOff(field.value, this.limit());
    // The field is corrected directly because the binding may not do it: if the user types past
    // the limit, the shortened text equals the one already stored, the signal doesn't change and
    // Angular leaves the extra character in the field. Text that fits isn't written back, which
    // leaves the cursor alone.
    if (text !== field.value) field.value = text;
    this.text.set(text);
  }

  /**
   * Applies the new limit at once rather than at the next keystroke.
   */
  protected change(isUnicode: boolean): void {
    // Must come before the update below, as `limit` is derived from it. In the other order, the
    // text would be cut to the old limit.
    this.isUnicode.set(isUnicode);
    // Switching to UNICODE can shorten the text, for instance one of 100 characters when 70 are
    // allowed. Switching back doesn't restore what was removed.
    this.text.update((text) => cutOff(text, this.limit()));
  }
}
