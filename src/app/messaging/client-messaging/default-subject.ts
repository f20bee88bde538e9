/*
 * Builds the email subject to start with; without a name, trim removes the leading space.
 */
import type { UserModel } from '@core/session/user.model';

export const defaultSubject = ({
  business_name,
  country_name,
}: Pick<UserModel, 'business_name' | 'country_name'>) =>
  `${business_name || country_name || ''} sent you a message`.trim();
