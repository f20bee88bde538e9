import { Injectable, inject } from '@angular/core';
import { lastValueFrom, map } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { ClientConstants } from '@core/constants/client.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { requireFound } from '@core/data/merge.service';
import { RefusedRead, payloadOf, rowsOf } from '@core/data/read-reply';
import { DownloadService } from '@core/device/download.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { environment } from '@environment';
import { NutritionPlanModel } from './nutrition-plan.model';

const ALL = { offset: 0, limit: 100000 } as const;

type PlanReference = Pick<NutritionPlanModel, 'id' | 'name' | 'nutrition_assign_id'>;

/** The nutrition plans of the business and of clients. */
@Injectable({ providedIn: 'root' })
export class NutritionService extends BaseDataService {
  readonly #downloads = inject(DownloadService);

  readonly getAll = () => this.hapiGet(NutritionPlanModel.CODE);
  /**
   * Returns a plan with its meals. Fails if the reply has none, as the plan could otherwise be saved without meals. For a
   * client's plan, also give the id of the assignment, as that day may have been given a new copy since the list was
   * loaded.
   */
  readonly getNutritionDetails = (
    nutrition_id: string | undefined,
    nutrition_assign_id?: NutritionPlanModel['nutrition_assign_id'],
  ) =>
    this.hapiGet(NutritionPlanModel.NUTRITION_PLAN_DETAILS_REQUEST, {
      nutrition_id,
      ...(nutrition_assign_id && { nutrition_assign_id }),
    }).pipe(
      map((reply) => {
        const details = payloadOf<Pick<NutritionPlanModel, 'foods' | 'foods_summ'>>(reply);
        if (!Array.isArray(details.foods)) throw new RefusedRead('');
        return new NutritionPlanModel(details);
      }),
    );
  /**
   * Returns the latest version of a plan with its meals. A client's plan is found by its day, which gets a new copy when
   * only that day is changed.
   */
  async findWithDetails(plan: NutritionPlanModel, client_id?: string): Promise<NutritionPlanModel> {
    const isSameDay = ({ key }: NutritionPlanModel) => String(key) === String(plan.key);
    const ofClient = async (id: string) => {
      const rows = rowsOf(await lastValueFrom(this.getClientNutritions(id)));
      return requireFound(rows.map((row) => new NutritionPlanModel(row)).find(isSameDay), 'nutrition plan');
    };
    const row = client_id ? await ofClient(client_id) : plan;
    const details = await lastValueFrom(this.getNutritionDetails(row.id, row.nutrition_assign_id));
    return new NutritionPlanModel({ ...plan, ...row, ...details, is_recurring: row.is_recurring });
  }
  /** The names of the meals in a new plan. */
  readonly getDefaultFoodItems = async (): Promise<readonly string[]> =>
    (await this.getStorageData<readonly string[]>(
      NutritionPlanModel.DEFAULT_FOOD_ITEMS_REQUEST,
      AppConstants.INFINITY_TIME_REFRESH,
    )) ?? [];

  readonly updateOrCreateNutrition = (nutrition_plan: object) =>
    this.hapiSet(NutritionPlanModel.MANAGE_NUTRITION_PLAN_REQUEST, nutrition_plan);
  readonly deleteNutrition = (id: string | undefined) =>
    this.hapiDelete(NutritionPlanModel.MANAGE_NUTRITION_PLAN_REQUEST, id);
  /** Copies plan `id` with the new name. */
  readonly duplicateNutrition = ({ id, name }: PlanReference) =>
    this.hapiSet(NutritionPlanModel.NUTRITION_PLAN_DUPLICATE_REQUEST, { id, name });

  /** Assigns a plan to clients. */
  readonly setNutritionRecurring = (request: object) =>
    this.hapiSet(NutritionPlanModel.NUTRITION_RECURRING, request);
  /** A client's plans, with a row for each day. */
  readonly getClientNutritions = (client_id: string) =>
    this.hapiGet(ClientConstants.GET_CLIENT_NUTRITION_PLANS_REQUEST, { client_id, ...ALL });
  /** The same for the signed-in client. */
  readonly getMyNutritionPlans = () => this.hapiGet(NutritionPlanModel.MY_NUTRITION_PLANS_REQUEST, ALL);

  readonly downloadPlan = (plan: PlanReference) =>
    this.#downloads.download(this.getDownloadNutrition(plan), true);

  getDownloadNutrition({ id = '', name, nutrition_assign_id }: PlanReference): SharedDocumentModel {
    const fullName = `nutrition ${name}.pdf`;
    const day = nutrition_assign_id ? `&nutrition_assign_id=${encodeURIComponent(nutrition_assign_id)}` : '';
    const query = `id=${encodeURIComponent(id)}${day}&mode=pdf&hapi_token=${this.storage.getToken() ?? ''}`;
    const address = `${environment.BASE_URL}${NutritionPlanModel.EXPORT_PATH}?${query}`;
    return new SharedDocumentModel({
      fullName,
      public_filename: fullName,
      extension: 'pdf',
      original_file: address,
      web_path: address,
    });
  }
}
