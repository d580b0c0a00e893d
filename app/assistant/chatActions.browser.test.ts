import { beforeEach, expect, test, vi } from 'vitest';
import { bot, model } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import type { BotMessageItem, BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import type { Values } from '../templates/record.ts';
import { assistantForm } from '../templates/suggestions/assistantHandover.ts';
import { describeAnswer } from './answers.ts';
import { ChatActions } from './chatActions.ts';

const Type = bot.BotUserActionType;
const app = useOfflineApp();
let router: VkRouter;
let chat: ChatActions;
let messages: (readonly (string | undefined)[])[];
let events: BotMessageItem[];
let isAssistantReachable: boolean;

beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  router = VkRouter.getInstance();
  messages = [];
  events = [];
  isAssistantReachable = true;
  chat = new ChatActions({
    stateId: 'chat',
    // Read anew at each call, so a test can make the assistant unreachable halfway through.
    canAsk: () => isAssistantReachable,
    // The first word is what the assistant receives, the second is what the chat displays.
    say: (...words) => void messages.push(words),
    addEntry: (entry) => void events.push(entry),
    stopReadOut: () => {},
    keepScrollPosition: () => {},
  });
});
async function createRows(type: string, values: Values): Promise<model.CollectionOfRows> {
  return Object.assign(new model.CollectionOfRows(), { rows: [await sampleRecord(type, values)] });
}

const answer = (facts: Partial<bot.BotMessage>) => Object.assign(new bot.BotMessage(), { isBot: true, ...facts });
/**
 * The handlers are called directly, so only the detail matters, not the name of the event.
 */
const event = <Detail>(detail: Detail) => new CustomEvent('tap', { detail });
const getCurrentScreen = () => router.getCurrentVisit();

test("sends the number of a tapped card, and shows the record's name in the chat", async () => {
  const rows = await createRows('accounts', { PartyId: 2, OrganizationName: 'Mallow Creamery' });
  const tap = { itemKey: { name: 'PartyId', value: 2 }, related: { name: 'accounts' }, row: rows.rows[0] };
  // The two events count differently: index 1 counts from 0 and index 2 below counts from 1, yet
  // both mean the second card and send "2". An index of -1 belongs to no card in the list, so
  // nothing is sent.
  chat.gotoSummary(event({ ...tap, drillDown: false, index: 1 }));
  chat.cardSelected(event({ ...tap, index: 2 }));
  chat.gotoSummary(event({ ...tap, drillDown: false, index: -1 }));
  expect(messages).toEqual([
    ['2', 'Mallow Creamery'],
    ['2', 'Mallow Creamery'],
  ]);
});

test("starts a call only once, with the record's first phone number", async () => {
  // The attributes of the action are tried in their order, and the mobile number is the one that
  // gets called. Characters that can't be dialed are dropped: "+353 87 1?x" becomes +353871.
  const rows = await createRows('contacts', { PartyId: 3, WorkPhoneNumber: '', MobileNumber: '+353 87 1?x' });
  const deviceAction = Object.assign(new bot.BotDeviceAction('CALL'), {
    attributes: ['WorkPhoneNumber', 'MobileNumber'],
  });
  const call = answer({ resourceName: 'contacts', rows, deviceAction });
  const notice = answer({ userAction: new bot.MessageUserAction(Type.DISPLAY_MESSAGE) });
  // The same call is passed three times, once followed by a notice, as happens whenever the list
  // of messages changes. It must not be dialed again.
  for (const messages of [[call], [call, notice], [call]]) chat.actOnNewest(messages);
  await expect.poll(() => app.phone.links.opened).toEqual(['tel:+353871']);

  // The chat is opened again, and then another person is called.
  const reopened = new ChatActions(chat.chat);
  // A new instance doesn't know what the earlier one has dialed, but a call that is already there
  // when the chat opens must not be repeated.
  reopened.actOnNewest([call]);
  const other = await createRows('contacts', { MobileNumber: '112' });
  // This call is added after the opening, so it counts as new and is dialed.
  reopened.actOnNewest([call, answer({ rows: other, deviceAction })]);
  await expect.poll(() => app.phone.links.opened).toEqual(['tel:+353871', 'tel:112']);
});

test('a call from a card makes its person the selected one', async () => {
  const rows = await createRows('contacts', { PartyId: 3, MobileNumber: '112' });
  const [row] = rows.rows;
  const action = { name: 'call', value: 'CALL', icon: 'phone', label: 'Call', type: 'regular' } as const;
  const contacts = { name: 'contacts' };
  chat.primaryActionHandler(event({ action, row, itemKey: { name: 'PartyId', value: 3 }, related: contacts }));
  // The selection is kept in a context shared by the whole app, not in ChatActions, so it is
  // checked there.
  expect(bot.BotContextManager.getInstance().getContext()?.response).toMatchObject({
    resource: 'contacts',
    deviceAction: { action: 'CALL' },
  });
});

// The texts must be percent-encoded: a bare "&" would end the body and start another parameter of
// the link. The number serves as the address of the emails too, as only the form of the link
// matters here.
test.each([
  ['SMS', { text: 'Late & sorry' }, 'sms:112?body=Late%20%26%20sorry'],
  ['EMAIL', { text: 'Late & sorry' }, 'mailto:112?body=Late%20%26%20sorry'],
  ['EMAIL', { subject: 'The quote' }, 'mailto:112?subject=The%20quote'],
])('a message of the type %s opens with %j', async (action, texts, link) => {
  const rows = await createRows('contacts', { MobileNumber: '112' });
  const details = { attributes: ['MobileNumber'], ...texts };
  chat.actOnNewest([answer({ rows, deviceAction: Object.assign(new bot.BotDeviceAction(action), details) })]);
  await expect.poll(() => app.phone.links.opened).toEqual([link]);
});

test.each(['CALL', 'SMS', 'EMAIL'])('the action %s does nothing if the person refuses contact', async (action) => {
  const deviceAction = Object.assign(new bot.BotDeviceAction(action), { attributes: ['MobileNumber'] });
  const contact = async (values: Values) =>
    answer({ resourceName: 'contacts', rows: await createRows('contacts', values), deviceAction });
  const refused = await contact({ MobileNumber: '112', DoNotContactFlag: true });
  // The chat explains why nothing happens, as the user would otherwise wait for a call.
  expect((await describeAnswer(refused)).text).toContain('doesn’t want to be contacted this way');
  chat.actOnNewest([refused]);
  // That nothing opens can't be polled for. The second person can be contacted, so waiting for
  // that link also shows that the refused one hasn't been opened before it.
  chat.actOnNewest([refused, await contact({ MobileNumber: '113' })]);
  await expect.poll(() => app.phone.links.opened).toEqual([expect.stringContaining('113')]);
});

// The columns are whether the record can be changed, the child to create, the screen that should
// open, and the number of entries added to the chat.
test.each([
  [false, 'Note', undefined, 1],
  [true, 'Note', 'note', 0],
  [true, undefined, 'edit', 0],
])(
  'opens a form only if the record can be changed (updatable: %s, child: %s, form: %s)',
  async (UpdateFlag, child, state, errors) => {
    const rows = await createRows('accounts', { PartyId: 2, UpdateFlag });
    const userAction = Object.assign(new bot.CreateUserAction(Type.CREATE), { resource: 'accounts', child });
    chat.actOnNewest([answer({ rows, userAction })]);
    await expect.poll(() => getCurrentScreen()?.name).toBe(state);
    // Either the chat gets an entry and no form is prepared, or the form receives the very rows of
    // the message and the chat stays as it is.
    expect([events.length, assistantForm.peek()?.rows]).toEqual([errors, errors ? undefined : rows]);
  },
);

test('sends answers only while the assistant can be reached, but always opens forms', async () => {
  // Every post fails as it would without a connection, and the test continues, so a failure must
  // not escape from the handler.
  const post = vi.spyOn(bot.BotPostbackActionHandler, 'process').mockRejectedValue(new Error('offline'));
  const rows = await createRows('tasks', { Subject: 'Call' });
  const press = (option: BotOption) => chat.displayListSelected(event(option));
  const payload = { type: 'stopTip', showTip: 'note' };
  // An option without a payload is sent as its label, as if the user had said it. One with a
  // payload is posted instead and adds no words to the chat.
  press({ label: 'Skip', type: 'skip' });
  press({ label: 'No', type: 'confirmCreateAfterNoResponse', confirmResponse: false, payload });
  await expect.poll(() => post.mock.calls).toEqual([[payload]]);
  expect([messages, getCurrentScreen()]).toEqual([[['Skip', 'Skip']], undefined]);
  isAssistantReachable = false;
  press({ label: 'Skip', type: 'skip' });
  press({ label: 'No', payload });
  chat.cardSelected(event({ itemKey: undefined, related: undefined, index: 2 }));
  // This question has already been answered.
  press({ label: 'Save', payload: { type: 'confirmCreate' }, confirmResponse: true, resourceName: 'tasks', rows });
  // The counts are still those from before the connection was lost, and the answered question
  // hasn't opened a form.
  expect([messages.length, post.mock.calls.length, assistantForm.peek()]).toEqual([1, 1, undefined]);
  // The form needs no answer from the assistant, so it opens even now, and with the rows entered
  // so far.
  press({ label: 'Form', type: 'confirmCreateAfterNoResponse', confirmResponse: true, resourceName: 'tasks', rows });
  await expect.poll(() => getCurrentScreen()?.name).toBe('edit');
  expect(assistantForm.peek()).toEqual({
    type: 'create',
    formType: 'confirmCreateAfterNoResponse',
    resource: 'tasks',
    rows,
  });
});
