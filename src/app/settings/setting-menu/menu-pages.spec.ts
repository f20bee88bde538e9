/*
 * Checks which menu pages a viewer sees and in which order. Each row pairs a viewer with the
 * expected labels, and the whole array is compared, so a missing, additional or misplaced page
 * fails the test.
 */
import { type Viewer, menuPages } from './menu-pages';

/**
 * Every optional feature is on, but the user has no role. That the profile is then the only page
 * shows that features alone don't open the others.
 */
const NO_RIGHTS: Viewer = {
  isClient: false,
  isSettingsStaff: false,
  isInFamily: false,
  hasSingleSignOn: false,
  canStoreMethod: true,
  hasForm: true,
  hasSharedItems: true,
  hasPush: true,
  hasContact: true,
};
const OWNER = { ...NO_RIGHTS, isSettingsStaff: true };
const CLIENT = { ...NO_RIGHTS, isClient: true };
const OWN = ['My Profile', 'Personal Info'];
const PREFERENCES = 'Communication Preferences';
/**
 * Staff and clients have separate entries labelled `Shared Items`: it comes before the push page
 * for staff and after it for clients.
 */
const [PUSH, SHARED, CONTACT] = ['Push Notifications', 'Shared Items', 'Business contact info'];

describe('menuPages', () => {
  it.each<[who: string, viewer: Viewer, pages: readonly string[]]>([
    ['the owner', OWNER, ['My Profile', 'Settings', 'Trainers', SHARED, PUSH]],
    ['a trainer without the right', NO_RIGHTS, ['My Profile']],
    ['a brand without push', { ...OWNER, hasPush: false }, ['My Profile', 'Settings', 'Trainers', SHARED]],
    ['a brand with single sign-on', { ...NO_RIGHTS, hasSingleSignOn: true }, []],
    [
      'a client',
      CLIENT,
      [...OWN, 'Payment Method', PREFERENCES, 'Client Form', 'Family Account', PUSH, SHARED, CONTACT],
    ],
    [
      'a member of a family',
      { ...CLIENT, isInFamily: true },
      [...OWN, PREFERENCES, 'Client Form', PUSH, SHARED, CONTACT],
    ],
    [
      'a client with most pages hidden',
      { ...CLIENT, canStoreMethod: false, hasForm: false, hasSharedItems: false, hasContact: false },
      [...OWN, PREFERENCES, 'Family Account', PUSH],
    ],
  ])('shows the right pages to %s', (_, viewer, pages) =>
    expect(menuPages(viewer).map(({ label }) => label)).toEqual(pages),
  );
});
