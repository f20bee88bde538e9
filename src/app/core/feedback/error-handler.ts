import { HttpErrorResponse } from '@angular/common/http';
import { type ErrorHandler, Injectable } from '@angular/core';
import { EmptyError } from 'rxjs';
import { ANSWERED_NO } from './confirm.service';

/**
 * Drops what only stops a flow: an answer that wasn't yes, a reply to a session that is over, a failed request that
 * the user has been told of.
 */
@Injectable()
export class AppErrorHandler implements ErrorHandler {
  handleError(error: unknown): void {
    const cause = (error as { rejection?: unknown } | null)?.rejection ?? error;
    if (cause === ANSWERED_NO || cause instanceof EmptyError || cause instanceof HttpErrorResponse) return;
    console.error(cause);
  }
}
