/*
 * Checks the answers to questions about lists, periods, single records and their fields.
 * Typically, one sentence sets the context and a later one refers to it, and the test compares the
 * names, times or resources of the answer. Where a question needs certain records, the test
 * creates rows and commits them, often with dates years ahead so that few other records can
 * interfere. Tests about the present fake only Date and restore it at the end, because a wrong
 * clock would affect the tests after them. The last ones let the server fail, or change records
 * there without the phone.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { bot, services, util } from 'vkcore';
import { signInHeaders } from '../support.ts';
import {
  analyze,
  change,
  namesIn,
  type Result,
  saveAppointment,
  say,
  send,
  signedIn,
  signInBeforeEachTest,
  timesIn,
} from './fixture.ts';

signInBeforeEachTest();

test('the assistant searches a list, selects a record by its number, and finds related records', async () => {
  const list = await say('Show me creamery accounts');
  // The numbers on offer run from 1 to the count of rows shown. The "2" below is a position in
  // this list, hence the second name.
  expect(list.userAction).toMatchObject({ type: 'pick_one', startIndex: 1, endIndex: namesIn(list).length });
  const [, second] = namesIn(list);
  expect(namesIn(await say('2'))).toEqual([second]);
  const contacts = await say('their contacts');
  expect(contacts).toMatchObject({ resource: 'contacts', parentRecordName: second });
  // Without a collection, the expression is undefined and not true, so a missing answer fails.
  expect(contacts.getRows()?.rows.every((row) => row.get('AccountName') === second)).toBe(true);
});

test('"their" no longer refers to a record that was mentioned 12 hours ago', async () => {
  await say('Show Ballymore Creamery');
  // (12 * 60 + 1) minutes are 721, one minute more than the 12 hours after which the record is
  // forgotten.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + (12 * 60 + 1) * 60_000 });
  try {
    expect((await say('their contacts')).userAction?.type).toBe('prompt');
  } finally {
    // Runs even if the expectation fails, so that no later test starts with the wrong time.
    vi.useRealTimers();
  }
});

test('the "next appointment" is never one that is already over', async () => {
  // Five years ahead, the appointments that exist now are over.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 365 * 24 * 60 * 60_000 });
  try {
    const result = await say('next appointment');
    // No user action and no names means a plain empty answer, not a question and not an old
    // appointment.
    expect([result.userAction, namesIn(result)]).toEqual([undefined, []]);
  } finally {
    vi.useRealTimers();
  }
});

test('appointments are listed by time: the next ones first, or the latest ones for a follow-up', async () => {
  // Early enough for no other appointment to be under way.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(24 + 5, 0) });
  // Hour 24 + 5 rolls over to 5:00 on the next day.
  onTestFinished(() => void vi.useRealTimers());
  const later = await new services.DataManager().createRow('appointments', 'edit');
  // The faked clock stands still, so this start stays exactly one minute in the future for the
  // questions below.
  const soon = Date.now() + 60_000;
  const [ActivityStartDate, ActivityEndDate] = [soon, soon + 60_000].map((time) => new Date(time).toISOString());
  await change(later, { Subject: 'Early visit', ActivityStartDate, ActivityEndDate });
  expect(namesIn(await say('next appointment'))).toEqual(['Early visit']);
  const times = timesIn(await say('my appointments'));
  expect(times[0]).toBe(soon);
  // toSorted returns a copy, so the order of the answer is compared with a sorted version of
  // itself.
  expect(times).toEqual(times.toSorted((one, other) => one - other));
  // A follow-up is about what has ended, so the order goes by the end time, with the latest first.
  const endTimes = timesIn(await say('follow up'), 'ActivityEndDate');
  expect(endTimes).toEqual(endTimes.toSorted((one, other) => other - one));
  // A list with one entry is sorted in either direction, so the comparison above needs at least
  // two to prove anything.
  expect(endTimes.length).toBeGreaterThan(1);
});

test('after a day with appointments and tasks, "what’s left" is about both, without what is over', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(13, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const today = await say('what do I have today');
  const left = await say('what’s left?');
  // Appointments are the main answer and tasks the only further one, as two lists and not a mixed
  // one.
  expect([left.resource, left.others?.map(({ resource }) => resource)]).toEqual(['appointments', ['tasks']]);
  // Shows that the site walk was in the list at first. Otherwise its absence from the second
  // answer would mean nothing.
  expect(namesIn(today)).toContain('Freezer retrofit, site walk');
  expect(namesIn(left)).not.toContain('Freezer retrofit, site walk');
});

test('after a question about the past, other days are past, too', async () => {
  // A weekday alone is ambiguous: on a Tuesday, "Monday" can be yesterday or six days ahead. The
  // question before it has to decide.
  const yesterday = new Date(Date.now() - 24 * 60 * 60_000).toLocaleDateString('en', { weekday: 'long' });
  const timesAfter = async (question: string) => {
    await say(question);
    return timesIn(await say(`and on ${yesterday}`), 'DueDate');
  };
  const isPast = (time: number) => time < Date.now();
  const task = await new services.DataManager().createRow('tasks', 'edit');
  // The first ten characters of the ISO text are the date, in UTC.
  const DueDate = new Date(Date.now() - 24 * 60 * 60_000).toISOString().slice(0, 10);
  await change(task, { Subject: 'Order ice', DueDate });
  // The new task was due yesterday, so a past date has to appear after "last month", and none may
  // appear after "next month".
  expect((await timesAfter('tasks due last month')).map(isPast)).toContain(true);
  expect((await timesAfter('tasks due next month')).map(isPast)).not.toContain(true);
});

// In March 2040, the 4th and the 11th are Sundays. "the one on Sunday" selects from the list, so
// it finds a task on the 11th, while "and on Sunday" asks for a new day, the first Sunday of the
// period. 25 February 2040 is a Saturday itself, and February has 29 days that year, so "the
// Saturday after" is seven days later, on 3 March.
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
  // Other tasks may be due on that day as well, so the new one only has to be among the names.
  expect(namesIn(await say(request))).toContain('Order ice');
});

test.each([
  ['do I have anything before that', 'Breakfast'],
  ['what else do I have after that', 'Service talk'],
  ['anything else in the afternoon', 'Service talk'],
  ["what's on the day after", 'Trade fair'],
])('with an appointment at noon selected, "%s" only finds "%s"', async (request, name) => {
  // Each key becomes a subject, and each value is a day and an hour in UTC to which the minutes
  // are added. Demonstration lasts from 11:00 to 11:45, with one appointment before it, one after
  // it, and one on the next day.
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
  // Makes this appointment the one that "that" and "the day after" refer to.
  await say('Show appointment Demonstration');
  // The exact list also rules out Demonstration itself and those on the wrong side of it.
  expect(namesIn(await say(request))).toEqual([name]);
});

test('"my next three appointments" are three', async () => {
  // Compares keys and not names, because two appointments can have the same subject.
  const appointments = (await say('my appointments')).getRows()?.rows.map((row) => row.getUniqueKey()) ?? [];
  const next = (await say('my next three appointments')).getRows()?.rows.map((row) => row.getUniqueKey());
  expect(next).toEqual(appointments.slice(0, 3));
});

test('"tasks due by …" leaves out completed tasks, unless the user asks for them', async () => {
  // Reduces a list to whether its tasks are completed. A set with only false means that there are
  // tasks and none is completed, while an empty list gives an empty set, which equals none of the
  // expected ones.
  const statusesOf = async (utterance: string) =>
    new Set((await say(utterance)).getRows()?.rows.map((row) => row.get('StatusCode') === 'COMPLETE'));
  expect(await statusesOf('tasks due by friday')).toEqual(new Set([false]));
  expect(await statusesOf('my tasks')).toEqual(new Set([false]));
  expect(await statusesOf('completed tasks')).toEqual(new Set([true]));
});

test('the company in a sentence that was not understood is the first choice for "there"', async () => {
  await say('what did I promise Shannon Valley Meats');
  // The company isn't taken for granted. The assistant asks which one is meant, and offers the one
  // from the earlier sentence first.
  const [first] = (await say('tasks there')).getSuggestionRows()?.rows ?? [];
  expect(first?.getPrimaryDisplayAttributeName()).toBe('Shannon Valley Meats');
});

test('"who’s first" after the appointments of a day means that day', async () => {
  const form = await say('Visit Kerrigan on 7 January 2040 at 9');
  // The visit has to be saved first, because the next questions search for stored appointments and
  // not for an open form.
  await saveAppointment(form);
  await say('what’s on on 7 January 2040');
  // Months count from 0 here, so this is 7 January 2040 at 9:00 in local time, as in the sentence
  // above.
  expect(timesIn(await say('who’s first'))).toEqual([new Date(2040, 0, 7, 9).getTime()]);
  // Nothing is on before, so the visit stays selected.
  expect((await say('what’s on before that')).getRows()?.rows).toEqual([]);
  expect((await say('move it to 10')).userAction).toMatchObject({ type: 'edit' });
});

test('"deals at Mallow Creamery" finds only those of this account', async () => {
  const deals = await say('deals at Mallow Creamery');
  // A set with this one name proves that deals were found and that none of them belongs to another
  // account.
  expect(new Set(deals.getRows()?.rows.map((row) => row.get('TargetPartyName')))).toEqual(new Set(['Mallow Creamery']));
});

test.each([
  ['Show task Return Gerard’s call', 'when is it due', 'DueDate'],
  ['Show appointment Reference visit', 'when is it', 'ActivityStartDate'],
  ['Show Freezer retrofit, Mallow plant', 'when does it close', 'EffectiveDate'],
])('after "%s", "%s" asks for the field %s', async (request, utterance, field) => {
  await say(request);
  // "it" gets the date that suits the type of the record. The label only has to be some text,
  // since its wording doesn't matter here.
  expect((await say(utterance)).userAction).toMatchObject({ field, fieldLabel: expect.any(String) });
});

test('"there" is the place to which the user has changed the list', async () => {
  for (const utterance of ['customers in Galway', 'and in Mayo']) await say(utterance);
  const towns = (await say('prospects there')).getRows()?.rows.map((row) => row.get('City'));
  // Westport is in Mayo. A town in Galway would mean that "there" still referred to the first
  // list.
  expect(new Set(towns)).toEqual(new Set(['Westport']));
});

test('a visit with a report counts once', async () => {
  const visits = await say('what visits did I do in the last 60 days');
  // Visits and reports arrive as separate lists, so they are joined before counting.
  const rows = [visits, ...visits.others].flatMap((list) => list.getRows()?.rows ?? []);
  expect(rows.some((row) => row._getResourceName() === 'callReports')).toBe(true);
  // An appointment with a CallReportId has a report that is in the answer itself, so listing both
  // would count the visit twice.
  expect(rows.filter((row) => row.get('CallReportId'))).toEqual([]);
});

test('after "the others", "show more" continues with the next record', async () => {
  for (const utterance of ['my open tasks', 'the first one']) await say(utterance);
  const others = namesIn(await say('the others'));
  const next = namesIn(await say('show more'));
  // The first three of the others count as shown, so the next page starts at index 3, with the
  // fourth. Using the length of that page allows for a short one.
  expect(next).toEqual(others.slice(3, 3 + next.length));
});

test('"their" means the customer, even if the last answer was a single record of theirs', async () => {
  for (const utterance of ['Show Shannon Valley Meats', 'how many open deals do they have']) await say(utterance);
  // The answer about the deals comes in between, but the parent has to be the company and not one
  // of its deals.
  expect(await say('show me their open tasks')).toMatchObject({ parentRecordName: 'Shannon Valley Meats' });
});

test("a number that isn't in the list is asked for again twice, then rejected", async () => {
  await say('Show me creamery accounts');
  // The question stays open after a wrong number, and repeatCount goes from 1 to 2. The third
  // wrong number ends it with an error.
  for (const repeatCount of [1, 2]) {
    expect((await say('99')).userAction).toMatchObject({ type: 'pick_one', invalid: true, repeatCount });
  }
  await expect(say('99')).rejects.toThrow('Unable to select a row');
});

test('questions about several types of records are answered with all of them, or with the latest record', async () => {
  // Lists the type of the main answer first, then those of the further ones, in their order.
  const typesIn = ({ resource, others }: Result) => [resource, ...others.map((other) => other.resource)];
  expect(typesIn(await say('what do I have today'))).toEqual(['appointments', 'tasks']);
  // Only the day changes. The two types are carried over from the question before.
  expect(typesIn(await say('and tomorrow?'))).toEqual(['appointments', 'tasks']);
  expect(typesIn(await say('what did I do last week'))).toContain('interactions');
  // Before today's visit there
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(6, 0) });
  onTestFinished(() => void vi.useRealTimers());
  expect(namesIn(await say('when did I last see Ballymore Creamery'))).toEqual(['Site visit at Mallow']);
});

test('a place filters the contacts of a company, and adds no others', async () => {
  const contacts = namesIn(await say('contacts at Ballymore Creamery'));
  // The same list as before shows that the place only filters: other contacts in Cork must not
  // join it.
  expect(namesIn(await say('only the ones in Cork'))).toEqual(contacts);
  // Contacts in Dungarvan do exist, but none in this company, so the answer has to stay empty
  // instead of turning into a new search.
  expect(namesIn(await say('only the ones in Dungarvan'))).toEqual([]);
});

test('a period contains all appointments that overlap with it', async () => {
  // In UTC, this runs from 11:30 to 13:30. It begins before noon, so a check of the start alone
  // would miss it in the afternoon.
  const times = { ActivityStartDate: '2030-01-07T11:30:00+00:00', ActivityEndDate: '2030-01-07T13:30:00+00:00' };
  await change(await new services.DataManager().createRow('appointments', 'edit'), { Subject: 'Lunch', ...times });
  expect(namesIn(await say('my meetings on 7 January 2030 in the afternoon'))).toEqual(['Lunch']);
});

test('appointments are also found by their own place, and by a subject that names another type', async () => {
  const times = { ActivityStartDate: '2030-01-07T11:30:00+00:00', ActivityEndDate: '2030-01-07T13:30:00+00:00' };
  // The subject and the type disagree on purpose, and the town is only in the location, as no
  // account is set.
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
  // Takes the greatest time and not the first or last row, so the answer can't depend on how the
  // list is sorted.
  expect(timesIn(await say('when was the last one'))).toEqual([Math.max(...reports)]);
  const shownTasks = timesIn(await say('my tasks'), 'DueDate');
  const [lastDate = 0] = timesIn(await say('when is the last one due'), 'DueDate');
  // The last task is due later than any in the list shown, so it has to be searched for beyond
  // these rows. Without an answer, the default of 0 fails the comparison.
  expect(lastDate).toBeGreaterThan(Math.max(...shownTasks));
});

test('the last call report can be about a visit that ended early', async () => {
  // The start is one second ago, and the end 59 minutes and 59 seconds ahead. A search for reports
  // whose end has passed would miss this one.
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
  expect((await say('is Ballymore Creamery a customer')).userAction).toMatchObject({ lovMeaning: 'Customer' });
});

test('deals and people are where their account is', async () => {
  const accounts = new Set(namesIn(await say('accounts in Clonmel')));
  const deals = (await say('deals in Clonmel')).getRows()?.rows.map((row) => String(row.get('TargetPartyName'))) ?? [];
  // Checks two things at once: there is at least one deal, and none belongs to an account outside
  // the town. A failure shows the names that don't fit.
  expect([deals.length > 0, deals.filter((name) => !accounts.has(name))]).toEqual([true, []]);
  // The amount is added to the place. If either condition replaced the other, deals could turn up
  // here.
  expect(namesIn(await say('deals in Clonmel over 50 million'))).toEqual([]);
});

test('"how many" after an empty list doesn\'t count the list before', async () => {
  // The second sentence leaves no rows, and that empty list is what "there" has to count, not the
  // customers before it.
  for (const utterance of ['customers in Clonmel', 'only the dairies']) await say(utterance);
  expect((await say('how many are there')).getRows()?.rows).toEqual([]);
});

test('a button lists related records, and fails when there are none', async () => {
  const [account] = (await say('Show Ballymore Creamery')).getRows()?.rows ?? [];
  const payload = { type: 'relatedRequest', resourceName: 'contacts', parentResource: 'accounts' };
  // Sends what a button would send, so no sentence is interpreted. Only the key of the account
  // varies.
  const ask = (targetKeyValue: unknown) =>
    bot.BotPostbackActionHandler.process({ ...payload, targetKey: 'AccountPartyId', targetKeyValue });
  const found = await ask(account?.getPrimaryKeyValue());
  expect(found.getRows()?.rows.map((row) => row.get('AccountName'))).toContain('Ballymore Creamery');
  expect(new Set(found.getRows()?.rows.map((row) => row.get('AccountName'))).size).toBe(1);
  // A missing key and one without related contacts are both rejected, so the caller gets an error
  // and not an empty list.
  for (const key of [undefined, 1]) await expect(ask(key)).rejects.toMatchObject({ errorCode: 'BOT_UNKOWN_REQUEST' });
});

test.each([
  ['tasks due before friday', 'tasks', '', ['DueDate lt']],
  ['contacts with Kerrigan', 'contacts', '', ['ContactName contains']],
  ['what is new', undefined, 'what is new', []],
])(
  '"%s" searches the feed of %s for the text "%s" with the conditions %j',
  async (utterance, resource, keyword, conditions) => {
    // The feed uses the same interpretation as the chat, but gets descriptions of searches instead
    // of rows. Only the first one is checked.
    const [feed] = await bot.processFeed(JSON.parse(analyze(utterance)));
    const conditionTexts = feed?.query.params.map(({ id, operator }) => `${id} ${operator}`);
    // A sentence that became conditions leaves the keyword empty. "what is new" names no type of
    // record, so its whole text is the keyword.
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
  // A first sentence while the server still works. Its outcome doesn't matter, so an error is
  // ignored.
  await say('help').catch(() => {});
  // The failure has no limit, so that repeated requests can't succeed either.
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  await expect(say(utterance)).rejects.toMatchObject({ errorCode: expect.stringMatching('REMOTE_FETCH_FAILED') });
});

test('lists contain new tasks that the server has not received yet', async () => {
  await say('Create a task to send the price list tomorrow');
  const on = 'POST /crmRestApi/resources/latest/activities';
  // Only the creation of activities fails, so lists can still be read from the server while the
  // new task exists on the phone alone. This is set before "yes", which confirms the task.
  signedIn.server.fail({ on, status: 503, times: Number.POSITIVE_INFINITY });
  await say('yes');
  expect(namesIn(await say('my tasks for tomorrow'))).toContain('Send the price list');
  // A task that is only on the phone still has to meet the conditions of the list, and this one
  // isn't completed.
  expect(namesIn(await say('completed tasks'))).not.toContain('Send the price list');
});

test('answers contain the values that another user has saved since the phone stored the record', async () => {
  const question = 'open opportunities for Ballymore Creamery';
  const [deal] = (await say(question)).getRows()?.rows ?? [];
  const key = deal?.getPrimaryKeyValue();
  // Lists can be older than a record that the phone has read by itself.
  const { DETAIL_VIEW, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;
  // The constant assertion makes this a tuple, which TypeScript needs to spread it into separate
  // parameters.
  const record = ['opportunities', DETAIL_VIEW, ['default'], { OptyId: String(key) }] as const;
  // Gives the phone its own copy of the record, with the old probability, before the server's
  // value changes.
  await new services.DataManager().fetchObjects(...record, '', 0, 1, remote);
  await send('PATCH', `opportunities/${key}`, { WinProb: 31 });
  const deals = (await say(question)).getRows()?.rows ?? [];
  // Looks the deal up by its key, because its position in the second list may differ.
  expect(deals.find((row) => row.getPrimaryKeyValue() === key)?.get('WinProb')).toBe(31);
});

test('questions about a record in the chat are answered with its current values, or not at all if it was deleted', async () => {
  const [deal] = (await say('Show Cold room on the pier')).getRows()?.rows ?? [];
  const key = deal?.getPrimaryKeyValue();
  await send('PATCH', `opportunities/${key}`, { WinProb: 31 });
  // The row in the chat was read before the change, so 31 can only come from reading the record
  // again.
  expect((await say("what's the win probability")).userAction).toMatchObject({ fieldValue: 31 });
  const url = `${signedIn.server.url}/crmRestApi/resources/latest/opportunities/${key}`;
  await fetch(url, { method: 'DELETE', headers: signInHeaders });
  // Once the record is gone, the assistant asks again and gives its name as the search text,
  // instead of repeating the 31 it has just read.
  expect(await say("what's the win probability")).toMatchObject({
    searchText: 'Cold room on the pier',
    userAction: { type: 'prompt_repeat' },
  });
});
