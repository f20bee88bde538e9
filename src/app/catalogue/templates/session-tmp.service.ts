/*
 * Configures the shared template service for sessions: the request names, the record class and the
 * default entry come from SessionTemplateModel, and the slice from the catalogue state.
 */
import { Injectable } from '@angular/core';
import type { ListState } from '@core/state/slice';
import { servicesState } from '../catalogue.state';
import { SessionTemplateModel } from './session-template.model';
import { TemplateService } from './template.service';

/** The business's session templates. */
@Injectable({ providedIn: 'root' })
export class SessionTmpService extends TemplateService<SessionTemplateModel> {
  /**
   * Also becomes part of the "No session templates created" entry that getAllWithDefault returns
   * for an empty list.
   */
  readonly noun = 'session';
  protected readonly code = SessionTemplateModel.CODE;
  protected readonly catalogueCode = SessionTemplateModel.GET_ALL_SERVICES_REQUEST;
  protected readonly serviceCode = SessionTemplateModel.SERVICE_REQUEST;
  protected readonly record = SessionTemplateModel;
  protected override readonly defaultEntry = SessionTemplateModel.DEFAULT_TEMPLATE;

  get slice(): ListState<SessionTemplateModel> {
    return this.state.of(servicesState).sessionTemplate;
  }
}
