/*
 * Checks over HTTP what a write does beyond the record that it names: which names, addresses,
 * totals, dates and flags of other records follow it, and which requests are refused. Each test
 * starts its own server from one shared seed, writes through `call`, and often reads the affected
 * records again, because the answer to a write shows only the record that was written. Requests
 * run as the default user unless a test passes the authorization of a colleague. Several tests are
 * chains or tables of steps in which a step builds on the records that earlier ones left behind,
 * so their order matters.
 */
import { findTownPosition } from 'definition';
import { expect, onTestFinished, test } from 'vitest';
import { createSeed } from '../sampleSeed.ts';
import { basic, recordsPath, startForTest } from '../server.testing.ts';

/**
 * The tests share this object and also take expected values from it, so they rely on writes
 * staying within the server of one test. The first test sets `NextStep` to "Call", for example,
 * and the second one expects that it isn't "Call".
 */
const seed = createSeed({ accounts: 30 });
/**
 * This is the first account of the seed. Tests compare it with `records[0]` and expect its town to
 * be Mallow, so a change to the order or content of the seeded accounts affects many of them.
 */
const ballymorePath = `${recordsPath}/accounts/300100000000001`;

test('a batch runs in order, and returns the created records and their URLs', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed });
  const parts = [
    { id: 'part0', path: `${recordsPath}/accounts`, operation: 'create', payload: { OrganizationName: 'Rook & Son' } },
    { id: 'part1', path: ballymorePath, operation: 'update', payload: { NextStep: 'Call' } },
    { id: 'part2', path: `${ballymorePath}/child/Note`, operation: 'create', payload: { NoteTxt: 'QQ==' } },
  ];
  // A batch goes to the common path of all records, and each part names its own path. The three
  // parts cover a new record, a change to an existing one, and a new child of an existing one.
  const { body } = await call('POST', recordsPath, { parts });
  expect(body.parts).toEqual([
    expect.objectContaining({ id: 'part0', payload: expect.objectContaining({ OrganizationName: 'Rook & Son' }) }),
    { id: 'part1', operation: 'update', path: server.url + ballymorePath },
    expect.objectContaining({ id: 'part2', payload: expect.objectContaining({ NoteId: expect.any(Number) }) }),
  ]);
  expect((await call('GET', ballymorePath)).body.NextStep).toBe('Call');
  // Counts the pieces between slashes to show that new records come back with their key. The first
  // part was sent to ".../accounts", which has 7 pieces as a full URL, and returns 8. The note
  // adds "child", "Note" and its key to the 8 pieces of its account, which makes 11.
  expect(body.parts.map(({ path }: { path: string }) => path.split('/').length)).toEqual([8, 8, 11]);
});

test('a batch stores nothing if one of its parts fails', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const parts = [
    { id: 'part0', path: ballymorePath, operation: 'update', payload: { NextStep: 'Call' } },
    { id: 'part1', path: `${ballymorePath}/child/Note/7`, operation: 'delete' },
  ];
  // The first part alone would succeed. The second one names a note that doesn't exist, and its
  // 404 becomes the status of the whole batch.
  expect((await call('POST', recordsPath, { parts })).status).toBe(404);
  expect((await call('GET', ballymorePath)).body.NextStep).not.toBe('Call');
  const elsewhere = { path: '/mobileRestApi/favorites/accounts/7', operation: 'delete' };
  // Parts may only refer to paths of records. Favorites have a different path, so the answer is
  // 400 for a wrong request, not 404 for a missing favorite.
  expect((await call('POST', recordsPath, { parts: [elsewhere] })).status).toBe(400);
});

test('the contents of attached files have their own URLs', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed });
  // Contents travel as base64 inside the JSON of the request. They are JSON themselves here, so
  // that the last check can tell decoded contents from the base64 text.
  const file = { FileName: 'a.json', FileContents: btoa('{"a":1}') };
  const { body } = await call('POST', `${ballymorePath}/child/Attachment`, file);
  expect(body.FileName).toBe('a.json');
  // The answer describes the file but leaves out its contents, which have to be fetched
  // separately.
  expect(body.FileContents).toBeUndefined();
  // Links are absolute, whereas `call` gets paths here, so the address of the server is cut off
  // first.
  const contents = `${body.links[0].href.slice(server.url.length)}/enclosure/FileContents`;
  expect((await call('GET', contents)).body).toEqual({ a: 1 });
});

test('each user has their own favorites', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const favorites = '/mobileRestApi/favorites';
  await call('PUT', `${favorites}/accounts/300100000000001`);
  // Adding the same favorite twice succeeds both times, and the list below still has a single
  // entry. The key is a text there, although `PartyId` is a number in the records.
  expect((await call('PUT', `${favorites}/accounts/300100000000001`)).status).toBe(204);
  expect((await call('GET', favorites)).body.items).toEqual([{ type: 'accounts', key: '300100000000001' }]);
  // A favorite needs an existing record, so a key that no account has is refused.
  expect((await call('PUT', `${favorites}/accounts/7`)).status).toBe(404);
  await call('DELETE', `${favorites}/accounts/300100000000001`);
  expect((await call('GET', favorites)).body.items).toEqual([]);
});

test('a new main address replaces the previous one, also in the attributes of its account', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  await call('POST', `${ballymorePath}/child/Address`, { City: 'Cobh', State: 'Cork', PrimaryFlag: true });
  // The new address has no street. The account must then show null instead of keeping the street
  // of the previous address next to the new town.
  expect((await call('GET', ballymorePath)).body).toMatchObject({ City: 'Cobh', AddressLine1: null });
  const { body } = await call('GET', `${ballymorePath}/child/Address`);
  // The previous address stays in the list and only loses its flag, so that one address at most is
  // the main one.
  const flags = body.items.map(({ City, PrimaryFlag }: Record<string, unknown>) => [City, PrimaryFlag]);
  expect(flags).toEqual([
    ['Mallow', false],
    ['Cobh', true],
  ]);
});

test('contacts with the address of their account move with it', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // These three attributes decide below whether a contact lives at the address of the account.
  const quay = { Address1: '1 New Quay', City: 'Cobh', Country: 'IE' };
  const { body: address } = await call('POST', `${ballymorePath}/child/Address`, quay);
  const create = async (PersonLastName: string, own: object) => {
    const contact = { PersonLastName, AccountPartyId: 300100000000001, Address: [own] };
    return `${recordsPath}/contacts/${(await call('POST', `${recordsPath}/contacts`, contact)).body.PartyId}`;
  };
  // The first contact has the same street, town and country, and still counts as being at this
  // address although it also has a postal code, which the account's address lacks. The second one
  // differs in its street, so it has an address of its own.
  const contacts = [
    await create('Rook', { ...quay, PostalCode: 'P24 X123' }),
    await create('Daw', { ...quay, Address1: '2 New Quay' }),
  ];
  // Only the address of the account is changed here. The first contact moves to Naas with it, and
  // the second one stays in Cobh.
  await call('PATCH', `${ballymorePath}/child/Address/${address.AddressId}`, { Address1: '7 Mill Road', City: 'Naas' });
  const towns = await Promise.all(contacts.map(async (path) => (await call('GET', path)).body.City));
  expect(towns).toEqual(['Naas', 'Cobh']);
});

test('new records can’t refer to a record that another user has deleted', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const { body: contact } = await call('POST', `${recordsPath}/contacts`, { PersonLastName: 'Rook' });
  await call('DELETE', `${recordsPath}/contacts/${contact.PartyId}`);
  // Returns the body as text, so that the checks can look for a part of the message without
  // depending on where the body contains it.
  const create = async (resource: string, key: string) => {
    const { status, body } = await call('POST', `${recordsPath}/${resource}`, { [key]: contact.PartyId });
    return [status, JSON.stringify(body)];
  };
  expect(await create('interactions', 'ContactPartyId')).toEqual([
    400,
    expect.stringContaining('deleted the contact.'),
  ]);
  // The message depends on the attribute: here it speaks of the main contact, since the deal
  // refers to the deleted person in that role.
  expect(await create('opportunities', 'PrimaryContactId')).toEqual([
    400,
    expect.stringContaining('the main contact.'),
  ]);
  // The third case adds a participant to an existing deal, so it needs the key of some deal; which
  // one doesn't matter.
  const { items } = (await call('GET', `${recordsPath}/opportunities?limit=1`)).body;
  expect(await create(`opportunities/${items[0].OptyId}/child/OpportunityContact`, 'PERPartyId')).toEqual([
    400,
    expect.stringContaining('deleted the contact.'),
  ]);
});

test('actions change the records of their type', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // The name differs from the stored one in case, accent, apostrophe, legal form and a space at
  // the end, and still has to match. The phone number doesn't match, and the score is 50 for the
  // name alone.
  const parameters = { account: { OrganizationName: 'ballymóre cream’ery & Co. Ltd. ', PhoneNumber: '1' } };
  const { body } = await call('POST', `${recordsPath}/accounts/action/findDuplicates`, parameters);
  expect(body.result).toMatchObject([{ OrganizationName: 'Ballymore Creamery', MatchScore: 50 }]);
  // Turns the international form into the national one, such as "+353 22 12345" into "022 12345".
  // Both have to be recognized as the same number.
  const PhoneNumber = String(seed.resources.accounts?.records[0]?.PhoneNumber).replace('+353 ', '0');
  const samePhone = await call('POST', `${recordsPath}/accounts/action/findDuplicates`, { account: { PhoneNumber } });
  expect(samePhone.body.result).toMatchObject([{ OrganizationName: 'Ballymore Creamery' }]);
  // Changes the area code and keeps the other digits, such as "022 12345" to "092 12345".
  // Comparing only the last digits of the numbers would wrongly find the account here.
  const otherArea = { account: { PhoneNumber: PhoneNumber.replace(/^0\d/, '09') } };
  const { body: inOtherArea } = await call('POST', `${recordsPath}/accounts/action/findDuplicates`, otherArea);
  expect(inOtherArea.result).toEqual([]);
  const { PartyId } = (await call('POST', `${recordsPath}/accounts`, { OrganizationName: 'Rook & Daw Co-op' })).body;
  // "&" and "and" count as equal, and so do "Co-op" and "Coop".
  const sameName = { account: { OrganizationName: 'Rook and Daw Coop' } };
  const { body: found } = await call('POST', `${recordsPath}/accounts/action/findDuplicates`, sameName);
  expect(found.result).toMatchObject([{ PartyId }]);
  // The parameters are a list: one entry has the key of the account, and the other one the value
  // that the account must have afterwards.
  const own = { name: 'plan', parameters: [{ partyId: 300100000000001 }, { NextStep: 'Plan' }] };
  expect((await call('POST', `${recordsPath}/accounts/action/plan`, own)).status).toBe(200);
  expect((await call('GET', ballymorePath)).body.NextStep).toBe('Plan');
});

test('converting a lead creates an opportunity, and the customer and contact that the user had typed in', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // The contact is typed with the last name first. The comma tells the parts apart, and the new
  // contact must be called "Petra Rook".
  const typed = { CustomerPartyName: 'Rook GmbH', PrimaryContactPartyName: 'Rook, Petra' };
  const address = { PrimaryContactAddress1: 'Am Markt 7', PrimaryContactCity: 'Celle', PrimaryContactCountry: 'DE' };
  // The number has no country code. It is saved as a mobile number with +353 in place of the
  // leading zero, although the address is in Germany.
  const details = { PrimaryContactEmailAddress: 'p@rook.example', PrimaryContactPhoneNumber: '087 612 3344' };
  // The lead has no owner on purpose: the deal must then belong to the user who converts the lead,
  // as `OwnerPartyId` below requires.
  const values = { Name: 'Fair', OwnerId: null, ...typed, ...address, ...details };
  const lead = (await call('POST', `${recordsPath}/leads`, values)).body;
  // The task and the interaction are created before the conversion and refer only to the lead.
  // They have no customer yet, so the conversion has to add it to them.
  const { body: task } = await call('POST', `${recordsPath}/activities`, { Subject: 'Call', LeadId: lead.LeadId });
  const talk = { Subject: 'Asked for a quote', LeadId: lead.LeadId, StartTime: new Date().toISOString() };
  const { body: report } = await call('POST', `${recordsPath}/interactions`, talk);
  // The outcome makes the interaction count as a contact with the customer. Without it, the new
  // account would have no `LastContactDate` to check further down.
  await call('POST', `${recordsPath}/wrapUps`, { InteractionId: report.InteractionId, ResolutionCd: 'SPOKEN' });
  await call('POST', `${recordsPath}/leads/action/convertLeadToOpty`, { parameters: [{ leadId: lead.LeadId }] });
  const { body: converted } = await call('GET', `${recordsPath}/leads/${lead.LeadId}`);
  const { PrimaryContactId } = converted;
  expect((await call('GET', `${recordsPath}/contacts/${PrimaryContactId}`)).body).toMatchObject({
    ContactName: 'Petra Rook',
    AccountPartyId: converted.CustomerId,
    AccountName: 'Rook GmbH',
    City: 'Celle',
    EmailAddress: 'p@rook.example',
    MobileNumber: '+353 87 612 3344',
  });
  // The deal is searched by its name. Comparing with a list of one element also shows that the
  // conversion has created a single deal.
  const deals = (await call('GET', `${recordsPath}/opportunities?q=Name='Fair'`)).body.items;
  // Without a closing date, the deal would be missing from the pipeline.
  const EffectiveDate = expect.stringMatching(/^\d{4}-\d\d-\d\d$/);
  // The key of the default user, who converts the lead.
  const OwnerPartyId = 300800000000001;
  expect(deals).toMatchObject([{ TargetPartyId: converted.CustomerId, PrimaryContactId, EffectiveDate, OwnerPartyId }]);
  expect((await call('GET', `${recordsPath}/activities/${task.ActivityId}`)).body).toMatchObject({
    AccountId: converted.CustomerId,
    AccountName: 'Rook GmbH',
    PrimaryContactId,
    OpportunityId: deals[0].OptyId,
  });
  // The interaction referred to neither customer nor contact when it was saved, and has the names
  // of both after the conversion.
  expect((await call('GET', `${recordsPath}/interactions/${report.InteractionId}`)).body).toMatchObject({
    AccountPartyUniqueName: 'Rook GmbH',
    ContactPartyUniqueName: 'Petra Rook',
  });
  const { body: customer } = await call('GET', `${recordsPath}/accounts/${converted.CustomerId}`);
  expect(customer.LastContactDate).toMatch(/^\d{4}-/);
  // The deal keeps a link to the lead from which it came, with the number and name of the lead.
  const origins = await call('GET', `${recordsPath}/opportunities/${deals[0].OptyId}/child/OpportunityLead`);
  expect(origins.body.items).toMatchObject([{ LeadNumber: lead.LeadNumber, LeadName: 'Fair' }]);
  expect(lead.LeadNumber).toMatch(/^\d+$/);
  // Otherwise, a colleague whose list is out of date could convert it again.
  expect((await call('PATCH', `${recordsPath}/leads/${lead.LeadId}`, { StatusCode: 'QUALIFIED' })).status).toBe(400);
});

test('opening a rejected lead again makes the user its owner', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const { body: lead } = await call('POST', `${recordsPath}/leads`, { Name: 'Fair' });
  await call('POST', `${recordsPath}/leads/action/rejectLead`, { parameters: [{ leadId: lead.LeadId }] });
  const path = `${recordsPath}/leads/${lead.LeadId}`;
  // Rejecting a lead takes its owner away, which is why opening it again has to set one.
  expect((await call('GET', path)).body).toMatchObject({ StatusCode: 'REJECTED', OwnerId: null });
  const { body: reopened } = await call('PATCH', path, { StatusCode: 'QUALIFIED' });
  // The original owner and the user who opens the lead again are the same person here, so the two
  // keys must be equal.
  expect(reopened).toMatchObject({ OwnerId: lead.OwnerId, OwnerPartyName: 'Niamh Doyle' });
});

test('a lead loses the date on which it was qualified if it goes back to unqualified', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // The answer must contain the date exactly as it was sent, including the offset "+00:00".
  const qualified = { Name: 'Fair', StatusCode: 'QUALIFIED', QualifiedDate: '2027-01-02T12:31:00+00:00' };
  const { body: lead } = await call('POST', `${recordsPath}/leads`, qualified);
  expect(lead).toMatchObject(qualified);
  // The request changes only the status; the server has to empty the date by itself.
  const { body } = await call('PATCH', `${recordsPath}/leads/${lead.LeadId}`, { StatusCode: 'UNQUALIFIED' });
  expect(body.QualifiedDate).toBeNull();
});

test('leads belong to the customer and contact whose names the user has typed, if exactly one has that name', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const [customer] = seed.resources.accounts?.records ?? [];
  // The company is typed in lower case and with a legal form that the account doesn't have. The
  // name of the person is the one of the account's main contact.
  const typed = { CustomerPartyName: 'ballymore creamery ltd.', PrimaryContactPartyName: customer?.PrimaryContactName };
  const parties = { CustomerId: customer?.PartyId, PrimaryContactId: customer?.PrimaryContactPartyId };
  // The lead refers to both records by key, shows the name as the account spells it, not as it was
  // typed, and has the town of the contact.
  expect((await call('POST', `${recordsPath}/leads`, { Name: 'Fair', ...typed })).body).toMatchObject({
    ...parties,
    CustomerPartyName: 'Ballymore Creamery',
    PrimaryContactCity: 'Mallow',
  });
  const { LeadId } = (await call('POST', `${recordsPath}/leads`, { Name: 'Fair' })).body;
  // The search for names also has to work when an existing lead is changed, not only when a lead
  // is created.
  expect((await call('PATCH', `${recordsPath}/leads/${LeadId}`, typed)).body).toMatchObject(parties);
  const inTralee = { PrimaryContactCity: 'Tralee', GeoLocation: findTownPosition('Tralee') };
  // Only the town is sent, but the position on the map has to follow it. Otherwise, the lead would
  // still be shown at its previous town.
  const { body: moved } = await call('PATCH', `${recordsPath}/leads/${LeadId}`, { PrimaryContactCity: 'Tralee' });
  expect(moved).toMatchObject(inTralee);
  // From here on, two accounts have the same name. The server must not pick one of them, so the
  // lead keeps the typed names as they are.
  await call('POST', `${recordsPath}/accounts`, { OrganizationName: 'Ballymore Creamery' });
  const { body: ambiguous } = await call('POST', `${recordsPath}/leads`, { Name: 'Fair', ...typed });
  expect(ambiguous).toMatchObject(typed);
  // The key may be null or absent, and both mean that the lead has no customer.
  expect(ambiguous.CustomerId ?? null).toBeNull();
});

test('forms and pages of a lead show the current phone number of its contact, unless the user has typed another one', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const create = async (resource: string, values: object) =>
    (await call('POST', `${recordsPath}/${resource}`, values)).body;
  const [ada, bob] = await Promise.all(
    ['+353 22 1', '+353 22 2'].map((WorkPhoneNumber) =>
      create('contacts', { PersonLastName: 'Rook', WorkPhoneNumber }),
    ),
  );
  const { LeadId } = await create('leads', { Name: 'Fair', PrimaryContactId: ada.PartyId });
  // Changes any record, the lead or one of the contacts, and then reads the two phone numbers of
  // the lead: the one in its form, and the formatted one on its page.
  const readPhones = async (path: string, changes: object) => {
    await call('PATCH', `${recordsPath}/${path}`, changes);
    const { body: lead } = await call('GET', `${recordsPath}/leads/${LeadId}`);
    return [lead.PrimaryContactPhoneNumber, lead.PrimaryContactFormattedPhoneNumber];
  };
  const ofLead = `leads/${LeadId}`;
  // An empty change only reads the initial state: the lead was saved without a number, and shows
  // the one of its contact.
  expect(await readPhones(ofLead, {})).toEqual(['+353 22 1', '+353 22 1']);
  expect(await readPhones(ofLead, { PrimaryContactId: bob.PartyId })).toEqual(['+353 22 2', '+353 22 2']);
  // The contact is changed here, not the lead, and the lead shows the new number nevertheless.
  expect(await readPhones(`contacts/${bob.PartyId}`, { WorkPhoneNumber: '022 3' })).toEqual(['022 3', '022 3']);
  const typed = { PrimaryContactPhoneCountryCode: '353', PrimaryContactPhoneNumber: '022 4' };
  // The form keeps the number as it was typed. The formatted one replaces the leading zero with
  // the country code, so "022 4" with "353" becomes "+353 22 4".
  expect(await readPhones(ofLead, typed)).toEqual(['022 4', '+353 22 4']);
  // Once the user has typed a number, later changes to the contact no longer reach the lead.
  expect(await readPhones(`contacts/${bob.PartyId}`, { WorkPhoneNumber: '022 5' })).toEqual(['022 4', '+353 22 4']);
  const foreign = '+49 5141 7';
  // The lead still has the country code "353" from the previous step. A number that begins with
  // "+" has its own code, so nothing may be put in front of it.
  expect(await readPhones(ofLead, { PrimaryContactPhoneNumber: foreign })).toEqual([foreign, foreign]);
});

test('converting a lead finds the customer that was created after the lead', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // No account has this name yet, so the lead is saved with the typed text only.
  const { LeadId } = (await call('POST', `${recordsPath}/leads`, { Name: 'Fair', CustomerPartyName: 'rook gmbh' }))
    .body;
  const { PartyId } = (await call('POST', `${recordsPath}/accounts`, { OrganizationName: 'Rook GmbH' })).body;
  // The conversion has to search again. If it relied on the search at the time of saving, it would
  // create a second customer with the same name. Upper and lower case make no difference.
  await call('POST', `${recordsPath}/leads/action/convertLeadToOpty`, { parameters: [{ leadId: LeadId }] });
  expect((await call('GET', `${recordsPath}/leads/${LeadId}`)).body.CustomerId).toBe(PartyId);
});

test('records contain the current names of people and of the records that they refer to', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const { body } = await call('POST', `${recordsPath}/contacts`, { PersonFirstName: 'Ada', PersonLastName: 'Rook' });
  // The request names no owner, so the record belongs to the user who has created it.
  expect(body).toMatchObject({ ContactName: 'Ada Rook', OwnerName: 'Niamh Doyle', OwnerPartyId: 300800000000001 });
  const address = { Address1: '4 Quay', City: 'Cobh', Country: 'IE' };
  const { body: home } = await call('POST', `${recordsPath}/contacts/${body.PartyId}/child/Address`, address);
  expect(home.FormattedAddress).toBe('4 Quay, Cobh');
  // Only the last name is sent. The full name has to be put together again from it and the stored
  // first name.
  const changed = await call('PATCH', `${recordsPath}/contacts/${body.PartyId}`, { PersonLastName: 'Daw' });
  expect(changed.body.ContactName).toBe('Ada Daw');
  const deal = { Name: 'Cold room', TargetPartyId: 300100000000001 };
  const { body: created } = await call('POST', `${recordsPath}/opportunities`, deal);
  const [customer] = seed.resources.accounts?.records ?? [];
  // The deal takes the name and also the position of its customer.
  expect(created).toMatchObject({ TargetPartyName: 'Ballymore Creamery', GeoLocation: customer?.GeoLocation });
  // The account is renamed after the deal was saved, so a copy of the name from that time would be
  // out of date when the deal is read below.
  await call('PATCH', ballymorePath, { OrganizationName: 'Ballymore Dairy' });
  const renamed = await call('GET', `${recordsPath}/opportunities/${created.OptyId}`);
  expect(renamed.body.TargetPartyName).toBe('Ballymore Dairy');
  // Removing the customer also has to empty what came from it, so that the deal doesn't show the
  // name and position of a company to which it no longer refers.
  const freed = await call('PATCH', `${recordsPath}/opportunities/${created.OptyId}`, { TargetPartyId: null });
  expect(freed.body).toMatchObject({ TargetPartyName: null, GeoLocation: null });
  const { body: talk } = await call('POST', `${recordsPath}/interactions`, { AccountPartyId: deal.TargetPartyId });
  // The outcome of a conversation refers only to the interaction. It gets the name of the account
  // through it, and this must already be the new name.
  const notes = await call('POST', `${recordsPath}/wrapUps`, { InteractionId: talk.InteractionId });
  expect(notes.body.AccountPartyUniqueName).toBe('Ballymore Dairy');
  const people = `${recordsPath}/opportunities/${created.OptyId}/child/OpportunityContact`;
  expect((await call('POST', people, { PERPartyId: body.PartyId })).body.PartyName).toBe('Ada Daw');
  await call('PATCH', `${recordsPath}/contacts/${body.PartyId}`, { PersonLastName: 'Finch' });
  expect((await call('GET', people)).body.items).toMatchObject([{ PartyName: 'Ada Finch' }]);
  const mainContact = `${recordsPath}/contacts/${customer?.PrimaryContactPartyId}`;
  const getAccount = async () => (await call('GET', ballymorePath)).body;
  await call('PATCH', mainContact, { PersonLastName: 'Wren', EmailAddress: 'w@rook.example' });
  expect(await getAccount()).toMatchObject({ PrimaryContactName: 'Aoife Wren', PrimaryContactEmail: 'w@rook.example' });
  // Deleting the person empties the reference in the account, too, not only the name that was
  // shown with it.
  await call('DELETE', mainContact);
  expect(await getAccount()).toMatchObject({ PrimaryContactPartyId: null, PrimaryContactName: null });
  // The contact is saved without a company. When an account names it as its main contact, the
  // contact has to become a contact of that account.
  const { body: person } = await call('POST', `${recordsPath}/contacts`, { PersonLastName: 'Collins' });
  const { body: account } = await call('POST', `${recordsPath}/accounts`, {
    OrganizationName: 'Glandore Smokehouse',
    PrimaryContactPartyId: person.PartyId,
  });
  expect((await call('GET', `${recordsPath}/contacts/${person.PartyId}`)).body.AccountPartyId).toBe(account.PartyId);
});

test("changing a deal's main contact marks it in the list of contacts, and the other way around", async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // The names stand for the first two contacts of the seed, whose keys the lists below contain.
  const [ada, bo] = [seed.resources.contacts?.records[0]?.PartyId, seed.resources.contacts?.records[1]?.PartyId];
  const { body: deal } = await call('POST', `${recordsPath}/opportunities`, { Name: 'Doors', PrimaryContactId: ada });
  const path = `${recordsPath}/opportunities/${deal.OptyId}`;
  // Reduces the list to pairs of key and flag, in the order of the list, which the tests rely on
  // to tell the two people apart.
  const readPeople = async () => {
    const { items } = (await call('GET', `${path}/child/OpportunityContact`)).body;
    return items.map(({ PERPartyId, PrimaryFlag }: Record<string, unknown>) => [PERPartyId, PrimaryFlag]);
  };
  // The deal was saved without a list of contacts, but its main contact appears there.
  expect(await readPeople()).toEqual([[ada, true]]);
  // The new main contact is added to the list. The previous one stays in it and loses the flag.
  await call('PATCH', path, { PrimaryContactId: bo });
  expect(await readPeople()).toEqual([
    [ada, false],
    [bo, true],
  ]);
  const [first] = (await call('GET', `${path}/child/OpportunityContact`)).body.items;
  // Now the other direction: the flag is set in the list, and the deal has to follow. The second
  // contact must lose its flag, since a deal has one main contact.
  await call('PATCH', `${path}/child/OpportunityContact/${first.OptyConId}`, { PrimaryFlag: true });
  expect((await call('GET', path)).body.PrimaryContactId).toBe(ada);
  expect(await readPeople()).toEqual([
    [ada, true],
    [bo, false],
  ]);
  // Removing the main contact from the list leaves the deal without one; the remaining person
  // doesn't take the role.
  await call('DELETE', `${path}/child/OpportunityContact/${first.OptyConId}`);
  expect((await call('GET', path)).body).toMatchObject({ PrimaryContactId: null, PrimaryContactPartyName: null });
});

test('an activity has its owner and main contact as participants, and keeps its previous main contact', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const [ada, bo] = [seed.resources.contacts?.records[0]?.PartyId, seed.resources.contacts?.records[1]?.PartyId];
  const visit = { ActivityFunctionCode: 'APPOINTMENT', Subject: 'Visit', PrimaryContactId: ada };
  const { body } = await call('POST', `${recordsPath}/activities`, visit);
  const path = `${recordsPath}/activities/${body.ActivityId}`;
  const read = async (child: string, key: string) =>
    (await call('GET', `${path}/child/${child}`)).body.items.map((item: Record<string, unknown>) => item[key]);
  // The request had no list of participants. The owner is added to it by the server.
  expect(await read('ActivityAssignee', 'AssigneeId')).toEqual([body.OwnerId]);
  // The first step sends the contact that the activity already has, and must not add it twice. The
  // second one adds another person. The third one removes the main contact, and both people still
  // take part.
  for (const [PrimaryContactId, people] of [
    [ada, [ada]],
    [bo, [ada, bo]],
    [null, [ada, bo]],
  ]) {
    await call('PATCH', path, { PrimaryContactId });
    expect(await read('ActivityContact', 'ContactId')).toEqual(people);
  }
  const [first] = (await call('GET', `${path}/child/ActivityContact`)).body.items;
  expect(first.ContactEmail).toBe(seed.resources.contacts?.records[0]?.EmailAddress);
  // The previous step has left the activity without a main contact. With the second person in this
  // role, setting the flag of the first one also has to remove it from the second.
  await call('PATCH', path, { PrimaryContactId: bo });
  const firstPath = `${path}/child/ActivityContact/${first.ActivityContactId}`;
  await call('PATCH', firstPath, { PrimaryContactFlag: true });
  expect((await call('GET', path)).body.PrimaryContactId).toBe(ada);
  expect(await read('ActivityContact', 'PrimaryContactFlag')).toEqual([true, false]);
  await call('DELETE', firstPath);
  expect((await call('GET', path)).body).toMatchObject({ PrimaryContactId: null, PrimaryContactName: null });
});

/**
 * The day has 86,400,000 milliseconds, so the second date is 604,800,000 milliseconds later. The
 * empty default only satisfies the type checker, since the list has two elements.
 */
const [now = '', nextWeek] = [0, 7].map((days) => new Date(Date.now() + days * 86_400_000).toISOString());
/**
 * A completed report of this moment, from which the rows below derive their variants by changing
 * one or two attributes. Some tests have a local `report` or `now`, which hides the one here.
 */
const report = { ActivityFunctionCode: 'CALLREPORT', ActivityStartDate: now, StatusCode: 'COMPLETE' };
const appointment = { ...report, ActivityFunctionCode: 'APPOINTMENT' };

// A row has a description, whether the record counts as a contact, the type of the record, its
// values, and for some interactions the outcome. The first two also appear in the title of the
// test.
test.each<[string, boolean, string, Record<string, unknown>, outcome?: string]>([
  ['a call that reached somebody', true, 'interactions', { StartTime: now }, 'SPOKEN'],
  ['a call without an answer', false, 'interactions', { StartTime: now }, 'NOT_REACHED'],
  ['a call whose outcome isn’t saved yet', false, 'interactions', { StartTime: now }],
  ['an email', true, 'conversationMessages', { SentDate: now }],
  ['a completed report', true, 'activities', report],
  ['a canceled report', false, 'activities', { ...report, StatusCode: 'CANCELED' }],
  ['a completed appointment', true, 'activities', appointment],
  ['an open appointment', false, 'activities', { ...appointment, StatusCode: 'NOT_STARTED' }],
  ['an appointment of next week', false, 'activities', { ...appointment, ActivityStartDate: nextWeek }],
  ['a completed task', false, 'activities', { ...report, ActivityFunctionCode: 'TASK' }],
])('%s counts as the last contact of its account: %s', async (_, isContact, resource, values, ResolutionCd) => {
  const { call } = await startForTest(onTestFinished, { seed });
  // Sorted by key, the first two accounts are those to which the record below is linked, so the
  // two dates can be compared by position.
  const readDates = async () => {
    const { items } = (await call('GET', `${recordsPath}/accounts?limit=2&orderBy=PartyId`)).body;
    return items.map(({ LastContactDate }: Record<string, unknown>) => LastContactDate);
  };
  const before = await readDates();
  // The server returns whole seconds with an offset, so "2027-01-02T12:31:05.678Z" has to be
  // compared as "2027-01-02T12:31:05+00:00".
  const date = `${now.slice(0, 19)}+00:00`;
  // Activities have another attribute for their account than interactions and messages. Adding 1
  // and 2 gives the keys of the first two accounts.
  const [first, second] = [1, 2].map((number) => ({
    [resource === 'activities' ? 'AccountId' : 'AccountPartyId']: 300_100_000_000_000 + number,
  }));
  const { body } = await call('POST', `${recordsPath}/${resource}`, { Subject: 'Roof', ...values, ...first });
  const { InteractionId, MessageId, ActivityId } = body;
  // The outcome is a record of its own. The row without an outcome skips this step, and its
  // interaction doesn't count.
  if (ResolutionCd) await call('POST', `${recordsPath}/wrapUps`, { InteractionId, ResolutionCd });
  expect(await readDates()).toEqual([isContact ? date : before[0], before[1]]);
  // The answer contains only the key of its own type, so the first one that is present is the
  // right one.
  const path = `${recordsPath}/${resource}/${InteractionId ?? MessageId ?? ActivityId}`;
  // Moves the record to the second account. The first one must return to its earlier date, so it
  // isn't enough for the server to replace a date whenever a later one arrives.
  await call('PATCH', path, second);
  expect(await readDates()).toEqual([before[0], isContact ? date : before[1]]);
  await call('DELETE', path);
  // After the deletion, both accounts have the dates that they had before the test.
  expect(await readDates()).toEqual(before);
});

test('talking to a customer closes suggestions to call them, and correcting the outcome restores the last contact', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // Takes the account from the first suggestion of the seed, so that there is one that the
  // conversation can close.
  const accountId = seed.resources.salesSuggestions?.records[0]?.ParentObjectId;
  const account = `${recordsPath}/accounts/${accountId}`;
  const before = await call('GET', account);
  const readResponse = async () =>
    (await call('GET', `${recordsPath}/salesSuggestions?q=ParentObjectId=${accountId}`)).body.items[0]
      .RecipientResponseCode;
  const values = { Subject: 'Doors', AccountPartyId: accountId, StartTime: now };
  const { InteractionId } = (await call('POST', `${recordsPath}/interactions`, values)).body;
  const outcome = { InteractionId, ResolutionCd: 'NOT_REACHED' };
  const { WrapUpId } = (await call('POST', `${recordsPath}/wrapUps`, outcome)).body;
  // An attempt that reached nobody leaves the suggestion open.
  expect(await readResponse()).toBe('NEW');
  // Corrects the existing outcome instead of adding a second one, so changes to outcomes need the
  // same consequences as new ones.
  await call('PATCH', `${recordsPath}/wrapUps/${WrapUpId}`, { ResolutionCd: 'SPOKEN' });
  expect(await readResponse()).toBe('ACTED_ON');
  const after = await call('GET', account);
  expect(after.body.LastContactDate).not.toBe(before.body.LastContactDate);
  // If the ETag changed, users who are editing the account would get a conflict.
  expect(after.headers.get('etag')).toBe(before.headers.get('etag'));
  // Taking the correction back has to restore the earlier date, which therefore must still be
  // known or be found again.
  await call('PATCH', `${recordsPath}/wrapUps/${WrapUpId}`, { ResolutionCd: 'NOT_REACHED' });
  expect((await call('GET', account)).body.LastContactDate).toBe(before.body.LastContactDate);
  // A colleague reads the history, so that the name in it can be told apart: it must be the person
  // who had the conversation, not the one who is reading.
  const authorization = basic('orla.fitzgerald', seed.users[1]?.password ?? '');
  const history = await call('GET', `/feedsApi/accounts/${accountId}/history`, undefined, { authorization });
  const interaction = history.body.items.find(
    ({ object }: { object: { type: string } }) => object.type === 'Interaction',
  );
  expect(JSON.stringify(interaction)).toContain('Niamh Doyle');
});

test('the own activities are those of the user and those to which colleagues have added them', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const colleague = { authorization: basic('orla.fitzgerald', seed.users[1]?.password ?? '') };
  // Participants are named by the key of the person, which the settings of the user contain, not
  // by the user name.
  const AssigneeId = seed.users[0]?.settings?.PartyId ?? '';
  // The colleague creates both tasks, so the default user owns neither of them. Only the second
  // one has this user as a participant.
  for (const body of [{ Subject: 'Theirs' }, { Subject: 'Shared', ActivityAssignee: [{ AssigneeId }] }])
    await call(
      'POST',
      `${recordsPath}/activities`,
      { ...body, ActivityFunctionCode: 'TASK', Location: 'Roof' },
      colleague,
    );
  // The location keeps the activities of the seed out of the result, so the counts include only
  // the two tasks from above.
  const find = async (condition: string) =>
    (await call('GET', `${recordsPath}/activities?q=Location='Roof'${condition}`)).body.items.length;
  // Both tasks are visible to the user, which shows that the condition selects the user's own ones
  // and that missing access isn't the reason for the lower number.
  expect([await find(''), await find(" and RecordSet='RECORDS_RESOURCE'")]).toEqual([2, 1]);
});

test('guests respond to a meeting for themselves, and only its owner can delete it', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const colleague = { authorization: basic('orla.fitzgerald', seed.users[1]?.password ?? '') };
  const guest = { AssigneeId: seed.users[0]?.settings?.PartyId ?? '' };
  const meeting = { Subject: 'Roof', ActivityFunctionCode: 'APPOINTMENT', ActivityAssignee: [guest] };
  // The colleague creates the meeting and owns it, and the default user is only a guest.
  const { ActivityId } = (await call('POST', `${recordsPath}/activities`, meeting, colleague)).body;
  const path = `${recordsPath}/activities/${ActivityId}`;
  expect((await call('GET', path)).body).toMatchObject({ DeleteFlag: false, ResponseCode: 'NO_ACTION' });
  expect((await call('PATCH', path, { ResponseCode: 'REJECT' })).body).toMatchObject({ ResponseCode: 'REJECT' });
  // The response belongs to the guest. The owner reads the same attribute of the same meeting and
  // must not see the guest's answer as their own.
  expect((await call('GET', path, undefined, colleague)).body).not.toMatchObject({ ResponseCode: 'REJECT' });
  // The guest has to try first: after the owner's request, the meeting is gone, and a refusal
  // could no longer be told from a missing record.
  expect((await call('DELETE', path)).status).toBe(403);
  expect((await call('DELETE', path, undefined, colleague)).status).toBe(204);
});

test('products that close with their deal move with it', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const [now, later, other] = ['2027-01-05', '2027-01-22', '2027-03-01'];
  // The first product has the same date as the deal, and the second one a later date of its own.
  const ChildRevenue = [{ EffectiveDate: now }, { EffectiveDate: other }];
  const deal = { Name: 'Roof', EffectiveDate: now, ChildRevenue };
  const { OptyId } = (await call('POST', `${recordsPath}/opportunities`, deal)).body;
  const path = `${recordsPath}/opportunities/${OptyId}`;
  // Only the date of the deal is sent. The product with the same previous date moves to January
  // 22, and the one of March 1 stays.
  await call('PATCH', path, { EffectiveDate: later });
  const { body } = await call('GET', `${path}?expand=ChildRevenue`);
  expect(body.ChildRevenue.items.map((each: { EffectiveDate: string }) => each.EffectiveDate)).toEqual([later, other]);
});

test('a logged visit replaces its appointment in the history of the account', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // Appointment and report have the same subject, account and start, which is all that connects
  // them here.
  const visit = { Subject: 'Roof', AccountId: 300100000000001, ActivityStartDate: '2026-01-05T09:00:00Z' };
  const report = { ...visit, ActivityFunctionCode: 'CALLREPORT', ActivityDescription: 'It leaks' };
  for (const body of [{ ...visit, ActivityFunctionCode: 'APPOINTMENT' }, report])
    await call('POST', `${recordsPath}/activities`, body);
  const { body } = await call('GET', '/feedsApi/accounts/300100000000001/history?keyword=Roof');
  // Two activities contain the keyword, but the history shows one. The description exists only in
  // the report, so the next check tells which of them is left.
  expect(body.items).toHaveLength(1);
  expect(JSON.stringify(body.items)).toContain('It leaks');
});

test("the revenue of a deal is its products' total, or without products the user's own amount", async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const values = { Name: 'Doors', TargetPartyId: 300100000000001, Revenue: 300 };
  // Two doors at 250.05 make 500.10, which replaces the 300 that the user has entered.
  const product = { Description: 'Door', Quantity: 2, UnitPrice: 250.05 };
  const readPipeline = async () => (await call('GET', ballymorePath)).body.SumOfOpenOpportunitiesRevenue;
  // The account already has open deals in the seed, so later sums are compared with this starting
  // value.
  const pipeline = await readPipeline();
  const { body } = await call('POST', `${recordsPath}/opportunities`, { ...values, ChildRevenue: [product] });
  const deal = `${recordsPath}/opportunities/${body.OptyId}`;
  const products = `${deal}/child/ChildRevenue`;
  const [{ RevnId }] = (await call('GET', products)).body.items;
  expect(body.Revenue).toBe(500.1);
  // Used in the batch below, after the part that sets the amount to 80. The last product still
  // exists when the amount arrives, but the amount has to survive the deletion that follows it.
  const deletion = { id: 'item', path: `${products}/${RevnId}`, operation: 'delete' };
  // The steps change one deal, one after the other. An amount of 900 is ignored while there are
  // products. Another door makes 500.10 + 250.05 = 750.15, one door less in the first product
  // 500.10 again, and its new price 100 + 250.05 = 350.05. Later keys are counted up from the
  // first, as in `RevnId + 1`, so creating another product in between would break them. Deleting
  // the last product leaves null, not an earlier amount.
  const cases: readonly (readonly [method: string, path: string, body: object | undefined, revenue: number | null])[] =
    [
      ['PATCH', deal, { Revenue: 900 }, 500.1],
      ['POST', products, { ...product, Quantity: 1 }, 750.15],
      ['PATCH', `${products}/${RevnId}`, { Quantity: 1 }, 500.1],
      ['PATCH', deal, { Revenue: 900, ChildRevenue: [{ RevnId, UnitPrice: 100 }] }, 350.05],
      ['DELETE', `${products}/${RevnId + 1}`, undefined, 100],
      // The user deletes the last product, and enters an amount.
      [
        'POST',
        recordsPath,
        { parts: [{ id: 'deal', path: deal, operation: 'update', payload: { Revenue: 80 } }, deletion] },
        80,
      ],
      ['POST', products, product, 500.1],
      ['DELETE', `${products}/${RevnId + 2}`, undefined, null],
      ['PATCH', deal, { Revenue: 20 }, 20],
    ];
  for (const [method, path, changes, revenue] of cases) {
    await call(method, path, changes);
    // The changes are on both sides only so that a failure shows which step it belongs to.
    expect([changes, (await call('GET', deal)).body.Revenue]).toEqual([changes, revenue]);
    // The sum of the account has to follow each step; a deal without revenue adds nothing. Sums of
    // decimal fractions aren't exact, which is why the comparison is approximate.
    expect(await readPipeline()).toBeCloseTo(pipeline + (revenue ?? 0));
  }
});

test('notes that are saved with a deal have their author', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const { body } = await call('POST', `${recordsPath}/opportunities`, {
    Name: 'Doors',
    Note: [{ NoteTxt: btoa('Call') }],
  });
  // The note was sent inside the deal, not to its own path, and the answer to this request already
  // has to contain its author.
  expect(body).toMatchObject({ Note: { items: [{ PartyName: 'Niamh Doyle' }] } });
});

test("a converted lead's revenue is the catalog's price of its products, or its budget", async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  // Not every item needs to have a key in the catalog, so the first one that has it is used.
  const item = seed.resources.catalogProductItems?.records.find(({ InventoryItemId }) => InventoryItemId);
  const { Description: ProductItemDescription, InventoryItemId, ListPrice } = item ?? {};
  const product = { ProductItemDescription, InventoryItemId, Quantity: 2 };
  const convert = async (Name: string, WqjProdAssoc1: readonly object[]) => {
    // Each lead has a budget of 1000, also the one with products, so that the test shows which of
    // the two amounts wins.
    const lead = { Name, CurrencyCode: 'EUR', BudgetAmount: 1000, WqjProdAssoc1 };
    const { LeadId: leadId } = (await call('POST', `${recordsPath}/leads`, lead)).body;
    await call('POST', `${recordsPath}/leads/action/convertLeadToOpty`, { parameters: [{ leadId }] });
    return (await call('GET', `${recordsPath}/opportunities?q=Name='${Name}'&expand=ChildRevenue`)).body.items;
  };
  // The lead's product has a quantity but no price, so the price comes from the catalog: a list
  // price of 40 would give 2 * 40 = 80, and not the budget.
  expect(await convert('Farm', [product])).toMatchObject([
    { Revenue: 2 * Number(ListPrice), ChildRevenue: { items: [{ UnitPrice: ListPrice }] } },
  ]);
  expect(await convert('Barn', [])).toMatchObject([{ Revenue: 1000 }]);
});

test('a closed deal keeps the stage and probability of its outcome when another user changes its stage', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const { body } = await call('POST', `${recordsPath}/opportunities`, { Name: 'Doors', SalesStage: 'PROPOSAL' });
  const deal = `${recordsPath}/opportunities/${body.OptyId}`;
  expect(body.SalesStage).toBe('PROPOSAL');
  // Only status and reason are sent; the stage and the probability of 0 follow from the status.
  await call('PATCH', deal, { StatusCode: 'LOST', ReasonWonLostCode: 'RIVAL' });
  // The request doesn't fail. Its answer shows the values of the lost deal in place of the two
  // that were sent.
  const response = await call('PATCH', deal, { SalesStage: 'NEGOTIATION', WinProb: 80 });
  expect(response.body).toMatchObject({ StatusCode: 'LOST', SalesStage: 'LOST', WinProb: 0 });
});

test('a lead keeps the address and phone number that the user sees in its form', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const Address = [{ AddressLine1: 'Am Markt 7', City: 'Celle', Country: 'DE' }];
  const { PartyId } = (await call('POST', `${recordsPath}/accounts`, { OrganizationName: 'Rook', Address })).body;
  const person = { PersonLastName: 'Rook', WorkPhoneNumber: '+49 5141 7', AccountPartyId: PartyId };
  const { body: contact } = await call('POST', `${recordsPath}/contacts`, person);
  const noTown = { PrimaryContactAddress1: null, PrimaryContactCity: null };
  const emptied = { PrimaryContactAddress1: '', PrimaryContactCity: '', PrimaryContactCountry: null };
  // Pairs of a change and what the lead must contain afterwards. The address stays when a typed
  // name replaces the customer. Values that the user has emptied stay empty: they aren't filled
  // again from the customer or contact, and an empty phone number doesn't bring back the one of
  // the contact.
  const cases = [
    [
      { CustomerId: null, CustomerPartyName: 'Rook & Sons' },
      { PrimaryContactCity: 'Celle', PrimaryContactCountry: 'DE' },
    ],
    [
      { PrimaryContactCountry: 'IE', ...noTown },
      { PrimaryContactCountry: 'IE', ...noTown },
    ],
    [emptied, emptied],
    [{ PrimaryContactPhoneNumber: '' }, { PrimaryContactFormattedPhoneNumber: null }],
  ];
  for (const [changes, expected] of cases) {
    // Each case gets a new lead, so that no change affects the next case. Customer and contact
    // fill in the address and the phone number, which the first check confirms.
    const values = { Name: 'Fair', CustomerId: PartyId, PrimaryContactId: contact.PartyId };
    const { body: lead } = await call('POST', `${recordsPath}/leads`, values);
    expect(lead).toMatchObject({ PrimaryContactCity: 'Celle', PrimaryContactFormattedPhoneNumber: '+49 5141 7' });
    expect((await call('PATCH', `${recordsPath}/leads/${lead.LeadId}`, changes)).body).toMatchObject(expected ?? {});
  }
});

test('records follow when a person or company to which they refer changes, moves or is deleted', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const create = async (type: string, values: object) => (await call('POST', `${recordsPath}/${type}`, values)).body;
  const company = await create('accounts', { OrganizationName: 'Rook', Address: [{ City: 'Tuam' }] });
  const other = await create('accounts', { OrganizationName: 'Daw' });
  const works = { AccountPartyId: company.PartyId };
  const adaDetails = { EmailAddress: 'ada@rook.example', MobileNumber: '+353 22 4' };
  // The first contact of a company that has none, so the company takes it as its main contact
  // without being told.
  const ada = await create('contacts', { PersonLastName: 'Ada', ...adaDetails, ...works });
  const PrimaryContactId = ada.PartyId;
  const companyPath = `accounts/${company.PartyId}`;
  const { body: firstContact } = await call('GET', `${recordsPath}/${companyPath}`);
  expect(firstContact.PrimaryContactPartyId, 'the first contact is the main one').toBe(ada.PartyId);
  // A participant besides the owner, which is why the list of participants has two entries in the
  // first step below.
  const AssigneeId = seed.resources.resources?.records[1]?.PartyId;
  const visit = await create('activities', {
    Subject: 'Visit',
    AccountId: company.PartyId,
    ActivityContact: [{ ContactId: ada.PartyId }],
    ActivityAssignee: [{ AssigneeId }],
  });
  const deal = await create('opportunities', { Name: 'Doors', TargetPartyId: company.PartyId, PrimaryContactId });
  // Together, these are the contact's own number, "+353 22 4", in the two parts of the form. The
  // number therefore isn't a different one that the user has typed, and has to follow when the
  // contact gets a new one.
  const adaNumber = { PrimaryContactPhoneCountryCode: '353', PrimaryContactPhoneNumber: '22 4' };
  const lead = await create('leads', { Name: 'Gates', CustomerId: company.PartyId, PrimaryContactId, ...adaNumber });
  const interaction = await create('interactions', { Subject: 'Call', ContactPartyId: ada.PartyId });
  const [dealPath, visitPath, leadPath] = [
    `opportunities/${deal.OptyId}`,
    `activities/${visit.ActivityId}`,
    `leads/${lead.LeadId}`,
  ];
  const [tuam, galway] = ['53.515,-8.851', '53.271,-9.049'];
  const noMainContact = { PrimaryContactPartyId: null, PrimaryContactName: null, PrimaryContactEmail: null };
  // A step has a method, a path, the changes, and what other records must contain afterwards. The
  // steps build on each other: the company moves before the lead gets another customer, and the
  // contact leaves the company before being deleted. An interaction is the exception at the
  // deletion: it keeps the name of the person, as a record of the past.
  const steps: readonly (readonly [string, string, object | undefined, Readonly<Record<string, object>>])[] = [
    [
      'PATCH',
      `contacts/${ada.PartyId}`,
      { EmailAddress: 'a@rook.example', MobileNumber: '087 1' },
      {
        [companyPath]: { PrimaryContactName: 'Ada', PrimaryContactEmail: 'a@rook.example', GeoLocation: tuam },
        [leadPath]: {
          PrimaryContactEmailAddress: 'a@rook.example',
          PrimaryContactFormattedPhoneNumber: '087 1',
        },
        [`${visitPath}/child/ActivityContact`]: { items: [{ ContactName: 'Ada', ContactEmail: 'a@rook.example' }] },
        [`${visitPath}/child/ActivityAssignee`]: {
          items: [{ PrimaryEmail: expect.stringContaining('@') }, { PrimaryEmail: expect.stringContaining('@') }],
        },
      },
    ],
    [
      'POST',
      `${companyPath}/child/Address`,
      { City: 'Galway', PrimaryFlag: true },
      {
        [companyPath]: { City: 'Galway', GeoLocation: galway },
        [dealPath]: { GeoLocation: galway },
        [leadPath]: { PrimaryContactCity: 'Galway' },
        [`contacts/${ada.PartyId}`]: { GeoLocation: galway },
      },
    ],
    ['PATCH', leadPath, { CustomerId: other.PartyId }, { [leadPath]: { PrimaryContactCity: null } }],
    ['PATCH', `contacts/${ada.PartyId}`, { AccountPartyId: other.PartyId }, { [companyPath]: noMainContact }],
    [
      'DELETE',
      `contacts/${ada.PartyId}`,
      undefined,
      {
        [dealPath]: { PrimaryContactId: null, PrimaryContactPartyName: null },
        [`${dealPath}/child/OpportunityContact`]: { items: [] },
        [`${visitPath}/child/ActivityContact`]: { items: [] },
        [leadPath]: {
          PrimaryContactId: null,
          PrimaryContactPartyName: null,
          PrimaryContactFormattedPhoneNumber: null,
        },
        [`interactions/${interaction.InteractionId}`]: { ContactPartyUniqueName: 'Ada' },
      },
    ],
    ['DELETE', companyPath, undefined, { [visitPath]: { AccountId: null, AccountName: null } }],
  ];
  for (const [method, path, values, expected] of steps) {
    // Without this check, a refused request would only show up later, as a confusing difference in
    // some other record.
    expect((await call(method, `${recordsPath}/${path}`, values)).status).toBeLessThan(300);
    for (const [record, content] of Object.entries(expected))
      expect((await call('GET', `${recordsPath}/${record}`)).body, `${method} ${path}: ${record}`).toMatchObject(
        content,
      );
  }
});

test('only the author of a private note can read it, and it survives changes by colleagues', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const colleague = { authorization: basic('orla.fitzgerald', seed.users[1]?.password ?? '') };
  const Note = [{ NoteTxt: btoa('Hidden'), VisibilityCode: 'PRIVATE' }];
  const { body } = await call('POST', `${recordsPath}/accounts`, { OrganizationName: 'Rook', Note });
  const path = `${recordsPath}/accounts/${body.PartyId}`;
  const [{ NoteId }] = body.Note.items;
  // The different ways to read a note: as a list, alone, inside its account, in the history,
  // through the search and through GraphQL. A new way to read notes belongs in this list.
  const requests: readonly (readonly [string, string, object?])[] = [
    ['GET', `${path}/child/Note`],
    ['GET', `${path}/child/Note/${NoteId}`],
    ['GET', `${path}?expand=Note`],
    ['GET', `/feedsApi/accounts/${body.PartyId}/history`],
    ['POST', '/searchApi/search', { entity: 'Account', keywords: 'Rook', fields: ['Note.NoteTxt'] }],
    ['POST', '/graphqlApi', { query: '{Account(keywords:"Rook"){nodes{Note{nodes{NoteTxt}}}}}' }],
  ];
  // Without headers, the requests run as the default user, who is the author of the note.
  const findReaders = (headers?: Record<string, string>) =>
    Promise.all(
      requests.map(async (request) => {
        const [method, address, content] = request;
        const text = JSON.stringify((await call(method, address, content, headers)).body);
        // Some answers contain the text of a note as it was saved, in base64, and others may
        // contain it decoded, so both forms count as readable.
        return text.includes('Hidden') || text.includes(btoa('Hidden'));
      }),
    );
  expect(await findReaders(colleague)).toEqual(requests.map(() => false));
  // The colleague's list of notes lacks the private one, which they can't see. Saving the list
  // must not remove it, and neither may the attempt to delete it directly.
  await call('PATCH', path, { Note: [{ NoteTxt: 'QQ==' }] }, colleague);
  await call('DELETE', `${path}/child/Note/${NoteId}`, undefined, colleague);
  // The author can still read the note in every way. This also proves that the requests work at
  // all: if one of them never returned notes, the check for the colleague would pass for the wrong
  // reason.
  expect(await findReaders()).toEqual(requests.map(() => true));
});

test("an account's history names the person who changed the next step, and not later changes", async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  const colleague = { authorization: basic('orla.fitzgerald', seed.users[1]?.password ?? '') };
  await call('PATCH', ballymorePath, { NextStep: 'Call Aoife' }, colleague);
  // Reads the first entry as the default user, so the name in it can't be that of the reader.
  const read = async () => (await call('GET', '/feedsApi/accounts/300100000000001/history')).body.items[0];
  const entry = await read();
  expect(entry).toMatchObject({
    summary: 'Orla Fitzgerald updated Ballymore Creamery',
    object: { changedAttributes: [{ label: 'Next step', valueString: 'Call Aoife' }] },
  });
  // The default user now changes an attribute of the same account. The entry has to stay exactly
  // the same, with the colleague's name and only the next step in it.
  await call('PATCH', ballymorePath, { CreditLimit: 7 });
  expect(await read()).toEqual(entry);
});
