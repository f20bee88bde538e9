/*
 * Offers functions for objects and lists by injection, as unchanged references and without any
 * state.
 */
import { Injectable } from '@angular/core';
import { groupByDate } from '@core/records/days';
import { descOrder, getChanges, isObject } from '@core/records/objects';

@Injectable({ providedIn: 'root' })
export class ObjService {
  readonly isObject = isObject;
  readonly groupByDate = groupByDate;
  readonly descOrder = descOrder;
  readonly getChanges = getChanges;
}
