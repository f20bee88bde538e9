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
import type { Payer } from './settlement';

addIcons({ alertCircleOutline });

/** In place of a credit. */
const MONEY = -1;

/** What finishing will record for the clients who are still open. */
export interface FinishData {
  /** The service's word for the event. */
  readonly class_type?: string;
  readonly not_finished?: number;
  /** How many of them will count as attended: all, unless the service says otherwise. */
  readonly attended?: number;
  /** Markup. */
  readonly clients_titles?: readonly string[];
  /** Who has a package as well as a membership: what their place costs is for the trainer to say. */
  readonly choices?: readonly PlaceChoice[];
}

interface PlaceChoice {
  readonly id: string;
  readonly name: string;
  /** `renewal` is what the next credit brings about as the last one: "Then renews: …" */
  readonly credits: readonly (Payer & { readonly title: string; readonly renewal?: string })[];
  readonly price: string;
}

/** By place; money is charged where nothing is named. */
export type Payers = Readonly<Record<string, object>>;

/** Says what finishing does to clients who haven't been reconciled, and asks. */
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
        <h2>These clients have a package and a membership. What pays for them?</h2>
        <section class="form-group">
          @for (place of finishData().choices; track place.id) {
            <app-field [isShort]="true" [isSelect]="true">
              <span slot="label" [plain]="place.name"></span>
              <select [ngModel]="chosen()[place.id] ?? 0" (ngModelChange)="choose(place.id, $event)">
                @for (credit of place.credits; track $index) {
                  <option [ngValue]="$index" [plain]="credit.title"></option>
                }
                <option [ngValue]="money">Charge {{ place.price }}</option>
              </select>
              @if (place.credits[chosen()[place.id] ?? 0]?.renewal; as renewal) {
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
    /* Too long to be all red. */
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
  /** By place, which of its credits. The first one unless something else is chosen. */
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

  protected choose(place: string, credit: number): void {
    this.chosen.update((chosen) => ({ ...chosen, [place]: credit }));
  }

  protected readonly onClose = () => {
    const payers = (this.finishData().choices ?? []).flatMap(({ id, credits }) => {
      const credit = credits[this.chosen()[id] ?? 0];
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
