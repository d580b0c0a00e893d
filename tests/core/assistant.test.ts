import { understand } from 'crm-server';
import { botResourceEntityMapping } from 'definition';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { actions, bot, model, screens, scripting, services, settlingTime, state, util, webstore } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

let signedIn: SignedInPhone;

const field = (name: string, properties = {}) => ({
  name,
  label: name,
  type: 'string',
  rawDisplayType: 'text',
  ...properties,
});
const account = {
  mandatory: true,
  props: { targetEntity: 'accounts', fieldMapping: [{ sourceKey: 'AccountName', targetKey: 'OrganizationName' }] },
};
const subject = field('Subject', { mandatory: true });
const choice = (name: string, label = name) => field(name, { label, isLov: true, rawDisplayType: 'selectOne' });
const date = (name: string, type = 'date') => field(name, { type, rawDisplayType: type });
const forms: Readonly<Record<string, readonly object[]>> = {
  callReports: [field('AccountName', account)],
  tasks: [subject, date('DueDate'), choice('StatusCode'), choice('PriorityCode', 'Priority')],
  appointments: [
    subject,
    date('ActivityStartDate', 'datetime'),
    date('ActivityEndDate', 'datetime'),
    choice('StatusCode'),
  ],
  accounts: [field('NextStep')],
  leads: [
    ...['Name', 'PrimaryContactPartyName', 'PrimaryContactEmailAddress'].map((name) => field(name)),
    field('BudgetAmount', { type: 'number' }),
  ],
  contacts: [
    ...['PersonFirstName', 'PersonLastName', 'JobTitle', 'EmailAddress'].map((name) => field(name)),
    field('MobileNumber', { rawDisplayType: 'mobile' }),
  ],
  opportunities: [
    field('Name'),
    field('WinProb', { type: 'number' }),
    choice('StatusCode'),
    choice('SalesStage', 'Stage'),
    field('Revenue', { type: 'number' }),
    date('EffectiveDate'),
  ],
};

beforeEach(async () => {
  signedIn = await connect();
  const { runtime } = signedIn;
  runtime.provide(bot.entityMappingProvider, { getBotResourceEntityMapping: async () => botResourceEntityMapping });
  runtime.provide(bot.conversationalResources, () => ['tasks', 'callReports']);
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider({
    getLayout: async (resource) => [{ items: forms[resource] ?? [] }],
    getChildLayout: async () => [],
    getDataVisualizationConfigDescribe: async () => undefined,
  });
  await signIn();
  webstore.WebStoreFactory.getLocalStore().set('createConversationEnabled', true);
});

/** The engine gets the assistant service's interpretation of an utterance as JSON. */
const say = (utterance: string) => bot.process(JSON.parse(JSON.stringify(understand(utterance))));

type Result = Awaited<ReturnType<typeof say>>;

/** Says several utterances, separated by " > ". Returns the last answer. */
async function converse(conversation: string): Promise<Result | undefined> {
  let result: Result | undefined;
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  return result;
}

const namesIn = (result: Result) => (result.getRows()?.rows ?? []).map((row) => row.getPrimaryDisplayAttributeName());

const writes = () =>
  signedIn.server.requests.all.filter(
    ({ method, path }) => method !== 'GET' && /\/resources\/latest\/activities/.test(path),
  );

test('the assistant searches a list, selects a record by its number, and finds related records', async () => {
  const list = await say('Show me creamery accounts');
  expect(list.userAction).toMatchObject({ type: 'pick_one', startIndex: 1, endIndex: namesIn(list).length });
  const [, second] = namesIn(list);
  expect(namesIn(await say('2'))).toEqual([second]);
  const contacts = await say('their contacts');
  expect(contacts).toMatchObject({ resource: 'contacts', parentRecordName: second });
  expect(contacts.getRows()?.rows.every((row) => row.get('AccountName') === second)).toBe(true);
});

test('"their" no longer refers to a record that was mentioned 12 hours ago', async () => {
  await say('Show Ballymore Creamery');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + (12 * 60 + 1) * 60_000 });
  try {
    expect((await say('their contacts')).userAction?.type).toBe('prompt');
  } finally {
    vi.useRealTimers();
  }
});

test('"the next visit" is that of the customer in the conversation, unlike "my next visit"', async () => {
  await say('Show Shannon Valley Meats');
  expect(namesIn(await say('when is the next visit'))).toEqual(['Boning hall measurements']);
  await say('Show Shannon Valley Meats');
  for (const utterance of ['when is my next visit', 'Show Shannon Valley Meats', 'show the next one'])
    expect(namesIn(await say(utterance))).not.toContain('Boning hall measurements');
});

test('after a list of appointments, "the next one" is its first', async () => {
  const [first] = namesIn(await say('what have i got on next month'));
  expect(namesIn(await say('whats the next one'))).toEqual([first]);
});

test('the "next appointment" is never one that is already over', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 365 * 24 * 60 * 60_000 });
  try {
    const result = await say('next appointment');
    expect([result.userAction, namesIn(result)]).toEqual([undefined, []]);
  } finally {
    vi.useRealTimers();
  }
});

test.each([
  ['remind me to ring the buyer at Fermoy Fish Market on Monday', 'Fergal Ahern'],
  ['meeting with the plant manager in Ballymore on Monday at 9', 'Aoife Brennan'],
])('"%s" is about the only person with this job there, %s', async (utterance, name) => {
  const { userAction, ...result } = await say(utterance);
  expect(result.rows.values().next().value?.rows[0]?.get('PrimaryContactName')).toBe(name);
  expect(Object(userAction).ignoredWords).toBeUndefined();
});

test('after two new tasks, "the first one" is the one that was saved first', async () => {
  const first = await converse('new task: buy milk > yes > new task: ring the bank > yes > the first one');
  expect(first && namesIn(first)).toEqual(['Buy milk']);
});

test('people whom the user invites to a saved appointment are already in its form', async () => {
  await say('Show appointment Reference visit');
  const item = { collection: 'ActivityContact', values: { ContactName: 'Marta Silva' } };
  for (const utterance of ['invite Marta Silva', 'add Marta Silva to the reference visit']) {
    const { userAction } = await say(utterance);
    expect(userAction).toMatchObject({ type: 'edit', addedItems: [item] });
    expect(Object(userAction).ignoredWords ?? []).toEqual([]);
  }
});

test('an appointment that nobody has completed is in the calendar, but no contact', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(21, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const talked = await say('when did I last talk to Ronan Kerrigan');
  expect(talked.userAction).toMatchObject({ field: 'LastContactDate' });
  expect(new Date(String(talked.unloggedVisit)).toDateString()).toBe(new Date().toDateString());
  expect(namesIn(await say('what was my last meeting with Ronan Kerrigan'))).toEqual(['Compressor quote review']);
});

const timesIn = (result: Result, name = 'ActivityStartDate') =>
  (result.getRows()?.rows ?? []).map((row) => Date.parse(String(row.get(name))));

test('appointments are listed by time: the next ones first, or the latest ones for a follow-up', async () => {
  // Early enough for no other appointment to be under way.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(24 + 5, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const later = await new services.DataManager().createRow('appointments', 'edit');
  const soon = Date.now() + 60_000;
  const [ActivityStartDate, ActivityEndDate] = [soon, soon + 60_000].map((time) => new Date(time).toISOString());
  await change(later, { Subject: 'Early visit', ActivityStartDate, ActivityEndDate });
  expect(namesIn(await say('next appointment'))).toEqual(['Early visit']);
  const times = timesIn(await say('my appointments'));
  expect(times[0]).toBe(soon);
  expect(times).toEqual(times.toSorted((one, other) => one - other));
  const endTimes = timesIn(await say('follow up'), 'ActivityEndDate');
  expect(endTimes).toEqual(endTimes.toSorted((one, other) => other - one));
  expect(endTimes.length).toBeGreaterThan(1);
});

test('a question about a field reads it again, because a colleague can have changed it', async () => {
  const [row] = (await say('Show appointment Reference visit')).getRows()?.rows ?? [];
  const path = `/crmRestApi/resources/latest/activities/${row?.getPrimaryKeyValue()}`;
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify({ Location: 'Limerick office' });
  await fetch(signedIn.server.url + path, { method: 'PATCH', headers, body });
  expect((await say('where is it')).userAction).toMatchObject({ fieldValue: 'Limerick office' });
});

test('the record of a series is never listed as one of its appointments', async () => {
  const day = new Date(Date.now() - 5 * 24 * 60 * 60_000).toLocaleDateString('sv');
  expect(namesIn(await say(`appointments on ${day}`)).filter((name) => name === 'Team call')).toHaveLength(1);
});

test('"after 9:30" and "before 10:00" limit the hours of a day', async () => {
  const [start = 0] = timesIn(await say('my appointments'));
  const time = new Date(start);
  const [day, hour] = [time.toLocaleDateString('sv'), time.getHours()];
  expect(timesIn(await say(`appointments after ${hour - 1}:30 on ${day}`))).toContain(start);
  expect(timesIn(await say(`appointments before ${hour}:00 on ${day}`))).not.toContain(start);
});

test('"tasks due by …" leaves out completed tasks, unless the user asks for them', async () => {
  const statusesOf = async (utterance: string) =>
    new Set((await say(utterance)).getRows()?.rows.map((row) => row.get('StatusCode') === 'COMPLETE'));
  expect(await statusesOf('tasks due by friday')).toEqual(new Set([false]));
  expect(await statusesOf('my tasks')).toEqual(new Set([false]));
  expect(await statusesOf('completed tasks')).toEqual(new Set([true]));
});

test.each([
  'yes please',
  'Yes, save it.',
  'go ahead',
  'yup',
  'correct',
  'ok, save the task',
  "that's right, thanks",
  'that would be lovely, thank you',
])('a new record is saved after "%s"', async (reply) => {
  await say('Create a task to send the price list');
  expect((await say(reply)).userAction).toMatchObject({ message: 'Create issued' });
});

test.each([
  ['hmm', 'is saved by the next "yes"', 1],
  ['no, wait', 'is saved by the next "yes"', 1],
  ['yes, but on the feast of Saint Brigid', 'opens in the form, where the user can correct it', 0],
])('after "%s", the question is repeated, and the new record %s', async (reply, _, saved) => {
  await say('Create a task to send the price list');
  expect((await say(reply)).userAction).toMatchObject({ type: 'confirm_commit', isUnclear: true });
  await say('no');
  expect((await say(reply)).userAction).toMatchObject({ type: 'confirm_commit_create_no_response', isUnclear: true });
  expect(writes()).toEqual([]);
  await say('yes');
  expect(writes()).toHaveLength(saved);
});

test.each([
  ['Create a task to send the price list', 'confirm_commit', []],
  ['Create a task', 'create_field_input', ['Send the price list']],
])('after "%s" and a question about something else, the new record can still be saved', async (request, type, more) => {
  await say(request);
  const answer = await say('who is my next appointment with');
  expect([answer.resource, answer.reminder?.userAction?.type]).toEqual(['appointments', type]);
  for (const reply of [...more, 'yes']) await say(reply);
  expect(writes().map(({ body }) => body)).toEqual([expect.objectContaining({ Subject: 'Send the price list' })]);
});

test('"her" is the contact whose form the user has just saved', async () => {
  await say('Show Ronan Kerrigan');
  const contact = (await say('create a contact')).getRows()?.rows[0];
  if (!contact) throw new Error('There is no form');
  await change(contact, { PersonFirstName: 'Mary', PersonLastName: 'Byrne', MobileNumber: '+353 1 000 0000' });
  const rows = Object.assign(new model.CollectionOfRows(), { rows: [contact] });
  await state.store.dispatch(bot.issueBotMessage('create_save', 'contacts', rows));
  expect((await say('call her')).getRows()?.rows[0]?.get('PersonLastName')).toBe('Byrne');
});

test('"undo" after a change opens the form with the earlier values, and shows the card of a new record', async () => {
  const edited = await converse('show the tunnel freezer deal > move it to April 2030');
  const deal = edited?.getRows()?.rows[0];
  if (!deal || !(edited?.userAction instanceof bot.EditUserAction)) throw new Error('There is no form');
  const EffectiveDate = deal.get('EffectiveDate');
  await change(deal, { ...edited.userAction.changes });
  await state.store.dispatch(bot.issueBotMessage('edit_save', 'opportunities', edited.getRows()));
  expect(await say('undo that')).toMatchObject({
    resource: 'opportunities',
    userAction: { changes: { EffectiveDate } },
  });
  expect(await converse('remind me to call Aoife Brennan > yes > take that back')).toMatchObject({
    resource: 'tasks',
    userAction: { message: 'unsupported' },
  });
});

test('"her" is the contact whose card the user has opened in the list', async () => {
  await say('Show Ronan Kerrigan');
  const [, second] = (await say('contacts at Ballymore Creamery')).getRows()?.rows ?? [];
  if (!second) throw new Error('There is no second contact');
  bot.noteOpenedRecord(second);
  expect(namesIn(await say('call her'))).toEqual([second.getPrimaryDisplayAttributeName()]);
});

test('"him" is the contact of the task that the user has just saved, even if they have replaced somebody else', async () => {
  await converse('remind me to call Aoife Brennan on Monday > make it Eoin Gleeson > yes');
  expect((await say('what tasks have I with him')).parentRecordName).toBe('Eoin Gleeson');
});

test.each([
  ['call 0871234567', '0871234567'],
  ['text +353 87 123 4567 that I am late', '+353 87 123 4567'],
  ['call 112', '112'],
  ['email mary@byrne.example', 'mary@byrne.example'],
])('"%s" uses that number or address, not the one of the current contact', async (utterance, address) => {
  await say('Show Ronan Kerrigan');
  const { deviceAction, rows } = await say(utterance);
  expect([deviceAction?.address, rows.size]).toEqual([address, 0]);
});

test.each(['call Oisín', 'call oisin egan'])('"%s" offers nobody called Róisín', async (utterance) => {
  const result = await say(utterance);
  expect(new Set(namesIn(result).map((name) => name.split(' ')[0]))).toEqual(new Set(['Oisín']));
  expect(result.getRows()?.totalResults).toBeGreaterThan(1);
});

test('"and in Bandon" keeps the name in "people named O’Brien"', async () => {
  await say('people named O’Brien');
  expect(namesIn(await say('and in Bandon')).toSorted()).toEqual(['Iwona O’Brien', 'Máire O’Brien']);
});

test('"deals at Mallow Creamery" finds only those of this account', async () => {
  const deals = await say('deals at Mallow Creamery');
  expect(new Set(deals.getRows()?.rows.map((row) => row.get('TargetPartyName')))).toEqual(new Set(['Mallow Creamery']));
});

test.each([
  ['Show task Return Gerard’s call', 'when is it due', 'DueDate'],
  ['Show appointment Reference visit', 'when is it', 'ActivityStartDate'],
  ['Show Freezer retrofit, Mallow plant', 'when does it close', 'EffectiveDate'],
  // The URL isn't part of search results.
  ['Show Galway Oysters', 'what is their website', 'URL'],
])('after "%s", "%s" answers with the field %s', async (request, utterance, field) => {
  await say(request);
  expect((await say(utterance)).userAction).toMatchObject({
    field,
    fieldLabel: expect.any(String),
    fieldValue: expect.any(String),
  });
});

test('a task is saved once, after the user has confirmed it, with the requested values', async () => {
  const question = await say('Create a task to call Kerrigan tomorrow at three');
  expect(question.userAction?.type).toBe('confirm_commit');
  expect(writes()).toEqual([]);
  const saved = await say('yes');
  expect(saved.userAction).toMatchObject({ message: 'Create issued' });
  await say('yes');
  expect(writes().map(({ body }) => body)).toEqual([
    expect.objectContaining({ Subject: 'Call Kerrigan at three', DueDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) }),
  ]);
});

test.each([
  ['create a contact', 'Ballymore Creamery'],
  ['create a contact for Ballymore Creamery', 'Ballymore Creamery'],
  ['create a contact for Adare Dairies', 'Adare Dairies'],
  ['add a contact to Adare Dairies', 'Adare Dairies'],
  ['create a contact for Nobody & Sons', undefined],
])('after "Show Ballymore Creamery", "%s" sets the account to %s', async (utterance, account) => {
  await say('Show Ballymore Creamery');
  expect((await say(utterance)).getRows()?.rows[0]?.get('AccountName')).toBe(account);
});

test.each([
  ['create an account called Nenagh Ice Works', { OrganizationName: 'Nenagh Ice Works' }],
  [
    'new contact Mary Byrne at Mallow Creamery, mobile 086 123 4567',
    { PersonLastName: 'Byrne', AccountName: 'Mallow Creamery', MobileNumber: '086 123 4567' },
  ],
  [
    'add Mary Byrne as a contact at Mallow Creamery',
    { PersonFirstName: 'Mary', PersonLastName: 'Byrne', AccountName: 'Mallow Creamery' },
  ],
  ['new contact Séamus Ó Sé', { PersonFirstName: 'Séamus', PersonLastName: 'Ó Sé' }],
  [
    'new contact Brendan Fahy, maintenance lead at Fermoy Fish Market',
    { JobTitle: 'Maintenance lead', AccountName: 'Fermoy Fish Market' },
  ],
  ['I want to create a visit with the customer Youghal Mills', { AccountName: 'Youghal Mills' }],
  ['create a lead called Racking worth 12k', { Name: 'Racking', BudgetAmount: 12_000 }],
  ["met Helen Power at the trade show, she'd like a demo in February", { ActivityTypeCode: 'MEETING' }],
  ['log a visit with Seamus Mallowney yesterday at 10', { ActivityFunctionCode: 'CALLREPORT', StatusCode: 'COMPLETE' }],
  [
    'New lead: Oisín Hayes at Tipperary Bakehouse wants an ice machine',
    { Name: 'Ice machine', CustomerPartyName: 'Tipperary Bakehouse', PrimaryContactPartyName: 'Oisín Hayes' },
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
    'got a new lead, Murphys Seafood in Dingle want a blast chiller, about 35k',
    { CustomerPartyName: 'Murphys Seafood', PrimaryContactCity: 'Dingle', Name: 'Blast chiller', BudgetAmount: 35_000 },
  ],
  [
    'i just met a guy named brian maddox from shamrock cheese he might want a cold room make a lead for him',
    { CustomerPartyName: 'Shamrock Cheese', PrimaryContactPartyName: 'Brian Maddox', Name: 'Cold room' },
  ],
  [
    'can you open a deal for tipperary bakehouse tunnel freezer for 35k',
    { TargetPartyName: 'Tipperary Bakehouse', Name: 'Tunnel freezer', Revenue: 35_000 },
  ],
  ['rang helen power twice no answer log it', { PrimaryContactName: 'Helen Power' }],
  ['create a deal for Pat Buckley, dryer cooling, 45k', { PrimaryContactPartyName: 'Pat Buckley', Revenue: 45_000 }],
  [
    'new deal for Shannon Valley Meats worth 80k with a 60% chance',
    { TargetPartyName: 'Shannon Valley Meats', Revenue: 80_000, WinProb: 60 },
  ],
  [
    'log a deal for Dunmore Bakery Group, oven room cooling, 45 thousand',
    { TargetPartyName: 'Dunmore Bakery Group', Name: 'Oven room cooling', Revenue: 45_000 },
  ],
  [
    'new lead from Kilrush Dairies, milk tank cooling, 40k, hot',
    { CustomerPartyName: 'Kilrush Dairies', Name: 'Milk tank cooling', BudgetAmount: 40_000, Rank: 'HOT' },
  ],
  [
    "I've just come out of Dingle Farmhouse Cheese and had a chat with Nuala Walsh, could you log a call for me",
    { AccountName: 'Dingle Farmhouse Cheese', PrimaryContactName: 'Nuala Walsh' },
  ],
])('"%s" fills the form with %j', async (utterance, values) => {
  expect((await say(utterance)).getRows()?.rows[0]?.getCurrentValues()).toMatchObject(values);
});

test('"make it the fourth" corrects a new record instead of choosing from an earlier list', async () => {
  for (const utterance of ['my open opportunities', 'create a task to buy milk']) await say(utterance);
  for (const [reply, day] of [
    ['no, make it the fourth', '-04"'],
    ['no the fifth', '-05"'],
  ] as const) {
    const { userAction } = await say(reply);
    expect(userAction).toMatchObject({ type: 'confirm_commit' });
    expect(JSON.stringify(userAction)).toContain(day);
  }
});

test.each([
  ['remind me every Monday to call Gerard', true],
  ['set a weekly reminder to call Gerard', true],
  ['remind me to call Gerard every Friday', true],
  ['remind me on Friday to call Gerard', undefined],
])('the confirmation of "%s" says that the task won\'t repeat: %s', async (utterance, isSingle) => {
  for (const reply of [utterance, 'make it the fourth']) {
    const { userAction } = await say(reply);
    expect(userAction).toMatchObject({
      fields: expect.arrayContaining([expect.objectContaining({ value: 'Call Gerard' })]),
    });
    expect(Reflect.get(Object(userAction), 'isSingle')).toBe(isSingle);
  }
});

test.each<[string, object]>([
  ['schedule a meeting every Tuesday', { type: 'create', isSingle: true }],
  ['plan a visit to Ballymore Creamery on Mondays', { type: 'create', isSingle: true }],
  ['schedule a meeting with Aoife Brennan and Nora Nobody on Friday', { ignoredWords: ['Nora Nobody'] }],
  ['book a visit with Aoife Brennan on Monday and Thursday at 9', { ignoredWords: ['Thursday'] }],
  ['add a reminder to book the table the day before', { ignoredWords: ['the day before'] }],
  ['create a private task to buy milk', { ignoredWords: ['private'] }],
  ['remind me to buy milk and assign it to Orla', { ignoredWords: ['assign it to Orla'] }],
  ['log a call with Eoin Gleeson, he wants a quote by Friday', { ignoredWords: ['wants a quote by Friday'] }],
  [
    'create a task for Ronan Kerrigan to send the quote and one for Gerard Hanley to send the drawings',
    { ignoredWords: ['one for Gerard Hanley to send the drawings'] },
  ],
  ['add a note for Aoife Brennan and Ronan Kerrigan: they pay late', { ignoredWords: ['Ronan Kerrigan'] }],
  ['create a contact for Nobody & Sons', { ignoredWords: ['Nobody & Sons'] }],
  ['remind me to ring him on Friday', { ignoredWords: ['him'] }],
  [
    'Show appointment Reference visit > move it to Friday with Marta Silva',
    { type: 'edit', ignoredWords: ['Marta Silva'] },
  ],
  ["add Nora Nobody to tomorrow's meeting", { type: 'edit', ignoredWords: ['add Nora Nobody'] }],
  [
    'when is the next team call > cancel it and tell Orla',
    { changes: { StatusCode: 'CANCELED' }, ignoredWords: ['tell Orla'] },
  ],
  [
    'open deals for Ballymore > change the amount to 50k > change the stage to negotiation > the first one',
    { changes: { SalesStage: 'NEGOTIATION' }, ignoredWords: ['change the amount to 50k'] },
  ],
  ['create a task to buy milk > make it Friday and private', { ignoredWords: ['private'] }],
  ['schedule a demo for Tuam Cider on Wednesday two oclock at their place', { ignoredWords: ['place'] }],
  ['visit Bandon Mills monday at two and Ballymore at four', { ignoredWords: ['Ballymore at four'] }],
  ['create a task to buy milk > make it 2030-01-04 and 2030-01-07', { ignoredWords: ['2030-01-07'] }],
  ['Show task Return Gerard’s call > move it to Friday at 3', { type: 'edit', ignoredWords: ['at 3'] }],
  ['Show appointment Reference visit > make it purple', { type: 'edit', ignoredWords: ['purple'] }],
  [
    'lunch with Eoin Gleeson on Thursday at one and remind me to book a table',
    { type: 'create', ignoredWords: ['remind me to book a table'] },
  ],
  [
    'Show Loading bay doors, Midleton > mark it as lost, too dear',
    { changes: { StatusCode: 'LOST' }, ignoredWords: ['too dear'] },
  ],
  [
    'Show Loading bay doors, Midleton > change the amount to 50k and the stage to purple',
    { type: 'edit', changes: { Revenue: 50_000 }, ignoredWords: ['the stage to purple'] },
  ],
])('"%s" reports what the record won\'t contain: %j', async (conversation, omissions) => {
  const result = await converse(conversation);
  expect(result?.userAction).toMatchObject(omissions);
});

test.each([
  ['add a new customer Bantry Bay Foods', { Type: 'CUSTOMER' }],
  ['new account Clare Cider, customer', { Type: 'CUSTOMER' }],
  ['new customer cork city bakery', { Type: 'CUSTOMER', OrganizationName: 'Cork City Bakery' }],
  ['add a new prospect called the cheese company in ennis', { OrganizationName: 'The Cheese Company' }],
  [
    'meeting with Aoife Brennan and Eoin Gleeson tomorrow at 4',
    { Subject: 'Meeting with Aoife Brennan and Eoin Gleeson' },
  ],
  ['new contact Tom Walsh at Mallow Creamery phone 098 55 123', { WorkPhoneNumber: '098 55 123' }],
  ['new prospect: Carbery Cheese', { Type: 'PROSPECT', OrganizationName: 'Carbery Cheese' }],
  ['lunch with Nora Nobody on Friday at 1', { Subject: 'Lunch with Nora Nobody' }],
  ['plan a site visit to Mallow Creamery', { ActivityTypeCode: 'SITE_VISIT' }],
  ["create an account Hartnett's Foods", { OrganizationName: "Hartnett's Foods" }],
  [
    'create a task to update the price list, due 4 January 2030, urgent',
    { PriorityCode: '1', Subject: 'Update the price list', DueDate: '2030-01-04' },
  ],
  ['new lead, Cahir Meats want a service contract', { Name: 'Service contract', CustomerPartyName: 'Cahir Meats' }],
  ['create a high priority task to buy milk', { PriorityCode: '1', Subject: 'Buy milk' }],
  ['create a lead called Ice machine, hot, 25000 euro', { Rank: 'HOT', Name: 'Ice machine', BudgetAmount: 25_000 }],
  ['new lead called Cold room, cool', { Rank: 'COOL', Name: 'Cold room' }],
  ['add a hot lead called Warm racks', { Rank: 'HOT', Name: 'Warm racks' }],
  ['new prospect Nenagh Ice Works', { Type: 'PROSPECT', OrganizationName: 'Nenagh Ice Works' }],
  ['new task ring Gerard about the freezer tomorrow', { Subject: 'Ring Gerard about the freezer' }],
  ['remind me on Monday to send the agenda for Friday', { Subject: 'Send the agenda for Friday' }],
  ['schedule a meeting w/ Aoife Brennan tmrw', { PrimaryContactName: 'Aoife Brennan' }],
  ['schedule a call with Aoife Brennan tomorrow', { ActivityTypeCode: 'CALL' }],
  ['plan a site visit with Aoife Brennan tomorrow', { Subject: 'Site visit', PrimaryContactName: 'Aoife Brennan' }],
  ['create a task to buy milk > make it Friday and high priority', { PriorityCode: '1', DueDate: expect.any(String) }],
  ['create a task to buy milk tomorrow > not tomorrow, 4 January 2030', { DueDate: '2030-01-04' }],
  ['create a task > create a task > buy milk', { Subject: 'Buy milk' }],
  ['create a task > get the load data', { Subject: 'Get the load data' }],
  [
    'remind me tomorrow to order seals > yes > and one for 1 March 2030',
    { DueDate: '2030-03-01', Subject: 'Order seals' },
  ],
  [
    'when did I last see Katarzyna Flynn > book a visit with her on 1 March 2030 at 10',
    { PrimaryContactName: 'Katarzyna Flynn' },
  ],
  ['create a task to order seals > change it to order doors', { Subject: 'Order doors' }],
  [
    'new contact ann marie burke from nenagh poultry 087 333 4444',
    { PersonFirstName: 'Ann Marie', PersonLastName: 'Burke', MobileNumber: '087 333 4444' },
  ],
  ['new deal for Tralee Cider two doors at twelve thousand each', { Name: 'Two doors', Revenue: 24000 }],
  [
    'add Paul Daly as a contact for Tralee Cider his number is 066 712 3456',
    { PersonLastName: 'Daly', WorkPhoneNumber: '066 712 3456' },
  ],
  [
    'create a task for 2030-01-04 > change the date to 2030-01-05 > order seals',
    { Subject: 'Order seals', DueDate: '2030-01-05' },
  ],
  ['create a task order filters priority low due 2030-01-04', { Subject: 'Order filters', PriorityCode: '3' }],
  [
    'new contact first name dermot last name casey company fermoy fish market job title buyer',
    { PersonFirstName: 'Dermot', PersonLastName: 'Casey', JobTitle: 'Buyer', AccountName: 'Fermoy Fish Market' },
  ],
  [
    'lead cold storage for the hibernian hotel mallow contact john burke 022 12345',
    { CustomerPartyName: 'Hibernian Hotel', Name: 'Cold storage', PrimaryContactPartyName: 'John Burke' },
  ],
  [
    'lead for glandore inn peter hayes wants a cold room for fish',
    { CustomerPartyName: 'Glandore Inn', PrimaryContactPartyName: 'Peter Hayes', Name: 'Cold room for fish' },
  ],
  [
    'Show Tralee Cider > new lead, they want a cold room for apples',
    { CustomerPartyName: 'Tralee Cider', Name: 'Cold room for apples' },
  ],
  ['create a task > call the garage tomorrow', { Subject: 'Call the garage' }],
  [
    'create a task > call Gerard Hanley about the floor',
    { Subject: 'Call Gerard Hanley about the floor', PrimaryContactName: 'Gerard Hanley' },
  ],
  ['remind me to call Aoife Brennan > change it to Ciara', { Subject: 'Call Ciara Hurley' }],
  [
    'create a task to send the invoice > to Galway Oysters',
    { Subject: 'Send the invoice to Galway Oysters', AccountName: 'Galway Oysters' },
  ],
  [
    'new deal for Nenagh Fish Market name fish counter value 18 thousand probability fifty percent',
    { Name: 'Fish counter', Revenue: 18_000, WinProb: 50 },
  ],
  [
    'add a lead Tuam Food Hall wants cooling for the deli counter source partner',
    { Name: 'Cooling for the deli counter', SourceCode: 'PARTNER' },
  ],
  [
    'new contact eileen from tralee cider surname moriarty',
    { PersonFirstName: 'Eileen', PersonLastName: 'Moriarty', AccountName: 'Tralee Cider' },
  ],
  ['appointment with Liam Kowalska in Kinsale on 19 January 2030 at 2', { Location: 'Kinsale' }],
  [
    'create an appointment for tomorrow with Marta Silva at nine and invite Eoin',
    { Subject: 'Meeting with Marta Silva and Eoin Gleeson' },
  ],
  [
    'remind me to call Aoife Brennan about the offer tomorrow morning',
    { Subject: 'Call Aoife Brennan about the offer in the morning' },
  ],
  ['meeting with the quality manager of Ballymore Creamery tomorrow at 3', { PrimaryContactName: 'Ciara Hurley' }],
  ['create a task to buy milk > and make it urgent', { PriorityCode: '1' }],
  ['create a task to buy milk > tasks for Ballymore > and for Kerrigan? > make it urgent', { PriorityCode: '1' }],
  [
    'Show Ballymore Creamery > new deal, cold room, Tralee Cider, 20k',
    { Name: 'Cold room', TargetPartyName: 'Tralee Cider', Revenue: 20_000 },
  ],
  [
    'Show Ballymore Creamery > we got a new lead at the fair, Adare Creamery, about 30k',
    { CustomerPartyName: 'Adare Creamery', SourceCode: 'FAIR' },
  ],
  [
    'add Mary Byrne at Youghal Mills as a contact',
    { PersonFirstName: 'Mary', PersonLastName: 'Byrne', AccountName: 'Youghal Mills' },
  ],
  ['create a task to buy milk at 5 > make it tomorrow at 6pm', { Subject: 'Buy milk at 6pm' }],
  [
    'remind me to call Una Sheehan > who is Aoife Brennan > the one at Galway Poultry',
    { PrimaryContactName: 'Una Sheehan', AccountName: 'Galway Poultry' },
  ],
  [
    'remind me to call una power at ten past one',
    { PrimaryContactName: 'Una Power', Subject: 'Call Una Power at ten past one' },
  ],
  [
    'add send price list to New Ross Smokehouse to my tasks',
    { AccountName: 'New Ross Smokehouse', Subject: 'Send price list to New Ross Smokehouse' },
  ],
  ['remind me to call Una Sheehan > none of them', { Subject: 'Call Una Sheehan' }],
  ['remind me to book a hotel in Galway', { Subject: 'Book a hotel in Galway' }],
  ['remind me to keep the offer open til easter', { Subject: 'Keep the offer open til easter' }],
  [
    'remind me to email Lucia Ferreira > no, Ana Popescu',
    { Subject: 'Email Ana Popescu', PrimaryContactName: 'Ana Popescu', AccountName: 'Shannon Valley Meats' },
  ],
  ['create a task to order brochures > samples I mean, not brochures', { Subject: 'Order samples' }],
  ['new lead Youghal Mills, 20k', { CustomerPartyName: 'Youghal Mills', BudgetAmount: 20_000 }],
  ['create a task to buy milk > make it urgent', { PriorityCode: '1' }],
  ['put in a visit to mallow creamery next Friday at 1630', { AccountName: 'Mallow Creamery' }],
  [
    'schedule a visit with Aoife Brennan on 12 January 2030 from 9:00 to 10:30 regarding the renewal',
    { Subject: 'The renewal' },
  ],
  ['create a task entitled "Submit the forecast", due on 15 January 2030', { Subject: 'Submit the forecast' }],
  ['Ciara Hurley Thursday 2pm', { PrimaryContactName: 'Ciara Hurley', Subject: 'Meeting with Ciara Hurley' }],
  [
    "lunch with Marta Silva at the Imperial Hotel on Thursday at one, she's vegetarian",
    { Subject: 'Lunch with Marta Silva', Location: 'Imperial Hotel', ActivityDescription: "She's vegetarian" },
  ],
  [
    'create a deal for Mallow Creamery, second cold room, 40k, 60% chance, they want it before Easter',
    { Name: 'Second cold room', Revenue: 40_000, WinProb: 60, Comments: 'They want it before Easter' },
  ],
  ['book a visit on Monday at 11 about the renewal, 90 minutes', { Subject: 'The renewal' }],
  [
    "Show Mallow Creamery > add a contact there, Mary Moran, she's the purchasing manager",
    { PersonLastName: 'Moran', JobTitle: 'Purchasing manager', AccountName: 'Mallow Creamery' },
  ],
  [
    'remind me to send Eoin Gleeson the drawings > make it Friday > and add that he needs the wiring plan, too',
    { Subject: 'Send Eoin Gleeson the drawings' },
  ],
  ['create a lead called Ice for Salthill, hot, 15k', { Name: 'Ice for Salthill', Rank: 'HOT', BudgetAmount: 15_000 }],
  [
    'book a visit with Hugh Hayes in Tuam on 12 January 2030 at 10',
    { PrimaryContactName: 'Hugh Hayes', AccountName: 'Tuam Cold Stores' },
  ],
  ['customers in Tralee > plan a visit to the first on 18 January 2030', { AccountName: 'Tralee Bakehouse' }],
  ['new task, bring the samples to Ronan Kerrigan', { Subject: 'Bring the samples to Ronan Kerrigan' }],
  [
    'meeting with Aoife Brennan on Tuesday at 9:30, bring the drawings',
    { Subject: 'Meeting with Aoife Brennan', ActivityDescription: 'Bring the drawings' },
  ],
  [
    'create a task to prepare the forecast, high priority, due 2030-01-15',
    { Subject: 'Prepare the forecast', PriorityCode: '1', DueDate: '2030-01-15' },
  ],
  [
    'New opportunity Westport Mills grain dryer 45k',
    { TargetPartyName: 'Westport Mills', Name: 'Grain dryer', Revenue: 45_000 },
  ],
  [
    'Show Dunmore Bakery Group > book a visit there on 5 January 2030 at 11, they close early',
    { Subject: 'Visit to Dunmore Bakery Group', ActivityDescription: 'They close early' },
  ],
  ['create an account for Lahinch Seafood', { OrganizationName: 'Lahinch Seafood' }],
  [
    'add Bantry Bay Foods in Bantry as a customer',
    { OrganizationName: 'Bantry Bay Foods', Type: 'CUSTOMER', Address: { items: [{ City: 'Bantry' }] } },
  ],
  [
    'new contact John Joe Murphy, buyer in Cahir Dairies, 087 555 1234',
    { PersonFirstName: 'John Joe', PersonLastName: 'Murphy', JobTitle: 'Buyer', AccountName: 'Cahir Dairies' },
  ],
  ['Eoin wants to meet on the 7th at 10, put it in', { Subject: 'Meeting with Eoin Gleeson' }],
  ['remind me to ring Liam Barry tomorrow > sorry, Liam Daly I meant', { Subject: 'Ring Liam Daly' }],
  ["need to get the spec sheet over to Kerrigan's by Friday", { Subject: "Get the spec sheet over to Kerrigan's" }],
  ['log a call with Ronan Kerrigan > create a task for that: send the quote', { AccountName: 'Kerrigan Cold Storage' }],
  ['Show appointment Reference visit > create a deal for that', { PrimaryContactPartyName: 'Eoin Gleeson' }],
  [
    'task to send Máire Nolan the guarantee > mallow dairies > no the other one sorry',
    { AccountName: 'Newcastle West Food Hall' },
  ],
  [
    'task to send Máire Nolan the guarantee > mallow dairies > no, the one at newcastle west',
    { AccountName: 'Newcastle West Food Hall' },
  ],
  [
    'remind me to ring Hugh Power > the one at Clonakilty Creamery > no the galway one',
    { AccountName: 'Galway Bacon Company' },
  ],
  [
    'remind me to send Iwona Flynn the brochure > and one to ring her on 4 January 2030',
    { Subject: 'Ring Iwona Flynn', DueDate: '2030-01-04' },
  ],
  [
    'remind me to ring Hugh Power > the one at Clonakilty Creamery > it’s about the other compressor',
    { AccountName: 'Clonakilty Creamery' },
  ],
  ['add Mary Moran at Mallow Creamery > a contact', { PersonFirstName: 'Mary', PersonLastName: 'Moran' }],
])('"%s" creates a record with the values %j, and omits nothing', async (conversation, values) => {
  const result = await converse(conversation);
  expect(result?.getRows()?.rows[0]?.getCurrentValues()).toMatchObject(values);
  expect(Reflect.get(Object(result?.userAction), 'ignoredWords')).toBeUndefined();
});

test.each([
  [9, 'remind me at 10 to call Gerard', 0],
  [18, 'remind me at 10 to call Gerard', 1],
  [18, 'remind me today at 10 to call Gerard', 0],
  [9, 'remind me at ten past nine a week from tomorrow to call Gerard', 8],
  [9, "don't forget to call Gerard in a fortnight", 14],
])('at %i:30, "%s" is due in %i days', async (hour, utterance, days) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(hour, 30) });
  onTestFinished(() => void vi.useRealTimers());
  const due = new Date();
  due.setDate(due.getDate() + days);
  expect((await say(utterance)).getRows()?.rows[0]?.get('DueDate')).toBe(due.toLocaleDateString('sv'));
});

test.each([
  ['tomorrow at 10 for two hours', 120],
  ['at 10 tomorrow for an hour and a half', 90],
  ['tomorrow from 10 to 12:30', 150],
  ['tomorrow around 10 for 45 mins', 45],
  ['tomorrow at 10 hours', 60],
  ['tomorrow at 10 for about two hours', 120],
  ['tomorrow at 10 for an hour and 15 minutes', 75],
])('a meeting "%s" takes %i minutes', async (time, minutes) => {
  const row = (await say(`Schedule a meeting with Aoife Brennan ${time}`)).getRows()?.rows[0];
  const [start = 0, end = 0] = ['ActivityStartDate', 'ActivityEndDate'].map((name) =>
    Date.parse(String(row?.get(name))),
  );
  expect((end - start) / 60_000).toBe(minutes);
});

test.each([
  ['customers in Ennis', 'Ennis'],
  ['customers in Kilkenny > and prospects?', 'Kilkenny'],
  ['accounts in Kilkenny > only prospects', 'Kilkenny'],
  // There are no prospects in Killarney.
  ['prospects in Killarney > and customers?', 'Killarney'],
])('"%s" only finds accounts in %s', async (conversation, city) => {
  const result = await converse(conversation);
  expect(new Set(result?.getRows()?.rows.map((row) => row.get('City')))).toEqual(new Set([city]));
});

test.each([
  ['what deals are at Dungarvan Mills > and Dungarvan Seeds and Feed?', 'Dungarvan Seeds and Feed'],
  ['tasks for Ballymore > when is the revised quote due > and for Lough Derg?', 'Lough Derg Distillers'],
  ['tasks for Ballymore > show Kilrush Dairies > and next week?', 'Ballymore Creamery'],
])('"%s" means records of %s', async (conversation, parentRecordName) => {
  const result = await converse(conversation);
  expect(result).toMatchObject({ parentRecordName });
});

test('"what did we sell them" after a contact without deals means the account', async () => {
  await say('who is Fergal Ahern');
  expect(await say('what did we sell them')).toMatchObject({ parentRecordName: 'Fermoy Fish Market' });
});

test('"Wednesday instead" means the day after the requested Tuesday, not the next Wednesday', async () => {
  // Tuesday
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 29, 10) });
  onTestFinished(() => void vi.useRealTimers());
  await say('remind me to buy milk next Tuesday');
  const result = await say('could we say Wednesday instead?');
  expect(result.getRows()?.rows[0]?.get('DueDate')).toBe('2027-01-06');
  expect(Reflect.get(Object(result.userAction), 'ignoredWords')).toBeUndefined();
});

test('a reported meeting is over, even if the user only says "this morning"', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(9, 5, 30, 0) });
  onTestFinished(() => void vi.useRealTimers());
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  const [row] = (await say('I met Eoin Gleeson this morning, he will sign next week')).getRows()?.rows ?? [];
  const timeOf = (field: string) => new Date(String(row?.get(field))).toTimeString().slice(0, 5);
  expect([timeOf('ActivityStartDate'), timeOf('ActivityEndDate')]).toEqual(['08:05', '09:05']);
});

test('a new appointment has the requested time and contact', async () => {
  const row = (await say('Schedule a meeting with Aoife Brennan tomorrow at 10 about the compressor')).getRows()
    ?.rows[0];
  const today = new Date();
  const start = new Date(today.getFullYear(), today.getMonth(), today.getDate() + 1, 10).getTime();
  const times = ['ActivityStartDate', 'ActivityEndDate'].map((name) => Date.parse(String(row?.get(name))));
  expect(times).toEqual([start, start + 60 * 60_000]);
  expect([row?.get('Subject'), row?.get('PrimaryContactName')]).toEqual(['The compressor', 'Aoife Brennan']);
});

test('after "am I free …", a new appointment gets the day and time of the question', async () => {
  for (const question of ['am I free', 'have I got time for a call']) {
    const form = await converse(`${question} on 5 January 2030 at 10 > book Una Barry`);
    const row = form?.getRows()?.rows[0];
    expect([row?.get('PrimaryContactName'), new Date(String(row?.get('ActivityStartDate')))]).toEqual([
      'Una Barry',
      new Date(2030, 0, 5, 10),
    ]);
  }
  await say('am I free on 5 January 2030 at 10');
  await state.store.dispatch(bot.deleteChat());
  expect((await say('book Una Barry')).getRows()?.rows[0]?.get('ActivityStartDate')).toBeUndefined();
});

test('a day in the middle of a task leaves its subject, because it can still change', async () => {
  const task = await say('remind me to call ronan kerrigan tomorrow at ten about the compressor');
  expect(namesIn(task)).toEqual(['Call Ronan Kerrigan about the compressor at ten']);
});

test('a short note for a task is read back and saved word for word', async () => {
  await say('Show task Return Gerard’s call');
  await say('add a note');
  expect((await say('yes')).userAction).toMatchObject({ type: 'create_field_input', field: 'NoteTxt' });
  expect((await say('Okay')).userAction).toMatchObject({ type: 'confirm_commit', fields: [{ value: 'Okay' }] });
  await say('yes');
  const sent = signedIn.server.requests.all.filter(({ method }) => method !== 'GET').at(-1);
  expect(JSON.stringify(sent?.body)).toContain(`"NoteTxt":"${btoa('Okay')}"`);
});

test.each<[string, string, ...string[]]>([
  [
    'add a note saying Aoife Brennan wants a quote: three compressors',
    'Aoife Brennan wants a quote: three compressors',
  ],
  ['note that they close on Friday', 'they close on Friday'],
  ['add a note: they pay late', 'they pay late'],
  // After an interruption
  ['note: they pay in cash', 'they pay in cash', 'continue'],
  ['note: they pay by card', 'they pay by card', 'Show Mallow Creamery', 'yes'],
])('"%s" opens a new note for the current account with the text "%s"', async (utterance, text, ...replies) => {
  await say('Show Kerrigan Cold Storage');
  let form = await say(utterance);
  for (const reply of replies[0] ? replies : ['yes']) form = await say(reply);
  expect(form.userAction).toMatchObject({ type: 'create', child: 'Note', isPrepared: true });
  const [account] = form.getRows()?.rows ?? [];
  expect(account?.getPrimaryDisplayAttributeName()).toBe('Kerrigan Cold Storage');
  expect(atob(String(account?.getChildRow('Note', account.getChildRowCount('Note') - 1)?.NoteTxt))).toBe(text);
});

test.each(['actually make it today', 'and due today'])(
  'after "%s", the due date is shown again before it is saved',
  async (correction) => {
    await say('Create a task to call Kerrigan tomorrow');
    const corrected = await say(correction);
    expect(corrected.userAction?.type).toBe('confirm_commit');
    expect(writes()).toEqual([]);
    await say('yes');
    const today = new Date();
    const DueDate = [today.getFullYear(), today.getMonth() + 1, today.getDate()]
      .map((part) => String(part).padStart(2, '0'))
      .join('-');
    expect(writes().map(({ body }) => body)).toEqual([expect.objectContaining({ Subject: 'Call Kerrigan', DueDate })]);
  },
);

test('a correction that a script refuses is reported, and not saved', async () => {
  await receive('Create a task to order ice');
  const refusal = new util.ScriptError(util.VKCoreErrorCode.INVALID_REQUEST, 'Ice is always urgent');
  const { getScriptProcessor } = scripting.ScriptProcessorFactory;
  const getProcessor = vi.spyOn(scripting.ScriptProcessorFactory, 'getScriptProcessor');
  getProcessor.mockImplementationOnce((...context) =>
    Object.assign(getScriptProcessor(...context), { process: () => Promise.reject(refusal) }),
  );
  await receive('change its priority to low');
  getProcessor.mockRestore();
  expect(messagesInChat().slice(-2)).toMatchObject([
    { errorCode: 'BOT_SCRIPT_OUTCOME_ERROR', payload: { text: 'Ice is always urgent' } },
    { isReminder: true, userAction: { type: 'confirm_commit' } },
  ]);
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
  expect(writes()).not.toMatchObject([{ body: { PriorityCode: '3' } }]);
});

/** Closes the form that the assistant has opened. Returns what the assistant asks. */
async function leaveForm(): Promise<unknown> {
  const { rows, resourceName = '', child } = messagesInChat().findLast(({ rows }) => rows) ?? {};
  await state.store.dispatch(bot.issueBotMessage('create_back', resourceName, rows, child));
  return messagesInChat().at(-1)?.userAction;
}

/** Holds a conversation in which "[back]" leaves the form. Returns the last message, and the values of its record. */
async function chat(conversation: string): Promise<readonly [message: unknown, values: unknown]> {
  for (const utterance of conversation.split(' > ')) await (utterance === '[back]' ? leaveForm() : receive(utterance));
  const message = messagesInChat().at(-1);
  return [message, message?.rows?.rows[0]?.currentValues];
}

const meeting = 'appointment with Pat Buckley on 4 January 2030 at 3 > [back]';
const otherMeeting = 'appointment with Gerard Hanley on 5 January 2030 at 3 > [back]';
const lead = 'new lead for Rosscarbery Oysters, chilled loading bay > [back]';
const order = 'Create a task to order ice';
const [withPat, withGerard] = ['Pat Buckley', 'Gerard Hanley'].map((PrimaryContactName) => ({ PrimaryContactName }));
const questions = 'what is his number > who is the buyer at Fermoy Fish Market > my leads';

test.each([
  [`${meeting} > ${questions} > back to the meeting, save it`, 'create', withPat],
  [`${meeting} > ${questions} > make it 4pm`, 'create', { ActivityStartDate: expect.stringMatching(/^2030-01-04T16/) }],
  [`${meeting} > ${lead} > my tasks > save the meeting`, 'create', withPat],
  [`${meeting} > ${order} > save the meeting`, 'create', withPat],
  [`${meeting} > ${otherMeeting} > my leads > save the meeting with Pat`, 'create', withPat],
  [`${meeting} > ${otherMeeting} > ${order} > save the meeting`, 'confirm_commit_create_no_response', withGerard],
  [`${meeting} > ${otherMeeting} > ${order} > save the meeting > no`, 'confirm_commit_create_no_response', withPat],
  [`${meeting} > ${otherMeeting} > no, the other one > yes`, 'create', withPat],
  ['new deal for Clonmel, blast chiller, 45k > no, 46k > Clonmel Mills', 'create', { Revenue: 46_000 }],
  [`${lead} > contact there is Dan Crowley`, 'create', { PrimaryContactPartyName: 'Dan Crowley' }],
  [`${lead} > the weather is awful > my tasks > yes save`, 'create', { Name: 'Chilled loading bay' }],
  [`${order} > ${questions} > save it`, 'message', { Subject: 'Order ice' }],
  [`${order} > accounts called xyzzy > save it`, 'message', { Subject: 'Order ice' }],
  [`${order} > no > my leads > save it`, 'message', { Subject: 'Order ice' }],
  [`${order} > my leads > save that task for 4 January 2030`, 'confirm_commit', { DueDate: '2030-01-04' }],
  [`${order} > my leads > save it but make it high priority`, 'confirm_commit', { PriorityCode: '1' }],
  [`${order} > my leads > thanks`, 'confirm_commit', { Subject: 'Order ice' }],
  [`${order} > my leads > don’t save it > save it`, 'prompt', undefined],
])('"%s" leads to %s with %j', async (conversation, type, values) => {
  const [message, found] = await chat(conversation);
  expect(message).toMatchObject({ userAction: { type } });
  if (values) expect(found).toMatchObject(values);
});

test('what a new record can’t contain is named in its form', async () => {
  const [message] = await chat(`${meeting} > contact there is Dan Crowley > my leads > save`);
  expect(message).toMatchObject({ userAction: { type: 'create', ignoredWords: ['contact there is Dan Crowley'] } });
});

test('an unsaved record is forgotten after 12 hours', async () => {
  await chat(`${order} > accounts called xyzzy`);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + (12 * 60 + 1) * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  expect((await chat('save it'))[0]).toMatchObject({ userAction: { type: 'prompt' } });
  expect(writes()).toEqual([]);
});

test.each<[reply: string, text: string, earlier?: string]>([
  ['no, it’s four four nine two', 'gate code four four nine two', 'gate code four four two nine'],
  ['actually first two weeks of April', 'hall shut for first two weeks of April'],
  ['no, kiln not hall', 'kiln shut for two weeks in March'],
  ['and they reopen on Monday', 'hall shut for two weeks in March. They reopen on Monday'],
  ['hold on three weeks', 'hall shut for three weeks in March'],
  ['no, hall open for two weeks in March', 'hall open for two weeks in March'],
  ['april i mean', 'hall shut for two weeks in april'],
  ['no, only the small one', 'hall shut for two weeks in March'],
])('"%s" changes an unsaved note to "%s"', async (reply, text, earlier = 'hall shut for two weeks in March') => {
  await chat(`add a note to Ballymore Creamery: ${earlier} > [back] > my leads > ${reply}`);
  const account = messagesInChat().at(-1)?.rows?.rows[0];
  expect(atob(String(account?.getChildRow('Note', account.getChildRowCount('Note') - 1)?.NoteTxt))).toBe(text);
});

const newContact = 'new contact for Clonmel Mills';
const newDeal = 'new deal for Adare Creamery';
const wholeDeal = `${newDeal}, compressor exchange, 62k`;
const newLead = 'new lead for Baltimore Seafood, blast freezing, 55k';
const newMeeting = 'meeting with Aoife Brennan on 4 January 2030 at 10';
const newTask = 'remind me to send the quote to Aoife Brennan';

test.each<[request: string, reply: string, values: object, ignoredWords?: readonly string[]]>([
  [newContact, 'his name is padraig moloney', { PersonFirstName: 'Padraig', PersonLastName: 'Moloney' }],
  [
    newContact,
    'Pádraig Moloney, production manager, 086 555 0199',
    { PersonLastName: 'Moloney', JobTitle: 'Production manager', MobileNumber: '086 555 0199' },
  ],
  [
    newContact,
    "he's the plant manager and his mobile is oh eight six five five five oh one nine nine",
    { JobTitle: 'Plant manager', MobileNumber: '0865550199' },
  ],
  [newContact, 'he likes golf and his number is 086 555 0199', { MobileNumber: '086 555 0199' }, ['golf']],
  [newContact, 'her email is nora@example.com', { EmailAddress: 'nora@example.com' }],
  ['new contact William Foley at Clonmel Mills', 'call him shay', { PersonFirstName: 'Shay', PersonLastName: 'Foley' }],
  [
    'new contact William Foley at Clonmel Mills, 087 555 0144',
    'no sorry it ends in one four five',
    { MobileNumber: '087 555 0145' },
  ],
  ['new contact William Foley at Clonmel Mills', "it's spelled F O L Y", { PersonLastName: 'Foly' }],
  ['new contact William Foley at Clonmel Mills', 'his surname is spelt Foly', { PersonLastName: 'Foly' }],
  [
    'new contact William Foley at Clonmel Mills',
    'No, Fowley',
    { PersonFirstName: 'William', PersonLastName: 'Fowley' },
  ],
  [newDeal, 'compressor exchange sixty two thousand', { Name: 'Compressor exchange', Revenue: 62_000 }],
  [
    newDeal,
    'Compressor exchange, 62,000, 40%, closing 30 April 2030',
    { Name: 'Compressor exchange', Revenue: 62_000, WinProb: 40, EffectiveDate: '2030-04-30' },
  ],
  [wholeDeal, 'closing 30 April 2030', { EffectiveDate: '2030-04-30' }],
  [wholeDeal, 'make it 64,500 and closing 30 April 2030', { Revenue: 64_500, EffectiveDate: '2030-04-30' }],
  [newDeal, 'grain cooling, sixty percent', { Name: 'Grain cooling', WinProb: 60 }],
  [wholeDeal, '70k, office upgrade', { Name: 'Compressor exchange', Revenue: 70_000 }, ['office upgrade']],
  [wholeDeal, 'hold on, condenser exchange', { Name: 'Condenser exchange', Revenue: 62_000 }],
  [wholeDeal, '70k, but not before Easter', { Name: 'Compressor exchange', Revenue: 70_000 }, ['before Easter']],
  [wholeDeal, "no it's two ice machines a hundred and eighty", { Name: 'Two ice machines', Revenue: 180_000 }],
  [newLead, 'Nora Cadogan, nora@example.com', { PrimaryContactEmailAddress: 'nora@example.com' }],
  [newLead, 'nora cadogan is the contact', { PrimaryContactPartyName: 'Nora Cadogan', Name: 'Blast freezing' }],
  [newMeeting, "it's about the new cold room", { Subject: 'New cold room' }],
  [newMeeting, 'bring the drawings', { Subject: 'Bring the drawings', PrimaryContactName: 'Aoife Brennan' }],
  [newMeeting, 'she wants 90 minutes', { ActivityEndDate: expect.stringMatching(/^2030-01-04T11:30/) }],
  [newTask, "they've moved it up, has to be there 12 January 2030", { DueDate: '2030-01-12' }],
  [newMeeting, 'for two hours', { ActivityEndDate: expect.stringMatching(/^2030-01-04T12/) }],
  [newMeeting, 'no, 5 January 2030 in Limerick', { Subject: 'Meeting with Aoife Brennan' }, ['Limerick']],
  [newMeeting, 'with Eoin Gleeson as well', { Subject: 'Meeting with Aoife Brennan and Eoin Gleeson' }],
  [wholeDeal, 'condenser exchange, not compressor exchange', { Name: 'Condenser exchange' }],
  [wholeDeal, 'close it in June 2030', { EffectiveDate: '2030-06-30' }],
  [newTask, 'link it to the freezer retrofit deal', { OpportunityName: 'Freezer retrofit, Mallow plant' }],
  ['remind me to order seals', 'it’s for the tunnel freezer deal', { AccountName: 'Shannon Valley Meats' }],
  [newTask, 'no, the brochure', { Subject: 'Send the brochure to Aoife Brennan' }],
  [newTask, "due 12 January 2030, and it's urgent", { DueDate: '2030-01-12', PriorityCode: '1' }],
])('after "%s", "%s" adds %j to the unsaved record', async (request, reply, values, ignoredWords) => {
  await receive(request);
  if (!request.startsWith('remind me')) await leaveForm();
  await receive(reply);
  const { rows, userAction } = messagesInChat().at(-1) ?? {};
  expect(rows?.rows[0]?.currentValues).toMatchObject(values);
  expect(Object(userAction).ignoredWords).toEqual(ignoredWords);
});

test('a change of a visit never opens one with another company in the same town', async () => {
  const [message] = await chat('cancel the visit to Mallow Creamery');
  expect(message).not.toMatchObject({ userAction: { type: 'edit' } });
});

test('the assistant asks whom a job means if several people have it', async () => {
  const [question] = await chat('remind me to ring Máire Kowalska at Adare Creamery > no, the finance manager');
  const choices = ['Nuala Ahern', 'Róisín Quirke'];
  expect(question).toMatchObject({ userAction: { type: 'confirm_commit', choices } });
  expect((await chat('Róisín'))[1]).toMatchObject({ PrimaryContactName: 'Róisín Quirke' });
});

test('the assistant asks to which deal a new task belongs if several have the name', async () => {
  const [question] = await chat("remind me to order seals > it's for the heat recovery deal");
  expect(question).toMatchObject({ userAction: { choices: expect.arrayContaining(['Heat recovery, still house']) } });
  expect((await chat('the still house one'))[1]).toMatchObject({ AccountName: 'Lough Derg Distillers' });
});

test('a new task names the record that "it" means', async () => {
  const [, task] = await chat('Show appointment Reference visit > remind me to prepare it tomorrow');
  expect(task).toMatchObject({ Subject: 'Prepare it (Reference visit)' });
});

test('the assistant asks what a correction replaces if that’s unclear', async () => {
  const [question, unchanged] = await chat('remind me to order seals > no hold on gaskets');
  expect(question).toMatchObject({ userAction: { type: 'confirm_commit', unclearWords: 'gaskets' } });
  expect(unchanged).toMatchObject({ Subject: 'Order seals' });
  expect((await chat('the seals'))[1]).toMatchObject({ Subject: 'Order gaskets' });
});

test('a correction that stayed unclear is mentioned with the next change', async () => {
  const [message] = await chat('remind me to order seals > no hold on gaskets > make it urgent');
  expect(message).toMatchObject({ userAction: { ignoredWords: ['gaskets'] } });
});

test('"actually it was Tuesday" about a report is the last Tuesday', async () => {
  const dates = ['ActivityStartDate', 'ActivityEndDate'].map((name) => date(name, 'datetime'));
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider({
    getLayout: async () => [{ items: dates }],
    getChildLayout: async () => [],
    getDataVisualizationConfigDescribe: async () => undefined,
  });
  const [, values] = await chat('log a visit to Mallow Creamery yesterday > [back] > actually it was Tuesday');
  const start = new Date(Object(values).ActivityStartDate);
  expect([start.getDay(), start.getTime() < Date.now()]).toEqual([2, true]);
});

test('an appointment that follows a call report has no report yet', async () => {
  const result = await converse(
    'visit reports with Kilrush Biologics > book another one with them for 4 January 2030 at 2',
  );
  const values = result?.getRows()?.rows[0]?.getCurrentValues();
  expect([values?.AccountName, values?.CallReportId]).toEqual(['Kilrush Biologics', undefined]);
});

test('after "biggest one?", "it" is that deal', async () => {
  const result = await converse('distillery deals at proposal > biggest one? > who’s my contact for it');
  expect(result && namesIn(result)).toEqual(['Iwona O’Brien']);
});

test('after a search for one person’s tasks, "make it the 7th" changes no visit to a colleague', async () => {
  const result = await converse('tasks for Ana Popescu before 2020-01-01 > move it to 2030-01-07');
  expect(result?.userAction).toMatchObject({ type: 'prompt' });
});

test('"is it still there" shows the record that the user has not deleted after all', async () => {
  const [message, values] = await chat('delete the Order sample panels task > no, leave it > is it still there?');
  expect([message, values]).toMatchObject([{ userAction: undefined }, { Subject: 'Order sample panels' }]);
});

test('a form that the user has left is offered again after another record was saved', async () => {
  await receive('Schedule a visit at Ballymore Creamery on 4 January 2030 at 14:30');
  const offer = await leaveForm();
  for (const utterance of ['Create a task to order ice', 'yes']) await receive(utterance);
  expect(writes()).toHaveLength(1);
  expect(messagesInChat().at(-1)).toMatchObject({ isReminder: true, userAction: offer });
});

test('a lead whose form was left gets the contact that the user names', async () => {
  await receive('new lead for Rosscarbery Oysters, cold room');
  await leaveForm();
  await receive('the contact there is Dan Crowley');
  const lead = messagesInChat().at(-1)?.rows?.rows[0];
  expect(lead?.getCurrentValues()).toMatchObject({ Name: 'Cold room', PrimaryContactPartyName: 'Dan Crowley' });
});

test.each([
  ['new contact Niall Keane at Mallow Creamery', 'call him'],
  ['new appointment with Gerard Hanley on Thursday at 3', 'make that Friday'],
])('after an unsaved "%s", "%s" means no other record of the customer', async (request, utterance) => {
  await receive(request);
  await leaveForm();
  for (const reply of ['don’t save', utterance]) await receive(reply);
  expect(messagesInChat().at(-1)?.userAction).toMatchObject({ type: 'prompt' });
});

test('"make it a deal" changes the type of a new lead whose form the user has left', async () => {
  await receive('create a lead for Killarney Mills');
  await leaveForm();
  await receive('no, make it a deal');
  const { rows, userAction } = messagesInChat().at(-1) ?? {};
  expect(userAction).toMatchObject({ type: 'create', resource: 'opportunities' });
  expect(rows?.rows[0]?.get('TargetPartyName')).toBe('Killarney Mills');
});

test.each([
  ['new contact Niall Keane at Mallow Creamery', 'new contact Mary Keane at Mallow Creamery', true],
  ['new contact Niall Keane at Mallow Creamery', 'add Niall Keane at Mallow Creamery as a contact', false],
  ['appointment with Pat Buckley on Monday at 3', 'appointment with Pat Buckley on Tuesday at 3', true],
  ['appointment with Pat Buckley on Monday at 3', 'visit to Pat Buckley on Monday at 3', false],
])(
  'after the form of "%s" was left, and that of "%s" saved, the first is offered again: %s',
  async (first, next, isOffered) => {
    await chat(`${first} > [back] > ${next}`);
    const { rows, resourceName = '' } = messagesInChat().at(-1) ?? {};
    const [row] = rows?.rows ?? [];
    if (!row) throw new Error('There is no form');
    await change(row, {});
    await state.store.dispatch(bot.issueBotMessage('create_save', resourceName, rows));
    expect(messagesInChat().at(-1)?.isReminder ?? false).toBe(isOffered);
  },
);

test('values from the conversation survive leaving the form of a new record', async () => {
  const offer = { type: 'confirm_commit_create_no_response', isFormLeft: true };
  await receive('Schedule a visit at Ballymore Creamery on 4 January 2030 at 14:30');
  expect(await leaveForm()).toMatchObject(offer);
  await receive('who is Aoife Brennan');
  expect(messagesInChat().at(-1)).toMatchObject({ isReminder: true, userAction: offer });
  await receive('make it 3pm');
  const reopened = messagesInChat().at(-1);
  expect(reopened?.userAction).toMatchObject({ type: 'create', resource: 'appointments' });
  expect(new Date(String(reopened?.rows?.rows[0]?.get('ActivityStartDate'))).getHours()).toBe(15);
  expect(await leaveForm()).toMatchObject(offer);
  for (const question of ['who is Ronan Kerrigan', 'the traffic is terrible', 'Show Mallow Creamery']) {
    await receive(question);
    expect(messagesInChat().at(-1)).toMatchObject({ userAction: offer });
  }
  await receive('continue in the form');
  expect(messagesInChat().at(-1)?.rows?.rows[0]).toBe(reopened?.rows?.rows[0]);
  // Only the account was filled in, from the chat's context. The user loses nothing, so there's no offer.
  for (const utterance of ['create an account', 'Show Mallow Creamery', 'create a contact']) await receive(utterance);
  expect(messagesInChat().at(-1)?.rows?.rows[0]?.get('AccountName')).toBe('Mallow Creamery');
  expect(await leaveForm()).toMatchObject({ message: 'create_back' });
});

test.each<[string, (start: Date) => unknown]>([
  ['move it to 4 January 2030', (start) => start.setFullYear(2030, 0, 4)],
  ['move it to 4pm', (start) => start.setHours(16)],
  ['make it 4', (start) => start.setHours(16)],
  [
    'move it to tomorrow morning',
    (start) => start.setTime(new Date(new Date().setDate(new Date().getDate() + 1)).setHours(9, 0, 0, 0)),
  ],
  ['make that visit 4 January 2030 at 4pm', (start) => [start.setFullYear(2030, 0, 4), start.setHours(16)]],
  ['push it back an hour, something came up', (start) => start.setHours(start.getHours() + 1)],
  ['bring it forward an hour, I will be out later', (start) => start.setHours(start.getHours() - 1)],
  ['push it back by 1.5 hours', (start) => start.setMinutes(start.getMinutes() + 90)],
  ['push it back an hour and a half', (start) => start.setMinutes(start.getMinutes() + 90)],
  ['push it back by twenty-five minutes', (start) => start.setMinutes(start.getMinutes() + 25)],
  ['move it out by a week', (start) => start.setDate(start.getDate() + 7)],
  ['move it to the week after', (start) => start.setDate(start.getDate() + 7)],
  ['can you bring it forward two days', (start) => start.setDate(start.getDate() - 2)],
  ['make it half an hour earlier', (start) => start.setMinutes(start.getMinutes() - 30)],
  ['bring it forward to 4 January 2030', (start) => start.setFullYear(2030, 0, 4)],
])('"%s" opens the form of an appointment with the new time, and the same duration', async (utterance, move) => {
  const before = await say('Show appointment Reference visit');
  const [start = 0, end = 0] = ['ActivityStartDate', 'ActivityEndDate'].flatMap((name) => timesIn(before, name));
  const newStart = new Date(start);
  move(newStart);
  const { userAction } = await say(utterance);
  const changes: unknown = Reflect.get(Object(userAction), 'changes');
  const newTimes = Object.entries(Object(changes)).map(([name, time]) => [name, Date.parse(String(time))]);
  expect(newTimes).toEqual([
    ['ActivityStartDate', newStart.getTime()],
    ['ActivityEndDate', newStart.getTime() + end - start],
  ]);
});

const deal = 'Show Freezer retrofit, Mallow plant';
const task = 'Show task Return Gerard’s call';

test.each([
  // Users confuse the status with the stage.
  [deal, 'change its status to site survey', { SalesStage: 'SITE_SURVEY' }],
  [deal, 'move it to the negotiation stage', { SalesStage: 'NEGOTIATION' }],
  [deal, 'mark it as lost', { StatusCode: 'LOST' }],
  [deal, 'change its amount to 50k', { Revenue: 50_000 }],
  [deal, 'make it 50k', { Revenue: 50_000 }],
  [deal, 'put the boning hall tunnel freezer up by ten thousand', { Revenue: 246_000 }],
  [deal, 'knock ten percent off the boning hall tunnel freezer', { Revenue: 212_400 }],
  [deal, 'change the amount to 65', { Revenue: 65_000 }],
  [deal, 'make the amount 70k', { Revenue: 70_000 }],
  [task, 'set its priority to low', { PriorityCode: '3' }],
  [task, 'mark it as done', { StatusCode: 'COMPLETE' }],
  ['open tasks', 'mark the second one as done', { StatusCode: 'COMPLETE' }],
  [deal, 'mark the Order sample panels task as done', { StatusCode: 'COMPLETE' }],
  // A contact can't be lost, and has no stage.
  [`${deal} > who is the contact`, 'mark it as lost', { StatusCode: 'LOST' }],
  [`${deal} > who is the contact`, 'change its stage to negotiation', { SalesStage: 'NEGOTIATION' }],
  [task, 'complete it', { StatusCode: 'COMPLETE' }],
  [deal, 'mark it as won for 120k', { StatusCode: 'WON', Revenue: 120_000 }],
  [deal, 'change the stage to negotiation and the amount to 50k', { SalesStage: 'NEGOTIATION', Revenue: 50_000 }],
  ['Show Aoife Brennan', 'her email is aoife@ballymore.example now', { EmailAddress: 'aoife@ballymore.example' }],
  ['create a task to buy milk > make it 4 January 2030 > yes', 'actually two days later', { DueDate: '2030-01-06' }],
  [
    'open tasks',
    'the second one, push it to 4 January 2030 and make it low priority',
    { PriorityCode: '3', DueDate: '2030-01-04' },
  ],
  [deal, "it's lost now", { StatusCode: 'LOST' }],
  ['Show Aoife Brennan', 'change her mobile to 087 555 1234 thanks a lot', { MobileNumber: '087 555 1234' }],
  ['what is the next step for Mallow Creamery', 'change it to book site survey', { NextStep: 'Book site survey' }],
  [task, 'make it high priority and due 4 January 2030', { DueDate: '2030-01-04' }],
  ['create a task to buy milk > yes', 'call it Buy butter', { Subject: 'Buy butter' }],
  ['create a task to buy milk > yes', 'oops, 4 January 2030', { DueDate: '2030-01-04' }],
  ['create a task to buy milk > yes', 'no wait, 4 January 2030', { DueDate: '2030-01-04' }],
  ['create a task to buy milk > yes', '4 January 2030', { DueDate: '2030-01-04' }],
  ['create a task to buy milk > yes', 'by 4 January 2030.', { DueDate: '2030-01-04' }],
  ['my open tasks', 'the heat recovery deal in Bandon is now 125k', { Revenue: 125_000 }],
])('after "%s", "%s" opens the form with the changes %j', async (request, utterance, changes) => {
  for (const each of request.split(' > ')) await say(each);
  expect((await say(utterance)).userAction).toMatchObject({ type: 'edit', changes });
});

test('"never mind" after a save starts over instead of reporting a cancellation', async () => {
  const idOf = ({ responseType }: Result) => Reflect.get(Object(responseType), 'messageId');
  await say('Create a task to call Kerrigan');
  await say('yes');
  expect(idOf(await say('never mind'))).toBe('START_AGAIN');
  await say('Create a task to call Kerrigan');
  expect(idOf(await say('never mind'))).toBe('CANCEL_TRANSACTION');
});

test('refusing twice cancels a new record, and sends nothing', async () => {
  expect((await say('Create a task')).userAction).toMatchObject({ type: 'create_field_input', field: 'Subject' });
  expect((await say('Send the price list')).userAction?.type).toBe('confirm_commit');
  expect((await say('no')).userAction?.type).toBe('confirm_commit_create_no_response');
  expect((await say('grand')).userAction).toMatchObject({ isUnclear: true });
  expect((await say('no')).responseType).toMatchObject({ messageId: 'CANCEL_TRANSACTION' });
  await say('yes');
  expect(writes()).toEqual([]);
});

test("a number that isn't in the list is asked for again twice, then rejected", async () => {
  await say('Show me creamery accounts');
  for (const repeatCount of [1, 2]) {
    expect((await say('99')).userAction).toMatchObject({ type: 'pick_one', invalid: true, repeatCount });
  }
  await expect(say('99')).rejects.toThrow('Unable to select a row');
});

const change = (row: model.Row, values: Readonly<Record<string, unknown>>) => {
  for (const [name, value] of Object.entries(values)) row.put(name, value);
  return state.store.dispatch(actions.commitRow('form', { objectName: row._getResourceName() }, row));
};

/** Opens a separate copy of the record, as a form does. */
async function openInForm(resource: string, key: unknown): Promise<model.Row> {
  const page = await new services.DataManager().fetchObjects(
    resource,
    'detail',
    ['default'],
    { PartyId: key },
    undefined,
    0,
    1,
    'remote',
  );
  const [row] = page.rows;
  if (!row) throw new Error('The record is missing');
  return row;
}

test('a change made on another screen also changes the record in the chat', async () => {
  const [shownContact] = (await say('Show Aoife Brennan')).getRows()?.rows ?? [];
  const form = await openInForm('contacts', shownContact?.getPrimaryKeyValue());
  await change(form, { MobileNumber: '+353 1 000 0000' });
  const call = await say('call her');
  expect(call.getRows()?.rows[0]?.get('MobileNumber')).toBe('+353 1 000 0000');
  // A later change in the chat must not send these values again.
  expect(call.getRows()?.rows[0]?.getChanges()).toEqual({});
  expect((await say("what's her mobile number")).userAction).toMatchObject({ fieldValue: '+353 1 000 0000' });
});

test('a restored chat shows values that were saved before it was opened again', async () => {
  const { store } = state;
  await store.dispatch(
    bot.addBotMessage({
      payload: {
        messagePayload: { channelExtensions: { payload: JSON.stringify(understand('Show Aoife Brennan')) } },
      },
    }),
  );
  const shownNumber = () =>
    (store.getState().bot.messages?.data ?? [])
      .flatMap((message) => (message instanceof bot.BotMessage ? (message.rows?.rows ?? []) : []))
      .map((row) => row.get('MobileNumber'));
  const [key] = (await say('Show Aoife Brennan')).getRows()?.rows.map((row) => row.getPrimaryKeyValue()) ?? [];
  // Simulates a restart, after which the chat hasn't been loaded yet.
  store.dispatch({ type: 'RESET_OBJECT_STATE' });
  const form = await openInForm('contacts', key);
  await change(form, { MobileNumber: '+353 1 000 0000' });
  await store.dispatch(bot.fetchBotMessages());
  expect(shownNumber()).toEqual(['+353 1 000 0000']);
});

test('"show more" shows the next page of the list', async () => {
  const { store } = state;
  const send = (utterance: string) => {
    const channelExtensions = { payload: JSON.stringify(understand(utterance)) };
    return store.dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }));
  };
  for (const utterance of ['creamery accounts', 'show more', 'more please']) await send(utterance);
  const messages = (store.getState().bot.messages?.data ?? []).filter((message) => message instanceof bot.BotMessage);
  const pages = messages.flatMap(({ rows }) => (rows ? [[rows.offset, rows.getRowCount()]] : []));
  expect(pages).toEqual([
    [0, 10],
    [10, 1],
  ]);
});

test.each(['open deals', 'contacts example', 'open tasks for Tralee Cider'])(
  'the page with all records of "%s" also contains those of later pages',
  async (question) => {
    const answer = await say(question);
    const all = await bot.fetchAllPages(answer);
    const keys = new Set(all?.rows.map((row) => row.getUniqueKey()));
    expect(keys.size).toBe(answer.getRows()?.totalResults);
  },
);

test('each page of a long search takes one request', async () => {
  for (const utterance of ['contacts example', 'show more']) await receive(utterance);
  const pages = messagesInChat().flatMap(({ rows }) => (rows ? [[rows.offset, rows.getRowCount(), rows.hasMore]] : []));
  expect(pages).toEqual([
    [0, 10, true],
    [10, 10, true],
  ]);
  expect(signedIn.server.requests.all.filter(({ path }) => path === '/searchApi/search')).toHaveLength(2);
});

test('contacts are found by the end of their email address', async () => {
  expect(namesIn(await say('contacts coldstorage.example'))).toContain('Ronan Kerrigan');
});

test('an unfinished note leaves its record unchanged until the user confirms it', async () => {
  const shownTask = (await say('notes of task Return Gerard’s call')).getRows()?.rows[0];
  for (const utterance of ['add a note', 'yes', 'next appointment']) await say(utterance);
  expect(shownTask?.getChanges()).toEqual({});
  for (const utterance of ['They pay late', 'next appointment', 'no', 'no']) await say(utterance);
  expect(shownTask?.getChanges()).toEqual({});
  expect(writes()).toEqual([]);
});

test.each([
  ['add a note: they pay late', true],
  ['add a note', false],
])(
  'after "%s" and two other questions, the assistant asks again which record it is for: %s',
  async (request, isAsked) => {
    for (const utterance of ['Show Ballymore Creamery', request, 'my open tasks']) await say(utterance);
    expect((await say('my leads')).reminder !== undefined).toBe(isAsked);
    expect((await say('yes')).userAction?.type).toBe(isAsked ? 'create' : 'confirm_context');
  },
);

/** Sends an answer of the assistant service to the chat, as the app does. */
const receiveText = (payload: string | undefined) => {
  const channelExtensions = { payload, settings: JSON.stringify({ enableConvCreates: true }) };
  return state.store
    .dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }))
    .catch(() => {});
};
const receive = (utterance: string) => receiveText(JSON.stringify(understand(utterance)));
const messagesInChat = () =>
  (state.store.getState().bot.messages?.data ?? []).filter((message) => message instanceof bot.BotMessage);

test('after a restart, a "yes" to the question about a new record says that nothing was saved', async () => {
  const { store } = state;
  await receive('Create a task to send the price list');
  // Simulates a restart.
  bot.BotConversationHandler.getInstance().resetConversation();
  store.dispatch({ type: 'RESET_OBJECT_STATE' });
  await store.dispatch(bot.fetchBotMessages());
  await receive('yes');
  expect(messagesInChat().at(-1)).toMatchObject({ responseType: { messageId: 'CANCEL_TRANSACTION' } });
  expect(writes()).toEqual([]);
});

test('a "yes" during a save never claims that nothing was saved', async () => {
  await receive('Create a task to send the price list');
  signedIn.server.fail({ on: 'POST /crmRestApi/resources/latest/activities', delay: 500 });
  const payload = { type: 'confirmCreate', resourceName: 'tasks', confirmResponse: true };
  const saving = state.store.dispatch(bot.addPostback({ payload, displayLabel: 'Save' }));
  await expect.poll(() => bot.BotConversationHandler.getInstance().isInConversation()).toBe(false);
  await receive('yes');
  await saving;
  const ids = messagesInChat().map(({ responseType }) => Reflect.get(Object(responseType), 'messageId'));
  expect(ids).not.toContain('CANCEL_TRANSACTION');
  expect(writes()).toHaveLength(1);
});

test('after an error, the question about a new record is repeated before a reply can save it', async () => {
  await receive('Create a task to send the price list');
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  await receive('next appointment');
  expect(messagesInChat().slice(-2)).toMatchObject([
    { errorCode: expect.any(String) },
    { isReminder: true, userAction: { type: 'confirm_commit' } },
  ]);
});

test('a request that the user repeats creates only one record', async () => {
  for (const utterance of ['Create a task to order ice', 'create a task to order ice', 'yes', 'yes'])
    await receive(utterance);
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
});

test.each(['yes', 'no', 'make it Friday'])('a late "%s" doesn\'t answer a question that is newer', async (reply) => {
  await receive('Create a task to order ice');
  await state.store.dispatch(bot.addUserMessage({ payload: reply }, { sendMessage: async () => {} }));
  await receive('Create a task to burn the shed');
  const question = messagesInChat().at(-1)?.userAction;
  await receive(reply);
  expect(writes()).toEqual([]);
  expect(messagesInChat().at(-1)?.userAction).toEqual(question);
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Burn the shed' } }]);
});

test.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
  ['that could not be sent', () => Promise.reject(new Error('Offline')), async () => {}],
  ['that a later message has replaced', async () => false, async () => {}],
  ['whose answer was lost', async () => {}, () => state.store.dispatch(bot.reportLostAnswer())],
  ['with an unreadable answer', async () => {}, () => receiveText('{}')],
  ['without an analysis', async () => {}, () => receiveText(undefined)],
  ['from a deleted chat', async () => {}, () => state.store.dispatch(bot.deleteChat())],
])('after a "yes" %s, the next "yes" answers the open question', async (_, sendMessage, loseAnswer) => {
  const sayYes = (client: bot.MessageSender) => state.store.dispatch(bot.addUserMessage({ payload: 'yes' }, client));
  await sayYes({ sendMessage });
  await loseAnswer();
  await receive('Create a task to order ice');
  await sayYes({ sendMessage: async () => {} });
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
});

test('numbers refer to the shown page, even if a question about a new record is open', async () => {
  for (const utterance of ['Create a task to order ice', 'creamery accounts', 'show more']) await receive(utterance);
  const [lastPage] = messagesInChat().flatMap(({ rows }) => (rows?.offset ? [rows] : []));
  expect(namesIn(await say('the first one'))).toEqual([lastPage?.rows[0]?.getPrimaryDisplayAttributeName()]);
});

test("clearing the chat discards an unfinished record, so that later answers can't save it", async () => {
  await say('Create a task');
  await state.store.dispatch(bot.deleteChat());
  // The list depends on the time of day, and team calls have no account.
  const recent = (await say('follow up')).getRows()?.rows ?? [];
  const position = recent.findIndex((row) => row.get('AccountId')) + 1;
  for (const reply of [String(position), 'an appointment']) await say(reply);
  const question = await say('Second visit');
  expect(question).toMatchObject({
    followUp: true,
    userAction: { type: 'confirm_commit', parentRow: expect.anything() },
  });
  await say('yes');
  const body = writes().map(({ body }) => body);
  expect(body).toEqual([
    expect.objectContaining({
      Subject: 'Second visit',
      ActivityFunctionCode: 'APPOINTMENT',
      AccountId: expect.anything(),
    }),
  ]);
});

test('a new task belongs to the record that its text mentions, or else to the last one in the chat', async () => {
  const contactOf = async (...utterances: readonly string[]) => {
    await state.store.dispatch(bot.deleteChat());
    let result: Result | undefined;
    for (const utterance of utterances) result = await say(utterance);
    const row = result?.getRows()?.rows[0];
    return [row?.get('Subject'), row?.get('AccountName'), row?.get('PrimaryContactName')];
  };
  const showAccount = 'Show Ballymore Creamery';
  expect(await contactOf(showAccount, 'Create a task: call Ronan Kerrigan tomorrow')).toEqual([
    'Call Ronan Kerrigan',
    'Kerrigan Cold Storage',
    'Ronan Kerrigan',
  ]);
  expect(await contactOf(showAccount, 'I met Ronan Kerrigan yesterday, log a visit report')).toEqual([
    undefined,
    'Kerrigan Cold Storage',
    'Ronan Kerrigan',
  ]);
  expect(await contactOf(showAccount, 'Create a task: send the price list')).toEqual([
    'Send the price list',
    'Ballymore Creamery',
    undefined,
  ]);
  expect(await contactOf(showAccount, 'their contacts', 'Create a task: call them')).toEqual([
    'Call Ballymore Creamery',
    'Ballymore Creamery',
    undefined,
  ]);
  expect(await contactOf(showAccount, 'my open opportunities', 'Create a task: buy milk')).toEqual([
    'Buy milk',
    undefined,
    undefined,
  ]);
  expect(await contactOf(showAccount, 'create something for Eoin Gleeson', 'Create a task: buy milk')).toEqual([
    'Buy milk',
    undefined,
    undefined,
  ]);
  // Only one deal is found, but the user hasn't selected it.
  expect(await contactOf('my deals over 200k', 'Create a task: buy milk')).toEqual(['Buy milk', undefined, undefined]);
  expect(await contactOf('my deals over 100k', '1', 'Create a task: send the offer')).toEqual([
    'Send the offer',
    expect.any(String),
    undefined,
  ]);
  expect(await contactOf(showAccount, 'remind me about the reference visit on Friday')).toEqual([
    'The reference visit',
    'Lough Derg Distillers',
    'Eoin Gleeson',
  ]);
  // The user's own matters have nothing to do with the last customer.
  expect(await contactOf(showAccount, 'Create a task: buy milk')).toEqual(['Buy milk', undefined, undefined]);
  expect(await contactOf('creamery accounts', 'create a task for the second one to call the first one')).toEqual([
    'Call the first one',
    'Mallow Creamery',
    undefined,
  ]);
});

test.each(['Show Ronan Kerrigan', 'Show Freezer retrofit, Mallow plant', 'Show Mallow Creamery'])(
  'a new account after "%s" gets neither its contact nor its key',
  async (request) => {
    await say(request);
    const row = (await say('add a new account called Glanmire Foods in Cork')).getRows()?.rows[0];
    const { OrganizationName, PartyId, PrimaryContactPartyId } = row?.currentValues ?? {};
    expect([OrganizationName, PartyId, PrimaryContactPartyId]).toEqual(['Glanmire Foods', undefined, undefined]);
  },
);

test('a new task for an appointment from a list also shows its opportunity', async () => {
  await say("Show today's meetings");
  await say('2');
  const row = (await say('remind me to bring the drawings')).getRows()?.rows[0];
  expect(row?.get('OpportunityId')).toBeDefined();
  expect(row?.get('OpportunityName')).toBe('Compressor exchange, store 3');
});

test('after a break, a new task only belongs to the last contact if it mentions them', async () => {
  await say('Show Ronan Kerrigan');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  const contactOf = async (utterance: string) => (await say(utterance)).getRows()?.rows[0]?.get('PrimaryContactName');
  expect(await contactOf("don't forget to buy milk")).toBeUndefined();
  await say('no');
  expect(await contactOf("don't forget to call him")).toBe('Ronan Kerrigan');
});

test('if no record was mentioned, the assistant suggests recently opened ones, which can be selected by number', async () => {
  const keys = ['Aoife Brennan', 'Ronan Kerrigan'].map((name) => say(name));
  for (const row of (await Promise.all(keys)).flatMap((result) => result.getRows()?.rows ?? [])) {
    await state.store.dispatch(actions.logRecentItem('contacts', row.getPrimaryKeyValue()));
  }
  await state.store.dispatch(bot.deleteChat());
  const question = await say('call her');
  expect(question.userAction).toMatchObject({ type: 'prompt', hasSuggestions: true });
  expect(question.suggestionRows.get('contacts')?.getRowCount()).toBe(2);
  expect(describe(await say('2'))).toMatch(/^CALL contacts (Aoife Brennan|Ronan Kerrigan)$/);

  const [key] = (await say('Show Mallow Creamery')).getRows()?.rows.map((row) => row.getPrimaryKeyValue()) ?? [];
  await state.store.dispatch(actions.logRecentItem('accounts', key));
  await state.store.dispatch(bot.deleteChat());
  expect((await say('create a call report')).userAction).toMatchObject({ field: 'AccountName', hasSuggestions: true });
  expect((await say('1')).getRows()?.rows[0]?.get('AccountName')).toBe('Mallow Creamery');
});

test('a button lists related records, and fails when there are none', async () => {
  const [account] = (await say('Show Ballymore Creamery')).getRows()?.rows ?? [];
  const payload = { type: 'relatedRequest', resourceName: 'contacts', parentResource: 'accounts' };
  const ask = (targetKeyValue: unknown) =>
    bot.BotPostbackActionHandler.process({ ...payload, targetKey: 'AccountPartyId', targetKeyValue });
  const found = await ask(account?.getPrimaryKeyValue());
  expect(found.getRows()?.rows.map((row) => row.get('AccountName'))).toContain('Ballymore Creamery');
  expect(new Set(found.getRows()?.rows.map((row) => row.get('AccountName'))).size).toBe(1);
  for (const key of [undefined, 1]) await expect(ask(key)).rejects.toMatchObject({ errorCode: 'BOT_UNKOWN_REQUEST' });
});

test.each([
  ['tasks due before friday', 'tasks', '', ['DueDate lt']],
  ['contacts with Kerrigan', 'contacts', '', ['ContactName contains']],
  ['what is new', undefined, 'what is new', []],
])(
  '"%s" searches the feed of %s for the text "%s" with the conditions %j',
  async (utterance, resource, keyword, conditions) => {
    const [feed] = await bot.processFeed(JSON.parse(JSON.stringify(understand(utterance))));
    const conditionTexts = feed?.query.params.map(({ id, operator }) => `${id} ${operator}`);
    expect([feed?.resource, feed?.query.keyword, conditionTexts]).toEqual([resource, keyword, conditions]);
  },
);

test.each([
  'next appointment',
  'Aoife Brennan',
  'creamery accounts',
  'my pipeline',
  'start my day',
  'who is Aoife Brennan',
])('while the server fails, "%s" reports an error instead of an empty result', async (utterance) => {
  await say('help').catch(() => {});
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  await expect(say(utterance)).rejects.toMatchObject({ errorCode: expect.stringMatching('REMOTE_FETCH_FAILED') });
});

test('a task that the server has not received yet is found, and in its place', async () => {
  const heal = signedIn.server.fail({
    on: 'POST /crmRestApi/*',
    drop: 'before the work',
    times: Number.POSITIVE_INFINITY,
  });
  await converse('Create a task to order salt tomorrow > yes');
  const tasks = await say('tasks due this month or next month');
  heal();
  const dates = tasks.getRows()?.rows.map((row) => String(row.get('DueDate'))) ?? [];
  expect(namesIn(tasks)).toContain('Order salt');
  expect(dates).toEqual(dates.toSorted());
});

test('a task of the assistant is no longer pending once the server has it, even if the answer was lost', async () => {
  signedIn.runtime.provide(settlingTime, 0);
  signedIn.server.fail({ on: 'POST /crmRestApi/resources/latest/activities', drop: 'after the work' });
  await converse('Create a task to order salt tomorrow > yes');
  const queue = () => state.store.getState().ptq;
  await vi.waitUntil(() => queue().departures !== undefined);
  expect(queue().transactions?.data).toEqual([]);
  expect(writes()).toHaveLength(1);
});

test('a task can be created while the server fails, without the account from earlier in the chat', async () => {
  await say('Show Ballymore Creamery');
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  const row = (await say('Create a task: call Ronan Kerrigan tomorrow')).getRows()?.rows[0];
  expect([row?.get('Subject'), row?.get('AccountName')]).toEqual(['Call Ronan Kerrigan', undefined]);
});

test('answers that the server refuses to save are kept, and can be saved later', async () => {
  await say('Create a task to send the price list');
  const detail = 'The subject is taken.';
  signedIn.server.fail({
    on: 'POST /crmRestApi/resources/latest/activities',
    status: 400,
    body: { 'o:errorDetails': [{ detail }] },
  });
  expect((await say('yes')).userAction).toMatchObject({ type: 'confirm_commit_create_no_response', refusal: detail });
  expect((await say('yes')).userAction).toMatchObject({ message: 'Create issued' });
});

test('a second tap on a button does nothing', async () => {
  await say('Create a task to send the price list');
  const press = () => state.store.dispatch(bot.addPostback({ payload, displayLabel: 'Save' }));
  const payload = { type: 'confirmCreate', resourceName: 'tasks', confirmResponse: true };
  await Promise.all([press(), press()]);
  await press();
  const messages = state.store.getState().bot.messages?.data ?? [];
  expect(messages.map((message) => Object(message).userAction?.message ?? Object(message).displayLabel)).toEqual([
    'Save',
    'Create issued',
  ]);
  expect(writes()).toHaveLength(1);
});

/**
 * Describes a result in one line: the action or question, the type of the records, and their names or search
 * conditions.
 */
function describe(result: Result): string {
  const { userAction, resource, child, responseType, deviceAction, ignoredConditions = [], totals } = result;
  const params = responseType instanceof bot.DynamicParamsResponseType ? (responseType.dynamicParams ?? []) : [];
  const names = namesIn(result);
  const match = names.length > 1 ? 'list' : names[0];
  const codeOf = ({ id, operator, value }: (typeof params)[number]) =>
    ['equals', 'in'].includes(operator) && /Code|Stage|Rank|^Type/.test(id) ? ` ${value}` : '';
  const conditions = params.map((param) => `${param.id} ${param.operator}${codeOf(param)}`).join(', ');
  const ignored = ignoredConditions.map((words) => `(not "${words}")`);
  const text = deviceAction?.text && `"${deviceAction.text}"`;
  const total = totals && (totals.length > 0 ? '(total)' : '(no total)');
  const parts = [deviceAction?.action, userAction?.type, resource, child, conditions || match, text, total, ...ignored];
  return parts.filter(Boolean).join(' ');
}

const outcomeOf = (utterance: string) =>
  say(utterance).then(describe, (error: unknown) => `error ${Reflect.get(Object(error), 'errorCode')}`);

/** Conversations with the expected result of their last utterance. ">" separates utterances. */
const conversations: Readonly<Record<string, string>> = {
  'set the freezer retrofit for Ballymore to negotiation > and the one for Mallow Creamery':
    'edit opportunities Freezer retrofit, Mallow',
  'when is the site visit in Clonmel > and the one in Galway > who is it with':
    'requested_field appointments Site visit',
  'how many contacts do I have > how many of them are buyers > and in Kerry': 'contacts list',
  'compressor deals in Cork > the cheapest > who is it with':
    'requested_field opportunities Compressor exchange, Bandon',
  'show Shannon Valley Meats > what stage is it at': 'requested_field opportunities Tunnel freezer, boning hall',
  'show Ballymore Creamery > move it to proposal': 'pick_one opportunities list',
  'what did I sell to Mallow Creamery > how much was that': 'opportunities StatusCode equals WON',
  'when is the reference visit > book the same for the week after': 'create appointments Meeting with Eoin Gleeson',
  'when is the reference visit > make it a call': 'edit appointments Reference visit',
  'tasks for the reference visit': 'tasks Confirm the reference visit',
  'when is the reference visit > and another one with them the week after':
    'create appointments Meeting with Eoin Gleeson',
  'note for Aoife Brennan gate 2 is closed > another one bring boots': 'confirm_context contacts Note',
  'meetings in November > and how many calls': 'callReports ActivityTypeCode equals CALL, ActivityStartDate between',
  'tasks for Kilkenny > the one that’s due first > who is it for': 'requested_field tasks Prepare quote',
  'contacts of Dunmore Bakery Group > what is the second one’s email': 'requested_field contacts Seamus Mallowney',
  'create a task to call the bank > no > discard': 'tasks',
  'write a note > Kinsale Oysters': 'create accounts Note Kinsale Oysters',
  'show Tralee Bakehouse > notes > add one they close at 2 on Fridays': 'confirm_context accounts Note',
  "where's my next meeting > ring whoever I'm meeting": 'CALL contacts Eoin Gleeson',
  'show the tunnel freezer deal > push it to Thursday, same time': 'edit appointments Boning hall measurements',
  'Iwona Hayes > the meat one in Nenagh > what is her email': 'requested_field contacts Iwona Hayes',
  'Show appointment Reference visit > create a task for that on Monday': 'confirm_commit tasks Reference visit',
  'Show appointment Reference visit > create a task to prepare for it': 'confirm_commit tasks Prepare for it',
  'email Una Power the price list > no, don’t': 'display_message',
  'deals in Clonmel > the 54 thousand one': 'opportunities Heat recovery, Clonmel',
  'deals in Clonmel > any cold rooms': 'opportunities StatusCode equals OPEN',
  'accounts in Dingle > any meat companies > the second one': 'accounts Dingle Meats',
  'Westport Mills contacts > are any of them buyers > call her > Nuala': 'CALL contacts Nuala Ahern',
  'change the due date of the sample panels task to Friday > and the site drawings one to Monday':
    'edit tasks Send Mallow site drawings',
  "text Gerard Hanley I'm late > and tell Ana the same": 'SMS contacts Ana Popescu "I\'m late"',
  'Show appointment Reference visit > ring them': 'CALL contacts Eoin Gleeson',
  'remove the sales meeting': 'edit appointments Sales meeting',
  'ring the buyer in Tralee Bakehouse': 'CALL contacts Declan O’Brien',
  'who is the finance manager at Youghal Mills > call him': 'prompt contacts',
  'open deals for Ballymore > the average': 'prompt (no total)',
  "what's the freezer retrofit for Mallow Creamery worth": 'pick_one opportunities list',
  'call her > Westport Mills': 'pick_one contacts list',
  "text him I'm late > Aoife Brennan": 'SMS contacts Aoife Brennan "I\'m late"',
  'task ring Aoife before 10 tomorrow > no, 11': 'confirm_commit tasks Ring Aoife before 11',
  'customers near Limerick > which one has the most open deals': 'accounts Type equals CUSTOMER, PartyId in',
  'appointments in January > which day is the busiest': 'appointments ActivityStartDate between, StatusCode notequals',
  "text him I'm late > Dunmore Bakery > Helen": 'SMS contacts Helen Power "I\'m late"',
  'customers near Limerick > call their main contact': 'pick_one accounts Type equals CUSTOMER',
  'service plan in galway': 'opportunities list',
  'text 0871234567 running late': 'SMS "running late"',
  'add a task to call Liam Barry > no the one at Youghal Mills': 'confirm_commit tasks Call Liam Barry',
  'how many freezer retrofits have we open in Cork': 'opportunities StatusCode equals OPEN',
  'open deals for cold rooms': 'opportunities StatusCode equals OPEN',
  "what's my next visit after the reference visit":
    'appointments ActivityEndDate gt, StatusCode notequals, ActivityStartDate between',
  'what is the status of the service plan deal in castletownbere': 'opportunities StatusCode equals OPEN',
  'whats the number of the bakery manager in waterford': 'requested_field contacts Helen Power',
  'find Eimear McCarthy > what deals does she have': 'pick_one contacts list',
  'which customers have open deals > only the ones in Mallow': 'accounts Type equals CUSTOMER, PartyId in',
  "what's next > add a visit after that": 'create appointments',
  'Show Kinsale Smokehouse > move it to the afternoon': 'edit appointments Service talk',
  'task to ring the buyer at Fermoy Fish Market': 'confirm_commit tasks Ring the buyer at Fermoy Fish Market',
  "what's on next week > cancel the team call": 'edit appointments Team call',
  'leads in Tralee > create one for Westport Mills, cold room': 'create leads Cold room',
  'customers in Kilkenny > and prospects > show me the creamery': 'accounts Kilkenny Creamery',
  'Show appointment Reference visit > who else do we know there': 'contacts list',
  'Show task Return Gerard’s call > call him first': 'CALL contacts Gerard Hanley',
  'who am I seeing after the team call':
    'appointments ActivityEndDate gt, StatusCode notequals, ActivityStartDate between',
  'call Seamus Mallowney > no, Helen': 'CALL contacts Helen Power',
  'text Ciara Hurley the report is ready > same to Aoife Brennan': 'SMS contacts Aoife Brennan "the report is ready"',
  'text Eoin Gleeson > he says eleven is better': 'edit appointments Reference visit',
  'the pipeline with Lough Derg Distillers': 'opportunities _userRelevantItems equals, StatusCode equals OPEN',
  "what's next > what else is on that day": 'appointments ActivityStartDate between, StatusCode notequals',
  'leads in Tralee > any from March 2020': 'prompt_repeat leads',
  'customers in Cork > show me the prospects': 'accounts Type equals PROSPECT',
  'who owes us a decision': 'prompt',
  'when was I last in Dingle': 'appointments Site visit',
  'leads in Adare > 1 > turn it into a deal': 'display_message leads Compressors for Adare Creamery',
  'create a task to buy milk > did you save it': 'confirm_commit tasks Buy milk',
  'add a task for today: buy milk': 'confirm_commit tasks Buy milk',
  'which deals did we win > how much is that altogether': 'prompt (total)',
  'who did I call last week': 'callReports ActivityTypeCode equals CALL, ActivityStartDate between',
  'text aoife running ten minutes late': 'SMS contacts Aoife Brennan "running ten minutes late"',
  'text Ronan Kerrigan > tell him the quote is ready': 'SMS contacts Ronan Kerrigan "the quote is ready"',
  'any leads with more than 50k budget': 'leads BudgetAmount gt',
  'when do I finish on the 9th': 'appointments ActivityStartDate between, StatusCode notequals',
  'task for tomorrow ring Lucia about the forklifts': 'confirm_commit tasks Ring Lucia about the forklifts',
  'Tralee Cider > when is the demo': 'appointments Product demonstration',
  'show ciara hurley > what deals do they have > the biggest': 'opportunities Freezer retrofit, Mallow plant',
  'tasks for kerrigan > complete the first': 'edit tasks Extend the compressor quote',
  'do i have to call anybody today':
    'appointments ActivityTypeCode equals CALL, ActivityStartDate between, StatusCode notequals',
  'next week wednesday visit to mallow dairies at eight thirty': 'create appointments Visit to Mallow Dairies',
  'i sent the price list to westport mills': 'edit tasks Send price list',
  'customers in Tralee > am I there next month': 'appointments ActivityStartDate between, StatusCode notequals',
  'deals at Tralee Cider > and contacts?': 'contacts list',
  'leads in Fermoy > and in Bandon?': 'pick_one leads list',
  'my tasks > is there one for Adare Farmhouse Cheese?': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'any tasks with Killarney Seeds and Feed': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'warm leads in Ennis': 'prompt_repeat leads',
  'call reports in November': 'callReports ActivityStartDate between',
  'when did I last see Aoife Brennan > and Ronan Kerrigan?': 'requested_field accounts Kerrigan Cold Storage',
  "what's Aoife Brennan's mobile > and Ronan Kerrigan's?": 'requested_field contacts Ronan Kerrigan',
  'call Aoife Brennan > and Ronan Kerrigan?': 'CALL contacts Ronan Kerrigan',
  'Show Aoife Brennan > her email address > and Ronan Kerrigan’s?': 'requested_field contacts Ronan Kerrigan',
  'any tasks for Liam > and for Ballymore Creamery?': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'prospects in Ennis that have an open deal': 'accounts Type equals PROSPECT, PartyId in',
  'leads over 50k > in Galway > or Cork': 'leads BudgetAmount gt',
  'who did I see last week': 'callReports ActivityStartDate between',
  'tasks in Mallow > how many > and deals?': 'opportunities StatusCode equals OPEN',
  'what have we open with Kerrigan Cold Storage': 'opportunities StatusCode equals OPEN',
  'is there a plant manager at Ballymore Creamery': 'contacts Aoife Brennan',
  // Ballymore Creamery is in Mallow, and has a finance manager.
  'who is the plant manager at Mallow Creamery': 'contacts Siobhán Quirke',
  'call the finance manager at Mallow Creamery': 'prompt_repeat contacts',
  "my open opportunities > who's my contact there?": 'pick_one opportunities list',
  'call Tadhg Barry in Dungarvan': 'CALL contacts Tadhg Barry',
  'tasks due this week > push the compressor quote to friday': 'edit tasks Extend the compressor quote',
  'tasks due this week > move the compressor quote to friday': 'edit tasks Extend the compressor quote',
  'Show Ballymore Creamery > their deals > what is it worth': 'pick_one opportunities list',
  'contacts in Thurles > the one at the bakery': 'pick_one contacts list',
  "leads created today > who's the contact": 'prompt contacts',
  'Show Kerrigan Cold Storage > just the deals > bigger than 50k > change its stage':
    'edit opportunities Compressor exchange, store 3',
  'Show Ballymore Creamery > their deals > the biggest > when does it close':
    'requested_field opportunities Freezer retrofit, Mallow plant',
  'show the reference visit > remind me the day before': 'confirm_commit tasks Reference visit',
  "deals in Cork over 50k > who's the contact on the first one > and in Galway?":
    'opportunities Revenue gt, StatusCode equals OPEN',
  'lost deals last month > why > and the month before': 'opportunities StatusCode equals LOST, EffectiveDate between',
  'my open opportunities > which is the biggest?': 'opportunities _userRelevantItems equals, StatusCode equals OPEN',
  'my open opportunities > the biggest > change its stage': 'edit opportunities Tunnel freezer, boning hall',
  'my open opportunities > create a task for it': 'pick_one opportunities list',
  'biggest deal in Galway > when does it close': 'requested_field opportunities New cold room, Galway',
  'deals I won in november > and how many did we lose': 'opportunities EffectiveDate between, StatusCode equals LOST',
  'Show Tralee Cider > who do I deal with there': 'contacts list',
  'Show Tralee Cider > what did we sell them': 'opportunities StatusCode equals WON',
  "push my 2 o'clock to 3": 'edit appointments Service plan for next year',
  "customers we haven't sold to this year": 'prompt (not "haven\'t sold to this year")',
  'Show Ronan Kerrigan > add him to my favorites': 'display_message contacts Ronan Kerrigan',
  'show me the youghal mills deals > move the bigger one to june > and the other one':
    'edit opportunities Temperature monitoring, Youghal',
  'what have i got on tomorrow > whats the address > cancel it': 'edit appointments Reference visit',
  'we lost the service plan in youghal': 'edit opportunities Service plan, Youghal',
  'show helen power > move my meeting with her': 'appointments',
  'call ronan kerrigan > he didnt pick up > text him': 'SMS contacts Ronan Kerrigan',
  'find caoimhe at cahir dairies': 'contacts Caoimhe Hayes',
  'show me ballymore creamery > move the freezer retrofit to march':
    'edit opportunities Freezer retrofit, Mallow plant',
  'whats due tomorrow > anything else': 'display_message',
  'who do we know at cahir dairies > remind me to call the first one tomorrow':
    'confirm_commit tasks Call Caoimhe Hayes',
  'open tasks for Lough Derg Distillers > mark the second one done': 'edit tasks Collect load data',
  'text gerard hanley > running late': 'SMS contacts Gerard Hanley "running late"',
  'call ronan kerrigan > push it back a week': 'prompt appointments',
  'show una barry > remind me to call her on friday': 'confirm_commit tasks Call Una Barry',
  'move the tunnel freezer for shannon valley meats to 10 March 2030': 'edit opportunities Tunnel freezer, boning hall',
  'my leads > show the cool ones in Mallow': 'leads Rank equals COOL',
  'my leads > only the cool ones in Mallow': 'leads _userRelevantItems equals, Rank equals COOL',
  'customers in Cork > what about Galway?': 'accounts Type equals CUSTOMER',
  'my calls with Eoin Gleeson': 'callReports ActivityTypeCode equals CALL',
  'calls with Eoin Gleeson yesterday': 'callReports ActivityTypeCode equals CALL, ActivityStartDate between',
  'Show Eoin Gleeson > who else is at his company?': 'contacts list',
  'Show Gerard Hanley > what do I still owe him?': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'who is the buyer at Fermoy Fish Market > and the plant manager there?': 'contacts Liam Daly',
  'Show appointment Reference visit > anything after that':
    'appointments ActivityStartDate between, StatusCode notequals',
  'deals in negotiation > which closes soonest': 'opportunities SalesStage equals NEGOTIATION, StatusCode equals OPEN',
  'who do we know in Kerrigans': 'contacts list',
  'cancel the call with Gerard': 'edit appointments Boning hall measurements',
  'my 3 biggest deals > which of those closes first': 'opportunities OptyId in, StatusCode equals OPEN',
  "what's the email of the buyer at Fermoy Fish Market": 'requested_field contacts Fergal Ahern',
  "what's on next week > how many visits is that":
    'pick_one appointments ActivityStartDate between, StatusCode notequals',
  'Show Aoife Brennan > whos her boss': 'prompt',
  'prospects in Ennis > how many of them are in food': 'prompt',
  'show my tasks > which closes first': 'prompt',
  'show my open deals > any xyzzy deals near me > just the ones in proposal':
    'opportunities _userRelevantItems equals, StatusCode equals OPEN, SalesStage equals PROPOSAL',
  'any meetings with Tralee Bakehouse > who did I see last month': 'callReports ActivityStartDate between',
  'leads for Dingle': 'pick_one leads list',
  'what was my last meeting': 'appointments Service plan for next year',
  "when's my next site visit": 'appointments ActivityEndDate gt, StatusCode notequals',
  'Show Aoife Brennan > whens she free': 'prompt',
  'new lead for Kerrigan, cold room': 'create leads Cold room',
  'my open leads > 1 > who is the contact > next one': 'leads Controls for Bandon Seeds and Feed',
  'open tasks > 1 > move the other one to Friday': 'pick_one tasks list',
  'customers in Tralee > the bread one > call them > no, the cider one': 'accounts Tralee Cider',
  'Show Mallow Creamery > Show Gerard Hanley > add a note to the deal they want to wait':
    'confirm_context opportunities Note',
  'Show Helen Power > add a note > she is on holidays till Monday': 'create contacts Note Helen Power',
  'dairies in Tipperary': 'accounts IndustryCode equals DAIRY',
  'call the bakery in Tipperary': 'pick_one accounts IndustryCode equals BAKERY',
  'contacts at Ballymore Creamery > who looks after quality': 'contacts Ciara Hurley',
  'Show Thurles Cider > Show Helen Power > when did I last talk to her':
    'requested_field accounts Dunmore Bakery Group',
  'my call reports > 1 > Show Gerard Hanley > mark it done': 'prompt tasks',
  'Show Kerrigan Cold Storage > which closes first': 'opportunities Compressor exchange, store 3',
  'customers in Tralee > any deals': 'opportunities StatusCode equals OPEN',
  "what's on today > and the tasks": 'tasks DueDate equals, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  "overdue tasks > which of those is Gerard's": 'tasks DueDate lt, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  "Show Mallow Creamery > who's my contact": 'contacts Siobhán Quirke',
  "what's the story with Ballymore Creamery": 'accounts Ballymore Creamery',
  "who's the boss at Kerrigan's": 'contacts Ronan Kerrigan',
  'who works at Ballymore Creamery > his number': 'pick_one contacts list',
  'show my open deals > what do they have open there': 'prompt opportunities',
  'did we win the cold room with lough derg': 'requested_field opportunities Cold room for botanicals',
  'what did I promise Eoin': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'which customers have never bought anything': 'prompt (not "never bought anything")',
  'has Aoife Brennan replied': 'contacts Aoife Brennan (not "replied")',
  'text Aisling I am late > 2': 'SMS contacts Aisling Kowalska "I am late"',
  'text Aoife Brennan the address of Kerrigan': 'SMS contacts Address Aoife Brennan (not "the address of Kerrigan")',
  'my open deals > show them, biggest first': 'opportunities _userRelevantItems equals, StatusCode equals OPEN',
  "what's the stage of my biggest deal": 'requested_field opportunities Tunnel freezer, boning hall',
  'Show Ballymore Creamery > when does their biggest deal close':
    'requested_field opportunities Freezer retrofit, Mallow plant',
  "tomorrow's meeting and the phone number of whoever it is with": 'requested_field contacts Eoin Gleeson',
  'accounts in Mallow > how many are customers': 'accounts Type equals CUSTOMER',
  'accounts in Galway > only creameries > 1': 'accounts Galway Bacon Company',
  'accounts in Galway > just the smokehouses': 'accounts Galway Smokehouse',
  'accounts in Cork > how many of those have open deals': 'accounts PartyId in',
  'Show Westport Mills > how many leads do I have': 'leads list',
  "leads in Nenagh > who's the contact": 'pick_one leads list',
  'what time is the team call next week?': 'appointments ActivityStartDate between, StatusCode notequals',
  'my open opportunities > move the Bandon one to won': 'pick_one opportunities list',
  'my open opportunities > move the butter line one to won': 'edit opportunities Blast chiller for the butter line',
  'Show appointment Reference visit > cancel it': 'edit appointments Reference visit',
  "tomorrow's meetings > cancel that one": 'edit appointments Reference visit',
  'convert the ballymore lead': 'error BOT_UNSUPPORTED_REQUEST',
  'Show Aoife Brennan > send her an email saying nice to meet you today':
    'EMAIL contacts Aoife Brennan "nice to meet you today"',
  'call Aoife Brennan on her office number': 'CALL contacts Aoife Brennan',
  'ring Aoife Brennan about the service plan next monday':
    'confirm_commit tasks Ring Aoife Brennan about the service plan',
  'call Aoife Brennan about the meeting on friday': 'CALL contacts Aoife Brennan',
  'who looks after quality at Ballymore': 'contacts Ciara Hurley',
  'what is the address of the boning hall measurements meeting':
    'requested_field appointments Boning hall measurements',
  'call Eoin Gleeson > text him instead': 'SMS contacts Eoin Gleeson',
  'Aoife Brennan has a new email aoife@ballymore.example': 'edit contacts Aoife Brennan',
  'text Aoife Brennan and Ronan that I am late': 'SMS contacts Aoife Brennan "I am late" (not "and Ronan")',
  'text Ronan Kerrigan on monday that the quote is ready':
    'confirm_commit tasks Text Ronan Kerrigan that the quote is ready',
  'Ronan Kerrigan is sick cancel my meeting with him': 'edit appointments Compressor quote review',
  'cancel the reference visit Eoin is away': 'edit appointments Reference visit',
  'Show Gerard Hanley > change the amount of the racking deal in Killarney Mills to 60k':
    'pick_one opportunities Freezer retrofit, Killarney (not "racking")',
  "creamery accounts > text the second one I'll be late": 'SMS accounts Mallow Creamery "I\'ll be late"',
  'meetings with Liam this week > how about next week': 'pick_one contacts list',
  'any news on the botanicals cold room': 'opportunities Cold room for botanicals',
  'is the deal with Bandon Distillery won': 'opportunities StatusCode equals WON',
  'meetings with no contact': 'prompt (not "with no contact")',
  'accounts in Cork without a deal': 'accounts PartyId in',
  'which customers have no open deals > and in Tuam': 'accounts Type equals CUSTOMER, PartyId in',
  'customers in Kerry > which of them have no open deal > only the A accounts':
    'accounts Type equals CUSTOMER, AccountScoringTier equals, PartyId in',
  'accounts that have open deals in Mayo': 'accounts PartyId in',
  'customers in Nenagh > which of them are A accounts': 'accounts Type equals CUSTOMER, AccountScoringTier equals',
  'customers with more than 50 employees > which have a credit limit over 100k':
    'accounts Type equals CUSTOMER, EmployeesTotal gt, CreditLimit gt',
  'deals with more than 50 employees': 'prompt (not "more than 50 employees")',
  'finance managers for Clonmel Mills': 'contacts',
  'which customer has the biggest deal > have I a visit with them': 'appointments ActivityEndDate gte',
  'which accounts in Waterford are prospects': 'accounts Type equals PROSPECT',
  'deals over 20%': 'prompt (not "over 20%")',
  'customers in Tramore > and no open deals': 'accounts Type equals CUSTOMER, PartyId in',
  'customers in Tuam > leave out the ones in Tuam': 'prompt',
  'hot leads in Kerry > who do I talk to': 'pick_one leads Rank equals HOT',
  'Adare Dairies > who is the quality manager there > call her': 'prompt contacts',
  'customers in Galway > are there any prospects as well > and the biggest': 'accounts Type equals PROSPECT',
  'show me leads for bakeries > which are hot': 'leads Rank equals HOT',
  'customers in Kerry > leave out the ones in Tralee > only the A accounts':
    'accounts Type equals CUSTOMER, AccountScoringTier equals, PartyId in',
  'deals in Kerry > leave out the ones in negotiation > and in Cork':
    'opportunities StatusCode equals OPEN (not "not the ones in negotiation")',
  "deals in Kerry > only the ones that aren't in negotiation > what are they worth": 'prompt (total)',
  "deals in Cahir > 1 > what's still open with them": 'opportunities StatusCode equals OPEN',
  'buyers in Kerry > and plant managers': 'contacts list',
  'show my last call report': 'callReports Site visit at Mallow',
  'creamery accounts > the one at Mallow Creamery': 'accounts Mallow Creamery',
  'push the credit limit check to Friday': 'edit tasks Check credit limit',
  'move the reference visit to quarter to four': 'edit appointments Reference visit',
  'contacts at Ballymore Creamery > remind me to ring her Monday at 10 > Aoife Brennan':
    'confirm_commit tasks Ring Aoife Brennan at 10',
  'create a task to buy milk > ok save that task for tomorrow': 'confirm_commit tasks Buy milk',
  "text Gerard Hanley I'm late > and Ana Popescu the same": 'SMS contacts Ana Popescu "I\'m late"',
  'remind me to call Gerard tomorrow at three > no, make it quarter to four':
    'confirm_commit tasks Call Gerard at quarter to four',
  'call Ana': 'CALL contacts Ana Popescu',
  'Green Valley Foods > yes save it': 'prompt',
  'the service plan deal for Mallow': 'pick_one opportunities list',
  'anything planned with Lough Derg Distillers > and which deals do we have with them': 'opportunities list',
  "show today's appointments > change it to 3pm > thanks, and tomorrow?":
    'appointments ActivityStartDate between, StatusCode notequals',
  'how many customers and how many prospects': 'accounts Type equals CUSTOMER (not "prospects")',
  'how much did we win in the last 12 months': 'opportunities StatusCode equals WON, EffectiveDate between (total)',
  "tasks I haven't started": 'tasks StatusCode equals NOT_STARTED',
  'lost the Freezer retrofit, Mallow plant deal': 'edit opportunities Freezer retrofit, Mallow plant',
  'reduce the amount of the cold room for botanicals to 39,500': 'edit opportunities Cold room for botanicals',
  "take Eoin off tomorrow's meeting": 'appointments ActivityStartDate between (not "off")',
  'the customer Nenagh Meats': 'accounts Nenagh Meats',
  "create a task to buy milk > never mind, they're closed > yes": 'prompt',
  'the traffic is terrible > the traffic is terrible': 'prompt',
  'the traffic is terrible > Ballymore Creamery': 'accounts Ballymore Creamery',
  'which deals has Aoife Brennan': 'opportunities list',
  "deals that haven't moved since October": 'prompt (not "haven\'t moved since October")',
  'lunch on Friday': 'appointments ActivityStartDate between, StatusCode notequals (not "lunch")',
  'running 15 late, let Aoife Brennan know': 'SMS contacts Aoife Brennan "running 15 late"',
  'stop reminding me about Gerard Hanley': 'contacts Gerard Hanley (not "stop reminding")',
  'tasks due this week > move the first one to Friday': 'edit tasks Return Gerard’s call',
  'did Gerard ring back': 'callReports',
  'no deal with Tralee Bakehouse after all': 'prompt',
  "don't remind me to call Gerard": 'prompt',
  "Show Aoife Brennan > don't call her": 'prompt',
  'deals that were pushed back': 'prompt (not "pushed back")',
  'leads I havent contacted': 'prompt (not "havent contacted")',
  'tasks not done yet': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'visited Bandon Distillery yesterday, they need 2 more doors': 'confirm_commit callReports',
  'did we ever sell to Tralee Bakehouse': 'opportunities StatusCode equals WON',
  "add to tomorrow's visit: bring the flow meter": 'prompt appointments',
  'call Gerard at 3': 'confirm_commit tasks Call Gerard at 3',
  'add a reminder for the reference visit, bring the safety boots': 'confirm_commit tasks Bring the safety boots',
  'close date of the pier cold room is the 15th of February': 'edit opportunities Cold room on the pier',
  'thursday free?': 'appointments ActivityStartDate between, StatusCode notequals',
  'did I visit Gerard Hanley': 'appointments ActivityStartDate lte',
  "who haven't I seen in 3 months": 'accounts LastContactDate lt',
  "Show Fermoy Fish Market > who's the buyer there": 'contacts Fergal Ahern',
  'Show Fermoy Fish Market > which contacts there are buyers': 'contacts Fergal Ahern',
  "Show Gerard Hanley > text him I'll be 10 mins late": 'SMS contacts Gerard Hanley "I\'ll be 10 mins late"',
  "tasks due this week > second one's done": 'edit tasks Send Mallow site drawings',
  'creamery accounts > which one is in Mallow': 'pick_one accounts list',
  'am I free tomorrow at 10': 'appointments ActivityStartDate lte, ActivityEndDate gt, StatusCode notequals',
  "make tomorrow's visit half an hour longer": 'edit appointments Reference visit',
  'quick note on Tralee Cider they close early on Fridays': 'create accounts Note Tralee Cider',
  'set me a reminder for 4pm to collect the van': 'confirm_commit tasks Collect the van at 4pm',
  'note: the gate code is 4411 > Mallow Creamery': 'create accounts Note Mallow Creamery',
  "note that we can't deliver to Tralee Cider on Mondays": 'create accounts Note Tralee Cider',
  "push tomorrow's meeting back an hour": 'edit appointments Reference visit',
  'when did I last see Seamus Mallowney': 'requested_field accounts Dunmore Bakery Group',
  "text Aoife Brennan I'm ten minutes late": 'SMS contacts Aoife Brennan "I\'m ten minutes late"',
  'Show Freezer retrofit, Mallow plant > we won it!': 'edit opportunities Freezer retrofit, Mallow plant',
  'tasks due this week > the first one is done': 'edit tasks Return Gerard’s call',
  'donal okeeffe': 'contacts Donal O’Keeffe',
  'note for mallow creamery ask for jimmy at the gate': 'create accounts Note Mallow Creamery',
  'deals closing on a Friday': 'opportunities StatusCode equals OPEN (not "on a Friday")',
  'Deals in proposal stage for pharmaceutical companies':
    'opportunities SalesStage equals PROPOSAL, StatusCode equals OPEN (not "for pharmaceutical companies")',
  'my appointments > which one is in Mallow': 'appointments ActivityEndDate gte, StatusCode notequals',
  'accounts with open deals': 'accounts PartyId in',
  "what's on tomorrow > and the 9th": 'appointments ActivityStartDate between, StatusCode notequals',
  'tasks not for Kerrigan Cold Storage': 'prompt (not "not for Kerrigan Cold Storage")',
  'appointments next week except Wednesday and Friday':
    'appointments ActivityStartDate between, StatusCode notequals (not "except Wednesday and Friday")',
  'contacts with no email address': 'prompt (not "with no email address")',
  'what is the total value of my open deals': 'opportunities _userRelevantItems equals, StatusCode equals OPEN (total)',
  'deals with more than 70 percent probability': 'opportunities WinProb gt, StatusCode equals OPEN',
  'opportunities around 50k': 'opportunities StatusCode equals OPEN (not "around 50k")',
  'deals over 50k or closing this week': 'opportunities Revenue gt, StatusCode equals OPEN (not "this week")',
  'tasks due today and overdue': 'tasks DueDate lte, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'deals closing in the first half of January': 'opportunities EffectiveDate between, StatusCode equals OPEN',
  'tasks overdue or due today': 'tasks DueDate lte, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'phone number of the buyer at Galway Oysters': 'prompt',
  'contacts in Clare > only the ones for Mallow Creamery': 'contacts Siobhán Quirke (not "Clare")',
  'which accounts did I visit last month': 'callReports ActivityStartDate between',
  'deals > <100k': 'opportunities Revenue lt, StatusCode equals OPEN',
  'biggest deals > closing in January': 'opportunities EffectiveDate between, StatusCode equals OPEN',
  'overdue tasks for customers in Limerick': 'tasks DueDate lt, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'meetings with more than two people': 'prompt (not "more than two people")',
  'leads worth 20k up to 40k': 'leads BudgetAmount between',
  'deals we expect to win': 'prompt (not "expect to win")',
  'won deals at proposal stage': 'opportunities StatusCode equals WON, SalesStage equals PROPOSAL',
  'deals over 900 million or closing this week': 'opportunities Revenue gt, StatusCode equals OPEN (not "this week")',
  'customers from Cork city': 'accounts Type equals CUSTOMER',
  'deals smaler than 20k': 'prompt (not "smaler than 20k")',
  'deals closing from February on': 'opportunities EffectiveDate gte',
  'some lead from website in this year': 'leads SourceCode equals WEB, CreationDate between',
  'what have I got after nine tomorrow': 'appointments ActivityStartDate between, StatusCode notequals',
  'could you remind me what I have to finish today':
    'tasks DueDate equals, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'Show appointment Reference visit > who am I meeting': 'requested_field appointments Reference visit',
  'I was wondering which deals close before the end of March':
    'opportunities EffectiveDate lte, StatusCode equals OPEN',
  'tasks in Limerick > and in Galway?': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'my deals > just Kerry > how many': 'pick_one opportunities _userRelevantItems equals, StatusCode equals OPEN',
  'contacts from Kinsale Oysters': 'contacts list',
  'what have we lost this month': 'opportunities StatusCode equals LOST, EffectiveDate between',
  'Service plan for next year': 'appointments Service plan for next year',
  'tell me about Westport Seeds and Feed': 'accounts Westport Seeds and Feed',
  'status of New cold room, Ennis': 'requested_field opportunities New cold room, Ennis',
  'Send revised quote > when?': 'requested_field tasks Send revised quote',
  'hot qualified leads': 'leads Rank equals HOT, StatusCode equals QUALIFIED',
  'fancy deals': 'opportunities StatusCode equals OPEN (not "fancy")',
  'number of open deals 100k or more': 'opportunities Revenue gte, StatusCode equals OPEN',
  'tasks for Lough Derg Distillers > and for Kerrigan Cold Storage?':
    'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'next lead': 'leads list (not "next")',
  'biggest deals': 'opportunities StatusCode equals OPEN',
  'top 5 deals over 50k': 'opportunities Revenue gt, StatusCode equals OPEN',
  'show me the 2 biggest accounts': 'accounts list',
  'open leads': 'leads StatusCode in UNQUALIFIED,QUALIFIED',
  'show leads > only the open ones': 'leads StatusCode in UNQUALIFIED,QUALIFIED',
  'my tasks > only the overdue ones': 'tasks DueDate lt, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'what is due today or tomorrow': 'tasks DueDate between, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'deals over 50k and under 100k': 'opportunities Revenue between, StatusCode equals OPEN',
  'I met Eoin Gleeson yesterday, he wants the reference visit moved. Log it': 'confirm_commit callReports',
  'whats Lucia Ferreiras mobile number': 'requested_field contacts Lucia Ferreira',
  'mark return gerards call as done': 'edit tasks Return Gerard’s call',
  "I need to move tomorrow's reference visit to Monday": 'edit appointments Reference visit',
  'deals closing in January and April': 'opportunities EffectiveDate between, StatusCode equals OPEN (not "April")',
  'visits to Mallow Creamery': 'appointments ActivityEndDate gte',
  'tasks due b4 fri > tmrw': 'tasks DueDate equals, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'deals closing before march': 'opportunities EffectiveDate lt, StatusCode equals OPEN',
  'deals closed before october': 'opportunities EffectiveDate lt, StatusCode in WON,LOST,NO_SALE',
  'my pipeline > and next quarter': 'opportunities EffectiveDate between, StatusCode equals OPEN',
  'tasks for xyzzy > and tomorrow': 'tasks DueDate equals, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD (not "xyzzy")',
  'Show Ballymore Creamery > their opportunities > Tralee Cider > only open': 'prompt',
  'leads in Limerick > just the open ones': 'leads StatusCode in UNQUALIFIED,QUALIFIED',
  'creamery accounts > only prospects': 'accounts Type equals PROSPECT',
  'food companies in Cork': 'pick_one accounts list',
  'deals with Galway Oysters or Tralee Cider': 'opportunities list (not "Tralee Cider")',
  "next appointment > what's their address": 'accounts Address Lough Derg Distillers',
  'Show Tralee Cider > last visit': 'requested_field accounts Tralee Cider',
  'my open opportunities > the 2nd one': 'opportunities Loading bay doors, Midleton',
  'next 3 appointments': 'appointments ActivityEndDate gte, StatusCode notequals',
  'low priority tasks': 'tasks PriorityCode equals 3, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'urgent tasks > due this week':
    'tasks PriorityCode equals 1, DueDate between, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  "tomorrow's meetings > cancel the first one": 'edit appointments Reference visit',
  'companies in the dairy industry > in Cork': 'accounts IndustryCode equals DAIRY',
  "today's meetings > what time is the last one at": 'requested_field appointments Service plan for next year',
  'call Oisín Egan > the second one > text the other fella': 'SMS contacts Oisín Egan',
  'deals closing before the end of January': 'opportunities EffectiveDate lte, StatusCode equals OPEN',
  'did we win anything last month': 'opportunities StatusCode equals WON, EffectiveDate between',
  'deals in Cork > over 100k': 'opportunities Revenue gt, StatusCode equals OPEN',
  'Una Egan > the Kinsale one': 'contacts Una Egan',
  'call Una > the one in Kinsale': 'CALL contacts Una Egan',
  'Show Ballymore Creamery > number?': 'requested_field accounts Ballymore Creamery',
  'Una Egan > the Kinsale one > her tasks > and deals': 'opportunities',
  'meetings in Cork in January 2027': 'appointments ActivityStartDate between, StatusCode notequals',
  'won and lost deals': 'opportunities StatusCode in WON,LOST',
  'Show the Lee Bakery account': 'prompt_repeat accounts',
  'open tasks > call emil': 'prompt_repeat contacts',
  'leads to call this week': 'leads list (not "this week")',
  'leads from last month': 'leads CreationDate between',
  'leads in Cork last month': 'leads CreationDate between',
  'contacts I met last week': 'prompt (not "last week")',
  'contacts created last month': 'contacts CreationDate between',
  'contacts over 50k': 'prompt (not "over 50k")',
  'overdue deals': 'opportunities EffectiveDate lt, StatusCode equals OPEN',
  'my pipeline in January 2027': 'opportunities EffectiveDate between, StatusCode equals OPEN',
  'deals over 900k in Galway': 'opportunities Revenue gt, StatusCode equals OPEN',
  'appointments after 3pm on 4 January 2027': 'appointments ActivityStartDate between, StatusCode notequals',
  'tasks after 3pm': 'prompt (not "after 3pm")',
  'leads not from the web': 'leads SourceCode notequals',
  'open tasks > Show Aoife Brennan > mark it as done': 'pick_one tasks list',
  "accounts I haven't visited since October": 'accounts LastContactDate lt',
  "accounts I haven't visited this month": 'accounts LastContactDate lt',
  "customers I haven't seen in 3 months": 'accounts Type equals CUSTOMER, LastContactDate lt',
  'tasks except for Gerard': 'prompt (not "except for Gerard")',
  'deals not closing this month': 'prompt (not "not closing this month")',
  'deals at Kerrigan Cold Storage > 1 > who is the contact > what stage is it':
    'requested_field opportunities Compressor exchange, store 3',
  'deals at Kerrigan Cold Storage > 1 > who is the contact > change its stage':
    'edit opportunities Compressor exchange, store 3',
  'what do I have today': 'appointments ActivityStartDate between, StatusCode notequals',
  tomorrow: 'appointments ActivityStartDate between, StatusCode notequals',
  'what do I have today > and tomorrow?': 'appointments ActivityStartDate between, StatusCode notequals',
  'Show me my meetings today.': 'appointments ActivityStartDate between, StatusCode notequals',
  'anything on friday?': 'appointments ActivityStartDate between, StatusCode notequals',
  'next appointment': 'appointments ActivityEndDate gt, StatusCode notequals',
  "what's next": 'appointments ActivityEndDate gt, StatusCode notequals',
  'my open deals over 50k': 'opportunities Revenue gt, _userRelevantItems equals, StatusCode equals OPEN',
  'what closes this month': 'opportunities EffectiveDate between, StatusCode equals OPEN',
  'opportunities closing next quarter over 50000':
    'opportunities EffectiveDate between, Revenue gt, StatusCode equals OPEN',
  'which deals close next week': 'opportunities EffectiveDate between, StatusCode equals OPEN',
  'Tasks due before Friday': 'tasks DueDate lt, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'tasks due by friday': 'tasks DueDate lte, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'overdue tasks': 'tasks DueDate lt, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'my open opportunities': 'opportunities list',
  'my pipeline': 'opportunities list',
  'show my lost deals': 'opportunities StatusCode equals LOST, _userRelevantItems equals',
  'deals I won in november': 'opportunities StatusCode equals WON, EffectiveDate between',
  'tasks with high priority': 'tasks PriorityCode equals 1, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'high priority tasks due by friday':
    'tasks PriorityCode equals 1, DueDate lte, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'cancelled appointments': 'appointments StatusCode equals CANCELED, ActivityEndDate gte',
  'hot compressor leads': 'leads Rank equals HOT',
  'hot leads in Cork': 'leads Rank equals HOT',
  'how many leads did we get from the web': 'leads SourceCode equals WEB',
  'deals in the negotiation stage at Mallow Creamery': 'opportunities SalesStage equals NEGOTIATION',
  'Show Mallow Creamery > their lost deals': 'opportunities StatusCode equals LOST',
  'my deals over 50k > how many of them close in february':
    'opportunities Revenue gt, _userRelevantItems equals, EffectiveDate between, StatusCode equals OPEN',
  'my deals over 50k > the ones closing in february':
    'opportunities Revenue gt, _userRelevantItems equals, EffectiveDate between, StatusCode equals OPEN',
  'customers in Cork > only the ones we have open deals with': 'accounts Type equals CUSTOMER, PartyId in',
  'Show Aoife Brennan > find Oisín Egan > what is his email': 'pick_one contacts list',
  'Show Ballymore Creamery > my open opportunities > how much is it > 2':
    'requested_field opportunities Loading bay doors, Midleton',
  'Show Ballymore Creamery > delete the Tunnel freezer deal > how much is it':
    'requested_field opportunities Tunnel freezer, boning hall',
  'Show Ballymore Creamery > call Murphy Hopkins > what is their phone number': 'prompt',
  'Show Tralee Bakehouse > Donal O’Keeffe > who else works there > the first one': 'contacts Aoife Brennan',
  'what is due this week > which ones are for Lough Derg':
    'tasks DueDate between, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  "accounts in Limerick > the ones I haven't seen since October": 'accounts LastContactDate lt',
  'accounts in Cork with no contact since October': 'accounts LastContactDate lt',
  'Show Ballymore Creamery > open tasks > the first one': 'tasks Send Mallow site drawings',
  'Una Sheehan > book a visit with her on Monday at 2': 'pick_one contacts list',
  'Una Sheehan > book a visit with her on Monday at 2 > the Galway one': 'create appointments Visit with Una Sheehan',
  "overdue tasks > deals at Kerrigan Cold Storage > who's the contact for that one > 1": 'contacts Ronan Kerrigan',
  'deals in negotiation > how many is that':
    'pick_one opportunities SalesStage equals NEGOTIATION, StatusCode equals OPEN',
  'Mallow Creamery last month': 'accounts Mallow Creamery (not "last month")',
  'leads for xyzzy > just the warm ones': 'leads Rank equals WARM (not "xyzzy")',
  'leads from the trade fair': 'leads SourceCode equals FAIR',
  'create something for Aoife Brennan > how many deals do I have': 'opportunities StatusCode equals OPEN',
  'my deals over 50k > only the lost ones':
    'opportunities Revenue gt, _userRelevantItems equals, StatusCode equals LOST',
  'creamery accounts > Tramore Creamery > show my past appointments > follow up on the first one > task':
    'create_field_input tasks',
  'Show appointment Compressor quote review > follow up > a task': 'create_field_input tasks',
  'deals I won in november > and in october': 'opportunities StatusCode equals WON, EffectiveDate between',
  'Show Freezer retrofit, Mallow plant > what is his mobile number': 'requested_field contacts Aoife Brennan',
  'Show Aoife Brennan > remind me to call Oisín Egan > what is his mobile number': 'pick_one contacts list',
  "I'm heading to Cork, which accounts are there": 'pick_one accounts list',
  'create a task to buy milk > and high priority please': 'confirm_commit tasks Buy milk',
  'tasks due tomorrow > and on Sunday?': 'tasks DueDate equals, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  "don't forget to bring the samples on Friday": 'confirm_commit tasks Bring the samples',
  'call Oisín Egan > the one at Bandon Distillery': 'CALL contacts Oisín Egan',
  'call Oisín Egan > 1 > email the other one': 'EMAIL contacts Oisín Egan',
  'call Oisín Egan > neither': 'contacts',
  'my open opportunities > 1 > no, the second one': 'opportunities Loading bay doors, Midleton',
  'which prospects are in Galway': 'accounts Type equals PROSPECT',
  'show me leads that came from the trade show': 'leads SourceCode equals FAIR',
  'what is the phone number for Tramore Creamery > what did I do last Tuesday':
    'appointments ActivityStartDate between, StatusCode notequals',
  'when do I see Eoin Gleeson': 'appointments ActivityEndDate gt, StatusCode notequals',
  'who is my contact at Kilrush Biologics > send her an email': 'pick_one contacts list',
  'Show Aoife Brennan > send her a text': 'SMS contacts Aoife Brennan',
  'which deals did I lose': 'opportunities StatusCode equals LOST',
  'show my past appointments > follow up on the last one':
    'confirm_follow_up_type appointments Service plan for next year',
  'note that Kerrigan Cold Storage close early on Fridays': 'create accounts Note Kerrigan Cold Storage',
  'Show Ballymore Creamery > note that Mallow Creamery close early': 'create accounts Note Mallow Creamery',
  'Show task Return Gerard’s call > note that Mallow Creamery close early': 'create accounts Note Mallow Creamery',
  'Show Ballymore Creamery > note that Invoices are paid late': 'confirm_context accounts Note',
  'creamery accounts > my pipeline': 'opportunities list',
  'creamery accounts > Aoife Brennan': 'contacts Aoife Brennan',
  'creamery accounts > tomorrow': 'appointments ActivityStartDate between, StatusCode notequals',
  'phone the plant manager > Ronan Kerrigan': 'CALL contacts Ronan Kerrigan',
  'creamery accounts > xyzzy': 'pick_one accounts list',
  'call Mallow Creamery': 'CALL accounts Mallow Creamery',
  'create a task to bring samples to Mallow Creamery on friday':
    'confirm_commit tasks Bring samples to Mallow Creamery',
  'creamery accounts > hello > restart > hello > 2': 'prompt',
  'meetings with Eoin Gleeson': 'appointments ActivityEndDate gte',
  'create a task to buy milk > no, make it friday': 'confirm_commit tasks Buy milk',
  'my open opportunities > hello > 2': 'opportunities Loading bay doors, Midleton',
  'my open opportunities > over 50k': 'opportunities _userRelevantItems equals, StatusCode equals OPEN, Revenue gt',
  'my deals over 50k > under 100k': 'opportunities _userRelevantItems equals, Revenue lt, StatusCode equals OPEN',
  'my pipeline > over 100k': 'opportunities list',
  'Show Ballymore Creamery > their opportunities > over 50k': 'opportunities Revenue gt',
  'who is my next customer': 'appointments ActivityEndDate gt, StatusCode notequals',
  "Show today's meetings > when is the first one": 'requested_field appointments Freezer retrofit, site walk',
  'my open opportunities > actually call the second one': 'CALL contacts Róisín O’Sullivan',
  'meet Aoife Brennan on friday at 2': 'create appointments Meeting with Aoife Brennan',
  'meeting with Aoife Brennan on friday at 2 and remind me to ring Ronan Kerrigan on Monday':
    'create appointments Meeting with Aoife Brennan',
  'follow up > yes': 'pick_one appointments list',
  'follow up on my last visit > 1': 'confirm_follow_up_type appointments Service plan for next year',
  'follow up > no': '',
  'start my day': 'accounts list',
  'Show Ballymore Creamery > start my day > help': 'error BOT_UNKNOWN_HELP_CONTEXT',
  'start my day > 2': 'prompt',
  'creamery accounts > restart > 2': 'prompt',
  'show me my accounts': 'accounts list',
  'show my acounts': 'accounts list',
  'all contacts': 'contacts list',
  'creamery accounts': 'pick_one accounts list',
  'customers in Cork': 'accounts Type equals CUSTOMER',
  'accounts in Cork': 'pick_one accounts list',
  Kerrigan: 'accounts Kerrigan Cold Storage',
  Aoife: 'contacts Aoife Brennan',
  'who is Aoife Brennan': 'contacts Aoife Brennan',
  'who works at Kerrigan Cold Storage': 'contacts list',
  'objectives of Freezer retrofit, site walk': 'appointments ActivityObjectives Freezer retrofit, site walk',
  'notes of Ballymore Creamery': 'accounts Note Ballymore Creamery',
  'what is the phone number of Ballymore Creamery': 'requested_field accounts Ballymore Creamery',
  "what's the status of Freezer retrofit, Mallow plant": 'requested_field opportunities Freezer retrofit, Mallow plant',
  "Show Aoife Brennan > what's her email": 'requested_field contacts Aoife Brennan',
  'Show Ballymore Creamery > their contacts': 'contacts list',
  'Show Aoife Brennan > contacts at Kerrigan Cold Storage > call him': 'pick_one contacts list',
  "Mallow Creamery's deals > the first one": 'opportunities Loading bay doors, Mallow',
  'deals at Mallow Creamery > over 90k > the first one': 'opportunities Freezer retrofit, Mallow',
  'cancel my meeting tomorrow': 'edit appointments Reference visit',
  'Show task Return Gerard’s call > is it done': 'requested_field tasks Return Gerard’s call',
  'Show Ballymore Creamery > their opportunities > change its stage to proposal': 'pick_one opportunities list',
  'have I anything overdue': 'tasks DueDate lt, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'Show Ballymore Creamery > their opportunities over 50000': 'opportunities Revenue gt',
  'Show Ronan Kerrigan > what tasks has he got': 'tasks StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  'Show Ballymore Creamery > help': 'help_message',
  'overdue tasks > the first one': 'tasks Return Gerard’s call',
  'Show Ballymore Creamery > call the first one': 'CALL accounts Ballymore Creamery',
  'Show appointment Reference visit > who is the first one with': 'requested_field appointments Reference visit',
  'Show Ballymore Creamery > 2': 'display_message',
  'my open opportunities > 2': 'opportunities Loading bay doors, Midleton',
  'my open opportunities > 99': 'pick_one opportunities list',
  'creamery accounts > call the second one': 'CALL accounts Mallow Creamery',
  'creamery accounts > open the last one': 'accounts Clonmel Creamery',
  'creamery accounts > what is the phone number of number 2': 'requested_field accounts Mallow Creamery',
  'creamery accounts > add a note to the second one': 'create accounts Note Mallow Creamery',
  'the contacts of the creamery account > 2': 'contacts Siobhán Quirke',
  'creamery accounts > edit the first': 'edit accounts Ballymore Creamery',
  'creamery accounts > call the tenth one > call the second one': 'CALL accounts Mallow Creamery',
  'my open opportunities > email the third one': 'EMAIL contacts Oisín Hayes',
  'creamery accounts > 2 > 3': 'accounts Tramore Creamery',
  'my accounts > only the ones in Tramore > the last one': 'accounts Tramore Meats',
  'accounts in Limerick > 3 > their contacts > call the first one': 'CALL contacts Aisling O’Brien',
  'accounts in Limerick > 3 > their contacts > the second one': 'accounts Newcastle West Cold Stores',
  'call Aoife Brennan': 'CALL contacts Aoife Brennan',
  'phone the plant manager': 'pick_one contacts list',
  'call the bank': 'prompt_repeat contacts',
  'Show Aoife Brennan > text her': 'SMS contacts Aoife Brennan',
  'send an email to Aoife Brennan': 'EMAIL contacts Aoife Brennan',
  'smart list > accounts': 'did_you_mean accounts',
  'scan a business card': 'CARDSCAN',
  'create a task': 'create_field_input tasks',
  'remind me to buy milk tomorrow': 'confirm_commit tasks Buy milk',
  'jot down a task: buy milk, due Wednesday week': 'confirm_commit tasks Buy milk',
  'create a task to call the people at Kerrigan Cold Storage about the compressor':
    'confirm_commit tasks Call the people at Kerrigan Cold Storage about the compressor',
  'remind me that Una Power wants a call back': 'confirm_commit tasks Una Power wants a call back',
  'create a task to follow up with Helen Power after the 10th of January':
    'confirm_commit tasks Follow up with Helen Power after the 10th of January',
  'create a task > skip': 'create_field_input tasks',
  'create a task > cancel > yes': 'tasks',
  'create a task to buy milk > oh wait, never mind > yes': 'prompt',
  'note for Kerrigan Cold Storage: they close at noon on Fridays': 'create accounts Note Kerrigan Cold Storage',
  'Show Aoife Brennan > what is the phone number of Mallow Creamery > call them': 'CALL accounts Mallow Creamery',
  'Show Ballymore Creamery > any open deals there?': 'opportunities StatusCode equals OPEN',
  'show leads > 1 > who owns it': 'requested_field leads Blast freezing for Adare Ice Cream',
  'create an opportunity': 'create opportunities',
  'create something for Aoife Brennan': 'prompt',
  'create something for Aoife Brennan > a task': 'create_field_input tasks',
  'schedule a meeting with Aoife Brennan tomorrow at 10': 'create appointments Meeting with Aoife Brennan',
  'add a note to Ballymore Creamery': 'create accounts Note Ballymore Creamery',
  'Show Aoife Brennan > add a note to that deal in Midleton': 'pick_one opportunities list',
  'did anybody create a lead for Ennis Oysters': 'leads Controls for Ennis Oysters (not "create")',
  'should I schedule a visit with Gerard Hanley': 'appointments ActivityEndDate gte',
  'note on the heat recovery deal still house wait for the board':
    'create opportunities Note Heat recovery, still house',
  'accounts in Tralee > when was I last there': 'pick_one accounts list',
  'deals under 75k > and in March': 'opportunities Revenue lt, EffectiveDate between, StatusCode equals OPEN',
  'customers in Shannon': 'accounts Type equals CUSTOMER',
  'is there anything with Mallow Creamery this month': 'accounts Mallow Creamery (not "this month")',
  'any leads I havent qualified yet': 'leads StatusCode notequals',
  'deals that arent in negotiation': 'opportunities SalesStage notequals, StatusCode equals OPEN',
  'tasks for Gerard Hanley > the one in Dingle': 'pick_one tasks list',
  'is there a task for Dunmore Bakery > done': 'edit tasks Thank Seamus for the tour',
  'add a note to Ballymore Creamery saying they want a quote': 'create accounts Note Ballymore Creamery',
  'Show Ballymore Creamery > create a note': 'confirm_context accounts Note',
  'Show Freezer retrofit, Mallow plant > who is the contact > add a note to it': 'confirm_context opportunities Note',
  'Show Freezer retrofit, Mallow plant > show leads > change its stage to negotiation':
    'edit opportunities Freezer retrofit, Mallow plant',
  'I need a visit with Eoin Gleeson next Tuesday at 3': 'create appointments Visit with Eoin Gleeson',
  'Show appointment Reference visit > push it back to 4': 'edit appointments Reference visit',
  // A deal has the same name, but no time.
  'move the boning hall one to the 6th at 10': 'edit appointments Boning hall measurements',
  'the compressor exchange in store three is up to 70k': 'edit opportunities Compressor exchange, store 3',
  'create a task to buy milk > leave it, I have some > yes': 'prompt',
  "move tomorrow's meeting with Lough Derg to Friday 3pm": 'edit appointments Reference visit',
  "reschedule tomorrow's visit to Friday": 'edit appointments Reference visit',
  "edit today's visit > 2": 'edit appointments Compressor quote review',
  'move the meeting with Eoin Gleeson to Friday': 'edit appointments Reference visit',
  'add a note to the meeting with Eoin Gleeson': 'create appointments Note Reference visit',
  // The visit in October must not be the answer to questions about December.
  'did I visit Adare Dairies in December': 'appointments ActivityStartDate between',
  'did I visit Adare Dairies in December > and in October 2026': 'appointments ActivityStartDate between',
  'my Adare Dairies visits in December': 'appointments ActivityStartDate between',
  'reschedule the reference visit to Friday': 'edit appointments Reference visit',
  'edit Ballymore Creamery': 'edit accounts Ballymore Creamery',
  'edit an account > Ballymore Creamery': 'edit accounts Ballymore Creamery',
  'Show Ballymore Creamery > edit it': 'edit accounts Ballymore Creamery',
  'Show Freezer retrofit, Mallow plant > change its stage to won': 'edit opportunities Freezer retrofit, Mallow plant',
  'create a task to buy milk > Show appointment Reference visit > move it to friday':
    'edit appointments Reference visit',
  'create a task to buy milk > Show Ballymore Creamery > change their phone number': 'edit accounts Ballymore Creamery',
  'create a task to buy milk > Show appointment Reference visit > make it friday': 'confirm_commit tasks Buy milk',
  'Show Freezer retrofit, Mallow plant > move the close date to friday':
    'edit opportunities Freezer retrofit, Mallow plant',
  'Show Freezer retrofit, Mallow plant > how much is it':
    'requested_field opportunities Freezer retrofit, Mallow plant',
  'Show Freezer retrofit, Mallow plant > when does it close':
    'requested_field opportunities Freezer retrofit, Mallow plant',
  'Show Freezer retrofit, Mallow plant > who is the contact': 'contacts Aoife Brennan',
  'Show Freezer retrofit, Mallow plant > call him': 'CALL contacts Aoife Brennan',
  'Show Freezer retrofit, Mallow plant > notes': 'opportunities Note Freezer retrofit, Mallow plant',
  'Show Aoife Brennan > change their phone number': 'edit contacts Aoife Brennan',
  'Show Aoife Brennan > what does she do': 'requested_field contacts Aoife Brennan',
  'Show Aoife Brennan > where does she work': 'requested_field contacts Aoife Brennan',
  'Show Aoife Brennan > her account > call them': 'CALL accounts Ballymore Creamery',
  'Show Aoife Brennan > her account > call her': 'CALL contacts Aoife Brennan',
  'Show Aoife Brennan > Show appointment Reference visit > call him': 'CALL contacts Eoin Gleeson',
  'Show appointment Reference visit > move it to friday': 'edit appointments Reference visit',
  'Show appointment Reference visit > who is it with': 'requested_field appointments Reference visit',
  'Show appointment Reference visit > text her that I am late': 'SMS contacts Eoin Gleeson "I am late"',
  "Show appointment Reference visit > text him that I'm running ten minutes late":
    'SMS contacts Eoin Gleeson "I\'m running ten minutes late"',
  'Show Aoife Brennan > call her about the compressor for Ronan Kerrigan': 'CALL contacts Aoife Brennan',
  'Show Ballymore Creamery > their phone number': 'requested_field accounts Ballymore Creamery',
  'Show Ballymore Creamery > call him': 'pick_one contacts list',
  'Show Ballymore Creamery > call that account': 'CALL accounts Ballymore Creamery',
  'Show Ballymore Creamery > phone number': 'requested_field accounts Ballymore Creamery',
  'Show Ballymore Creamery > who works there': 'contacts list',
  'Show Ballymore Creamery > who do I know there': 'contacts list',
  'Show Ballymore Creamery > when did I last see them': 'callReports Site visit at Mallow',
  'last visit': 'appointments Service plan for next year',
  "what's on on Saturday now": 'appointments ActivityStartDate between, StatusCode notequals',
  'call the main contact at Shannon Valley Meats': 'CALL contacts Gerard Hanley',
  'show all cold leads': 'leads Rank equals COOL',
  'what was the last deal we lost > who was it with': 'requested_field opportunities Blast chiller, line 2',
  'when is the next team call > and the one after that':
    'appointments ActivityEndDate gt, StatusCode notequals, ActivityStartDate between',
  "what's on with Tralee Cider > just visits": 'appointments ActivityEndDate gte',
  'is there anything booked for the 20th of January': 'appointments ActivityStartDate between, StatusCode notequals',
  "next week's tasks": 'tasks DueDate between, StatusCode in NOT_STARTED,IN_PROGRESS,ON_HOLD',
  "what's the plan for next week": 'appointments ActivityStartDate between, StatusCode notequals',
  'lost deals > from the last quarter': 'opportunities StatusCode equals LOST, EffectiveDate between',
  'deals of Sinéad Harrington > the cold room': 'opportunities Cold room on the pier',
  'when was the last time I was in with Kinsale Poultry': 'appointments Service talk',
  'what came in from the trade fair': 'leads SourceCode equals FAIR',
  "what's next > the one after": 'appointments ActivityEndDate gt, StatusCode notequals, ActivityStartDate between',
  'what time do I finish tomorrow': 'appointments ActivityStartDate between, StatusCode notequals',
  'find the quality manager in Ballymore Creamery': 'contacts Ciara Hurley',
  'leads in Dingle > the first one > is it hot': 'requested_field leads Controls for Dingle Farmhouse Cheese',
  "where's my 2 o'clock": 'appointments ActivityStartDate lte, ActivityEndDate gt, StatusCode notequals',
  'lost deals > since October': 'opportunities StatusCode equals LOST, EffectiveDate gte',
  'buyers in Cork': 'contacts list',
  'any deals over 150k > who am I dealing with there': 'contacts Gerard Hanley',
  'what deals did I open last month': 'opportunities CreationDate between, StatusCode equals OPEN',
  'my last 3 visits': 'appointments ActivityStartDate lte, StatusCode notequals',
  "what's next > and after that": 'appointments ActivityEndDate gt, StatusCode notequals, ActivityStartDate between',
  'contacts at Killarney Mills > email the managing director': 'EMAIL contacts Siobhán Twomey',
  'contacts at Killarney Mills > do we have any deals there': 'opportunities Freezer retrofit, Killarney',
  'biggest deal > when did I last see them': 'appointments ActivityStartDate lte',
  'when is the team call': 'pick_one appointments list',
  'Show Ballymore Creamery > what are they worth': 'requested_field accounts Ballymore Creamery',
  'Show Ballymore Creamery > remind me to call them tomorrow': 'confirm_commit tasks Call Ballymore Creamery',
  'Show Ballymore Creamery > open it': 'accounts Ballymore Creamery',
  'Show task Return Gerard’s call > show leads': 'leads list',
  'Show Ronan Kerrigan > Show task Return Gerard’s call > his deals': 'opportunities list',
  'Show Ballymore Creamery > thanks!': 'display_message',
  'Show Ballymore Creamery > next appointment with them': 'appointments ActivityEndDate gt, StatusCode notequals',
  'Show task Return Gerard’s call > set its priority to high': 'edit tasks Return Gerard’s call',
  'Show task Return Gerard’s call > mark it as done': 'edit tasks Return Gerard’s call',
  'Show task Return Gerard’s call > move it to friday': 'edit tasks Return Gerard’s call',
  'Show task Return Gerard’s call > when is it due': 'requested_field tasks Return Gerard’s call',
  'phone the plant manager > 1': 'CALL contacts Aoife Brennan',
  'Show appointment Reference visit > follow up > yes': 'error BOT_INVALID_FOLLOWUP_APPT_CONTEXT',
  'follow up': 'pick_one appointments list',
  yes: 'prompt',
  no: 'prompt',
  '2': 'prompt',
  xyzzy: 'prompt',
  'xyzzy > Aoife Brennan': 'contacts Aoife Brennan',
  hello: 'prompt',
  'hello > tomorrow?': 'appointments ActivityStartDate between, StatusCode notequals',
  'create a task to buy milk > no, forget about it > yes': 'prompt',
  'create a task to buy milk > ah, forget it > yes': 'prompt',
  'Show Aoife Brennan > and send her a text that I will be ten minutes late':
    'SMS contacts Aoife Brennan "I will be ten minutes late"',
  'creamery accounts > give me number of second one': 'requested_field accounts Mallow Creamery',
  'Show appointment Reference visit > who with?': 'requested_field appointments Reference visit',
  'thanks!': 'display_message',
  'you are useless!!!': 'prompt',
  'delete Ballymore Creamery': 'display_message accounts Ballymore Creamery',
  'delete all my tasks': 'error BOT_UNSUPPORTED_REQUEST',
  what: 'prompt',
  سمير: 'prompt',
  '👍': 'prompt',
  "accounts'; DROP TABLE accounts; --": 'prompt_repeat accounts',
  '<img src=x onerror=alert(1)>': 'prompt',
  // Questions that a list doesn't answer
  'which towns have I no customers in': 'prompt (not "towns")',
  'do I have more customers in Cork or Kerry': 'prompt (not "more") (not "Kerry")',
  'which customers are unhappy': 'prompt (not "unhappy")',
  'accounts in Cork > is the first one in Kerry': 'requested_field accounts Ballymore Creamery',
  'open deals > is the second one over 50k': 'requested_field opportunities Loading bay doors, Midleton',
  'open deals > is the last one profitable': 'opportunities Compressor exchange, Cahir (not "profitable")',
  'is Kerrigan Cold Storage an A account': 'requested_field accounts Kerrigan Cold Storage',
  'is my next appointment in Limerick': 'requested_field appointments Reference visit',
  'deals by stage': 'prompt (not "by stage")',
  'my five biggest customers > which of them are in Clare': 'prompt_repeat accounts',
  'deals closing in January > how much of that is in Cork > and how much in Kerry':
    'opportunities EffectiveDate between, StatusCode equals OPEN (total)',
  'which account has the highest credit limit': 'requested_field accounts Shannon Valley Meats',
  'customers in Kerry > which has the most employees': 'requested_field accounts Tralee Cider',
  'prospects with open deals > which one has the biggest deal': 'accounts Type equals PROSPECT, PartyId in',
  'which accounts have no contacts': 'prompt (not "have no contacts")',
  'accounts in Cahir > which of them have open deals > the first one': 'accounts Cahir Bacon Company',
  'quality managers at Thurles Distillery > who else works there': 'contacts list',
  'open deals for Kerry': 'opportunities StatusCode equals OPEN',
  'show Kerrigan Cold Storage > does it have open deals': 'opportunities StatusCode equals OPEN',
};

test('utterances lead to the expected result or to a question, and never write anything', async () => {
  // Late enough for the day's appointments to be over.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(21, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const outcomes: Record<string, string> = {};
  for (const conversation of Object.keys(conversations)) {
    await state.store.dispatch(bot.deleteChat());
    for (const utterance of conversation.split(' > ')) outcomes[conversation] = await outcomeOf(utterance);
  }
  expect(outcomes).toEqual(conversations);
  expect(writes()).toEqual([]);
});
