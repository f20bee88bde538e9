/*
 * Renders the avatar with different inputs and checks the disc's letters and colour, and the
 * change between photo and disc. `open` creates a component for a set of inputs and returns
 * functions that look up the photo and the disc afresh, as the template swaps one for the other.
 */
import { TestBed } from '@angular/core/testing';
import { TrainerModel } from '@core/people/trainer.model';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { AvatarRandomComponent } from './avatar-random.component';

const UNASSIGNED = TrainerModel.NO_ASSIGNED_TRAINER;
/**
 * The component passes #838c9e for clients, which is rgb(131, 140, 158), so the expected client
 * colour is the darker result of `avatarColors`. The other two come back unchanged.
 */
const [CLIENT, TRAINER, GREY] = ['rgb(110, 119, 137)', 'rgb(234, 201, 76)', 'rgb(103, 107, 117)'];

function open(inputs: object) {
  const fixture = TestBed.createComponent(AvatarRandomComponent);
  const set = (values: object) => {
    for (const [name, value] of Object.entries(values)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
  };
  set(inputs);
  const page: HTMLElement = fixture.nativeElement;
  return { page, set, photo: () => page.querySelector('img'), disc: () => page.querySelector('span') };
}

describe('AvatarRandomComponent', () => {
  it("shows a person's initials in their colour", () => {
    // A missing or blank name is replaced by the other one, so "Anna" alone gives "AA". The
    // unassigned trainer is recognised by name or sign, and is grey even with `isClient`.
    const cases: [inputs: object, initials: string, color: string][] = [
      [{ first: 'Anna', last: 'Lee' }, 'AL', TRAINER],
      [{ first: 'Anna' }, 'AA', TRAINER],
      [{ last: 'Lee' }, 'LL', TRAINER],
      [{ first: ' ', last: 'Lee' }, 'LL', TRAINER],
      [{}, '?', TRAINER],
      [{ first: 'Anna', last: 'Lee', isClient: true }, 'AL', CLIENT],
      [{ first: 'Anna', last: 'Lee', color: '#000000' }, 'AL', 'rgb(0, 0, 0)'],
      [{ first: UNASSIGNED.first_name }, UNASSIGNED.sign, GREY],
      [{ first: UNASSIGNED.sign, isClient: true }, UNASSIGNED.sign, GREY],
    ];
    for (const [inputs, initials, color] of cases) {
      const disc = open(inputs).disc();
      expect([disc?.dataset['initials'], disc?.style.background], JSON.stringify(inputs)).toEqual([
        initials,
        color,
      ]);
    }
    // Must come before `open`, as the component reads the kind of app once, when it is created.
    TestBed.inject(StorageService).setModule(UserModel.CLIENT_MODULE);
    expect(open({ first: 'Anna' }).disc()?.style.background).toBe(CLIENT);
    expect(open({ first: 'Anna', isClient: false }).disc()?.style.background).toBe(TRAINER);
  });

  it("shows the initials if a photo can't be loaded, until there is a new one", () => {
    const { set, photo, disc } = open({ first: 'Anna', src: 'a.png' });
    photo()?.dispatchEvent(new Event('error'));
    // Sets no input, but renders again, so that the disc replaces the photo.
    set({});
    expect([photo(), disc()?.dataset['initials']]).toEqual([null, 'AA']);
    set({ src: 'b.png' });
    expect(photo()?.getAttribute('src')).toBe('b.png');
  });
});
