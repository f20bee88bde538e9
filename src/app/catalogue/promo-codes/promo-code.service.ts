import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import { requireFound } from '@core/data/merge.service';
import type { Reply } from '@core/data/reply';
import { servicesState } from '../catalogue.state';
import type { ServiceType } from '../service-cate.service';
import { PromoCodeModel } from './promo-code.model';

type CodesByType = Partial<Record<ServiceType, unknown>>;

/** The business's promo codes. Products, packages and memberships each have their own. */
@Injectable({ providedIn: 'root' })
export class PromoCodeService extends CachedList<PromoCodeModel> {
  protected readonly code = PromoCodeModel.CODE;
  protected readonly record = PromoCodeModel;

  override async getAll(): Promise<readonly PromoCodeModel[]> {
    const codes = await this.load<CodesByType>();
    return Object.values(codes).flatMap((rows) => this.toRecords(rows));
  }

  async getByService(type: ServiceType): Promise<readonly PromoCodeModel[]> {
    return this.toRecords((await this.load<CodesByType>())[type]);
  }

  /** Always from the service, not from the phone's copy. */
  async getLatestByService(type: ServiceType): Promise<readonly PromoCodeModel[]> {
    return this.toRecords((await this.loadLatest<CodesByType>())[type]);
  }

  async find(type: ServiceType, id: string): Promise<PromoCodeModel> {
    return requireFound(this.getById(await this.getLatestByService(type), id), 'promo code');
  }

  save({ id, promocode, discount }: PromoCodeModel, type: ServiceType): Observable<Reply> {
    return this.hapiSet(PromoCodeModel.API_REQUEST, { id, subscription_type: type, promocode, discount });
  }

  delete(id: string): Observable<Reply> {
    return this.hapiDelete(PromoCodeModel.API_REQUEST, id);
  }

  /**
   * Call this after a change, so that the codes and the items that accept them are reloaded when next needed.
   */
  markChanged(type: ServiceType): void {
    this.state.markStale(this.state.of(servicesState)[type]);
    void this.refreshStorage();
  }
}
