/*
 * Exercises the routes for records and their child items through HTTP, from filtered lists to
 * conditional deletes. Each test starts a server with the same seed and reads back what it wrote,
 * often by following the links in an answer. Links are absolute, whereas the call function gets
 * paths, so the tests cut off the server's URL first. The expected values depend on the accounts
 * in the seed.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createSeed } from '../sampleSeed.ts';
import { recordsPath, startForTest } from '../server.testing.ts';

const seed = createSeed({ accounts: 30 });
/**
 * The tests rely on this account from the seed being in Mallow, with one address, no attachments
 * and a single note to start from.
 */
const ballymorePath = `${recordsPath}/accounts/300100000000001`;

test('lists contain the requested records and attributes in order, with the total number', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed });
  // Three accounts match the filter. In descending order, Ballymore Creamery comes last, so a
  // limit of 2 leaves it for the next page: count is 2, hasMore is true and totalResults is 3.
  const query = new URLSearchParams({
    q: "OrganizationName LIKE 'Mallow%' or OrganizationName='Ballymore Creamery'",
    fields: 'PartyId,OrganizationName;Address:City;Note:*',
    orderBy: 'lower(OrganizationName):desc',
    limit: '2',
    totalResults: 'true',
    links: 'self',
  });
  const { body } = await call('GET', `${recordsPath}/accounts?${query}`);
  expect(body).toMatchObject({ count: 2, hasMore: true, totalResults: 3, limit: 2, offset: 0 });
  expect(body.items.map((item: { OrganizationName: string }) => item.OrganizationName)).toEqual([
    'Mallow Grain and Feed',
    'Mallow Creamery',
  ]);
  const [item] = body.items;
  // The links are there although the fields don't name them, because the query asks for them
  // separately. Sorting puts them last, since capital letters come before small ones.
  expect(Object.keys(item).sort()).toEqual(['Address', 'Note', 'OrganizationName', 'PartyId', 'links']);
  const [address] = item.Address.items;
  expect(address).toEqual({ City: 'Mallow', links: [expect.objectContaining({ rel: 'self' })] });
  // The link of a nested item must work as an address of its own, and leads to the whole item
  // instead of the one requested attribute.
  expect((await call('GET', address.links[0].href.slice(server.url.length))).body.City).toBe('Mallow');
  expect(item.Note.items[0].NoteTypeCode).toBe('GENERAL');
});

test('the request decides which child collections, attributes and links a record contains', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  expect(Object.keys((await call('GET', ballymorePath)).body)).not.toContain('Address');
  expect((await call('GET', `${ballymorePath}?expand=all`)).body).toMatchObject({
    Address: { count: 1 },
    Attachment: { count: 0 },
  });
  // With onlyData, the links are gone too, so the requested attribute is all that remains.
  expect((await call('GET', `${ballymorePath}?onlyData=true&fields=City`)).body).toEqual({ City: 'Mallow' });
  // An unknown child collection in the fields makes the request invalid (400), whereas one in the
  // path is not found (404), as the last test shows.
  expect((await call('GET', `${ballymorePath}?fields=City;Horse:Name`)).status).toBe(400);
});

test('finds the choices of a list, and those that depend on a given choice of another list', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // The finder contains semicolons, equals signs and quotes, so it must be encoded to arrive as
  // one query parameter.
  const codes = async (finder: string) => {
    const { body } = await call(
      'GET',
      `${recordsPath}/lookups?finder=${encodeURIComponent(finder)}&onlyData=true&limit=200`,
    );
    return body.items.map((item: { LookupCode: string }) => item.LookupCode);
  };
  expect(await codes('LookupsByType;LookupType=LEAD_RANK')).toEqual(['HOT', 'WARM', 'COOL']);
  expect(await codes('LookupsByType;LookupType=OPPORTUNITY_REASON,ParentCode="NO_SALE"')).toEqual([
    'POSTPONED',
    'CANCELED',
  ]);
});

test('a created record can be found by its conflict ID, even if the client got no answer', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed });
  // The server does the work and then drops the answer: the account exists, but the client can't
  // know its key.
  server.fail({ on: `POST ${recordsPath}/accounts`, drop: 'after the work' });
  // The note has a key that the client made up. The server must replace it by a number of its own,
  // which the last expectation checks.
  const values = {
    OrganizationName: 'Rook & Son',
    ConflictId: 'a1',
    Note: [{ NoteTxt: 'QQ==', NoteId: 'local_1_key' }],
  };
  // The call fails because of the dropped answer. Without the catch, the test would end here.
  await call('POST', `${recordsPath}/accounts`, values).catch(() => undefined);
  const query = "?q=ConflictId='a1'&fields=ConflictId&links=self";
  const { body } = await call('GET', `${recordsPath}/accounts${query}`);
  expect(body).toMatchObject({ count: 1, items: [{ ConflictId: 'a1' }] });
  const created = await call('GET', `${body.items[0].links[0].href.slice(server.url.length)}?expand=Note`);
  // The client sent neither the type nor the flag, so both come from the server.
  expect(created.body).toMatchObject({ OrganizationName: 'Rook & Son', Type: 'PROSPECT', UpdateFlag: true });
  expect(created.body.Note.items).toEqual([expect.objectContaining({ NoteTxt: 'QQ==', NoteId: expect.any(Number) })]);
});

test('a record is written together with its child items, and the answer contains the keys of new items', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const [note] = (await call('GET', `${ballymorePath}?expand=Note`)).body.Note.items;
  // An item with a known key changes that item, and one without a key is added. The first sends
  // only its type code, so its text must survive.
  const changes = { Note: [{ NoteId: note.NoteId, NoteTypeCode: 'SPECIAL' }, { NoteTxt: 'QQ==' }] };
  const { body } = await call('PATCH', ballymorePath, changes);
  expect(body.Note.items).toMatchObject([
    { NoteId: note.NoteId, NoteTxt: note.NoteTxt, NoteTypeCode: 'SPECIAL' },
    { NoteId: expect.any(Number), NoteTxt: 'QQ==' },
  ]);
  // The answer contains the child collection that was written, but not the others.
  expect(body.Address).toBeUndefined();
});

test('child items can be created, changed and deleted, and a new item changes the ETag of its record', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed });
  const before = (await call('GET', ballymorePath)).headers.get('etag');
  const created = await call('POST', `${ballymorePath}/child/Note`, { NoteTxt: 'QQ==' });
  expect(created.status).toBe(201);
  const path = created.body.links[0].href.slice(server.url.length);
  expect(path).toBe(`${ballymorePath}/child/Note/${created.body.NoteId}`);
  expect((await call('GET', ballymorePath)).headers.get('etag')).not.toBe(before);

  const changed = await call(
    'PATCH',
    path,
    { NoteTypeCode: 'SPECIAL' },
    { 'if-match': created.headers.get('etag') ?? '' },
  );
  expect(changed.body).toMatchObject({ NoteId: created.body.NoteId, NoteTxt: 'QQ==', NoteTypeCode: 'SPECIAL' });
  // The change above gave the note a new ETag, so the one from its creation is outdated and the
  // note must stay. The later delete sends no condition and succeeds.
  expect((await call('DELETE', path, undefined, { 'if-match': created.headers.get('etag') ?? '' })).status).toBe(412);
  expect((await call('GET', `${ballymorePath}/child/Note?q=NoteTypeCode='SPECIAL'`)).body.count).toBe(1);
  expect((await call('DELETE', path)).status).toBe(204);
  expect((await call('GET', path)).status).toBe(404);
  expect((await call('GET', `${ballymorePath}/child/Horse`)).status).toBe(404);
});
