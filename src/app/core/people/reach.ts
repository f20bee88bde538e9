interface Reachable {
  readonly email?: string | null;
  readonly phone1?: string | null;
  readonly phone2?: string | null;
  readonly has_email?: unknown;
  readonly has_phone?: unknown;
}

/* For other trainers' clients, only `has_email` and `has_phone` are known. They are also set for family
   members who are contacted through the master account. */

export const hasMail = ({ email, has_email }: Reachable): boolean => Boolean(email?.trim() || has_email);

export const hasPhone = ({ phone1, phone2, has_phone }: Reachable): boolean =>
  Boolean(phone1 || phone2 || has_phone);
