/*
 * Drives the form's requests against one running service, as its owner and as a client, and checks
 * both the replies and what is stored afterwards. The service, the visitors and the client's id
 * are set up once and shared, so the tests depend on their order: the second answers the form that
 * the first one designed. It removes its answers at the end, so the third can put another form in
 * place and start without an earlier submission.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let client_id: string;

before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('aaliyah.brooks@example.com');
  ({ client_id } = await client.get('user_logined'));
});
after(() => service.close());

const PICTURE = Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\xfb\0\0\0\xff', 'latin1');
/**
 * Escapes the colon, slash, semicolon and comma of the data URL too, as the service matches the
 * escaped prefix.
 */
const SIGNATURE = encodeURIComponent(`data:image/png;base64,${PICTURE.toString('base64')}`);
const question = { id: 1, type: 'text', label: 'Goal', required: true };
/**
 * answered('Run') gives the question with userData ['Run'], and answered('') the same question
 * with one empty reply.
 */
const answered = (...userData: string[]) => JSON.stringify([{ ...question, userData }]);
/**
 * Sends no form_key, so the check for a second phone doesn't apply to these requests.
 */
const answer = (visitor: Visitor, quests_answers: string, digital_signature = SIGNATURE) =>
  visitor.set('answers_questions', { client_id, quests_answers, digital_signature });
const stored = () => owner.get('answers_questions', { cid: client_id });

it('saves a form as designed, and rejects one that is unreadable', async () => {
  const form = {
    formData: JSON.stringify([question]),
    need_add_signature: 1,
    signature_label: '<p>Sign</p>',
  };
  assert.ok((await owner.set('pt_questions', form)).success);
  // Broken JSON, JSON that isn't a list, and plain text.
  for (const formData of ['[{', '{"type":"text"}', 'questions'])
    assert.match((await owner.set('pt_questions', { ...form, formData })).error, /could not be read/);
  // The rejected designs must have left the first one in place.
  const { quests_builder_options } = await client.get('client_area_settings');
  assert.deepEqual(quests_builder_options, {
    quests_builder_data: form.formData,
    quests_custom_data: [{ type: 'digital_signature', label: '<p>Sign</p>' }],
  });
});

it('rejects incomplete, unsigned or unreadable answers, and keeps earlier ones', async () => {
  // Rows with faulty answers carry a good signature, so that the refusal can only come from the
  // answers. The last row's data URL isn't percent-encoded, which makes it unreadable.
  const cases: [answers: string, signature: string, refusal: RegExp][] = [
    [answered(''), SIGNATURE, /enter all fields/],
    ['[]', SIGNATURE, /enter all fields/],
    ['', SIGNATURE, /enter all fields/],
    // Only the business decides which questions are required.
    [JSON.stringify([{ ...question, required: false, userData: [''] }]), SIGNATURE, /enter all fields/],
    [JSON.stringify([{ ...question, type: 'header' }]), SIGNATURE, /enter all fields/],
    [JSON.stringify([{ id: 2, type: 'text', userData: ['Run'] }]), SIGNATURE, /has changed/],
    [JSON.stringify([{ ...question, label: 'Nothing', userData: ['Run'] }]), SIGNATURE, /has changed/],
    // Texts that aren't in the business's form, or no longer are.
    [
      JSON.stringify([...JSON.parse(answered('Run')), { id: 3, type: 'paragraph', label: 'Free of charge' }]),
      SIGNATURE,
      /has changed/,
    ],
    ['[{', SIGNATURE, /could not be read/],
    [answered('Run'), '', /signature is empty/],
    [answered('Run'), 'data:image/png;base64,iVBO', /signature could not be read/],
  ];
  for (const [answers, signature, refusal] of cases)
    assert.match((await answer(client, answers, signature)).error, refusal);
  assert.deepEqual(await stored(), { quests_builder_answer: '' });

  // The trainer's answers don't block the client's, which replace them. The reverse is refused.
  assert.ok((await answer(owner, answered('By the trainer'))).success);
  assert.ok((await answer(client, answered('Run'))).success);
  // The trainer still had the form open.
  assert.match((await answer(owner, answered('By the trainer'))).error, /already filled in/);
  const { quests_builder_answer, digital_signature, exist_communication_preferences } = await stored();
  assert.deepEqual([quests_builder_answer, exist_communication_preferences], [answered('Run'), 0]);
  const picture = await fetch(digital_signature.signature);
  assert.deepEqual(Buffer.from(await picture.arrayBuffer()), PICTURE);

  // Two parents had the form open on their phones. One of them sends it again, as the first reply was lost.
  const send = (form_key: string, quests_answers: string) =>
    client.set('answers_questions', { client_id, quests_answers, digital_signature: SIGNATURE, form_key });
  // The answers stored above have an empty key, so 'mother' would be refused as another phone if
  // they stayed.
  await owner.remove('answers_questions', client_id);
  // The same key twice counts as one phone, so the second text replaces the first.
  for (const goal of ['Swim', 'Swim, with asthma']) assert.ok((await send('mother', answered(goal))).success);
  assert.match((await send('father', answered('Swim'))).error, /filled in on another phone/);
  assert.equal((await stored()).quests_builder_answer, answered('Swim, with asthma'));
  assert.equal((await client.get('client_questions', { client_id })).filled_key, 'mother');

  assert.ok((await client.remove('answers_questions', client_id)).error);
  await owner.remove('answers_questions', client_id);
  assert.deepEqual(await stored(), { quests_builder_answer: '' });
});

it('rejects a choice if the options have changed since the client read them', async () => {
  // Values follow the position: terms('No', 'Yes') makes 'option-1' mean No, and terms('Yes',
  // 'No') makes it mean Yes. The bare value would thus change its meaning when the options swap.
  const terms = (...labels: string[]) => ({
    id: 2,
    type: 'radio-group',
    label: 'Photos of me',
    values: labels.map((label, at) => ({ label, value: `option-${at + 1}` })),
  });
  const ask = (form: object) => owner.set('pt_questions', { formData: JSON.stringify([form]) });
  const given = JSON.stringify([{ ...terms('No', 'Yes'), answers: 'option-1' }]);
  await ask(terms('Yes', 'No'));
  assert.match((await answer(client, given)).error, /has changed/);
  await ask(terms('No', 'Yes'));
  assert.ok((await answer(client, given)).success);
});

it('changes only the preferences in the request', async () => {
  const save = (flags: object) => client.set('save_communication_preferences', { client_id, ...flags });
  await save({ sms_payment_notifications: 0 });
  await save({ email_marketing_news_promos_notifications: false });
  const preferences = await owner.get('get_communication_preferences', { client_id });
  // The second save sent just its own flag, so the one from the first must still be off. Both 0
  // and false count as off.
  const off = Object.keys(preferences).filter((name) => !preferences[name]);
  assert.deepEqual(off, ['sms_payment_notifications', 'email_marketing_news_promos_notifications']);
});
