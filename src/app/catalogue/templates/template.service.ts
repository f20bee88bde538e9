import { type Observable, map } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import type { ListState } from '@core/state/slice';
import type { TemplateModel } from './template.model';

/** The common part of the session and class template services. */
export abstract class TemplateService<T extends TemplateModel> extends CachedList<T> {
  abstract readonly noun: 'class' | 'session';
  /** The cached list of the catalogue. */
  abstract get slice(): ListState<T>;
  protected abstract readonly catalogueCode: string;
  protected abstract readonly serviceCode: string;

  override async getAllWithDefault(): Promise<readonly T[]> {
    const templates = await this.getAll();
    if (templates.length) return this.withDefault(templates);
    return [new this.record({ ...this.defaultEntry, name: `No ${this.noun} templates created` })];
  }

  /** Always from the service, not from the phone's copy. */
  getAllServices(): Observable<Reply> {
    return this.hapiGet(this.catalogueCode);
  }

  /** Newest first. */
  loadCatalogue(): Observable<readonly T[]> {
    return this.getAllServices().pipe(
      map((reply) =>
        rowsOf(reply)
          .map((template) => new this.record(template))
          .reverse(),
      ),
    );
  }

  create(): T {
    return new this.record({});
  }

  saveService(template: ServerRecord): Observable<Reply> {
    return this.hapiSet(this.serviceCode, template);
  }

  deleteService(id: string): Observable<Reply> {
    return this.hapiDelete(this.serviceCode, id);
  }

  /** Call this after a change, so that all lists of these templates are reloaded when next needed. */
  markChanged(): void {
    this.state.markStale(this.slice);
    void this.refreshStorage();
  }
}
