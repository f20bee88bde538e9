/*
 * Tests `ClientForm` against requests that are answered by hand, so that replies can arrive late,
 * out of order or with errors. `asked` waits for a request and returns a function that answers it;
 * `openUnanswered` and `fillIn` build on it to bring the form to the stages "open" and "filling".
 * Calls such as `form.open` are started without awaiting them, since they finish only after the
 * test has replied.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { ClientForm } from './client-form';

const QUESTIONS = JSON.stringify([{ type: 'text', label: 'Goal', required: true }]);
/**
 * The custom question makes the form ask for communication preferences, which is why `fillIn`
 * below expects that request.
 */
const SETTINGS = {
  quests_enabled: 1,
  quests_builder_options: {
    quests_builder_data: QUESTIONS,
    quests_custom_data: [{ type: 'communication_preferences', label: 'Preferences' }],
  },
};

describe('ClientForm', () => {
  let form: ClientForm;

  beforeEach(() => {
    localStorage.clear();
    sessionStorage.clear();
    // There is no host element to inject outside a component, so a detached element is provided.
    const page = { provide: ElementRef, useValue: new ElementRef(document.createElement('div')) };
    TestBed.configureTestingModule({ providers: [page, provideRouter([]), provideHttpClientTesting()] });
    TestBed.inject(StorageService).setToken('t');
    // The fields of `ClientForm` call `inject`, which works only in an injection context. Leaving
    // the page does nothing here.
    form = TestBed.runInInjectionContext(() => new ClientForm(() => undefined));
  });

  // A timer runs after the pending promise callbacks, so the code under test has gone on to its
  // next request or state.
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  const asked = async (code: string) => {
    await settle();
    // `match` also takes the requests it finds off the open list, so asking for the same code
    // again gives the newer request.
    const [request] = TestBed.inject(HttpTestingController).match(({ url }) => url.endsWith(`/${code}/`));
    return async (payload: object) => {
      request?.flush({ message: code, result: { [code]: payload } });
      await settle();
    };
  };
  const answers = (goal: string) => ({
    quests_builder_answer: JSON.stringify([{ type: 'text', userData: [goal] }]),
  });
  // An empty answer means nothing was submitted, so the form goes on to request the settings and
  // ends up "open".
  const openUnanswered = async (clientId = '1') => {
    void form.open(clientId);
    await (
      await asked('answers_questions')
    )({ quests_builder_answer: '' });
    await (
      await asked('client_area_settings')
    )(SETTINGS);
  };

  const fillIn = async () => {
    const opened = form.fillIn();
    const preferences = await asked('get_communication_preferences');
    const { isLoadingScreen } = TestBed.inject(StateService).globalState;
    // While the preferences load, the form must stay hidden behind the loading screen.
    expect([form.stage(), isLoadingScreen()]).toEqual(['open', true]);
    await preferences({ email_payment_notifications: 1 });
    await opened;
  };

  it("never shows another client's answers, even if they arrive late", async () => {
    void form.open('1');
    const first = await asked('answers_questions');
    void form.open('2');
    const second = await asked('answers_questions');
    // Answered in reverse order: the reply for client 1 comes last and must not replace "Run".
    await second(answers('Run'));
    await first(answers('Swim'));
    expect([form.stage(), form.given()?.questions]).toEqual(['given', [{ type: 'text', userData: ['Run'] }]]);
  });

  it("doesn't open for another client if the preferences arrive late", async () => {
    await openUnanswered();
    void form.fillIn();
    const preferences = await asked('get_communication_preferences');
    // Client 2 is also at "open" by now, so the stage alone wouldn't stop the first `fillIn`. Only
    // its comparison of client ids does.
    await openUnanswered('2');
    await preferences({ email_payment_notifications: 1 });
    expect(form.stage()).toBe('open');
  });

  it('keeps the input when the page is entered again or an older load ends', async () => {
    await openUnanswered();
    void form.load();
    // This load began before the user started to fill in the form. `fillIn` drops it, so its
    // answer "Swim" is ignored.
    const late = await asked('answers_questions');
    await fillIn();
    form.questions.change(0, { ...form.questions.questions()[0], userData: 'Run' });
    await late(answers('Swim'));
    await form.open('1');
    expect([form.stage(), form.questions.questions()[0]?.userData]).toEqual(['filling', 'Run']);
  });

  // The text "[{" is broken JSON. It is tried first as the answers and then, after a reply without
  // answers, as the business's questions. Both times the stage must stay "loading".
  it('shows an error if loading fails, not an empty form', async () => {
    void form.open('1');
    await (
      await asked('answers_questions')
    )({ quests_builder_answer: '[{' });
    expect([form.stage(), form.hasFailed()]).toEqual(['loading', true]);
    void form.load();
    await (
      await asked('answers_questions')
    )({});
    await (
      await asked('client_area_settings')
    )({
      ...SETTINGS,
      quests_builder_options: { quests_builder_data: '[{' },
    });
    expect([form.stage(), form.hasFailed()]).toEqual(['loading', true]);
  });

  it('adds new questions of the business, and keeps the answers', async () => {
    await openUnanswered();
    await fillIn();
    form.questions.change(0, { ...form.questions.questions()[0], userData: 'Run' });
    const saved = form.save();
    await (
      await asked('answers_questions')
    )({ error: 'This form has changed' });
    // Saving ends before the new questions arrive; the settings are requested again and answered
    // below.
    await saved;
    const more = [{ type: 'text', label: 'Sleep', required: true }, ...(JSON.parse(QUESTIONS) as object[])];
    await (
      await asked('client_area_settings')
    )({ quests_enabled: 1, quests_builder_options: { quests_builder_data: more } });
    expect(form.questions.questions().map(({ label, userData }) => [label, userData])).toEqual([
      ['Sleep', undefined],
      ['Goal', 'Run'],
    ]);
    // The failed save still counts as an attempt, so the new required question "Sleep" brings up
    // the error at once.
    expect(form.error()).toBe('Please enter all fields');
  });

  it('sends preferences only if changed here, and again after a failure', async () => {
    await openUnanswered();
    await fillIn();
    form.questions.change(0, { ...form.questions.questions()[0], userData: 'Run' });
    const flags = form.preferences();
    // Without a difference from the loaded preferences, `save` would have none to send.
    if (flags) form.preferences.set({ ...flags, sms_payment_notifications: true });
    // The first round stores the answers but has the preferences refused, so the input stays. The
    // second must send both again, and ends at "loading" so that the next visit fetches the saved
    // answers.
    for (const isRefused of [true, false]) {
      const saved = form.save();
      await (
        await asked('answers_questions')
      )({ success: true });
      const reply = isRefused ? { error: 'Not today' } : { success: true };
      await (
        await asked('save_communication_preferences')
      )(reply);
      await saved;
      expect(form.stage()).toBe(isRefused ? 'filling' : 'loading');
    }
  });
});
