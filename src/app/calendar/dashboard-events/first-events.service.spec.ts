/*
 * Checks when a preloaded reply is handed out: one time, and just for the same page, trainers and
 * token. The HTTP testing backend holds the request until a test flushes it.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { FirstEventsService } from './first-events.service';

describe('FirstEventsService', () => {
  function preload() {
    TestBed.configureTestingModule({ providers: [provideHttpClientTesting()] });
    const storage = TestBed.inject(StorageService);
    storage.setToken('t');
    // Without a stored choice, the filter falls back to the user's own trainer id, hence ['5'] in
    // the tests.
    storage.setUser(new UserModel({ trainer_id: '5' }));
    const events = TestBed.inject(FirstEventsService);
    events.preload();
    // expectOne throws unless exactly one request matches, so this also proves that preloading
    // sends a single request.
    return { events, storage, sent: TestBed.inject(HttpTestingController).expectOne(() => true) };
  }

  it('returns the preloaded reply once', async () => {
    const { events, sent } = preload();
    expect(JSON.parse(sent.request.body)).toEqual({ page: 1, trainer_ids: ['5'], token: 't' });
    sent.flush({ message: 'x', result: { x: [] } });
    const reply = events.take(1, ['5']);
    expect(reply && (await firstValueFrom(reply))).toEqual({ message: 'x', result: { x: [] } });
    expect(events.take(1, ['5'])).toBeUndefined();
  });

  it.each<[string, number, string[], string]>([
    ['other trainers', 1, ['6'], 't'],
    ['another page', 2, ['5'], 't'],
    ['another session', 1, ['5'], 'u'],
  ])('has no preloaded reply for %s', (_, page, trainers, token) => {
    const { events, storage } = preload();
    // In the last case, the key was built as "t,5" but is now compared with "u,5".
    storage.setToken(token);
    expect(events.take(page, trainers)).toBeUndefined();
  });
});
