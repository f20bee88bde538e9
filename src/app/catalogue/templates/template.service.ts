import { type Observable, map } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import type { ListState } from '@core/state/slice';
import type { TemplateModel } from './template.model';

/** What the services of session and class templates have in common. */
export abstract class TemplateService<T extends TemplateModel> extends CachedList<T> {
  /** What a template of this kind makes. */
  abstract readonly noun: 'class' | 'session';
  /** Where the catalogue keeps its list. */
  abstract get slice(): ListState<T>;
  protected abstract readonly catalogueCode: string;
  protected abstract readonly serviceCode: string;

  override async getAllWithDefault(): Promise<readonly T[]> {
    const templates = await this.getAll();
    if (templates.length) return this.withDefault(templates);
    return [new this.record({ ...this.defaultEntry, name: `No ${this.noun} templates created` })];
  }

  /** The catalogue's list, never from the phone. */
  getAllServices(): Observable<Reply> {
    return this.hapiGet(this.catalogueCode);
  }

  /** The same as records, the newest first. */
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

  /** To be called after a change: every list of these templates is loaded again the next time it is needed. */
  markChanged(): void {
    this.state.markStale(this.slice);
    void this.refreshStorage();
  }
}
