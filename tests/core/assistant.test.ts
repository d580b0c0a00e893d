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

test('a task is written once, when the user says so, with what was said', async () => {
  const question = await say('Create a task to call Kerrigan tomorrow at three');
  expect(question.userAction?.type).toBe('confirm_commit');
  expect(writes()).toEqual([]);
  const saved = await say('yes');
  expect(saved.userAction).toMatchObject({ message: 'Create issued' });
  await say('yes');
  expect(writes().map(({ body }) => body)).toEqual([
    expect.objectContaining({ Subject: 'Call Kerrigan', DueDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) }),
  ]);
});

test.each([
  ['create a contact', 'Ballymore Creamery'],
  ['create a contact for Ballymore Creamery', 'Ballymore Creamery'],
  ['create a contact for Adare Dairies', undefined],
])('after talk of an account, "%s" belongs to %s', async (utterance, account) => {
  await say('Show Ballymore Creamery');
  expect((await say(utterance)).getRows()?.rows[0]?.get('AccountName')).toBe(account);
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

test.each([
  ['Show Ballymore Creamery', { resource: 'accounts' }],
  ['what is the phone number of Ballymore Creamery', { userAction: { type: 'requested_field', field: 'PhoneNumber' } }],
  ['overdue tasks', { resource: 'tasks', responseType: { savedSearchName: 'My overdue tasks' } }],
  ['next appointment', { resource: 'appointments', responseType: { type: 'dynamic_params' } }],
  ['my pipeline', { resource: 'opportunities', responseType: { type: 'predefined_query' } }],
  ['call Aoife Brennan', { resource: 'contacts', deviceAction: { action: 'CALL' } }],
  ['email Aoife Brennan', { deviceAction: { action: 'EMAIL' } }],
  ['create an opportunity', { userAction: { type: 'create', resource: 'opportunities' } }],
  ['create a contact for Ballymore Creamery', { userAction: { type: 'create', resource: 'contacts' } }],
  // Nothing that is not understood may end in anything but a question.
  ['xyzzy', { userAction: { type: 'prompt' } }],
  ['call the bank', { userAction: { type: 'prompt_repeat' } }],
  ["show accounts'; DROP TABLE accounts; --", { userAction: { type: 'prompt_repeat' } }],
  ['yes', { userAction: { type: 'prompt' } }],
])('%s', async (utterance, expected) => {
  expect(await say(utterance)).toMatchObject(expected);
  expect(writes()).toEqual([]);
});
