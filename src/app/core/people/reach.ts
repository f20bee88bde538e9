interface Reachable {
  readonly email?: string | null;
  readonly phone1?: string | null;
  readonly phone2?: string | null;
  readonly has_email?: unknown;
  readonly has_phone?: unknown;
}

/*
 * Of another trainer's client it is only known whether there is an address, and members of a family may have none of their own: the
 * main account hears for them.
 */

export const hasMail = ({ email, has_email }: Reachable): boolean => Boolean(email?.trim() || has_email);

export const hasPhone = ({ phone1, phone2, has_phone }: Reachable): boolean =>
  Boolean(phone1 || phone2 || has_phone);
