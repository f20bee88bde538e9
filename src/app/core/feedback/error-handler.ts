import { HttpErrorResponse } from '@angular/common/http';
import { type ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { EmptyError } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { RefusedRead } from '@core/data/read-reply';
import { ANSWERED_NO } from './confirm.service';
import { ChunkLoadErrors, isChunkLoadError } from './chunk-load-errors.service';
import { ToastService } from './toast.service';

/**
 * Drops what only stops a flow: an answer that wasn't yes, a reply to a session that is over, a failed request that
 * the user has been told of. A refused read is told here, unless somebody has said it in a better place, and so is a part of
 * the app that couldn't be fetched.
 */
@Injectable()
export class AppErrorHandler implements ErrorHandler {
  readonly #toast = inject(ToastService);
  readonly #injector = inject(Injector);

  handleError(error: unknown): void {
    const cause = (error as { rejection?: unknown } | null)?.rejection ?? error;
    if (cause === ANSWERED_NO || cause instanceof EmptyError || cause instanceof HttpErrorResponse) return;
    if (isChunkLoadError(cause)) void this.#injector.get(ChunkLoadErrors).tell();
    else if (cause instanceof RefusedRead)
      this.#toast.danger(cause.message || MessageConstants.SERVER_ERROR_MESSAGE);
    else console.error(cause);
  }
}
