/*
 * Checks which values the assistant puts into the form of a new record. Each test sends its
 * sentences in order, because a later one can depend on what the earlier ones have left in the
 * conversation, and then reads the first row of an answer without saving it. Some cases are about
 * what the record takes over from the conversation, such as its account or contact, and others
 * about what a single sentence says, including amounts, dates, shortened names and corrections.
 */
import { expect, test } from 'vitest';
import { type Result, say, signInBeforeEachTest } from './fixture.ts';

signInBeforeEachTest();

// An account named in the last sentence wins over the one in the conversation: after Ballymore
// Creamery, "for Adare Dairies" gives Adare Dairies. A name that matches no account, such as
// Nobody & Sons, must leave the field undefined instead of falling back to Ballymore Creamery,
// because the contact would silently end up at the wrong company.
test.each([
  ['Show Ballymore Creamery > create a contact', 'Ballymore Creamery'],
  ['Show Ballymore Creamery > create a contact for Ballymore Creamery', 'Ballymore Creamery'],
  ['Show Ballymore Creamery > create a contact for Adare Dairies', 'Adare Dairies'],
  ['Show Ballymore Creamery > add a contact to Adare Dairies', 'Adare Dairies'],
  ['Show Ballymore Creamery > create a contact for Nobody & Sons', undefined],
  ['tasks for Dunmore Bakery Group > log a visit: all fine', 'Dunmore Bakery Group'],
  ['Show Ballymore Creamery > book a meeting tomorrow at 3', 'Ballymore Creamery'],
  ['Show Ballymore Creamery > tasks for tomorrow > book a meeting tomorrow at 3', 'Ballymore Creamery'],
  ["call Una Barry > what's next > book a visit on Friday at 9", 'Tramore Meats'],
  ["call Una Barry > text Ronan I'm late > log the call: all fine", 'Tramore Meats'],
  ["I'm at Bandon Mills > what's next > log the visit: all good", 'Bandon Mills'],
  ["I'm at Bandon Mills > call Ronan > book a visit here on Friday at 9", 'Bandon Mills'],
  ['Show Ballymore Creamery > the contact is Rita Moran, owner', 'Ballymore Creamery'],
  ["Show Ballymore Creamery > new lead: cold store for Moran's Fish", undefined],
])('after "%s", the new record belongs to the account %s', async (conversation, account) => {
  // Holds the last answer only. The sentences before it just build up the conversation, so they
  // are awaited one by one and not sent in parallel.
  let result: Result | undefined;
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  const row = result?.getRows()?.rows[0];
  // The account is in one of two fields, depending on the type of the record. The second is read
  // only if the first is null or undefined.
  expect(row?.get('AccountName') ?? row?.get('CustomerPartyName')).toBe(account);
});

test("a visit after a report doesn't belong to the report's deal if that was won in the meantime", async () => {
  await say('Show Freezer retrofit, Adare');
  // This answer comes between the deal and the visit, so "there" in the next sentence has to lead
  // to an account without bringing the deal along.
  await say('when did I last talk to Máire Kowalska');
  const visit = (await say('book a visit there on the 14th at 2')).getRows()?.rows[0];
  // A missing opportunity may be undefined or null. The fallback makes both null, since toEqual
  // tells them apart inside an array.
  expect([visit?.get('AccountName'), visit?.get('OpportunityName') ?? null]).toEqual(['Adare Creamery', null]);
});

test("a new contact after an opportunity belongs to its account, and doesn't get the key of its main contact", async () => {
  await say('Show Freezer retrofit, Mallow plant');
  const row = (await say('create a contact called Mary Byrne')).getRows()?.rows[0];
  // The key has to be undefined because the contact doesn't exist yet. With the key of the main
  // contact, the form would stand for that person's record.
  expect([row?.get('AccountName'), row?.getPrimaryKeyValue()]).toEqual(['Ballymore Creamery', undefined]);
});

// The values are a subset, so each case names only the fields it is about, but arrays have to
// match in length: the new account gets exactly one address. Amounts and dates are converted
// ("80k" to 80000, "5 March 2030" to 2030-03-05), names of existing records are completed ("Lough
// Derg" to Lough Derg Distillers), and new names get their capitals ("mary o sullivan" to Mary
// O'Sullivan).
test.each([
  [
    'create an account called Nenagh Ice Works in Nenagh',
    { OrganizationName: 'Nenagh Ice Works', Address: { items: [{ City: 'Nenagh', PrimaryFlag: true }] } },
  ],
  [
    'add a contact called Mary Byrne at Mallow Creamery',
    { PersonFirstName: 'Mary', PersonLastName: 'Byrne', AccountName: 'Mallow Creamery' },
  ],
  [
    'new deal for Shannon Valley Meats worth 80k closing on 5 March 2030',
    { TargetPartyName: 'Shannon Valley Meats', Revenue: 80_000, EffectiveDate: '2030-03-05' },
  ],
  [
    'new deal for Lough Derg: hall cooling, 88k, contact Marta',
    { TargetPartyName: 'Lough Derg Distillers', PrimaryContactPartyName: 'Marta Silva' },
  ],
  ['new deal for Marta Silva: hall cooling', { PrimaryContactPartyName: 'Marta Silva' }],
  [
    "create an account called harbour fish in cobh, it's a customer",
    { OrganizationName: 'Harbour Fish', Type: 'CUSTOMER', Address: { items: [{ City: 'Cobh', PrimaryFlag: true }] } },
  ],
  ['new contact mary o sullivan at Mallow Creamery', { PersonFirstName: 'Mary', PersonLastName: "O'Sullivan" }],
  ['appointment with Aoife Brennan tomorrow at 2', { Subject: 'Meeting', PrimaryContactName: 'Aoife Brennan' }],
  ['book a video call with Aoife Brennan', { Subject: 'Video call', ActivityTypeCode: 'CALL' }],
  ['add a new customer Harbour Fish', { OrganizationName: 'Harbour Fish', Type: 'CUSTOMER' }],
  [
    "create a contact called sean o'brien phone 061 555 123",
    { PersonFirstName: 'Sean', PersonLastName: "O'Brien", WorkPhoneNumber: '061 555 123' },
  ],
  [
    'log a visit to Dunmore Bakery Group with Helen Power',
    { AccountName: 'Dunmore Bakery Group', PrimaryContactName: 'Helen Power' },
  ],
  [
    'log a visit to Dunmore yesterday, Helen wants a second oven',
    { AccountName: 'Dunmore Bakery Group', PrimaryContactName: 'Helen Power' },
  ],
  [
    'book a meeting with Helen Power at Kerrigan Cold Storage',
    { AccountName: 'Kerrigan Cold Storage', PrimaryContactName: 'Helen Power' },
  ],
  [
    'book a meeting with Siobhán Hayes at Dingle Meats',
    { AccountName: 'Dingle Meats', PrimaryContactName: 'Siobhán Hayes' },
  ],
  ['book a demo with Siobhán Hayes in Dingle', { AccountName: 'Dingle Meats', Location: 'Dingle' }],
  ['book a demo at Dingle Meats in the canteen', { AccountName: 'Dingle Meats', Location: 'The canteen' }],
  ['site visit at Shannon Valley Meats on Tuesday at 8', { Subject: 'Site visit', ActivityTypeCode: 'SITE_VISIT' }],
])('"%s" fills the form with %j', async (utterance, values) => {
  // An answer without a row gives undefined here, which fails the match, so a question from the
  // assistant can't pass for a filled form.
  expect((await say(utterance)).getRows()?.rows[0]?.getCurrentValues()).toMatchObject(values);
});

test('a new deal has its amount and its probability, which leads have no field for', async () => {
  const row = (await say('New deal for Mallow Creamery, oven doors, 20k, 60% chance')).getRows()?.rows[0];
  expect([row?.get('Revenue'), row?.get('WinProb')]).toEqual([20_000, 60]);
  // The chance isn't dropped silently for a lead. The whole sentence counts as not understood, so
  // the user notices that the value has no place.
  const { userAction } = await say('New lead for Mallow Creamery, oven doors, 60% chance');
  expect(userAction).toMatchObject({ message: 'not_understood' });
});

test('an opportunity that comes from a visit has the contact of the visit', async () => {
  await say('Show appointment Compressor quote review');
  const contact = (await say('the contact')).getRows()?.rows[0]?.getPrimaryKeyValue();
  // "the contact" has moved the conversation on to a person. The appointment is shown again so
  // that "that" means the visit.
  await say('Show appointment Compressor quote review');
  const deal = (await say('create an opportunity from that')).getRows()?.rows[0];
  expect(deal?.get('PrimaryContactId')).toBe(contact);
});

// A day without a time leaves the start undefined, and a month without a day stands for its last
// day: March 2040 becomes 2040-03-31.
test.each([
  // The form suggests a time for today.
  ['book a meeting with Aoife Brennan today', 'ActivityStartDate', undefined],
  ['new deal for Mallow Creamery closing in March 2040', 'EffectiveDate', '2040-03-31'],
])('"%s" sets %s to %s', async (utterance, name, value) => {
  expect((await say(utterance)).getRows()?.rows[0]?.get(name)).toBe(value);
});

test('a new record contains only what the user has corrected', async () => {
  // The second date replaces the first: 4 March is dropped, and 5 March becomes the due date.
  const task = await say('create a task to call Ronan on 4 March 2040, no, on 5 March 2040');
  expect(task.getRows()?.rows[0]?.get('DueDate')).toBe('2040-03-05');
  // The correction replaces only the person. The quoted words that follow it still become the
  // subject, with a capital letter.
  const visit = await say('book a visit to Lucia, no, to Helen Power, on 5 March 2040 at 10 about “ice”');
  expect(visit.getRows()?.rows[0]?.currentValues).toMatchObject({
    PrimaryContactName: 'Helen Power',
    Subject: 'Ice',
  });
});
