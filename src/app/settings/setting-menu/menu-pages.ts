/** The facts about the user, their rights and the brand that determine the pages of the menu. */
export interface Viewer {
  readonly isClient: boolean;
  /** Whether the user can edit the settings of the business. */
  readonly isSettingsStaff: boolean;
  /** Whether the client belongs to another client's master account, which pays and manages the family. */
  readonly isInFamily: boolean;
  /** Whether clients sign in through the brand's own system. */
  readonly hasSingleSignOn: boolean;
  readonly canStoreMethod: boolean;
  readonly hasForm: boolean;
  readonly hasSharedItems: boolean;
  readonly hasPush: boolean;
  readonly hasContact: boolean;
}

export interface MenuPage {
  readonly label: string;
  readonly icon?: string;
  readonly path: string;
}

interface MenuGroup {
  readonly label: string;
  readonly icon: string;
  readonly pages: readonly MenuPage[];
}

const BUSINESS_SETTINGS: MenuGroup = {
  label: 'Settings',
  icon: 'settings-outline',
  pages: [
    { label: 'Account', path: '/setting-account' },
    { label: 'Client Area', path: '/setting-client-area' },
    { label: 'Payment Integration', path: '/setting-payment-integration' },
    { label: 'Invoicing', path: '/setting-invoice-receipts-tax' },
    { label: 'Notifications', path: '/setting-notifications' },
    { label: 'Other', path: '/setting-miscellaneous' },
  ],
};

/** Returns the pages of the settings menu, in order. */
export function menuPages(viewer: Viewer): readonly (MenuPage | MenuGroup)[] {
  const { isClient, isSettingsStaff: isStaff, isInFamily } = viewer;
  const page = (isShown: boolean, label: string, icon: string, path: string): readonly MenuPage[] =>
    isShown ? [{ label, icon, path }] : [];
  const profile = isClient ? '/setting-personal-settings' : '/setting-personal';
  return [
    ...page(!viewer.hasSingleSignOn, 'My Profile', 'person-outline', profile),
    ...(isStaff ? [BUSINESS_SETTINGS] : []),
    ...page(isClient, 'Personal Info', 'reader-outline', '/personal-info'),
    ...page(
      isClient && !isInFamily && viewer.canStoreMethod,
      'Payment Method',
      'card-outline',
      '/setting-payment-methods',
    ),
    ...page(isClient, 'Communication Preferences', 'chatbubbles-outline', '/communication-preferences'),
    ...page(isClient && viewer.hasForm, 'Client Form', 'clipboard-outline', '/my-client-form'),
    ...page(isClient && !isInFamily, 'Family Account', 'people-outline', '/setting-family-account'),
    ...page(isStaff, 'Trainers', 'people-outline', '/trainer-management'),
    ...page(isStaff, 'Shared Items', 'folder-open-outline', '/setting-shared-documents'),
    ...page(
      (isClient || isStaff) && viewer.hasPush,
      'Push Notifications',
      'notifications-outline',
      '/setting-push-notifications',
    ),
    ...page(isClient && viewer.hasSharedItems, 'Shared Items', 'folder-open-outline', '/shared-documents'),
    ...page(
      isClient && viewer.hasContact,
      'Business contact info',
      'business-outline',
      '/setting-business-contact',
    ),
  ];
}
