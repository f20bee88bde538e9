/*
 * Checks that the introduction requires signing in, changes its slides by itself or by a tap, and
 * can be skipped.
 */
import { expect, test } from '../test.ts';

// With reduced motion, the slides don't advance automatically.
test.use({ reducedMotion: 'no-preference' });

test('the introduction advances automatically and leads to the dashboard', async ({ page, signIn }) => {
  await page.goto('/authentication-introduction');
  await expect(page).toHaveURL(/authentication-login/);
  await signIn('owner@example.com', '/authentication-introduction');
  await expect(page.getByRole('heading', { name: 'Calendar Scheduling' })).toBeInViewport();
  // Nothing has been tapped yet, so only the automatic advance can bring this slide into view.
  await expect(page.getByRole('heading', { name: 'Payment Processing' })).toBeInViewport();
  await page.getByLabel('Reminders').click();
  await expect(page.getByRole('heading', { name: 'Reminders' })).toBeInViewport();
  await page.getByText('Skip to dashboard').click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
});
