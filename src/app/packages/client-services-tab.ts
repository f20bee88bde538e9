/*
 * Runs the two tabs, active and history, that the package and membership pages share. A subclass
 * supplies the stored slices, the request and the kind of service, and this class builds a paged
 * list for each tab on top of them. The chosen tab is kept in the state rather than in the page,
 * and `list` follows it, so a tab change only has to set the state and then enter the list.
 */
import { Directive, computed, inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { PagedList } from '@core/data/paged-list';
import { ClientPage } from '@core/page/client-page';
import { BusinessService } from '@core/people/business.service';
import { PackageModel } from '@app/catalogue/package.model';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import type { ClientItemsState } from './packages.state';

type Tab = 'active' | 'history';

/** Base of the tabs with a client's packages or memberships, where the business can sell another one. */
@Directive()
export abstract class ClientServicesTab<T> extends ClientPage {
  readonly #categories = inject(ServiceCateService);

  protected abstract readonly kind: 'package' | 'membership';
  protected abstract slices(): ClientItemsState<T>;
  protected abstract load(isActive: boolean): Observable<readonly T[]>;

  protected readonly tabs = [
    { key: PackageModel.ACTIVE_MODE, title: 'Active' },
    { key: PackageModel.HISTORY_MODE, title: 'History' },
  ] as const;
  protected readonly isAllowAdd = inject(BusinessService).trainerAllowed(
    TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
  );
  /**
   * The lists call `slices` and `load` through closures, because a subclass's own fields are set
   * only after these.
   */
  readonly #lists = { active: this.#listOf('active'), history: this.#listOf('history') };
  protected readonly tab = computed<Tab>(() => this.slices().activeTab());
  protected readonly list = computed(() => this.#lists[this.tab()]);

  protected async onClientEnter(): Promise<void> {
    await this.list().enter();
  }

  /**
   * A cleared choice (null) falls back to the active tab. The tab is set first, as `list()`
   * depends on it.
   */
  protected onTabChange(tab: Tab | null): void {
    this.slices().activeTab.set(tab ?? 'active');
    void this.list().enter();
  }

  protected onAssign(): void {
    void this.#categories.getServiceCategories(this.kind, `services-${this.kind}-list`, this.client());
  }

  #listOf(tab: Tab): PagedList<T> {
    return new PagedList<T>({ slice: () => this.slices()[tab], load: () => this.load(tab === 'active') });
  }
}
