import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply } from '@core/data/reply';

/** The packages that the business sells. */
@Injectable({ providedIn: 'root' })
export class PackageService extends BaseDataService {
  getAllServices(): Observable<Reply> {
    return this.hapiGet('services_packages', { all_items: 1 });
  }
}
