/*
 * Checks the texts that the template models derive from raw records, and how the class template
 * service lists its templates. The service tests use real storage and a fake HTTP backend, so they
 * cover the path from a stored or received record to the finished model.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { StorageService } from '@core/session/storage.service';
import { ClassTemplateModel } from './class-template.model';
import { ClassTmpService } from './class-tmp.service';
import { SessionTemplateModel } from './session-template.model';

describe('templates', () => {
  // Class lengths drop the part minute and adapt the noun. Session lengths keep the fraction and
  // always say "minutes", so 90 seconds gives "1 minute" and "1.5 minutes".
  it.each([
    [0, '0 minute', '0 minutes'],
    [60, '1 minute', '1 minutes'],
    [90, '1 minute', '1.5 minutes'],
    [150, '2 minutes', '2.5 minutes'],
  ])('show a duration of %i seconds', (duration, ofClass, ofSession) => {
    expect(new ClassTemplateModel({ duration }).durationStr).toBe(ofClass);
    expect(new SessionTemplateModel({ duration }).durationStr).toBe(ofSession);
  });

  // Missing and unreadable numbers both count as 0 spots, while -1 must survive as unlimited.
  it.each([
    [undefined, '0'],
    ['many', '0'],
    [12, '12'],
    [-1, 'unlimited'],
  ])('show %s spots', (max_number, text) => {
    expect(new ClassTemplateModel({ max_number }).maxNumberStr).toBe(text);
  });
});

describe('ClassTmpService', () => {
  let service: ClassTmpService;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideRouter([]), provideHttpClientTesting(), { provide: ToastService, useValue: {} }],
    });
    service = TestBed.inject(ClassTmpService);
  });

  it('offers "No class template" first, and says so if there are no templates', async () => {
    const storage = TestBed.inject(StorageService);
    const offered = async (stored: readonly object[]) => {
      await storage.set(ClassTemplateModel.CODE, stored);
      // A current update time makes the stored copy count as fresh, so the list is taken from
      // there.
      await storage.setLatestUpdateTime(ClassTemplateModel.CODE, now());
      return (await service.getAllWithDefault()).map(({ id, name }) => [id, name]);
    };
    expect(await offered([])).toEqual([['', 'No class templates created']]);
    expect(await offered([{ id: '5', name: 'Yoga' }])).toEqual([
      ['', 'No class template'],
      ['5', 'Yoga'],
    ]);
  });

  it('lists the newest first, and throws if the service refuses', async () => {
    // expectOne fails unless exactly one matching request is waiting, so call this after the list
    // has been asked for.
    const answer = (reply: object) =>
      TestBed.inject(HttpTestingController)
        .expectOne(({ url }) => url.includes('services_class_templates'))
        .flush(reply);
    const message = 'services_class_templates';
    // firstValueFrom subscribes at once, which sends the request that the next line answers.
    const templates = firstValueFrom(service.loadCatalogue());
    // JavaScript orders integer-like keys by number, so the rows arrive as 5, 12 and the service's
    // reversal gives 12, 5.
    answer({ message, result: { [message]: { 5: { id: '5' }, 12: { id: '12' } } } });
    expect((await templates).map(({ id }) => id)).toEqual(['12', '5']);

    // The promise is kept and only awaited after the answer, as it can't settle before.
    const refused = firstValueFrom(service.loadCatalogue());
    answer({ message, error: 'Not allowed', result: { [message]: { error: 'Not allowed' } } });
    await expect(refused).rejects.toThrow('Not allowed');
  });
});
