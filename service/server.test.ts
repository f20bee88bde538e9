/*
 * Tests the service from outside, by HTTP requests to running instances. Most tests share one
 * service and one signed-in owner, both set up in `before`, so records that a test adds are still
 * there for the next ones. The last two tests open services of their own on a data file, to check
 * what two instances share and what outlasts a restart. Everything on disk lies in one temporary
 * folder, which is removed at the end.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, describe, it } from 'node:test';
import { appHeaders } from './core/app-headers.ts';
import { openService, Visitor } from './testing/service.ts';

/**
 * Created while the file loads, because the paths built from it are needed by `before` as well as
 * by the last two tests.
 */
const folder = mkdtempSync(join(tmpdir(), 'korvanta-'));
const site = join(folder, 'site');
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

before(async () => {
  mkdirSync(site);
  writeFileSync(join(site, 'index.html'), '<title>App</title>');
  // The spaces make the script long enough to be compressed, since very short replies are sent as
  // they are. The name with a hash is the one that the caching cases below expect to be kept for
  // long.
  writeFileSync(join(site, 'main-C-h6T5A_.js'), `export {};${' '.repeat(2000)}`);
  service = await openService({ staticFolder: site });
  owner = await service.visitor.signIn('owner@example.com');
});
after(async () => {
  // The service is closed before the folder from which it serves the app is deleted.
  await service.close();
  rmSync(folder, { recursive: true });
});

describe('the data protocol', () => {
  it('names the payload after its code and sends ids as text', async () => {
    const { message, result } = await owner.ask('get', 'trainers', {});
    assert.equal(message, 'trainers');
    // Ids must be digits, but as text: a number in the JSON would fail here.
    assert.ok(result.trainers.every(({ id }: { id: unknown }) => typeof id === 'string' && /^\d+$/.test(id)));
  });

  it("sends a refusal in the envelope and in the payload's error field", async () => {
    // A name of only a space counts as missing. The whole envelope is compared, so an additional
    // field would fail the test too.
    assert.deepEqual(await owner.ask('set', 'service_product', { service_product: { name: ' ' } }), {
      message: 'service_product',
      error: 'Please enter a name.',
      result: { service_product: { error: 'Please enter a name.' } },
    });
    // This code calls the field in its payload `errors`, not `error`, but the text is the same as
    // in the envelope.
    const refused = await owner.ask('set', 'client', { client: { first: '', last: '' } });
    assert.equal(refused.result.client.errors, refused.error);
  });

  it('distinguishes an ended session from a refusal', async () => {
    // Covers a missing, an empty and an unknown token, and one that isn't text; the cast below
    // gets the number past the type check. An ended session is told by its `error_code` and an
    // empty result, where a refusal has a payload with the message.
    for (const token of [null, '', 'nobody', 12]) {
      const reply = await new Visitor(service.url, token as string | null).ask('get', 'clients', {});
      assert.deepEqual([reply.error_code, reply.result], [403, {}]);
    }
  });

  it("answers a deletion in the code's own format", async () => {
    // The two codes differ in both directions: one returns the new id as `success` and confirms a
    // deletion with `true`, the other returns it as `id` and confirms with an object.
    const { success: id } = await owner.set('event_location', { name: 'Roof' });
    assert.deepEqual(await owner.remove('event_location', id), { message: 'success', result: true });
    const { id: product } = await owner.set('service_product', { name: 'Chalk' });
    assert.deepEqual(await owner.remove('service_product', product), {
      message: 'success',
      result: { success: true },
    });
  });

  it('answers unknown codes and verbs with 404', async () => {
    // `clients` can be read but not set. `constructor` is inherited by every plain object, so a
    // careless lookup of codes would find it. `put` isn't one of the verbs.
    for (const path of [
      '/data/get/nothing/',
      '/data/set/clients/',
      '/data/get/constructor/',
      '/data/put/clients/',
      '/',
    ]) {
      // The token is valid, so the 404 can't be due to a missing login.
      assert.equal((await owner.post(path, { token: owner.token })).status, 404, path);
    }
  });

  it('undoes everything that a refused request has written', async () => {
    const names = async () =>
      (await owner.get('services_products')).map(({ name }: { name: string }) => name);
    const before = await names();
    const [first, second] = await owner.get('services_products');
    // The first entry is valid and the second is not, as its order isn't a number. If the first
    // one's 99 were kept despite the refusal, the product would move in the list and the names
    // would come in another order.
    const data = [
      { id: first.id, order: 99 },
      { id: second.id, order: 'last' },
    ];
    assert.ok((await owner.set('service_sort_order', { name: 'products', category_id: '', data })).error);
    assert.deepEqual(await names(), before);
  });

  it('accepts large requests from signed-in users only', async () => {
    // Five million bytes are more than a visitor may send, but well below the 40 MB for signed-in
    // users.
    const content = new Blob([new Uint8Array(5_000_000)]);
    const statusOf = async (path: string, body: BodyInit) =>
      (await fetch(`${service.url}/hapi${path}`, { method: 'POST', body })).status;
    const upload = (token: string | null) => {
      const form = new FormData();
      form.set('token', String(token));
      form.set('files', content, 'notes.txt');
      return statusOf('/data/set/shared_documents/', form);
    };
    // Both uploads are the same apart from the token, so only the login can make the difference.
    assert.deepEqual([await upload(owner.token), await upload('nobody')], [200, 401]);
    assert.equal(await statusOf('/data/set/signup_client/', content), 401);
    // The login isn't a data address, so the visitors' limit applies and the size itself is
    // refused with 413, not the missing session with 401.
    assert.equal(await statusOf('/login/', content), 413);
  });

  it('accepts requests from any origin', async () => {
    // Sends the preflight request that a browser makes before a call from another origin. It
    // carries no token, so it must be answered without a login.
    const response = await fetch(`${service.url}/hapi/data/get/countries/`, {
      method: 'OPTIONS',
      headers: { Origin: 'capacitor://localhost', 'Access-Control-Request-Method': 'POST' },
    });
    assert.equal(response.headers.get('Access-Control-Allow-Origin'), '*');
  });
});

describe('photos', () => {
  /** The start of a PNG file, up to its size. */
  const pictureOf = (side: number) => {
    // A PNG begins with an eight-byte signature, followed by the length and name of its first
    // chunk. `latin1` keeps `\x89` a single byte, which UTF-8 would turn into two.
    const start = Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR', 'latin1');
    const sides = Buffer.alloc(8);
    // Width and height follow as four bytes each, the highest first, which makes 24 bytes in all.
    // There is no image data after them.
    sides.writeUInt32BE(side, 0);
    sides.writeUInt32BE(side, 4);
    return Uint8Array.from([...start, ...sides]);
  };
  const png = pictureOf(400);
  const upload = (token: string | null, content: BlobPart, fields: Record<string, string>) => {
    const form = new FormData();
    // The file name contains a control character, so every upload here also shows that such a name
    // does no harm.
    form.set('photo', new Blob([content], { type: 'image/png' }), 'photo\u001d.png');
    for (const [name, value] of Object.entries({ token: String(token), ...fields })) form.set(name, value);
    return fetch(`${service.url}/hapi/data/set/product_photo/`, { method: 'POST', body: form });
  };

  it('appear in lists until they are removed', async () => {
    const { id } = await owner.set('service_product', { name: 'Kettlebell' });
    const { result } = (await (await upload(owner.token, png, { product_id: id })).json()) as {
      result: { product_photo: { photo: string } };
    };
    const photoInList = async () =>
      (await owner.get('services_products')).find((product: { id: string }) => product.id === id).photo;
    assert.equal(await photoInList(), result.product_photo.photo);

    const picture = await fetch(result.product_photo.photo);
    assert.equal(picture.headers.get('Content-Type'), 'image/png');
    assert.deepEqual(new Uint8Array(await picture.arrayBuffer()), png);

    // Removing the photo must clear it from the product and also make its address stop working.
    await owner.remove('product_photo', id);
    assert.equal(await photoInList(), null);
    assert.equal((await fetch(result.product_photo.photo)).status, 404);
  });

  it('must be real pictures, sent by a signed-in user', async () => {
    const { id } = await owner.set('service_product', { name: 'Rope' });
    // The form declares this content as `image/png` too, so the refusal must come from looking at
    // the bytes.
    const page = (await (
      await upload(owner.token, '<script>alert(1)</script>', { product_id: id })
    ).json()) as {
      result: { product_photo: { error: string } };
    };
    assert.equal(page.result.product_photo.error, 'This file is not a picture.');
    // This file is as small as the valid one. Only the 12,000 pixels per side that it claims can
    // be the reason for the refusal.
    const huge = await (await upload(owner.token, pictureOf(12_000), { product_id: id })).text();
    assert.match(huge, /too large/);
    assert.equal((await upload('gone', png, { product_id: id })).status, 401);
  });
});

describe('the built app', () => {
  it('has the security headers that are listed in README.md', async () => {
    // The second path is a page within the app and not a file in the folder, and must have the
    // same headers.
    for (const path of ['/', '/tabs/dashboard/upcoming']) {
      const { headers } = await fetch(service.url + path);
      for (const [name, value] of Object.entries(appHeaders())) assert.equal(headers.get(name), value);
    }
    // The path is relative, so the tests have to be started from the folder with the README. Each
    // header must stand there on a line of its own, exactly as `name: value`.
    const readMe = readFileSync('README.md', 'utf8');
    for (const [name, value] of Object.entries(appHeaders('https://korvanta.example.com')))
      assert.ok(readMe.includes(`\n${name}: ${value}\n`), name);
  });

  it('is compressed for slow connections', async () => {
    // `fetch` asks for compression by itself and unpacks the content, but leaves the header to be
    // read.
    const { headers } = await fetch(`${service.url}/main-C-h6T5A_.js`);
    assert.equal(headers.get('Content-Encoding'), 'gzip');
  });

  it('gets long replies compressed, but not short ones', async () => {
    const encodingOf = async (code: string) => {
      const { headers } = await owner.post(`/data/get/${code}/`, { token: owner.token });
      return headers.get('Content-Encoding');
    };
    // The list of clients is long enough to compress. `null` means that the short reply has no
    // such header.
    assert.deepEqual([await encodingOf('clients'), await encodingOf('unread_messages')], ['gzip', null]);
  });

  // Pages of the app get `no-cache`, so a browser asks again and notices a new build, while a
  // script with a hash in its name may be kept for a year. A missing script must be a 404 and not
  // the app's page. The last path tries to leave the folder with encoded slashes.
  const cases = [
    ['/', 200, 'no-cache'],
    ['/tabs/dashboard/upcoming', 200, 'no-cache'],
    ['/authentication-%08additional-trainers', 200, 'no-cache'],
    ['/main-C-h6T5A_.js', 200, 'public, max-age=31536000, immutable'],
    ['/missing.js', 404, null],
    ['/hapi/clients', 404, null],
    ['/pts/files/nothing', 404, null],
    ['/..%2f..%2fpackage.json', 404, null],
  ] as const;
  for (const [path, status, cache] of cases) {
    it(`answers ${path} with ${status}`, async () => {
      const response = await fetch(service.url + path);
      assert.deepEqual([response.status, response.headers.get('Cache-Control')], [status, cache]);
    });
  }
});

it("two services on the same data see each other's changes", async () => {
  const dataFile = join(folder, 'shared', 'korvanta.sqlite');
  const [first, second] = [await openService({ dataFile }), await openService({ dataFile })];
  try {
    const here = await first.visitor.signIn('owner@example.com');
    // The token comes from the first service, so this also checks that logins are shared.
    const there = new Visitor(second.url, here.token);
    // The second service reads the location once before the change. It must then show the new
    // name, even if it has kept anything from this first reading.
    const [{ id, name }] = await there.get('eventslocations');
    await here.set('event_location', { id, name: 'Rooftop' });
    const [location] = await there.get('eventslocations');
    assert.deepEqual([name, location.name], ['Main hall', 'Rooftop']);
  } finally {
    // Runs even if an assertion fails, so that no server stays open and holds up the end of the
    // tests.
    await Promise.all([first.close(), second.close()]);
  }
});

it('records, logins and photos survive a restart on another port', async () => {
  const dataFile = join(folder, 'data', 'korvanta.sqlite');
  const first = await openService({ dataFile });
  const staff = await first.visitor.signIn('owner@example.com');
  const { new_id: id } = await staff.set('client', { first: 'Nora', last: 'Quill', status: 'lead' });
  // The first service must be closed before the second one opens the file, or this wouldn't be a
  // restart.
  await first.close();

  const second = await openService({ dataFile });
  try {
    const same = new Visitor(second.url, staff.token);
    const clients = await same.get('clients');
    assert.equal(clients.find((client: { id: string }) => client.id === id).full_name, 'Nora Quill');
    const { photo_filename_webpath: photo } = clients.find((client: { photo_filename_webpath: string }) =>
      Boolean(client.photo_filename_webpath),
    );
    // The data was written under the first service's address, yet the photo's address must begin
    // with the second one's and work there.
    assert.ok(photo.startsWith(second.url));
    assert.equal((await fetch(photo)).status, 200);
    const { new_id: next } = await same.set('client', { first: 'Ada', last: 'Quill' });
    // Ids go on counting after the restart. They are compared as numbers because as text "10"
    // would come before "9".
    assert.ok(Number(next) > Number(id));
  } finally {
    await second.close();
  }
});
