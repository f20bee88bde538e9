/*
 * Hands `writes` what a client buys or pays: a purchase in the store, automatic payments turned
 * back on, and an amount entered by hand. Two cases first run `changeCard`, which prepares the
 * account through the service instead of the page. The last case enters its amount by tapping '4'
 * and then '5'.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { writes } from './writes.ts';

/**
 * The business has removed the card with which the client was paying for a package in instalments. The client has
 * stored another one.
 */
async function changeCard(page: Page): Promise<void> {
  const visitor = new Visitor(new URL(page.url()).origin);
  const client = await visitor.signIn('client@example.com');
  // The owner's requests below need the client's id, and the client's own session supplies it.
  const { client_id } = await client.get('user_logined');
  const owner = await visitor.signIn('owner@example.com');
  // Takes the first package in the list and throws if the list is empty.
  const [{ id: package_id }] = await owner.get('services_packages');
  const inParts = { collect_pay_now_for_package_count: 3, collect_pay_now_for_package_period: 'Weekly' };
  await owner.set('assign_package', { client_id, package_id, custom_fields: { owing: 90 }, ...inParts });
  // The cards are listed after the package has been assigned and before the new card is added, so
  // the loop deletes the old ones and leaves the new one alone.
  const { cards } = await owner.set('manage_stripe', { client_id, action: 'get' });
  for (const { id: card_id } of cards)
    await owner.set('manage_stripe', { client_id, action: 'delete', card_id });
  await client.set('manage_stripe', { client_id, action: 'add', stripe_card_id: 'tok_Visa_4242_03_2099_a1' });
}

writes({
  'a purchase in the store': {
    who: 'client@example.com',
    sends: 'client_store_buy_item',
    to: ['Store', /^Memberships/, 'Buy Silver'],
    form: 'app-membership-detail',
    fill: { 'I accept the': true },
    taps: ['Buy', 'Yes'],
  },
  'a membership with automatic payments turned back on': {
    who: 'client@example.com',
    sends: 'client_collect_membership',
    open: changeCard,
    to: ['Finances', 'My Purchases', 'Memberships'],
    form: 'app-my-purchases-memberships',
    taps: ['Turn automatic payments back on', 'Yes'],
  },
  'a package with automatic payments turned back on': {
    who: 'client@example.com',
    sends: 'client_collect_package',
    open: changeCard,
    to: ['Finances', 'My Purchases'],
    form: 'app-my-purchases-packages',
    taps: ['Turn automatic payments back on', 'Yes'],
  },
  'a payment of an amount entered by the client': {
    who: 'client@example.com',
    sends: 'save_client_payment',
    to: ['Finances', 'Make Payment', '4', '5'],
    form: 'app-client-paynow-page',
    adds: 2,
    taps: ['Pay with Card', 'Yes'],
  },
});
