import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthenticationService } from './authentication.service';
import { Drafts } from './drafts';
import { StorageService } from './storage.service';
import { UserModel } from './user.model';

describe('what was entered but not saved', () => {
  const setUp = () => {
    localStorage.clear();
    const navigator = { navigateRoot: () => Promise.resolve(true) };
    TestBed.configureTestingModule({ providers: [{ provide: NavController, useValue: navigator }] });
    const storage = TestBed.inject(StorageService);
    const signIn = (id: string, token: string) => {
      storage.setToken(token);
      storage.setModule('client');
      storage.setUser(new UserModel({ id }));
    };
    const [workouts, others] = TestBed.runInInjectionContext(() => [
      new Drafts<{ reps: number }>('workout'),
      new Drafts<{ reps: number }>('other'),
    ]);
    signIn('1', 'a');
    workouts.keep('plan', { reps: 12 });
    others.keep('plan', { reps: 5 });
    return { authentication: TestBed.inject(AuthenticationService), signIn, workouts, others };
  };

  it('is there again after a session that the service has ended, for its user alone', async () => {
    const { authentication, signIn, workouts, others } = setUp();
    await authentication.endSession('a');
    signIn('2', 'b');
    expect(workouts.find('plan')).toBeNull();
    workouts.keep('plan', { reps: 8 });
    signIn('1', 'c');
    expect(workouts.find('plan')).toEqual({ reps: 12 });
    workouts.drop('plan');
    expect([workouts.find('plan'), others.find('plan')]).toEqual([null, { reps: 5 }]);
  });

  it('is gone once somebody has signed out', async () => {
    const { authentication, signIn, workouts } = setUp();
    await authentication.handleLogout();
    signIn('1', 'b');
    expect(workouts.find('plan')).toBeNull();
  });
});
