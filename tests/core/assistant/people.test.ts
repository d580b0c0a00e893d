/*
 * Checks whom the assistant calls, texts or answers about when a sentence contains a name, a
 * pronoun, a number or a description. The tests build up a conversation sentence by sentence, and
 * the order matters because each answer can change whom the next pronoun means. The outcome is
 * either a device action, when the person is clear, or a prompt that may come with suggestions.
 * Some tests also create or save contacts, log recent items or delete the chat through the store,
 * to get a situation that sentences alone don't give.
 */
import { expect, test } from 'vitest';
import { actions, bot, model, services, state } from 'vkcore';
import {
  change,
  describe,
  namesIn,
  outcomeOf,
  type Result,
  refuseNextChange,
  say,
  signInBeforeEachTest,
} from './fixture.ts';

signInBeforeEachTest();

test.each(['the first one', 'this one'])(
  'after a sentence that was not understood, "text him" asks for the person, and accepts "%s"',
  async (reply) => {
    await say('Show Ronan Kerrigan');
    // This goes to the bot directly, without the assistant service, so that the sentence has an
    // unknown word and no matches whatever the service would make of it.
    await bot.process({ query: 'His boss', unknownWords: ['boss'], entityMatches: {}, fullEntityMatches: {} });
    const question = await say('text him');
    // Ronan is only suggested here. Without a device action, no text is under way until the user
    // has replied.
    expect(question).toMatchObject({ deviceAction: undefined, userAction: { type: 'prompt' } });
    expect(question.getSuggestionRows()?.rows[0]?.get('ContactName')).toBe('Ronan Kerrigan');
    expect((await say(reply)).deviceAction).toBeDefined();
  },
);

test('after a change that a script refuses, "call him" still means the contact of the deal', async () => {
  await say('show me the deal with Kinsale Poultry');
  // Set only after the deal has been shown, so that the refusal hits the change of the amount.
  refuseNextChange('The revenue is the total of the products');
  await expect(say('make it 60,000')).rejects.toThrow('total of the products');
  // The rejected change must leave the deal as the current record, or "him" would have nobody to
  // refer to.
  expect(namesIn(await say('call him'))).toEqual(['Tadhg Kowalska']);
});

test('"her" never calls a man, but asks for the person, and suggests the last woman first', async () => {
  for (const utterance of ['Call Lucia Ferreira', 'Call Ronan Kerrigan']) await say(utterance);
  const question = await say('call her');
  expect(question).toMatchObject({ deviceAction: undefined, userAction: { type: 'prompt' } });
  const names = question.getSuggestionRows()?.rows.map((row) => row.get('ContactName'));
  // Ronan was called last, so by time alone he would come first. The pronoun puts Lucia before
  // him, but he stays in the list.
  expect(names?.slice(0, 2)).toEqual(['Lucia Ferreira', 'Ronan Kerrigan']);
  // A question about a field has to ask for the person as well, and not just assume that Lucia is
  // meant.
  expect(await outcomeOf("what's her number")).toBe('prompt contacts');
  // Opens a question whose suggestions "the second one" can refer to.
  await say('call her');
  // First names can mislead, so the user's choice counts from then on.
  await say('the second one');
  expect((await say('text her')).deviceAction).toBeDefined();
});

test('"her" is the contact whose form the user has just saved, and "phone 021 …" is her number', async () => {
  await say('Show Ronan Kerrigan');
  const contact = (await say('create a contact')).getRows()?.rows[0];
  if (!contact) throw new Error('There is no form');
  await change(contact, { PersonFirstName: 'Mary', PersonLastName: 'Byrne', MobileNumber: '+353 1 000 0000' });
  // The save message takes a collection, so the single row of the form is wrapped in one.
  const rows = Object.assign(new model.CollectionOfRows(), { rows: [contact] });
  // change() has only committed the row. This message tells the bot that the form was saved, which
  // makes Mary and no longer Ronan the current contact.
  await state.store.dispatch(bot.issueBotMessage('create_save', 'contacts', rows));
  const form = await say('phone 021 456 7890');
  expect(form.userAction).toMatchObject({ type: 'edit', changes: { WorkPhoneNumber: '021 456 7890' } });
  // The same sentence now has another effect. The first time, it was an edit that fills in
  // WorkPhoneNumber, and this time it leads to a device action with that number.
  expect((await say('phone 021 456 7890')).deviceAction).toMatchObject({ address: '021 456 7890' });
  expect((await say('call her')).getRows()?.rows[0]?.get('PersonLastName')).toBe('Byrne');
});

test('after the question whom the user means, the last call is found, too', async () => {
  await say('when did I last talk to Oisín Sheehan');
  // The reply only names a town, yet the original question has to be resumed: the answer consists
  // of interactions, not of the contact in Dingle.
  expect(await say('the one in Dingle')).toMatchObject({ resource: 'interactions' });
});

test('after an appointment, a name means its participant', async () => {
  await say('when is the product demonstration at Clonmel Mills');
  expect(namesIn(await say('call Hugh'))).toEqual(['Hugh Kowalska']);
});

test.each(['and the one in Tuam', 'and Hugh Hayes in Tuam'])(
  'after a question about one of several people with a name, "%s" is another one',
  async (next) => {
    await say("what's Hugh Hayes's number");
    // Answers which Hugh Hayes is meant. The next sentence has to start from the name again,
    // because a search within this choice would find nobody in Tuam.
    await say('Killarney');
    expect((await say(next)).getRows()?.rows[0]?.get('City')).toBe('Tuam');
  },
);

test('a customer without visits has a last contact, which may have been a call', async () => {
  // One sentence can have several answers. The first is the result itself, and the further ones
  // are in its others.
  const { others, ...visits } = await say('when did I last visit Dunmore Bakery Group');
  expect(visits.resource).toBe('appointments');
  expect(others.map(({ userAction }) => userAction)).toMatchObject([{ field: 'LastContactDate' }]);
});

test('the last contact of a person may have been with a colleague, so the answer names the company', async () => {
  const { others, ...visits } = await say('when did I last see Helen Power');
  // The second answer is a record of the company and not of the person, so its name is the
  // company's.
  expect([visits.resource, ...others.flatMap(namesIn)]).toEqual(['appointments', 'Dunmore Bakery Group']);
  expect(others.map(({ userAction }) => userAction)).toMatchObject([{ company: 'Dunmore Bakery Group' }]);
});

test('a question about two fields gets both answers', async () => {
  const { userAction, others } = await say("what's Ronan Kerrigan's job title and email");
  // The answers keep the order of the question: the job title is the main result, and the email
  // follows in others.
  expect([userAction, ...others.map((other) => other.userAction)]).toMatchObject([
    { fieldValue: 'Managing director' },
    { fieldValue: 'ronan.kerrigan@kerrigancoldstorage.example' },
  ]);
});

test.each([
  ['call 0871234567', '0871234567'],
  ['text +353 87 123 4567 that I am late', '+353 87 123 4567'],
  ['call 112', '112'],
  ['email mary@byrne.example', 'mary@byrne.example'],
])('"%s" uses that number or address, not the one of the current contact', async (utterance, address) => {
  // Makes Ronan the current contact, whose own number or address would be the wrong one to use.
  await say('Show Ronan Kerrigan');
  const { deviceAction, rows } = await say(utterance);
  // No rows means that no contact is attached to the action. The address stays as it was typed,
  // including the spaces in "+353 87 123 4567".
  expect([deviceAction?.address, rows.size]).toEqual([address, 0]);
});

test.each([
  ['call Gerard Hanley on his mobile', ['MobileNumber']],
  ['call Gerard Hanley on his office number', ['WorkPhoneNumber']],
])('"%s" uses no other number', async (utterance, attributes) => {
  // The array has to match in length, so a second number offered as a fallback would fail the
  // test.
  expect((await say(utterance)).deviceAction).toMatchObject({ attributes });
});

test('the user can describe whom to call among people with the same name', async () => {
  await say('call Oisín');
  // A description that fits nobody must not close the question, since the next reply still narrows
  // down the same list.
  expect((await say('the one in Nowhere Town')).userAction).toMatchObject({ message: 'not_understood' });
  const shorterList = await say('the one in Dungarvan');
  expect(new Set(shorterList.getRows()?.rows.map((row) => row.get('City')))).toEqual(new Set(['Dungarvan']));
  // The name is looked up in the shortened list, so the Oisín Daly who is called is one in
  // Dungarvan.
  const { deviceAction, rows } = await say('Oisín Daly');
  expect([deviceAction?.action, rows.get('contacts')?.rows[0]?.get('City')]).toEqual(['CALL', 'Dungarvan']);
  for (const utterance of ['call Siobhán Hayes', 'the one in Tralee']) await say(utterance);
  // The place and the job add up: "the buyer" chooses among those left after "the one in Tralee".
  expect((await say('the buyer')).getRows()?.rows.map((row) => row.get('AccountName'))).toEqual([
    'Tralee Bread and Cake',
  ]);
});

test.each(['call Oisín', 'call oisin egan'])('"%s" offers nobody called Róisín', async (utterance) => {
  const result = await say(utterance);
  // Without its accents, Róisín contains "oisin", so a search for a part of the name would offer
  // her, too.
  expect(new Set(namesIn(result).map((name) => name.split(' ')[0]))).toEqual(new Set(['Oisín']));
  expect(result.getRows()?.totalResults).toBeGreaterThan(1);
});

test.each([
  ['call Aoife Brennan', 'MobileNumber'],
  ['call Aoife Brennan at work', 'WorkPhoneNumber'],
  ['what’s Aoife Brennan’s mobile number', 'MobileNumber'],
])('after "%s", "wrong number" changes that number', async (utterance, field) => {
  await say(utterance);
  // The field depends on the sentence before: "at work" leads to WorkPhoneNumber, and the other
  // two cases to MobileNumber.
  expect((await say('wrong number, it’s 086 1234568')).userAction).toMatchObject({
    changes: { [field]: '086 1234568' },
  });
});

test('a surname also finds people after the first page of a list', async () => {
  // The full name gives the expected people. "never mind" then drops this question, so that "call
  // Siobhán" starts a new list, in which the surname has to find the same people.
  const namesakes = namesIn(await say('call Siobhán Hayes'));
  for (const utterance of ['never mind', 'call Siobhán']) await say(utterance);
  expect(namesIn(await say('Hayes'))).toEqual(namesakes);
});

test('"number" is any number of the contact', async () => {
  const contact = await new services.DataManager().createRow('contacts', 'edit');
  // The contact has only a mobile number, so a question that doesn't say which number is meant has
  // to be answered with that one.
  await change(contact, { PersonLastName: 'Zworykin', ContactName: 'Zworykin', MobileNumber: '087 1' });
  expect((await say('Show Zworykin')).userAction).toBeUndefined();
  expect((await say("what's her number")).userAction).toMatchObject({ field: 'MobileNumber', fieldValue: '087 1' });
});

test('if no record was mentioned, the assistant suggests recently opened ones, which can be selected by number', async () => {
  // Both names are sent without waiting in between, so the test makes no assumption about which
  // contact counts as the more recent one.
  const keys = ['Aoife Brennan', 'Ronan Kerrigan'].map((name) => say(name));
  for (const row of (await Promise.all(keys)).flatMap((result) => result.getRows()?.rows ?? [])) {
    await state.store.dispatch(actions.logRecentItem('contacts', row.getPrimaryKeyValue()));
  }
  // With the chat deleted, nobody counts as mentioned any more, and the suggestions have to come
  // from the recent items.
  await state.store.dispatch(bot.deleteChat());
  const question = await say('call her');
  expect(question.userAction).toMatchObject({ type: 'prompt', hasSuggestions: true });
  expect(question.suggestionRows.get('contacts')?.getRowCount()).toBe(2);
  // Either contact may be the second one, so the pattern accepts both, but it has to be a call to
  // exactly one of them.
  expect(describe(await say('2'))).toMatch(/^CALL contacts (Aoife Brennan|Ronan Kerrigan)$/);

  const [key] = (await say('Show Mallow Creamery')).getRows()?.rows.map((row) => row.getPrimaryKeyValue()) ?? [];
  await state.store.dispatch(actions.logRecentItem('accounts', key));
  await state.store.dispatch(bot.deleteChat());
  // The fixture's form for call reports has a mandatory AccountName, and the assistant asks for it
  // with the recent account as a suggestion.
  expect((await say('create a call report')).userAction).toMatchObject({ field: 'AccountName', hasSuggestions: true });
  expect((await say('1')).getRows()?.rows[0]?.get('AccountName')).toBe('Mallow Creamery');
});

test.each([
  ['call Róisín Sheehan > call Una Flynn > call Róisín again', 'Róisín Sheehan'],
  ["call Tadhg Lynch > what's the heat recovery deal worth > text him I'm late", 'Tadhg Lynch'],
  ["call Pat Buckley > what's due today > text him see you Friday", 'Pat Buckley'],
])(
  '"%s" reaches the person who was called, and not somebody whom the user hasn’t named',
  async (conversation, name) => {
    let result: Result | undefined;
    for (const utterance of conversation.split(' > ')) result = await say(utterance);
    // Exactly one name is expected, so a list to choose from would fail as well. In two cases, a
    // question about a deal or tasks comes in between, and "him" still has to mean the person
    // called before.
    expect(result && namesIn(result)).toEqual([name]);
  },
);
