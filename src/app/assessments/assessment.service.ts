/*
 * Reads and writes assessments, BMI results and custom fields through the request helpers of the
 * base service. Each read sends a request code with its parameters and unpacks the reply into
 * rows, a model or a number before the caller sees it, whereas saving and deleting hand on
 * whatever the base helpers return. The units are the exception: they come through the storage
 * helper, as a promise.
 */
import { Injectable } from '@angular/core';
import { EmptyError, map, type Observable } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import { parseTypedNumber } from '@core/records/numbers';
import { type AssessmentCustomField, AssessmentModel, type PreviousAssessment } from './assessment.model';
import { type ClientAssessment, toAssessment } from './client-history';

/** A unit for custom fields. */
export interface AssessmentMeasurement {
  readonly id: string;
  readonly name: string;
}

/** An assessment in a client's list. */
export interface AssessmentRow {
  readonly id?: string;
  readonly date?: string | null;
  /** With its unit, or "" if not measured. */
  readonly weight?: string;
  readonly fat?: string;
}

@Injectable({ providedIn: 'root' })
export class AssessmentService extends BaseDataService {
  /**
   * Yields plain rows whose fields may all be absent, unlike getClientAssessments, which builds a
   * model from each row.
   */
  readonly getByClientId = (
    page: number,
    assessment_client_id: string,
  ): Observable<readonly AssessmentRow[]> =>
    this.hapiGet(AssessmentModel.CODE, { page, assessment_client_id }).pipe(
      map((reply) => rowsOf<AssessmentRow>(reply)),
    );

  /** Omit the id for a new assessment. */
  readonly getById = (assessment_id?: string): Observable<AssessmentModel> =>
    this.hapiGet(AssessmentModel.GET_ONE_REQUEST, { assessment_id }).pipe(
      map((reply) => new AssessmentModel(payloadOf<object>(reply))),
    );

  readonly getPreviousAssessmentByClientId = (cid: string): Observable<PreviousAssessment> =>
    this.hapiGet(AssessmentModel.PREVIOUS_REQUEST, { cid }).pipe(
      map((reply) => payloadOf<PreviousAssessment>(reply)),
    );

  /** The signed-in client's assessments. */
  readonly getClientAssessments = (page: number): Observable<readonly AssessmentModel[]> =>
    this.hapiGet(AssessmentModel.OWN_REQUEST, { page }).pipe(
      map((reply) => rowsOf<ClientAssessment>(reply).map(toAssessment)),
    );

  readonly save = (assessment: object) => this.hapiSet(AssessmentModel.ASSESSMENT_REQUEST, assessment);
  readonly delete = (id: string) => this.hapiDelete(AssessmentModel.ASSESSMENT_REQUEST, id);

  /** Expects the units of the business. Returns null if the reply has no number. */
  readonly calculateBmi = (weight: number, height: number): Observable<number | null> =>
    this.hapiGet(AssessmentModel.BMI_REQUEST, { weight, height }).pipe(
      map((reply) => parseTypedNumber(payloadOf(reply))),
    );

  /**
   * Turns a record of names by id into a list, so { 3: 'cm' } becomes [{ id: '3', name: 'cm' }].
   * An empty record gives an empty list, but no record at all rejects, so that a caller can tell a
   * failed load from a business without units.
   */
  async getAllMeasurements(): Promise<readonly AssessmentMeasurement[]> {
    const units = await this.getStorageData<Readonly<Record<string, string>>>(
      AssessmentModel.MEASUREMENTS_CODE,
      AppConstants.INFINITY_TIME_REFRESH,
    );
    // The user has already seen an error message, or the session has ended.
    if (!units) throw new EmptyError();
    // Object.entries puts whole-number ids first, in ascending order, so the list may not follow
    // the order of the reply.
    return Object.entries(units).map(([id, name]) => ({ id, name }));
  }

  /**
   * Sends the id of the unit twice, on its own and again beside the unit's name, which is '' if
   * the caller doesn't know it.
   */
  readonly saveCustomField = ({ id, name, measurement, value }: AssessmentCustomField, unit = '') =>
    this.hapiSet(AssessmentModel.CUSTOM_FIELD_REQUEST, {
      id,
      name,
      measurement,
      value,
      measurements: { measurement_id: measurement, measurement_value: unit },
    });
  readonly deleteCustomField = (id: string) => this.hapiDelete(AssessmentModel.CUSTOM_FIELD_REQUEST, id);
}
