/*
 * Offers the search formatting by injection, as an unchanged reference.
 */
import { Injectable } from '@angular/core';
import { searchFormat } from '@core/records/texts';

@Injectable({ providedIn: 'root' })
export class StringService {
  readonly searchFormat = searchFormat;
}
