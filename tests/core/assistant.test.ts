import { understand } from 'crm-server';
import { botResourceEntityMapping } from 'definition';
import { beforeEach, expect, test, vi } from 'vitest';
import { bot, screens, webstore } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

let signedIn: SignedInPhone;

const field = (name: string, more = {}) => ({ name, label: name, type: 'string', rawDisplayType: 'text', ...more });
const forms: Readonly<Record<string, readonly object[]>> = {
  tasks: [field('Subject', { mandatory: true }), field('DueDate', { type: 'date', rawDisplayType: 'date' })],
};

beforeEach(async () => {
  signedIn = await connect();
  const { runtime } = signedIn;
  runtime.fill(bot.entityMappingProvider, { getBotResourceEntityMapping: async () => botResourceEntityMapping });
  runtime.fill(bot.conversationalResources, () => ['tasks']);
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider({
    getLayout: async (resource) => [{ items: forms[resource] ?? [] }],
    getChildLayout: async () => [],
    getDataVisualizationConfigDescribe: async () => undefined,
  });
  await signIn();
  webstore.WebStoreFactory.getLocalStore().set('createConversationEnabled', true);
});

/** What the assistant service makes of an utterance reaches the engine as text. */
const say = (utterance: string) => bot.process(JSON.parse(JSON.stringify(understand(utterance))));

type Result = Awaited<ReturnType<typeof say>>;

const namesIn = (result: Result) => (result.getRows()?.rows ?? []).map((row) => row.getPrimaryDisplayAttributeName());

const writes = () =>
  signedIn.server.requests.all.filter(
    ({ method, path }) => method !== 'GET' && /\/resources\/latest\/activities/.test(path),
  );

test('a list is searched, one is chosen by its number, and what belongs to it is found', async () => {
  const list = await say('Show me creamery accounts');
  expect(list.userAction).toMatchObject({ type: 'pick_one', startIndex: 1, endIndex: namesIn(list).length });
  const [, second] = namesIn(list);
  expect(namesIn(await say('2'))).toEqual([second]);
  const contacts = await say('their contacts');
  expect(contacts).toMatchObject({ resource: 'contacts', parentRecordName: second });
  expect(contacts.getRows()?.rows.every((row) => row.get('AccountName') === second)).toBe(true);
});

test('a record that was mentioned half a day ago is not what "their" means', async () => {
  await say('Show Ballymore Creamery');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + (12 * 60 + 1) * 60_000 });
  try {
    expect((await say('their contacts')).userAction?.type).toBe('prompt');
  } finally {
    vi.useRealTimers();
  }
});

test('without an appointment ahead, the next one is none of those that are over', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 365 * 24 * 60 * 60_000 });
  try {
    const result = await say('next appointment');
    expect([result.userAction, namesIn(result)]).toEqual([undefined, []]);
  } finally {
    vi.useRealTimers();
  }
});

test('a task is written once, when the user says so, with what was said', async () => {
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
  ['create a contact for Nobody & Sons', undefined],
])('after talk of an account, "%s" belongs to %s', async (utterance, account) => {
  await say('Show Ballymore Creamery');
  expect((await say(utterance)).getRows()?.rows[0]?.get('AccountName')).toBe(account);
});

test('an appointment begins when and with whom it was asked for', async () => {
  const row = (await say('Schedule a meeting with Aoife Brennan tomorrow at 10 about the compressor')).getRows()
    ?.rows[0];
  const today = new Date();
  const start = new Date(today.getFullYear(), today.getMonth(), today.getDate() + 1, 10).getTime();
  const times = ['ActivityStartDate', 'ActivityEndDate'].map((name) => Date.parse(String(row?.get(name))));
  expect(times).toEqual([start, start + 60 * 60_000]);
  expect([row?.get('Subject'), row?.get('PrimaryContactName')]).toEqual(['The compressor', 'Aoife Brennan']);
});

test('a short note for a task that was found is read back, and saved, as it was said', async () => {
  await say('Show task Return Gerard’s call');
  await say('add a note');
  expect((await say('yes')).userAction).toMatchObject({ type: 'create_field_input', field: 'NoteTxt' });
  expect((await say('Okay')).userAction).toMatchObject({ type: 'confirm_commit', fields: [{ value: 'Okay' }] });
  await say('yes');
  const sent = signedIn.server.requests.all.filter(({ method }) => method !== 'GET').at(-1);
  expect(JSON.stringify(sent?.body)).toContain(`"NoteTxt":"${btoa('Okay')}"`);
});

test('two refusals end a new record, and nothing is sent', async () => {
  expect((await say('Create a task')).userAction).toMatchObject({ type: 'create_field_input', field: 'Subject' });
  expect((await say('Send the price list')).userAction?.type).toBe('confirm_commit');
  expect((await say('no')).userAction?.type).toBe('confirm_commit_create_no_response');
  expect((await say('no')).responseType).toMatchObject({ messageId: 'CANCEL_TRANSACTION' });
  await say('yes');
  expect(writes()).toEqual([]);
});

test('numbers that are not in the list are asked about again, and then no more', async () => {
  await say('Show me creamery accounts');
  for (const repeatCount of [1, 2]) {
    expect((await say('99')).userAction).toMatchObject({ type: 'pick_one', invalid: true, repeatCount });
  }
  await expect(say('99')).rejects.toThrow('Unable to select a row');
});

/** In a line: what the phone does or is asked, of which records, and which were found or by what they are looked for. */
function describe(result: Result): string {
  const { userAction, resource, child, responseType, deviceAction } = result;
  const params = responseType instanceof bot.DynamicParamsResponseType ? (responseType.dynamicParams ?? []) : [];
  const names = namesIn(result);
  const found = names.length > 1 ? 'list' : names[0];
  const by = params.map(({ id, operator }) => `${id} ${operator}`).join(', ');
  const parts = [deviceAction?.action, userAction?.type, resource, child, by || found];
  return parts.filter(Boolean).join(' ');
}

const outcomeOf = (utterance: string) =>
  say(utterance).then(describe, (error: unknown) => `error ${Reflect.get(Object(error), 'errorCode')}`);

/** Each begins a talk of its own. What is said before ">" leads to it. */
const talks: Readonly<Record<string, string>> = {
  'what do I have today': 'appointments ActivityStartDate between',
  tomorrow: 'appointments ActivityStartDate between',
  'what do I have today > and tomorrow?': 'appointments ActivityStartDate between',
  'Show me my meetings today.': 'appointments ActivityStartDate between',
  'anything on friday?': 'appointments ActivityStartDate between',
  'next appointment': 'appointments ActivityEndDate gt',
  "what's next": 'appointments ActivityEndDate gt',
  'my open deals over 50k': 'opportunities _userRelevantItems equals, StatusCode equals, Revenue gt',
  'what closes this month': 'opportunities EffectiveDate between',
  'opportunities closing next quarter over 50000': 'opportunities EffectiveDate between, Revenue gt',
  'which deals close next week': 'opportunities EffectiveDate between',
  'Tasks due before Friday': 'tasks DueDate lt',
  'tasks due by friday': 'tasks DueDate lte',
  'overdue tasks': 'tasks Return Gerard’s call',
  'my open opportunities': 'opportunities list',
  'my pipeline': 'opportunities list',
  'start my day': 'accounts list',
  'show me my accounts': 'accounts list',
  'show my acounts': 'accounts list',
  'all contacts': 'contacts list',
  'creamery accounts': 'pick_one accounts list',
  'customers in Cork': 'pick_one accounts list',
  Kerrigan: 'accounts Kerrigan Cold Storage',
  Aoife: 'contacts Aoife Brennan',
  'who is Aoife Brennan': 'contacts Aoife Brennan',
  'who works at Kerrigan Cold Storage': 'pick_one contacts list',
  'objectives of Freezer retrofit, site walk': 'appointments ActivityObjectives Freezer retrofit, site walk',
  'notes of Ballymore Creamery': 'accounts Note Ballymore Creamery',
  'what is the phone number of Ballymore Creamery': 'requested_field accounts Ballymore Creamery',
  "what's the status of Freezer retrofit, Mallow plant": 'requested_field opportunities Freezer retrofit, Mallow plant',
  "Show Aoife Brennan > what's her email": 'requested_field contacts Aoife Brennan',
  'Show Ballymore Creamery > their contacts': 'contacts list',
  'Show Ballymore Creamery > their opportunities over 50000': 'opportunities Freezer retrofit, Mallow plant',
  'Show Ballymore Creamery > help': 'help_message',
  'my open opportunities > 2': 'opportunities Loading bay doors, Midleton',
  'my open opportunities > 99': 'pick_one opportunities list',
  'creamery accounts > 2 > 3': 'accounts Tramore Creamery',
  'call Aoife Brennan': 'CALL contacts Aoife Brennan',
  'phone the plant manager': 'pick_one contacts list',
  'call the bank': 'prompt_repeat contacts',
  'Show Aoife Brennan > text her': 'SMS contacts Aoife Brennan',
  'send an email to Aoife Brennan': 'EMAIL contacts Aoife Brennan',
  'smart list > accounts': 'did_you_mean accounts',
  'scan a business card': 'CARDSCAN',
  'create a task': 'create_field_input tasks',
  'remind me to buy milk tomorrow': 'confirm_commit tasks Buy milk',
  'create a task to call the people at Kerrigan Cold Storage about the compressor':
    'confirm_commit tasks Call the people at Kerrigan Cold Storage about the compressor',
  'create a task > skip': 'create_field_input tasks',
  'create a task > cancel > yes': 'tasks',
  'create an opportunity': 'create opportunities',
  'create something for Aoife Brennan': 'prompt',
  'create something for Aoife Brennan > a task': 'create_field_input tasks',
  'schedule a meeting with Aoife Brennan tomorrow at 10': 'create appointments',
  'add a note to Ballymore Creamery': 'create accounts Note Ballymore Creamery',
  'Show Ballymore Creamery > create a note': 'confirm_context accounts Note',
  "move tomorrow's meeting with Lough Derg to Friday 3pm": 'edit appointments Reference visit',
  'reschedule the reference visit to Friday': 'edit appointments Reference visit',
  'edit Ballymore Creamery': 'edit accounts Ballymore Creamery',
  'Show Ballymore Creamery > edit it': 'edit accounts Ballymore Creamery',
  'Show appointment Reference visit > follow up > yes': 'error BOT_INVALID_FOLLOWUP_APPT_CONTEXT',
  'follow up': 'pick_one appointments list',
  yes: 'prompt',
  no: 'prompt',
  '2': 'prompt',
  xyzzy: 'prompt',
  'xyzzy > Aoife Brennan': 'contacts Aoife Brennan',
  hello: 'prompt',
  'thanks!': 'prompt',
  'you are useless!!!': 'prompt',
  'delete Ballymore Creamery': 'error BOT_UNSUPPORTED_REQUEST',
  'delete all my tasks': 'error BOT_UNSUPPORTED_REQUEST',
  what: 'prompt',
  سمير: 'prompt',
  '👍': 'prompt',
  "accounts'; DROP TABLE accounts; --": 'prompt_repeat accounts',
  '<img src=x onerror=alert(1)>': 'prompt',
};

test('what users say leads to what they want, or to a question, and never to a write', async () => {
  const outcomes: Record<string, string> = {};
  for (const talk of Object.keys(talks)) {
    bot.BotConversationHandler.getInstance().resetConversation();
    bot.BotCreateConversationHandler.getInstance().resetConversation(true);
    bot.BotContextManager.getInstance().resetContext();
    bot.BotMultiRowContextHandler.getInstance().resetContext();
    for (const utterance of talk.split(' > ')) outcomes[talk] = await outcomeOf(utterance);
  }
  expect(outcomes).toEqual(talks);
  expect(writes()).toEqual([]);
});
