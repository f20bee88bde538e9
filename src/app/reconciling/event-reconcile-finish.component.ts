import { Component, computed, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { markup } from '@core/records/markup';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { FORM } from '@core/ui/form';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { DeductedCredit } from './settlement';

addIcons({ alertCircleOutline });

/** The option for charging money instead of a credit. */
const MONEY = -1;

/** What finishing will record for the clients not reconciled yet. */
export interface FinishData {
  /** The service's word for the event. */
  readonly class_type?: string;
  readonly not_finished?: number;
  /** Number of clients counted as attended; all of them if absent. */
  readonly attended?: number;
  /** Markup. */
  readonly clients_titles?: readonly string[];
  /** Spots of clients with both a package and a membership: the trainer picks which one pays. */
  readonly choices?: readonly SpotChoice[];
}

interface SpotChoice {
  readonly id: string;
  readonly name: string;
  /** `renewal` says what using up the last credit triggers: "Then renews: …" */
  readonly credits: readonly (DeductedCredit & { readonly title: string; readonly renewal?: string })[];
  /** Index of the credit that pays unless the trainer chooses another, or -1 for money. */
  readonly suggested: number;
  readonly price: string;
}

/** Keyed by spot id. Spots without an entry are charged money. */
export type Payers = Readonly<Record<string, object>>;

/** Shows what finishing does to the clients not reconciled yet, and asks for confirmation. */
@Component({
  selector: 'app-event-reconcile-finish-component',
  imports: [FORM, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="title()">
      <p class="notice">
        <ion-icon name="alert-circle-outline" />
        <span [innerHTML]="notice() | safe"></span>
      </p>
      @if (finishData().choices?.length) {
        <h2>How should clients with both a package and a membership pay?</h2>
        <section class="form-group">
          @for (spot of finishData().choices; track spot.id) {
            <app-field [isShort]="true" [isSelect]="true">
              <span slot="label" [plain]="spot.name"></span>
              <select
                [ngModel]="chosen()[spot.id] ?? spot.suggested"
                (ngModelChange)="choose(spot.id, $event)"
              >
                @for (credit of spot.credits; track $index) {
                  <option [ngValue]="$index" [plain]="credit.title"></option>
                }
                <option [ngValue]="money">Charge {{ spot.price }}</option>
              </select>
              @if (spot.credits[chosen()[spot.id] ?? spot.suggested]?.renewal; as renewal) {
                <p slot="under" class="form-note">{{ renewal }}</p>
              }
            </app-field>
          }
        </section>
      }
      @if (finishData().clients_titles?.length) {
        <h2>The following will apply if you continue:</h2>
        <ul>
          @for (client of finishData().clients_titles; track $index) {
            <li class="row plain" [innerHTML]="client | safe"></li>
          }
        </ul>
      }
      <app-save-footer slot="foot" text="Finish reconciling all clients" [save]="onClose" />
    </app-modal-frame>
  `,
  styles: `
    /* Only the icon is red: the text is too long for that. */
    .notice {
      display: flex;
      gap: 8px;
      padding: 16px var(--side);
      font-size: 15px;
      line-height: 20px;
    }

    ion-icon {
      flex: none;
      color: var(--danger);
      font-size: 20px;
    }

    h2 {
      padding: 8px var(--side);
      font: 700 16px/21px var(--ion-font-family);
    }

    ul {
      padding: 0;
      margin: 0;
      list-style: none;
    }

    li {
      min-height: 48px;
    }
  `,
})
export class EventReconcileFinishComponent {
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm: true;
    readonly payers: Payers;
  }>();

  readonly finishData = input<FinishData>({});
  protected readonly money = MONEY;
  /** Index of the chosen credit by spot id, where the trainer has changed it. */
  protected readonly chosen = signal<Readonly<Record<string, number>>>({});
  protected readonly title = computed(() => `Finish reconciling the ${this.finishData().class_type ?? ''}`);
  protected readonly notice = computed(() => {
    const { not_finished = 0, attended = not_finished, class_type } = this.finishData();
    const who = attended === not_finished ? 'they' : `${attended} of them`;
    const marked = attended ? `${who} will be marked as 'Attended' and ` : '';
    return markup`You haven't finished reconciling ${not_finished} of the clients in this ${class_type}. If you continue ${marked}no manual payment will be recorded.`;
  });

  constructor() {
    closeWithPage(this.handle);
  }

  protected choose(spotId: string, credit: number): void {
    this.chosen.update((chosen) => ({ ...chosen, [spotId]: credit }));
  }

  protected readonly onClose = () => {
    const payers = (this.finishData().choices ?? []).flatMap(({ id, credits, suggested }) => {
      const credit = credits[this.chosen()[id] ?? suggested];
      if (!credit) return [];
      const { client_package_id, client_membership_id: membership_owing_id } = credit;
      return [[id, { client_package_id, membership_owing_id }]];
    });
    return this.handle.dismiss({
      dismissed: true,
      isConfirm: true,
      payers: Object.fromEntries(payers) as Payers,
    });
  };
}
