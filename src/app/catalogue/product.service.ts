/*
 * Maps each product operation to one request of the base data service and returns its reply
 * unprocessed.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply, ServerRecord } from '@core/data/reply';
import { ProductModel } from './product.model';

/** Requests for the products of the catalogue and those of clients. */
@Injectable({ providedIn: 'root' })
export class ProductService extends BaseDataService {
  /**
   * Requests page 1 only.
   */
  getClientProducts(clientId: string): Observable<Reply> {
    return this.hapiGet(ProductModel.CLIENT_REQUEST, { client_id: clientId, page: 1 });
  }

  saveService(product: ServerRecord): Observable<Reply> {
    return this.hapiSet(ProductModel.SERVICE_REQUEST, product);
  }

  deleteService(id: string): Observable<Reply> {
    return this.hapiDelete(ProductModel.SERVICE_REQUEST, id);
  }

  saveForClient(assignment: ServerRecord): Observable<Reply> {
    return this.hapiSet(ProductModel.ASSIGN_CLIENT_REQUEST, assignment);
  }

  /**
   * Takes the id of the product as held by a client, not its id in the catalogue. The mode says
   * what to do with it.
   */
  manage(holdingId: string, mode: string): Observable<Reply> {
    return this.hapiSet(ProductModel.MANAGE_REQUEST, { store_product_client_id: holdingId, mode });
  }

  /**
   * Unlike deleteService, this sends a set request with the delete mode, and leaves the
   * catalogue's product alone.
   */
  deleteClientProduct(holdingId: string): Observable<Reply> {
    return this.manage(holdingId, ProductModel.MANAGE_DELETE_MODE);
  }

  uploadProductPhoto(record: ServerRecord): Observable<Reply> {
    return this.hapiSet(ProductModel.PRODUCT_PHOTO, record);
  }
}
