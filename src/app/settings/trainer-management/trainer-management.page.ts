/*
 * Shows the trainers in two tabs, active and deactivated, and opens the page of the one that is
 * tapped. A single paged list holds the trainers of both tabs: it loads them through the trainer
 * service, and its arrange step picks those of the chosen tab and sorts them. Adding a trainer
 * uses the same route as opening one, and is offered only to users with the right to manage
 * trainers.
 */
import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import type { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { MANAGE_TRAINERS } from './rights';
import { ShownTrainers } from './shown-trainers';

// The template refers to this icon by name, which works only once it is registered.
addIcons({ chevronForward });

type Tab = 'active' | 'deactivated';

/** The trainers of the business, with the owner first. */
@Component({
  selector: 'app-trainer-management',
  imports: [
    AvatarRandomComponent,
    IonIcon,
    ListFrameComponent,
    PageHeaderComponent,
    PlainDirective,
    SegmentComponent,
  ],
  template: `
    <app-page-header title="Trainer management" [back]="back">
      <app-segment slot="below" [options]="tabs" [(chosen)]="activeTab" />
    </app-page-header>
    <app-list-frame
      [list]="list"
      text="No deactivated trainers"
      [action]="canManage ? 'New Trainer' : ''"
      (add)="onAddTrainer()"
    >
      @for (trainer of list.rows(); track trainer.id) {
        <button type="button" class="row" (click)="open(trainer.id)">
          <app-avatar-random-component
            [src]="trainer.photo"
            [first]="trainer.first_name"
            [last]="trainer.last_name"
            [color]="trainer.avatar_color"
          />
          <span class="row-body">
            <span class="row-title" [plain]="trainer.fullName"></span>
            @if (trainer.is_owner) {
              <span class="row-text">Account Owner</span>
            }
          </span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
})
export default class TrainerManagement extends BasePage {
  readonly #nav = inject(NavService);
  readonly #trainers = inject(TrainerService);

  /**
   * Read once when the page is created. Without the right, the template passes an empty action to
   * the list.
   */
  protected readonly canManage = inject(BusinessService).trainerAllowed(MANAGE_TRAINERS);
  /**
   * With null, arrange shows the active trainers, as it only compares with 'deactivated'.
   */
  protected readonly activeTab = signal<Tab | null>('active');
  protected readonly tabs = [
    { key: 'active', title: 'Active' },
    { key: 'deactivated', title: 'Deactivated' },
  ] as const;
  /**
   * The owner's flag counts as 1 and the others as 0, so b minus a puts the owner first. The sort
   * is stable and keeps the loaded order of the rest.
   */
  protected readonly list = new PagedList<TrainerModel>({
    slice: inject(ShownTrainers).slice,
    load: () => this.#getTrainers(),
    arrange: (trainers) =>
      trainers
        .filter(({ is_deactivated }) => is_deactivated === (this.activeTab() === 'deactivated'))
        .toSorted((a, b) => Number(b.is_owner) - Number(a.is_owner)),
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  /**
   * An arrow function, because the template hands it to the header as a value and it still needs
   * this page as its context.
   */
  protected readonly back = (): void => {
    void this.#nav.navigateBack('/setting-menu');
  };

  /**
   * The word 'create' takes the place of an id in the route.
   */
  protected onAddTrainer(): void {
    this.open('create');
  }

  protected open(id: string): void {
    void this.#nav.navigateForward(`/trainer-management/${id}`);
  }

  /** Reloads the stored list, which other pages use too. */
  async #getTrainers(): Promise<readonly TrainerModel[]> {
    // Has to finish before getAll, which would otherwise return the list from before the reload.
    // If it fails, the error goes on to the list.
    await this.#trainers.refreshStorage();
    return this.#trainers.getAll();
  }
}
