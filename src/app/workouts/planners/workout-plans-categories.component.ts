/*
 * Chooses between two views of the planner's plans tab, depending on whether the loaded category
 * list is empty. With categories, tapping a row opens the listing page for its id. Without them,
 * the embedded plan list takes over, and its events lead back here to manage or refresh
 * categories. The categories live in shared state, so the list can have rows from before this
 * component existed.
 */
import { Component, inject, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward, menuOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { NavService } from '@core/utilities/nav.service';
import { servicesState } from '@app/catalogue/catalogue.state';
import { ManageCategories } from '@app/catalogue/category-manager/manage-categories.component';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { OTHERS, WorkoutPlans } from './workout-plans.component';

addIcons({ chevronForward, menuOutline });

/** The categories of workout plans, or the plans themselves if there are no categories. */
@Component({
  selector: 'app-workout-plans-categories',
  imports: [IonIcon, ListFrameComponent, PlainDirective, WorkoutPlans],
  template: `
    @if (list.isLoaded() && list.isEmpty()) {
      <app-workout-plans [showCatButton]="true" (openCategoriesManage)="manage()" (pulled)="list.refresh()" />
    } @else {
      <app-list-frame
        [list]="list"
        skeleton="line"
        action="Manage categories"
        icon="menu-outline"
        (add)="manage()"
      >
        @for (category of list.rows(); track category.id) {
          <button type="button" class="row plain" (click)="open(category.id)">
            <span class="row-body"><span class="row-title" [plain]="category.name"></span></span>
            <ion-icon class="row-icon" name="chevron-forward" />
          </button>
        }
      </app-list-frame>
    }
  `,
  styleUrl: '../fills-page.css',
})
export class WorkoutPlansCategories {
  readonly #categories = inject(ServiceCateService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);

  /**
   * Optional, because the plan list exists only while the loaded category list is empty.
   */
  protected readonly plans = viewChild(WorkoutPlans);
  protected readonly list = new PagedList({
    slice: () => this.#state.of(servicesState).workout.categoryList,
    load: () => this.#categories.getAll('workout'),
    // "Other" is added only next to real categories: two become three rows, while none stay none.
    // Adding it to an empty list would keep the template from showing the plans directly.
    arrange: (categories) => (categories.length ? [...categories, { id: OTHERS, name: 'Other' }] : []),
    isQuiet: true,
  });

  /**
   * Done on creation, before `enter` is called, so that the first visit doesn't settle for
   * categories already in the shared state.
   */
  constructor() {
    // The categories may have been changed on the website since.
    this.#state.markStale(this.#state.of(servicesState).workout.categoryList);
  }

  /**
   * `plans()` is read before the categories have finished loading. If the plan list appears only
   * afterwards, it isn't entered here but loads itself in its `ngOnInit`.
   */
  async enter(): Promise<void> {
    await Promise.all([this.list.enter(), this.plans()?.enter()]);
  }

  protected open(id: string): void {
    void this.#nav.navigateForward(['/workout-planner/workouts-by-categories', id]);
  }

  /**
   * Reloading can also switch the view, for example when the first category was added or the last
   * one removed.
   */
  protected async manage(): Promise<void> {
    const result = await this.#modal.openModal(ManageCategories, { type: 'workout' });
    if (result?.isUpdate) await this.list.reload();
  }
}
