/*
 * Lists the nutrition plans of the client whose email is in the address, and opens one as a
 * preview on a click. Entering the page loads the list. The preview is handed a function that
 * opens the same modal for editing, and a result with `isUpdate` from either one reloads the list.
 */
import { Component, inject } from '@angular/core';
import { NutritionPlanModel } from '@app/nutrition/nutrition-plan.model';
import { NutritionService } from '@app/nutrition/nutrition.service';
import { NutritionDetailsModal } from '@app/nutrition/plan/nutrition-details/nutrition-details.component';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { ClientService } from '@core/people/client.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { lastValueFrom } from 'rxjs';

/** What a client eats on which day, until the page that lists it is there: `/nutrition?client=client@example.com`. */
@Component({
  selector: 'app-client-nutrition',
  imports: [ListFrameComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Nutrition" />
    <app-list-frame [list]="list">
      @for (plan of list.rows(); track plan.nutrition_assign_id) {
        <button type="button" class="row plain" (click)="open(plan)">
          {{ plan.name }}, {{ plan.assigned_date }}
        </button>
      }
    </app-list-frame>
  `,
})
export default class ClientNutritionPage extends BasePage {
  readonly #clients = inject(ClientService);
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);
  protected readonly list = new PagedList({
    // If no client matches, the request goes out with an empty id.
    load: async () => lastValueFrom(this.#nutritions.getClientNutritions((await this.#client())?.id ?? '')),
    record: NutritionPlanModel,
    idOf: ({ nutrition_assign_id }) => nutrition_assign_id,
  });

  /**
   * Reads the address and looks through the clients anew on each call, so nothing is kept between
   * loading the list and editing.
   */
  async #client() {
    const email = new URLSearchParams(location.search).get('client');
    return (await this.#clients.getAll()).find((client) => client.email === email);
  }

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected async open(nutrition: NutritionPlanModel): Promise<void> {
    // The client is looked up only once this runs, so the preview opens without waiting for it. An
    // edit reloads the list by itself, whatever the preview returns later.
    const edit = async () =>
      this.#changed(
        this.#modal.openModal(NutritionDetailsModal, { nutrition, client: await this.#client() }),
      );
    const inputs = { nutrition, isPreview: true, noEdit: true, clientManage: true, openEditNutrition: edit };
    await this.#changed(this.#modal.openModal(NutritionDetailsModal, inputs));
  }

  /**
   * A modal that closes without a result gives undefined, which leaves the list as it is.
   */
  async #changed(result: Promise<{ readonly isUpdate?: true } | undefined>): Promise<void> {
    if ((await result)?.isUpdate) await this.list.reload();
  }
}
