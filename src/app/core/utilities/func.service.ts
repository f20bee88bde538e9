/*
 * Collects standalone functions in the fields of one injectable object. The imported ones aren't
 * wrapped, so they take and return the same as when imported directly, and can be passed on as
 * callbacks without binding `this`.
 */
import { Injectable } from '@angular/core';
import { isLeapYear } from '@core/records/days';
import { readNumber } from '@core/records/money';
import { getFileSize, isTrue, isUnlimited, parseSecToMin, toBit } from '@core/records/numbers';
import {
  getIntDecimalPrice,
  getLink,
  isEmail,
  isEmpty,
  isNull,
  isUrlValid,
  linkify,
} from '@core/records/texts';
import { isAuthenticateRoute, isBookingsRoute, isDashboardRoute, isEventListRoute } from './routes';

/** Helper functions for templates, and for code that gets its helpers injected. */
@Injectable({ providedIn: 'root' })
export class FuncService {
  readonly isEmail = isEmail;
  readonly isEmpty = isEmpty;
  readonly isNull = isNull;
  readonly isTrue = isTrue;
  readonly isUnlimited = isUnlimited;
  readonly toBit = toBit;
  readonly parseSecToMin = parseSecToMin;
  readonly getIntDecimalPrice = getIntDecimalPrice;
  readonly getFileSize = getFileSize;
  /**
   * The only field whose name differs from the imported function.
   */
  readonly getNumInString = readNumber;
  readonly isLeapYear = isLeapYear;
  readonly isUrlValid = isUrlValid;
  readonly linkify = linkify;
  readonly getLink = getLink;
  readonly isDashboardRoute = isDashboardRoute;
  readonly isEventListRoute = isEventListRoute;
  readonly isBookingsRoute = isBookingsRoute;
  readonly isAuthenticateRoute = isAuthenticateRoute;

  /**
   * Identifies rows by position. If the first of three rows goes, the first two elements get new
   * values and the last is removed, so state kept in an element doesn't move with its record.
   */
  readonly trackByFn = (index: number): number => index;
}
