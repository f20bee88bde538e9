/*
 * Runs one call of a data service against the HTTP testing backend and returns what it sends,
 * without answering it. The session token is stored before the call, then checked and left out of
 * the returned fields.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { StorageService } from '@core/session/storage.service';

/** For tests: returns the path and fields of the request that a data service sends. */
export function sentBy<S>(
  type: Type<S>,
  call: (service: S) => Observable<unknown>,
): readonly [string, unknown] {
  TestBed.configureTestingModule({ providers: [provideHttpClientTesting()] });
  TestBed.inject(StorageService).setToken('t');
  call(TestBed.inject(type)).subscribe();
  // Fails unless exactly one request is open.
  const { request } = TestBed.inject(HttpTestingController).expectOne(() => true);
  // A URL ending in `/data/set/abc/` gives the verb `set` and the code `abc`.
  const [, verb, code] = /\/data\/(\w+)\/(\w+)\/$/.exec(request.url) ?? [];
  const { token, ...fields } = JSON.parse(request.body as string) as Record<string, unknown>;
  if (token !== 't') throw new Error('The request carries no session');
  return [`${verb}/${code}`, verb === 'set' ? fields[code] : fields];
}
