/*
 * Holds conversations with the assistant's engine and checks what it answers, asks, opens or
 * saves. A phone is connected and signed in before each test; its server interprets a sentence,
 * and the engine turns this interpretation into a result with rows, a question or a device action.
 * Sentences reach the engine directly, which returns the result, or through the chat's store,
 * which keeps it as messages. The engine remembers earlier sentences, so their order is part of
 * the input. Expectations look at the result, at the messages in the store, or at the requests
 * that the server has recorded.
 */
import { botResourceEntityMapping } from 'definition';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { actions, bot, model, screens, scripting, services, state, util, webstore } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

/**
 * Assigned anew before each test. The helpers below read it at the moment they are called, so they
 * reach the server of the running test; a copy of the server taken while the module loads would
 * have nothing to copy yet.
 */
let signedIn: SignedInPhone;

/**
 * Describes one form field. The spread comes last, so a property that the caller passes replaces
 * the default of the same name and leaves the others alone: with { type: 'number' }, the type
 * changes from 'string' to 'number', while rawDisplayType stays 'text'. A field that is displayed
 * differently has to pass both, as the helpers for choices and dates do.
 */
const field = (name: string, properties = {}) => ({
  name,
  label: name,
  type: 'string',
  rawDisplayType: 'text',
  ...properties,
});
/**
 * Makes the account of a call report mandatory and ties it to a record of another entity. The
 * mapping pairs the two names of the same value: what a report calls AccountName is
 * OrganizationName in the account. A test further down relies on this when it creates a report
 * without a customer and is asked for AccountName.
 */
const account = {
  mandatory: true,
  props: { targetEntity: 'accounts', fieldMapping: [{ sourceKey: 'AccountName', targetKey: 'OrganizationName' }] },
};
const subject = field('Subject', { mandatory: true });
/**
 * The label defaults to the name of the field. SalesStage passes its own label, 'Stage', which is
 * the word that the sentences below use, as in "change its stage to site survey".
 */
const choice = (name: string, label = name) => field(name, { label, isLov: true, rawDisplayType: 'selectOne' });
/**
 * Uses one value for the type and the way of display, so 'datetime' changes both together. Due
 * dates keep the default and are compared as plain days such as '2040-03-03', while the start and
 * end of an appointment are compared as points in time.
 */
const date = (name: string, type = 'date') => field(name, { type, rawDisplayType: type });
/**
 * The fields that the layout provider below offers for each resource; a resource without an entry
 * gets an empty form. What is left out matters to the tests as much as what is listed:
 * appointments have no priority, so "make it urgent" can't change one, and tasks have a due date
 * but no time, so an hour has to go into their subject. Before adding a field, check the
 * conversations that expect a question or a refusal.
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

// The order counts. connect() supplies the runtime on which the providers are registered, and
// signIn() comes after the providers and the layouts, so whatever it starts finds them in place.
// The flag in the local store is set last, when the sign-in is complete.
beforeEach(async () => {
  signedIn = await connect();
  const { runtime } = signedIn;
  runtime.provide(bot.entityMappingProvider, { getBotResourceEntityMapping: async () => botResourceEntityMapping });
  // New records of these resources are created by questions in the chat and saved after a "yes".
  // Some tests provide a shorter list with tasks alone; a call report is then prepared for its
  // form, and the result has a user action of type 'create' instead of 'confirm_commit'.
  runtime.provide(bot.conversationalResources, () => ['tasks', 'callReports']);
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider({
    // Returns one section with the listed fields. The fallback to an empty list keeps resources
    // without an entry, such as leads, from failing here.
    getLayout: async (resource) => [{ items: forms[resource] ?? [] }],
    getChildLayout: async () => [],
    getDataVisualizationConfigDescribe: async () => undefined,
  });
  await signIn();
  webstore.WebStoreFactory.getLocalStore().set('createConversationEnabled', true);
});

/** The engine gets the assistant service's interpretation of an utterance as JSON. */
const say = (utterance: string) => bot.process(JSON.parse(analyze(utterance)));
/**
 * Returns text rather than an object, because the two ways into the engine need different things:
 * direct calls parse it and get a copy of their own, which a test may take apart, and chat
 * messages carry the text itself as their payload. The helper above may use this constant before
 * its definition, since it isn't called until a test runs.
 */
const analyze = (utterance: string) => JSON.stringify(signedIn.server.assistant.interpret(utterance));

type Result = Awaited<ReturnType<typeof say>>;

/**
 * Gives an empty array for a result without rows as well as for an empty list, so a comparison
 * with [] can't tell these apart. The names are those that the records display; several records
 * can share one, so tests that need a particular record compare keys instead.
 */
const namesIn = (result: Result) => (result.getRows()?.rows ?? []).map((row) => row.getPrimaryDisplayAttributeName());

/**
 * Selects recorded requests that are not reads and whose path leads to activities, which is where
 * tasks and appointments are saved. A write to another resource, such as opportunities, isn't
 * included, so an empty result says nothing about those. The list is computed anew with each call
 * and therefore grows during a test.
 */
const writes = () =>
  signedIn.server.requests.all.filter(
    ({ method, path }) => method !== 'GET' && /\/resources\/latest\/activities/.test(path),
  );

test('the assistant searches a list, selects a record by its number, and finds related records', async () => {
  const list = await say('Show me creamery accounts');
  // Numbers in the chat begin at 1: a list of ten names has startIndex 1 and endIndex 10. The
  // answer "2" below therefore has to select the element with index 1, which the destructuring
  // gets by skipping the first name.
  expect(list.userAction).toMatchObject({ type: 'pick_one', startIndex: 1, endIndex: namesIn(list).length });
  const [, second] = namesIn(list);
  expect(namesIn(await say('2'))).toEqual([second]);
  const contacts = await say('their contacts');
  // The parent record shows how "their" was resolved: to the account selected by its number, and
  // not to the list from which it came. The next check goes through the rows as well, because a
  // right heading alone wouldn't show that the contacts were filtered.
  expect(contacts).toMatchObject({ resource: 'contacts', parentRecordName: second });
  expect(contacts.getRows()?.rows.every((row) => row.get('AccountName') === second)).toBe(true);
});

test('"their" no longer refers to a record that was mentioned 12 hours ago', async () => {
  await say('Show Ballymore Creamery');
  // Goes one minute beyond the limit: 12 × 60 + 1 = 721 minutes, or 43,260,000 milliseconds. Date
  // is the only thing that is faked, so timers and requests still run in real time and the awaited
  // answer can arrive.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + (12 * 60 + 1) * 60_000 });
  try {
    expect((await say('their contacts')).userAction?.type).toBe('prompt');
  } finally {
    // Runs even if the expectation above fails. Otherwise the following tests would start with a
    // clock that is half a day ahead.
    vi.useRealTimers();
  }
});

test('the "next appointment" is never one that is already over', async () => {
  // Five times 365 days ahead, the sample data has no appointment left that is still to come. The
  // answer must then be an empty list without a question, instead of falling back to an
  // appointment from the past.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 365 * 24 * 60 * 60_000 });
  try {
    const result = await say('next appointment');
    expect([result.userAction, namesIn(result)]).toEqual([undefined, []]);
  } finally {
    vi.useRealTimers();
  }
});

/** Sets the time to the evening, when there's only one next appointment. */
function skipToEvening(): void {
  // setHours changes the hour and minute of the current local day and returns milliseconds, which
  // is the form that `now` accepts. Since nothing advances the faked Date, the clock stands still
  // for the rest of the test. Expected results rely on this hour: a morning is over, and 10am has
  // to mean tomorrow.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(21, 0) });
  // Registers the cleanup with the test that is running, so this helper has to be called from
  // within a test. The real clock comes back whether the test passes or fails, which saves the
  // callers a try block of their own.
  onTestFinished(() => void vi.useRealTimers());
}

/**
 * Converts a date field of the rows into milliseconds, so that times written in different
 * notations can be compared and sorted. A row without the field gives NaN, because the text
 * 'undefined' is not a date. Pass 'DueDate' for tasks; the default suits appointments and call
 * reports.
 */
const timesIn = (result: Result, name = 'ActivityStartDate') =>
  (result.getRows()?.rows ?? []).map((row) => Date.parse(String(row.get(name))));

test('appointments are listed by time: the next ones first, or the latest ones for a follow-up', async () => {
  // Early enough for no other appointment to be under way.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(24 + 5, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const later = await new services.DataManager().createRow('appointments', 'edit');
  const soon = Date.now() + 60_000;
  // The visit starts one minute after the faked present and lasts one minute. That makes it the
  // first appointment still to come, so both "next appointment" and the head of the full list have
  // to show it, the latter with exactly the time in `soon`.
  const [ActivityStartDate, ActivityEndDate] = [soon, soon + 60_000].map((time) => new Date(time).toISOString());
  await change(later, { Subject: 'Early visit', ActivityStartDate, ActivityEndDate });
  expect(namesIn(await say('next appointment'))).toEqual(['Early visit']);
  const times = timesIn(await say('my appointments'));
  expect(times[0]).toBe(soon);
  // toSorted returns a copy. Sorting in place would put the received list in order as well, and
  // the comparison would then hold for any order.
  expect(times).toEqual(times.toSorted((one, other) => one - other));
  const endTimes = timesIn(await say('follow up'), 'ActivityEndDate');
  expect(endTimes).toEqual(endTimes.toSorted((one, other) => other - one));
  // An empty list, or one with a single entry, is in order by definition. This check makes sure
  // that the comparison with the descending order had at least two times to look at.
  expect(endTimes.length).toBeGreaterThan(1);
});

test('after a question about the past, other days are past, too', async () => {
  // The name of a weekday fits a day in the past as well as one in the future. Asking for
  // yesterday's weekday therefore shows which direction the engine has taken from the question
  // before.
  const yesterday = new Date(Date.now() - 24 * 60 * 60_000).toLocaleDateString('en', { weekday: 'long' });
  // The first question gives the direction, and the second one names nothing but a weekday. Its
  // result consists of the due dates in the second answer; the first answer is dropped.
  const timesAfter = async (question: string) => {
    await say(question);
    return timesIn(await say(`and on ${yesterday}`), 'DueDate');
  };
  const isPast = (time: number) => time < Date.now();
  const task = await new services.DataManager().createRow('tasks', 'edit');
  // Keeps the first ten characters of the ISO text, for example '2040-03-05', because a task is
  // due on a day and has no time. With this task there is something to be found in the past, which
  // the first of the two expectations needs.
  const DueDate = new Date(Date.now() - 24 * 60 * 60_000).toISOString().slice(0, 10);
  await change(task, { Subject: 'Order ice', DueDate });
  expect((await timesAfter('tasks due last month')).map(isPast)).toContain(true);
  expect((await timesAfter('tasks due next month')).map(isPast)).not.toContain(true);
});

// The rows rest on the calendar of 2040: 3 March is a Saturday, so the 4th and the 11th are
// Sundays. "The one on Sunday" selects from the listed month and has to reach the 11th, while "and
// on Sunday" has to include the 4th, the first Sunday. February has 29 days that year, so the
// Saturday after the 25th, itself a Saturday, is 3 March.
test.each([
  ['tasks due in March 2040', 'the one on the 3rd', '2040-03-03'],
  ['tasks due in March 2040', 'the one on Sunday', '2040-03-11'],
  ['tasks due in March 2040', 'and on Sunday', '2040-03-04'],
  ['tasks due in February 2040', 'and the month after', '2040-03-03'],
  ['tasks due in February 2040', 'and next', '2040-03-03'],
  ['tasks due on 25 February 2040', 'and the Saturday after', '2040-03-03'],
  ['tasks due on 4 March 2040', 'and the day before', '2040-03-03'],
  ['tasks due on 4 March 2040', 'and the 3rd', '2040-03-03'],
  ['what do I have on 2 March 2040', "what's due the day after", '2040-03-03'],
  ['tasks due in March 2040', "what's due on the Sunday", '2040-03-04'],
])('after "%s", "%s" depends on this period', async (list, request, DueDate) => {
  const task = await new services.DataManager().createRow('tasks', 'edit');
  await change(task, { Subject: 'Order ice', DueDate });
  await say(list);
  // Looks for the new task among the names instead of comparing the whole list, since a question
  // such as "what's due" may bring other records of the same period along.
  expect(namesIn(await say(request))).toContain('Order ice');
});

test.each([
  ['do I have anything before that', 'Breakfast'],
  ['what else do I have after that', 'Service talk'],
  ['anything else in the afternoon', 'Service talk'],
  ["what's on the day after", 'Trade fair'],
])('with an appointment at noon selected, "%s" only finds "%s"', async (request, name) => {
  // The appointments leave gaps and don't overlap: they run from 8:00 to 8:45, 11:00 to 11:45 and
  // 15:00 to 15:45 UTC on 5 March, and from 9:00 to 9:45 on the day after. The selected one lies
  // in the middle, so "before" and "after" have one candidate each on that day, and "else" must
  // leave out the selected one itself.
  for (const [Subject, time] of Object.entries({
    Breakfast: '2040-03-05T08',
    Demonstration: '2040-03-05T11',
    'Service talk': '2040-03-05T15',
    'Trade fair': '2040-03-06T09',
  })) {
    const appointment = await new services.DataManager().createRow('appointments', 'edit');
    const [ActivityStartDate, ActivityEndDate] = [`${time}:00:00.000Z`, `${time}:45:00.000Z`];
    await change(appointment, { Subject, ActivityStartDate, ActivityEndDate });
  }
  await say('Show appointment Demonstration');
  expect(namesIn(await say(request))).toEqual([name]);
});

// The stored appointment runs from 11 to 12 UTC and has a subject and a main contact. A request
// for the same start counts as a duplicate if it agrees in the contact or in the name. The word
// "another", a different contact, or a start at 12, when the stored one ends, leads to a new form
// instead.
test.each([
  ['meeting with Helen Power on 5 March 2040 at 11', 'the same appointment', 'already_exists'],
  ['add a demonstration on 5 March 2040 at 11', 'the same name', 'already_exists'],
  ['add another meeting with Helen Power on 5 March 2040 at 11', 'another one', undefined],
  ['meeting with Seamus Mallowney on 5 March 2040 at 11', 'another contact', undefined],
  ['meeting with Helen Power on 5 March 2040 at 12', 'another time', undefined],
])('"%s" is about %s', async (request, _, message) => {
  // The stored appointment needs the contact's key rather than the name, so the contact is looked
  // up first. Without that key, the first row of the table could not recognize the same person.
  const [power] = (await say('Show Helen Power')).getRows()?.rows ?? [];
  const appointment = await new services.DataManager().createRow('appointments', 'edit');
  const [ActivityStartDate, ActivityEndDate] = ['2040-03-05T11:00:00.000Z', '2040-03-05T12:00:00.000Z'];
  const PrimaryContactId = power?.getPrimaryKeyValue();
  await change(appointment, { Subject: 'Demonstration', ActivityStartDate, ActivityEndDate, PrimaryContactId });
  // A row without a message expects the form for a new appointment, which is the action of type
  // 'create'. The second column of the table is used by the title alone.
  expect((await say(request)).userAction).toMatchObject(message ? { message } : { type: 'create' });
});

test('"my next three appointments" are three', async () => {
  const appointments = (await say('my appointments')).getRows()?.rows.map((row) => row.getUniqueKey()) ?? [];
  const next = (await say('my next three appointments')).getRows()?.rows.map((row) => row.getUniqueKey());
  // The keys are compared in order, so the answer has to contain the first three of the full list
  // and not just any three. Subjects wouldn't do, because appointments can share one.
  expect(next).toEqual(appointments.slice(0, 3));
});

test('"tasks due by …" leaves out completed tasks, unless the user asks for them', async () => {
  // Reduces the tasks of an answer to the statuses "complete" or not. A set with false alone means
  // that there were tasks and none was complete; a mixed list gives both values, and an answer
  // without tasks gives an empty set, so both of these fail the comparisons below.
  const statusesOf = async (utterance: string) =>
    new Set((await say(utterance)).getRows()?.rows.map((row) => row.get('StatusCode') === 'COMPLETE'));
  expect(await statusesOf('tasks due by friday')).toEqual(new Set([false]));
  expect(await statusesOf('my tasks')).toEqual(new Set([false]));
  expect(await statusesOf('completed tasks')).toEqual(new Set([true]));
});

test.each(['yes please', 'Yes, save it.', 'go ahead', 'yup', 'correct', "that's right, thanks"])(
  'a new record is saved after "%s"',
  async (reply) => {
    // The request contains everything that a task needs, so the assistant goes straight to the
    // question whether to save it. The replies are therefore tested as answers to a yes-or-no
    // question, and not as text for a field.
    await say('Create a task to send the price list');
    expect((await say(reply)).userAction).toMatchObject({ message: 'Create issued' });
  },
);

test('words that the service doesn’t know change nothing: neither an open question nor the selected record', async () => {
  // The array holds a single matcher, and toMatchObject compares arrays element by element and by
  // length. The answer thus has to report exactly one unknown part, whatever its text.
  const unknown = { message: 'not_understood', unknownWords: [expect.any(String)] };
  await say('Show Ronan Kerrigan');
  expect((await say('older than dirt')).userAction).toMatchObject(unknown);
  await say('Create a task to send the price list');
  // Two of these begin like an answer to the open question, but go on with something that isn't
  // understood. Taking the first word alone would save or discard the task. After each of them the
  // question is still open; that the plain "yes" below leads to one write shows that the draft has
  // survived the three replies.
  for (const reply of ['yes, but on the feast of Saint Brigid', 'no, wait', 'older than dirt']) {
    expect((await say(reply)).userAction).toMatchObject({ ...unknown, question: 'confirm_commit' });
  }
  expect(writes()).toEqual([]);
  await say('yes');
  expect(writes()).toHaveLength(1);
});

test.each(['the first one', 'this one'])(
  'after a sentence that was not understood, "text him" asks for the person, and accepts "%s"',
  async (reply) => {
    await say('Show Ronan Kerrigan');
    // Passes an interpretation without recognized parts straight to the engine. That way the
    // sentence counts as not understood whatever the interpreter on the server might make of these
    // words.
    await bot.process({ query: 'His boss', unknownWords: ['boss'], entityMatches: {}, fullEntityMatches: {} });
    const question = await say('text him');
    expect(question).toMatchObject({ deviceAction: undefined, userAction: { type: 'prompt' } });
    // The person selected before is no longer taken for granted after the sentence in between, but
    // stands first in the suggestions. "The first one" and "this one" therefore lead to the same
    // contact, and one more reply is enough to send the text.
    expect(question.getSuggestionRows()?.rows[0]?.get('ContactName')).toBe('Ronan Kerrigan');
    expect((await say(reply)).deviceAction).toBeDefined();
  },
);

test('the company in a sentence that was not understood is the first choice for "there"', async () => {
  await say('what did I promise Shannon Valley Meats');
  // The first sentence has no meaning for the assistant, but it names a customer. "There" isn't
  // resolved by it silently: the answer offers suggestions, and this customer leads them.
  const [first] = (await say('tasks there')).getSuggestionRows()?.rows ?? [];
  expect(first?.getPrimaryDisplayAttributeName()).toBe('Shannon Valley Meats');
});

test('"her" never calls a man, but asks for the person, and suggests the last woman first', async () => {
  // The order is deliberate for the expectation: the woman is called first and the man last. The
  // latest contact doesn't fit "her", so the assistant has to ask; the woman moves to the top of
  // the suggestions although she was mentioned earlier, and the man follows in second place.
  for (const utterance of ['Call Lucia Ferreira', 'Call Ronan Kerrigan']) await say(utterance);
  const question = await say('call her');
  expect(question).toMatchObject({ deviceAction: undefined, userAction: { type: 'prompt' } });
  const names = question.getSuggestionRows()?.rows.map((row) => row.get('ContactName'));
  expect(names?.slice(0, 2)).toEqual(['Lucia Ferreira', 'Ronan Kerrigan']);
  // The description 'prompt contacts' stands for a question about a contact. Asking for a number
  // has to be as careful as calling. The next request repeats the question, so that "the second
  // one" has a list to refer to.
  expect(await outcomeOf("what's her number")).toBe('prompt contacts');
  await say('call her');
  // First names can mislead, so the user's choice counts from then on.
  await say('the second one');
  expect((await say('text her')).deviceAction).toBeDefined();
});

// The last column has the replies that are still needed before the "yes". In the first row the
// task is complete and waits for confirmation; in the second it has no subject, so the text is
// given after the interruption. Both conversations have to end in one write with the same subject.
test.each([
  ['Create a task to send the price list', 'confirm_commit', []],
  ['Create a task', 'create_field_input', ['Send the price list']],
])('after "%s" and a question about something else, the new record can still be saved', async (request, type, more) => {
  skipToEvening();
  await say(request);
  const answer = await say('who is my next appointment with');
  // The answer is about appointments, and the question that was open before travels along in its
  // reminder. Its type tells which step comes next: the subject has to be entered or the record
  // has to be confirmed.
  expect([answer.resource, answer.reminder?.userAction?.type]).toEqual(['appointments', type]);
  for (const reply of [...more, 'yes']) await say(reply);
  expect(writes().map(({ body }) => body)).toEqual([expect.objectContaining({ Subject: 'Send the price list' })]);
});

test('"her" is the contact whose form the user has just saved, and "phone 021 …" is her number', async () => {
  await say('Show Ronan Kerrigan');
  const contact = (await say('create a contact')).getRows()?.rows[0];
  if (!contact) throw new Error('There is no form');
  await change(contact, { PersonFirstName: 'Mary', PersonLastName: 'Byrne', MobileNumber: '+353 1 000 0000' });
  const rows = Object.assign(new model.CollectionOfRows(), { rows: [contact] });
  // The commit above saves the row, but the conversation learns of it through this message. From
  // then on the contact counts as the record that was saved last, which the sentences below depend
  // on. The message takes a collection of rows, hence the wrapper around the single contact.
  await state.store.dispatch(bot.issueBotMessage('create_save', 'contacts', rows));
  // The same words have two meanings in a row. The first time they fill in the work number of the
  // new contact, whose mobile number is already known. Said again, they dial the number.
  const form = await say('phone 021 456 7890');
  expect(form.userAction).toMatchObject({ type: 'edit', changes: { WorkPhoneNumber: '021 456 7890' } });
  expect((await say('phone 021 456 7890')).deviceAction).toMatchObject({ address: '021 456 7890' });
  expect((await say('call her')).getRows()?.rows[0]?.get('PersonLastName')).toBe('Byrne');
});

// The stored visit ends at 11. Two of the sentences name that hour, and "right after" has to
// arrive at it from the end of the visit. "Another one" and "one" take over the subject, while a
// sentence that says "a call" brings its own.
test.each([
  ['Another one with Aoife Brennan at 11', 'Site visit'],
  ['And one with her at 11', 'Site visit'],
  ['A call with Aoife Brennan right after', 'Call'],
])('"%s" depends on the appointment that the user has just saved', async (utterance, subject) => {
  const form = await say('A site visit with Ciara Hurley on 7 January 2040 from 9 to 11');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  // With no values to put, this commits the form just as the engine has filled it in. The subject,
  // the people and the times that later sentences refer to are then those from the request and not
  // from the test.
  await change(row, {});
  await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', form.getRows()));
  const next = (await say(utterance)).getRows()?.rows[0];
  expect(next?.get('Subject')).toBe(subject);
  // The expected time is local, like the hours that the user names, and months count from 0: the
  // numbers 2040, 0, 7, 11 stand for 7 January 2040 at 11. The day isn't in the second sentence
  // and has to come from the saved visit.
  expect(new Date(String(next?.get('ActivityStartDate')))).toEqual(new Date(2040, 0, 7, 11));
});

test('"who’s first" after the appointments of a day means that day', async () => {
  const form = await say('Visit Kerrigan on 7 January 2040 at 9');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', form.getRows()));
  await say('what’s on on 7 January 2040');
  // "First" has to stay within the day that was just listed. Without this link to the question
  // before, it could mean the first appointment from now on, which is another one than the visit
  // in 2040.
  expect(timesIn(await say('who’s first'))).toEqual([new Date(2040, 0, 7, 9).getTime()]);
  // Nothing is on before, so the visit stays selected.
  expect((await say('what’s on before that')).getRows()?.rows).toEqual([]);
  // An answer without rows must not clear the selection. If it did, "it" would have nothing to
  // refer to here and the assistant would ask instead of opening the form.
  expect((await say('move it to 10')).userAction).toMatchObject({ type: 'edit' });
});

test('an appointment that blocks several days takes all of them', async () => {
  const [row] = (await say('holidays from 18 to 20 January 2040')).getRows()?.rows ?? [];
  const [start, end] = ['ActivityStartDate', 'ActivityEndDate'].map((name) => new Date(String(row?.get(name))));
  // The user names days and no hours. The block then begins at 9 on the first day and ends at 17
  // on the last, so 18 to 20 January becomes a single appointment and not one for each day.
  expect([start, end]).toEqual([new Date(2040, 0, 18, 9), new Date(2040, 0, 20, 17)]);
});

test('"what else" leaves out the appointment that the user has just saved, which stays selected', async () => {
  const form = await say('Visit Mallow Creamery on 8 January 2040 at 9');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', form.getRows()));
  // The day has one appointment, and this is the one that "else" leaves out. The assistant says
  // that there are no others, which tells the user more than an empty list, and the visit stays
  // selected for the next sentence.
  expect((await say('what else do I have that day')).userAction).toMatchObject({ message: 'no_others' });
  // "Half nine" is 9:30, half an hour after the original start and not before it. The sentence
  // names no day, so the date of the visit has to be kept.
  const { userAction } = await say('half nine is better');
  // Object() turns undefined into an empty object. If the action or its changes are absent, the
  // date below becomes invalid and the comparison fails with a readable difference, instead of a
  // TypeError at this line.
  const { ActivityStartDate } = Object(Object(userAction).changes);
  expect(new Date(ActivityStartDate)).toEqual(new Date(2040, 0, 8, 9, 30));
});

// The first part is a question about a day, and the second part completes the request to book a
// visit. With "then", the day and the time both come from the question; in the other rows the
// question gives the day and the request gives the time. The three have to arrive at the same
// start, 11:30 on 7 January 2040.
test.each([
  'am I free on 7 January 2040 > at 11:30',
  'am I free on 7 January 2040 at 11:30 > then',
  'tasks due on 7 January 2040 > that day at 11:30',
])('a new appointment takes place on the day that the user has asked about: "%s"', async (conversation) => {
  const [question = '', time] = conversation.split(' > ');
  await say(question);
  const form = (await say(`Book a visit to Mallow Creamery ${time}`)).getRows()?.rows[0];
  expect(new Date(String(form?.get('ActivityStartDate')))).toEqual(new Date(2040, 0, 7, 11, 30));
});

test('an appointment has all people whom the user names or invites', async () => {
  const form = await say('Meeting with Ciara and Tomasz on 7 January 2040 at 9');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', form.getRows()));
  const guests = 'Ciara Hurley, Tomasz Zieliński';
  // The guests are one text, separated by a comma and a space, and not a list. The next check
  // splits it at the same separator to get the names in the order in which they were given.
  expect((await say("who's coming")).userAction).toMatchObject({ fieldValue: guests });
  expect(namesIn(await say('call them'))).toEqual(guests.split(', '));
  // "Them" stands for both guests, "him" for the one who is a man. The pronoun has to select among
  // the people in the appointment, without asking and without going back to contacts from
  // elsewhere in the chat.
  expect(namesIn(await say('call him'))).toEqual(['Tomasz Zieliński']);
  const invite = async (names: string) => (await say(`Invite ${names} to the meeting`)).userAction;
  expect(await invite('Tomasz')).toMatchObject({ message: 'already_invited' });
  // One first name is clear, but the other name fits several people, so the assistant asks before
  // it adds anybody. The answer then has to add both: the guest who was clear from the start must
  // not get lost while the other one is being chosen.
  expect(await invite('Aoife and Hugh Hayes')).toMatchObject({ type: 'pick_one' });
  expect((await say('the one in Tuam')).userAction).toMatchObject({
    type: 'edit',
    addedItems: [{ values: { ContactName: 'Aoife Brennan' } }, { values: { ContactName: 'Hugh Hayes' } }],
  });
});

test('colleagues are in a meeting, with or without customers', async () => {
  // A result can have further answers in `others`. This puts the main one first and the rest after
  // it, and reads the value of each; an answer without an action gives undefined instead of an
  // error.
  const namesOf = ({ userAction, others = [] }: Result) =>
    [userAction, ...others.map((other) => other.userAction)].map((action) => Object(action).fieldValue);
  const [colleagues] = namesOf(await say("who's in the sales meeting"));
  expect(colleagues).toContain('Orla Fitzgerald');
  // The customer is the main answer and the colleagues follow as a second one. The exact length
  // counts: with colleagues alone, as in the sales meeting above, there is a single entry.
  expect(namesOf(await say("who's in the site walk"))).toEqual(['Aoife Brennan', expect.stringContaining('Marek')]);
});

test('a person whom the user has invited is in an appointment without a main contact', async () => {
  const form = await say('invite Marta Silva to the sales meeting');
  const { addedItems = [] } = form.userAction as bot.EditUserAction;
  const key = form.getRows()?.rows[0]?.getPrimaryKeyValue();
  // Stores the invitation on the server directly, as a child of the appointment, with the values
  // that the form would have added. The answers below then have to come from the list of
  // participants, since this meeting has no main contact who could be found in the appointment
  // itself.
  await send('POST', `activities/${key}/child/ActivityContact`, addedItems[0]?.values ?? {});
  expect((await say("who's in the sales meeting")).userAction).toMatchObject({ fieldValue: 'Marta Silva' });
  expect(namesIn(await say('call her'))).toEqual(['Marta Silva']);
});

test('a person who isn’t coming is removed from an appointment', async () => {
  const form = await say("Eoin isn't coming to the reference visit");
  // The person is in two places and has to leave both. The main contact is cleared with null,
  // which differs from leaving the field out, and the entry in the list of participants is marked
  // as removed. Doing one without the other would still show the person in the appointment.
  expect(form.userAction).toMatchObject({
    changes: { PrimaryContactId: null },
    addedItems: [{ values: { ActivityContactId: expect.anything() }, isRemoved: true }],
  });
  // There is nothing to remove for somebody who wasn't invited. The assistant says so, instead of
  // opening a form without changes.
  expect((await say('take Marta off the reference visit')).userAction).toMatchObject({ message: 'not_invited' });
});

test('people who aren’t the main contact are found by their appointments, and these by them', async () => {
  const form = await say('visit Lough Derg on 7 January 2040 at 2 with Eoin and Marta');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  // One of the two guests is the main contact, while the other is in the list of participants
  // alone. The visit is recognized by its key, because the searches below go by things that its
  // subject need not contain: the second guest and the town of the customer.
  const key = row.getUniqueKey();
  const keysIn = (result: Result) => (result.getRows()?.rows ?? []).map((each) => each.getUniqueKey());
  expect(keysIn(await say('am I meeting Marta in January 2040'))).toEqual([key]);
  await say('what do I have on 7 January 2040');
  expect(keysIn(await say('cancel the one with Marta'))).toEqual([key]);
  // Asks for the day again, since the request in between has narrowed the conversation to a single
  // appointment. "The one in" needs a list from which to select.
  await say('what do I have on 7 January 2040');
  expect(keysIn(await say('move the one in Killaloe to 3'))).toEqual([key]);
});

test('after the question whom the user means, the last call is found, too', async () => {
  await say('when did I last talk to Oisín Sheehan');
  // Several people have the name, so the first sentence ends in a question. The town answers it,
  // and the engine then has to finish the original request. The expected resource shows this: it
  // is the interactions, where calls are found, and not the contact that was chosen.
  expect(await say('the one in Dingle')).toMatchObject({ resource: 'interactions' });
});

test('after an appointment and the way there, "it" is still the appointment', async () => {
  await say('Show appointment Reference visit');
  expect(await say('how do I get there')).toMatchObject({ resource: 'accounts' });
  // The way there leads to the account, whose address is needed, and this becomes the latest
  // record in the conversation. But an account has no time that could be pushed back, so the
  // pronoun has to reach past it to the appointment.
  expect(await say('push it back half an hour')).toMatchObject({ resource: 'appointments' });
});

test('after an appointment, a name means its participant', async () => {
  await say('when is the product demonstration at Clonmel Mills');
  // Other contacts share this first name. Right after an appointment, the participant is meant, so
  // the call needs no question.
  expect(namesIn(await say('call Hugh'))).toEqual(['Hugh Kowalska']);
});

test('an appointment that was just saved only has its own people', async () => {
  const [row] = (await say('meeting with Helen Power on 7 January 2040 at 11')).getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  const subjects = async (request: string) => (await say(request)).getRows()?.rows.map((each) => each.get('Subject'));
  // Both questions come right after the save, when the new appointment is the latest record. It
  // must not turn up in an answer about somebody else just because it is recent. Its subject
  // 'Meeting' was derived from the request, which named none.
  expect(await subjects('what appointments do I have with Gerard')).not.toContain('Meeting');
  expect(await subjects('what appointments do I have with Helen')).toEqual(['Meeting']);
});

test.each(['and the one in Tuam', 'and Hugh Hayes in Tuam'])(
  'after a question about one of several people with a name, "%s" is another one',
  async (next) => {
    await say("what's Hugh Hayes's number");
    await say('Killarney');
    // The first question was settled by choosing the person in one town. The follow-up names
    // another town, with or without repeating the name, and has to start a new choice among the
    // people of that name instead of searching within the one already chosen.
    expect((await say(next)).getRows()?.rows[0]?.get('City')).toBe('Tuam');
  },
);

test('a meeting "with her and Eoin" has both people', async () => {
  await say('Show Marta Silva');
  const form = await say('book a meeting with her and Eoin on 7 January 2040 at 9');
  const [row] = form.getRows()?.rows ?? [];
  // An appointment has one field for its main contact and a list for further people. The person
  // named in the sentence gets the field, and the one whom "her" refers to is the first entry of
  // the list, so neither replaces the other.
  expect(row?.get('PrimaryContactName')).toBe('Eoin Gleeson');
  expect(row?.getChildRow('ActivityContact', 0)).toMatchObject({ ContactName: 'Marta Silva' });
});

test.each([
  // Takes the place of Eoin Gleeson, instead of being invited in addition to him.
  ['Show appointment Reference visit', { ActivityContactId: expect.anything(), ContactName: 'Marta Silva' }],
  ['Show Heat recovery, still house', { PartyName: 'Marta Silva', PrimaryFlag: true }],
])('after "%s", a new contact is also the main one in the list of contacts', async (request, values) => {
  await say(request);
  // The two forms have different names for their main contact: PrimaryContactName in an
  // appointment and PrimaryContactPartyName in an opportunity. The computed key picks the one that
  // fits the request. Setting the field isn't enough, since the list of contacts has to include
  // the person as well.
  expect((await say('set the contact to Marta Silva')).userAction).toMatchObject({
    changes: { [request.includes('visit') ? 'PrimaryContactName' : 'PrimaryContactPartyName']: 'Marta Silva' },
    addedItems: [{ values }],
  });
});

test('a customer without visits has a last contact, which may have been a call', async () => {
  // Separates the further answers from the main one. The rest pattern copies own properties alone,
  // so use `visits` for plain values such as its resource, and not for methods that come from a
  // prototype.
  const { others, ...visits } = await say('when did I last visit Dunmore Bakery Group');
  expect(visits.resource).toBe('appointments');
  // The account stores the date of the last contact, whatever kind it was. It comes as a second
  // answer, so the user learns of it without mistaking it for a visit; the main answer still
  // refers to appointments.
  expect(others.map(({ userAction }) => userAction)).toMatchObject([{ field: 'LastContactDate' }]);
});

test('the last contact of a person may have been with a colleague, so the answer names the company', async () => {
  const { others, ...visits } = await say('when did I last see Helen Power');
  // The second answer consists of the account's record and not of the person's. The action names
  // the company as well, because the date would otherwise read as if this person had been the one
  // contacted.
  expect([visits.resource, ...others.flatMap(namesIn)]).toEqual(['appointments', 'Dunmore Bakery Group']);
  expect(others.map(({ userAction }) => userAction)).toMatchObject([{ company: 'Dunmore Bakery Group' }]);
});

test('a question about two fields gets both answers', async () => {
  const { userAction, others } = await say("what's Ronan Kerrigan's job title and email");
  // The first field is answered by the result itself and the second by an entry of `others`.
  // Putting them into one array checks the order of the question, too.
  expect([userAction, ...others.map((other) => other.userAction)]).toMatchObject([
    { fieldValue: 'Managing director' },
    { fieldValue: 'ronan.kerrigan@kerrigancoldstorage.example' },
  ]);
});

test('"follow up on it" says in the subject what it is', async () => {
  await say('Show Compressor exchange, store 3');
  // The request gives no subject of its own, so "it" has to be replaced with the name of the
  // record. A task that is called "Follow up on it" would mean nothing outside the conversation.
  expect(namesIn(await say('follow up on it on Friday'))).toEqual(['Follow up: Compressor exchange, store 3']);
});

test.each([
  ['for Gerard Hanley', { PrimaryContactName: 'Gerard Hanley' }],
  ['for Monday', { DueDate: expect.any(String) }],
])('right after a task is saved, "%s" changes it', async (detail, changes) => {
  // The "yes" has already saved the task and closed the question. A detail that follows must
  // become a change to the stored record, hence the type 'edit' below; treating it as a request of
  // its own would lose the connection.
  for (const utterance of ['Create a task to order ice', 'yes']) await say(utterance);
  expect((await say(detail)).userAction).toMatchObject({ type: 'edit', changes });
});

test.each([
  ['cancel it', { StatusCode: 'CANCELED' }],
  ['call it Plant tour', { Subject: 'Plant tour' }],
])(
  '"%s" means the appointment that the user has just saved, not the task for which the app asks again',
  async (utterance, changes) => {
    // This task stays unfinished while the appointment is created, so two records compete for
    // "it". Both forms have a subject and a status, and the changes alone can't decide between
    // them. The record that was saved last has to win. The second row also looks like a request to
    // phone somebody.
    await say('Create a task to send the price list');
    const rows = (await say('new appointment tomorrow at 3pm')).getRows();
    await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', rows));
    expect((await say(utterance)).userAction).toMatchObject({ type: 'edit', changes });
  },
);

test.each([
  ['call 0871234567', '0871234567'],
  ['text +353 87 123 4567 that I am late', '+353 87 123 4567'],
  ['call 112', '112'],
  ['email mary@byrne.example', 'mary@byrne.example'],
])('"%s" uses that number or address, not the one of the current contact', async (utterance, address) => {
  await say('Show Ronan Kerrigan');
  // The map of records is empty, so the number or address comes from the sentence and nothing from
  // the selected contact is attached to the action. A record in `rows` would suggest that the
  // person on screen is being called.
  const { deviceAction, rows } = await say(utterance);
  expect([deviceAction?.address, rows.size]).toEqual([address, 0]);
});

test.each([
  ['call Gerard Hanley on his mobile', ['MobileNumber']],
  ['call Gerard Hanley on his office number', ['WorkPhoneNumber']],
])('"%s" uses no other number', async (utterance, attributes) => {
  // The array is compared by length as well. A second attribute would let the phone offer another
  // number than the one that the user has asked for.
  expect((await say(utterance)).deviceAction).toMatchObject({ attributes });
});

test('the user can describe whom to call among people with the same name', async () => {
  await say('call Oisín');
  // A town in which nobody of that name lives must neither choose someone nor close the question.
  // The next reply shows that the choice is still open, because it narrows down the same people.
  expect((await say('the one in Nowhere Town')).userAction).toMatchObject({ message: 'not_understood' });
  const shorterList = await say('the one in Dungarvan');
  // Several people may be left in this town. The set shows that nobody from elsewhere is among
  // them; the full name in the next reply then makes the choice and places the call.
  expect(new Set(shorterList.getRows()?.rows.map((row) => row.get('City')))).toEqual(new Set(['Dungarvan']));
  const { deviceAction, rows } = await say('Oisín Daly');
  expect([deviceAction?.action, rows.get('contacts')?.rows[0]?.get('City')]).toEqual(['CALL', 'Dungarvan']);
  // Here the choice takes two steps: the town leaves more than one person, and the job title
  // decides. The title has to be applied to the people who are left, not to buyers in general.
  for (const utterance of ['call Siobhán Hayes', 'the one in Tralee']) await say(utterance);
  expect((await say('the buyer')).getRows()?.rows.map((row) => row.get('AccountName'))).toEqual([
    'Tralee Bread and Cake',
  ]);
});

test.each(['call Oisín', 'call oisin egan'])('"%s" offers nobody called Róisín', async (utterance) => {
  const result = await say(utterance);
  // The other name contains the same letters after its first one, so a plain search for a part of
  // the name would find it, too. The second sentence is typed in lower case without accents, which
  // must not widen the result either.
  expect(new Set(namesIn(result).map((name) => name.split(' ')[0]))).toEqual(new Set(['Oisín']));
  // Makes sure that there was a choice to be offered. The set above would look the same with a
  // single person.
  expect(result.getRows()?.totalResults).toBeGreaterThan(1);
});

test('"deals at Mallow Creamery" finds only those of this account', async () => {
  const deals = await say('deals at Mallow Creamery');
  // The set has one element if the rows agree in their account. A deal of another customer, for
  // instance one with a similar name, would add a second.
  expect(new Set(deals.getRows()?.rows.map((row) => row.get('TargetPartyName')))).toEqual(new Set(['Mallow Creamery']));
});

test.each([
  ['Show task Return Gerard’s call', 'when is it due', 'DueDate'],
  ['Show appointment Reference visit', 'when is it', 'ActivityStartDate'],
  ['Show Freezer retrofit, Mallow plant', 'when does it close', 'EffectiveDate'],
])('after "%s", "%s" asks for the field %s', async (request, utterance, field) => {
  await say(request);
  // "When" has no field of its own; the type of the record on screen decides. A task answers with
  // its due date, an appointment with its start, and a deal with the day on which it is expected
  // to close.
  expect((await say(utterance)).userAction).toMatchObject({ field, fieldLabel: expect.any(String) });
});

test('the question before saving offers the customer on screen for a task that belongs to nobody', async () => {
  await say('Show Ballymore Creamery');
  const { userAction } = await say('create a task to measure the hall');
  // The task names nobody, so the customer on screen is offered in the question rather than
  // entered without asking. Once the user names a customer, the offer has served its purpose and
  // must be gone from the next question.
  expect(userAction).toMatchObject({ suggestedCustomer: 'Ballymore Creamery' });
  expect((await say('for Ballymore Creamery')).userAction).toMatchObject({ suggestedCustomer: undefined });
});

test('a follow-up task belongs to the customer on screen', async () => {
  await say('Show Ballymore Creamery');
  const task = (await say('follow-up task: send the quote')).getRows()?.rows[0];
  // Unlike the task in the test before, a follow-up refers to something by its very name, so the
  // customer on screen is entered directly and needs no confirmation of its own.
  expect(task?.get('AccountName')).toBe('Ballymore Creamery');
});

test('the question before saving says which names could not be linked', async () => {
  // The first name fits several contacts, and the task is not held up for that: the question
  // before saving lists the name as unlinked. After the user has named a person, the list is empty
  // and the contact is set.
  expect((await say('create a task to call Oisín')).userAction).toMatchObject({ unlinkedNames: ['Oisín'] });
  const linked = await say('for Helen Power');
  expect(linked.userAction).toMatchObject({ unlinkedNames: [] });
  expect(linked.getRows()?.rows[0]?.get('PrimaryContactName')).toBe('Helen Power');
});

// A task stores a day but no time. "Tomorrow at 3" is therefore split: the day goes into DueDate,
// and "at 3" stays in the subject, where it would otherwise be lost. In the last row, "this
// morning" belongs to the visit and not to the call, so it stays in the subject as a whole and
// sets no date.
test.each([
  ['tomorrow at 3', 'Call Gerard Hanley at 3'],
  ['tomorrow morning', 'Call Gerard Hanley in the morning'],
  ['about the visit this morning', 'Call Gerard Hanley about the visit this morning'],
])('a task to call somebody "%s" has the subject "%s"', async (time, subject) => {
  // At 21:00, "this morning" lies in the past and can't be the due date. Earlier in the day, the
  // expectation about the absent date might not hold.
  skipToEvening();
  const answer = await say(`remind me to call Gerard Hanley ${time}`);
  expect(namesIn(answer)).toEqual([subject]);
  // The morning is over.
  expect(answer.getRows()?.rows[0]?.get('DueDate') !== undefined).toBe(time.startsWith('tomorrow'));
});

test('a task is saved once, after the user has confirmed it, with the requested values', async () => {
  const question = await say('Create a task to call Kerrigan tomorrow at three');
  expect(question.userAction?.type).toBe('confirm_commit');
  // Nothing may reach the server before the answer. Checking this between the question and the
  // "yes" tells a save after confirmation from one that was made too early.
  expect(writes()).toEqual([]);
  const saved = await say('yes');
  expect(saved.userAction).toMatchObject({ message: 'Create issued' });
  // The second "yes" has no question to answer. The comparison below expects an array with one
  // body, so another save of the same task would make it fail.
  await say('yes');
  expect(writes().map(({ body }) => body)).toEqual([
    expect.objectContaining({ Subject: 'Call Kerrigan at three', DueDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) }),
  ]);
});

// A company named in the request wins over the one on screen. If the name is unknown, the field
// stays empty; falling back to the customer on screen would assign the record to the wrong company
// without a word. A list of tomorrow's tasks in between also ends the connection to the customer
// shown before.
test.each([
  ['Show Ballymore Creamery > create a contact', 'Ballymore Creamery'],
  ['Show Ballymore Creamery > create a contact for Ballymore Creamery', 'Ballymore Creamery'],
  ['Show Ballymore Creamery > create a contact for Adare Dairies', 'Adare Dairies'],
  ['Show Ballymore Creamery > add a contact to Adare Dairies', 'Adare Dairies'],
  ['Show Ballymore Creamery > create a contact for Nobody & Sons', undefined],
  ['tasks for Dunmore Bakery Group > log a visit: all fine', 'Dunmore Bakery Group'],
  ['Show Ballymore Creamery > book a meeting tomorrow at 3', 'Ballymore Creamery'],
  ['Show Ballymore Creamery > tasks for tomorrow > book a meeting tomorrow at 3', undefined],
  ["Show Ballymore Creamery > new lead: cold store for Moran's Fish", undefined],
])('after "%s", the new record belongs to the account %s', async (conversation, account) => {
  let result: Result | undefined;
  // Sends the sentences one after another, because each depends on the state that the ones before
  // have left. The result is overwritten each time, so the checks look at the last one.
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  const row = result?.getRows()?.rows[0];
  // Leads keep their customer in CustomerPartyName, the other records of this table in
  // AccountName. If neither has a value, the result is undefined, which is what the rows without
  // an account expect.
  expect(row?.get('AccountName') ?? row?.get('CustomerPartyName')).toBe(account);
});

test("a new contact after an opportunity belongs to its account, and doesn't get the key of its main contact", async () => {
  await say('Show Freezer retrofit, Mallow plant');
  const row = (await say('create a contact called Mary Byrne')).getRows()?.rows[0];
  // The account is taken from the deal on screen. The key has to be undefined, because a new
  // contact gets its own when it is saved; with the key of the deal's main contact, the form would
  // refer to that existing person.
  expect([row?.get('AccountName'), row?.getPrimaryKeyValue()]).toEqual(['Ballymore Creamery', undefined]);
});

// The right column has the values that the sentence implies, and the form may contain more, such
// as suggested times. Amounts are expanded, so "80k" is 80,000, and names get their usual
// spelling, so "mary o sullivan" becomes a first name and "O'Sullivan". A town goes into the first
// address of an account, which is marked as the primary one, but into the location of an
// appointment.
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
  expect((await say(utterance)).getRows()?.rows[0]?.getCurrentValues()).toMatchObject(values);
});

test('the app fills a report on an appointment, and adds what the user says', async () => {
  // Without call reports in this list, the report isn't created by questions in the chat. The
  // engine opens a form for it instead: the row in the result is the appointment on which it
  // reports, and the words of the user travel separately in reportValues.
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  await say('Show appointment Reference visit');
  const report = await say('log a call report for it: they want a quote');
  expect([namesIn(report), report.userAction]).toMatchObject([
    ['Reference visit'],
    { type: 'create', resource: 'callReports', reportValues: { ActivityDescription: 'They want a quote' } },
  ]);
});

test('"make it the fourth" corrects a new record instead of choosing from an earlier list', async () => {
  // Opens a numbered list before the task, so "the fourth" has two possible meanings. The open
  // question about the task is newer and has to win; a selection from the list would show a deal
  // instead.
  for (const utterance of ['my open opportunities', 'create a task to buy milk']) await say(utterance);
  for (const [reply, day] of [
    ['no, make it the fourth', '-04"'],
    ['no the fifth', '-05"'],
  ] as const) {
    const { userAction } = await say(reply);
    expect(userAction).toMatchObject({ type: 'confirm_commit' });
    // Searches the text of the action for the end of a date, such as '-04"' for the fourth. The
    // month and year are left open, since they depend on the day on which the test runs.
    expect(JSON.stringify(userAction)).toContain(day);
  }
});

test('a new appointment has the requested time and contact', async () => {
  const row = (await say('Schedule a meeting with Aoife Brennan tomorrow at 10 about the compressor')).getRows()
    ?.rows[0];
  const today = new Date();
  // Adding 1 to the day also works at the end of a month, because Date carries it over: 31 + 1
  // becomes the first of the next month. The hour is 10 in local time.
  const start = new Date(today.getFullYear(), today.getMonth(), today.getDate() + 1, 10).getTime();
  const times = ['ActivityStartDate', 'ActivityEndDate'].map((name) => Date.parse(String(row?.get(name))));
  // The request has no end, so the appointment is expected to last an hour, which is 60 × 60,000 =
  // 3,600,000 milliseconds.
  expect(times).toEqual([start, start + 60 * 60_000]);
  expect([row?.get('Subject'), row?.get('PrimaryContactName')]).toEqual(['The compressor', 'Aoife Brennan']);
});

test('a new deal has its amount and its probability, which leads have no field for', async () => {
  const row = (await say('New deal for Mallow Creamery, oven doors, 20k, 60% chance')).getRows()?.rows[0];
  expect([row?.get('Revenue'), row?.get('WinProb')]).toEqual([20_000, 60]);
  // A lead has no place for a probability. The sentence is turned down as a whole, since a form
  // without the 60% would hide from the user that a part of it was dropped.
  const { userAction } = await say('New lead for Mallow Creamery, oven doors, 60% chance');
  expect(userAction).toMatchObject({ message: 'not_understood' });
});

test('a new amount without a unit has the one from before', async () => {
  await say('Show Freezer retrofit, Mallow plant');
  const changesAfter = async (reply: string) => Object((await say(reply)).userAction).changes;
  // "120" on its own takes over the unit in use and becomes 120,000. With a currency it is
  // complete, and the deal is set to exactly 120.
  expect(await changesAfter('make it 120')).toEqual({ Revenue: 120_000 });
  expect(await changesAfter('make it 120 euros')).toEqual({ Revenue: 120 });
  // The second question follows in the callback, so it is asked after the first has been answered.
  // The limit of "over 50k" passes its unit on: "over 100" becomes 100,000, which is read from the
  // first condition of the search.
  const [limit] = Object(await say('deals over 50k').then(() => say('over 100'))).responseType.dynamicParams;
  expect(limit.value).toBe(100_000);
});

test('"there" is the place to which the user has changed the list', async () => {
  for (const utterance of ['customers in Galway', 'and in Mayo']) await say(utterance);
  const towns = (await say('prospects there')).getRows()?.rows.map((row) => row.get('City'));
  // The list began with one county and was changed to another. The set of towns holds the only one
  // in which the second county has prospects, so "there" follows the change and doesn't return to
  // the first county.
  expect(new Set(towns)).toEqual(new Set(['Westport']));
});

test('a visit with a report counts once', async () => {
  const visits = await say('what visits did I do in the last 60 days');
  // Visits can be in two lists, the appointments and the call reports, so the rows of the main
  // answer and of the further ones are joined before they are checked.
  const rows = [visits, ...visits.others].flatMap((list) => list.getRows()?.rows ?? []);
  expect(rows.some((row) => row._getResourceName() === 'callReports')).toBe(true);
  // A row with a CallReportId is a visit on which a report exists. The report is in the answer
  // already, as the check above makes sure, and with this row the same visit would be listed
  // twice.
  expect(rows.filter((row) => row.get('CallReportId'))).toEqual([]);
});

test('an unknown remark about the customer on screen does not change whom "them" means', async () => {
  await say('Show Lough Derg Distillers');
  // The sentence is a remark that the assistant has no use for, though it contains a place. That
  // place must not take over: the customer shown before is still the one who gets the brochure.
  await say("they're in Mallow");
  const row = (await say('remind me to send them the brochure')).getRows()?.rows[0];
  expect(row?.get('AccountName')).toBe('Lough Derg Distillers');
});

test('the subject of a new task consists of the words of the user, even if they name a type', async () => {
  await say('new task for Helen Power');
  // The assistant has asked for the subject here. The single word also names a kind of
  // appointment, but as an answer to this question it is just text.
  expect((await say('visit')).getRows()?.rows[0]?.get('Subject')).toBe('Visit');
});

// A call is reported with its type, while a text message has none to report. In the third row,
// another person occurs in the words of the report; the contact has to stay the one who was
// called.
test.each([
  ['Call Gerard Hanley', 'log it', 'CALL'],
  ['Call Gerard Hanley', 'log it: he wants a quote', 'CALL'],
  ['Call Gerard Hanley', 'log it, he will tell Ana Popescu', 'CALL'],
  // There's no type for text messages.
  ['text Gerard Hanley the parts are here', 'log that', undefined],
])('after "%s", "%s" reports on that', async (request, utterance, type) => {
  await say(request);
  const result = await say(utterance);
  const row = result.getRows()?.rows[0];
  expect([result.resource, row?.get('ActivityTypeCode'), row?.get('PrimaryContactName')]).toEqual([
    'callReports',
    type,
    'Gerard Hanley',
  ]);
  const minute = 60_000;
  // The report starts at about the time of the call. Three minutes, or 180,000 milliseconds, leave
  // room for a short conversation and for the run of the test itself.
  expect(Date.parse(String(row?.get('ActivityStartDate')))).toBeGreaterThan(Date.now() - 3 * minute);
});

test('a report on a visit today has a time, and "log that" still means it while it is in the form', async () => {
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  const report = await say('log a visit with Marta Silva today');
  expect(Date.parse(String(report.getRows()?.rows[0]?.get('ActivityStartDate')))).toBeLessThanOrEqual(Date.now());
  // Compares by identity and not by content. "Log that" has to return to the same row, which may
  // hold edits by now, instead of preparing a second report on the same visit.
  expect((await say('log that')).getRows()).toBe(report.getRows());
});

test('a new appointment at an hour that is over today is tomorrow', async () => {
  skipToEvening();
  const row = (await say('Schedule a meeting with Aoife Brennan at 10am')).getRows()?.rows[0];
  // Hours beyond 23 run into the next day, so 24 + 10 is 10:00 tomorrow. It is 21:00 in this test,
  // and an appointment at 10 today would already be over.
  const tomorrow = new Date(new Date().setHours(24 + 10, 0, 0, 0));
  expect(new Date(String(row?.get('ActivityStartDate')))).toEqual(tomorrow);
});

test('"log it" reports on the selected appointment, unless the visit was at another time', async () => {
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  await say('Show appointment Reference visit');
  // reportValues tells the two kinds of report apart. If it is an object, the report is based on
  // an appointment, and it contains what the user has added; if it is undefined, the report stands
  // for itself.
  expect((await say('log it')).userAction).toMatchObject({ resource: 'callReports', reportValues: {} });
  await say('appointments next week');
  const secondReport = await say('log a report for the second one');
  expect(secondReport.userAction).toMatchObject({ resource: 'callReports', reportValues: {} });
  await say('Show appointment Reference visit');
  // Each of these says something that doesn't go with the selected appointment, such as another
  // day. The appointment is shown again after each one, because the new report has become the
  // latest record by then.
  for (const utterance of ['log a visit yesterday at 3', 'log my visit to them', 'log my visit today']) {
    expect((await say(utterance)).userAction).toMatchObject({ reportValues: undefined });
    await say('Show appointment Reference visit');
  }
});

// The appointment took place from 9:30 to 10:15 today. A report is attached to it if the person or
// customer and the time agree, where "today from 9:30 to 10:15" and a plain "this morning" both
// do. A call, a meeting yesterday or a visit at 1pm is something else, and gets a general subject
// such as 'Meeting' or 'Site visit'.
test.each([
  ['log my meeting with Aoife Brennan today', 'Freezer retrofit, site walk'],
  ['I met Aoife Brennan this morning, she is happy', 'Freezer retrofit, site walk'],
  ['I was at Ballymore Creamery this morning, all fine', 'Freezer retrofit, site walk'],
  ['log a call with Aoife Brennan today', 'Call'],
  ['log my meeting with Aoife Brennan yesterday', 'Meeting'],
  ["log this morning's visit: they want a door", 'Freezer retrofit, site walk'],
  ['log my visit to Ballymore Creamery today from 9:30 to 10:15, all good', 'Freezer retrofit, site walk'],
  ['log a visit to Ballymore Creamery at 1pm', 'Site visit'],
  ['log a visit to Ballymore Creamery, all good', 'Freezer retrofit, site walk'],
  // She wasn't invited to the appointment.
  ['I met Aoife Brennan and Ciara Hurley today', 'Meeting'],
])('"%s" reports on the appointment if there was one', async (utterance, subject) => {
  // Moves to 21:00, when the appointment of the morning is over and can be reported on at whatever
  // time of day the test runs.
  skipToEvening();
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  expect((await say(utterance)).getRows()?.rows[0]?.get('Subject')).toBe(subject);
});

test.each(['log a call with Gerard Hanley, no answer', "Gerard Hanley didn't answer"])(
  '"%s" reports on a call that took no time',
  async (utterance) => {
    const row = (await say(utterance)).getRows()?.rows[0];
    expect(Date.parse(String(row?.get('ActivityStartDate')))).toBeGreaterThan(Date.now() - 2 * 60_000);
    // Nobody answered, so the call has the same start and end. A usual duration would put a
    // conversation into the records that never took place.
    expect(row?.get('ActivityEndDate')).toBe(row?.get('ActivityStartDate'));
  },
);

test('an opportunity that comes from a visit has the contact of the visit', async () => {
  await say('Show appointment Compressor quote review');
  // Notes the key of the visit's contact for the comparison below. Asking for the contact makes
  // this person the latest record, which is why the appointment has to be shown again before "from
  // that".
  const contact = (await say('the contact')).getRows()?.rows[0]?.getPrimaryKeyValue();
  await say('Show appointment Compressor quote review');
  const deal = (await say('create an opportunity from that')).getRows()?.rows[0];
  expect(deal?.get('PrimaryContactId')).toBe(contact);
});

test('a new visit has nothing to do with the report of the one before', async () => {
  await say('call reports last month');
  await say('the first one');
  const row = (await say('book a meeting there on 5 March 2040 at 3pm')).getRows()?.rows[0];
  // The report before supplies the account for "there", and nothing else. If its key were copied
  // as well, the new visit would refer to a report on an earlier one.
  expect([row?.get('AccountId'), row?.get('CallReportId')]).toEqual([expect.anything(), undefined]);
});

test('the time of a new appointment can change before the user says whom it is with', async () => {
  await say('book a meeting with Siobhán Hayes on 5 March 2040 at 3pm');
  // The question whom the meeting is with is still open, and this sentence doesn't answer it. It
  // has to change the prepared appointment and leave the question as it is, so that the town in
  // the next reply can choose the person. "Half past 4" follows 3pm and therefore means 16:30.
  await say('make it half past 4');
  const row = (await say('the one in Dingle')).getRows()?.rows[0];
  expect(new Date(String(row?.get('ActivityStartDate')))).toEqual(new Date(2040, 2, 5, 16, 30));
});

// A month without a day stands for its end when a deal closes, so March 2040 becomes 31 March. For
// an appointment "today", the assistant sets no start at all instead of inventing an hour.
test.each([
  // The form suggests a time for today.
  ['book a meeting with Aoife Brennan today', 'ActivityStartDate', undefined],
  ['new deal for Mallow Creamery closing in March 2040', 'EffectiveDate', '2040-03-31'],
])('"%s" sets %s to %s', async (utterance, name, value) => {
  expect((await say(utterance)).getRows()?.rows[0]?.get(name)).toBe(value);
});

test('a corrected time replaces the one in the subject of a new task', async () => {
  await say('remind me to call Gerard Hanley tomorrow at 10');
  // The hour is a part of the subject, because tasks have no field for it. The new one has to
  // replace "at 10" where it stands, in the words that the user has chosen; adding it at the end
  // would leave both hours in the text.
  expect(namesIn(await say('make it half eleven instead'))).toEqual(['Call Gerard Hanley at half eleven']);
  const { rows } = (await say('make it 4 January 2030 at 3')).getRows() ?? {};
  expect(rows?.map((row) => [row.get('Subject'), row.get('DueDate')])).toEqual([
    ['Call Gerard Hanley at 3', '2030-01-04'],
  ]);
  await say('yes');
  // By now the task is saved, so the correction opens a change to the stored record. A bare "4"
  // still means the hour, as it replaces the "3" in the subject, and not the fourth day of a
  // month.
  expect((await say('make it 4')).userAction).toMatchObject({
    type: 'edit',
    changes: { Subject: 'Call Gerard Hanley at 4' },
  });
});

test('"the first one too" repeats the last change', async () => {
  await say('deals for Lough Derg Distillers');
  const { userAction, rows } = await say('push the second one to March 2040');
  // The action holds just the changed values, while the record itself is in `rows`, a map whose
  // values are pages. Flattening the pages gives the one deal that was selected by its position.
  const [deal] = [...rows.values()].flatMap((page) => page.rows);
  if (!deal) throw new Error('No deal to change');
  // Does what the form would do: it puts the proposed values into the record and commits them. The
  // message after it reports the save to the conversation, so there is a last change that "too"
  // can repeat. March 2040 has become 31 March, and the same day is expected for the other deal.
  await change(deal, Reflect.get(Object(userAction), 'changes'));
  await state.store.dispatch(
    bot.issueBotMessage('edit_save', 'opportunities', Object.assign(new model.CollectionOfRows(), { rows: [deal] })),
  );
  expect((await say('and the first one too')).userAction).toMatchObject({ changes: { EffectiveDate: '2040-03-31' } });
});

test('a longer visit that is over has begun earlier', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(15, 0, 0, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const hoursAfter = async (utterance: string) => {
    const [row] = (await say(utterance)).getRows()?.rows ?? [];
    return ['ActivityStartDate', 'ActivityEndDate'].map((name) => new Date(String(row?.get(name))).getHours());
  };
  // It is 15:00, and the visit is over without a known duration, so it gets the hour before: 14 to
  // 15. When the user says that it took two hours, the end stays where it is and the start moves
  // back to 13. Moving the end instead would place it in the future.
  expect(await hoursAfter('met Seamus Mallowney today: happy with the tour')).toEqual([14, 15]);
  expect(await hoursAfter('it took two hours')).toEqual([13, 15]);
});

test('"and one to Seamus" repeats the last reminder for him', async () => {
  await say('remind me to send Helen the brochure');
  await say('yes');
  const row = (await say('and one to Seamus')).getRows()?.rows[0];
  // The other person takes two places: the name in the subject and the contact of the task. What
  // is to be sent is repeated from the reminder that was just saved.
  expect([row?.get('Subject'), row?.get('PrimaryContactName')]).toEqual([
    'Send Seamus the brochure',
    'Seamus Mallowney',
  ]);
});

test('a meeting with "the first one" on a certain day is with that customer', async () => {
  const list = (await say('customers in Clonmel')).getRows()?.rows ?? [];
  const row = (await say('book a meeting with the first one on Tuesday at 11')).getRows()?.rows[0];
  // The day and hour in the sentence belong to the meeting. They must not be read as a condition
  // for "the first one", which means the top of the list of customers.
  expect(row?.get('AccountName')).toBe(list[0]?.get('OrganizationName'));
});

test('a saved task for somebody else names that person', async () => {
  for (const utterance of ['remind me tomorrow to send Eoin Gleeson the drawings', 'yes']) await say(utterance);
  const { userAction } = await say('it’s for Marta Silva');
  // The recipient is part of the errand, so the stored subject has to name the new person. A
  // change of the contact alone would leave the wrong name in the text that the user sees.
  expect(userAction).toMatchObject({ changes: { Subject: 'Send Marta Silva the drawings' } });
});

test('the answer to "Subject?" can contain the day of the task', async () => {
  await say('remind me');
  // The reply is more than a subject. Its date is taken out and becomes the due date, and what
  // remains begins with a capital letter, without the "to" that connected it to the question.
  const row = (await say('to call the insurance company on 20 January 2040')).getRows()?.rows[0];
  expect([row?.get('Subject'), row?.get('DueDate')]).toEqual(['Call the insurance company', '2040-01-20']);
});

test('an early visit ends at the next such time', async () => {
  const form = await say('book a meeting with Helen Power on 20 January 2040 at 5:30 am');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', form.getRows()));
  // No half of the day is given. The next 6:45 after the start at 5:30 is in the same morning, so
  // the visit lasts an hour and a quarter and not until the evening.
  const { userAction } = await say('make it until 6:45');
  const changes = userAction instanceof bot.EditUserAction ? userAction.changes : undefined;
  expect(new Date(String(changes?.ActivityEndDate))).toEqual(new Date(2040, 0, 20, 6, 45));
});

// 31 January 2040 is a Tuesday, and the wording decides in which direction the day moves. "Make it
// Monday" stays in the same week and goes back to the 30th; "postpone" has to go forward, to 6
// February, and "bring it forward" back, to 27 January. A month later there is no 31st, so the
// last day, 29 February, takes its place.
test.each([
  ['push it back a month', '2040-02-29'],
  ['make it the 25th', '2040-01-25'],
  ['make it Monday', '2040-01-30'],
  ['no, Friday', '2040-02-03'],
  ['postpone it to Monday', '2040-02-06'],
  ['bring it forward to Friday', '2040-01-27'],
  ['move it from Tuesday to Thursday', '2040-02-02'],
  ['move it to the following week', '2040-02-07'],
])('"%s" moves a task of Tuesday, January 31, 2040 to %s', async (utterance, day) => {
  await say('create a task to order ice on 31 January 2040');
  expect((await say(utterance)).getRows()?.rows[0]?.get('DueDate')).toBe(day);
});

// Each sentence has its own reason to be unclear. From Friday the 3rd, Monday could be three days
// ahead or four days back, February has no 31st, the 1st isn't later than the 3rd as "postpone"
// demands, and the task isn't on the Monday from which it is to be moved. The assistant says so
// and doesn't guess.
test.each([
  'move it to Monday',
  'make it the 31st',
  'postpone it to 1 February 2040',
  'move it from Monday to Tuesday',
])('"%s" isn’t clear for a task of Friday, February 3, 2040', async (utterance) => {
  await say('create a task to order ice on 3 February 2040');
  expect((await say(utterance)).userAction).toMatchObject({ type: 'display_message', message: 'unclear_day' });
});

test.each(['I’ll do it on', 'move it to'])(
  '"%s Friday" is about this Friday for a task of a later week',
  async (words) => {
    const [task] = (await say('Show task Return Gerard’s call')).getRows()?.rows ?? [];
    if (!task) throw new Error('There is no task');
    const inDays = (days: number) => new Date(Date.now() + days * 24 * 60 * 60_000);
    // Puts the task 22 days ahead, into a later week than the one the user speaks of. If the
    // weekday were counted from the task's own date, the result would lie about three weeks away.
    await change(task, { DueDate: inDays(22).toISOString().slice(0, 10) });
    // Takes the weekday of the day after tomorrow, so the expected date is two days ahead on
    // whatever day the test runs. The name in the title is an example.
    const weekday = inDays(2).toLocaleDateString('en', { weekday: 'long' });
    expect((await say(`${words} ${weekday}`)).userAction).toMatchObject({
      changes: { DueDate: inDays(2).toISOString().slice(0, 10) },
    });
  },
);

test.each([
  ['call Aoife Brennan', 'MobileNumber'],
  ['call Aoife Brennan at work', 'WorkPhoneNumber'],
  ['what’s Aoife Brennan’s mobile number', 'MobileNumber'],
])('after "%s", "wrong number" changes that number', async (utterance, field) => {
  await say(utterance);
  // The conversation has to remember which number was used or shown, not just whose it was.
  // Without a hint, the call goes to the mobile number; "at work" selects the other field, and the
  // correction must end up in the same one.
  expect((await say('wrong number, it’s 086 1234568')).userAction).toMatchObject({
    changes: { [field]: '086 1234568' },
  });
});

test('after "the others", "show more" continues with the next record', async () => {
  for (const utterance of ['my open tasks', 'the first one']) await say(utterance);
  const others = namesIn(await say('the others'));
  const next = namesIn(await say('show more'));
  // The answer holds more names than its card shows. The card has three of them, with the indexes
  // 0 to 2, so the continuation has to start at index 3, without repeating one or leaving one out.
  expect(next).toEqual(others.slice(3, 3 + next.length));
});

test('a short note for a task is read back and saved word for word', async () => {
  await say('Show task Return Gerard’s call');
  await say('add a note');
  expect((await say('yes')).userAction).toMatchObject({ type: 'create_field_input', field: 'NoteTxt' });
  // "Okay" would be an agreement to a yes-or-no question. Here the text of the note was asked for,
  // so the word is the note itself; it is read back, and the "yes" that follows saves it.
  expect((await say('Okay')).userAction).toMatchObject({ type: 'confirm_commit', fields: [{ value: 'Okay' }] });
  await say('yes');
  const sent = signedIn.server.requests.all.filter(({ method }) => method !== 'GET').at(-1);
  // Note texts are sent in Base64, which is why the expected text is encoded before the search.
  // Reading the last request that isn't a GET skips whatever was loaded after the save.
  expect(JSON.stringify(sent?.body)).toContain(`"NoteTxt":"${btoa('Okay')}"`);
});

test.each([
  [
    'add a note saying Aoife Brennan wants a quote: three compressors',
    'Aoife Brennan wants a quote: three compressors',
  ],
  ['note that they close on Friday', 'they close on Friday'],
  ['add a note: they pay late', 'they pay late'],
])('"%s" opens a new note for the current account with the text "%s"', async (utterance, text) => {
  await say('Show Kerrigan Cold Storage');
  await say(utterance);
  const form = await say('yes');
  // The "yes" confirms which record the note belongs to and doesn't save anything yet. It opens a
  // form for a note, a child of the account, whose text is already prepared.
  expect(form.userAction).toMatchObject({ type: 'create', child: 'Note', isPrepared: true });
  const [account] = form.getRows()?.rows ?? [];
  expect(account?.getPrimaryDisplayAttributeName()).toBe('Kerrigan Cold Storage');
  // A new note is appended to the children of the account, so it is the last one, at the index
  // count - 1. Its text is stored in Base64 and has to be decoded for the comparison, which is
  // exact: the words that introduce the note must be gone.
  expect(atob(String(account?.getChildRow('Note', account.getChildRowCount('Note') - 1)?.NoteTxt))).toBe(text);
});

test('a corrected due date is shown again before it is saved', async () => {
  await say('Create a task to call Kerrigan tomorrow');
  const corrected = await say('actually make it today');
  expect(corrected.userAction?.type).toBe('confirm_commit');
  expect(writes()).toEqual([]);
  await say('yes');
  const today = new Date();
  // Puts the date together from local parts, since "today" is the user's own day. toISOString
  // would give the day in UTC, which can be a different one around midnight. Padding turns a month
  // such as 3 into '03' and leaves the year as it is.
  const DueDate = [today.getFullYear(), today.getMonth() + 1, today.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');
  expect(writes().map(({ body }) => body)).toEqual([expect.objectContaining({ Subject: 'Call Kerrigan', DueDate })]);
});

test("what an errand is about doesn't replace it", async () => {
  await say('Create a task to call Lucia tomorrow');
  const [row] = (await say('it’s about the dock doors')).getRows()?.rows ?? [];
  expect(row?.get('Subject')).toBe('Call Lucia about the dock doors');
  // The topic is a part of the subject that can be replaced by itself. The first remark adds it
  // and the second one exchanges it, while the errand before it stays. The words after "not" say
  // what is replaced and must not appear in the subject.
  const [corrected] = (await say('it’s about the roof, not the doors')).getRows()?.rows ?? [];
  expect(corrected?.get('Subject')).toBe('Call Lucia about the roof');
});

test('a new task can be moved to another customer', async () => {
  await say('Show Ballymore Creamery');
  await say('Create a task to send the brochure');
  // A limit of an amount means nothing for a task. It comes between the correction and the
  // confirmation to show that such a sentence discards neither the draft nor the new contact.
  for (const reply of ['change the contact to Gerard Hanley', 'over 50k', 'yes']) await say(reply);
  const contact = (await say('Show Gerard Hanley')).getRows()?.rows[0];
  // The account has to move along with the contact. If just the contact changed, the task would
  // still belong to the customer who was on screen when it was created.
  expect(writes().map(({ body }) => body)).toEqual([
    expect.objectContaining({
      PrimaryContactId: contact?.get('PartyId'),
      AccountId: contact?.get('AccountPartyId'),
    }),
  ]);
});

test('"their" means the customer, even if the last answer was a single record of theirs', async () => {
  for (const utterance of ['Show Shannon Valley Meats', 'how many open deals do they have']) await say(utterance);
  // The count ends in a single deal, which is then the latest record. Tasks of "theirs" still have
  // to be looked up for the customer, as the parent of the list shows.
  expect(await say('show me their open tasks')).toMatchObject({ parentRecordName: 'Shannon Valley Meats' });
});

test('a surname also finds people after the first page of a list', async () => {
  const namesakes = namesIn(await say('call Siobhán Hayes'));
  for (const utterance of ['never mind', 'call Siobhán']) await say(utterance);
  // The first name alone finds more people than one page holds. The surname must be applied to the
  // whole search and not to the rows that were loaded, so the result has to equal that of the full
  // name, found at the beginning.
  expect(namesIn(await say('Hayes'))).toEqual(namesakes);
});

// The part of the errand that the correction is about gets replaced: a person by a person, and a
// company by a company. In the last row the errand names no person, so the correction sets the
// contact and the subject stays as it was.
test.each([
  ['call Gerard Hanley tomorrow', 'make it for Helen Power instead', 'Call Helen Power'],
  ['call Una Sheehan at Galway Poultry', 'the one at Kilrush Dairies', 'Call Una Sheehan at Kilrush Dairies'],
  ['chase payment from Killarney Mills', 'for Siobhán', 'Chase payment from Killarney Mills'],
])('a task to %s that users correct by "%s" is called "%s"', async (text, correction, subject) => {
  await say(`remind me to ${text}`);
  expect(namesIn(await say(correction))).toEqual([subject]);
});

test('a correction that a script refuses is reported, and not saved', async () => {
  await receive('Create a task to order ice');
  const refusal = new util.ScriptError(util.VKCoreErrorCode.INVALID_REQUEST, 'Ice is always urgent');
  // Keeps the original function before the spy takes its place. The replacement below needs it to
  // build a real processor, in which one method is then exchanged.
  const { getScriptProcessor } = scripting.ScriptProcessorFactory;
  const getProcessor = vi.spyOn(scripting.ScriptProcessorFactory, 'getScriptProcessor');
  // Affects the next processor alone, whose work is rejected with the error above; later ones come
  // from the original again. The correction is thus refused, while the "yes" at the end can save
  // the task.
  getProcessor.mockImplementationOnce((...context) =>
    Object.assign(getScriptProcessor(...context), { process: () => Promise.reject(refusal) }),
  );
  await receive('change its priority to low');
  getProcessor.mockRestore();
  // The error is followed by the question that is still open, marked as a reminder. Without it,
  // the user would see a refusal as the last message and not know what a "yes" would do.
  expect(messagesInChat().slice(-2)).toMatchObject([
    { errorCode: 'BOT_SCRIPT_OUTCOME_ERROR', payload: 'Ice is always urgent' },
    { isReminder: true, userAction: { type: 'confirm_commit' } },
  ]);
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
  // The task is saved without the priority that was refused. '3' is the code for "low", as other
  // changes in these tests show.
  expect(writes()).not.toMatchObject([{ body: { PriorityCode: '3' } }]);
});

test.each([
  ['move it to 4 January 2030', 10, 4],
  ['move it to 4pm', 16, undefined],
  ['make that visit 4 January 2030 at 4pm', 16, 4],
  ['push it back an hour', 11, undefined],
])('"%s" opens the form of an appointment with the new time, and the same duration', async (utterance, hour, day) => {
  const before = await say('Show appointment Reference visit');
  // Reads the start and the end from the same record, in this order. The defaults of 0 only
  // satisfy the type checker; with real times they don't apply.
  const [start = 0, end = 0] = ['ActivityStartDate', 'ActivityEndDate'].flatMap((name) => timesIn(before, name));
  const newStart = new Date(start);
  if (day) newStart.setFullYear(2030, 0, day);
  // Changes the hour and leaves the minutes alone. The day is changed before, if the row has one,
  // because a sentence that names just a time must keep the date, and one that names just a date
  // must keep the hour.
  newStart.setHours(hour);
  const { userAction } = await say(utterance);
  const changes: unknown = Reflect.get(Object(userAction), 'changes');
  const newTimes = Object.entries(Object(changes)).map(([name, time]) => [name, Date.parse(String(time))]);
  // The end is the new start plus the old duration, end - start. A visit that is moved from 10 to
  // 16 and lasted 90 minutes would thus end at 17:30. Sending the start alone would stretch or
  // turn around the appointment.
  expect(newTimes).toEqual([
    ['ActivityStartDate', newStart.getTime()],
    ['ActivityEndDate', newStart.getTime() + end - start],
  ]);
});

const deal = 'Show Freezer retrofit, Mallow plant';
const task = 'Show task Return Gerard’s call';

// The changes hold the codes that are stored, and not the words of the user: "low" is '3', and
// "done" is 'COMPLETE'. Null empties a field, which is different from not changing it. Amounts are
// expanded, so "50k" becomes 50,000, while a probability stays a plain 75. The first sentence of a
// row selects the record, or a list from which the second one picks.
test.each([
  [deal, 'change its stage to site survey', { SalesStage: 'SITE_SURVEY' }],
  ['Show Mallow Creamery', 'change the industry to meat', { IndustryCode: 'MEAT' }],
  [deal, 'mark it as lost', { StatusCode: 'LOST' }],
  [deal, 'change its amount to 50k', { Revenue: 50_000 }],
  ["what's the credit limit of Mallow Creamery", 'change it to 50k', { CreditLimit: 50_000 }],
  ["what's the win probability of the pier deal", 'make it 75', { WinProb: 75 }],
  [task, 'set its priority to low', { PriorityCode: '3' }],
  [task, 'make it low priority and due 5 March 2030', { PriorityCode: '3', DueDate: '2030-03-05' }],
  [task, 'remove the date', { DueDate: null }],
  [task, 'mark it as done', { StatusCode: 'COMPLETE' }],
  ['open tasks', 'mark the second one as done', { StatusCode: 'COMPLETE' }],
  ['Show Helen Power', 'change her mobile number to 087 111 2222', { MobileNumber: '087 111 2222' }],
  [task, 'complete it', { StatusCode: 'COMPLETE' }],
  ['next appointment', 'cancel it', { StatusCode: 'CANCELED' }],
  ['next appointment', 'make it an hour longer', { ActivityEndDate: expect.any(String) }],
  ['Show Aoife Brennan', 'change her account to Mallow Creamery', { AccountName: 'Mallow Creamery' }],
])('after "%s", "%s" opens the form with the changes %j', async (request, utterance, changes) => {
  skipToEvening();
  await say(request);
  expect((await say(utterance)).userAction).toMatchObject({ type: 'edit', changes });
});

test('a customer that only says which record is meant is no change', async () => {
  skipToEvening();
  const { userAction } = await say('mark the task Prepare quote for Kilkenny Medical Supplies as done');
  // Compares exactly. toMatchObject would also accept a change of the account, and that is the
  // very misreading at stake, since the sentence contains a customer's name.
  expect(Reflect.get(Object(userAction), 'changes')).toEqual({ StatusCode: 'COMPLETE' });
});

test('"never mind" after a save starts over instead of reporting a cancellation', async () => {
  // Responses are of several types, and not all of them have an id. Reading it by name through
  // Object() gives undefined for the others, or when there is no response at all.
  const idOf = ({ responseType }: Result) => Reflect.get(Object(responseType), 'messageId');
  await say('Create a task to call Kerrigan');
  await say('yes');
  // The same words mean two things. After the save there is no transaction left that could be
  // cancelled, so the chat starts again; while the question is open, they cancel the new record.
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
    // The refusal has closed the question, so this "yes" has nothing to save. The same is tried
    // with a doubled "yes" after the next task. One write in the end shows that neither revived a
    // record.
    await say('yes');
    for (const utterance of ['Create a task to order ice', 'yes', 'yes']) await say(utterance);
    expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
    expect(namesIn(await say('call her'))).toEqual(['Aoife Brennan']);
  },
);

test("a number that isn't in the list is asked for again twice, then rejected", async () => {
  await say('Show me creamery accounts');
  // The list stays open after an invalid number and counts the attempts, so that the third one
  // ends in an error instead of another question. Asking without limit would trap the user in the
  // list.
  for (const repeatCount of [1, 2]) {
    expect((await say('99')).userAction).toMatchObject({ type: 'pick_one', invalid: true, repeatCount });
  }
  await expect(say('99')).rejects.toThrow('Unable to select a row');
});

/**
 * Puts the values into the row and commits it through the store as a form does. The name of the
 * resource comes from the row itself, so the same helper serves tasks, contacts and deals. Callers
 * await the dispatch, since later sentences expect the change to be there. With an empty object,
 * it saves what the row already holds.
 */
const change = (row: model.Row, values: Readonly<Record<string, unknown>>) => {
  for (const [name, value] of Object.entries(values)) row.put(name, value);
  return state.store.dispatch(actions.commitRow('form', { objectName: row._getResourceName() }, row));
};

/** Opens a separate copy of the record, as a form does. */
async function openInForm(resource: string, key: unknown): Promise<model.Row> {
  // Looks the record up by PartyId, so it is meant for contacts and not for records with another
  // key. The fetch asks the server instead of using what the phone has stored, and the row it
  // returns isn't the object that the chat displays.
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
  // Changes the copy in the form. The row in the chat is a different object, so it can show the
  // new number only if the change is passed on to it. There it must count as stored and not as a
  // pending edit.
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
  // Reads the numbers out of the messages in the store and not out of an engine result. Messages
  // without rows, and those of the user, add nothing, so one message with one contact gives an
  // array with one number.
  const shownNumber = () =>
    (store.getState().bot.messages?.data ?? [])
      .flatMap((message) => (message instanceof bot.BotMessage ? (message.rows?.rows ?? []) : []))
      .map((row) => row.get('MobileNumber'));
  const [key] = (await say('Show Aoife Brennan')).getRows()?.rows.map((row) => row.getPrimaryKeyValue()) ?? [];
  // Simulates a restart, after which the chat hasn't been loaded yet.
  store.dispatch({ type: 'RESET_OBJECT_STATE' });
  const form = await openInForm('contacts', key);
  await change(form, { MobileNumber: '+353 1 000 0000' });
  // The number was changed while no message was loaded, so there was no row in the chat that could
  // have followed the change. Loading the messages has to bring in the saved value; the one from
  // the stored message is out of date.
  await store.dispatch(bot.fetchBotMessages());
  expect(shownNumber()).toEqual(['+353 1 000 0000']);
});

test('of two requests, the first one is answered, and the chat names the other one', async () => {
  const { store } = state;
  const channelExtensions = { payload: analyze('show Helen Power and remind me to send her the quote') };
  await store.dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }));
  // Keeps the messages of the assistant, in their order in the chat. The first is the answer to
  // the first request.
  const [shown, next] = (store.getState().bot.messages?.data ?? []).filter(
    (message) => message instanceof bot.BotMessage,
  );
  expect(shown?.rows?.rows[0]?.getPrimaryDisplayAttributeName()).toBe('Helen Power');
  // The second request isn't carried out, but handed back as text that the user can send next.
  // This way one sentence doesn't open two records at once, and the other half isn't dropped
  // silently.
  expect(next).toMatchObject({
    userAction: { message: 'next_request' },
    payload: { text: 'remind me to send her the quote' },
  });
});

test('a new record contains only what the user has corrected', async () => {
  const task = await say('create a task to call Ronan on 4 March 2040, no, on 5 March 2040');
  expect(task.getRows()?.rows[0]?.get('DueDate')).toBe('2040-03-05');
  // The first name was withdrawn in the same sentence and must leave no trace, neither as the
  // contact nor in the subject. The quotation marks around the topic are removed, and it starts
  // with a capital letter.
  const visit = await say('book a visit to Lucia, no, to Helen Power, on 5 March 2040 at 10 about “ice”');
  expect(visit.getRows()?.rows[0]?.currentValues).toMatchObject({
    PrimaryContactName: 'Helen Power',
    Subject: 'Ice',
  });
});

test('"show more" continues after the last card', async () => {
  const { store } = state;
  // Takes the place of the module's helper of the same name within this test. In contrast to
  // `receive`, it doesn't catch errors, so a failed search ends the test here.
  const send = (utterance: string) => {
    const channelExtensions = { payload: analyze(utterance) };
    return store.dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }));
  };
  for (const utterance of ['creamery accounts', 'show more', 'more please']) await send(utterance);
  const messages = (store.getState().bot.messages?.data ?? []).filter((message) => message instanceof bot.BotMessage);
  // Pairs the offset and the number of rows of each page. The first answer has ten rows, but its
  // card shows three of them, so the next page begins at 3 and not at 10; the one after it begins
  // at 6. Messages without rows are left out.
  const pages = messages.flatMap(({ rows }) => (rows ? [[rows.offset, rows.getRowCount()]] : []));
  expect(pages).toEqual([
    [0, 10],
    [3, 3],
    [6, 3],
  ]);
});

test('an unfinished note is only saved with its own record, and only after the user has confirmed it', async () => {
  // Keeps the row object itself, because pending changes are attached to it. getChanges has to be
  // empty after each interruption; a note left there would be sent with whatever change to this
  // task came next.
  const shownTask = (await say('notes of task Return Gerard’s call')).getRows()?.rows[0];
  for (const utterance of ['add a note', 'yes', 'next appointment']) await say(utterance);
  expect(shownTask?.getChanges()).toEqual({});
  // This time the text is given and the confirmation is interrupted. The "no" then answers the
  // question that was repeated, and the note has to vanish from the task.
  for (const utterance of ['They pay late', 'next appointment', 'no']) await say(utterance);
  expect(shownTask?.getChanges()).toEqual({});
  expect(writes()).toEqual([]);
});

test('a note that the user has discarded is not saved with the next one', async () => {
  await say('Show Ballymore Creamery');
  await say('add a note: gate code 4412');
  await say('yes');
  await say('add a note: ask for Aoife');
  const changes = (await say('yes')).getRows()?.rows[0]?.getChanges();
  // The array holds exactly one created child. The note from the first form was left without
  // saving, and if it were still attached to the account, there would be two here.
  expect(changes?.Note).toMatchObject({ children: [{ type: 'created' }] });
});

/** Sends an answer of the assistant service to the chat, as the app does. */
const receiveText = (payload: string | undefined) => {
  // The settings travel with the message, as a text inside the payload, and allow new records to
  // be created in the conversation. The analysis may be undefined, which tests of lost answers
  // make use of.
  const channelExtensions = { payload, settings: JSON.stringify({ enableConvCreates: true }) };
  // The chat reports a failure as a message of its own, so the rejected dispatch is ignored here.
  // Callers have to look at messagesInChat to find out whether something went wrong.
  return state.store
    .dispatch(bot.addBotMessage({ payload: { messagePayload: { channelExtensions } } }))
    .catch(() => {});
};
const receive = (utterance: string) => receiveText(analyze(utterance));
/**
 * Leaves out what the user has said, so the last element is the latest answer or question of the
 * assistant.
 */
const messagesInChat = () =>
  (state.store.getState().bot.messages?.data ?? []).filter((message) => message instanceof bot.BotMessage);

test('after an error, the question about a new record is repeated before a reply can save it', async () => {
  await receive('Create a task to send the price list');
  // From here on, requests to the server fail, however many there are. The task was prepared
  // before, so the chat still has its question when the search for an appointment goes wrong.
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  await receive('next appointment');
  expect(messagesInChat().slice(-2)).toMatchObject([
    { errorCode: expect.any(String) },
    { isReminder: true, userAction: { type: 'confirm_commit' } },
  ]);
});

// The two rows interrupt the creation at different points: before the confirmation, and before the
// subject is known. The last column has the replies that are still needed until then.
test.each([
  ['Create a task to order ice', []],
  ['Create a task', ['Order ice']],
])('after a restart of the app, the answers to "%s" can still be saved', async (request, replies) => {
  await receive(request);
  // Drops what the running app knows about the conversation: the two handlers and the state of the
  // store. What is left are the stored messages, and loading them has to restore the open
  // question. Without these resets, the test would pass with the state in memory.
  bot.BotConversationHandler.getInstance().resetConversation();
  bot.BotCreateConversationHandler.getInstance().resetConversation();
  state.store.dispatch({ type: 'RESET_OBJECT_STATE' });
  await state.store.dispatch(bot.fetchBotMessages());
  for (const reply of [...replies, 'yes']) await receive(reply);
  expect(writes()).toMatchObject([{ method: 'POST', body: { Subject: 'Order ice' } }]);
});

// After a list or "never mind", nobody is selected any more, and this must be the same after the
// restart. Going back to the person mentioned before would call somebody whom the user had already
// left.
test.each([
  [['Show Aoife Brennan'], ['Aoife Brennan']],
  [['Show Aoife Brennan', 'creamery accounts'], []],
  [['Show Aoife Brennan', 'never mind'], []],
])('after %j and a restart of the app, "call her" calls %j', async (utterances, names) => {
  for (const utterance of utterances) await receive(utterance);
  // The selected record is kept in more than one place, so the managers of the context are reset
  // as well as the conversation. The person can then be found through the restored messages alone.
  bot.BotConversationHandler.getInstance().resetConversation();
  bot.BotContextManager.getInstance().resetContext();
  bot.BotMultiRowContextHandler.getInstance().resetContext();
  state.store.dispatch({ type: 'RESET_OBJECT_STATE' });
  await state.store.dispatch(bot.fetchBotMessages());
  expect(namesIn(await say('call her'))).toEqual(names);
});

test.each(['yes', 'no', 'make it Friday'])('a late "%s" doesn\'t answer a question that is newer', async (reply) => {
  await receive('Create a task to order ice');
  // Registers the reply as sent while the question about the first task is open. Its
  // interpretation arrives below, after the second question. The engine has to connect it to the
  // question that the user saw when replying.
  await state.store.dispatch(bot.addUserMessage({ payload: reply }, { sendMessage: async () => {} }));
  await receive('Create a task to burn the shed');
  const question = messagesInChat().at(-1)?.userAction;
  await receive(reply);
  // The late reply must not save, discard or change either task, and the newer question has to
  // stand as it was. The "yes" after that is given to the newer question, so it saves the second
  // task.
  expect(writes()).toEqual([]);
  expect(messagesInChat().at(-1)?.userAction).toEqual(question);
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Burn the shed' } }]);
});

// Each row is a "yes" that gets no usable answer: sending it fails or returns false, or the answer
// is lost, unreadable, empty or deleted with the chat. If it remained in wait for an answer, the
// next interpretation would be taken for its own and ignored as a late one, and the user's real
// "yes" would save nothing.
test.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
  ['that could not be sent', () => Promise.reject(new Error('Offline')), async () => {}],
  ['from before a logout', async () => false, async () => {}],
  ['whose answer was lost', async () => {}, () => state.store.dispatch(bot.reportLostAnswer())],
  ['with an unreadable answer', async () => {}, () => receiveText('{}')],
  ['without an analysis', async () => {}, () => receiveText(undefined)],
  ['from a deleted chat', async () => {}, () => state.store.dispatch(bot.deleteChat())],
])('after a "yes" %s, the next "yes" answers the open question', async (_, sendMessage, loseAnswer) => {
  const sayYes = (client: bot.MessageSender) => state.store.dispatch(bot.addUserMessage({ payload: 'yes' }, client));
  // Sends the first "yes" and loses its answer before there is a question. The question comes
  // next, then a second "yes" that is sent and answered. The single write belongs to this one.
  await sayYes({ sendMessage });
  await loseAnswer();
  await receive('Create a task to order ice');
  await sayYes({ sendMessage: async () => {} });
  await receive('yes');
  expect(writes()).toMatchObject([{ body: { Subject: 'Order ice' } }]);
});

test('numbers refer to the shown page, even if a question about a new record is open', async () => {
  for (const utterance of ['Create a task to order ice', 'creamery accounts', 'show more']) await receive(utterance);
  // The first page has the offset 0, which counts as false, so just the page after "show more" is
  // left. "The first one" has to be its first row, and not the first of the whole list or an
  // answer to the question about the task.
  const [lastPage] = messagesInChat().flatMap(({ rows }) => (rows?.offset ? [rows] : []));
  expect(namesIn(await say('the first one'))).toEqual([lastPage?.rows[0]?.getPrimaryDisplayAttributeName()]);
});

test('"restart" also discards a new record that the user has left', async () => {
  for (const utterance of ['Create a task to order ice', 'creamery accounts', 'restart', 'yes']) await say(utterance);
  // The list in between leaves the task open in the background. A restart has to reach it there,
  // or else the "yes" after it would still save it.
  expect(writes()).toEqual([]);
});

test('questions about several types of records are answered with all of them, or with the latest record', async () => {
  // Lists the type of the main answer and then those of the further ones, so a single comparison
  // checks which types were found and in which order.
  const typesIn = ({ resource, others }: Result) => [resource, ...others.map((other) => other.resource)];
  expect(typesIn(await say('what do I have today'))).toEqual(['appointments', 'tasks']);
  expect(typesIn(await say('and tomorrow?'))).toEqual(['appointments', 'tasks']);
  expect(typesIn(await say('what did I do last week'))).toContain('interactions');
  // Before today's visit there
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(6, 0) });
  onTestFinished(() => void vi.useRealTimers());
  // At six in the morning, today's visit is still to come, although it is the nearest one to that
  // customer. The answer must be the last visit that has taken place.
  expect(namesIn(await say('when did I last see Ballymore Creamery'))).toEqual(['Site visit at Mallow']);
});

test('a place filters the contacts of a company, and adds no others', async () => {
  const contacts = namesIn(await say('contacts at Ballymore Creamery'));
  // The contacts at this company are in this county, so the filter leaves the list as it was. The
  // town in the next line has contacts, but of other companies; a search by the place alone would
  // find them, and the answer has to be empty.
  expect(namesIn(await say('only the ones in Cork'))).toEqual(contacts);
  expect(namesIn(await say('only the ones in Dungarvan'))).toEqual([]);
});

test('a period contains all appointments that overlap with it', async () => {
  // Starts before noon and ends at half past one. Its start lies outside the afternoon, but a part
  // of it is inside, and that has to be enough. A comparison by start alone would miss it.
  const times = { ActivityStartDate: '2030-01-07T11:30:00+00:00', ActivityEndDate: '2030-01-07T13:30:00+00:00' };
  await change(await new services.DataManager().createRow('appointments', 'edit'), { Subject: 'Lunch', ...times });
  expect(namesIn(await say('my meetings on 7 January 2030 in the afternoon'))).toEqual(['Lunch']);
});

test('appointments are also found by their own place, and by a subject that names another type', async () => {
  const times = { ActivityStartDate: '2030-01-07T11:30:00+00:00', ActivityEndDate: '2030-01-07T13:30:00+00:00' };
  // The type says 'MEETING', while the subject says "Site visit", and the town is in the location,
  // behind the name of a hotel. The appointment has no account, so the place can't be found
  // through a customer.
  const values = { Subject: 'Site visit', ActivityTypeCode: 'MEETING', Location: 'Hotel, Mallow', ...times };
  await change(await new services.DataManager().createRow('appointments', 'edit'), values);
  expect(namesIn(await say('appointments in Mallow in January 2030'))).toEqual(['Site visit']);
  expect(namesIn(await say('site visits in January 2030'))).toEqual(['Site visit']);
  // Without a customer, it isn't a visit.
  expect(namesIn(await say('visits in January 2030'))).toEqual([]);
});

test('"the last one" is the latest of all appointments or tasks, whatever their order', async () => {
  await say('call reports last month');
  const reports = timesIn(await say('call reports last month'));
  expect(timesIn(await say('when was the last one'))).toEqual([Math.max(...reports)]);
  const shownTasks = timesIn(await say('my tasks'), 'DueDate');
  // The list of tasks is in order of time and its first page ends early. The latest task lies
  // beyond that page, so it has to be searched for; picking the last row shown would be wrong. The
  // default of 0 makes the check below fail if nothing is found.
  const [lastDate = 0] = timesIn(await say('when is the last one due'), 'DueDate');
  expect(lastDate).toBeGreaterThan(Math.max(...shownTasks));
});

test('the last call report can be about a visit that ended early', async () => {
  // With 0 and 1 hours, and one second taken off, the visit began a second ago and ends in 59
  // minutes and 59 seconds. The report exists already, so it has to count as the last one although
  // its planned end is still ahead.
  const [ActivityStartDate, ActivityEndDate] = [0, 1].map((hours) => new Date(Date.now() + hours * 3_600_000 - 1000));
  const report = await new services.DataManager().createRow('callReports', 'edit');
  await change(report, {
    Subject: 'Short visit',
    ActivityStartDate: ActivityStartDate?.toISOString(),
    ActivityEndDate: ActivityEndDate?.toISOString(),
  });
  expect(namesIn(await say('my last call report'))).toEqual(['Short visit']);
});

test('fields that lists leave out are read from the whole record', async () => {
  // The answer gives the meaning of the code for the user, 'Customer', and not the code itself.
  // The type isn't among the fields of a list, so the complete record has to be read for it.
  expect((await say('is Ballymore Creamery a customer')).userAction).toMatchObject({ lovMeaning: 'Customer' });
});

test('deals and people are where their account is', async () => {
  const accounts = new Set(namesIn(await say('accounts in Clonmel')));
  const deals = (await say('deals in Clonmel')).getRows()?.rows.map((row) => String(row.get('TargetPartyName'))) ?? [];
  // Checks two things at once: that there are deals, and that none belongs to an account from
  // elsewhere. The filter keeps the strays, so a failure shows their names.
  expect([deals.length > 0, deals.filter((name) => !accounts.has(name))]).toEqual([true, []]);
  expect(namesIn(await say('deals in Clonmel over 50 million'))).toEqual([]);
});

test('"number" is any number of the contact', async () => {
  const contact = await new services.DataManager().createRow('contacts', 'edit');
  await change(contact, { PersonLastName: 'Zworykin', ContactName: 'Zworykin', MobileNumber: '087 1' });
  expect((await say('Show Zworykin')).userAction).toBeUndefined();
  // This contact has a mobile number and no work number. "Number" must not be limited to the
  // latter, or the answer would be that there is none.
  expect((await say("what's her number")).userAction).toMatchObject({ field: 'MobileNumber', fieldValue: '087 1' });
});

test('"how many" after an empty list doesn\'t count the list before', async () => {
  for (const utterance of ['customers in Clonmel', 'only the dairies']) await say(utterance);
  // The dairies are a filter on the list before and leave nothing over. The count has to refer to
  // this empty result; going back to the last list with rows would give the number of another
  // question.
  expect((await say('how many are there')).getRows()?.rows).toEqual([]);
});

test('"did you save it" repeats the last outcome', async () => {
  for (const utterance of ['Create a task to order ice', 'yes', 'next appointment', 'did it save']) {
    await receive(utterance);
  }
  // An appointment was shown in between, so the latest message isn't the one about the task. The
  // outcome of the last save has to be found behind it, together with the type of the record to
  // which it belongs.
  expect(messagesInChat().at(-1)).toMatchObject({ resourceName: 'tasks', userAction: { message: 'Create issued' } });
});

test.each([
  ['Create a task to order ice', 'confirm_commit'],
  ['Create a task', 'create_field_input'],
  ['Create a task to order ice > add a note to it: needs 6 of them', 'confirm_commit'],
])('after "%s", "did you save it" says that it isn\'t saved, and repeats the question', async (conversation, type) => {
  for (const utterance of conversation.split(' > ')) await say(utterance);
  const answer = await say('did you save it');
  // The answer to "did you save it" is a plain no, and the question that is still open comes along
  // in the reminder. Its type shows whether the record waits for a confirmation or still for its
  // subject.
  expect(answer).toMatchObject({ userAction: { message: 'not_saved' }, reminder: { userAction: { type } } });
});

test('"leave it" to another question keeps a new record, and says so', async () => {
  for (const utterance of ['Create a task to order ice', 'call him']) await say(utterance);
  // Two questions are open: whether to save the task, and whom to call. The refusal is meant for
  // the latter, which is newer, so the task has to be kept and its question repeated. Discarding
  // both would lose the record without the user having asked for it.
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
  // findIndex counts from 0 and the numbers in the chat from 1, hence the addition. If no row had
  // an account, -1 + 1 would give 0, which is not a number in the list.
  const position = recent.findIndex((row) => row.get('AccountId')) + 1;
  for (const reply of [String(position), 'an appointment']) await say(reply);
  // Answers the question for the subject of the follow-up. Had the task from the beginning
  // survived, this text would have become its subject instead.
  const question = await say('Second visit');
  expect(question).toMatchObject({
    followUp: true,
    userAction: { type: 'confirm_commit', parentRow: expect.anything() },
  });
  await say('yes');
  const body = writes().map(({ body }) => body);
  // One body means that the discarded task was not saved along with the appointment. The account
  // shows that the follow-up is connected to the appointment that was chosen by its number.
  expect(body).toEqual([
    expect.objectContaining({
      Subject: 'Second visit',
      ActivityFunctionCode: 'APPOINTMENT',
      AccountId: expect.anything(),
    }),
  ]);
});

const helen = ['Dunmore Bakery Group', 'Helen Power'] as const;

// The last two columns are the account and the contact that the task should have, and undefined
// stands for an empty field. A person named in the errand brings their own company, even if
// another one is on screen. "Her" and "them" lead to the latest record that fits, also across
// saved or refused tasks. An errand that involves nobody gets no customer.
test.each([
  ['Show Ballymore Creamery > Create a task: call Ronan Kerrigan tomorrow', 'Kerrigan Cold Storage', 'Ronan Kerrigan'],
  ['Show Ballymore Creamery > Create a task: order business cards', undefined, undefined],
  ['Show Ballymore Creamery > remind me to call them', 'Ballymore Creamery', undefined],
  ['remind me to ring ronan on monday', 'Kerrigan Cold Storage', 'Ronan Kerrigan'],
  ['create a task > call ronan', 'Kerrigan Cold Storage', 'Ronan Kerrigan'],
  ['call Helen Power > remind me to send her the quote > never mind > create a task to call her', ...helen],
  ['call Helen Power > create a task to pay the fine > yes > create a task to send her the quote', ...helen],
  ['log a call with Helen Power > create a task to send her the quote', ...helen],
  ['call Helen Power > remind me to try again', ...helen],
  ['contacts at Dunmore Bakery Group > remind me to call her', ...helen],
  ['Show Cold room on the pier > remind me to send it to her', 'Atlantic Shellfish Co-op', 'Sinéad Harrington'],
  ['create a task for the temperature monitoring deal at Tramore Creamery to order ice', 'Tramore Creamery', undefined],
  ['Show appointment Reference visit > remind me to prepare for it', 'Lough Derg Distillers', 'Eoin Gleeson'],
  ['contacts at Dingle Meats > remind me to call the first one', 'Dingle Meats', 'Róisín Hayes'],
  ['Show Dingle Meats > remind me to call Siobhán', 'Dingle Meats', 'Siobhán Hayes'],
  ['contacts in Mallow > remind me to call Aoife', 'Ballymore Creamery', 'Aoife Brennan'],
  ['Show Ballymore Creamery > remind me to call the plant manager', 'Ballymore Creamery', 'Aoife Brennan'],
  ['create a task to call Hugh Hayes > for Hugh Hayes in Killarney', 'Killarney Food Hall', 'Hugh Hayes'],
  ['Show Tralee Cider > remind me to check how they are getting on', 'Tralee Cider', undefined],
  ['remind me to call the main contact of Shannon Valley Meats', 'Shannon Valley Meats', 'Gerard Hanley'],
  ['create a task for the main contact of Shannon Valley Meats: ring back', 'Shannon Valley Meats', 'Gerard Hanley'],
  // Six people have this name.
  ['remind me to email Siobhán Hayes at Tralee Cider', 'Tralee Cider', 'Siobhán Hayes'],
  ['create a task to call Siobhán Hayes > the Tralee Cider one', 'Tralee Cider', 'Siobhán Hayes'],
  ['create a task to call Siobhán Hayes > the one in Dingle', 'Dingle Meats', 'Siobhán Hayes'],
  ['create a task to call Siobhán > Hayes > the one in Dingle', 'Dingle Meats', 'Siobhán Hayes'],
  ['create a task to call Siobhán Hayes > the buyer > at Dingle Meats', 'Dingle Meats', 'Siobhán Hayes'],
  ['remind me to call Gerard Hanley > link it to Shannon Valley Meats', 'Shannon Valley Meats', 'Gerard Hanley'],
  ['remind me to call Gerard Hanley > add the account Adare Dairies', 'Adare Dairies', 'Gerard Hanley'],
  // Several people have this name, but none of them is Gerard.
  ['remind me to call Gerard Hanley > make it for Siobhán Hayes', undefined, undefined],
  ['create a task to order ice > for Ballymore Creamery', 'Ballymore Creamery', undefined],
  ['create a task to order ice > Show Helen Power > for her', ...helen],
  ['remind me to chase payment from Killarney Mills > for Siobhán', 'Killarney Mills', 'Siobhán Twomey'],
  ['create a task to paint the doors and ship them', undefined, undefined],
  ['Show Tralee Cider > create a task to order ice > yes > create a task to ask them', 'Tralee Cider', undefined],
  ['Show Freezer retrofit, Mallow plant > create a task to call the contact', 'Ballymore Creamery', 'Aoife Brennan'],
  [
    'Show Freezer retrofit, Mallow plant > remind me to ring Ciara about this deal',
    'Ballymore Creamery',
    'Ciara Hurley',
  ],
  [
    'Show Controls for Galway Poultry > Show Aoife Brennan > remind me to follow up on this lead',
    'Galway Poultry',
    'Una Sheehan',
  ],
  ['creamery accounts > create a task for the second one to call the first one', 'Mallow Creamery', undefined],
])('after "%s", the new task belongs to the account %s and the contact %s', async (conversation, ...customer) => {
  let result: Result | undefined;
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  const row = result?.getRows()?.rows[0];
  // The type of the record is compared as well, so a reply that opens a list or another record
  // can't pass by having the same account. The rest parameter collects the two columns for the
  // customer.
  expect([row?._getResourceName(), row?.get('AccountName'), row?.get('PrimaryContactName')]).toEqual([
    'tasks',
    ...customer,
  ]);
});

test('if no record was mentioned, the assistant suggests recently opened ones, which can be selected by number', async () => {
  // Starts both searches without waiting for the first. Promise.all gives their results in the
  // original order, and the loop then logs the contacts one after another as opened.
  const keys = ['Aoife Brennan', 'Ronan Kerrigan'].map((name) => say(name));
  for (const row of (await Promise.all(keys)).flatMap((result) => result.getRows()?.rows ?? [])) {
    await state.store.dispatch(actions.logRecentItem('contacts', row.getPrimaryKeyValue()));
  }
  // Clears the conversation, in which these contacts were just mentioned. What is left for a
  // suggestion is the list of recently opened records.
  await state.store.dispatch(bot.deleteChat());
  const question = await say('call her');
  expect(question.userAction).toMatchObject({ type: 'prompt', hasSuggestions: true });
  expect(question.suggestionRows.get('contacts')?.getRowCount()).toBe(2);
  // Accepts either contact, so the test doesn't depend on the order of the suggestions. It does
  // check that a number selects one of them and that the call, which was the original request,
  // then takes place.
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
  // Does what a tap on the button does, with the key of the account as the variable part. The key
  // is passed as unknown, because the test also tries it with none and with one that doesn't
  // exist.
  const ask = (targetKeyValue: unknown) =>
    bot.BotPostbackActionHandler.process({ ...payload, targetKey: 'AccountPartyId', targetKeyValue });
  const found = await ask(account?.getPrimaryKeyValue());
  expect(found.getRows()?.rows.map((row) => row.get('AccountName'))).toContain('Ballymore Creamery');
  expect(new Set(found.getRows()?.rows.map((row) => row.get('AccountName'))).size).toBe(1);
  // An absent key must not turn into a search without a filter, which would list the contacts of
  // everybody. Both cases end in the same error and not in an empty list.
  for (const key of [undefined, 1]) await expect(ask(key)).rejects.toMatchObject({ errorCode: 'BOT_UNKOWN_REQUEST' });
});

test.each([
  ['tasks due before friday', 'tasks', '', ['DueDate lt']],
  ['contacts with Kerrigan', 'contacts', '', ['ContactName contains']],
  ['what is new', undefined, 'what is new', []],
])(
  '"%s" searches the feed of %s for the text "%s" with the conditions %j',
  async (utterance, resource, keyword, conditions) => {
    const [feed] = await bot.processFeed(JSON.parse(analyze(utterance)));
    // Keeps the field and the operator and leaves out the value, because a day such as Friday
    // depends on when the test runs. A sentence that isn't recognized has no resource and no
    // conditions, and its text becomes the keyword.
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
  // A first exchange while the server still works. Its outcome doesn't matter, so an error is
  // ignored; the failure below then affects the sentence of the row and not the beginning of the
  // conversation.
  await say('help').catch(() => {});
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  // An empty result would claim that there are no such records, though nobody could look. The
  // matcher searches for the code as a part of the text, so it may have something before or after
  // it.
  await expect(say(utterance)).rejects.toMatchObject({ errorCode: expect.stringMatching('REMOTE_FETCH_FAILED') });
});

test('a task can be created while the server fails, without the account from earlier in the chat', async () => {
  await say('Show Ballymore Creamery');
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  const row = (await say('Create a task: call Ronan Kerrigan tomorrow')).getRows()?.rows[0];
  // The contact can't be looked up, so the task stays without an account. Taking the company on
  // screen would be a wrong guess, since the person in the errand works elsewhere.
  expect([row?.get('Subject'), row?.get('AccountName')]).toEqual(['Call Ronan Kerrigan', undefined]);
});

test('lists contain new tasks that the server has not received yet', async () => {
  await say('Create a task to send the price list tomorrow');
  // Makes new activities fail and leaves reads alone. The task is thus known to the phone and not
  // to the server, and lists have to be put together from both.
  const on = 'POST /crmRestApi/resources/latest/activities';
  signedIn.server.fail({ on, status: 503, times: Number.POSITIVE_INFINITY });
  await say('yes');
  expect(namesIn(await say('my tasks for tomorrow'))).toContain('Send the price list');
  // Filters apply to records that wait on the phone, too. The new task isn't completed, so adding
  // whatever is waiting to each list would be wrong.
  expect(namesIn(await say('completed tasks'))).not.toContain('Send the price list');
});

test('answers that the server refuses to save are kept, and can be saved later', async () => {
  await say('Create a task to send the price list');
  const detail = 'The subject is taken.';
  signedIn.server.fail({
    on: 'POST /crmRestApi/resources/latest/activities',
    status: 400,
    body: { 'o:errorDetails': [{ detail }] },
  });
  // The reason from the server reaches the user, and the question stays open with the answers
  // given so far. The failure isn't set to repeat, so the next "yes" goes through and saves the
  // same task.
  expect((await say('yes')).userAction).toMatchObject({ type: 'confirm_commit_create_no_response', refusal: detail });
  expect((await say('yes')).userAction).toMatchObject({ message: 'Create issued' });
});

test('a second tap on a button does nothing', async () => {
  await say('Create a task to send the price list');
  // Refers to the payload of the next line, which is defined by the time that press is called. The
  // same object is used for each tap, as with a button that stays on screen.
  const press = () => state.store.dispatch(bot.addPostback({ payload, displayLabel: 'Save' }));
  const payload = { type: 'confirmCreate', resourceName: 'tasks', confirmResponse: true };
  // Two taps at the same time, and below a third one after the save is done. The first pair would
  // get through if the button were blocked only after the answer; the third, if it were blocked
  // only during the save.
  await Promise.all([press(), press()]);
  await press();
  const messages = state.store.getState().bot.messages?.data ?? [];
  // Reduces a message of the assistant to its outcome and one of the user to the label of the
  // button. The exact list shows that the repeated taps left no messages behind either.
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
  // The parts come from different places in the result and may be absent. The default for the
  // omitted words lets the last line work for results that don't have such words.
  const { userAction, resource, child, responseType, deviceAction, omittedWords = [] } = result;
  const params = responseType instanceof bot.DynamicParamsResponseType ? (responseType.dynamicParams ?? []) : [];
  const names = namesIn(result);
  // Several names are shortened to 'list', which keeps expectations independent of the data; a
  // single one is given in full, and none gives undefined.
  const match = names.length > 1 ? 'list' : names[0];
  const conditions = params.map(({ id, operator }) => `${id} ${operator}`).join(', ');
  // Conditions take the place of the names: a search is described by what it looks for, and not by
  // what it finds. Absent parts are filtered out before joining. A choice of accounts thus reads
  // 'pick_one accounts list', and a search for tasks 'tasks DueDate lte, StatusCode in'.
  const parts = [deviceAction?.action, userAction?.type, resource, child, conditions || match];
  const omissions = omittedWords.map((words) => `, not limited to ${words}`);
  return parts.filter(Boolean).join(' ') + omissions.join('');
}

/**
 * Turns a refusal into text, so tables can expect errors next to normal results. The handler is
 * the second argument of `then` and not a `catch` after it; an exception in the description itself
 * is therefore not mistaken for an answer of the engine.
 */
const outcomeOf = (utterance: string) =>
  say(utterance).then(describe, (error: unknown) => `error ${Reflect.get(Object(error), 'errorCode')}`);

test.each(['move the measurements to Tuesday', 'move it to Tuesday'])(
  'after a report on a call, "%s" changes the planned appointment',
  async (utterance) => {
    // What the customer wants is the content of the report here, although it sounds like a request
    // to move something. The appointment must not change before the sentence after the save, which
    // asks for it directly.
    await say('log a call with Gerard Hanley, he wants the measurements moved to Tuesday');
    await say('yes');
    expect(await outcomeOf(utterance)).toBe('edit appointments Boning hall measurements');
  },
);

/** Conversations with the expected result of their last utterance. ">" separates utterances. */
const conversations: Readonly<Record<string, string>> = {
  'rename Ballymore Creamery to Ballymore Dairy': 'edit accounts Ballymore Creamery',
  'what is the close date of Ballymore Creamery': 'display_message',
  'next appointment': 'appointments ActivityEndDate gt, StatusCode notequals',
  'creamery accounts > tomorrow': 'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  'tasks due by friday': 'tasks DueDate lte, StatusCode in',
  'my next task': 'tasks DueDate gte, StatusCode in',
  'tasks from last week': 'tasks DueDate between',
  'overdue tasks due in January 2040': 'display_message',
  'deals with a probability over 75': 'opportunities WinProb gt, StatusCode equals',
  'my completed appointments': 'appointments StatusCode equals',
  'overdue tasks > the first one': 'tasks Return Gerard’s call',
  'my open deals over 50k': 'opportunities _userRelevantItems equals, StatusCode equals, Revenue gt',
  'deals between 50k and 100k': 'opportunities Revenue between, StatusCode equals',
  'my deals over 50k > under 100k': 'opportunities _userRelevantItems equals, Revenue between, StatusCode equals',
  'tasks due after monday > and before 10 January 2040': 'tasks DueDate between, StatusCode in',
  'my open opportunities > over 50k': 'opportunities list',
  'my pipeline > over 100k': 'opportunities list',
  'deals in negotiation': 'opportunities SalesStage equals, StatusCode equals',
  'which deals close next week': 'opportunities EffectiveDate between, StatusCode equals',
  'accounts in Mallow': 'accounts City equals',
  'accounts over 50k': 'display_message',
  'deals in Mallow': 'opportunities TargetPartyId in, StatusCode equals',
  'creamery accounts': 'pick_one accounts list',
  'creamery accounts > 2 > 3': 'accounts Tramore Creamery',
  'Show Kerrigan Cold Storage > open their latest deal > add a note to it': 'prompt opportunities',
  // Only deals have a stage.
  'Show Cold room on the pier > create a task > no > move it to proposal': 'edit opportunities Cold room on the pier',
  'creamery accounts > call the second one': 'CALL accounts Mallow Creamery',
  'creamery accounts > 99': 'pick_one accounts list',
  'creamery accounts > older than dirt > 2': 'accounts Mallow Creamery',
  'creamery accounts > Aoife Brennan': 'contacts Aoife Brennan',
  'creamery accounts > Show Aoife Brennan > the last one': 'accounts Killarney Creamery',
  'creamery accounts > never mind > 2': 'display_message',
  'Show Freezer retrofit, Mallow plant > Show Mallow Creamery > restart > mark it as lost': 'prompt',
  'my accounts > only the ones in Tramore > the last one': 'accounts Tramore Meats',
  'start my day > 2': 'display_message',
  '2': 'display_message',
  yes: 'prompt',
  Kerrigan: 'prompt',
  'Kerrigan > the account': 'accounts Kerrigan Cold Storage',
  'call Kerrigan > the contact': 'CALL contacts Ronan Kerrigan',
  // The company's tasks include those of Ronan Kerrigan, who works there.
  'what tasks do I have for Kerrigan > the first one': 'tasks Extend the compressor quote',
  'create a task for Kerrigan > Ronan': 'confirm_commit tasks Ronan',
  'accounts in Mallow > only the bacon ones': 'accounts City equals',
  "what's Kerrigan's number > Kerrigan Cold Storage": 'requested_field accounts Kerrigan Cold Storage',
  // Other accounts in Mallow aren't in the list.
  'creamery accounts > add a note: they pay late > the Mallow one > 2': 'create accounts Note Mallow Creamery',
  'text Siobhán Hayes see you at 3 > make it 4 > the one in Dingle': 'SMS contacts Siobhán Hayes',
  'call oisin': 'pick_one contacts list',
  'call oisin > 2': 'CALL contacts Oisín O’Sullivan',
  'call Siobhán Hayes > Tralee Bread and Cake': 'CALL contacts Siobhán Hayes',
  'call Siobhán Hayes > the buyer > Dingle': 'CALL contacts Siobhán Hayes',
  'call Siobhán Hayes > Ballymore Creamery': 'accounts Ballymore Creamery',
  'book a call with Siobhán Hayes > make it half 3 > 1': 'create appointments Call',
  'call Siobhán Hayes > no, Aoife Brennan': 'CALL contacts Aoife Brennan',
  'book a call with Siobhán Hayes > no, it’s Helen Power': 'create appointments Call',
  'Show Dingle Meats > call Siobhán': 'CALL contacts Siobhán Hayes',
  'call Siobhán Hayes > Siobhán Hayes at Dingle Meats': 'CALL contacts Siobhán Hayes',
  'add a note > the compressor exchange for Ballymore Creamery': 'prompt_repeat opportunities',
  'call Oisín at Bandon Distillery': 'CALL contacts Oisín Egan',
  'call Oisín at Kerrigan Cold Storage > Ronan': 'CALL contacts Ronan Kerrigan',
  'call oisin > the Bandon Distillery one': 'CALL contacts Oisín Egan',
  'call Aoife Brennan': 'CALL contacts Aoife Brennan',
  'call Mallow Creamery': 'CALL accounts Mallow Creamery',
  'email Aoife Brennan': 'EMAIL contacts Aoife Brennan',
  'Show Aoife Brennan > text her that I am late': 'SMS contacts Aoife Brennan',
  'Show Ballymore Creamery > call them': 'CALL accounts Ballymore Creamery',
  'Show Ballymore Creamery > call her': 'pick_one contacts list',
  'Show Ballymore Creamery > call her > Aoife Brennan': 'CALL contacts Aoife Brennan',
  'Show Aoife Brennan > Show Ballymore Creamery > call her': 'pick_one contacts list',
  'Show Aoife Brennan > Show appointment Reference visit > call him': 'CALL contacts Eoin Gleeson',
  'Show Aoife Brennan > contacts at Kerrigan Cold Storage > call him': 'CALL contacts Ronan Kerrigan',
  'my open opportunities > call the second one': 'CALL contacts Róisín O’Sullivan',
  'call her': 'prompt contacts',
  // A company has no mobile number.
  'text Kerrigan Cold Storage': 'pick_one contacts list',
  'my appointments > text him': 'pick_one appointments list',
  'next appointment > text the customer': 'SMS contacts Eoin Gleeson',
  'next appointment > when is it due': 'display_message',
  'who is my next appointment with': 'requested_field appointments Reference visit',
  // Takes place every week.
  'when is the team call': 'requested_field appointments Team call',
  "Show Aoife Brennan > what's her email": 'requested_field contacts Aoife Brennan',
  'what is the phone number of Ballymore Creamery': 'requested_field accounts Ballymore Creamery',
  "creamery accounts > what's their phone number": 'pick_one accounts list',
  'deals at Mallow Creamery > over 90k > the first one': 'opportunities Freezer retrofit, Mallow',
  "Mallow Creamery's deals > the first one": 'opportunities Loading bay doors, Mallow',
  'contacts at Kerrigan Cold Storage with Helen Power': 'display_message',
  'book a meeting with Aoife Brennan on Friday at 3 for Helen Power': 'display_message',
  'meetings with Eoin Gleeson at Kerrigan Cold Storage':
    'appointments AccountName contains, ActivityEndDate gte, StatusCode notequals',
  'Show Tunnel freezer, boning hall > any tasks on it > the first one': 'tasks Return Gerard’s call',
  'Show Tunnel freezer, boning hall > anything from Aoife on it': 'display_message',
  'Show Compressor exchange, store 3 > Show Ronan Kerrigan > what’s the amount':
    'requested_field opportunities Compressor exchange, store 3',
  'Show Aoife Brennan > remove her mobile number': 'edit contacts Aoife Brennan',
  // The one before is from 9:30 today.
  'when is my next meeting with Aoife Brennan > and the last one': 'appointments Freezer retrofit, site walk',
  'notes for Ballymore Creamery > add one: ask for Joe': 'create accounts Note Ballymore Creamery',
  'call reports last month > the first one > add a note to the call report: she agrees':
    'confirm_commit callReports Note Site visit at Mallow',
  'Show appointment Reference visit > move it to the afternoon': 'edit appointments Reference visit',
  'mark the site walk as done': 'edit appointments Freezer retrofit, site walk',
  'the meeting with Aoife Brennan is done': 'edit appointments Freezer retrofit, site walk',
  'my next appointment > is there a note on it > add one': 'create appointments Note Reference visit',
  'what’s overdue > I’ve called him back': 'edit tasks Return Gerard’s call',
  'what’s overdue > I’ve called him back, he wants a quote': 'confirm_commit callReports He wants a quote',
  // The other appointments are with women.
  'what’s on today > what’s his number': 'requested_field contacts Ronan Kerrigan',
  'my next appointment > remind me to ring Gerard Hanley about it on Thursday':
    'confirm_commit tasks Ring Gerard Hanley about Reference visit',
  'my next appointment > remind me about it on Thursday': 'confirm_commit tasks Reference visit',
  // The second request replaces the first.
  'meeting with Kerrigan tomorrow at 3 > book a visit to Kerrigan Cold Storage tomorrow at 3 > my tasks':
    'tasks StatusCode in',
  'contacts at Kerrigan Cold Storage > only buyers > call the first one': 'display_message',
  'just left Mallow > log visit': 'pick_one accounts list',
  'just left Kerrigan > log visit': 'confirm_commit callReports Site visit',
  'directions to Kerrigan': 'accounts Address Kerrigan Cold Storage',
  'my next appointment > what’s after that': 'appointments Team call',
  'Show Aoife Brennan > open deals for Lough Derg > email him': 'prompt contacts',
  'Show Aoife Brennan > her deals > call her': 'CALL contacts Aoife Brennan',
  'my next appointment > what’s the deal': 'opportunities Heat recovery, still house',
  'my next appointment > and after that, who’s next': 'appointments Team call',
  'Show Ballymore Creamery > what was our last meeting about':
    'requested_field appointments Freezer retrofit, site walk',
  // Another customer has a deal with exactly this name.
  'Show Ronan Kerrigan > we won the compressor exchange': 'edit opportunities Compressor exchange, store 3',
  'Show Dunmore Bakery Group > add a note to the blast chiller deal: they want blue':
    'create opportunities Note Blast chiller, line 2',
  'appointments next week > cancel the call': 'edit appointments Team call',
  'my next appointment > cancel the call':
    'appointments ActivityTypeCode equals, Subject contains, ActivityEndDate gte, StatusCode notequals',
  'Show task Return Gerard’s call > when is my next meeting with Ana Popescu > move it to Friday':
    'prompt appointments',
  'appointments in the next 7 days > cancel the one tomorrow': 'edit appointments Reference visit',
  'appointments in Bandon in March 2040 > who’s the one on the 7th with':
    'appointments Location contains, AccountId in, ActivityEndDate gt, ActivityStartDate lte',
  'appointments next week > cancel the one with Gerard': 'edit appointments Boning hall measurements',
  // An appointment from 9:30 to 10:15
  'what do I have at 10': 'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  'cancel my 10 o’clock': 'appointments ActivityStartDate between, StatusCode notequals',
  'cancel my 9:30': 'edit appointments Freezer retrofit, site walk',
  "what's on today > push the first one back half an hour": 'edit appointments Freezer retrofit, site walk',
  'Show Ballymore Creamery > what did we discuss last time': 'interactions Price of the freezers',
  'my last call report > what did we say': 'callReports Site visit at Mallow',
  'who is my next appointment with > phone number': 'requested_field contacts Eoin Gleeson',
  'tell me about Kerrigan > who works there': 'contacts list',
  'tell me about Kerrigan > call him': 'CALL contacts Ronan Kerrigan',
  'call Hugh Hayes > Killarney > no, the one in Tuam': 'CALL contacts Hugh Hayes',
  'Show appointment Reference visit > does Ronan have time then > move it to 4': 'edit appointments Reference visit',
  'Show appointment Reference visit > does Ronan have time then > add him': 'edit appointments Reference visit',
  // Names a task. The appointment "Reference visit" is still ahead.
  'did I confirm the reference visit > call Eoin > he’s happy, mark it as done':
    'edit tasks Confirm the reference visit',
  'call Seamus from Kerrigan': 'prompt_repeat contacts',
  'what do I have tomorrow > who are they': 'display_message',
  'Show Aoife Brennan > who else works there > the first one': 'contacts Ciara Hurley',
  'next appointment > phone number': 'requested_field contacts Eoin Gleeson',
  'log a call with Seamus from Kerrigan': 'prompt_repeat contacts',
  'who’s the main contact at Dunmore > and at Ballymore': 'requested_field accounts Ballymore Creamery',
  'overdue tasks > the first one > I’ve called him, mark it as done': 'edit tasks Return Gerard’s call',
  'meetings with Eoin Gleeson': 'appointments ActivityEndDate gte, StatusCode notequals',
  'tasks for Gerard Hanley': 'tasks StatusCode in',
  'tasks for Kerrigan Cold Storage > open deals > the first one': 'opportunities Compressor exchange, store 3',
  'tasks for Kerrigan Cold Storage > show overdue tasks > mark it as done': 'edit tasks Return Gerard’s call',
  'Show Ronan Kerrigan > open his company > call him': 'CALL contacts Ronan Kerrigan',
  'find O’Brien in Ennis > text O’Brien in Youghal: call me': 'SMS contacts Nuala O’Brien',
  'call them tomorrow': 'prompt accounts',
  "Show Ballymore Creamery > what's still to do for them": 'tasks StatusCode in',
  'next appointment > tick it off': 'edit appointments Reference visit',
  'Show Ciara Hurley > blurb her about the survey > call her': 'CALL contacts Ciara Hurley',
  'create a task to buy milk > create a task to buy tea > cancel the other one > make it urgent':
    'confirm_commit tasks Buy tea',
  'opportunities for Ballymore Creamery > opportunities for Mallow Creamery in March 2040 > over 1':
    'opportunities Revenue gt',
  'call reports for Ballymore Creamery > in November': 'callReports ActivityStartDate between',
  'opportunities for Ballymore Creamery > in March 2040': 'opportunities EffectiveDate between',
  'what do I have in September 2040 > the last one': 'display_message',
  'tasks due next week > in the morning': 'display_message',
  'tasks due next week > and the day after': 'display_message',
  'Show Ballymore Creamery > customers in Mallow > and tomorrow':
    'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  'Show Freezer retrofit, Mallow plant > what is the next step > add a note to it: likes ice':
    'create opportunities Note Freezer retrofit, Mallow plant',
  'Show Freezer retrofit, Mallow plant > add a note: likes ice > what is the amount > what is the stage > yes':
    'create opportunities Note Freezer retrofit, Mallow plant',
  'create a task to call Siobhán on 5 March 2040 > Hayes': 'confirm_commit tasks Call Siobhán Hayes',
  'create a task to call Siobhán on 5 March 2040 > Hayes > for Kerrigan': 'confirm_commit tasks Call Siobhán Hayes',
  'create a task to buy milk > what is his number > never mind > make it urgent': 'confirm_commit tasks Buy milk',
  'the appointment with Siobhán Hayes, when is it': 'pick_one contacts list',
  // The hot leads are those of others.
  'Show Kerrigan Cold Storage > hot leads > call him': 'CALL contacts Ronan Kerrigan',
  'call him > make Lucia the main contact': 'display_message',
  'Show appointment Reference visit > what else do I have that day > the first task': 'tasks Send revised quote',
  'what do I have that day': 'display_message',
  'what’s the address of my next appointment': 'accounts Address Lough Derg Distillers',
  'deals in Mallow > who’s the contact of the second one': 'contacts Siobhán Sheehan',
  'accounts in Mallow > the second one’s contacts > the first one': 'contacts Siobhán Sheehan',
  'my open opportunities > who’s the contact for the last one > call her': 'CALL contacts Siobhán Daly',
  'deals in Mallow > how much is the second one > and on the first':
    'requested_field opportunities Freezer retrofit, Mallow plant',
  'what do I have on the 13th > and on the fifth':
    'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  // No person was mentioned.
  'Show Kerrigan Cold Storage > her mobile is 087 123 4567': 'prompt contacts',
  'who works at Kerrigan Cold Storage > her mobile is 087 123 4567': 'edit contacts Lucia Ferreira',
  // Aoife Brennan is the main contact, so "her" is Ciara.
  'Show Ciara Hurley > is she the main contact > make her the main contact > 1': 'edit accounts Ballymore Creamery',
  'contacts in Tralee > who are the buyers > the first one': 'contacts Declan O’Brien',
  'notes for Gerard Hanley > add one: likes golf': 'create contacts Note Gerard Hanley',
  'Show Kerrigan Cold Storage > add Lucia as a contact': 'message contacts Lucia Ferreira',
  'create a task to buy milk on 5 March 2040 > when is it due': 'requested_field tasks',
  'create a task to buy milk on 5 March 2040 > when is it due > make it urgent': 'confirm_commit tasks Buy milk',
  'create a task to call Ronan Kerrigan > also for Lucia': 'display_message',
  'find Kowalska > in Cork > plant manager': 'pick_one contacts list',
  'create a task to buy milk on 5 March 2040 > in the morning': 'confirm_commit tasks Buy milk in the morning',
  'create a task to buy milk on 5 March 2040 > in the morning > make it the evening':
    'confirm_commit tasks Buy milk in the evening',
  'finished tasks': 'tasks StatusCode equals',
  'new contact Declan Murphy at Adare Dairies > call him': 'prompt contacts',
  'text Ciara Hurley happy new year > email Ronan Kerrigan the same': 'EMAIL contacts Ronan Kerrigan',
  'tasks for Ronan Kerrigan > text Gerard Hanley the same': 'display_message',
  'my next appointment > blurb the plant manager > move it to Friday': 'edit appointments Reference visit',
  // These aren't appointments.
  'when did I last meet Gerard Hanley > leads from nowhere > which ones are in Limerick': 'display_message',
  'my next appointment > change the contact to Siobhán Hayes > the one in Dingle': 'edit appointments Reference visit',
  // Two customers have a deal with this name, and neither is Tralee Cold Stores.
  'the Tralee cold room deal': 'pick_one opportunities list',
  'create a task to bring samples to that meeting > 1': 'confirm_commit tasks Bring samples to that meeting',
  'create a task to bring samples to that meeting > reference visit':
    'confirm_commit tasks Bring samples to that meeting',
  'call the main contact at Shannon Valley Meats': 'CALL contacts Gerard Hanley',
  'call the main contact of Shannon > Shannon Valley Meats': 'CALL contacts Gerard Hanley',
  'my next appointment > call the main contact': 'CALL contacts Eoin Gleeson',
  'call the main contact > Gerard': 'CALL contacts Gerard Hanley',
  "Show Ballymore Creamery > what's the plant manager's number": 'requested_field contacts Aoife Brennan',
  // Names a person, and not the task "Thank Seamus for the tour".
  'create a task to buy milk and copy Seamus, due Monday > change the contact to Seamus Mallowney': 'prompt tasks',
  'Show Ballymore Creamery > their opportunities over 50000': 'opportunities Revenue gt',
  'Show Ballymore Creamery > their deals > their contacts': 'contacts list',
  'Show Ronan Kerrigan > Show task Return Gerard’s call > his deals': 'opportunities Tunnel freezer, boning hall',
  'Show task Return Gerard’s call > show deals': 'opportunities Tunnel freezer, boning hall',
  'next appointment with Aoife Brennan > her next appointment': 'appointments ActivityEndDate gt, StatusCode notequals',
  'notes of Ballymore Creamery': 'accounts Note Ballymore Creamery',
  'create a task': 'create_field_input tasks',
  'create a task > cancel > creamery accounts > the second': 'accounts Mallow Creamery',
  'overdue tasks > how many is that': 'tasks DueDate lt, StatusCode in',
  // "It" means the discarded record, not the account to which it belonged.
  'create a task for Ballymore Creamery > buy milk > no > call it Price list': 'prompt tasks',
  'create a task for Ballymore Creamery > buy milk > no > their contacts': 'contacts list',
  'create a task to buy milk > no, make it friday': 'confirm_commit tasks Buy milk',
  'create a task to buy milk > next appointment > call it buy tea': 'confirm_commit tasks Buy tea',
  'create a task to buy milk > never mind > yes': 'prompt',
  'remind me to send the report by 5 > make it by 6 > make it 7': 'confirm_commit tasks Send the report at 7',
  'remind me in 2 hours to buy milk': 'confirm_commit tasks Buy milk at 11:00pm',
  'my tasks > create a task to buy milk > and high priority': 'confirm_commit tasks Buy milk',
  // Filters replace those of an empty list, and never repeat the request for which a person was to be chosen.
  'tasks due on 1 January 2040 > and last week': 'tasks DueDate between',
  'contacts at Ballymore Creamery > remind me to call him > no > the one in Mallow': 'display_message',
  'Show Ballymore Creamery > remind me to call him > my leads': 'leads _userRelevantItems equals',
  'create a task to buy milk > due friday': 'confirm_commit tasks Buy milk',
  'create a task to buy milk > open deals at Kilrush Creamery > wednesday instead': 'confirm_commit tasks Buy milk',
  'create a task > make it friday': 'create_field_input tasks',
  'new note > for Dunmore Bakery Group': 'create accounts Note Dunmore Bakery Group',
  'create a task > check the compressor': 'confirm_commit tasks Check the compressor',
  'create a task > what did they want last time': 'display_message',
  'create a task > due friday': 'create_field_input tasks',
  'create a task > make it 3pm': 'display_message',
  'create a task > yes': 'display_message',
  'create a task > how many are overdue': 'display_message',
  'create a task > tasks due today': 'tasks DueDate equals, StatusCode in',
  'tomorrow > the first task': 'tasks Send revised quote',
  "what do I have today > who's the first one with": 'requested_field appointments Freezer retrofit, site walk',
  'what do I have today > when is the first one': 'requested_field appointments Freezer retrofit, site walk',
  'what do I have today > mark the second one as done': 'edit tasks Extend the compressor quote',
  'what do I have today > open the second one': 'prompt',
  'what do I have today > open the second one > the task': 'tasks Extend the compressor quote',
  // “The first” is an item even after a list with days, but “the 1st” is one of these days.
  'my open opportunities closing before 1 January 2040 > the first': 'opportunities Compressor exchange, store 3',
  'my open opportunities closing before 1 January 2040 > the 1st':
    'opportunities _userRelevantItems equals, StatusCode equals, EffectiveDate equals',
  "next appointment > what's their phone number": 'requested_field contacts Eoin Gleeson',
  'what do I have today > open the first appointment': 'appointments Freezer retrofit, site walk',
  'my open opportunities > mark the first task as done': 'display_message',
  'creamery accounts > call the second contact': 'CALL contacts Siobhán Quirke',
  // A county replaces a town, and the other way around.
  'accounts in Mallow > what about Cork': 'accounts County contains',
  'accounts in Cork > and in Mallow': 'accounts City equals',
  'my leads > hot': 'leads _userRelevantItems equals, Rank equals',
  'my leads > the first one > hot': 'prompt',
  'my leads > show these': 'leads _userRelevantItems equals',
  "Ballymore Creamery's opportunities > the freezer retrofit": 'opportunities Freezer retrofit, Mallow plant',
  'appointments tomorrow > and tasks': 'tasks DueDate equals, StatusCode in',
  'appointments in Limerick next week > and tasks': 'tasks AccountId in, DueDate between, StatusCode in',
  'visits in March 2040 > and how many calls': 'interactions StartTime between',
  'any calls with Lough Derg Distillers': 'interactions Delivery times',
  'customers in Cork > and how many contacts': 'contacts AccountPartyId in',
  'customers in Cork > and how many open deals': 'opportunities TargetPartyId in, StatusCode equals',
  'leads in Cork > and customers': 'accounts County contains, Type equals',
  'appointments tomorrow > and contacts': 'contacts list, not limited to tomorrow',
  // “Them” is the customer, and not the opportunity.
  'Show Freezer retrofit, Mallow plant > their tasks > the first one': 'tasks Send Mallow site drawings',
  'what do I have tomorrow > mark it as done': 'pick_one tasks list',
  'what do I have tomorrow > where is it': 'requested_field appointments Reference visit',
  'what do I have today > mark the task as done': 'pick_one tasks list',
  // Also begins like a request to send something.
  'my tasks > mark it as done > send Mallow site drawings': 'edit tasks Send Mallow site drawings',
  'log a call with Aoife Brennan about it': 'display_message',
  // Further conditions are for all lists of an answer that can have them, and keep the others.
  'what do I have today > only with Aoife Brennan > the first one': 'prompt',
  'what do I have today > only high priority': 'tasks DueDate equals, PriorityCode equals, StatusCode in',
  'visits in Cork last week > and next week':
    'appointments AccountName notnull, ActivityTypeCode notequals, Location contains, AccountId in, CallReportId is, ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  'call Ronan > add a note > open Ballymore Creamery': 'accounts Ballymore Creamery',
  // The deals of her company, since she has none.
  'Show Ciara Hurley > open deals there > the first one': 'opportunities Freezer retrofit, Mallow plant',
  'Show Ciara Hurley > their deals > the first one': 'opportunities Freezer retrofit, Mallow plant',
  'Show Ciara Hurley > what deals do I have with them': 'opportunities _userRelevantItems equals',
  'appointments before 1 January 2040': 'appointments ActivityStartDate lt, ActivityEndDate gte, StatusCode notequals',
  "tomorrow's first appointment": 'appointments StatusCode notequals, ActivityEndDate gt, ActivityStartDate lte',
  'tomorrow at 3': 'display_message',
  'and tomorrow': 'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  'create a task to buy milk > Show Aoife Brennan > make it friday': 'confirm_commit tasks Buy milk',
  'create a task to buy milk > Show appointment Reference visit > make it friday': 'confirm_commit tasks Buy milk',
  'create an opportunity': 'create opportunities',
  // The type isn't the name.
  'new customer': 'create accounts',
  'create a task for Oisín Egan > 1': 'create_field_input tasks',
  'schedule a meeting with Aoife Brennan tomorrow at 10': 'create appointments Meeting',
  'schedule a meeting with Aoife Brennan about this lead': 'display_message',
  'add a note to Ballymore Creamery': 'create accounts Note Ballymore Creamery',
  'text Siobhán Hayes see you at 3 > next appointment > 2': 'SMS contacts Siobhán Hayes',
  'Show Ballymore Creamery > note that they pay late > what is the phone number > yes':
    'create accounts Note Ballymore Creamery',
  'Show Ballymore Creamery > create a note': 'confirm_context accounts Note Ballymore Creamery',
  'Show Ballymore Creamery > create a note > no': 'prompt accounts',
  'Show Aoife Brennan > create a note > the account': 'create accounts Note Ballymore Creamery',
  'Show Aoife Brennan > add a note to her account': 'create accounts Note Ballymore Creamery',
  'Show Ballymore Creamery > note that they pay late > no, it’s for Helen Power': 'create contacts Note Helen Power',
  'contacts at Ballymore Creamery > add a note that they prefer mornings > 1': 'create contacts Note Aoife Brennan',
  'creamery accounts > add a note to the second one': 'create accounts Note Mallow Creamery',
  'create a task to buy milk > Show appointment Reference visit > move it to 4pm': 'edit appointments Reference visit',
  'edit Ballymore Creamery': 'edit accounts Ballymore Creamery',
  'Show appointment Reference visit > make it an hour long': 'edit appointments Reference visit',
  // The form of an appointment has no priority.
  'Show appointment Reference visit > make it urgent': 'prompt',
  'deals at Ballymore Creamery > how much is the service plan deal worth':
    'requested_field opportunities Service plan, Mallow plant',
  'creamery accounts > edit the first one': 'edit accounts Ballymore Creamery',
  'open tasks > mark the Lough Derg one as done': 'pick_one tasks list',
  'Show Dunmore Bakery Group > change the subject to order ice': 'prompt',
  // Accounts belong to nobody.
  'Show Dunmore Bakery Group > make it for Hugh Ahern': 'display_message',
  // His next appointment can't be done yet.
  'Show Gerard Hanley > mark the appointment as done': 'prompt appointments',
  "edit today's visit > 2": 'edit appointments Service plan for next year',
  "reschedule tomorrow's visit to Friday": 'edit appointments Reference visit',
  'Show Freezer retrofit, Mallow plant > Show Aoife Brennan > mark it as lost':
    'edit opportunities Freezer retrofit, Mallow plant',
  'Show Freezer retrofit, Mallow plant > Show Donal O’Keeffe > we won the deal':
    'edit opportunities Freezer retrofit, Mallow plant',
  'Show Freezer retrofit, Mallow plant > Show Kerrigan Cold Storage > mark it as lost': 'prompt',
  'Show Freezer retrofit, Mallow plant > Show Helen Power > mark it as lost': 'prompt',
  'Show Freezer retrofit, Mallow plant > contacts at Mallow Creamery > mark it as lost': 'prompt',
  'Show Freezer retrofit, Mallow plant > Show Kerrigan Cold Storage > what is the close date':
    'pick_one opportunities list',
  'who works at Ballymore Creamery > email the quality manager': 'EMAIL contacts Ciara Hurley',
  'who works at Kerrigan Cold Storage > email the buyer': 'contacts JobTitle contains',
  "what's Gerard Hanley's mobile > change it to 087 123 4567": 'edit contacts Gerard Hanley',
  'Show Lough Derg Distillers > who works there > open tasks > the first one': 'tasks Confirm the reference visit',
  'Show Gerard Hanley > what’s next > call him': 'CALL contacts Eoin Gleeson',
  'create a task > remind me on Monday to order ice': 'confirm_commit tasks Order ice',
  'Show Marta Silva > email the football guy > call him': 'prompt contacts',
  'Show Hugh Hayes > the one in Tramore > the one in Tuam > open his company': 'accounts Tuam Cold Stores',
  'call Gerard or Ana > log that call': 'prompt contacts',
  'Show appointment Reference visit > surprise Ana, too > cancel it': 'prompt',
  'create a task > order ice > Show Helen Power > make it Friday': 'confirm_commit tasks Order ice',
  // There's no second record to ask about.
  'create a task to order ice > remind me to order ice > no > yes': 'prompt',
  // Tasks have no time, and the visit before isn't meant.
  'Show appointment Reference visit > Show task Confirm the reference visit > move it to 3pm': 'prompt',
  'Show task Return Gerard’s call > do I have any meetings with Ana Popescu > move it to Friday': 'prompt appointments',
  'Show task Return Gerard’s call > next appointment > call him': 'CALL contacts Eoin Gleeson',
  'Show Freezer retrofit, Mallow plant > dairy customers > the first one': 'accounts Adare Creamery',
  // The contact of the only deal is Gerard Hanley.
  'Show Ana Popescu > any open deals there > call her': 'CALL contacts Ana Popescu',
  'Show Ana Popescu > any open deals there > call the contact': 'CALL contacts Gerard Hanley',
  'did I see Old Nick last month > when did we last speak': 'prompt accounts',
  'Show Kerrigan Cold Storage > tasks > which tasks are open > the first one': 'tasks Extend the compressor quote',
  // None of them is Kerrigan's, so the answer also has the others.
  'Show Kerrigan Cold Storage > overdue tasks > the first one': 'tasks Return Gerard’s call',
  'Show Kerrigan Cold Storage > all tasks > which tasks are open > the first one': 'tasks Return Gerard’s call',
  'tasks for Kerrigan Cold Storage > the first one > open deals > the second one':
    'opportunities Temperature monitoring',
  'Show Kerrigan Cold Storage > tasks > mark it as done > contacts > account': 'accounts Kerrigan Cold Storage',
  'when is the next appointment with Eoin Gleeson > when was the last one':
    'appointments ActivityEndDate lt, StatusCode notequals',
  'my next appointment > where is it > and the one after that': 'appointments Team call',
  'Show Cold room on the pier > create a task > no > when does it close':
    'requested_field opportunities Cold room on the pier',
  'Show appointment Reference visit > remove the date': 'display_message',
  'show me the service plan for Mallow': 'pick_one opportunities list',
  'Show Ballymore Creamery > their contacts > what’s their address': 'accounts Address Ballymore Creamery',
  'Show Ballymore Creamery > any hot leads > create one called Ice tunnel': 'create leads Ice tunnel',
  // "Controls for Tuam Brewing Company" is a lead.
  'Show Marta Silva > note that they pay late > for Tuam Brewing Company': 'create accounts Note Tuam Brewing Company',
  'Show Kerrigan Cold Storage > add Lucia Ferreira as a contact': 'message contacts Lucia Ferreira',
  'high priority tasks > due this month': 'tasks PriorityCode equals, DueDate between, StatusCode in',
  'call Liam in Galway': 'CALL contacts Liam Lynch',
  'Show Hugh Hayes in Tuam > call Hugh Hayes in Tramore': 'CALL contacts Hugh Hayes',
  'lost opportunities in Kinsale > won opportunities over 50k': 'opportunities StatusCode equals, Revenue gt',
  'hot leads > for Kinsale Poultry': 'leads Blast freezing for Kinsale Poultry',
  'Show appointment Reference visit > Show task Return Gerard’s call > move the meeting to 10':
    'edit appointments Reference visit',
  'Show Dingle Meats > call Gerard there': 'prompt_repeat contacts',
  'my next appointment > contacts > the first one': 'contacts Eoin Gleeson',
  'deals in proposal > the first one > how many deals are in proposal > the second one':
    'opportunities Freezer retrofit, Mallow plant',
  'call Lucia Ferreira > when is the next appointment with them > account': 'accounts Kerrigan Cold Storage',
  'Show appointment Reference visit > Show Ballymore Creamery > notes of that appointment':
    'appointments Note Reference visit',
  'create a contact called Peter Nolan at Mallow Creamery > change the name to Peter Hayes': 'prompt contacts',
  'leads in Galway > deals sorted by revenue > only the ones over 50k': 'display_message',
  'leads in Galway > sorted by revenue > only the ones over 50k': 'leads CustomerId in, BudgetAmount gt',
  'leads in Galway > the first one’s phone': 'requested_field contacts Fergal Power',
  'Show appointment Reference visit > what is the address': 'accounts Address Lough Derg Distillers',
  'contacts at Dunmore Bakery Group > call the first one > call the other one': 'CALL contacts Seamus Mallowney',
  'customers in Cork > the second one > how many': 'accounts Type equals, County contains',
  'customers in Cork > only for Ballymore Creamery > the first one': 'accounts Ballymore Creamery',
  'Show task Collect load data > any open tasks > account': 'accounts Lough Derg Distillers',
  'who works at Lough Derg Distillers > open the account': 'accounts Lough Derg Distillers',
  'contacts at Dunmore Bakery Group > call the first one > sorry, the second one': 'CALL contacts Seamus Mallowney',
  'remind me to call Gerard Hanley > call Ana instead': 'confirm_commit tasks Call Ana',
  'Show Cold room on the pier > Sinéad says the budget is fine, note that > change its amount to 50k':
    'edit opportunities Cold room on the pier',
  'the Mallow freezer deal > only the ones at Mallow Creamery': 'opportunities Freezer retrofit, Mallow',
  'leads in Galway > call the first one > log a call: no answer > call the next one': 'CALL contacts Oisín Daly',
  'Show Lough Derg Distillers > who’s the contact > his mobile': 'requested_field contacts Eoin Gleeson',
  'Show Cold room on the pier > who owns it > call him': 'prompt contacts',
  'Show Cold room on the pier > who owns it > call the contact': 'CALL contacts Sinéad Harrington',
  'Show Gerard Hanley > what’s his deal worth': 'requested_field opportunities Tunnel freezer, boning hall',
  'leads in Galway > open deals at Tralee Brewing Company > and Kerrigan Cold Storage > the second one':
    'opportunities Temperature monitoring',
  // The user ignores the question whose tasks they mean.
  'Show Lough Derg Distillers > his tasks > open deals > the first one': 'opportunities Heat recovery, still house',
  'compressor exchange deals': 'pick_one opportunities list',
  'the compressor exchange deal': 'opportunities Compressor exchange',
  'move freezer retrofit to proposal > the one at Mallow Creamery': 'edit opportunities Freezer retrofit, Mallow',
  'what’s Hugh Twomey’s number > bacon company': 'requested_field contacts Hugh Twomey',
  'Show Tunnel freezer, boning hall > who’s the contact > his mobile > change the close date to 5 March 2040':
    'edit opportunities Tunnel freezer, boning hall',
  'contacts at Dunmore Bakery Group > call them': 'pick_one contacts list',
  'add a note to the appointment with Aoife Brennan: bring the drawings':
    'confirm_context appointments Note Freezer retrofit, site walk',
  'add a note to our meeting with Dunmore Bakery Group: Helen wants a demo':
    'confirm_context accounts Note Dunmore Bakery Group',
  'when did I last contact Dunmore Bakery Group': 'interactions Delivery times',
  'did I call Aoife Brennan yesterday': 'interactions StartTime between',
  'when did I last see Helen Power > and Dunmore Bakery Group': 'requested_field accounts Dunmore Bakery Group',
  'only the ones in January': 'display_message',
  'Show Ballymore Creamery > who is the customer': 'accounts Ballymore Creamery',
  'deals over 50 million > over 20k': 'opportunities Revenue gt, StatusCode equals',
  'tasks due on 1 January 2040 > are there any more overdue': 'tasks DueDate lt, StatusCode in',
  'hot leads > any more tasks': 'tasks StatusCode in',
  'notes for Ballymore Creamery > add one: ask for the plans on Thursday': 'display_message',
  'deals in proposal or negotiation': 'opportunities SalesStage in, StatusCode equals',
  'hot and qualified leads': 'display_message',
  'what do I have on 5 March 2040 > in the morning':
    'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  'create a task like that for Kerrigan Cold Storage': 'display_message',
  'when did I last meet Gerard Hanley > leads sorted by rank > which ones are in Limerick': 'display_message',
  'overdue deals in Mallow > in negotiation': 'opportunities TargetPartyId in, SalesStage equals, StatusCode equals',
  'deals in Mallow > over 50 million > in negotiation':
    'opportunities TargetPartyId in, SalesStage equals, StatusCode equals',
  'Show Ballymore Creamery > what is the close date > who works there': 'contacts list',
  "what's Gerard Hanley's mobile > no, Aoife Brennan": 'requested_field contacts Aoife Brennan',
  'appointments on monday > sorry, tuesday':
    'appointments ActivityEndDate gt, ActivityStartDate lte, StatusCode notequals',
  "remind me on monday to order gaskets > what's Aoife Brennan's mobile > its for her":
    'confirm_commit tasks Order gaskets',
  'Show Ballymore Creamery > any deals > the first one > no, Kerrigan Cold Storage': 'opportunities list',
  'open deals at Ballymore Creamery > Call Aoife Brennan > what about Ciara Hurley': 'CALL contacts Ciara Hurley',
  'who is the contact of the compressor exchange > its Lucia Ferreira now': 'edit opportunities Compressor exchange',
  "tasks for Helen Power on Sunday > what's Aoife Brennan's mobile > no, Ciara Hurley":
    'requested_field contacts Ciara Hurley',
  'create a task to order ice tomorrow > anything else due today': 'tasks DueDate equals, StatusCode in',
  'create a task to order ice tomorrow > due friday': 'confirm_commit tasks Order ice',
  'call Aoife Brennan > no, Ciara Hurley': 'CALL contacts Ciara Hurley',
  'Show Ballymore Creamery > who works there > no, Kerrigan Cold Storage': 'contacts list',
  'open deals at Ballymore Creamery > sorry, Kerrigan Cold Storage': 'opportunities StatusCode equals',
  'Show Ballymore Creamery > how many open deals do they have > show them': 'opportunities StatusCode equals',
  'how many customers in Cork > show them': 'accounts Type equals, County contains',
  'Show Ballymore Creamery > who is the quality manager': 'contacts JobTitle contains',
  'Show Ballymore Creamery > any deals > the first one': 'opportunities Freezer retrofit, Mallow plant',
  'deals at Ballymore Creamery > Show Shannon Valley Meats > any deals > the first one':
    'opportunities Tunnel freezer, boning hall',
  'call Tomasz > who else works there': 'contacts list',
  'call Gerard Hanley > call his colleague': 'CALL contacts Ana Popescu',
  'call Tomasz > call his colleague': 'pick_one contacts list',
  'text Ciara Hurley happy new year > Aoife the same': 'SMS contacts Aoife Brennan',
  'call Mr Kerrigan': 'CALL contacts Ronan Kerrigan',
  'call Una O’Sullivan > Cahir > no, the other one': 'CALL contacts Una O’Sullivan',
  'contacts at Shannon Valley Meats > call the buyer > I meant Gerard': 'CALL contacts Gerard Hanley',
  'deals at Kerrigan Cold Storage > call the contact of the first': 'CALL contacts Ronan Kerrigan',
  'customers not contacted since November': 'accounts Type equals, LastContactDate lte',
  'deals over 50k > the ones under 50k': 'opportunities Revenue lt, StatusCode equals',
  'deals won last year > how many are in negotiation': 'opportunities SalesStage equals, StatusCode equals',
  'my next appointment > what’s the next one > and then': 'appointments Sales meeting',
  'customers in Galway > any dairies': 'accounts Type equals, County contains, IndustryCode equals',
  'Show Fermoy Fish Market > call the fish market': 'CALL accounts Fermoy Fish Market',
  'appointments with Una next week':
    'appointments ActivityEndDate gt, ActivityStartDate lte, PrimaryContactName contains, StatusCode notequals',
  'add Gerard Hanley as a contact': 'message contacts Gerard Hanley',
  'my next appointment > it ends at 1': 'edit appointments Reference visit',
  'Show Lough Derg Distillers > open deals there > the first one > they’ll sign on the 29th':
    'edit opportunities Heat recovery, still house',
  'my next appointment > cancel it, he can’t make it': 'edit appointments Reference visit',
  'customers in Galway > which of them are A customers':
    'accounts County contains, AccountScoringTier equals, Type equals',
  'deals at Lough Derg Distillers > who’s the main contact': 'requested_field accounts Lough Derg Distillers',
  'deals at Lough Derg Distillers > call him': 'CALL contacts Eoin Gleeson',
  'Show Compressor exchange, store 3 > add Ana Popescu to it': 'edit opportunities Compressor exchange, store 3',
  'Show task Return Gerard’s call > what else do I have to do for him': 'tasks StatusCode in',
  'who’s our contact at Lough Derg > his number > what deals do they have > call him about it':
    'CALL contacts Eoin Gleeson',
  'call Tadhg Barry > the one in Dungarvan > is there another Tadhg Barry': 'pick_one contacts list',
  'who’s at Dunmore > any tasks for her > and for him > the first one': 'tasks Thank Seamus for the tour',
  'who works at Kerrigan Cold Storage > her number > and his': 'requested_field contacts Ronan Kerrigan',
  'my next appointment > what time > which deal': 'opportunities Heat recovery, still house',
  'who is our contact in Bandon Mills > is she in on Wednesday > ring her': 'CALL contacts Róisín McCarthy',
  'Show Lucia Ferreira > make her the main contact': 'edit accounts Kerrigan Cold Storage',
  'overdue tasks > push Gerard’s call to Friday': 'edit tasks Return Gerard’s call',
  'creamery accounts > 2 > no, 3': 'accounts Tramore Creamery',
  'what’s on today > cancel the one at 2': 'edit appointments Service plan for next year',
  'note: Gerard Hanley prefers emails': 'create contacts Note Gerard Hanley',
  'Show Ballymore Creamery > note: Gerard Hanley prefers emails': 'confirm_context accounts Note Ballymore Creamery',
  'how’s the freezer retrofit in Mallow going': 'pick_one opportunities list',
  'deals for compressors': 'pick_one opportunities list',
  'the freezers deal at Ballymore Creamery': 'opportunities Freezer retrofit, Mallow plant',
  'quote reviews': 'appointments ActivityEndDate gte, StatusCode notequals',
  'customers in Kerry > any deals there': 'opportunities TargetPartyId in, StatusCode equals',
  'deals in Castletownbere > any contacts there': 'contacts City equals',
  'do I have a meeting with Marta Silva > set one up for Monday at 10': 'create appointments Meeting',
  'my next appointment > no, 12': 'edit appointments Reference visit',
  'remind me to order ice at 10 > actually 12': 'confirm_commit tasks Order ice at 12',
  'show customers > now prospects': 'accounts Type equals',
  'call Gerard Hanley > who is his colleague > call his colleague': 'CALL contacts Ana Popescu',
  'email of Siobhán Hayes from Dingle': 'requested_field contacts Siobhán Hayes',
  'tasks for Gerard > call Ana > mark the first one as done': 'edit tasks Return Gerard’s call',
  'Show Aoife Brennan > her colleague Tomasz > text him > call her back': 'CALL contacts Aoife Brennan',
  'Show Una Lynch > her company > call them': 'CALL accounts Enniscorthy Cold Stores',
  'next appointment > who’s organizing the sales meeting > move it to 3': 'edit appointments Sales meeting',
  'call Ciara > call Donal > text the first one': 'pick_one contacts list',
  'call Ciara > call Donal > text the other one': 'SMS contacts Ciara Hurley',
  'tasks for Ballymore Creamery > the first one > the others > move it to Friday': 'edit tasks Send revised quote',
  'deals at Ballymore Creamery > the first one > the others > mark it as lost': 'pick_one opportunities list',
  'deals at Ballymore Creamery > the first one > what about the third':
    'opportunities Blast chiller for the butter line',
  'tasks this week > the first one > show more > move them to Friday': 'pick_one tasks list',
  // Several people have this name.
  'tasks for Siobhán Hayes > and appointments':
    'appointments PrimaryContactName contains, ActivityEndDate gte, StatusCode notequals',
  'what do I have tomorrow > the first task > the second one': 'tasks Confirm the reference visit',
  'Show appointment Reference visit > text Eoin I’m late > book a new one for Friday at 10':
    'create appointments Meeting',
  'tasks for Ballymore Creamery > the first one > when is it': 'requested_field tasks Send Mallow site drawings',
  'Show Dunmore Bakery Group > how many hot leads do we have': 'leads Rank equals',
  // The other one is won already.
  'we lost the deal with Galway Bakehouse': 'edit opportunities Freezer retrofit, Galway',
  'next appointment > thank him by email': 'EMAIL contacts Eoin Gleeson',
  'Show Aoife Brennan > what company': 'accounts Ballymore Creamery',
  // Others have the same name.
  'Show Loading bay doors, Midleton > call the contact > push the deal back a week':
    'edit opportunities Loading bay doors, Midleton',
  'what do I have to do for Tipperary Oysters > I’ve sent the price list': 'edit tasks Send price list',
  'what’s on on Monday > I can’t make the team call > cancel the team call': 'edit appointments Team call',
  'call Hugh Hayes > Hugh Hayes, Tuam': 'CALL contacts Hugh Hayes',
  'call Tomasz > text his colleague Ciara': 'SMS contacts Ciara Hurley',
  'Show Ballymore Creamery > their opportunities > change its stage to proposal': 'pick_one opportunities list',
  'Show Freezer retrofit, Mallow plant > change its stage to older than dirt': 'display_message',
  'follow up': 'pick_one appointments list',
  'follow up > the one with Aoife Brennan': 'confirm_follow_up_type appointments Freezer retrofit, site walk',
  'move my meeting to Friday > the one with Eoin Gleeson': 'edit appointments Reference visit',
  'deals at Ballymore Creamery > change the amount to 50k > the service plan':
    'edit opportunities Service plan, Mallow plant',
  'follow up > 1': 'confirm_follow_up_type appointments Service plan for next year',
  'follow up on my last visit > a task': 'create_field_input tasks',
  'Show appointment Reference visit > follow up > yes': 'error BOT_INVALID_FOLLOWUP_APPT_CONTEXT',
  'appointments last month > the first one > follow up > a task': 'create_field_input tasks',
  'Show appointment Reference visit > follow up > my leads': 'leads _userRelevantItems equals',
  'follow up on my last visit > my leads': 'leads _userRelevantItems equals',
  'Show Ballymore Creamery > help': 'help_message',
  'scan a business card': 'CARDSCAN',
  'delete Ballymore Creamery': 'error BOT_UNSUPPORTED_REQUEST',
  'notes of Ballymore Creamery > change the last one': 'display_message',
  'notes of Ballymore Creamery > delete the second one': 'error BOT_UNSUPPORTED_REQUEST',
  "accounts'; DROP TABLE accounts; --": 'display_message',
};

test('utterances lead to the expected result or to a question, and never write anything', async () => {
  // Expected subjects depend on the frozen hour: "in 2 hours" is 21 + 2 = 23 and appears as 'Buy
  // milk at 11:00pm'. It also decides which appointments of today are over.
  skipToEvening();
  const outcomes: Record<string, string> = {};
  for (const conversation of Object.keys(conversations)) {
    // Clears the conversation before the next one begins. The conversations share one sign-in, so
    // a person or an open question left over from one would change the answers in another.
    await state.store.dispatch(bot.deleteChat());
    // Assigns the outcome after each sentence under the same key, so the last one remains. An
    // error in an earlier sentence becomes text and doesn't end the conversation.
    for (const utterance of conversation.split(' > ')) outcomes[conversation] = await outcomeOf(utterance);
  }
  // One comparison at the end shows the rows that differ together, instead of stopping at the
  // first. When you add a row, use the complete conversation as its key, because the sentences are
  // taken from there.
  expect(outcomes).toEqual(conversations);
  // The conversations stop at forms and questions. A write would also alter the data on which the
  // conversations after it depend.
  expect(writes()).toEqual([]);
});

/** Words that only say what kind of sentence it is, or what the rest of it says anyway. */
const redundantEntities = ['STOPWORDS', 'VK_RequestType', 'VK_Mine', 'VK_Pronouns'];

/** Conversations whose last sentence says several things. ">" separates utterances. */
const detailedRequests = [
  'my hot leads in Limerick over 20k',
  'deals with Ballymore Creamery over 50k closing before 1 January 2040 in negotiation',
  'my meetings with Siobhán Hayes at Dingle Meats',
  'create a high priority task for Kerrigan Cold Storage to order ice on 5 March 2040 at 3pm',
  'create a task to call Siobhán Hayes at Dingle Meats',
  'book a site visit with Siobhán Hayes at Dingle Meats on 5 March 2040 from 2 to 4pm about prices',
  'new deal for Shannon Valley Meats called Ice tunnel worth 80k in negotiation closing on 5 March 2040',
  "new contact Mary Byrne at Mallow Creamery, she's the buyer, 087 123 4567",
  'text Siobhán Hayes at Dingle Meats that I am late',
  'we lost the freezer retrofit at Mallow Bacon Company',
  'change the credit limit of Kerrigan Cold Storage to 50k',
  'call Siobhán Hayes > the buyer in Tralee',
  'add a note > the compressor exchange for Kerrigan Cold Storage',
  'create a task to buy milk > make it high priority and due 5 March 2040 at 3pm',
];

test.each(detailedRequests)('every part of "%s" matters', async (conversation) => {
  // Stops the clock, so that equal requests have equal times.
  skipToEvening();
  // Holds the sentences before the last, once pop() in the next line has taken that one away. They
  // are repeated for each variant, to rebuild the state in which the last one is said.
  const utterances = conversation.split(' > ');
  const analysis = JSON.parse(analyze(utterances.pop() ?? ''));
  // Puts the recognized parts of all entity types into one list. A part knows its entity name and
  // its position in the sentence, so it can be taken out by itself and the groups can be rebuilt
  // afterwards.
  const matches = Object.values<readonly bot.FullMatch[]>(analysis.fullEntityMatches).flat();

  /** Returns everything that depends on the last utterance, if the service only recognizes some parts of it. */
  async function answerParts(parts: readonly bot.FullMatch[]): Promise<string> {
    // Each variant starts from an empty chat and goes through the earlier sentences again.
    // Otherwise the answer would also depend on the variant before it, and a difference would
    // prove nothing.
    await state.store.dispatch(bot.deleteChat());
    for (const utterance of utterances) await say(utterance);
    const { all } = signedIn.server.requests;
    // Notes how many requests there were before the last sentence. `all` goes on growing, so
    // slicing it at this position later gives the requests that this sentence has caused.
    const count = all.length;
    const entities = [...new Set(parts.map(({ entityName }) => entityName))];
    // Rebuilds the groups by entity name from the remaining parts. A name whose last part was
    // removed disappears altogether, as if the service hadn't recognized it, and doesn't stay
    // behind with an empty list.
    const groups = entities.map((name) => [name, parts.filter(({ entityName }) => entityName === name)] as const);
    // The words of the sentence stay complete, since the rest of the analysis is taken over
    // unchanged. What varies is just what was recognized in them, in both of the forms that the
    // engine gets: plain values, and matches with their positions.
    const result = await bot.process({
      ...analysis,
      entityMatches: Object.fromEntries(groups.map(([name, group]) => [name, group.map(({ value }) => value)])),
      fullEntityMatches: Object.fromEntries(groups),
    });
    // Setting ConflictId to undefined takes it out of the comparison, because JSON.stringify
    // leaves out such properties. The other values of the records count.
    const records = result.getRows()?.rows.map((row) => ({ ...row.getCurrentValues(), ConflictId: undefined }));
    const requests = all.slice(count).map(({ path, body }) => `${path} ${JSON.stringify(body)}`);
    const { userAction, deviceAction } = result;
    // A part can matter in different ways: for the action, the values of a form, a message to be
    // sent, or a search. These go into one text, so a single comparison is enough. The requests
    // are sorted, because those that run at the same time may arrive in a different order.
    return JSON.stringify([describe(result), records, deviceAction, Object(userAction).changes, requests.toSorted()]);
  }

  const whole = await answerParts(matches);
  const ignored: string[] = [];
  for (const { entityName, originalString, beginOffset, endOffset } of matches) {
    // These entities may be taken out without a change in the answer, so they are not tested.
    if (redundantEntities.includes(entityName)) continue;
    // "Done" is both a new value and its meaning.
    const others = matches.filter((match) => match.beginOffset !== beginOffset || match.endOffset !== endOffset);
    // If the answer is the same without this part, the assistant has overlooked it in the full
    // sentence as well. Its words are collected, so a failure names what was ignored, and the loop
    // goes on with the other parts.
    if ((await answerParts(others)) === whole) ignored.push(originalString);
  }
  expect(ignored).toEqual([]);
});

/**
 * Talks to the server directly, with the headers of the same sign-in, as another device would. The
 * phone doesn't learn of the change by itself, which is what the tests below need. The path begins
 * after the common prefix, for example with 'activities/' and a key.
 */
const send = (method: string, path: string, body: object) =>
  fetch(`${signedIn.server.url}/crmRestApi/resources/latest/${path}`, {
    method,
    headers: { ...signInHeaders, 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });

test('answers contain the values that another user has saved since the phone stored the record', async () => {
  const question = 'open opportunities for Ballymore Creamery';
  const [deal] = (await say(question)).getRows()?.rows ?? [];
  const key = deal?.getPrimaryKeyValue();
  // Lists can be older than a record that the phone has read by itself.
  const { DETAIL_VIEW, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;
  // The arguments that identify the deal in its detail view; `as const` keeps them a tuple, so
  // they can be spread into the call. The phone then holds this record from two sources: the list
  // of the first question and this single read.
  const record = ['opportunities', DETAIL_VIEW, ['default'], { OptyId: String(key) }] as const;
  await new services.DataManager().fetchObjects(...record, '', 0, 1, remote);
  await send('PATCH', `opportunities/${key}`, { WinProb: 31 });
  const deals = (await say(question)).getRows()?.rows ?? [];
  // Finds the deal by its key, since its place in the list may have changed. The old probability
  // could come from either stored copy, so 31 shows that the second question got its answer from
  // the server.
  expect(deals.find((row) => row.getPrimaryKeyValue() === key)?.get('WinProb')).toBe(31);
});

test('questions about a record in the chat are answered with its current values, or not at all if it was deleted', async () => {
  const [deal] = (await say('Show Cold room on the pier')).getRows()?.rows ?? [];
  const key = deal?.getPrimaryKeyValue();
  await send('PATCH', `opportunities/${key}`, { WinProb: 31 });
  // The record was selected before the change, and the question doesn't name it. The answer has to
  // be read anew and not taken from the row that the chat still shows.
  expect((await say("what's the win probability")).userAction).toMatchObject({ fieldValue: 31 });
  const url = `${signedIn.server.url}/crmRestApi/resources/latest/opportunities/${key}`;
  await fetch(url, { method: 'DELETE', headers: signInHeaders });
  // The row in the chat still has a value, but the record is gone. The assistant asks again for a
  // record and repeats the name that it was looking for, instead of presenting the old value as
  // the current one.
  expect(await say("what's the win probability")).toMatchObject({
    searchText: 'Cold room on the pier',
    userAction: { type: 'prompt_repeat' },
  });
});
