/*
 * Has the assistant draft, correct and save tasks, and checks their subject, due date and
 * customer. A request normally gives a draft with the action confirm_commit, later utterances
 * correct it, and "yes" saves it; after that, a correction becomes an edit with changes. The tests
 * therefore depend on the order of their turns, and writes() shows what has been sent to the
 * server so far. Fixed dates in 2030 and 2040 keep the results independent of the day of the test
 * run.
 */
import { expect, test } from 'vitest';
import { bot, state } from 'vkcore';
import {
  change,
  namesIn,
  outcomeOf,
  type Result,
  say,
  signedIn,
  signInBeforeEachTest,
  skipToEvening,
  writes,
} from './fixture.ts';

signInBeforeEachTest();

test('"follow up on it" says in the subject what it is', async () => {
  await say('Show Compressor exchange, store 3');
  // The name of the opportunity replaces "it", so the task can be understood without the
  // conversation. "on Friday" is left out of the subject.
  expect(namesIn(await say('follow up on it on Friday'))).toEqual(['Follow up: Compressor exchange, store 3']);
});

// A bare "for ..." is ambiguous: a person goes into the contact, a day into the due date. The date
// is only checked for being a string because the next Monday depends on today.
test.each([
  ['for Gerard Hanley', { PrimaryContactName: 'Gerard Hanley' }],
  ['for Monday', { DueDate: expect.any(String) }],
])('right after a task is saved, "%s" changes it', async (detail, changes) => {
  for (const utterance of ['Create a task to order ice', 'yes']) await say(utterance);
  expect((await say(detail)).userAction).toMatchObject({ type: 'edit', changes });
});

test('the question before saving offers the customer on screen for a task that belongs to nobody', async () => {
  await say('Show Ballymore Creamery');
  const { userAction } = await say('create a task to measure the hall');
  // The customer on screen is only suggested, not linked, since nothing in the request mentions
  // one. Once the user has named it, there is nothing left to suggest.
  expect(userAction).toMatchObject({ suggestedCustomer: 'Ballymore Creamery' });
  expect((await say('for Ballymore Creamery')).userAction).toMatchObject({ suggestedCustomer: undefined });
});

test('a follow-up task belongs to the customer on screen', async () => {
  await say('Show Ballymore Creamery');
  // Unlike the task to measure the hall above, a follow-up is linked to the customer at once,
  // without a suggestion.
  const task = (await say('follow-up task: send the quote')).getRows()?.rows[0];
  expect(task?.get('AccountName')).toBe('Ballymore Creamery');
});

test('the question before saving says which names could not be linked', async () => {
  // A name without a match stays in the subject and is listed for the user. Naming a contact who
  // can be found empties the list and links the task.
  expect((await say('create a task to call Oisín')).userAction).toMatchObject({ unlinkedNames: ['Oisín'] });
  const linked = await say('for Helen Power');
  expect(linked.userAction).toMatchObject({ unlinkedNames: [] });
  expect(linked.getRows()?.rows[0]?.get('PrimaryContactName')).toBe('Helen Power');
});

test.each([
  ['tomorrow at 3', 'Call Gerard Hanley at 3'],
  ['tomorrow morning', 'Call Gerard Hanley in the morning'],
  ['about the visit this morning', 'Call Gerard Hanley about the visit this morning'],
])('a task to call somebody "%s" has the subject "%s"', async (time, subject) => {
  // In the evening "this morning" is past, so it can only describe the visit and gives no due
  // date. With "tomorrow", the day becomes the due date, while the hour or the part of the day
  // stays in the subject.
  skipToEvening();
  const answer = await say(`remind me to call Gerard Hanley ${time}`);
  expect(namesIn(answer)).toEqual([subject]);
  // The morning is over.
  expect(answer.getRows()?.rows[0]?.get('DueDate') !== undefined).toBe(time.startsWith('tomorrow'));
});

test('"make it the fourth" corrects a new record instead of choosing from an earlier list', async () => {
  for (const utterance of ['my open opportunities', 'create a task to buy milk']) await say(utterance);
  // Each text is the end of a date in JSON, with its closing quote, so it matches the day but
  // leaves the month open, which depends on today. The second reply corrects the result of the
  // first.
  for (const [reply, day] of [
    ['no, make it the fourth', '-04"'],
    ['no the fifth', '-05"'],
  ] as const) {
    const { userAction } = await say(reply);
    expect(userAction).toMatchObject({ type: 'confirm_commit' });
    expect(JSON.stringify(userAction)).toContain(day);
  }
});

test('an unknown remark about the customer on screen does not change whom "them" means', async () => {
  await say('Show Lough Derg Distillers');
  // Mallow is a place where other customers are, so taking this remark for a search would change
  // whom "them" refers to.
  await say("they're in Mallow");
  const row = (await say('remind me to send them the brochure')).getRows()?.rows[0];
  expect(row?.get('AccountName')).toBe('Lough Derg Distillers');
});

test('the subject of a new task consists of the words of the user, even if they name a type', async () => {
  await say('new task for Helen Power');
  // The assistant is waiting for a subject, so "visit" is taken as text and doesn't start an
  // appointment.
  expect((await say('visit')).getRows()?.rows[0]?.get('Subject')).toBe('Visit');
});

test('a corrected time replaces the one in the subject of a new task', async () => {
  await say('remind me to call Gerard Hanley tomorrow at 10');
  // The subject keeps the user's own words for the time, "half eleven". In the next correction the
  // date and the hour part ways: the day goes to DueDate, and "at 3" to the subject.
  expect(namesIn(await say('make it half eleven instead'))).toEqual(['Call Gerard Hanley at half eleven']);
  const { rows } = (await say('make it 4 January 2030 at 3')).getRows() ?? {};
  expect(rows?.map((row) => [row.get('Subject'), row.get('DueDate')])).toEqual([
    ['Call Gerard Hanley at 3', '2030-01-04'],
  ]);
  await say('yes');
  // The task has been saved by now, so the correction is an edit. "4" is read as an hour because
  // the subject has one to replace, not as a day of the month.
  expect((await say('make it 4')).userAction).toMatchObject({
    type: 'edit',
    changes: { Subject: 'Call Gerard Hanley at 4' },
  });
});

test('a corrected time replaces that of an event in the subject', async () => {
  // Friday at eight is when the train leaves, not when the task is due, so both stay in the
  // subject and the correction replaces just the hour.
  for (const utterance of ['book the train for Friday at eight', 'yes']) await say(utterance);
  expect((await say('no, at nine')).userAction).toMatchObject({
    changes: { Subject: 'Book the train for Friday at nine' },
  });
});

test('"and one to Seamus" repeats the last reminder for him', async () => {
  await say('remind me to send Helen the brochure');
  await say('yes');
  const row = (await say('and one to Seamus')).getRows()?.rows[0];
  // The subject takes the name as the user said it, while the contact gets the full name of the
  // person found.
  expect([row?.get('Subject'), row?.get('PrimaryContactName')]).toEqual([
    'Send Seamus the brochure',
    'Seamus Mallowney',
  ]);
});

test('a saved task for somebody else names that person', async () => {
  for (const utterance of ['remind me tomorrow to send Eoin Gleeson the drawings', 'yes']) await say(utterance);
  const { userAction } = await say('it’s for Marta Silva');
  // The name in the subject has to follow the new person, or the saved task would still say to
  // send the drawings to Eoin Gleeson.
  expect(userAction).toMatchObject({ changes: { Subject: 'Send Marta Silva the drawings' } });
});

test('the answer to "Subject?" can contain the day of the task', async () => {
  await say('remind me');
  const row = (await say('to call the insurance company on 20 January 2040')).getRows()?.rows[0];
  expect([row?.get('Subject'), row?.get('DueDate')]).toEqual(['Call the insurance company', '2040-01-20']);
});

// The direction of the verb decides. "make it Monday" stays in the same week, January 30, but
// "postpone it to Monday" must go forward, to February 6, and "bring it forward to Friday" back,
// to January 27. A month after January 31 is cut to February 29, the last day of that month in a
// leap year.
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

// The statement finds the open task although its subject lacks "the". The reminder keeps the
// user's words and starts a draft beside that task.
test.each([
  ['I’ll collect the load data on 5 March 2040', 'edit tasks Collect load data'],
  ['remind me to collect the load data on 5 March 2040', 'confirm_commit tasks Collect the load data'],
])('an errand that is an open task changes it, but a reminder is new: "%s" leads to %s', async (utterance, outcome) => {
  expect(await outcomeOf(utterance)).toBe(outcome);
});

test('after a reminder to call somebody, "and Marta" is another one', async () => {
  await say('remind me to call Gerard Hanley on 5 March 2040');
  await say('yes');
  const row = (await say('and Marta')).getRows()?.rows[0];
  // The new reminder takes over the action and the due date, and only the name is exchanged.
  expect([row?.get('Subject'), row?.get('DueDate')]).toEqual(['Call Marta', '2040-03-05']);
});

test('after "the first one is done", "and the second one" is done, too', async () => {
  await say('tasks for Gerard Hanley');
  const done = await say('the first one is done');
  const [task] = done.getRows()?.rows ?? [];
  if (!task) throw new Error('There is no form');
  await change(task, { StatusCode: 'COMPLETE' });
  // The row was changed directly and not by an utterance, so this message is what tells the
  // conversation about the save. "and the second one" then repeats the change for the next task of
  // the list.
  await state.store.dispatch(bot.issueBotMessage('edit_save', 'tasks', done.getRows()));
  expect((await say('and the second one')).userAction).toMatchObject({ changes: { StatusCode: 'COMPLETE' } });
});

// "then" needs a date that was mentioned before. The deal offers none, so the task is created
// without a due date rather than with a guessed one.
test.each([
  ['call Róisín McCarthy in Bandon > she’s on holiday until 5 March 2040', '2040-03-05'],
  ['Show me the pier deal', undefined],
])('after "%s", "remind me to call her then" is due on %s', async (conversation, day) => {
  for (const utterance of conversation.split(' > ')) await say(utterance);
  expect((await say('remind me to call her then')).getRows()?.rows[0]?.get('DueDate')).toBe(day);
});

// Monday could be January 30 or February 6, and February has no 31st. The other two contradict the
// task: February 1 is no postponement of February 3, and the task isn't on a Monday.
test.each([
  'move it to Monday',
  'make it the 31st',
  'postpone it to 1 February 2040',
  'move it from Monday to Tuesday',
])('"%s" isn’t clear for a task of Friday, February 3, 2040', async (utterance) => {
  await say('create a task to order ice on 3 February 2040');
  expect((await say(utterance)).userAction).toMatchObject({ type: 'display_message', message: 'unclear_day' });
});

test('after a correction that isn’t clear, “yes” shows the task again before it is saved', async () => {
  await say('create a task to order ice on 3 February 2040');
  await say('make it Monday');
  // The first "yes" can't count as consent, because the user may believe that Monday was accepted.
  // It only brings back the draft, and the second one saves it with the old date.
  expect((await say('yes')).userAction?.type).toBe('confirm_commit');
  expect(writes()).toEqual([]);
  await say('yes');
  expect(writes()).toMatchObject([{ body: { DueDate: '2040-02-03' } }]);
});

test.each(['I’ll do it on', 'move it to'])(
  '"%s Friday" is about this Friday for a task of a later week',
  async (words) => {
    const [task] = (await say('Show task Return Gerard’s call')).getRows()?.rows ?? [];
    if (!task) throw new Error('There is no task');
    const inDays = (days: number) => new Date(Date.now() + days * 24 * 60 * 60_000);
    // The task is due in 22 days and the weekday named is 2 days away. Counting from the task
    // instead of from today would give a date about three weeks too late.
    await change(task, { DueDate: inDays(22).toISOString().slice(0, 10) });
    const weekday = inDays(2).toLocaleDateString('en', { weekday: 'long' });
    expect((await say(`${words} ${weekday}`)).userAction).toMatchObject({
      changes: { DueDate: inDays(2).toISOString().slice(0, 10) },
    });
  },
);

test('a corrected due date is shown again before it is saved', async () => {
  await say('Create a task to call Kerrigan tomorrow');
  const corrected = await say('actually make it today');
  expect(corrected.userAction?.type).toBe('confirm_commit');
  expect(writes()).toEqual([]);
  await say('yes');
  const today = new Date();
  // The date is built from local parts because toISOString would give the day in UTC, which can be
  // another one around midnight. getMonth starts at 0, and padStart turns 5 into 05.
  const DueDate = [today.getFullYear(), today.getMonth() + 1, today.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');
  expect(writes().map(({ body }) => body)).toEqual([expect.objectContaining({ Subject: 'Call Kerrigan', DueDate })]);
});

test("what an errand is about doesn't replace it", async () => {
  await say('Create a task to call Lucia tomorrow');
  const [row] = (await say('it’s about the dock doors')).getRows()?.rows ?? [];
  expect(row?.get('Subject')).toBe('Call Lucia about the dock doors');
  // A second "about" replaces the first instead of being added to it, and the part after "not" is
  // dropped.
  const [corrected] = (await say('it’s about the roof, not the doors')).getRows()?.rows ?? [];
  expect(corrected?.get('Subject')).toBe('Call Lucia about the roof');
});

test('a new task can be moved to another customer', async () => {
  await say('Show Ballymore Creamery');
  await say('Create a task to send the brochure');
  // "over 50k" comes between the correction and the confirmation and must not undo the new
  // contact. The account has to change along with the contact, away from the one on screen at the
  // start.
  for (const reply of ['change the contact to Gerard Hanley', 'over 50k', 'yes']) await say(reply);
  const contact = (await say('Show Gerard Hanley')).getRows()?.rows[0];
  expect(writes().map(({ body }) => body)).toEqual([
    expect.objectContaining({
      PrimaryContactId: contact?.get('PartyId'),
      AccountId: contact?.get('AccountPartyId'),
    }),
  ]);
});

// Users correct a different part in each row: the person, then the place that tells namesakes
// apart. In the last one the subject stays as it is, because Siobhán is the contact for the
// payment and not the one who owes it.
test.each([
  ['call Gerard Hanley tomorrow', 'make it for Helen Power instead', 'Call Helen Power'],
  ['call Una Sheehan at Galway Poultry', 'the one at Kilrush Dairies', 'Call Una Sheehan at Kilrush Dairies'],
  ['chase payment from Killarney Mills', 'for Siobhán', 'Chase payment from Killarney Mills'],
])('a task to %s that users correct by "%s" is called "%s"', async (text, correction, subject) => {
  await say(`remind me to ${text}`);
  expect(namesIn(await say(correction))).toEqual([subject]);
});

/**
 * The order is account, then contact, as in the columns of the table below, where it is spread
 * into the last two places.
 */
const helen = ['Dunmore Bakery Group', 'Helen Power'] as const;

// The last utterance of a row must leave a task form. A customer on screen is used only if the
// words refer to it: "call them" does, "order business cards" doesn't, and in "paint the doors and
// ship them" the word means the doors. A shared name needs an account, a place or a role to be
// settled; until then both columns stay undefined.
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
  // The turns run one after another because each depends on the one before, and only the last
  // answer is checked. Including the resource name makes sure that its row is a task and not the
  // record shown earlier.
  for (const utterance of conversation.split(' > ')) result = await say(utterance);
  const row = result?.getRows()?.rows[0];
  expect([row?._getResourceName(), row?.get('AccountName'), row?.get('PrimaryContactName')]).toEqual([
    'tasks',
    ...customer,
  ]);
});

test('a task can be created while the server fails, without the account from earlier in the chat', async () => {
  await say('Show Ballymore Creamery');
  // The failure begins after the account has been shown, so the chat still remembers it. Ronan
  // Kerrigan can't be looked up now, and the task must then have no account rather than the
  // remembered one.
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  const row = (await say('Create a task: call Ronan Kerrigan tomorrow')).getRows()?.rows[0];
  expect([row?.get('Subject'), row?.get('AccountName')]).toEqual(['Call Ronan Kerrigan', undefined]);
});
