/*
 * Checks how the assistant understands requests about appointments: booking, moving, cancelling,
 * inviting people and asking what is planned. A test holds a conversation by awaiting one
 * utterance after another, and what earlier ones showed, asked or saved decides what words such as
 * "it", "there", "then" or "Friday" mean in later ones, so their order matters. A booking request
 * yields a form that isn't stored yet; tests that need a stored appointment save the form before
 * they go on. The checks then look at the proposed action, the rows of the answer or a short text
 * that sums up the outcome.
 */
import { expect, test } from 'vitest';
import { bot, services, state } from 'vkcore';
import {
  change,
  namesIn,
  outcomeOf,
  type Result,
  saveAppointment,
  say,
  send,
  signInBeforeEachTest,
  skipTo,
  skipToEvening,
  timesIn,
} from './fixture.ts';

signInBeforeEachTest();

// The last column is the message that stops the booking. Undefined means that the request isn't a
// duplicate and leads to a form for a new appointment.
test.each([
  ['meeting with Helen Power on 5 March 2040 at 11', 'the same appointment', 'already_exists'],
  ['add a demonstration on 5 March 2040 at 11', 'the same name', 'already_exists'],
  ['add another meeting with Helen Power on 5 March 2040 at 11', 'another one', undefined],
  ['meeting with Seamus Mallowney on 5 March 2040 at 11', 'another contact', undefined],
  ['meeting with Helen Power on 5 March 2040 at 12', 'another time', undefined],
])('"%s" is about %s', async (request, _, message) => {
  const [power] = (await say('Show Helen Power')).getRows()?.rows ?? [];
  const appointment = await new services.DataManager().createRow('appointments', 'edit');
  // These are UTC times, while "at 11" in a request means local time in the other tests, so the
  // cases that expect a duplicate need a time zone that equals UTC on that date.
  const [ActivityStartDate, ActivityEndDate] = ['2040-03-05T11:00:00.000Z', '2040-03-05T12:00:00.000Z'];
  const PrimaryContactId = power?.getPrimaryKeyValue();
  await change(appointment, { Subject: 'Demonstration', ActivityStartDate, ActivityEndDate, PrimaryContactId });
  expect((await say(request)).userAction).toMatchObject(message ? { message } : { type: 'create' });
});

// The saved visit ends at 11, so "right after" and "at 11" mean the same time. "Another one" and
// "one" take over the subject of the visit, while "a call" brings its own.
test.each([
  ['Another one with Aoife Brennan at 11', 'Site visit'],
  ['And one with her at 11', 'Site visit'],
  ['A call with Aoife Brennan right after', 'Call'],
])('"%s" depends on the appointment that the user has just saved', async (utterance, subject) => {
  const form = await say('A site visit with Ciara Hurley on 7 January 2040 from 9 to 11');
  await saveAppointment(form);
  const next = (await say(utterance)).getRows()?.rows[0];
  expect(next?.get('Subject')).toBe(subject);
  // The request has no date, so 7 January must come from the saved visit.
  expect(new Date(String(next?.get('ActivityStartDate')))).toEqual(new Date(2040, 0, 7, 11));
});

test('an appointment that blocks several days takes all of them', async () => {
  const [row] = (await say('holidays from 18 to 20 January 2040')).getRows()?.rows ?? [];
  const [start, end] = ['ActivityStartDate', 'ActivityEndDate'].map((name) => new Date(String(row?.get(name))));
  // Three days become one row: it starts at 9 on the first day and ends at 17 on the last one.
  expect([start, end]).toEqual([new Date(2040, 0, 18, 9), new Date(2040, 0, 20, 17)]);
});

test('after "what’s on next week", weekdays are in that week, also for new appointments', async () => {
  const today = new Date();
  // (getDay() + 6) % 7 is the number of days since Monday, with Sunday as the last day of the
  // week. Subtracting it gives this week's Monday, and 11 more days lead to Friday of next week.
  // On Wednesday the 14th: 14 - 2 + 11 = 23.
  const friday = today.getDate() - ((today.getDay() + 6) % 7) + 11;
  // The day can exceed the length of the month; the Date constructor then rolls over into the next
  // month.
  const expected = new Date(today.getFullYear(), today.getMonth(), friday, 10);
  // The last question is about Monday, so the booking for Friday shows that the week is remembered
  // and not just the day.
  for (const utterance of ['what’s on next week', 'and on Friday', 'what about Monday']) await say(utterance);
  expect(timesIn(await say('book a meeting with Helen Power on Friday at 10'))).toEqual([expected.getTime()]);
});

test('"what else" leaves out the appointment that the user has just saved, which stays selected', async () => {
  const form = await say('Visit Mallow Creamery on 8 January 2040 at 9');
  await saveAppointment(form);
  // 8 January 2040 is a Sunday, so both phrases mean the day of the saved visit. That visit is the
  // one thing on it, and leaving it out leaves nothing.
  for (const day of ['that day', 'that Sunday'])
    expect((await say(`what else do I have ${day}`)).userAction).toMatchObject({ message: 'no_others' });
  const { userAction } = await say('half nine is better');
  // Object() turns a missing action or missing changes into an empty object, so a wrong answer
  // fails at the comparison below with an invalid date instead of a TypeError here.
  const { ActivityStartDate } = Object(Object(userAction).changes);
  // "Half nine" is 9:30, not 8:30, and the day stays the same.
  expect(new Date(ActivityStartDate)).toEqual(new Date(2040, 0, 8, 9, 30));
});

test('after "what else" on another day, "it" is the only appointment of that day', async () => {
  await saveAppointment(await say('Visit Mallow Creamery on 9 January 2040 at 9'));
  await saveAppointment(await say('Visit Kerrigan on 10 January 2040 at 9'));
  // This makes the 9th the current day first, so that the next question has to move the
  // conversation away from it to the 10th.
  await say("what's on on 9 January 2040");
  await say('what else do I have on 10 January 2040');
  expect((await say('who is that with')).getRows()?.rows[0]?.get('AccountName')).toBe('Kerrigan Cold Storage');
});

test('after "what else", "it" is still the appointment, and not the only task of that day', async () => {
  const task = await new services.DataManager().createRow('tasks', 'edit');
  // The task is due on the day of the visit, so it competes with the visit for the meaning of "it"
  // once the user has asked what else there is.
  await change(task, { Subject: 'Order ice', DueDate: '2040-01-09' });
  await saveAppointment(await say('Visit Mallow Creamery on 9 January 2040 at 9'));
  await say('what else do I have that day');
  expect(await say('move it to the day after')).toMatchObject({
    resource: 'appointments',
    userAction: { type: 'edit' },
  });
});

// A weekday is the next one after the day in question, not the nearest: from Friday the 13th,
// Tuesday is the 17th and not the 10th.
test.each([
  ['what’s on on Monday 9 January 2040 > and on Wednesday', 11],
  ['what’s on on Sunday 15 January 2040 > and on Monday', 16],
  ['what’s on on Friday 13 January 2040 > and on Tuesday', 17],
])('weekdays are near the day that the user has just asked about: "%s"', async (conversation, day) => {
  let result: Result | undefined;
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  // Searching the serialized response finds the day wherever it is nested. The "T" makes sure that
  // the number is a complete day within a date with a time.
  expect(JSON.stringify(result?.responseType)).toContain(`2040-01-${day}T`);
});

test('the weekday of a saved appointment is its day, but plans have nothing to do with the month of deals', async () => {
  const askedDay = async (question: string) => JSON.stringify((await say(question)).responseType);
  await saveAppointment(await say('book a meeting with Helen Power on 13 January 2040 at 9'));
  // 13 January 2040 is a Friday, so the weekday leads to the day of the saved appointment and not
  // to the coming Friday.
  expect(await askedDay("what's on on Friday")).toContain('2040-01-13T');
  await say('deals closing in March 2040');
  // Without the year 2040, the answer can be neither in March, the month of the deals, nor in
  // January, the month of the appointment.
  expect(await askedDay("what's on on the 18th")).not.toContain('2040');
});

test.each([
  'am I free on 7 January 2040 > at 11:30',
  'am I free on 7 January 2040 at 11:30 > then',
  'tasks due on 7 January 2040 > that day at 11:30',
])('a new appointment takes place on the day that the user has asked about: "%s"', async (conversation) => {
  // The part after ">" isn't said on its own but ends the booking request. With "then", both the
  // day and 11:30 have to come from the question; with "at 11:30", just the day does.
  const [question = '', time] = conversation.split(' > ');
  await say(question);
  const form = (await say(`Book a visit to Mallow Creamery ${time}`)).getRows()?.rows[0];
  expect(new Date(String(form?.get('ActivityStartDate')))).toEqual(new Date(2040, 0, 7, 11, 30));
});

// The reminder is the hardest case: it has a date of its own, 4 January, which must not replace
// the day of the appointment.
test.each(['call Eoin Gleeson', 'remind me to print the offer on 4 January 2040 > yes', 'what’s the pier deal worth'])(
  'after an appointment and "%s", the next one is on the day of the first',
  async (conversation) => {
    await saveAppointment(await say('book a visit to Mallow Creamery on 7 January 2040 at 9'));
    for (const utterance of conversation.split(' > ')) await say(utterance);
    const form = await say('book a visit to Kerrigan Cold Storage at 11');
    // Without a start time, the fallback 0 gives a date in 1970, so the comparison fails.
    expect(new Date(timesIn(form, 'ActivityStartDate')[0] ?? 0)).toEqual(new Date(2040, 0, 7, 11));
  },
);

test('a meeting "then" is in the part of the day that the user has asked about, unless that is taken', async () => {
  // The second round depends on the first: the afternoon is free at 14, and once that meeting is
  // saved, "then" has to move on to 15.
  for (const hour of [14, 15]) {
    await say('am I free on 7 January 2040 in the afternoon');
    const form = await say('book a meeting with Helen Power then');
    expect(new Date(timesIn(form, 'ActivityStartDate')[0] ?? 0)).toEqual(new Date(2040, 0, 7, hour));
    await saveAppointment(form);
  }
});

test('after an appointment, a reminder for "the 8th" is due before it', async () => {
  await saveAppointment(await say('book a meeting with Helen Power on 13 February 2040 at 9'));
  await say('remind me on the 8th to pack the samples');
  // The reminder is confirmed with "yes" before its row is read. "The 8th" takes its month from
  // the appointment on 13 February, and lies before it.
  expect((await say('yes')).getRows()?.rows[0]?.get('DueDate')).toBe('2040-02-08');
});

// The lunch has no contacts, so "they" can't be its guests. The assistant then asks which
// appointment is meant instead of choosing the lunch or Gerard's appointment.
test.each([
  ['cancel that', 'edit appointments Team lunch'],
  ['what time', 'requested_field appointments Team lunch'],
  ['they cancelled', 'prompt appointments'],
])('after Gerard’s appointment and a new one with nobody, "%s" leads to: %s', async (utterance, outcome) => {
  await say('when do I see Gerard Hanley');
  await saveAppointment(await say('book a team lunch on 7 January 2040 at 1'));
  // outcomeOf sends the utterance itself, so it moves the conversation on just as say does.
  expect(await outcomeOf(utterance)).toBe(outcome);
});

test('after a report on a visit and a new appointment, "how long was the visit" is about the report', async () => {
  for (const utterance of ['log a visit to Tralee Cider: they want a quote', 'yes']) await say(utterance);
  await saveAppointment(await say('book a demo there on 7 January 2040 at 2'));
  // The newer appointment is a demo, so "the visit" has to go back to the report that was logged
  // before it.
  expect(await outcomeOf('how long was the visit')).toBe('requested_field callReports They want a quote');
  // The demo is on the 7th, so the other date leads to a question and not to a change of the demo.
  expect(await outcomeOf("they can't make it on 8 January 2040")).toBe('prompt appointments');
});

test('"not Seamus, Tomasz" doesn’t replace Helen, who is the main contact', async () => {
  await saveAppointment(await say('book a meeting with Helen Power and Seamus on 7 January 2040 at 9'));
  // Seamus is an additional guest, so swapping him must not touch the main contact. The second
  // request shows that the appointment stays selected after this message, and that the main
  // contact can be replaced.
  expect(await outcomeOf('not Seamus, Tomasz')).toBe('display_message');
  expect(await outcomeOf('not Helen, Tomasz')).toBe('edit appointments Meeting');
});

test('an appointment has all people whom the user names or invites', async () => {
  const form = await say('Meeting with Ciara and Tomasz on 7 January 2040 at 9');
  await saveAppointment(form);
  const guests = 'Ciara Hurley, Tomasz Zieliński';
  expect((await say("who's coming")).userAction).toMatchObject({ fieldValue: guests });
  // The answer above joins the names with a comma; here the same people must come back as separate
  // rows, in the same order.
  expect(namesIn(await say('call them'))).toEqual(guests.split(', '));
  expect(namesIn(await say('call him'))).toEqual(['Tomasz Zieliński']);
  // An invitation isn't saved here; it just returns the action that the assistant proposes.
  const invite = async (names: string) => (await say(`Invite ${names} to the meeting`)).userAction;
  expect(await invite('Tomasz')).toMatchObject({ message: 'already_invited' });
  expect(await invite('Aoife and Hugh Hayes')).toMatchObject({ type: 'pick_one' });
  // The answer to the question about one name completes the whole invitation, so the other person
  // must not get lost. Arrays in toMatchObject must have the same length, so exactly two people
  // are added.
  expect((await say('the one in Tuam')).userAction).toMatchObject({
    type: 'edit',
    addedItems: [{ values: { ContactName: 'Aoife Brennan' } }, { values: { ContactName: 'Hugh Hayes' } }],
  });
});

test('colleagues are in a meeting, with or without customers', async () => {
  // An answer can consist of several results: the main one and those in others. Their values are
  // collected in that order, and Object() covers results without an action.
  const namesOf = ({ userAction, others = [] }: Result) =>
    [userAction, ...others.map((other) => other.userAction)].map((action) => Object(action).fieldValue);
  const [colleagues] = namesOf(await say("who's in the sales meeting"));
  expect(colleagues).toContain('Orla Fitzgerald');
  // The customer comes first and the colleagues follow in a result of their own, whereas the sales
  // meeting above has colleagues in its main result.
  expect(namesOf(await say("who's in the site walk"))).toEqual(['Aoife Brennan', expect.stringContaining('Marek')]);
});

test('a person whom the user has invited is in an appointment without a main contact', async () => {
  const form = await say('invite Marta Silva to the sales meeting');
  const { addedItems = [] } = form.userAction as bot.EditUserAction;
  const key = form.getRows()?.rows[0]?.getPrimaryKeyValue();
  // The edit action only proposes the new guest, so the test stores it as a child record of the
  // appointment. Without this, the question below would not find her.
  await send('POST', `activities/${key}/child/ActivityContact`, addedItems[0]?.values ?? {});
  expect((await say("who's in the sales meeting")).userAction).toMatchObject({ fieldValue: 'Marta Silva' });
  expect(namesIn(await say('call her'))).toEqual(['Marta Silva']);
});

test('a person who isn’t coming is removed from an appointment', async () => {
  const form = await say("Eoin isn't coming to the reference visit");
  // Eoin is the main contact and also in the list of guests, so both places have to change: the
  // reference is cleared and the child record is marked as removed.
  expect(form.userAction).toMatchObject({
    changes: { PrimaryContactId: null },
    addedItems: [{ values: { ActivityContactId: expect.anything() }, isRemoved: true }],
  });
  expect((await say('take Marta off the reference visit')).userAction).toMatchObject({ message: 'not_invited' });
});

test('people who aren’t the main contact are found by their appointments, and these by them', async () => {
  const form = await say('visit Lough Derg on 7 January 2040 at 2 with Eoin and Marta');
  const [row] = form.getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  // There is nothing to change in the form; the call just stores it, so that the questions below
  // can find the appointment.
  await change(row, {});
  const key = row.getUniqueKey();
  const keysIn = (result: Result) => (result.getRows()?.rows ?? []).map((each) => each.getUniqueKey());
  expect(keysIn(await say('am I meeting Marta in January 2040'))).toEqual([key]);
  await say('what do I have on 7 January 2040');
  expect(keysIn(await say('cancel the one with Marta'))).toEqual([key]);
  // The request before has narrowed the conversation to one appointment, so the list of the day is
  // asked for again before another "one" is picked from it.
  await say('what do I have on 7 January 2040');
  expect(keysIn(await say('move the one in Killaloe to 3'))).toEqual([key]);
  // Eoin is still coming.
  await say('when am I meeting Marta in January 2040');
  // The removal of Marta is never saved, so she is still a guest when the second sentence is said.
  // Unchanged fields mean that the main contact stays.
  for (const utterance of ["Marta can't come", 'Marta cancelled'])
    expect((await say(utterance)).userAction).toMatchObject({ changes: undefined, addedItems: [{ isRemoved: true }] });
});

test('after an appointment and the way there, "it" is still the appointment', async () => {
  await say('Show appointment Reference visit');
  // The answer is a customer, which is now the latest thing shown, but a customer can't be pushed
  // back by half an hour.
  expect(await say('how do I get there')).toMatchObject({ resource: 'accounts' });
  expect(await say('push it back half an hour')).toMatchObject({ resource: 'appointments' });
});

test('an appointment that was just saved only has its own people', async () => {
  const [row] = (await say('meeting with Helen Power on 7 January 2040 at 11')).getRows()?.rows ?? [];
  if (!row) throw new Error('There is no form');
  await change(row, {});
  const subjects = async (request: string) => (await say(request)).getRows()?.rows.map((each) => each.get('Subject'));
  // The new meeting is with Helen, so it must not turn up for somebody else just because it was
  // the last one saved.
  expect(await subjects('what appointments do I have with Gerard')).not.toContain('Meeting');
  expect(await subjects('what appointments do I have with Helen')).toEqual(['Meeting']);
});

test('a meeting "with her and Eoin" has both people', async () => {
  await say('Show Marta Silva');
  const form = await say('book a meeting with her and Eoin on 7 January 2040 at 9');
  const [row] = form.getRows()?.rows ?? [];
  // Eoin, who is named, becomes the main contact although "her" comes first. Marta, whom the
  // pronoun refers to, becomes the first child record.
  expect(row?.get('PrimaryContactName')).toBe('Eoin Gleeson');
  expect(row?.getChildRow('ActivityContact', 0)).toMatchObject({ ContactName: 'Marta Silva' });
});

test.each([
  ['cancel it', { StatusCode: 'CANCELED' }],
  ['call it Plant tour', { Subject: 'Plant tour' }],
])(
  '"%s" means the appointment that the user has just saved, not the task for which the app asks again',
  async (utterance, changes) => {
    // The task is never confirmed with "yes", so it is still open while the appointment is
    // created.
    await say('Create a task to send the price list');
    const rows = (await say('new appointment tomorrow at 3pm')).getRows();
    // The message about the saved appointment is dispatched directly with the rows of the form,
    // instead of going through saveAppointment.
    await state.store.dispatch(bot.issueBotMessage('create_save', 'appointments', rows));
    expect((await say(utterance)).userAction).toMatchObject({ type: 'edit', changes });
  },
);

test('a new appointment has the requested time and contact', async () => {
  const row = (await say('Schedule a meeting with Aoife Brennan tomorrow at 10 about the compressor')).getRows()
    ?.rows[0];
  const today = new Date();
  // On the last day of a month, getDate() + 1 rolls over to the first day of the next one.
  const start = new Date(today.getFullYear(), today.getMonth(), today.getDate() + 1, 10).getTime();
  const times = ['ActivityStartDate', 'ActivityEndDate'].map((name) => Date.parse(String(row?.get(name))));
  // The request has no end or duration, so the appointment lasts an hour.
  expect(times).toEqual([start, start + 60 * 60_000]);
  expect([row?.get('Subject'), row?.get('PrimaryContactName')]).toEqual(['The compressor', 'Aoife Brennan']);
});

// A customer alone gives the appointment no contact, even with a new task in between. The butter
// line deal or an earlier call adds Aoife Brennan, who belongs to it.
test.each([
  ['Show Blast chiller for the butter line > book a visit on 4 March 2040 at 10', 'Aoife Brennan'],
  ['Show me the butter line deal > book a visit on 4 March 2040 at 10', 'Aoife Brennan'],
  ['Show Ballymore Creamery > book a visit about the service plan on 4 March 2040 at 10', undefined],
  ['Show Ballymore Creamery > create a task to order ice > yes > book a visit on 4 March 2040 at 10', undefined],
  // The answer is a call from the customer's history.
  ['Show Ballymore Creamery > when did we last talk > book a visit on 4 March 2040 at 10', 'Aoife Brennan'],
])('after "%s", the new appointment is with Ballymore Creamery and %s', async (conversation, contact) => {
  let result: Result | undefined;
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  const row = result?.getRows()?.rows[0];
  expect([row?.get('AccountName'), row?.get('PrimaryContactName')]).toEqual(['Ballymore Creamery', contact]);
});

test('after a new visit to Kerrigan and a call to its contact, "the visit" is still the new one', async () => {
  await saveAppointment(await say('Visit Kerrigan Cold Storage on 9 January 2040 at 9'));
  await say('call Ronan Kerrigan');
  // The start time identifies the visit, so another visit that the call to Ronan might suggest
  // would fail here.
  expect(timesIn(await say('cancel the visit'))).toEqual([new Date(2040, 0, 9, 9).getTime()]);
});

test('a new appointment at an hour that is over today is tomorrow', async () => {
  skipToEvening();
  const row = (await say('Schedule a meeting with Aoife Brennan at 10am')).getRows()?.rows[0];
  // Hour 34 of today is 10:00 tomorrow. setHours returns a timestamp, hence the outer Date. The
  // expected day is computed after the skip to the evening, like the appointment.
  const tomorrow = new Date(new Date().setHours(24 + 10, 0, 0, 0));
  expect(new Date(String(row?.get('ActivityStartDate')))).toEqual(tomorrow);
});

test('a new visit has nothing to do with the report of the one before', async () => {
  await say('call reports last month');
  await say('the first one');
  const row = (await say('book a meeting there on 5 March 2040 at 3pm')).getRows()?.rows[0];
  // "There" takes the customer from the call report, but the new meeting must not be linked to
  // that report.
  expect([row?.get('AccountId'), row?.get('CallReportId')]).toEqual([expect.anything(), undefined]);
});

test('after a call report, "and one with Helen: ..." is also about a call', async () => {
  for (const utterance of ['log a call with Aoife Brennan: she wants doors', 'yes']) await say(utterance);
  const [row] = (await say("and one with Helen Power: she's in a hurry")).getRows()?.rows ?? [];
  // The second request doesn't mention a call; its type comes from the report before it.
  expect([row?.get('ActivityTypeCode'), row?.get('PrimaryContactName')]).toEqual(['CALL', 'Helen Power']);
});

test('after a saved meeting, "and with Ronan" invites one more person, and "and one with Ronan" is another meeting', async () => {
  await saveAppointment(await say('book a meeting with Helen Power on 5 March 2040 at 3pm'));
  const another = await say('and one with Ronan Kerrigan');
  expect(another.getRows()?.rows.map((row) => [row.isNewRow(), row.get('PrimaryContactName')])).toEqual([
    [true, 'Ronan Kerrigan'],
  ]);
  // "And one with Ronan" has left the form of another meeting open, so a second meeting is saved
  // to give "and with Ronan" something clear to refer to.
  await saveAppointment(await say('book a meeting with Helen Power on 6 March 2040 at 3pm'));
  expect((await say('and with Ronan Kerrigan')).userAction).toMatchObject({
    type: 'edit',
    changes: undefined,
    addedItems: [{ values: { ContactName: 'Ronan Kerrigan' } }],
  });
});

// The visit is changed directly while nothing else competes with it. Once another person, a task
// or an unsaved follow-up appointment has come up, the assistant has to ask; with two saved
// visits, "them" leads to a choice.
test.each([
  ['she cancelled', 'edit appointments Site visit'],
  ['Siobhán Daly cancelled', 'edit appointments Site visit'],
  ['remind me to call Lucia Ferreira > yes > they cancelled', 'prompt appointments'],
  ['remind me to call Lucia Ferreira > yes > cancel the first one', 'display_message'],
  ['call Lucia Ferreira > she cancelled', 'prompt appointments'],
  ['the same for Helen Power on Monday > cancel it', 'prompt appointments'],
  ['and one for a cold room > make it an hour', 'prompt appointments'],
  ['remind me to bring samples > yes > move it to eleven', 'prompt'],
  ['book a visit to Tralee Cider on 6 March 2040 at 3pm > cancel them', 'pick_one appointments list'],
])('after a new visit to Fermoy Cider, "%s" changes it, or asks what the user means', async (conversation, outcome) => {
  // Reversing puts the last utterance first, so that it can be split off; the others are reversed
  // again below to restore their order. toReversed copies the array, so nothing is changed in
  // place.
  const [last = '', ...others] = conversation.split(' > ').toReversed();
  for (const utterance of ['book a visit to Fermoy Cider on 5 March 2040 at 3pm', ...others.toReversed()]) {
    const form = await say(utterance);
    // Only requests that start with "book" are saved. Forms such as the one for "the same for
    // Helen Power on Monday" stay unsaved on purpose of the case.
    if (utterance.startsWith('book')) await saveAppointment(form);
  }
  expect(await outcomeOf(last)).toBe(outcome);
});

test.each(['no, on 5 March 2040', 'by 5 March 2040'])(
  'right after a new task, "%s" is its due date, and not that of an earlier appointment',
  async (day) => {
    // The appointment comes first to offer a date of its own that the later answer could be
    // mistaken for.
    for (const utterance of ['my next appointment', 'create a task to order ice', 'yes']) await say(utterance);
    expect((await say(day)).userAction).toMatchObject({ changes: { DueDate: '2040-03-05' } });
  },
);

test('the time of a new appointment can change before the user says whom it is with', async () => {
  await say('book a meeting with Siobhán Hayes on 5 March 2040 at 3pm');
  // The assistant is still waiting to hear which Siobhán Hayes is meant. The new time must survive
  // that question, and "half past 4" stays in the afternoon, like 3pm.
  await say('make it half past 4');
  const row = (await say('the one in Dingle')).getRows()?.rows[0];
  expect(new Date(String(row?.get('ActivityStartDate')))).toEqual(new Date(2040, 2, 5, 16, 30));
});

test('a meeting with "the first one" on a certain day is with that customer', async () => {
  const list = (await say('customers in Clonmel')).getRows()?.rows ?? [];
  const row = (await say('book a meeting with the first one on Tuesday at 11')).getRows()?.rows[0];
  // The same name is in OrganizationName for a customer and in AccountName for an appointment.
  expect(row?.get('AccountName')).toBe(list[0]?.get('OrganizationName'));
});

test('an early visit ends at the next such time', async () => {
  const form = await say('book a meeting with Helen Power on 20 January 2040 at 5:30 am');
  await saveAppointment(form);
  const { userAction } = await say('make it until 6:45');
  const changes = userAction instanceof bot.EditUserAction ? userAction.changes : undefined;
  // Without "am" or "pm", 6:45 is the first such time after the start at 5:30, so it is in the
  // morning and not 18:45.
  expect(new Date(String(changes?.ActivityEndDate))).toEqual(new Date(2040, 0, 20, 6, 45));
});

// The columns are the expected hour and, if the day changes, the day in January 2030. The visit
// starts at 10, so a new date alone keeps 10 and an hour later is 11.
test.each([
  ['move it to 4 January 2030', 10, 4],
  ['move it to 4pm', 16, undefined],
  ['make that visit 4 January 2030 at 4pm', 16, 4],
  ['push it back an hour', 11, undefined],
])('"%s" opens the form of an appointment with the new time, and the same duration', async (utterance, hour, day) => {
  const before = await say('Show appointment Reference visit');
  const [start = 0, end = 0] = ['ActivityStartDate', 'ActivityEndDate'].flatMap((name) => timesIn(before, name));
  const newStart = new Date(start);
  // Year, month and day are set in one call, so no intermediate date can roll over into another
  // month.
  if (day) newStart.setFullYear(2030, 0, day);
  newStart.setHours(hour);
  const { userAction } = await say(utterance);
  const changes: unknown = Reflect.get(Object(userAction), 'changes');
  const newTimes = Object.entries(Object(changes)).map(([name, time]) => [name, Date.parse(String(time))]);
  // Comparing the complete list of entries also proves that nothing but the two times changes. The
  // end moves by the same amount as the start, which keeps the duration.
  expect(newTimes).toEqual([
    ['ActivityStartDate', newStart.getTime()],
    ['ActivityEndDate', newStart.getTime() + end - start],
  ]);
});

test('"that’s done" never means an appointment that hasn’t begun', async () => {
  // The time is set before the question, so that the next appointment is one that is still to come
  // at 10:40.
  skipTo(10, 40);
  await say('what is next');
  expect(await outcomeOf("that's done")).toBe('prompt');
});

test.each(['who is Gerard Hanley', 'call Gerard Hanley', 'tasks for Gerard Hanley'])(
  '"%s" changes nothing about the day that the user plans',
  async (utterance) => {
    await say('what is on on Monday');
    await say(utterance);
    const [start = 0] = timesIn(await say('book lunch with Ana Popescu at twelve'));
    // Checking the weekday and the hour instead of a date keeps the test independent of the day on
    // which it runs.
    expect([new Date(start).getDay(), new Date(start).getHours()]).toEqual([1, 12]);
  },
);

test('after a month, a new visit without a day is on the day that the user then says', async () => {
  await say("what's on in March 2040");
  // A month is too wide to choose a day from, so the assistant asks. The short answer then has to
  // be combined with March 2040, the customer and 9 o'clock.
  expect(await say('book a visit to Clonmel Mills at 9')).toMatchObject({ userAction: { message: 'which_day' } });
  const [start = 0] = timesIn(await say('the 5th'));
  expect(new Date(start)).toEqual(new Date(2040, 2, 5, 9));
});

test('after the next appointment, "the one with Sinéad" is a later one, and "the one with Helen" makes "it" unclear', async () => {
  skipTo(10, 40);
  await say('what is next');
  const found = await say('when is the one with Sinéad');
  expect(found.getRows()?.rows.map((row) => row.get('PrimaryContactName'))).toEqual(['Sinéad Harrington']);
  await say('when is the one with Helen');
  // Asking about Helen's appointment doesn't settle what "it" is, so the assistant asks instead of
  // moving the wrong one.
  expect(await outcomeOf('move it to 5pm')).toBe('prompt appointments');
});

test('"the one at 10" is on the day that the user has asked for, also after a call', async () => {
  await saveAppointment(await say('Visit Mallow Creamery on 9 January 2040 at 10'));
  // The call comes between the question about the day and the request, and must not make the
  // assistant forget the 9th.
  for (const utterance of ["what's on on 9 January 2040", 'call Una Flynn']) await say(utterance);
  expect(await outcomeOf('cancel the one at 10')).toBe('edit appointments Site visit');
});

test('after the appointments of a month and a call, a new visit on "the 12th" is in that month', async () => {
  await saveAppointment(await say('Visit Mallow Creamery on 9 January 2040 at 10'));
  for (const utterance of ["what's on in January 2040", 'call Una Flynn']) await say(utterance);
  // The two parts of the request have different sources: "her" is Una Flynn from the call, and the
  // month of "the 12th" comes from the question before it.
  const [start = 0] = timesIn(await say('book a visit to her on the 12th at 10'));
  expect(new Date(start)).toEqual(new Date(2040, 0, 12, 10));
});

test('another visit "at 11" is on the day of the one for which the assistant still asks whom it is with', async () => {
  for (const utterance of ['call Una Barry', 'when do I see Ronan']) await say(utterance);
  // It isn't clear who "her" is, so this visit never gets as far as being saved. Its day still
  // counts for the next request, which has just a time.
  expect(await outcomeOf('book a visit with her on 9 January 2040 at 9')).toBe('prompt contacts');
  const [start = 0] = timesIn(await say('book a visit to Kerrigan Cold Storage at 11'));
  expect(new Date(start)).toEqual(new Date(2040, 0, 9, 11));
});
