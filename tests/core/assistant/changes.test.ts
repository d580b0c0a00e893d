/*
 * Checks that what the user says about a record becomes an edit action with the right field
 * values. The utterances of a test run in order, because the later ones lean on the record, list
 * or amount that the earlier ones brought up. Most checks read the changes of the last answer's
 * userAction, which hold field names and new values. Nothing is saved by these answers; the one
 * test that needs a saved change makes it itself.
 */
import { expect, test } from 'vitest';
import { bot, model, state } from 'vkcore';
import { change, say, signInBeforeEachTest, skipToEvening } from './fixture.ts';

signInBeforeEachTest();

test.each([
  // Takes the place of Eoin Gleeson, instead of being invited in addition to him.
  ['Show appointment Reference visit', { ActivityContactId: expect.anything(), ContactName: 'Marta Silva' }],
  ['Show Heat recovery, still house', { PartyName: 'Marta Silva', PrimaryFlag: true }],
])('after "%s", a new contact is also the main one in the list of contacts', async (request, values) => {
  await say(request);
  // The field that names the main contact differs by record: the request with "visit" in it
  // expects PrimaryContactName, the other one PrimaryContactPartyName.
  expect((await say('set the contact to Marta Silva')).userAction).toMatchObject({
    changes: { [request.includes('visit') ? 'PrimaryContactName' : 'PrimaryContactPartyName']: 'Marta Silva' },
    addedItems: [{ values }],
  });
});

test('a new amount without a unit has the one from before', async () => {
  await say('Show Freezer retrofit, Mallow plant');
  const changesAfter = async (reply: string) => Object((await say(reply)).userAction).changes;
  // Without a unit, 120 is read in thousands, so it becomes 120,000. The next reply names euros
  // and is taken literally, as 120.
  expect(await changesAfter('make it 120')).toEqual({ Revenue: 120_000 });
  expect(await changesAfter('make it 120 euros')).toEqual({ Revenue: 120 });
  // The same rule for a search: "over 100" after "over 50k" replaces the limit of 50,000 with
  // 100,000.
  const [limit] = Object(await say('deals over 50k').then(() => say('over 100'))).responseType.dynamicParams;
  expect(limit.value).toBe(100_000);
});

test('"the first one too" repeats the last change', async () => {
  await say('deals for Lough Derg Distillers');
  const { userAction, rows } = await say('push the second one to March 2040');
  // The rows come in pages, so they are flattened before the first one is taken.
  const [deal] = [...rows.values()].flatMap((page) => page.rows);
  if (!deal) throw new Error('No deal to change');
  await change(deal, Reflect.get(Object(userAction), 'changes'));
  // The change was made outside the conversation, so this message tells the chat which row was
  // saved before the next utterance builds on it.
  await state.store.dispatch(
    bot.issueBotMessage('edit_save', 'opportunities', Object.assign(new model.CollectionOfRows(), { rows: [deal] })),
  );
  // A month without a day stands for its last day, so March 2040 gives 2040-03-31.
  expect((await say('and the first one too')).userAction).toMatchObject({ changes: { EffectiveDate: '2040-03-31' } });
});

const deal = 'Show Freezer retrofit, Mallow plant';
const task = 'Show task Return Gerard’s call';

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
  // Must come before the first utterance, since answers such as the next appointment depend on the
  // time.
  skipToEvening();
  await say(request);
  expect((await say(utterance)).userAction).toMatchObject({ type: 'edit', changes });
});

test.each([
  ["what's Gerard Hanley's number", "it's with Marta"],
  ["what's Gerard Hanley's job title", "it's with Marta"],
  ["what's Gerard Hanley's email", 'change it to 087 111 2222'],
  ["when do I see Eoin > when do I see Gerard Hanley > what's his number", 'the other one is on Thursday'],
])('after "%s", "%s" isn’t saved as the value of that field', async (before, utterance) => {
  for (const request of before.split(' > ')) await say(request);
  // An answer without any userAction passes too, as undefined isn't "edit".
  expect((await say(utterance)).userAction?.type).not.toBe('edit');
});

test('a customer that only says which record is meant is no change', async () => {
  skipToEvening();
  const { userAction } = await say('mark the task Prepare quote for Kilkenny Medical Supplies as done');
  // Compares exactly, because toMatchObject would accept an extra field for the customer.
  expect(Reflect.get(Object(userAction), 'changes')).toEqual({ StatusCode: 'COMPLETE' });
});
