/*
 * Lets the user pause a membership, either open-ended or between two days taken from its payment
 * periods. The periods load on start, pauseChoices turns them into selectable days, and the range
 * starts from those choices and is then edited by the range component. Saving checks the order of
 * the days, shows a warning that can stop it, and sends the pause with the ids of the first and
 * last day. The modal closes with a result that reports changes only after a successful save.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import {
  PAUSE_BACKWARDS_MESSAGE,
  PAUSE_DATE_FORMAT,
  type PauseRange,
  isPauseBackwards,
  initialRange,
} from '@core/ui/pause-range/pause-range';
import { PauseRangeComponent } from '@core/ui/pause-range/pause-range.component';
import { periodText } from '@core/ui/period-row/period-text';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import type { ClientMembershipModel } from '../client-membership.model';
import { MembershipPeriodModel } from '../membership-period.model';
import { pauseChoices } from '../membership-periods';
import { MembershipService } from '../membership.service';
import { unpaidQuestion } from '../kept-bookings';

addIcons({ informationCircleOutline });

/** Pauses a client's membership, either from now on or for some of its payment periods. */
@Component({
  selector: 'app-membership-pause-component',
  imports: [
    IonIcon,
    ModalFrameComponent,
    PauseRangeComponent,
    PlainDirective,
    RetryComponent,
    SaveFooterComponent,
    SkeletonComponent,
  ],
  template: `
    <app-modal-frame title="Pause membership">
      @if (pauseDurationStr()) {
        <p class="info danger">
          <ion-icon name="information-circle-outline" />
          <span>
            This membership is already set to pause from {{ pauseDurationStr() }} but you can over-ride it
            below
          </span>
        </p>
      }
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          Are you sure you want to pause this membership for <b [plain]="client().shownName"></b>?<br />
          No charges or payments will be added while paused, nor will any allocated credits be available for
          <b [plain]="client().shownName"></b>. You can resume the membership any time starting from the next
          period/cycle.
        </span>
      </p>
      <app-retry [lists]="[periods]" />
      @if (periods.isLoaded()) {
        <app-pause-range [choices]="choices()" [(range)]="range" />
      } @else if (!periods.hasFailed()) {
        <app-skeleton kind="lines" [count]="1" />
      }
      <app-save-footer slot="foot" text="Accept & continue" [disabled]="!periods.isLoaded()" [save]="save" />
    </app-modal-frame>
  `,
})
export class MembershipPauseComponent implements OnInit {
  readonly #memberships = inject(MembershipService);
  readonly #toast = inject(ToastService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly membership = input.required<ClientMembershipModel>();
  readonly client = input.required<ClientModel>();

  /**
   * Both dates are needed. With just one of them set the text is empty, and the notice about an
   * existing pause stays hidden.
   */
  protected readonly pauseDurationStr = computed(() => {
    const { pause_date_from: from, pause_date_to: to } = this.membership();
    return from && to ? periodText(from, to, PAUSE_DATE_FORMAT) : '';
  });
  /**
   * The request needs the membership's id, a required input that can't be read during
   * construction. The loader therefore runs from ngOnInit.
   */
  protected readonly periods = new Choices('payment periods', async () =>
    rowsOf(await lastValueFrom(this.#memberships.getPaymentPeriods(this.membership().id))).map(
      (row) => new MembershipPeriodModel(row),
    ),
  );
  /**
   * Follows both the loaded periods and the membership, so the days and the preselected pause are
   * worked out again when either changes.
   */
  protected readonly choices = computed(() => pauseChoices(this.periods.rows(), this.membership()));
  /**
   * Null stands for a pause without chosen days. The range component may overwrite the value, but
   * a recomputation of the choices, such as after the periods load, resets it to the initial
   * range.
   */
  protected readonly range = linkedSignal<PauseRange | null>(() => initialRange(this.choices()));

  ngOnInit(): void {
    void this.periods.load();
  }

  protected readonly save = async (): Promise<void> => {
    const { id } = this.membership();
    // Taken once, before anything is awaited. What is checked below is then also what is sent,
    // even if the form changes while the warning is open.
    const [range, { from, to }] = [this.range(), this.choices()];
    // Comes before the warning, so the user isn't asked to confirm a range that will be turned
    // down. Without a range there is no order to check.
    if (range && isPauseBackwards(this.choices(), range)) {
      this.#toast.danger(PAUSE_BACKWARDS_MESSAGE);
      return;
    }
    // A falsy answer ends the save before any request, with the modal and the chosen range left as
    // they are.
    if (!(await this.#memberships.openWaringBeforeSave(id, 'pausing the membership'))) return;
    // Without a range the first day of each list is used. If from holds today and period 7, and to
    // holds periods 6 and 7, then today's id and "6" are sent. An empty list gives undefined.
    const [first, last] = range ? [range.pauseFrom, range.pauseTo] : [from[0]?.id, to[0]?.id];
    const saved = await this.#memberships.changePeriod({
      // May run with answers to the question about unpaid bookings. They are spread after
      // ask_booked and so take precedence over it. The second argument tells the service whether
      // days were chosen.
      send: (answers) =>
        this.#memberships.pauseClientMembership(id, range !== null, first, last, {
          ask_booked: 1,
          ...answers,
        }),
      ok: 'Membership has been successfully paused',
      refused: 'Unable to pause membership',
      questionIn: unpaidQuestion('Pause membership', 'Pause'),
    });
    if (saved) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
