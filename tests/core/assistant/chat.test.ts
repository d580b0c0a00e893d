/*
 * Checks that the chat stays in step with what happens around it: records saved on other screens,
 * further pages of a list, and restarts of the app. A restart is simulated by resetting the object
 * state and, where it matters, the conversation handlers, and then loading the messages again with
 * fetchBotMessages. What the next utterance does after that shows how much of the conversation was
 * restored.
 */
import { expect, test } from 'vitest';
import { bot, type model, services, state } from 'vkcore';
import { analyze, change, messagesInChat, namesIn, receive, say, signInBeforeEachTest, writes } from './fixture.ts';

signInBeforeEachTest();

/** Opens a separate copy of the record, as a form does. */
async function openInForm(resource: string, key: unknown): Promise<model.Row> {
  // The key is passed as PartyId, so this helper suits resources that are identified by that
  // field, such as the contacts in the tests below.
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
        messagePayload: { channelExtensions: { payload: analyze('Show Aoife Brennan') } },
      },
    }),
  );
  // A function, because the store has to be read after the messages were loaded again. Messages of
  // other types, or without rows, add nothing to the list.
  const shownNumber = () =>
    (store.getState().bot.messages?.data ?? [])
      .flatMap((message) => (message instanceof bot.BotMessage ? (message.rows?.rows ?? []) : []))
      .map((row) => row.get('MobileNumber'));
  const [key] = (await say('Show Aoife Brennan')).getRows()?.rows.map((row) => row.getPrimaryKeyValue()) ?? [];
  // Simulates a restart, after which the chat hasn't been loaded yet.
  store.dispatch({ type: 'RESET_OBJECT_STATE' });
  // The change is saved while the chat is still unloaded, so no message in the store can pick it
  // up at that moment. The new number has to be applied when the messages are loaded.
  const form = await openInForm('contacts', key);
  await change(form, { MobileNumber: '+353 1 000 0000' });
  await store.dispatch(bot.fetchBotMessages());
  // One number is expected although the contact was requested twice: the message added to the
  // store is loaded again, the answer of say() isn't part of the chat.
  expect(shownNumber()).toEqual(['+353 1 000 0000']);
});

test.each([
  ['show Helen Power and remind me to send her the quote', 'Helen Power', 'remind me to send her the quote'],
  // The text of a report can also change another record.
  ['I called Aoife Brennan, the drawings are sent', 'The drawings are sent', 'the drawings are sent'],
  ['I rang Gerard, that’s done, he is happy', 'That’s done, he is happy', 'I rang Gerard, that’s done'],
])('after "%s", the chat shows "%s", and names the other request', async (utterance, name, text) => {
  const { store } = state;
  const channelExtensions = { payload: analyze(utterance) };
  await store.dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }));
  // Keeps the answers of the assistant: the first has the record, the second has the text of the
  // other request as its payload.
  const [shown, next] = (store.getState().bot.messages?.data ?? []).filter(
    (message) => message instanceof bot.BotMessage,
  );
  expect(shown?.rows?.rows[0]?.getPrimaryDisplayAttributeName()).toBe(name);
  expect(next).toMatchObject({ userAction: { message: 'next_request' }, payload: { text } });
});

test('"show more" continues after the last card', async () => {
  const { store } = state;
  const send = (utterance: string) => {
    const channelExtensions = { payload: analyze(utterance) };
    return store.dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }));
  };
  for (const utterance of ['creamery accounts', 'show more', 'more please']) await send(utterance);
  const messages = (store.getState().bot.messages?.data ?? []).filter((message) => message instanceof bot.BotMessage);
  // Pairs of offset and row count. The first answer loads 10 rows, but the next page starts at 3,
  // after the last card and not after the last loaded row. It has 3 rows, so the third page starts
  // at 3 + 3 = 6.
  const pages = messages.flatMap(({ rows }) => (rows ? [[rows.offset, rows.getRowCount()]] : []));
  expect(pages).toEqual([
    [0, 10],
    [3, 3],
    [6, 3],
  ]);
});

test.each([
  ['Create a task to order ice', []],
  ['Create a task', ['Order ice']],
])('after a restart of the app, the answers to "%s" can still be saved', async (request, replies) => {
  await receive(request);
  // The handlers are single instances that outlive a reset of the store, so they are reset
  // separately. Otherwise they would still know the open question, and the test would pass without
  // restoring anything.
  bot.BotConversationHandler.getInstance().resetConversation();
  bot.BotCreateConversationHandler.getInstance().resetConversation();
  state.store.dispatch({ type: 'RESET_OBJECT_STATE' });
  await state.store.dispatch(bot.fetchBotMessages());
  for (const reply of [...replies, 'yes']) await receive(reply);
  // The array has to match in length too, so this also proves that the task was written once.
  expect(writes()).toMatchObject([{ method: 'POST', body: { Subject: 'Order ice' } }]);
});

// A list or "never mind" after the contact ends the selection, so a restart must not bring it
// back: the expected names are then empty.
test.each([
  [['Show Aoife Brennan'], ['Aoife Brennan']],
  [['Show Aoife Brennan', 'creamery accounts'], []],
  [['Show Aoife Brennan', 'never mind'], []],
])('after %j and a restart of the app, "call her" calls %j', async (utterances, names) => {
  for (const utterance of utterances) await receive(utterance);
  bot.BotConversationHandler.getInstance().resetConversation();
  bot.BotContextManager.getInstance().resetContext();
  bot.BotMultiRowContextHandler.getInstance().resetContext();
  state.store.dispatch({ type: 'RESET_OBJECT_STATE' });
  await state.store.dispatch(bot.fetchBotMessages());
  expect(namesIn(await say('call her'))).toEqual(names);
});

test('numbers refer to the shown page, even if a question about a new record is open', async () => {
  for (const utterance of ['Create a task to order ice', 'creamery accounts', 'show more']) await receive(utterance);
  // The first page has offset 0, which is falsy, so this leaves the page that "show more" added.
  const [lastPage] = messagesInChat().flatMap(({ rows }) => (rows?.offset ? [rows] : []));
  expect(namesIn(await say('the first one'))).toEqual([lastPage?.rows[0]?.getPrimaryDisplayAttributeName()]);
});
