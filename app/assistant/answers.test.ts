/*
 * Checks what describeAnswer makes of a message: its text, lines, cards and options, mostly
 * against exact English wording. Small builders put together messages, user actions and rows with
 * just the properties a case needs, and the result of describeAnswer is then compared with the
 * expectation. The clock is fixed, because many texts depend on today's date. A few tests call a
 * helper directly, such as the one that words a field value or the one that adds tips. The last
 * test goes through the translated texts themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bot, model, screens, services, translation } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import type { Values } from '../templates/record.ts';
import { describeAnswer } from './answers.ts';
import { getFieldValueMessage } from './outcomeTexts.ts';
import { en } from './texts/en.ts';
import { es } from './texts/es.ts';
import { getTranslatedText } from './texts.ts';
import { handleTipMessages } from './tips.ts';

const Type = bot.BotUserActionType;
useOfflineApp();

// Only Date is faked, so real timers keep running for the code that the tests await. The month
// counts from 0, which makes this March 10, 2026, 8:52 in local time. The expected texts rely on
// it: a task due before March 10 is overdue, one due before March 12 isn't.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 8, 52) }));
// Gives the real clock back, so that the fixed date doesn't outlast its test.
afterEach(() => vi.useRealTimers());

/**
 * Builds a collection of records without a search. Promise.all keeps the order of its input, which
 * matters where a test expects the numbers of rows. Without records, the collection is empty,
 * which is how the tests for searches without results get theirs.
 */
async function rowsOf(type: string, ...records: readonly Values[]): Promise<model.CollectionOfRows> {
  const rows = await Promise.all(records.map((values) => sampleRecord(type, values)));
  return Object.assign(new model.CollectionOfRows(), { rows });
}

/**
 * Assigns to a real BotMessage instead of writing a plain object, so that properties a case
 * doesn't mention have the defaults of the class. The given properties come last and could
 * override isBot.
 */
const message = (properties: Partial<bot.BotMessage>) =>
  Object.assign(new bot.BotMessage(), { isBot: true, ...properties });
/**
 * Changes the given action and returns that same object. It must stay an instance of its class,
 * because describeAnswer picks its branch with instanceof; a copy made by spreading would lose the
 * class and end up in the wrong branch.
 */
const withProperties = <Action extends object>(action: Action, properties: Partial<Action>): Action =>
  Object.assign(action, properties);
const pick = (properties: Partial<bot.PickOneUserAction> = {}) =>
  withProperties(new bot.PickOneUserAction(Type.PICK_ONE), properties);
const prompt = (properties: Partial<bot.PromptUserAction> = {}) =>
  withProperties(new bot.PromptUserAction(Type.PROMPT), properties);
/**
 * The text is usually a code such as "create_save", from which the answer's wording is chosen, not
 * the wording itself.
 */
const outcome = (text: string) => withProperties(new bot.MessageUserAction(Type.MESSAGE), { message: text });
const help = (properties: Partial<bot.HelpMessageUserAction>) =>
  withProperties(new bot.HelpMessageUserAction(Type.HELP_MESSAGE), properties);
/**
 * Accounts are the default type; a resource among the properties replaces it.
 */
const field = (properties: Partial<bot.RequestedFieldUserAction>) =>
  withProperties(new bot.RequestedFieldUserAction(Type.REQUESTED_FIELD), { resource: 'accounts', ...properties });

const tasks = { resourceName: 'tasks' };
const accounts = { resourceName: 'accounts' };

// Each case pairs the complete text with the properties of a message that has no rows, so the
// wording follows from the action, the response type or the error code alone. The last case has an
// error code without a text of its own and expects the general one. It reads that from the English
// texts, so rewording it there doesn't break the test.
test.each<[string, Partial<bot.BotMessage>]>([
  ['Which account? Say the name.', { ...accounts, userAction: prompt() }],
  ['Which account do you want to change?', { ...accounts, intent: 'UPDATE', userAction: prompt() }],
  ['What do you want to create? For example, say “a task”.', { intent: 'CREATE', userAction: prompt() }],
  [
    'No accounts found for “xyz”. Try other words.',
    { ...accounts, searchText: 'xyz', userAction: new bot.PromptUserAction(Type.PROMPT_REPEAT) },
  ],
  ['The task was saved.', { ...tasks, userAction: outcome('Create issued') }],
  ['The note was added to the account.', { ...accounts, child: 'Note', userAction: outcome('create_save') }],
  ['Nothing was changed.', { ...tasks, userAction: outcome('edit_back') }],
  [
    'Say a number or name to open a contact.',
    { userAction: help({ resource: 'contacts', category: 'list', data: {} }) },
  ],
  [
    'This is your pipeline. Say a number or name to open an opportunity.',
    { userAction: help({ resource: 'tasks', predefinedQuery: 'Pipeline' }) },
  ],
  [
    'For “Leak”, you can say “edit it” or “add a note”.',
    { userAction: help({ resource: 'serviceRequests', data: { displayName: 'Leak' } }) },
  ],
  [
    'For “Call back”, you can say “mark it as done” or “make it Friday”.',
    { userAction: help({ resource: 'tasks', data: { displayName: 'Call back', ownerName: 'Ann Lee' } }) },
  ],
  ['Phone: 021 555', { ...accounts, userAction: field({ fieldLabel: 'Phone', fieldValue: '021 555' }) }],
  ['“Phone” is empty for this account.', { ...accounts, userAction: field({ fieldLabel: 'Phone', fieldValue: '' }) }],
  ['That field doesn’t exist.', { ...accounts, userAction: field({}) }],
  ['OK, nothing was saved.', { ...tasks, responseType: new bot.NoActionMessageResponseType('no_action_message') }],
  ['You don’t have permission to do this. Ask your administrator for access.', { errorCode: 'BOT_ACCESS_ERROR' }],
  [en.TBQ_ERROR_UNK ?? '', { errorCode: 'VK-1' }],
])('the assistant answers "%s"', async (text, properties) => {
  expect((await describeAnswer(message(properties))).text).toBe(text);
});

// The key of this record marks it as one that so far exists on the phone only. The same outcome
// without such a row gives "The task was saved." in the table above, so this shows that the
// pending text takes precedence.
test('a record that the server has not answered for will sync', async () => {
  const rows = await rowsOf('tasks', { ActivityId: 'local_1_key' });
  const { text } = await describeAnswer(message({ ...tasks, rows, userAction: outcome('Create issued') }));
  expect(text).toBe('Your changes are saved on this phone and will sync automatically.');
});

// All cases have exactly one account and differ in how it was found. The same kind of invalid
// reply is worded in two ways: with isFilter, "dairy" has narrowed the list down to one match,
// while "99" without it is a number that the list doesn't have. An expected text of undefined
// means that the answer has no main text.
test.each<[string | undefined, Partial<bot.BotMessage>]>([
  ['Here’s the account.', {}],
  ['One of your accounts matches.', { userAction: pick({ userRelevantSearch: true }) }],
  [
    'One matches “dairy”.',
    { isFilter: true, userAction: pick({ invalid: true, repeatCount: 1, searchText: 'dairy' }) },
  ],
  [
    '“99” isn’t in the list. Say a number from the list, or try other words.',
    { searchText: '99', userAction: pick({ invalid: true, repeatCount: 1 }) },
  ],
  [undefined, { searchText: 'Kerry', userAction: pick({ hasSuggestions: true }) }],
])('describes the number of records: %s', async (text, properties) => {
  const rows = await rowsOf('accounts', { PartyId: 1 });
  const answer = await describeAnswer(message({ ...accounts, rows, ...properties }));
  // Every case with an action asks the user to pick, so its cards are a choice; the one without
  // just shows records.
  expect([answer.text, answer.cards]).toEqual([text, properties.userAction ? 'choice' : 'records']);
});

// Contacts 1 and 3 have the same name and job title, while contact 2 has another job and so needs
// no line. Neither twin has a mobile number, so that can't tell them apart and the work phone is
// used instead. The numbers are positions in the whole list, hence 1 and 3 rather than 1 and 2.
test('people whose cards look the same are distinguished by their phone', async () => {
  const twin = { PartyId: 1, ContactName: 'Declan Flynn', JobTitle: 'Buyer', WorkPhoneNumber: '064 56' };
  const other = { ...twin, PartyId: 2, JobTitle: 'Engineer' };
  const rows = await rowsOf('contacts', twin, other, { ...twin, PartyId: 3, WorkPhoneNumber: '064 30' });
  const answer = await describeAnswer(message({ resourceName: 'contacts', rows, userAction: pick() }));
  expect(answer.lines).toEqual(['Number 1: 064 56', 'Number 3: 064 30']);
});

// The message is about contacts, but the suggested rows are accounts. The question has to name the
// type of the suggestions, or it would ask for a contact above a list of accounts.
test('suggests likely accounts if the user asks for the contacts of an unknown account', async () => {
  const suggestionRows = await rowsOf('accounts', { PartyId: 1 });
  const userAction = prompt({ hasSuggestions: true });
  const answer = await describeAnswer(message({ resourceName: 'contacts', suggestionRows, userAction }));
  expect([answer.lines, answer.cards]).toEqual([['Which account? Choose one, or say the name.'], 'choice']);
});

/**
 * Makes one condition of a search. A "between" value holds both limits, joined by "::".
 */
const param = (id: string, operator: string, value: string) => ({
  id,
  operator,
  value,
  position: 0,
  conjunction: 'and' as const,
});

// Each search finds one record, and its date condition becomes part of the sentence. Limits are
// worded the way people say them: 14:00:00.000 to 14:00:59.999 is the single time 2:00 PM, an end
// of 11:59:59.999 is "before 12:00 PM", and a start at 23:59:59.999 on March 11 means from March
// 12. Before midnight on March 31 ends on March 30, whereas up to 23:59 on March 31 includes that
// day. A "between" with one limit is no period, so the text leaves it out.
test.each<[string, string, ReturnType<typeof param>[], string?]>([
  [
    'One opportunity closes between Sun, Mar 1, 2026 and Tue, Mar 31, 2026.',
    'opportunities',
    [param('EffectiveDate', 'between', '2026-03-01::2026-03-31')],
  ],
  ['One opportunity closes before Sun, Mar 1, 2026.', 'opportunities', [param('EffectiveDate', 'lt', '2026-03-01')]],
  ['One task is overdue.', 'tasks', [param('DueDate', 'lt', '2026-03-10')]],
  ['One task is due before Thu, Mar 12, 2026.', 'tasks', [param('DueDate', 'lt', '2026-03-12')]],
  ['Here’s the task.', 'tasks', [param('DueDate', 'between', '2026-03-12')]],
  [
    'One appointment on Wed, Mar 11, 2026.',
    'appointments',
    [param('ActivityStartDate', 'between', '2026-03-11T00:00:00.000::2026-03-11T23:59:59.999')],
  ],
  [
    // "What do I have at 2?"
    'One appointment on Wed, Mar 11, 2026, 2:00 PM.',
    'appointments',
    [param('ActivityStartDate', 'between', '2026-03-11T14:00:00.000::2026-03-11T14:00:59.999')],
  ],
  [
    'One appointment on Wed, Mar 11, 2026, before 12:00 PM.',
    'appointments',
    [param('ActivityStartDate', 'between', '2026-03-11T00:00:00.000::2026-03-11T11:59:59.999')],
  ],
  [
    'One appointment on Wed, Mar 11, 2026, from 6:00 PM.',
    'appointments',
    [param('ActivityStartDate', 'between', '2026-03-11T18:00:00.000::2026-03-11T23:59:59.999')],
  ],
  [
    'One appointment from Wed, Mar 11, 2026 to Thu, Mar 12, 2026.',
    'appointments',
    [param('StartDtRFAttr', 'equals', '2026-03-11T00:00:00'), param('EndDtRFAttr', 'equals', '2026-03-12T01:00:00')],
  ],
  [
    // "After March 11"
    'One appointment from Thu, Mar 12, 2026 to Tue, Mar 31, 2026.',
    'appointments',
    [param('ActivityStartDate', 'between', '2026-03-11T23:59:59.999::2026-03-31T23:59:59.999')],
  ],
  [
    'One appointment from now until Tue, Mar 31, 2026.',
    'appointments',
    [param('ActivityEndDate', 'gt', '[$sysdatetime]'), param('ActivityStartDate', 'lte', '2026-03-31T23:59')],
  ],
  ['Here’s your next appointment.', 'appointments', [], 'nextAppointment'],
  [
    'One appointment from now until Mon, Mar 30, 2026.',
    'appointments',
    [param('ActivityEndDate', 'gt', '[$sysdatetime]'), param('ActivityStartDate', 'lt', '2026-03-31T00:00')],
  ],
  [
    'Here’s the first appointment.',
    'appointments',
    [param('ActivityEndDate', 'gt', '2026-04-01T00:00'), param('ActivityStartDate', 'lte', '2026-04-30T23:59')],
    'nextAppointment',
  ],
  ['You have one upcoming appointment.', 'appointments', [param('ActivityEndDate', 'gte', '[$sysdatetime]')]],
  ['You have one open task.', 'tasks', [param('StatusCode', 'in', 'NOT_STARTED,IN_PROGRESS,ON_HOLD')]],
])('describes the dates that the user searched for: "%s"', async (text, resourceName, dynamicParams, id) => {
  // The id is undefined unless a case has a fourth value. With "nextAppointment", a search without
  // conditions speaks of "your next appointment", but one for April, which is still to come, of
  // "the first appointment".
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), { dynamicParams, id });
  // One record without values is enough, as these texts depend on the number of records and the
  // conditions, not on what a record contains.
  const answer = await describeAnswer(message({ resourceName, responseType, rows: await rowsOf(resourceName, {}) }));
  expect(answer.text).toBe(text);
});

// The first expected text is the main one, the others are lines. A date condition fits into the
// sentence "No opportunities close before …", so only the amount is left for the filters. Where
// the sentence names the customer instead, the date moves to the filters and stands beside the
// amount. No condition may get lost either way.
test.each([
  [
    ['No opportunities found for Acme.', 'Filters: over 50,000, on Thu, Mar 12, 2026.'],
    'Acme',
    [param('Revenue', 'gt', '50000'), param('EffectiveDate', 'equals', '2026-03-12')],
  ],
  [
    ['No opportunities close before Sun, Mar 1, 2026.', 'Filters: from 50,000 to 100,000.'],
    undefined,
    [param('EffectiveDate', 'lt', '2026-03-01'), param('Revenue', 'between', '50000::100000')],
  ],
])('mentions all conditions of a search: %j', async (texts, parentRecordName, dynamicParams) => {
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), { dynamicParams });
  const rows = await rowsOf('opportunities');
  const answer = await describeAnswer(
    message({ resourceName: 'opportunities', responseType, rows, ...(parentRecordName && { parentRecordName }) }),
  );
  expect([answer.text, ...(answer.lines ?? [])]).toEqual(texts);
});

// The columns are the words that weren't understood, the type of the question that is still open,
// and how the examples begin. The same words get other examples depending on the question, so that
// users learn how to answer it. "near me" gets a hint about the Nearby page although a question is
// open.
test.each([
  ['older than dirt', undefined, 'Try “my open opportunities”'],
  ['near me', Type.PROMPT, 'The Nearby page'],
  ['older than dirt', Type.CONFIRM_COMMIT_CREATE, 'Say “yes” to save'],
  ['older than dirt', Type.PICK_ONE, 'Say a name from the list'],
])('quotes unknown words, and says what fits them and the open question: %s, %s', async (words, question, examples) => {
  // The type DISPLAY_MESSAGE matters: it makes describeMessage look for a remark instead of the
  // outcome of saving.
  const action = withProperties(new bot.MessageUserAction(Type.DISPLAY_MESSAGE), {
    message: 'not_understood',
    unknownWords: [words],
    question,
  });
  const { text } = await describeAnswer(message({ userAction: action }));
  expect(text).toContain(`doesn’t understand “${words}”. ${examples}`);
});

// Unlike a closing or due date, a creation date isn't worked into the sentence, so it has to
// appear among the filters.
test('mentions that leads were filtered by creation date', async () => {
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), {
    dynamicParams: [param('CreationDate', 'between', '2026-03-01::2026-03-31')],
  });
  const rows = await rowsOf('leads', {}, {});
  expect(await describeAnswer(message({ resourceName: 'leads', responseType, rows }))).toMatchObject({
    text: 'Here are 2 leads.',
    lines: ['Filters: created from Sun, Mar 1, 2026 to Tue, Mar 31, 2026.'],
  });
});

// The condition only says that there is some account. Once the search names one, such as Acme, it
// adds nothing, and the answer has no lines at all.
test.each([
  [undefined, ['Filters: account not empty.']],
  ['Acme', undefined],
])('mentions that visits take place at a customer, unless it names one: %s', async (parentRecordName, lines) => {
  // The value is the boolean true here, not a string as in the conditions that param makes, so the
  // code that words filters has to cope with both.
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), {
    dynamicParams: [{ ...param('AccountName', 'notnull', ''), value: true }],
  });
  const rows = await rowsOf('appointments');
  const answer = await describeAnswer(message({ resourceName: 'appointments', responseType, rows, parentRecordName }));
  expect(answer.lines).toEqual(lines);
});

// Calls the helper directly, with the display type and currency that describeAnswer would
// otherwise look up for the field and its record. The amount is a number, and 28000 gets the
// symbol of its currency, a thousands separator and no decimals.
test('an amount has the currency of its record', () => {
  const revenue = field({ fieldLabel: 'Revenue', fieldValue: 28000 });
  expect(getFieldValueMessage(revenue, undefined, 'currency', 'GBP')).toBe('Revenue: £28,000');
});

test('a date that a person only has through their company names the company', () => {
  const contact = field({ fieldLabel: 'Last contact', fieldValue: 'today', company: 'Acme' });
  expect(getFieldValueMessage(contact, undefined)).toBe('Last contact with Acme: today');
});

test('the owner of a task is named, although lists leave out the user', () => {
  const owner = field({ fieldLabel: 'Owner', fieldValue: 'Kim' });
  expect(getFieldValueMessage(owner, undefined, 'otherOwner')).toBe('Owner: Kim');
});

// The list of values is stubbed, so that the code OPEN can be shown by its meaning, "Open".
// Exactly one line is expected, so the date must not be repeated there. Only the quoted status is
// compared, which leaves the rest of the wording free to change.
test('mentions that only open opportunities were searched if none close on the date', async () => {
  vi.spyOn(bot.BotLovProvider.getInstance(), 'getLov').mockResolvedValue([{ LookupCode: 'OPEN', Meaning: 'Open' }]);
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), {
    dynamicParams: [param('StatusCode', 'equals', 'OPEN'), param('EffectiveDate', 'equals', '2026-03-12')],
  });
  const rows = await rowsOf('opportunities');
  const { lines } = await describeAnswer(message({ resourceName: 'opportunities', responseType, rows }));
  expect(lines).toEqual([expect.stringContaining('“Open”')]);
});

// The cards of the home page are stubbed with one for opportunities whose footer has a label for
// the period. The answer has to use the same period, so that the chat and the home page agree on
// what the pipeline covers.
test('names the period that the pipeline covers', async () => {
  const loader = screens.HomePageCardsLoader.getInstance();
  const card = { resource: 'opportunities', labelIds: { footer: 'home.CLOSING_SOON' } };
  vi.spyOn(loader, 'getHomeQueries').mockResolvedValue([card]);
  const responseType = withProperties(new bot.PredefinedQueryResponseType('predefined_query'), {
    predefinedQuery: bot.BotQueryTypes.PIPELINE,
  });
  const rows = await rowsOf('opportunities', {}, {});
  const answer = await describeAnswer(message({ resourceName: 'opportunities', responseType, rows }));
  expect(answer.text).toBe('2 open opportunities in your pipeline (closing within 30 days).');
});

/**
 * Makes an appointment of one hour. The hours are padded with a fixed 0, so the start can be 8 at
 * most: with 9, the end would read T010:00, which is no valid time.
 */
const appointmentFrom = (start: number) => ({
  ActivityStartDate: `2026-03-11T0${start}:00:00+00:00`,
  ActivityEndDate: `2026-03-11T0${start + 1}:00:00+00:00`,
});

// Equal starts at 8 and 8 have a text of their own. With 7, 8 and 8, only the last two collide, so
// "some overlap". With 7 and 8, the first ends at 8:00, just when the second starts, and that
// doesn't count as an overlap.
test.each([
  ['Your next 2 appointments start at the same time.', [appointmentFrom(8), appointmentFrom(8)]],
  [
    'These are your next 3 appointments, and some overlap.',
    [appointmentFrom(7), appointmentFrom(8), appointmentFrom(8)],
  ],
  ['These are your next 2 appointments.', [appointmentFrom(7), appointmentFrom(8)]],
])('describes the next appointments: "%s"', async (text, records) => {
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), { id: 'nextAppointment' });
  const rows = await rowsOf('appointments', ...records);
  expect((await describeAnswer(message({ resourceName: 'appointments', responseType, rows }))).text).toBe(text);
});

// The value is a list of keys, which would tell users nothing. The words they used for it are
// quoted instead.
test('describes a condition in the words of the user if its value is a key', async () => {
  const dynamicParams = [{ ...param('TargetPartyId', 'in', '0,300'), words: 'Mallow' }];
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), { dynamicParams });
  const rows = await rowsOf('opportunities', {});
  expect((await describeAnswer(message({ resourceName: 'opportunities', responseType, rows }))).lines).toEqual([
    'Filters: “Mallow”.',
  ]);
});

// The condition is the same in both calls; only the currencies of the records found differ. A
// limit of 50,000 is compared with bare numbers, so users need the remark as soon as EUR and GBP
// are mixed, but not if all amounts are in EUR.
test('says that amounts in different currencies are not converted', async () => {
  const responseType = withProperties(new bot.DynamicParamsResponseType('dynamic_params'), {
    dynamicParams: [param('Revenue', 'gt', '50000')],
  });
  // Creates one opportunity for each currency given.
  const linesFor = async (...currencies: readonly string[]) => {
    const rows = await rowsOf('opportunities', ...currencies.map((CurrencyCode) => ({ CurrencyCode })));
    return (await describeAnswer(message({ resourceName: 'opportunities', responseType, rows }))).lines;
  };
  expect(await linesFor('EUR', 'EUR')).toEqual(['Filters: over 50,000.']);
  expect(await linesFor('EUR', 'GBP')).toEqual([
    'Filters: over 50,000.',
    'Amounts in different currencies weren’t converted.',
  ]);
});

// The fields cover the different ways to show a value. Subject and DueDate come without a label,
// so theirs must be looked up. The date is formatted, the status shows its meaning instead of its
// code, and the note is plain text although its type is attachment.
test('shows the values of a new record before saving it', async () => {
  const userAction = withProperties(new bot.ConfirmCommitCreateUserAction(Type.CONFIRM_COMMIT_CREATE), {
    resource: 'tasks',
    fields: [
      { field: 'Subject', value: 'Call Kerrigan' },
      { field: 'DueDate', value: '2026-03-11', type: 'date' },
      { field: 'StatusCode', value: 'OPEN', label: 'State', isLov: true, lovMeaning: 'Open' },
      { field: 'NoteTxt', value: 'Okay', label: 'Note', type: 'attachment' },
    ],
  });
  const { lines, spokenLines, options = [] } = await describeAnswer(message({ ...tasks, userAction }));
  // Only the introduction and the question are read out. The values are left to the screen, as
  // hearing all of them would take long.
  expect(spokenLines).toEqual(['This will be saved:', 'Save it?']);
  expect(lines).toEqual([
    'This will be saved:',
    '-',
    'Subject : Call Kerrigan',
    expect.stringMatching(/^Due date : Mar 11/i),
    expect.stringContaining(' : Open'),
    'Note : Okay',
    '-',
    'Save it?',
  ]);
  // The order is part of the expectation: save, use the form instead, don't save. The first and
  // last send the same type and differ only in confirmResponse.
  expect(options).toMatchObject([
    { payload: { type: 'confirmCreate', resourceName: 'tasks', confirmResponse: true } },
    { type: 'useCreateForms' },
    { payload: { type: 'confirmCreate', resourceName: 'tasks', confirmResponse: false } },
  ]);
});

// None of these answers shows a card, so the line with the name is the only sign of which record
// is meant.
test.each([
  ['the form of a note', withProperties(new bot.CreateUserAction(Type.CREATE), { child: 'Note' })],
  ['the form for a change', new bot.EditUserAction(Type.EDIT)],
  ['a saved note', outcome('create_save')],
])('names the record of %s, so that users notice a wrong one', async (_, userAction) => {
  const rows = await rowsOf('opportunities', { Name: 'Heat recovery', TargetPartyName: 'Bandon Mills' });
  // A change concerns the opportunity itself and has no child, while the other two cases are about
  // a note that belongs to it.
  const child = userAction instanceof bot.EditUserAction ? undefined : 'Note';
  const { lines } = await describeAnswer(message({ resourceName: 'opportunities', rows, child, userAction }));
  expect(lines).toEqual(['Opportunity: Heat recovery, Bandon Mills.']);
});

// The second case switches on a profile option, and call reports disappear from the choices. The
// order of the remaining ones stays the same.
test.each([
  ['', ['callReports', 'tasks', 'appointments']],
  ['CRV_QHT_ENABLE_INTERACTIONS_CALL_WRAP_UPS:yes', ['tasks', 'appointments']],
])(
  'with the profile options "%s", offers these follow-ups to an appointment: %j',
  async (ProfileOptions, resources) => {
    // The settings belong to a shared instance, so they have to be set before the answer is
    // described.
    services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
    const rows = await rowsOf('appointments', { Subject: 'Visit' });
    const userAction = new bot.ConfirmFollowUpTypeUserAction(Type.CONFIRM_FOLLOWUP_TYPE);
    const { text, options = [] } = await describeAnswer(message({ resourceName: 'appointments', rows, userAction }));
    expect(text).toContain('What kind of follow-up do you want for “Visit”');
    // The type of the follow-up is two levels down: the payload of an option wraps another one
    // that holds the resource.
    expect(options.map(({ payload }) => payload?.payload?.resource)).toEqual(resources);
  },
);

// Undefined stands for no tip. That is expected both for a tip with an unknown name and for a
// message that doesn't ask for any, so an unfamiliar name does no harm.
test.each([
  [{ ...tasks, showTip: 'attachments', userAction: outcome('Create issued') }, ['Attach a File', 'Got it']],
  [
    { ...accounts, child: 'Attachments', showTip: 'attachAnother', userAction: outcome('create_save') },
    ['Attach Another', 'Got it'],
  ],
  [{ resourceName: 'appointments', showTip: 'appointments' }, ['Follow Up', 'Got it']],
  [{ ...tasks, showTip: 'unheard-of' }, undefined],
  [{ ...tasks, userAction: outcome('Create issued') }, undefined],
])('after the answer %j, shows a tip with the buttons %j', async (properties, labels) => {
  expect((await handleTipMessages(message(properties)))?.options?.map(({ label }) => label)).toEqual(labels);
});

// A missing text thus shows up as its key, and callers needn't handle undefined.
test("getTranslatedText returns the key itself if there's no text for it", () => {
  expect(getTranslatedText('VK_NONE')).toBe('VK_NONE');
});

// Guards against mistakes in the syntax of a text, such as an unclosed brace, in both languages.
// They would otherwise surface only when that text is shown.
test.each([
  ['en', en],
  ['es', es],
])('can format each text in %s', (_, texts) => {
  for (const string of Object.values(texts)) {
    // Collects the names of placeholders: "{COUNT, plural, …" gives COUNT. A plural branch that
    // begins with a capital letter adds a name that isn't needed, which does no harm.
    const names = [...string.matchAll(/\{([A-Z_]+)/g)].map(([, name = '']) => name);
    // COUNT has to be a number, because plural forms are chosen by it. The other placeholders are
    // simply replaced by their own names.
    const map = Object.fromEntries(names.map((name) => [name, name === 'COUNT' ? 2 : name]));
    // Texts that can't be formatted are returned unchanged.
    expect(translation.ICUConversionProvider.getICUConvertedString({ string, map })).not.toMatch(/[{}]/);
  }
});
