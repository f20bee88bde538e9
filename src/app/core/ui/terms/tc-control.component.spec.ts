/*
 * Tests the checkbox through its DOM and through the values its model emits. `open` creates one
 * with the given inputs and returns functions to change it and look at it later. The tests compare
 * whether the box is there and ticked with the list of emitted values. In the last test, the
 * testing backend holds the HTTP requests until the test answers them.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ModalService } from '@core/feedback/modal.service';
import { TcDisplayPlace } from '@core/people/client-area-settings.model';
import { StorageService } from '@core/session/storage.service';
import { TcControl } from './tc-control.component';

const { CLIENT_SIGNUP, PURCHASING_PRODUCT } = TcDisplayPlace;
const terms = (...terms_conditions_options: string[]) => ({ terms_conditions_options });

describe('TcControl', () => {
  beforeEach(() => {
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [provideRouter([]), provideHttpClientTesting(), { provide: ModalService, useValue: {} }],
    });
  });

  async function open(inputs: object) {
    // Inputs that a test leaves out keep their defaults. Without `settings`, they are undefined,
    // so the component loads them itself.
    const fixture = TestBed.createComponent(TcControl);
    const sent: boolean[] = [];
    // Subscribed before the inputs are set, so that what the first effect emits is recorded too.
    fixture.componentInstance.model.subscribe((accepted) => sent.push(accepted));
    const set = async (values: object) => {
      for (const [name, value] of Object.entries(values)) fixture.componentRef.setInput(name, value);
      await fixture.whenStable();
    };
    await set(inputs);
    const box = () => (fixture.nativeElement as HTMLElement).querySelector('input');
    return { fixture, set, sent, box };
  }

  it('asks only where the business requires it; elsewhere, the terms count as accepted', async () => {
    const required = await open({ settings: terms(PURCHASING_PRODUCT), place: PURCHASING_PRODUCT });
    // Nothing was emitted: the model is false from the start, and setting an equal value doesn't
    // emit.
    expect([required.box()?.checked, required.sent]).toEqual([false, []]);
    required.box()?.click();
    expect(required.sent).toEqual([true]);

    const optional = await open({ settings: terms(PURCHASING_PRODUCT), place: CLIENT_SIGNUP });
    expect([optional.box(), optional.sent]).toEqual([null, [true]]);
  });

  it("asks again for another business's terms", async () => {
    // Null means that the page is still loading the settings. Unlike undefined, it starts no
    // request, and the model stays as it was.
    const { set, sent, box } = await open({ settings: null });
    expect([box(), sent]).toEqual([null, []]);
    await set({ settings: terms() });
    await set({ settings: terms(CLIENT_SIGNUP) });
    // `terms()` asks nowhere, which emits true. The next settings ask at the default place, which
    // takes the acceptance back.
    expect([box()?.checked, sent]).toEqual([false, [true, false]]);
  });

  it('ignores an earlier acceptance', async () => {
    const { sent, box } = await open({ model: true, settings: terms(CLIENT_SIGNUP) });
    expect([box()?.checked, sent]).toEqual([false, [false]]);
  });

  it('loads the settings of the signed-in business, or of the given one', async () => {
    const http = TestBed.inject(HttpTestingController);
    await open({});
    // With neither a token nor an id, there is nothing to ask for.
    http.expectNone(() => true);
    await open({ ptId: '5' });
    http.expectOne(({ url }) => url.endsWith('/data/get/signup_client_data/'));
    TestBed.inject(StorageService).setToken('t');
    const { fixture, box } = await open({ ptId: '5' });
    const payload = { client_area_settings: terms(CLIENT_SIGNUP) };
    http
      .expectOne(({ url }) => url.endsWith('/data/get/client_area_settings/'))
      .flush({ message: 'client_area_settings', result: payload });
    // `ngOnInit` goes on in microtasks after the reply. A timer runs after them, so the settings
    // are stored before the wait for rendering.
    await new Promise((resolve) => setTimeout(resolve));
    await fixture.whenStable();
    expect(box()).not.toBeNull();
  });
});
