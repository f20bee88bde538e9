/*
 * Shows the categories of one kind in a modal and opens the details modal on top of it to add or
 * edit one. The rows come from the shared services state, which the list reads through its slice
 * function and fills through its load function. A change reported by the details modal is passed
 * on by closing this modal with the same result.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { type ServiceCategory, servicesState } from '../catalogue.state';
import { KIND_TITLES } from '../catalogue.service';
import { type CategorizedType, ServiceCateService } from '../service-cate.service';
import { CategoryDetails } from './category-details.component';

addIcons({ chevronForward });

/**
 * Lists the categories of one kind for editing. It closes after a change, so that the page that opened it
 * reloads.
 */
@Component({
  selector: 'app-manage-categories',
  imports: [IonIcon, ListFrameComponent, ModalFrameComponent, PlainDirective],
  template: `
    <app-modal-frame [title]="texts().title" [isBare]="true">
      <app-list-frame
        [list]="list"
        skeleton="line"
        picture="assets/img/client_workouts_empty.svg"
        [text]="texts().none"
        [action]="texts().add"
        (add)="open()"
      >
        @for (category of list.rows(); track category.id) {
          <button type="button" class="row plain" (click)="open(category)">
            <span class="row-body"><span class="row-title" [plain]="category.name"></span></span>
            <ion-icon class="row-icon" name="chevron-forward" />
          </button>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
})
export class ManageCategories implements OnInit {
  readonly #state = inject(StateService);
  readonly #modal = inject(ModalService);
  readonly #service = inject(ServiceCateService);

  readonly handle = injectModal<{ readonly isUpdate: boolean }>();
  readonly type = input.required<CategorizedType>();
  /**
   * Workout categories have fixed texts. For another kind the title is built from its lowercased
   * name: one titled "Class" would give "Manage class categories".
   */
  protected readonly texts = computed(() => {
    const type = this.type();
    return type === 'workout'
      ? {
          title: 'Manage Workout Categories',
          none: 'No workout categories found',
          add: 'New workout category',
        }
      : {
          title: `Manage ${KIND_TITLES[type].toLowerCase()} categories`,
          none: 'No categories found',
          add: 'New category',
        };
  });
  /**
   * Both entries are functions, so that the type is read when they are called. A required input
   * has no value yet while the fields are initialised, and reading it here would throw.
   */
  protected readonly list = new PagedList({
    slice: () => this.#state.of(servicesState)[this.type()].categoryList,
    load: () => this.#service.getAll(this.type()),
  });

  /**
   * The earliest hook in which the required type input is set, which loading depends on.
   */
  ngOnInit(): void {
    void this.list.enter();
  }

  /**
   * Called without a category by the list's add action, which makes the details modal add a new
   * one.
   */
  protected async open(category?: ServiceCategory): Promise<void> {
    const result = await this.#modal.openModal(CategoryDetails, { type: this.type(), category });
    // The result may be undefined if the details modal was closed without a change; this list then
    // stays open.
    if (result?.isUpdate) await this.handle.dismiss({ isUpdate: true });
  }
}
