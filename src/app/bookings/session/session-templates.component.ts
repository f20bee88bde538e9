/*
 * Lists the session templates that can be booked online and closes with the one the client taps,
 * together with the chosen trainer. Four lists load side by side: templates and trainers decide
 * which offers appear, while locations and categories only add a name and a coloured stripe.
 * Changing the trainer filters the loaded offers again without another request. Going back returns
 * the trainer too, but no template.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand, informationCircleOutline } from 'ionicons/icons';
import { Choices } from '@core/data/choices';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { SessionTmpService } from '@app/catalogue/templates/session-tmp.service';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventLocationService } from '@app/events/event-location.service';
import { type SessionOffer, isGivenBy, sessionOffers } from './session-offers';

// The template refers to these icons by name, "chevron-expand" and "information-circle-outline",
// which works only once they are registered.
addIcons({ chevronExpand, informationCircleOutline });

/** For businesses that only offer session templates: the client chooses one, and perhaps the trainer. */
@Component({
  selector: 'app-bookings-session-templates',
  imports: [
    AvatarRandomComponent,
    EmptyStateComponent,
    FormsModule,
    HelpTipDirective,
    IonIcon,
    ModalFrameComponent,
    PlainDirective,
    PricePipe,
    RetryComponent,
    SkeletonComponent,
  ],
  template: `
    <app-modal-frame title="Select a trainer & service" [back]="close">
      <app-retry [lists]="[templates, trainers, locations, categories]" />
      <label class="row trainer">
        <app-avatar-random-component
          [src]="trainer().photo"
          [first]="trainer().first_name"
          [last]="trainer().last_name"
          [isClient]="false"
        />
        <select
          id="session-trainer-selection"
          aria-label="Trainer"
          [disabled]="!trainers.isLoaded()"
          [(ngModel)]="chosen"
        >
          @if (!chosen()) {
            <option value="">Select Trainer...</option>
          }
          @for (one of trainers.rows(); track one.id) {
            <option [value]="one.id" [plain]="one.fullName"></option>
          }
        </select>
        <ion-icon class="row-icon" name="chevron-expand" />
      </label>
      @if (templates.isLoaded()) {
        @for (offer of shown(); track offer.id) {
          <div class="row plain offer" [style.--stripe]="colorOf(offer)">
            <span class="row-body">
              <button
                type="button"
                class="row-title row-opener"
                [plain]="offer.name"
                (click)="close(offer)"
              ></button>
              <span class="row-text parts">
                <span>{{ offer.minutes }} minutes</span>
                @if (locationOf(offer); as location) {
                  <span [plain]="location"></span>
                }
              </span>
              @if (offer.restriction) {
                <span class="row-text only">
                  Restriction: Package/membership
                  <ion-icon name="information-circle-outline" [helpTip]="offer.restriction" />
                </span>
              }
            </span>
            @if (offer.isShowCost) {
              <span class="amount">{{ offer.cost | price }}</span>
            }
          </div>
        } @empty {
          <div class="nothing"><app-empty-state text="No session templates" /></div>
        }
      } @else if (!templates.hasFailed()) {
        <app-skeleton [count]="5" />
      }
    </app-modal-frame>
  `,
  styleUrl: './trainer-row.css',
  styles: `
    .offer {
      min-height: 72px;
      padding-block: 12px;
    }

    .offer::after {
      position: absolute;
      top: 14px;
      bottom: 14px;
      left: 5px;
      width: 4px;
      border-radius: 2px;
      background: var(--stripe);
      content: '';
    }

    /* The rest of the page, below the trainer. */
    .nothing {
      height: calc(100% - 60px);
    }

    .row-title {
      -webkit-line-clamp: none;
    }

    .only ion-icon {
      position: relative;
      z-index: 1;
      padding: 13px;
      margin: -13px;
      color: var(--icon);
      font-size: 18px;
      vertical-align: -4px;
    }
  `,
})
export class BookingsSessionTemplates {
  readonly #categories = inject(EventCategoryService);
  readonly #locations = inject(EventLocationService);
  readonly #templates = inject(SessionTmpService);
  readonly #trainers = inject(TrainerService);
  /**
   * The result the opener receives. It has to check for a template, since going back also resolves
   * with a trainer.
   */
  readonly handle = injectModal<{
    readonly dismissed: true;
    /** Undefined if the client went back. */
    readonly template?: SessionOffer;
    /** Empty if the client hasn't chosen one. */
    readonly trainerId: string;
  }>();

  /** The trainer selected initially; empty for all. */
  readonly trainerId = input('');

  /**
   * Writable, so the select can bind to it, yet it starts from the input and returns to the
   * input's value whenever that changes.
   */
  protected readonly chosen = linkedSignal(() => this.trainerId());
  /**
   * The refresh is awaited first, so that getAll runs only after it has finished. Templates that
   * clients can't book are dropped here and never reach the page.
   */
  protected readonly templates = new Choices('session templates', async () => {
    await this.#templates.refreshStorage();
    return sessionOffers(await this.#templates.getAll());
  });
  /**
   * The rows serve two purposes: they fill the select, and they tell shown which trainers can
   * still give a session.
   */
  protected readonly trainers = new Choices('trainers', async () =>
    this.#trainers.getAllActiveTrainer(await this.#trainers.getAll()),
  );
  /**
   * The offers don't wait for the locations or categories; a row gains its location and colour
   * when these arrive.
   */
  protected readonly locations = new Choices('locations', () => this.#locations.getAll());
  protected readonly categories = new Choices('categories', () => this.#categories.getAll());

  /**
   * Falls back to a placeholder trainer when none is chosen or the id is not among the loaded
   * rows, so the avatar has an object to read from at all times.
   */
  protected readonly trainer = computed(
    () =>
      this.#trainers.getById(this.trainers.rows(), this.chosen()) ??
      new TrainerModel(TrainerModel.NO_ASSIGNED_TRAINER),
  );
  /** Without those whose trainers have all been deactivated. */
  protected readonly shown = computed(() => {
    // The check against all trainers needs their list. Before it has loaded, an empty choice leads
    // to the id '' below, which isGivenBy accepts for every offer, so nothing is hidden too early.
    const isOpen = !this.chosen() && this.trainers.isLoaded();
    const ids = isOpen ? this.trainers.rows().map(({ id }) => id) : [this.chosen()];
    // One matching trainer is enough. With trainers 1 and 2 loaded, an offer limited to trainer 7
    // disappears, while one without trainers stays. If the loaded list is empty there is no id to
    // match, and no offer is shown.
    return this.templates.rows().filter((offer) => ids.some((id) => isGivenBy(offer, id)));
  });

  constructor() {
    closeWithPage(this.handle);
    // None of the loads reads the input, so they can start in the constructor, before it is set.
    // They aren't awaited; the template hands the same four lists to the retry component.
    for (const list of [this.templates, this.trainers, this.locations, this.categories]) void list.load();
  }

  /**
   * An empty name leaves out the location, since the template tests the result before showing it.
   */
  protected locationOf({ location_id }: SessionOffer): string {
    return this.#locations.getNameById(this.locations.rows(), location_id);
  }

  /**
   * Null for an unknown category, and also until the categories have loaded; Angular then leaves
   * the --stripe property unset.
   */
  protected colorOf({ category_id }: SessionOffer): string | null {
    return this.#categories.getById(this.categories.rows(), category_id)?.color ?? null;
  }

  /**
   * An arrow function, because the template passes it to the frame as a value and it must keep its
   * this. The frame's back and a tap on an offer both end here.
   */
  protected readonly close = (template?: SessionOffer): Promise<boolean> =>
    this.handle.dismiss({ dismissed: true, trainerId: this.chosen(), ...(template && { template }) });
}
