/*
 * Runs `EditedForm` inside small host components, with the real draft storage but a stubbed
 * `AlertService` that records each question and replies with the current `answer`. Most tests type
 * into a form, have its draft stored through `hide`, and open a second instance with the same key
 * to see whether the draft is offered. `asked` and `answer` are shared by all tests and reset
 * before each one. `questions` empties the list, so each check covers only what was asked since
 * the previous one.
 */
import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { Subject } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService, type Answer, type Question } from '@core/feedback/alert.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { NumberControl } from '@core/ui/controls/number-control.component';
import { EditedForm } from './edited-form';

@Component({ template: '' })
class NoteForm {
  readonly id = signal('');
  readonly isLoaded = signal(true);
  readonly edited = new EditedForm('note', {
    // An empty `recordId` still gives the key `note/`, so drafts are stored. Only `undefined`
    // would turn them off.
    opened: () => ({ text: '' }),
    recordId: this.id,
    isReady: this.isLoaded,
    // Saves nothing, and `mayLeave` returns false after the answer "yes".
    save: () => undefined,
  });
}

@Component({ template: '' })
class RenamedNoteForm {
  /**
   * The kind and the empty id give the same key as a new `NoteForm`, `note/`. `word` only changes
   * the questions.
   */
  readonly edited = new EditedForm('note', {
    word: () => 'memo',
    opened: () => ({ text: '' }),
    recordId: () => '',
  });
}

class Author {
  declare readonly first: string;
  declare readonly password: string;

  /**
   * `restoreClasses` calls this constructor with the plain object from the stored JSON, so it has
   * to accept all fields in one argument.
   */
  constructor(data: object) {
    Object.assign(this, data);
  }

  /**
   * A getter on the prototype isn't part of the JSON, so it only works after a restore if the
   * class was restored too.
   */
  get initial(): string {
    return this.first.charAt(0);
  }
}

@Component({ template: '' })
class LetterForm {
  /**
   * The record and its id are separate signals, so that a test can change one without the other.
   * Both must be declared before `edited`, which takes them as options.
   */
  readonly arrived = signal({ author: new Author({ first: 'Ana', password: '' }), text: '', topic: '' });
  readonly of = signal('');
  readonly edited = new EditedForm('letter', { opened: this.arrived, recordId: this.of });
}

@Component({
  imports: [NumberControl],
  template: '<div hidden><app-number-control decimal="true" [isExact]="true" /></div>',
})
class RateForm {
  /**
   * Without `recordId` no draft is stored, and `form` stays equal to `opened`. Only the invalid
   * amount can make `mayLeave` ask.
   */
  readonly edited = new EditedForm('rate', { opened: () => ({}) });
}

describe('unsaved input', () => {
  const asked: Question[] = [];
  let answer: Answer;
  let fixture: ComponentFixture<NoteForm> | undefined;
  const ask = (question: Question) => {
    asked.push(question);
    return Promise.resolve(answer);
  };

  beforeEach(() => {
    // There is no other window.
    Object.defineProperty(navigator, 'locks', { value: undefined, configurable: true });
    // Destroying a form with a pending timer stores its draft, so this has to come before the
    // storage is cleared.
    fixture?.destroy();
    localStorage.clear();
    asked.length = 0;
    answer = 'yes';
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertService, useValue: { ask } },
        { provide: NavController, useValue: { navigateRoot: () => Promise.resolve(true) } },
      ],
    });
  });

  // The id and the loading state are set before the first `detectChanges`, as that runs the effect
  // that offers a draft. The timeout then lets the question be answered and the draft be restored.
  const open = async (isLoaded = true, id = '') => {
    fixture?.destroy();
    fixture = TestBed.createComponent(NoteForm);
    const form = fixture.componentInstance;
    form.id.set(id);
    form.isLoaded.set(isLoaded);
    fixture.detectChanges();
    await new Promise((resolve) => setTimeout(resolve));
    return form;
  };
  /** Puts the app in the background, where the phone may close it. */
  const hide = () => document.dispatchEvent(new Event('visibilitychange'));
  // `hide` makes the form store its draft at once, instead of after the pause.
  const type = (form: NoteForm, text: string) => {
    form.edited.form.set({ text });
    hide();
  };
  /** The questions asked since the last call. */
  const questions = () => asked.splice(0).map(({ header = 'Save?', message }) => `${header} ${message}`);

  it('includes an invalid amount, even on a tab that is not open', async () => {
    const page = TestBed.createComponent(RateForm);
    await page.whenStable();
    expect(await page.componentInstance.edited.mayLeave()).toBe(true);
    const rate = (page.nativeElement as HTMLElement).querySelector('input') as HTMLInputElement;
    rate.value = '60/h';
    rate.dispatchEvent(new Event('input'));
    rate.dispatchEvent(new FocusEvent('blur'));
    expect(await page.componentInstance.edited.mayLeave()).toBe(false);
    expect(questions()).toHaveLength(1);
  });

  it('is offered when the form opens again, unless undone, saved or discarded', async () => {
    type(await open(), 'Left knee');
    const again = await open();
    expect(questions()).toEqual([expect.stringContaining('Unsaved note')]);
    expect([again.edited.form(), again.edited.isChanged()]).toEqual([{ text: 'Left knee' }, true]);
    // In the first case the empty text equals the opened record, so `storeDraft` drops the draft
    // instead of keeping it.
    for (const end of [
      () => type(again, ''),
      () => again.edited.end(),
      async () => {
        answer = 'no';
        expect(await again.edited.mayLeave()).toBe(true);
        // Removes the question that `mayLeave` asked, so that the check below only sees those of
        // `open`.
        questions();
      },
    ]) {
      type(again, 'Right knee');
      await end();
      await open();
      expect(questions()).toEqual([]);
    }
  });

  it('is kept if the session ends right after typing', async () => {
    const storage = TestBed.inject(StorageService);
    const signIn = () => {
      storage.setToken('session');
      storage.setUser(new UserModel({ id: '1', trainer_id: '5' }));
    };
    signIn();
    // There is no `hide` here, so the draft hasn't been stored yet when `endSession` is called.
    (await open()).edited.form.set({ text: 'Left knee' });
    await TestBed.inject(AuthenticationService).endSession('session');
    signIn();
    expect((await open()).edited.form()).toEqual({ text: 'Left knee' });
  });

  it('is offered even if the form has got another name since', async () => {
    type(await open(), 'Left knee');
    TestBed.createComponent(RenamedNoteForm).detectChanges();
    await new Promise((resolve) => setTimeout(resolve));
    expect(questions()).toEqual([expect.stringMatching(/Unsaved memo .* to this memo/)]);
  });

  it('is restored with its classes, but without passwords', async () => {
    const open = async () => {
      const letter = TestBed.createComponent(LetterForm);
      letter.detectChanges();
      await new Promise((resolve) => setTimeout(resolve));
      return letter.componentInstance.edited.form;
    };
    const author = new Author({ first: 'Tom', password: 'secret' });
    (await open()).update((letter) => ({ ...letter, author }));
    hide();
    expect(JSON.stringify({ ...localStorage })).not.toContain('secret');
    // The opened letter serves as the model: its author is an `Author`, so the stored one becomes
    // an `Author` too. The initial T, not A for Ana, shows that the draft was restored.
    const again = (await open())();
    expect([again.author.initial, again.author.password]).toEqual(['T', '']);
  });

  it('is kept when more of the record loads, and cleared for another record', () => {
    const { arrived, of, edited } = TestBed.createComponent(LetterForm).componentInstance;
    edited.form.update((letter) => ({ ...letter, text: 'Hello' }));
    // Same id, so the input is merged: the text comes from the user and the topic from the new
    // record. With id 7 below, the form becomes the record itself, and the text is empty again.
    arrived.update((letter) => ({ ...letter, topic: 'Knee' }));
    expect(edited.form()).toMatchObject({ text: 'Hello', topic: 'Knee' });
    of.set('7');
    expect(edited.form()).toMatchObject({ text: '', topic: 'Knee' });
  });

  it("survives a failed load, and isn't offered for another record", async () => {
    type(await open(), 'Left knee');
    const unread = await open(false);
    // The unread form equals its empty record, which would normally drop the draft. `storeDraft`
    // returns before that because the form isn't ready.
    hide();
    expect(await unread.edited.mayLeave()).toBe(true);
    await open(true, '7');
    expect(questions()).toEqual([]);
    await open();
    expect(questions()).toHaveLength(1);
  });

  it("isn't offered while it is being typed, and doesn't replace an earlier draft", async () => {
    const typeAhead = async () => {
      const form = await open(false);
      form.edited.form.set({ text: 'Right' });
      // The form has loaded, and its draft is saved before it is redrawn.
      form.isLoaded.set(true);
      // Here `storeDraft` runs before the effect. It looks for an earlier draft first, and only
      // then stores "Right" under the same key.
      hide();
      fixture?.detectChanges();
      await new Promise((resolve) => setTimeout(resolve));
      const { text } = form.edited.form();
      // Otherwise the "Right" draft of the first call would be offered by the next `open`, and the
      // last check would count two questions.
      form.edited.drop();
      return text;
    };
    expect(await typeAhead()).toBe('Right');
    expect(questions()).toEqual([]);
    type(await open(), 'Left knee');
    expect(await typeAhead()).toBe('Left knee');
    expect(questions()).toHaveLength(1);
  });

  it("isn't offered if the form was saved before it had loaded", async () => {
    const form = await open(false);
    form.edited.form.set({ text: 'Left knee' });
    // `keep` also marks the key as offered, so the effect doesn't offer the form its own draft
    // once it has loaded.
    form.edited.keep();
    form.isLoaded.set(true);
    fixture?.detectChanges();
    form.edited.end();
    await open();
    expect(questions()).toEqual([]);
  });

  // Sends the form in a write that fails without any reply. Awaiting `sent` lets the write handle
  // the error before the test goes on.
  const loseResponse = async (form: NoteForm) => {
    const replies = new Subject<Reply>();
    const write = { send: () => replies, adds: 'note', form: form.edited };
    const sent = TestBed.inject(WriteService).runWrite(write);
    replies.error(new Error('cut off'));
    await sent;
  };

  it('is neither lost nor sent twice after a lost response, even without changes', async () => {
    const first = await open();
    await loseResponse(first);
    // For an unconfirmed form "yes" means "Keep it", so leaving is allowed and `save` isn't
    // called.
    expect(await first.edited.mayLeave()).toBe(true);
    expect(questions()).toEqual([expect.stringContaining('This note may already have been saved')]);

    await open(true, '7');
    expect(questions()).toEqual([]);
    // "No" forgets both the draft and the unanswered request, so neither `mayLeave` nor the next
    // `open` asks again.
    answer = 'no';
    const again = await open();
    expect(questions()).toEqual(['This note may already have been saved Continue where you left off?']);
    expect(await again.edited.mayLeave()).toBe(true);
    await open();
    expect(questions()).toEqual([]);
  });

  it('stays while the user checks, and is offered again before it would be replaced', async () => {
    const first = await open();
    type(first, 'Left knee');
    await loseResponse(first);
    answer = 'closed';
    const again = await open();
    expect(asked.splice(0)).toMatchObject([{ needsAnswer: false }]);
    // After "closed" the form no longer owns the draft, so storing the unchanged form leaves it in
    // place.
    hide();
    expect(await again.edited.mayLeave()).toBe(true);
    expect(questions()).toEqual([]);

    const third = await open();
    answer = 'yes';
    // The closed question cleared the offered key, so this input triggers the offer again. It now
    // needs an answer, as the form has changed, and "yes" replaces "Right" with the earlier draft.
    type(third, 'Right');
    await new Promise((resolve) => setTimeout(resolve));
    expect(asked).toMatchObject([{ needsAnswer: false }, { needsAnswer: true }]);
    expect(third.edited.form()).toEqual({ text: 'Left knee' });
  });
});
