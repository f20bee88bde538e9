import type { UserModel } from '@core/session/user.model';

/** What an e-mail is called until somebody gives it a better name. */
export const defaultSubject = ({
  business_name,
  country_name,
}: Pick<UserModel, 'business_name' | 'country_name'>) =>
  `${business_name || country_name || ''} sent you a message`.trim();
