/** A business that the user owns. */
export interface ExtraAccount {
  readonly id: string;
  readonly name?: string | null;
  readonly photo_url?: string | null;
  readonly avatar_color?: string | null;
}

/** A business that the user works for. */
export interface AdditionalTrainer {
  readonly id: string;
  readonly name_pt?: string;
  readonly business_name_pt?: string;
}

export interface AccountOfAnyKind {
  readonly user_id: string;
  readonly user_name?: string;
  readonly login_as: string;
}

export interface FamilyMember {
  readonly client_id: string;
  readonly first?: string;
  readonly last?: string;
  readonly photo_url?: string | null;
  readonly avatar_color?: string | null;
}

export interface OtherBusinessAccount {
  readonly account_id: string;
  readonly account_name?: string | null;
}

/** The response to signing in: a session, or accounts to choose from. */
export interface LoginResult {
  readonly token?: string;
  readonly user?: object;
  readonly module?: string;
  readonly extra_pts?: readonly ExtraAccount[];
  readonly additional_trainers?: readonly AdditionalTrainer[];
  readonly multiple_users?: readonly AccountOfAnyKind[];
  readonly family_clients?: readonly FamilyMember[];
  readonly family_email?: string;
  readonly available_accounts?: readonly OtherBusinessAccount[];
  /**
   * Set after switching accounts. A business user then returns to the settings menu, where the switch began.
   */
  readonly reload?: boolean;
  /** Why the app has switched accounts by itself. */
  readonly notice?: string;
}
