/*
 * Checks which drafts remain after a session ends, a user signs out, another user signs in or time
 * passes. `setUp` signs a person in and keeps two drafts under the same `of`, a workout with 12
 * reps and another kind with 5. The tests then change the user through `signIn` and look at what
 * the same two `Drafts` objects find. Only the navigation is replaced, so drafts pass through the
 * real storage and authentication services.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { AppConstants } from '@core/constants/app.constants';
import { setClock } from '@core/records/clock';
import { AuthenticationService } from './authentication.service';
import { Drafts } from './drafts';
import { StorageService } from './storage.service';
import { Unanswered } from './unanswered';
import { UserModel } from './user.model';

/**
 * The owner, the colleague and the client share the id "1", so drafts would get mixed up if they
 * were matched by id alone.
 */
const PEOPLE = {
  owner: { id: '1', account_owner_trainer_id: '5' },
  colleague: { id: '1', trainer_id: '6' },
  ownerElsewhere: { id: '2', trainer_id: '9' },
  client: { id: '1', client_id: '1', is_client: true },
  clientsChild: { id: '3', client_id: '3', is_client: true },
};
type Person = keyof typeof PEOPLE;

describe('drafts', () => {
  const setUp = (first: Person) => {
    localStorage.clear();
    const navigator = { navigateRoot: () => Promise.resolve(true) };
    TestBed.configureTestingModule({ providers: [{ provide: NavController, useValue: navigator }] });
    const storage = TestBed.inject(StorageService);
    // The token defaults to the person's key, so a test can pass that key to `endSession`, which
    // ignores tokens other than the stored one.
    const signIn = (person: Person, token = person) => {
      storage.setToken(token);
      storage.setModule('is_client' in PEOPLE[person] ? 'client' : 'pt');
      storage.setUser(new UserModel(PEOPLE[person]));
    };
    // `Drafts` calls `inject` in its field initialisers, which fails outside an injection context.
    const [workouts, others] = TestBed.runInInjectionContext(() => [
      new Drafts<{ reps: number }>('workout'),
      new Drafts<{ reps: number }>('other'),
    ]);
    // Must come before `keep`, which marks each draft with the user in storage at that moment.
    signIn(first);
    workouts.keep('plan', { reps: 12 });
    others.keep('plan', { reps: 5 });
    return { authentication: TestBed.inject(AuthenticationService), signIn, workouts, others };
  };

  it.each<[Person, Person]>([
    ['owner', 'colleague'],
    ['owner', 'ownerElsewhere'],
    ['owner', 'client'],
    ['client', 'clientsChild'],
  ])('are kept for %s, but not for %s, if the service ends the session', async (own, next) => {
    const { authentication, signIn, workouts, others } = setUp(own);
    await authentication.endSession(own);
    signIn(next);
    expect(workouts.find('plan')).toBeNull();
    // Uses the same kind and `of` as the first user's draft, which must not be overwritten: 12
    // reps are expected again below.
    workouts.keep('plan', { reps: 8 });
    signIn(own);
    expect(workouts.find('plan')).toEqual({ reps: 12 });
    workouts.drop('plan');
    expect([workouts.find('plan'), others.find('plan')]).toEqual([null, { reps: 5 }]);
  });

  it('are deleted from all accounts of a family when the user signs out', async () => {
    const { authentication, signIn, workouts } = setUp('client');
    TestBed.inject(StorageService).setNativeStorage(AppConstants.SIGN_IN_ACCOUNT_KEY, 'client/1/');
    signIn('clientsChild');
    workouts.keep('plan', { reps: 8 });
    // The child's draft has a different `by` from the client's, so it can only be deleted because
    // its `login` matches.
    signIn('client');
    expect(workouts.find('plan')).toEqual({ reps: 12 });
    await authentication.handleLogout();
    // The filtered list is written back even when nothing is left in it, so the key holds an empty
    // array instead of being absent.
    expect(localStorage.getItem(AppConstants.DRAFTS_KEY)).toBe('[]');
  });

  it('are deleted when their user signs out, but not those of others', async () => {
    const { authentication, signIn, workouts, others } = setUp('client');
    // Ending the session keeps the client's drafts, so the owner's sign-out below finds drafts of
    // two users.
    await authentication.endSession('client');
    signIn('owner');
    workouts.keep('plan', { reps: 8 });
    await authentication.handleLogout();
    signIn('owner');
    // `hasAny` looks at every kind, so it also shows that no workout of the owner is left.
    expect([workouts.find('plan'), others.hasAny()]).toEqual([null, false]);
    signIn('client');
    expect([workouts.find('plan'), others.hasAny()]).toEqual([{ reps: 12 }, true]);
  });

  it('are deleted after a day, but workouts after a week', () => {
    const { workouts, others } = setUp('client');
    const keptAfter = (days: number) => {
      // Each offset counts from the real time, so 1.1 days after 0.9 doesn't add up to 2.
      setClock(new Date(Date.now() + days * 24 * 60 * 60 * 1000));
      return [workouts, others].map((drafts) => drafts.find('plan') !== null);
    };
    expect([0.9, 1.1].map(keptAfter)).toEqual([
      [true, true],
      [true, false],
    ]);
    expect([6.9, 7.1].map(keptAfter)).toEqual([
      [true, false],
      [false, false],
    ]);
    // Otherwise the next tests would run with the clock 7.1 days ahead.
    setClock();
  });

  it("don't include unanswered requests", () => {
    const { workouts, others } = setUp('owner');
    // The drafts from `setUp` have content, and would make `hasAny` true by themselves.
    for (const drafts of [workouts, others]) drafts.drop('plan');
    TestBed.inject(Unanswered).add('note');
    expect(others.hasAny()).toBe(false);
  });
});
