import { Component, computed, inject } from '@angular/core';
import { map } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { PagedList } from '@core/data/paged-list';
import { payloadOf } from '@core/data/read-reply';
import { ClientPage } from '@core/page/client-page';
import { BusinessService } from '@core/people/business.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { packageCards } from '../package-cards';
import { type ClientPackageModel, PackageModel } from '../package.model';
import { PackageClientItem } from '../package-client-item/package-client-item.component';
import { PackageService } from '../package.service';

const PACKAGE_TABS = [
  { key: PackageModel.ACTIVE_MODE, title: 'Active' },
  { key: PackageModel.HISTORY_MODE, title: 'History' },
] as const;

/** The packages that a client holds, and those that are over. Here the business sells them another one. */
@Component({
  selector: 'app-clients-packages',
  imports: [ListFrameComponent, PackageClientItem, SegmentComponent],
  template: `
    <app-list-frame
      [list]="list()"
      skeleton="facts"
      picture="assets/img/packages_empty.svg"
      [text]="'No ' + tab() + ' packages found'"
      [action]="isAllowAdd ? 'Add package' : ''"
      (add)="onAssign()"
    >
      <app-segment
        slot="above"
        [isSwitch]="true"
        [options]="tabs"
        [chosen]="tab()"
        (chosenChange)="onTabChange($event)"
      />
      @for (held of list().rows(); track held.id) {
        <app-package-client-item [package]="held" [client]="client()" [isActive]="tab() === 'active'" />
      }
    </app-list-frame>
  `,
})
export default class ClientsPackagesPage extends ClientPage {
  readonly #categories = inject(ServiceCateService);
  readonly #packages = inject(PackageService);

  protected readonly tabs = PACKAGE_TABS;
  protected readonly isAllowAdd = inject(BusinessService).trainerAllowed(
    TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
  );
  readonly #lists = { active: this.#listOf('active'), history: this.#listOf('history') };
  protected readonly tab = computed(() => this.state.clientsState.management.packages.activeTab());
  protected readonly list = computed(() => this.#lists[this.tab()]);

  protected onClientEnter(): Promise<void> {
    return this.list().enter();
  }

  protected onTabChange(tab: 'active' | 'history' | null): void {
    this.state.clientsState.management.packages.activeTab.set(tab ?? 'active');
    void this.list().enter();
  }

  protected onAssign(): void {
    void this.#categories.getServiceCategories('package', 'services-package-list', this.client());
  }

  #listOf(mode: 'active' | 'history'): PagedList<ClientPackageModel> {
    const isActive = mode === 'active';
    return new PagedList<ClientPackageModel>({
      slice: () => this.state.clientsState.management.packages[mode],
      load: () =>
        this.#packages
          .getClientPackages(this.client().id, isActive)
          .pipe(map((reply) => packageCards(payloadOf(reply), isActive))),
    });
  }
}
