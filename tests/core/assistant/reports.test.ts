/*
 * Plays conversations with the assistant and checks which call report, note or appointment change
 * an utterance leads to. The order of the turns matters: "log it", "he" or "yes" gets its meaning
 * from what was shown, called or saved before. outcomeOf takes an utterance as say does, so
 * calling it inside an expectation also moves the conversation on. Where a test depends on the
 * time of day, it sets the clock before the first utterance.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { bot } from 'vkcore';
import { namesIn, outcomeOf, say, signedIn, signInBeforeEachTest, skipTo, skipToEvening, writes } from './fixture.ts';

signInBeforeEachTest();

test('the app fills a report on an appointment, and adds what the user says', async () => {
  // With only tasks in this list, the tests expect the appointment itself in the rows, while
  // userAction describes the report to create and carries the user's remark in reportValues.
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  await say('Show appointment Reference visit');
  const report = await say('log a call report for it: they want a quote');
  expect([namesIn(report), report.userAction]).toMatchObject([
    ['Reference visit'],
    { type: 'create', resource: 'callReports', reportValues: { ActivityDescription: 'They want a quote' } },
  ]);
});

// The third row has no "log" in it: right after a call, a remark about "he" is enough for a
// report. The fourth names a second person, who must not become the primary contact.
test.each([
  ['Call Gerard Hanley', 'log it', 'CALL'],
  ['Call Gerard Hanley', 'log it: he wants a quote', 'CALL'],
  ['Call Gerard Hanley', 'he wants a quote', 'CALL'],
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
  // The report is on something that has just happened, so its start may lie up to 180,000 ms back.
  // A missing date fails as well, because Date.parse then gives NaN and no comparison with NaN
  // holds.
  const minute = 60_000;
  expect(Date.parse(String(row?.get('ActivityStartDate')))).toBeGreaterThan(Date.now() - 3 * minute);
});

test('what a customer wants is a report if the user is there', async () => {
  await say('I’m at Bandon Mills');
  expect((await say('they want two doors')).getRows()?.rows[0]?.get('AccountName')).toBe('Bandon Mills');
});

test('what a customer wants is a note after a report, but nobody’s without one', async () => {
  await say('Show Gerard Hanley');
  // Comparing with the answer to a nonsense remark shows that "he wants a quote" isn't understood
  // yet, without fixing what the assistant says in that case.
  expect(await outcomeOf('he wants a quote')).toBe(await outcomeOf('he is a zeb'));
  await say('log a call with Gerard Hanley');
  // The same remark gets a different answer below because this "yes" comes first: there is now a
  // report that can take the note.
  await say('yes');
  expect(await outcomeOf('he wants a quote')).toContain('callReports Note');
});

test('a time that somebody offers on the phone is for a new appointment, unless there is one', async () => {
  await say('call Una Barry');
  expect(await outcomeOf('she can do 5 March 2040 at 10')).toContain('create appointments');
  // This question brings an appointment into the conversation. Without it, the offered time would
  // lead to a new one, as it did for Una Barry above.
  await say('when do I see Eoin Gleeson');
  await say('call him');
  expect(await outcomeOf('he can do 5 March 2040 at 10')).toContain('edit appointments');
});

test('after a list of people and a call, a report is about the person who was called', async () => {
  await say('who works at Shannon Valley Meats');
  await say('call Gerard');
  const row = (await say('log a call, he wants it in March')).getRows()?.rows[0];
  expect(row?.get('PrimaryContactName')).toBe('Gerard Hanley');
});

test('after a report, "and one on Monday" is a report on last Monday', async () => {
  await say('log a call with Gerard Hanley: he wants a quote');
  await say('yes');
  // getDay counts from Sunday as 0, so 1 is Monday in local time. The comparison with now tells
  // last Monday from the coming one, which "on Monday" could also mean.
  const start = new Date(
    String((await say('and one with Ana Popescu on Monday')).getRows()?.rows[0]?.get('ActivityStartDate')),
  );
  expect([start.getDay(), start.getTime() < Date.now()]).toEqual([1, true]);
});

test('"log the visit to Mallow" first offers the customer there who was visited today', async () => {
  skipToEvening();
  const names = namesIn(await say('log the visit to Mallow'));
  // More than two names means that the user still gets a choice. Only the first place is fixed, as
  // that is where the visit of today has to be.
  expect([names[0], names.length > 2]).toEqual(['Ballymore Creamery', true]);
});

test.each([
  ['log the visit in Mallow', 'Freezer retrofit, site walk'],
  // 20 other appointments have exactly this name.
  ['log the quote review, he wants a discount', 'Compressor quote review'],
])('"%s" reports on the appointment of today', async (utterance, subject) => {
  // The time has to be set before the utterance, since the appointment of today is preferred to
  // others that fit the words equally well. The expected list has one name, and toMatchObject
  // compares the length of arrays, so a choice of several would fail.
  skipToEvening();
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  const report = await say(utterance);
  expect([namesIn(report), report.userAction]).toMatchObject([[subject], { resource: 'callReports' }]);
});

// Both questions lead to the same recorded call. Logging it again must show that record with the
// message already_exists instead of starting a second report.
test.each([
  ['when did I last call Aoife Brennan', 'log it'],
  ['what did I do yesterday', 'log the first one'],
])('after "%s", "%s" shows the call that is already in the history', async (question, utterance) => {
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  await say(question);
  const result = await say(utterance);
  expect([namesIn(result), result.userAction]).toMatchObject([
    ['Price of the freezers'],
    { message: 'already_exists' },
  ]);
});

test('a report on a visit today has a time, and "log that" still means it while it is in the form', async () => {
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  const report = await say('log a visit with Marta Silva today');
  expect(Date.parse(String(report.getRows()?.rows[0]?.get('ActivityStartDate')))).toBeLessThanOrEqual(Date.now());
  // toBe compares identity, so "log that" has to return the very rows of the open form. A new
  // report with equal values would fail.
  expect((await say('log that')).getRows()).toBe(report.getRows());
});

test('"log it" reports on the selected appointment, unless the visit was at another time', async () => {
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  // The time decides which appointment has begun, and with that what "the visit" and "it" may
  // refer to below, so it is set before anything is shown.
  skipTo(10, 40);
  await say('Show appointment Freezer retrofit, site walk');
  expect((await say('log it')).userAction).toMatchObject({ resource: 'callReports', reportValues: {} });
  // The next appointment hasn't begun.
  await say('what is next');
  expect(namesIn(await say('log the visit'))).toEqual(['Freezer retrofit, site walk']);
  await say('what is next');
  // "it" is the upcoming appointment here, which can't be reported on yet, so the assistant asks
  // for a contact. "the visit" above went back to the one that had begun.
  expect(await outcomeOf('log it')).toBe('prompt contacts');
  await say('appointments next week');
  // Choosing from the list is explicit, so this appointment gets the report although it is only
  // next week.
  const secondReport = await say('log a report for the second one');
  expect(secondReport.userAction).toMatchObject({ resource: 'callReports', reportValues: {} });
  await say('Show appointment Reference visit');
  // Each of these gives a time or a customer of its own, so the selected appointment isn't taken
  // for granted. It is shown again after each turn because the answer has replaced it on screen.
  for (const utterance of ['log a visit yesterday at 3', 'log my visit to them', 'log my visit today']) {
    expect((await say(utterance)).userAction).toMatchObject({ reportValues: undefined });
    await say('Show appointment Reference visit');
  }
});

// An appointment is used only if the kind of activity, the people and the time fit. A call isn't
// the site walk, and neither is a meeting yesterday or a visit at 1pm, so these get the general
// subjects "Call", "Meeting" and "Site visit". The span from 9:30 to 10:15 does fit the walk.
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
  skipToEvening();
  signedIn.runtime.provide(bot.conversationalResources, () => ['tasks']);
  expect((await say(utterance)).getRows()?.rows[0]?.get('Subject')).toBe(subject);
});

test.each(['log a call with Gerard Hanley, no answer', "Gerard Hanley didn't answer"])(
  '"%s" reports on a call that took no time',
  async (utterance) => {
    const row = (await say(utterance)).getRows()?.rows[0];
    expect(Date.parse(String(row?.get('ActivityStartDate')))).toBeGreaterThan(Date.now() - 2 * 60_000);
    // Equal start and end make the length zero. Two missing dates would be equal too, but the
    // check of the start before this one rules that out.
    expect(row?.get('ActivityEndDate')).toBe(row?.get('ActivityStartDate'));
  },
);

test('a longer visit that is over has begun earlier', async () => {
  // Only Date is faked, so real timers keep running for whatever the assistant awaits. The clock
  // stands at 15:00 local time, which makes the hours below exact.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(15, 0, 0, 0) });
  onTestFinished(() => void vi.useRealTimers());
  const hoursAfter = async (utterance: string) => {
    const [row] = (await say(utterance)).getRows()?.rows ?? [];
    return ['ActivityStartDate', 'ActivityEndDate'].map((name) => new Date(String(row?.get(name))).getHours());
  };
  // The visit is over, so it ends now, at 15, and without a stated length it began an hour
  // earlier, at 14. Two hours then move the start to 15 - 2 = 13 and leave the end alone.
  expect(await hoursAfter('met Seamus Mallowney today: happy with the tour')).toEqual([14, 15]);
  expect(await hoursAfter('it took two hours')).toEqual([13, 15]);
});

test('a short note for a task is read back and saved word for word', async () => {
  await say('Show task Return Gerard’s call');
  await say('add a note');
  expect((await say('yes')).userAction).toMatchObject({ type: 'create_field_input', field: 'NoteTxt' });
  // While the text of the note is being asked for, "Okay" is that text and not a confirmation. The
  // "yes" after it is what saves the note.
  expect((await say('Okay')).userAction).toMatchObject({ type: 'confirm_commit', fields: [{ value: 'Okay' }] });
  await say('yes');
  // Requests that only read are left out, so the last one remaining is the save. Its body holds
  // the text in Base64, hence btoa in the comparison.
  const sent = signedIn.server.requests.all.filter(({ method }) => method !== 'GET').at(-1);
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
  expect(form.userAction).toMatchObject({ type: 'create', child: 'Note', isPrepared: true });
  const [account] = form.getRows()?.rows ?? [];
  expect(account?.getPrimaryDisplayAttributeName()).toBe('Kerrigan Cold Storage');
  // A new note is the last child of the account, at index count - 1, behind those that were there
  // before. In the first case, the colon inside the text must survive.
  expect(atob(String(account?.getChildRow('Note', account.getChildRowCount('Note') - 1)?.NoteTxt))).toBe(text);
});

test('an unfinished note is only saved with its own record, and only after the user has confirmed it', async () => {
  const shownTask = (await say('notes of task Return Gerard’s call')).getRows()?.rows[0];
  // The note is opened but left empty when the user moves on. After that, "They pay late" must not
  // end up in the task either, so its changes are checked twice on the same row.
  for (const utterance of ['add a note', 'yes', 'next appointment']) await say(utterance);
  expect(shownTask?.getChanges()).toEqual({});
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
  // The array must have exactly one child. A second one would be the gate code, which was typed
  // into the first form but never confirmed.
  expect(changes?.Note).toMatchObject({ children: [{ type: 'created' }] });
});

test.each(['move the measurements to Tuesday', 'move it to Tuesday'])(
  'after a report on a call, "%s" changes the planned appointment',
  async (utterance) => {
    // The remark mentions the measurements, so "it" can mean that appointment afterwards, although
    // the report was the last thing saved.
    await say('log a call with Gerard Hanley, he wants the measurements moved to Tuesday');
    await say('yes');
    expect(await outcomeOf(utterance)).toBe('edit appointments Boning hall measurements');
  },
);

test('"he" and "she" in a report are only people who can be called so', async () => {
  await say('Show Tunnel freezer, boning hall');
  const [row] = (await say("log a call: he's happy")).getRows()?.rows ?? [];
  expect([row?.get('PrimaryContactName'), row?.get('OpportunityName')]).toEqual([
    'Gerard Hanley',
    'Tunnel freezer, boning hall',
  ]);
  // The same rule from the other side: "she" doesn't fit the contact on screen, so the assistant
  // asks for somebody instead of using him.
  await say('Show Ronan Kerrigan');
  expect(await outcomeOf('log a visit: she wants doors')).toBe('prompt contacts');
});

test('after a report, "the appointment" is the next one of its customer', async () => {
  await say('log a call with Gerard Hanley: he wants a quote');
  await say('yes');
  expect(await outcomeOf("when's the appointment")).toBe('requested_field appointments Boning hall measurements');
});

// Both the appointment and the report are possible targets. The past tense or a plain "no"
// corrects the report, a future day or another guest changes the appointment, and "make it four
// hours" leads to a question.
test.each([
  ['when is it again', 'requested_field appointments Boning hall measurements'],
  ["it's on Friday 20 January 2040 now", 'edit appointments Boning hall measurements'],
  ['the call was yesterday', 'edit callReports He needs the whole day'],
  ['no, yesterday', 'edit callReports He needs the whole day'],
  ['make it four hours', 'prompt appointments'],
  ['add Ana Popescu', 'edit appointments Boning hall measurements'],
])('after an appointment and a report on a call about it, "%s" leads to: %s', async (utterance, outcome) => {
  await say('when do I see Gerard Hanley');
  await say('log a call: he needs the whole day');
  await say('yes');
  expect(await outcomeOf(utterance)).toBe(outcome);
});

// No appointment was shown before the report here, so a wish for Thursday has nothing to change
// and leads to a question. Only the past tense reaches the report.
test.each([
  ['can we do Thursday', 'prompt appointments'],
  ['make it Thursday', 'prompt appointments'],
  ['it was on Thursday', 'edit callReports He wants Thursday'],
])('after a report on a call that has just ended, "%s" leads to: %s', async (utterance, outcome) => {
  await say('log a call with Gerard Hanley: he wants Thursday');
  await say('yes');
  expect(await outcomeOf(utterance)).toBe(outcome);
});

test('after a report that says nothing about an appointment, changes of what is ahead ask for one', async () => {
  // The report is logged anew for each utterance, so that both follow directly after a save.
  for (const utterance of ['move it to Tuesday', "it'll take two hours"]) {
    await say('log a call with Gerard Hanley: he wants a quote');
    await say('yes');
    expect(await outcomeOf(utterance)).toBe('prompt appointments');
  }
  // Once the appointment has been looked up, "it" has a target, even though the report in between
  // doesn't mention one.
  await say('when do I see Gerard Hanley');
  await say('log a call with Gerard Hanley: he has no time');
  await say('yes');
  expect(await outcomeOf('move it to Tuesday')).toBe('edit appointments Boning hall measurements');
});
