/*
 * Uploads, shares, renames and deletes files over HTTP, then checks what a visitor is shown and
 * whether a file's address still answers. One service, an owner and two clients serve all the
 * tests, so files and settings left by one test are there for the next. The `upload` helper gives
 * back just an error, so a test reads the new row with `last` to learn its id and address.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Row {
  readonly id: string;
  readonly public_filename: string;
  readonly original_file: string;
  /**
   * Tells of a client's file. Rows of the business's files have 0 here and use shared_globally.
   */
  readonly is_shared: 0 | 1;
  readonly shared_globally: 0 | 1;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
/**
 * A second client, to show that a file shared with one doesn't reach another.
 */
let other: Visitor;
let clientId: string;

before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  other = await service.visitor.signIn('aaliyah.brooks@example.com');
  clientId = (await client.get('user_logined')).client_id;
});
after(() => service.close());

/**
 * Resolves to undefined on success, to the service's error text if it refused the file, or to the
 * HTTP status as text if that isn't 200.
 */
async function upload(
  visitor: Visitor,
  code: string,
  name: string,
  { content = 'x', ...fields }: { content?: BlobPart; client_id?: string } = {},
): Promise<string | undefined> {
  const form = new FormData();
  for (const [key, value] of Object.entries({ token: String(visitor.token), ...fields }))
    form.set(key, value);
  // The file is declared as HTML whatever its name, so the tests would notice a service that
  // relied on the declared type.
  form.set('files', new Blob([content], { type: 'text/html' }), name);
  const reply = await fetch(`${service.url}/hapi/data/set/${code}/`, { method: 'POST', body: form });
  return reply.status === 200 ? ((await reply.json()) as { error?: string }).error : String(reply.status);
}

/**
 * Lists come oldest first, so the last row is the newest upload.
 */
const last = async (code: string, fields = {}): Promise<Row> => (await owner.get(code, fields)).at(-1);
/**
 * Sends no `changed`, so the service takes both the name and the sharing from the request.
 */
const share = (code: string, { id, public_filename }: Row, is_shared: boolean) =>
  owner.set(code, { client_id: clientId, file_id: id, public_filename, is_shared, rotate: false });
const seenBy = async (visitor: Visitor): Promise<{ mine: string[]; all: string[] }> => {
  const { shared_individually, shared_globally } = await visitor.get('client_shared_files');
  const names = (rows: readonly Row[]) => rows.map(({ public_filename }) => public_filename);
  return { mine: names(shared_individually), all: names(shared_globally) };
};

it('shows clients shared files, and changes their address when unshared', async () => {
  assert.equal(await upload(owner, 'client_files', 'Plan.txt', { client_id: clientId }), undefined);
  const file = await last('client_files', { cid: clientId });
  assert.ok(!(await seenBy(client)).mine.includes('Plan.txt'));

  await share('client_files', file, true);
  assert.ok((await seenBy(client)).mine.includes('Plan.txt'));
  assert.deepEqual((await seenBy(other)).mine, []);

  // The reply has the new address, while `file` still holds the one that the client could have
  // saved.
  const { original_file } = await share('client_files', file, false);
  assert.ok(!(await seenBy(client)).mine.includes('Plan.txt'));
  assert.equal((await fetch(file.original_file)).status, 404);
  assert.equal(await (await fetch(original_file)).text(), 'x');

  await owner.remove('client_files', file.id);
  assert.equal((await fetch(original_file)).status, 404);
});

it('keeps both changes when two windows change the same file', async () => {
  await upload(owner, 'client_files', 'Scan.txt', { client_id: clientId });
  // Both windows start from this row, in which the file is called Scan.txt and isn't shared.
  const shown = await last('client_files', { cid: clientId });
  const fields = { client_id: clientId, file_id: shown.id, public_filename: 'Scan.txt', rotate: false };
  await owner.set('client_files', { ...fields, is_shared: true, changed: 'is_shared' });
  // This window still takes the file for unshared. Its outdated is_shared must be ignored, or the
  // file would be unshared and moved to another address.
  const renaming = { ...fields, public_filename: 'Knee.txt', is_shared: false, changed: 'public_filename' };
  const { success, ...renamed } = await owner.set('client_files', renaming);
  assert.ok(success);
  assert.deepEqual(renamed, {
    public_filename: 'Knee.txt',
    is_shared: 1,
    original_file: shown.original_file,
  });

  // Now the first window sends the old name, which mustn't undo the renaming.
  await owner.set('client_files', { ...fields, is_shared: false, changed: 'is_shared' });
  const after = await last('client_files', { cid: clientId });
  assert.deepEqual([after.public_filename, after.is_shared], ['Knee.txt', 0]);
  await owner.remove('client_files', shown.id);
});

it("shares the business's files with all clients", async () => {
  await upload(owner, 'shared_documents', 'Timetable.pdf');
  const file = await last('shared_documents');
  await share('shared_documents', file, true);
  assert.equal((await last('shared_documents')).shared_globally, 1);
  for (const visitor of [client, other]) assert.ok((await seenBy(visitor)).all.includes('Timetable.pdf'));

  await owner.set('client_area_settings', { hide_shared: 1 });
  assert.match((await client.ask('get', 'client_shared_files', {})).error as string, /not allowed/);
  // The order matters: the file is shared already and the note comes when sharing is switched on,
  // so the file has to be unshared first.
  const sharing = async (isShared: boolean) => (await share('shared_documents', file, isShared)).not_told;
  assert.deepEqual([await sharing(false), /doesn't show/.test(await sharing(true))], [undefined, true]);
  // The next test reads client_shared_files, which is refused while this is set.
  await owner.set('client_area_settings', { hide_shared: 0 });
});

it('never shows clients the attachments of their form', async () => {
  await upload(owner, 'waivers_questionnaires_files', 'Signed.pdf', { client_id: clientId });
  const file = await last('waivers_questionnaires_files', { cid: clientId });
  // Attachments are changed through this code, as their own has no handler for that. The request
  // asks for sharing, and the service stores 0 instead.
  await share('shared_documents', file, true);
  const { mine, all } = await seenBy(client);
  assert.ok(![...mine, ...all].includes('Signed.pdf'));
});

it("deletes a removed client's files", async () => {
  const { new_id } = await owner.set('client', { first: 'Ada' });
  for (const code of ['client_files', 'waivers_questionnaires_files'])
    await upload(owner, code, 'Scan.pdf', { client_id: new_id });
  // Read before the client is removed, as the addresses are needed afterwards.
  const files = [
    await last('client_files', { cid: new_id }),
    await last('waivers_questionnaires_files', { cid: new_id }),
  ];
  const statuses = () => Promise.all(files.map(async (file) => (await fetch(file.original_file)).status));
  assert.deepEqual(await statuses(), [200, 200]);
  await owner.remove('client', new_id);
  assert.deepEqual(await statuses(), [404, 404]);
});

it('rejects files that could run, and never serves one as a web page', async () => {
  // 'nothing' has no extension, and 'constructor' is also a property that plain objects inherit,
  // so a lookup in a plain object would find something under it.
  for (const name of ['page.html', 'drawing.svg', 'script.js', 'nothing', 'constructor', 'old.bmp'])
    assert.match((await upload(owner, 'shared_documents', name)) ?? '', /not accepted/, name);
  // One byte above 30 × 1024 × 1024 = 31,457,280.
  const big = new Uint8Array(30 * 1024 * 1024 + 1);
  assert.match((await upload(owner, 'shared_documents', 'big.pdf', { content: big })) ?? '', /30Mb/);

  await upload(owner, 'shared_documents', "Ana's notes.txt", { content: '<script>alert(1)</script>' });
  const file = await last('shared_documents');
  await owner.set('shared_documents', { file_id: file.id, public_filename: 'notes.html' });
  const renamed = await last('shared_documents');
  // The file stays a text file, so the new name gets .txt added instead of turning it into a web
  // page.
  assert.equal(renamed.public_filename, 'notes.html.txt');
  const { headers } = await fetch(renamed.original_file);
  assert.equal(headers.get('Content-Type'), 'application/octet-stream');
  // Renaming changes the record and not the stored file, so the download keeps its uploaded name.
  // The apostrophe has to be escaped as %27, because apostrophes are separators in this form of
  // the header.
  assert.match(headers.get('Content-Disposition') ?? '', /^attachment; .*''Ana%27s%20notes\.txt$/);
});

it('requires permission to upload and change files', async () => {
  const staff = await trainerWith(service.visitor, [TrainerConstants.CLIENTS_PERMISSION]);
  // Has the same right to clients, but limited to assigned ones, and this client isn't assigned.
  const unassigned = await trainerWith(service.visitor, [
    TrainerConstants.CLIENTS_PERMISSION,
    TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
  ]);
  const about = { client_id: clientId };
  const refused = /not allowed|isn't assigned to you/;
  assert.match((await upload(staff, 'shared_documents', 'a.pdf')) ?? '', refused);
  assert.match((await upload(unassigned, 'client_files', 'a.pdf', about)) ?? '', refused);
  assert.match((await upload(client, 'client_files', 'a.pdf', about)) ?? '', refused);
  // A visitor who isn't signed in gets an HTTP status, not an error in the reply.
  assert.equal(await upload(service.visitor, 'client_files', 'a.pdf', about), '401');
  assert.equal(await upload(staff, 'client_files', 'a.pdf', about), undefined);

  const ofBusiness = await last('shared_documents');
  // The right to clients lets staff use this code, but a file of the business needs the settings
  // right. The owner fails for another reason: client_files doesn't cover files of the business.
  for (const [visitor, code] of [
    [staff, 'shared_documents'],
    [owner, 'client_files'],
  ] as const)
    assert.ok((await visitor.remove(code, ofBusiness.id)).error, code);
  assert.equal((await last('shared_documents')).id, ofBusiness.id);
});
