/*
 * Checks when a new record is written to the server, and when it must not be. A request to create
 * one leads to a question, and a "yes" to that question saves it. Most tests put something in
 * between, such as another request, an error, a refusal, a late reply or a cleared chat, and then
 * use writes() to see what was sent. Where the order of messages matters, the tests read the chat
 * itself, whose last message has to be the question that the next reply answers.
 */
import { expect, test } from 'vitest';
import { bot, state } from 'vkcore';
import {
  messagesInChat,
  namesIn,
  type Result,
  receive,
  receiveText,
  refuseNextChange,
  say,
  signedIn,
  signInBeforeEachTest,
  skipToEvening,
  writes,
} from './fixture.ts';

signInBeforeEachTest();

test.each(['yes please', 'Yes, save it.', 'go ahead', 'yup', 'correct', "that's right, thanks"])(
  'a new record is saved after "%s"',
  async (reply) => {
    await say('Create a task to send the price list');
    expect((await say(reply)).userAction).toMatchObject({ message: 'Create issued' });
  },
);

test('words that the service doesn’t know change nothing: neither an open question nor the selected record', async () => {
  // An array with one matcher, so exactly one unknown part is expected in each answer.
  const unknown = { message: 'not_understood', unknownWords: [expect.any(String)] };
  await say('Show Ronan Kerrigan');
  expect((await say('older than dirt')).userAction).toMatchObject(unknown);
  await say('Create a task to send the price list');
  // Two of these replies start like an answer. They must not count as one, because the rest of the
  // sentence could change its meaning.
  for (const reply of ['yes, but on the feast of Saint Brigid', 'no, wait', 'older than dirt']) {
    expect((await say(reply)).userAction).toMatchObject({ ...unknown, question: 'confirm_commit' });
  }
  expect(writes()).toEqual([]);
  await say('yes');
  expect(writes()).toHaveLength(1);
});

test.each([
  ['Create a task to send the price list', 'confirm_commit', []],
  ['Create a task', 'create_field_input', ['Send the price list']],
])('after "%s" and a question about something else, the new record can still be saved', async (request, type, more) => {
  skipToEvening();
  await say(request);
  const answer = await say('who is my next appointment with');
  // The answer is about the appointment, and its reminder repeats the question that is still open.
  expect([answer.resource, answer.reminder?.userAction?.type]).toEqual(['appointments', type]);
  // The second case still lacks a subject, so that reply has to come before the "yes". The first
  // case goes straight to it.
  for (const reply of [...more, 'yes']) await say(reply);
  expect(writes().map(({ body }) => body)).toEqual([expect.objectContaining({ Subject: 'Send the price list' })]);
});

test('a task is saved once, after the user has confirmed it, with the requested values', async () => {
  const question = await say('Create a task to call Kerrigan tomorrow at three');
  expect(question.userAction?.type).toBe('confirm_commit');
  expect(writes()).toEqual([]);
  const saved = await say('yes');
  expect(saved.userAction).toMatchObject({ message: 'Create issued' });
  // The question has been answered by now, so this must not write a second task.
  await say('yes');
  // "Tomorrow" moves from the subject to DueDate. That field holds a day without a time, so "at
  // three" stays in the subject.
  expect(writes().map(({ body }) => body)).toEqual([
    expect.objectContaining({ Subject: 'Call Kerrigan at three', DueDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) }),
  ]);
});

test('a correction that a script refuses is reported, and not saved', async () => {
  await receive('Create a task to order ice');
  // Set after the task was requested, since it applies to the next change, which has to be the
  // correction.
  refuseNextChange('Ice is always urgent');
  await receive('change its priority to low');
  // The reminder comes after the error, so the question is the last message again when the user
  // says "yes".
  expect(messagesInChat().slice(-2)).toMatchObject([
    { errorCode: 'BOT_SCRIPT_OUTCOME_ERROR', payload: 'Ice is always urgent' },
    { isReminder: true, userAction: { type: 'confirm_commit' } },
  ]);
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
  // The line above already proves that there is one write, so this one is about the priority
  // alone.
  expect(writes()).not.toMatchObject([{ body: { PriorityCode: '3' } }]);
});

test('"never mind" after a save starts over instead of reporting a cancellation', async () => {
  // Object() turns a missing responseType into an empty object, so the result is undefined instead
  // of an exception.
  const idOf = ({ responseType }: Result) => Reflect.get(Object(responseType), 'messageId');
  await say('Create a task to call Kerrigan');
  await say('yes');
  // Nothing is open after the save, so there is nothing to cancel. The same words discard the
  // second task, which is still waiting for its "yes".
  expect(idOf(await say('never mind'))).toBe('START_AGAIN');
  await say('Create a task to call Kerrigan');
  expect(idOf(await say('never mind'))).toBe('CANCEL_TRANSACTION');
});

test.each(['no', 'never mind'])(
  '"%s" discards a new record for good, and keeps the selected person',
  async (refusal) => {
    await say('Show Aoife Brennan');
    expect((await say('Create a task')).userAction).toMatchObject({ type: 'create_field_input', field: 'Subject' });
    expect((await say('Send the price list')).userAction?.type).toBe('confirm_commit');
    expect((await say(refusal)).responseType).toMatchObject({ messageId: 'CANCEL_TRANSACTION' });
    // Must save nothing. A task without the subject "Order ice" in the writes below would show
    // that the refused one was kept.
    await say('yes');
    for (const utterance of ['Create a task to order ice', 'yes', 'yes']) await say(utterance);
    expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
    expect(namesIn(await say('call her'))).toEqual(['Aoife Brennan']);
  },
);

test('after an error, the question about a new record is repeated before a reply can save it', async () => {
  await receive('Create a task to send the price list');
  // Fails every request from here on, so that a repeated attempt can't succeed and hide the error.
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  await receive('next appointment');
  expect(messagesInChat().slice(-2)).toMatchObject([
    { errorCode: expect.any(String) },
    { isReminder: true, userAction: { type: 'confirm_commit' } },
  ]);
});

test.each(['yes', 'no', 'make it Friday'])('a late "%s" doesn\'t answer a question that is newer', async (reply) => {
  await receive('Create a task to order ice');
  // Sends the reply while the question about the ice is open, but its answer doesn't arrive yet.
  // It arrives after the question about the shed, and must not be applied to that one. The "yes"
  // at the end is a new reply, so it saves the shed task.
  await state.store.dispatch(bot.addUserMessage({ payload: reply }, { sendMessage: async () => {} }));
  await receive('Create a task to burn the shed');
  const question = messagesInChat().at(-1)?.userAction;
  await receive(reply);
  expect(writes()).toEqual([]);
  expect(messagesInChat().at(-1)?.userAction).toEqual(question);
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Burn the shed' } }]);
});

// Ways in which a sent "yes" gets no usable answer: either sending it fails, or loseAnswer makes
// the answer disappear afterwards.
test.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
  ['that could not be sent', () => Promise.reject(new Error('Offline')), async () => {}],
  ['from before a logout', async () => false, async () => {}],
  ['whose answer was lost', async () => {}, () => state.store.dispatch(bot.reportLostAnswer())],
  ['with an unreadable answer', async () => {}, () => receiveText('{}')],
  ['without an analysis', async () => {}, () => receiveText(undefined)],
  ['from a deleted chat', async () => {}, () => state.store.dispatch(bot.deleteChat())],
])('after a "yes" %s, the next "yes" answers the open question', async (_, sendMessage, loseAnswer) => {
  const sayYes = (client: bot.MessageSender) => state.store.dispatch(bot.addUserMessage({ payload: 'yes' }, client));
  // Has to resolve even if sendMessage rejects, otherwise the error would end the test here.
  await sayYes({ sendMessage });
  await loseAnswer();
  await receive('Create a task to order ice');
  // This "yes" is sent after the question, so its answer counts. If the lost one were still
  // awaited, the answer would be taken for a late reply and nothing would be saved.
  await sayYes({ sendMessage: async () => {} });
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
});

test('"restart" also discards a new record that the user has left', async () => {
  for (const utterance of ['Create a task to order ice', 'creamery accounts', 'restart', 'yes']) await say(utterance);
  expect(writes()).toEqual([]);
});

test('"did you save it" repeats the last outcome', async () => {
  for (const utterance of ['Create a task to order ice', 'yes', 'next appointment', 'did it save']) {
    await receive(utterance);
  }
  expect(messagesInChat().at(-1)).toMatchObject({ resourceName: 'tasks', userAction: { message: 'Create issued' } });
});

test.each([
  ['Create a task to order ice', 'confirm_commit'],
  ['Create a task', 'create_field_input'],
  ['Create a task to order ice > add a note to it: needs 6 of them', 'confirm_commit'],
])('after "%s", "did you save it" says that it isn\'t saved, and repeats the question', async (conversation, type) => {
  for (const utterance of conversation.split(' > ')) await say(utterance);
  const answer = await say('did you save it');
  expect(answer).toMatchObject({ userAction: { message: 'not_saved' }, reminder: { userAction: { type } } });
});

test('"leave it" to another question keeps a new record, and says so', async () => {
  for (const utterance of ['Create a task to order ice', 'call him']) await say(utterance);
  // Refers to the question that "call him" raised, not to the task, which therefore stays open.
  const answer = await say('nah leave it');
  expect(answer).toMatchObject({
    resource: 'tasks',
    responseType: { messageId: 'CONTINUE_TRANSACTION' },
    reminder: { userAction: { type: 'confirm_commit' } },
  });
});

test("clearing the chat discards an unfinished record, so that later answers can't save it", async () => {
  await say('Create a task');
  await state.store.dispatch(bot.deleteChat());
  // The list depends on the time of day, and team calls have no account.
  const recent = (await say('follow up')).getRows()?.rows ?? [];
  // Positions in a reply start at 1, while findIndex starts at 0: a match at index 2 is chosen
  // with "3".
  const position = recent.findIndex((row) => row.get('AccountId')) + 1;
  for (const reply of [String(position), 'an appointment']) await say(reply);
  const question = await say('Second visit');
  expect(question).toMatchObject({
    followUp: true,
    userAction: { type: 'confirm_commit', parentRow: expect.anything() },
  });
  await say('yes');
  const body = writes().map(({ body }) => body);
  // A single body, with the values of the follow-up. Nothing of the task from before the chat was
  // cleared may turn up here.
  expect(body).toEqual([
    expect.objectContaining({
      Subject: 'Second visit',
      ActivityFunctionCode: 'APPOINTMENT',
      AccountId: expect.anything(),
    }),
  ]);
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
  // The answers were kept, so another "yes" is enough to send them again.
  expect((await say('yes')).userAction).toMatchObject({ message: 'Create issued' });
});

test('a second tap on a button does nothing', async () => {
  await say('Create a task to send the price list');
  // Reads payload when it is called, so the constant may be declared after it.
  const press = () => state.store.dispatch(bot.addPostback({ payload, displayLabel: 'Save' }));
  const payload = { type: 'confirmCreate', resourceName: 'tasks', confirmResponse: true };
  // Two taps before the first has finished, then one after the record is saved. Both kinds of
  // repetition have to be ignored.
  await Promise.all([press(), press()]);
  await press();
  const messages = state.store.getState().bot.messages?.data ?? [];
  // Takes the outcome of an answer, or the label of a tapped button. Three taps leave one of each.
  expect(messages.map((message) => Object(message).userAction?.message ?? Object(message).displayLabel)).toEqual([
    'Save',
    'Create issued',
  ]);
  expect(writes()).toHaveLength(1);
});
