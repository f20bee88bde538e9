/*
 * Configures the shared template service for classes: the request names, the record class and the
 * default entry come from ClassTemplateModel, and the slice from the catalogue state.
 */
import { Injectable } from '@angular/core';
import type { ListState } from '@core/state/slice';
import { servicesState } from '../catalogue.state';
import { ClassTemplateModel } from './class-template.model';
import { TemplateService } from './template.service';

/** The business's class templates. */
@Injectable({ providedIn: 'root' })
export class ClassTmpService extends TemplateService<ClassTemplateModel> {
  /**
   * Also ends up in the list's title and decides whether the editor is told that it edits a class.
   */
  readonly noun = 'class';
  protected readonly code = ClassTemplateModel.CODE;
  protected readonly catalogueCode = ClassTemplateModel.GET_ALL_SERVICES_REQUEST;
  protected readonly serviceCode = ClassTemplateModel.SERVICE_REQUEST;
  protected readonly record = ClassTemplateModel;
  protected override readonly defaultEntry = ClassTemplateModel.DEFAULT_TEMPLATE;

  get slice(): ListState<ClassTemplateModel> {
    return this.state.of(servicesState).classTemplate;
  }
}
