/*
 * Checks over HTTP how people get into their accounts: signing in, choosing and switching
 * accounts, remembered devices, signing up, invitations and password resets. One service is
 * started for the whole run, and a visitor sends its requests, or signs in and gets a session with
 * a token of its own. Emails are read from the service's outbox page, which shows the newest
 * first. The tests share the service's data and clock, so their order matters: a changed password,
 * address or setting stays for the tests after it unless the test restores it.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { demoLogins, demoPassword } from '../demo/logins.ts';
import { openService, type Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let visitor: Visitor;
/**
 * The service asks for the time through a function, so assigning a new date here moves its time.
 * It stands still otherwise, which puts all requests of a test into the same moment unless the
 * test moves it.
 */
let clock = new Date();

before(async () => {
  service = await openService({ now: () => clock });
  visitor = service.visitor;
});
after(() => service.close());

/**
 * Uses the raw reply, as an ended session is an expected result here: the service answers it with
 * error code 403.
 */
const hasEnded = async (session: Visitor) =>
  (await session.ask('get', 'user_logined', {})).error_code === 403;

/** Opens the link in the latest email and sets the new password. */
async function choosePassword(password: string): Promise<number> {
  // The first link on the page belongs to the newest email, so call this before anything else
  // sends one. The link is a path on the service.
  const outbox = await (await fetch(`${service.url}/outbox`)).text();
  const [, link = ''] = /href="([^"]+)"/.exec(outbox) ?? [];
  const page = await fetch(service.url + link, { method: 'POST', body: new URLSearchParams({ password }) });
  // Each call also proves that a link can't be used twice. The returned status is that of the
  // first attempt.
  const repeated = await fetch(service.url + link, {
    method: 'POST',
    body: new URLSearchParams({ password: 'another-one' }),
  });
  assert.match(await repeated.text(), /has already been used/);
  return page.status;
}

describe('signing in', () => {
  it('each demo login opens its accounts, if necessary after choosing one', async () => {
    // For logins with several accounts: the field of the reply that lists them, and how an entry
    // of that list becomes the fields of the second sign-in. A family entry with `client_id` 7,
    // for example, is chosen by sending `family_client_id: 7`. Logins that aren't listed here must
    // open their only account at once.
    const lists: Record<string, [list: string, choice: (entry: Record<string, string>) => object]> = {
      'family@example.com': ['family_clients', ({ client_id }) => ({ family_client_id: client_id })],
      'chain@example.com': ['extra_pts', ({ id }) => ({ extra_pt_id: id })],
      'freelance@example.com': ['additional_trainers', ({ id }) => ({ additional_trainer_id: id })],
      'linked@example.com': ['available_accounts', ({ account_id }) => ({ diff_account_id: account_id })],
      'everyone@example.com': [
        'multiple_users',
        ({ login_as, user_id }) => ({
          login_as,
          ...(login_as === 'client' && { family_client_id: user_id }),
          ...(login_as === 'pt' && { extra_pt_id: user_id }),
        }),
      ],
    };
    for (const { email } of demoLogins) {
      const { result } = await visitor.login({ email, password: demoPassword });
      const [name, choice] = lists[email] ?? [];
      if (!name || !choice) {
        assert.ok(result.token && result.user.email === email && result.module, email);
        continue;
      }
      // The password alone gives no token here, just the list to choose from.
      assert.ok(!result.token && result[name].length > 1, email);
      const opened = new Set<string>();
      for (const entry of result[name]) {
        const session = await visitor.signIn(email, choice(entry));
        const user = await session.get('user_logined');
        // The first ID that is present identifies the account. If two choices opened the same one,
        // the set would be smaller than the list.
        opened.add(`${user.client_id ?? user.trainer_id ?? user.id}`);
      }
      assert.equal(opened.size, result[name].length, email);
    }
  });

  it('wrong passwords, unknown addresses and former trainers get the same error', async () => {
    // The last two have the right password, but ask for an account that isn't theirs. A single
    // message for all five keeps the reply from telling which part was wrong, or whether an
    // address is known.
    const tries = [
      { email: 'owner@example.com', password: 'wrong-password' },
      { email: 'nobody@example.com', password: demoPassword },
      { email: 'olive.hartmann@example.com', password: demoPassword },
      { email: 'owner@example.com', password: demoPassword, diff_account_id: '99999' },
      { email: 'client@example.com', password: demoPassword, family_client_id: '1' },
    ];
    const replies = await Promise.all(tries.map((fields) => visitor.login(fields)));
    assert.ok(replies.every(({ error, result }) => error === true && !result));
    assert.equal(new Set(replies.map(({ message }) => message)).size, 1);
  });

  it('signing out ends only the current session', async () => {
    // The same user signs in twice, which gives two tokens. Only the first is sent to `/logout/`,
    // so the second must still work.
    const [first, second] = [
      await visitor.signIn('owner@example.com'),
      await visitor.signIn('owner@example.com'),
    ];
    await first.post('/logout/', { token: first.token });
    assert.deepEqual([await hasEnded(first), await hasEnded(second)], [true, false]);
  });

  it('users can only switch between accounts of the same login', async () => {
    const { result } = await visitor.login({ email: 'chain@example.com', password: demoPassword });
    const [current, target] = result.extra_pts;
    const session = await visitor.signIn('chain@example.com', { extra_pt_id: current.id });
    // The profile lists the other accounts without the current one, so of this login's two
    // accounts only the target is left.
    assert.deepEqual(
      (await session.get('user_profile')).extra_accounts_list.map(({ id }: { id: string }) => id),
      [target.id],
    );
    // The refused switch must leave the session as it was, since the next request uses its token
    // again. The successful one then replaces the session, and the old token ends.
    const foreign = await visitor.login({ reload: true, token: session.token, extra_pt_id: '1' });
    assert.equal(foreign.error, true);
    const switched = await visitor.login({ reload: true, token: session.token, extra_pt_id: target.id });
    assert.equal(switched.result.user.id, target.id);
    assert.ok(await hasEnded(session));
  });

  it('trainers can switch between the businesses they work for', async () => {
    const { result } = await visitor.login({ email: 'freelance@example.com', password: demoPassword });
    const [{ id }] = result.additional_trainers;
    const session = await visitor.signIn('freelance@example.com', { additional_trainer_id: id });
    // The entry comes from the profile of the trainer, and its ID is sent as `extra_pt_id`,
    // although the first sign-in chose the business with `additional_trainer_id`. The entry's name
    // is that of the business, which shows where the switch has led.
    const [target] = (await session.get('user_profile')).extra_accounts_list;
    const switched = await visitor.login({ reload: true, token: session.token, extra_pt_id: target.id });
    assert.equal(switched.result.user.business_name, target.name);
  });

  it('a brand opens all locations of its business, and a location only itself', async () => {
    // The first location is the one whose ID the brand itself uses, as the next check confirms.
    // The steps below rely on this order.
    const [pilates, north] = await visitor.get('signup_client_details', { client_area_sub: 'tideway' });
    const brand = await visitor.get('load_branding_data', { brand_name: 'tideway' });
    assert.equal(brand.brand_pt_id, pilates.id);
    // Without a brand, clients see the contact details of their own business.
    const client = await visitor.signIn('client@example.com');
    const contact = async (brand_name: string) => (await client.get('contact_info', { brand_name }))[0];
    assert.deepEqual(
      [await contact('tideway'), await contact('')],
      [brand.brand_contact_info[0], '<b>Northlane Strength</b>'],
    );
    const person = { first: 'Ada', last: 'Park', email: 'ada@example.com', password: 'ada-has-a-secret' };
    // Asks for a location on the page of a brand. The result is undefined if the sign-in fails.
    const enter = async (diff_account_id: string, brand_name = 'tideway') =>
      (await visitor.login({ ...person, brand_name, diff_account_id })).result;
    const signUp = async (pt_id: string) =>
      assert.equal((await visitor.set('signup_client', { ...person, pt_id, phone1: '1' })).success, true);

    // With an account at the second location only, asking for the brand's own location opens that
    // account. The same request under another brand name opens nothing.
    await signUp(north.id);
    assert.equal((await enter(pilates.id)).user.user_id, north.id);
    assert.equal(await enter(pilates.id, 'evergreen'), undefined);
    // With accounts at both, the ID of the second location still opens that one directly, but the
    // ID of the brand's own location now gives a list of two. Each entry's `account_id` then opens
    // its own location, in the order of the list.
    await signUp(pilates.id);
    assert.equal((await enter(north.id)).user.user_id, north.id);
    const { available_accounts: accounts } = await enter(pilates.id);
    assert.deepEqual(
      await Promise.all(
        accounts.map(
          async ({ account_id }: Record<string, string>) => (await enter(account_id)).user.user_id,
        ),
      ),
      [pilates.id, north.id],
    );
    // One reset on the brand's page changes the password of both accounts. If it changed only one,
    // the new password would open that account without offering a list.
    const reset = { email: person.email, brand_name: 'tideway' };
    assert.equal((await visitor.set('reset_password', reset)).success, true);
    assert.equal(await choosePassword(demoPassword), 200);
    const { result } = await visitor.login({ ...person, password: demoPassword });
    assert.equal(result.available_accounts.length, 2);
  });

  it("only family members can switch between the family's accounts", async () => {
    const { result } = await visitor.login({ email: 'family@example.com', password: demoPassword });
    const [head, member] = result.family_clients;
    const session = await visitor.signIn('family@example.com', { family_client_id: member.client_id });
    const stranger = await visitor.signIn('client@example.com');
    // The token tells who asks, and the ID whom they want to become. The stranger's token is valid
    // too, so only the missing family tie can be the reason for the refusal.
    const switchTo = (token: string | null) =>
      visitor.login({ reload: true, token, signin_with_client_id: head.client_id });
    assert.equal((await switchTo(stranger.token)).error, true);
    assert.equal((await switchTo(session.token)).result.user.client_id, head.client_id);
  });

  it("a family can't sign in while its master account is suspended or inactive", async () => {
    const owner = await visitor.signIn('owner@example.com');
    const { result } = await visitor.login({ email: 'family@example.com', password: demoPassword });
    // The first entry is the master account. The other two are members: one is signed in, and the
    // other is the target of a switch.
    const [{ client_id: cid }, member, second] = result.family_clients;
    // Each pair locks the master account in one way and then undoes it, so that the second round
    // starts from a working family.
    const changes: readonly [suspend: object, restore: object][] = [
      [{ is_not_suspended_account: 0 }, { is_not_suspended_account: 1 }],
      [{ status: 'inactive' }, { status: 'active' }],
    ];
    for (const [suspend, restore] of changes) {
      const session = await visitor.signIn('family@example.com', { family_client_id: member.client_id });
      const switchTo = (signin_with_client_id: string) =>
        visitor.login({ reload: true, token: session.token, signin_with_client_id });
      await owner.set('client', { cid, ...suspend });
      // Only the master account was changed, yet the member's session is refused and can't move on
      // to another member either. Once the change is undone, the same token works again, so the
      // session was blocked rather than deleted.
      assert.deepEqual([await hasEnded(session), (await switchTo(second.client_id)).error], [true, true]);
      await owner.set('client', { cid, ...restore });
      assert.equal(await hasEnded(session), false);
    }
    // A parent who is in a child's account when it becomes inactive continues in their own.
    const inChild = await visitor.signIn('family@example.com', { family_client_id: member.client_id });
    await owner.set('client', { cid: member.client_id, status: 'inactive' });
    assert.ok(await hasEnded(inChild));
    // The token is refused for the child's account by now, but it must still be good for this
    // switch back to the parent's own.
    const own = await visitor.login({ reload: true, token: inChild.token, signin_with_client_id: cid });
    assert.equal(own.result.user.client_id, cid);
    await owner.set('client', { cid: member.client_id, status: 'active' });
    // Nor are they signed out if the child gets a login of their own.
    const later = await visitor.signIn('family@example.com', { family_client_id: member.client_id });
    // The session was opened with the parent's password, so a password for the child doesn't
    // concern it.
    await owner.set('client', { cid: member.client_id, password: 'k4w9tz2m' });
    assert.equal(await hasEnded(later), false);

    const device = { remember_me: 1, device_token: 'B80', family_client_id: member.client_id };
    const session = await visitor.signIn('family@example.com', device);
    // This is the password the master account already has. Setting it is enough to end the
    // family's sessions and to clear the remembered device, and later sign-ins with the demo
    // password keep working.
    await owner.set('client', { cid, password: demoPassword });
    assert.ok(await hasEnded(session));
    assert.deepEqual(await visitor.get('remembered_users', device), {});
  });

  it("inactive clients become active by signing in, on their brand's page too, if that's allowed", async () => {
    const owner = await visitor.signIn('owner@example.com');
    const login = { email: 'client@example.com', password: demoPassword };
    const cid = (await visitor.login(login)).result.user.client_id;
    // The brand's page answers the form with a redirect whose last path segment is a token for the
    // actual sign-in: `/a/b/xyz` gives `xyz`. The redirect isn't followed, as its `Location`
    // header could no longer be read then.
    const onBrandPage = async () => {
      const form = { method: 'POST', body: new URLSearchParams(login), redirect: 'manual' } as const;
      const { headers } = await fetch(`${service.url}/sign-on/civic`, form);
      return visitor.login({ sso_auth_token: headers.get('Location')?.split('/').at(-1) });
    };
    for (const clients_reactivate of [1, 0]) {
      await owner.set('client_area_settings', { clients_reactivate });
      for (const signIn of [() => visitor.login(login), onBrandPage]) {
        // Must be repeated before each attempt, as a successful sign-in has just made the client
        // active again.
        await owner.set('client', { cid, status: 'inactive' });
        assert.equal(Boolean((await signIn()).result?.token), clients_reactivate === 1);
      }
    }
    // The last attempts were refused and left the client inactive, but later tests sign in with
    // this account.
    await owner.set('client', { cid, status: 'active' });
  });
});

describe('remembered accounts', () => {
  it('open only on their own device, until removed or the password changes', async () => {
    // Signing in twice on the same device must leave a single entry, which the check of the names
    // below confirms.
    const remember = () => visitor.signIn('manager@example.com', { remember_me: 1, device_token: 'B77' });
    const listed = async (device_token: string): Promise<{ session_id: string; name: string }[]> =>
      Object.values(await visitor.get('remembered_users', { device_token }));
    const restore = (session_id: string, device_token: string) =>
      visitor.set('rememberme_restore', { session_id, device_token, os: false });

    const session = await remember();
    await remember();
    const entries = await listed('B77');
    assert.deepEqual(
      entries.map(({ name }) => name),
      ['Marcus Bell'],
    );
    const id = entries[0]?.session_id ?? '';
    // Knowing the session ID isn't enough: from another device the list is empty and restoring
    // gives an empty reply.
    assert.deepEqual([await listed('B78'), await restore(id, 'B78')], [[], {}]);
    assert.equal((await restore(id, 'B77')).user.first, 'Marcus');

    const change = {
      old_password: demoPassword,
      new_password: 'a-new-secret',
      new_password_confirm: 'a-new-secret',
    };
    // Sends the same change of password, with single fields replaced on demand. On the second call
    // the old password is no longer the current one, but the new one already is, so it passes. A
    // third call with a different new password has no such excuse and fails.
    const send = (more = {}) => session.set('update_user_profile', { new_password: { ...change, ...more } });
    // A repeated request succeeds, as the reply to the first one may have been lost.
    for (const { success } of [await send(), await send()]) assert.equal(success, true);
    assert.match((await send({ new_password: 'another-secret' })).error, /current password is incorrect/);
    // The remembered entry dates from before the change and no longer opens the account. The
    // session that made the change goes on.
    assert.deepEqual([await restore(id, 'B77'), await hasEnded(session)], [{}, false]);
  });
});

it('one-tap sign-in reopens the business an owner used last', async () => {
  const device_token = 'B81';
  const { result } = await visitor.login({ email: 'chain@example.com', password: demoPassword });
  const [first, second]: { id: string; name: string }[] = result.extra_pts;
  const device = { remember_me: 1, device_token, extra_pt_id: first?.id };
  const { token } = await visitor.signIn('chain@example.com', device);
  // The switch sends the device token along, so the remembered entry moves to the second business.
  // Without this update, one-tap sign-in would lead back to the first, or there would be two
  // entries.
  await visitor.login({ reload: true, token, device_token, extra_pt_id: second?.id });
  const [entry, ...more]: { session_id: string; business_name: string }[] = Object.values(
    await visitor.get('remembered_users', { device_token }),
  );
  assert.deepEqual([entry?.business_name, more], [second?.name, []]);
  const { user } = await visitor.set('rememberme_restore', { session_id: entry?.session_id, device_token });
  assert.equal(user.business_name, second?.name);
});

describe('new accounts', () => {
  // A complete and valid form. Tests replace single fields, so that a refusal can only come from
  // what they replaced.
  const business = {
    first: 'Ann',
    last: 'Lee',
    email: 'ann@example.com',
    password: 'annlee-secret',
    password_confirm: 'annlee-secret',
    webaddr: 'annlee',
    country_id: '840',
    timezone: 'Australia/Sydney',
    state: null,
    currency: 'USD',
  };

  it('a new business is empty, and no other can use its web address', async () => {
    assert.equal((await visitor.set('register_business', business)).success, true);
    const ann = await visitor.signIn('ann@example.com', { password: business.password });
    const { organization } = await ann.get('user_profile');
    // The form has no business name, so the first and last name of the owner make it up: `Ann` and
    // `Lee` give `Ann Lee`.
    assert.deepEqual([organization.business_name, organization.timezone], ['Ann Lee', 'Australia/Sydney']);
    for (const code of ['clients', 'services_products', 'contact_info'])
      assert.deepEqual(await ann.get(code), [], code);
    assert.equal((await ann.get('trainers')).length, 1);
    // The email is a new one, so only the web address can clash. `AnnLee` and `annlee` count as
    // the same.
    const second = await visitor.set('register_business', {
      ...business,
      email: 'other@example.com',
      webaddr: 'AnnLee',
    });
    assert.equal(second.error, 'Sorry, this address is taken.');
  });

  it('a new client is stored with the fields of the form only', async () => {
    const [{ id: pt_id }] = await visitor.get('signup_client_details', { client_area_sub: 'northlane' });
    // Holds `status` and `trainer_id` too, which clients can't decide themselves. The client must
    // end up active and without a trainer despite them.
    const form = {
      pt_id,
      first: 'Will',
      last: 'Oduya',
      email: 'will@example.com',
      password: 'will-secret',
      phone1: '0491 570 111',
      status: 'inactive',
      trainer_id: '2',
      sms_marketing_news_promos_notifications: false,
    };
    assert.equal(
      (await visitor.set('signup_client', { ...form, phone1: '' })).errors,
      'Please enter all required fields',
    );
    assert.equal((await visitor.set('signup_client', form)).success, true);
    const will = await visitor.signIn('will@example.com', { password: 'will-secret' });
    const preferences = await will.get('get_communication_preferences');
    // The choice sent as `false` is stored as 0, while a notification that the form doesn't
    // mention is on.
    assert.equal(preferences.sms_marketing_news_promos_notifications, 0);
    assert.equal(preferences.email_booking_notifications, 1);

    const owner = await visitor.signIn('owner@example.com');
    const client = (await owner.get('clients')).find(({ email }: { email: string }) => email === form.email);
    assert.deepEqual([client.phone1, client.status, client.trainer_id], [form.phone1, 'active', null]);

    // Clients who have signed up can sign in. Clients added by the business have no password yet.
    const signUpAgain = async () => (await visitor.set('signup_client', form)).errors;
    assert.match(await signUpAgain(), /Please sign in/);
    await owner.set('client', { cid: client.id, is_not_suspended_account: 0 });
    assert.match(await signUpAgain(), /ask your trainer/);
  });

  it('only locations that take new clients are offered to them', async () => {
    const [pilates, north] = await visitor.get('signup_client_details', { client_area_sub: 'tideway' });
    const owner = await visitor.signIn('chain@example.com', { extra_pt_id: north.id });
    // The second location closes its sign-up and stays closed for the tests after this one. The
    // form of the first must then offer only itself.
    assert.equal((await owner.set('my_website_settings', { disallow_clients_signup: 1 })).success, true);
    const { related_accs } = await visitor.get('signup_client_data', { pt_id: pilates.id });
    assert.deepEqual(related_accs, [{ pt_id: pilates.id, pt_name: pilates.business_name }]);
  });

  it('a reset link works once, and ends sessions of the old password', async () => {
    const before = await visitor.signIn('client@example.com');
    // The spaces and the capital letter are deliberate: the address must still be found. The demo
    // password no longer opens this account after this test.
    assert.equal((await visitor.set('reset_password', { email: ' Client@example.com ' })).success, true);
    assert.equal(await choosePassword('a-fresh-start'), 200);
    assert.ok(await hasEnded(before));
    await visitor.signIn('client@example.com', { password: 'a-fresh-start' });
    assert.equal((await visitor.login({ email: 'client@example.com', password: demoPassword })).error, true);
  });

  it('older reset links expire once a newer one was used', async () => {
    const email = 'staff@example.com';
    const outbox = async () => (await fetch(`${service.url}/outbox`)).text();
    await visitor.set('reset_password', { email });
    // Has to be read before the second request, as the newer email then comes first on the page.
    // This link is never opened before the newer one is used, but it gets the same answer as a
    // used one.
    const [, older = ''] = /href="([^"]+)"/.exec(await outbox()) ?? [];
    await visitor.set('reset_password', { email });
    assert.equal(await choosePassword('the-newer-one'), 200);
    const body = new URLSearchParams({ password: 'the-older-one' });
    assert.match(
      await (await fetch(service.url + older, { method: 'POST', body })).text(),
      /has already been used/,
    );
    await visitor.signIn(email, { password: 'the-newer-one' });
  });

  it('an invitation is sent again if its address is corrected, and works for two weeks', async () => {
    const owner = await visitor.signIn('owner@example.com');
    const login = { is_not_suspended_account: 1, email: 'mia@wrong.example' };
    const { new_id: cid } = await owner.set('client', { first: 'Mia', last: 'Rossi', ...login });
    // The client's invitation is sent on request, whereas saving a trainer with an enabled login
    // sends one by itself. That makes two links, with the trainer's, the later one, in front.
    await owner.set('send_activation_email', { client_id: cid });
    const trainer = { first_name: 'Kit', last_name: 'Ames', email: 'kit@wrong.example', login_enabled: 1 };
    const { id } = await owner.set('trainer', trainer);
    // Finds the password links of all emails, newest first. The lookbehind leaves `href="` out of
    // the results, and a page without links gives an empty list.
    const links = async () =>
      (await (await fetch(`${service.url}/outbox`)).text()).match(/(?<=href=")\/outbox\/password[^"]+/g) ??
      [];
    const [toKit = '', toMia = ''] = await links();

    await owner.set('client', { cid, email: 'mia@example.com' });
    await owner.set('trainer', { ...trainer, id, email: 'kit@example.com' });
    const { length } = await links();
    // Saving again with the same address, and asking again within the same moment, must send
    // nothing. The total therefore stays at `length`: the two newest links and the older ones.
    await owner.set('client', { cid, email: 'mia@example.com', first: 'Maria' });
    await owner.set('trainer', { ...trainer, id, email: 'kit@example.com', first_name: 'Christopher' });
    const resend = async () => {
      await owner.set('send_activation_email', { client_id: cid });
      await owner.set('trainer_invitation', { trainer_id: id });
    };
    await resend();
    const [newToKit = '', newToMia = '', ...older] = await links();
    assert.equal(older.length + 2, length);
    // Each member of a family has a link of their own.
    const child = await owner.set('client', {
      first: 'Leo',
      last: 'Rossi',
      ...login,
      email: 'mia@example.com',
    });
    await owner.set('send_activation_email', { client_id: child.new_id });
    assert.equal((await links()).length, length + 1);

    // Both invitations are sent again after 2 minutes and after 13 more days. With the child's
    // link, the totals are `length + 3` and then `length + 5`.
    for (const [index, minutes] of [2, 13 * 24 * 60].entries()) {
      clock = new Date(clock.getTime() + minutes * 60_000);
      await resend();
      assert.equal((await links()).length, length + 3 + 2 * index);
    }
    const open = async (link: string) => (await fetch(service.url + link)).text();
    // The links to the wrong addresses ended with the correction. Those to the right ones are 13
    // days and 2 minutes old, just within the two weeks, and still show the form. Opening a link
    // doesn't use it up.
    for (const link of [toKit, toMia]) assert.match(await open(link), /Link expired/);
    for (const link of [newToKit, newToMia]) assert.match(await open(link), /New password/);
  });

  it('only five reset links per hour are sent to an address', async () => {
    const email = 'dana.whitfield@example.com';
    const owner = await visitor.signIn('owner@example.com');
    await owner.set('client', { first: 'Dana', last: 'Whitfield', email, is_not_suspended_account: 1 });
    // The clock stands still, so all eight requests fall into one hour and three of them send
    // nothing. Splitting the page at the recipient gives one part more than there are emails,
    // hence the 1 subtracted below.
    for (let time = 0; time < 8; time++) await visitor.set('reset_password', { email });
    const outbox = await (await fetch(`${service.url}/outbox`)).text();
    assert.equal(outbox.split(`To ${email},`).length - 1, 5);
  });

  it('the previous address is notified of every change of the sign-in email', async () => {
    // Looks only at the newest email, so it must be called right after each change. The comma
    // after the address ends it, so that a longer one can't match.
    const wasNotified = async (address: string) => {
      const [newest = ''] =
        /<article>[^]*?<\/article>/.exec(await (await fetch(`${service.url}/outbox`)).text()) ?? [];
      return newest.includes('sign-in email has changed') && newest.includes(`To ${address},`);
    };
    const owner = await visitor.signIn('owner@example.com');
    const client = await visitor.signIn('aaliyah.brooks@example.com');
    const { client_id: cid } = await client.get('user_logined');
    await client.set('personal_info_set', { first: 'Aaliyah', email: 'aaliyah@example.com' });
    assert.ok(await wasNotified('aaliyah.brooks@example.com'));
    await owner.set('client', { cid, email: 'brooks@example.com' });
    assert.ok(await wasNotified('aaliyah@example.com'));
    const change = { email: 'boss@example.com', old_password: demoPassword };
    await owner.set('update_user_profile', { change_email: change });
    assert.ok(await wasNotified('owner@example.com'));
    // Changing it back checks the notice once more and gives later tests the owner's usual address
    // again.
    await owner.set('update_user_profile', { change_email: { ...change, email: 'owner@example.com' } });
    assert.ok(await wasNotified('boss@example.com'));
  });

  it('a new sign-in email applies to every account that the password opens', async () => {
    const owner = { login_as: 'pts' };
    const email = 'sam@example.com';
    // Signs in without choosing, and returns the kind of each account the login offers. It is
    // empty if the address opens no such list, so the comparison below fails if even one account
    // kept the old address.
    const accountsOf = async (address: string): Promise<string[]> =>
      ((await visitor.login({ email: address, password: demoPassword })).result?.multiple_users ?? []).map(
        ({ login_as }: { login_as: string }) => login_as,
      );
    const before = await accountsOf('everyone@example.com');
    assert.equal(before.length, 3);
    const session = await visitor.signIn('everyone@example.com', owner);
    const change_email = { email, old_password: demoPassword };
    assert.deepEqual(await session.set('update_user_profile', { change_email }), { success: true });
    assert.deepEqual(await accountsOf(email), before);

    // Clients enter no password, so their business accounts keep the address.
    const family_client_id = (
      await visitor.login({ email, password: demoPassword })
    ).result.multiple_users.find(({ login_as }: { login_as: string }) => login_as === 'client')?.user_id;
    const client = await visitor.signIn(email, { login_as: 'client', family_client_id });
    // The client's own address changes, but the two other accounts of the three keep theirs. The
    // note names both, so that the person knows which address still works there.
    const { kept_note } = await client.set('personal_info_set', { email: 'everyone@example.com' });
    assert.equal(kept_note, `You still sign in to Northlane Strength and Everly Coaching with ${email}.`);
  });

  it('an inactive client who has forgotten their password is told whom to ask', async () => {
    const owner = await visitor.signIn('owner@example.com');
    const email = 'ivy@example.com';
    const login = { is_not_suspended_account: 1, status: 'inactive' };
    const { new_id: cid } = await owner.set('client', { first: 'Ivy', last: 'Moss', email, ...login });
    for (let time = 0; time < 8; time++) await visitor.set('reset_password', { email });
    // The part before the first recipient is dropped, so each remaining part starts with the text
    // after an address, newest first. The limit of five also holds for these emails, which carry
    // advice instead of a link.
    const sent = (await (await fetch(`${service.url}/outbox`)).text()).split(`To ${email},`).slice(1);
    assert.equal(sent.length, 5);
    assert.match(sent[0] ?? '', /Please ask Northlane Strength to activate it/);
    for (const [code, request] of [
      ['restore_password', { email }],
      ['send_activation_email', { client_id: cid }],
    ] as const)
      assert.match((await owner.set(code, request)).error, /^Ivy Moss is inactive.*Make them active first/);
    await owner.set('client', { cid, status: 'active' });
    // Works again as soon as the client is active, although five emails have gone to this address
    // within the hour.
    assert.ok((await owner.set('restore_password', { email })).success);
  });

  it("staff can't set passwords that are too short", async () => {
    const owner = await visitor.signIn('owner@example.com');
    const [{ id: cid }] = await owner.get('clients');
    const [, { id }] = await owner.get('trainers');
    const trainer = { id, first_name: 'A', last_name: 'B', email: 'a@example.com', login_enabled: 1 };
    // The reply for clients has its message in `errors`, the one for trainers in `error`. One
    // character is below the minimum of 8.
    assert.match((await owner.set('client', { cid, password: '1' })).errors, /8 and 32/);
    assert.match((await owner.set('trainer', { ...trainer, password: '1' })).error, /8 and 32/);
  });

  it('a new password ends access from accounts that shared the old one', async () => {
    const { result } = await visitor.login({ email: 'linked@example.com', password: demoPassword });
    const [current, target] = result.available_accounts;
    const device = { remember_me: 1, device_token: 'B79' };
    const session = await visitor.signIn('linked@example.com', {
      ...device,
      diff_account_id: current.account_id,
    });
    const [entry] = Object.values(await visitor.get('remembered_users', device)) as { session_id: string }[];
    // The reset names one brand, so it changes the password of the target but not of the current
    // account, whose session is still valid at the end. The two no longer share a password, and
    // that was what allowed switching between them.
    await visitor.set('reset_password', { email: 'linked@example.com', client_area: 'tideway' });
    assert.equal(await choosePassword('a-fresh-start'), 200);

    const restored = await visitor.set('rememberme_restore', { ...device, ...entry });
    // Checks both ways into the current account: the open session and the one restored from the
    // remembered device. Neither may reach the target any more.
    for (const token of [session.token, restored.token]) {
      const switched = await visitor.login({ reload: true, token, family_client_id: target.account_id });
      assert.equal(switched.error, true);
    }
    assert.equal(await hasEnded(session), false);
  });

  it("a reset link expires after a day, and other websites can't read the outbox", async () => {
    await visitor.set('reset_password', { email: 'owner@example.com' });
    // 25 hours are one more than the link is valid. The owner can then still sign in with the demo
    // password, which proves that the late attempt changed nothing.
    clock = new Date(clock.getTime() + 25 * 3_600_000);
    await choosePassword('far-too-late');
    await visitor.signIn('owner@example.com');
    // Browsers send this header for requests from other websites, and let those read the reply
    // only if it allows their origin.
    const response = await fetch(`${service.url}/outbox`, {
      headers: { Origin: 'http://elsewhere.example' },
    });
    assert.equal(response.headers.get('Access-Control-Allow-Origin'), null);
  });
});
