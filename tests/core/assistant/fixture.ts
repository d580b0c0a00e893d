/*
 * Prepares a signed-in phone for the tests of the assistant and wraps the calls that these tests
 * repeat. A hook connects, installs providers and form layouts, signs in, and leaves the phone in
 * a shared variable, so helpers that read it work only once a test has begun. A sentence is
 * interpreted by the server's assistant, turned into JSON, parsed again and processed by the bot,
 * and further helpers reduce the result to names, times or one line of text. Others commit rows
 * through the store, move the clock, make a script fail, or write to the server without the phone.
 */
import { botResourceEntityMapping } from 'definition';
import { beforeEach, onTestFinished, vi } from 'vitest';
import { actions, bot, type model, screens, scripting, state, util, webstore } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from '../support.ts';

/**
 * Assigned again before each test. Importers see the current phone because an ES import is a live
 * binding, but a copy taken while a test file loads would stay undefined.
 */
export let signedIn: SignedInPhone;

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
/**
 * The keys are the resource names that getLayout receives. A resource without an entry gets a
 * layout with no items, not an error.
 */
const forms: Readonly<Record<string, readonly object[]>> = {
  contacts: [field('WorkPhoneNumber'), field('MobileNumber')],
  callReports: [field('AccountName', account)],
  tasks: [subject, date('DueDate'), choice('StatusCode'), choice('PriorityCode')],
  accounts: [field('OrganizationName'), field('CreditLimit', { type: 'number' }), choice('IndustryCode')],
  appointments: [
    subject,
    date('ActivityStartDate', 'datetime'),
    date('ActivityEndDate', 'datetime'),
    choice('StatusCode'),
  ],
  opportunities: [
    choice('StatusCode'),
    choice('SalesStage', 'Stage'),
    field('Revenue', { type: 'number' }),
    field('WinProb', { type: 'number' }),
    date('EffectiveDate'),
  ],
};

/** Signs in before each test of the calling file. Every test file has to call it, because they can share this module. */
export function signInBeforeEachTest(): void {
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
}

/** The engine gets the assistant service's interpretation of an utterance as JSON. */
export const say = (utterance: string) => bot.process(JSON.parse(analyze(utterance)));
/**
 * The result stays a string because receive() puts it into a message as it is, while say() parses
 * it first.
 */
export const analyze = (utterance: string) => JSON.stringify(signedIn.server.assistant.interpret(utterance));

export type Result = Awaited<ReturnType<typeof say>>;

/**
 * A result without a collection of rows gives an empty array, just like one with an empty
 * collection.
 */
export const namesIn = (result: Result) =>
  (result.getRows()?.rows ?? []).map((row) => row.getPrimaryDisplayAttributeName());

/**
 * The pattern isn't anchored at its end, so requests for a single activity or for something below
 * it count as well.
 */
export const writes = () =>
  signedIn.server.requests.all.filter(
    ({ method, path }) => method !== 'GET' && /\/resources\/latest\/activities/.test(path),
  );

/** Sets the time to the evening, when there's only one next appointment. */
export function skipTo(hours: number, minutes = 0): void {
  // Only Date is faked, so real timers keep running and awaited calls can finish. The faked time
  // stands still, and setHours keeps the current seconds: at 14:05:30, skipTo(21) gives 21:00:30.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(hours, minutes) });
  // This needs a running test, and restores the clock even if that test fails.
  onTestFinished(() => void vi.useRealTimers());
}
export const skipToEvening = (): void => skipTo(21);

/**
 * A date without a time, such as 2040-03-05, is parsed as midnight UTC. A missing value becomes
 * NaN.
 */
export const timesIn = (result: Result, name = 'ActivityStartDate') =>
  (result.getRows()?.rows ?? []).map((row) => Date.parse(String(row.get(name))));

/**
 * With no values, this only commits the row as it is, which saveAppointment() relies on.
 */
export const change = (row: model.Row, values: Readonly<Record<string, unknown>>) => {
  for (const [name, value] of Object.entries(values)) row.put(name, value);
  return state.store.dispatch(actions.commitRow('form', { objectName: row._getResourceName() }, row));
};

/** Saves the new appointment in a form, as the user does. */
/** Lets the scripts of the next changed field refuse its new value. */
export function refuseNextChange(message: string): void {
  const refusal = new util.ScriptError(util.VKCoreErrorCode.INVALID_REQUEST, message);
  // Taken before the spy replaces it, so that the mock below calls the real function and not
  // itself.
  const { getScriptProcessor } = scripting.ScriptProcessorFactory;
  const getProcessor = vi.spyOn(scripting.ScriptProcessorFactory, 'getScriptProcessor');
  // Only the next processor refuses. It is a real one apart from its process method, and later
  // calls reach the original function again.
  getProcessor.mockImplementationOnce((...context) =>
    Object.assign(getScriptProcessor(...context), { process: () => Promise.reject(refusal) }),
  );
  // A refusal that no change has used up would otherwise hit the next test.
  onTestFinished(() => getProcessor.mockRestore());
}

export async function saveAppointment(form: Result): Promise<void> {
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', form.getRows()));
}

/** Sends an answer of the assistant service to the chat, as the app does. */
export const receiveText = (payload: string | undefined) => {
  const channelExtensions = { payload, settings: JSON.stringify({ enableConvCreates: true }) };
  // A rejection is swallowed, so callers have to judge the effect by something else, such as
  // messagesInChat().
  return state.store
    .dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }))
    .catch(() => {});
};
export const receive = (utterance: string) => receiveText(analyze(utterance));
export const messagesInChat = () =>
  (state.store.getState().bot.messages?.data ?? []).filter((message) => message instanceof bot.BotMessage);

/**
 * Describes a result in one line: the action or question, the type of the records, and their names or search
 * conditions.
 */
export function describe(result: Result): string {
  const { userAction, resource, child, responseType, deviceAction, omittedWords = [] } = result;
  const params = responseType instanceof bot.DynamicParamsResponseType ? (responseType.dynamicParams ?? []) : [];
  const names = namesIn(result);
  // A single name stands for itself, several become "list", and none leaves undefined, which the
  // filter below drops.
  const match = names.length > 1 ? 'list' : names[0];
  const conditions = params.map(({ id, operator }) => `${id} ${operator}`).join(', ');
  // Conditions take precedence over names. A call to one contact reads "CALL contacts Aoife
  // Brennan".
  const parts = [deviceAction?.action, userAction?.type, resource, child, conditions || match];
  const omissions = omittedWords.map((words) => `, not limited to ${words}`);
  return parts.filter(Boolean).join(' ') + omissions.join('');
}

/**
 * Errors become text, too, so a test can compare any outcome as a string. Object() keeps
 * Reflect.get from throwing if the error is a primitive value.
 */
export const outcomeOf = (utterance: string) =>
  say(utterance).then(describe, (error: unknown) => `error ${Reflect.get(Object(error), 'errorCode')}`);

/**
 * This bypasses the phone, which isn't told about the change. Since fetch also fulfils for HTTP
 * errors, a refused request doesn't reject here.
 */
export const send = (method: string, path: string, body: object) =>
  fetch(`${signedIn.server.url}/crmRestApi/resources/latest/${path}`, {
    method,
    headers: { ...signInHeaders, 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
