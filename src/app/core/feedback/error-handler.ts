import { HttpErrorResponse } from '@angular/common/http';
import { type ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { EmptyError } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { RefusedRead } from '@core/data/read-reply';
import { ANSWERED_NO } from './confirm.service';
import { ChunkLoadErrors, isChunkLoadError } from './chunk-load-errors.service';
import { ToastService } from './toast.service';

/**
 * Handles all uncaught errors. It ignores those that only stop an action: a question not answered with "yes",
 * a response after the session has ended, or a failed request that the user already knows about. It shows the
 * reason if the service refused a read, and offers to reload if a part of the app couldn't be loaded.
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
