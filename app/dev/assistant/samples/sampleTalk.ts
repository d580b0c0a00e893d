/*
 * Builds conversations as real `vkcore` message objects, so the message view can be tried with
 * each kind of answer. Demo records are first turned into row collections, which the answers then
 * share by reference. Plain values are copied onto class instances rather than used as bare
 * objects, so the messages and actions keep their prototypes. The map that comes back is keyed by
 * the names that the message piece offers as choices.
 */
import { createDemoData } from 'definition';
import { bot, model } from 'vkcore';
import type { Values } from '../../../templates/record.ts';
import { sampleRow } from '../../cards/samples/sampleItems.ts';

const Type = bot.BotUserActionType;

/**
 * A user's message gets only a payload; unlike `answer`, it leaves `isBot` as the constructor set
 * it.
 */
const messageOf = (payload: string) => Object.assign(new bot.BotMessage(), { payload });

/**
 * The given properties are copied after `isBot`, so they would win if they held that key too.
 */
const answer = (properties: Partial<bot.BotMessage>): bot.BotMessage =>
  Object.assign(new bot.BotMessage(), { isBot: true, ...properties });

/**
 * Changes the action that is passed in and returns the same object, which lets a constructor call
 * and its extra properties stand in one expression. Pass a new action, not one that another
 * message already uses.
 */
const withProperties = <Action extends object>(action: Action, properties: Partial<Action>): Action =>
  Object.assign(action, properties);

async function createRows(
  objectType: string,
  records: readonly Values[],
  properties: Partial<model.CollectionOfRows> = {},
) {
  // The rows are created in parallel, but `Promise.all` keeps them in the order of the records. If
  // one fails, the whole collection does.
  const rows = await Promise.all(records.map((values) => sampleRow(objectType, values)));
  // `properties` adds details such as `hasMore` and is copied last, so a `rows` key in it would
  // replace the created rows.
  return Object.assign(new model.CollectionOfRows(), { rows, ...properties });
}

/** Returns conversations by the type of answer that they show, with records from the demo data. */
export async function sampleConversations(): Promise<Readonly<Record<string, readonly bot.BotMessage[]>>> {
  // The defaults turn a missing list into an empty one, so the slices below give empty collections
  // instead of failing.
  const { accounts = [], contacts = [], opportunities = [] } = createDemoData({ accounts: 6 });
  // Holds at most five deals. `hasMore` is set by hand, whatever number of records the demo data
  // has, and the answer that shows the deals also carries a pagination key.
  const deals = await createRows('opportunities', opportunities.slice(0, 5), { hasMore: true });
  const people = await createRows('contacts', contacts.slice(0, 1));
  // This one task stands behind every answer in 'New records', from the first field prompt to the
  // final message.
  const task = await createRows('tasks', [{ Subject: 'Call Kerrigan', DueDate: '2026-03-11' }]);
  const visit = await createRows('appointments', [
    { Subject: 'Freezer retrofit, site walk', ActivityTypeCode: 'VISIT', ActivityStartDate: '2026-03-10T09:30:00' },
  ]);
  // Spread into four answers, which copies the reference and not the rows. A change to the task's
  // collection through one message therefore shows in the others.
  const taskContext = { resourceName: 'tasks', rows: task };
  const closingDates = new bot.DynamicParamsResponseType(bot.BotResponseTypes.DYNAMIC_PARAMS);
  // A single 'between' condition keeps both ends of the range in one string, joined by '::'.
  closingDates.dynamicParams = [
    { id: 'EffectiveDate', operator: 'between', value: '2026-03-01::2026-03-31', position: 0, conjunction: 'and' },
  ];
  // Each name is used as the id of its saved search as well, so the names must stay distinct.
  const searches = ['My accounts', 'Accounts without a visit this quarter', 'Key accounts in the south'];

  // Each list is in the order in which it is shown, and a user's message comes before the answer
  // that it leads to. 'Questions' is looser: most of its answers stand alone, to show follow-up
  // prompts and error codes. Its long message repeats one German word twice with no space between,
  // which gives a text with no natural place to wrap. The rows for 'Choices' are awaited while
  // this object is being built, so no conversation is returned until all rows exist.
  return {
    Records: [
      messageOf('What closes this month?'),
      answer({ resourceName: 'opportunities', rows: deals, responseType: closingDates, paginationKey: '{}' }),
      messageOf('Call Aoife'),
      answer({
        resourceName: 'contacts',
        rows: people,
        deviceAction: withProperties(new bot.BotDeviceAction('CALL'), {
          attributes: ['WorkPhoneNumber', 'MobileNumber'],
        }),
        showTip: 'help',
      }),
    ],
    Choices: [
      messageOf('Show creamery accounts'),
      answer({
        resourceName: 'accounts',
        rows: await createRows('accounts', accounts.slice(0, 4)),
        searchText: 'creamery',
        userAction: withProperties(new bot.PickOneUserAction(Type.PICK_ONE), { userRelevantSearch: true }),
      }),
      messageOf('My account lists'),
      answer({
        resourceName: 'accounts',
        userAction: withProperties(new bot.DidYouMeanUserAction(Type.DID_YOU_MEAN), {
          key: Type.SAVED_SEARCH,
          valueSet: searches.map((name) => ({ savedSearch: { id: name, name } })),
          hasMore: true,
        }),
      }),
    ],
    'New records': [
      messageOf('Create a task'),
      answer({
        ...taskContext,
        userAction: new bot.CreateFieldInputUserAction(Type.CREATE_FIELD_INPUT, { label: 'Subject', allowSkip: true }),
      }),
      messageOf('Call Kerrigan tomorrow at three'),
      answer({
        ...taskContext,
        userAction: withProperties(new bot.ConfirmCommitCreateUserAction(Type.CONFIRM_COMMIT_CREATE), {
          resource: 'tasks',
          fields: [
            { field: 'Subject', value: 'Call Kerrigan', label: 'Subject' },
            { field: 'DueDate', value: '2026-03-11', label: 'Due date', type: 'date' },
          ],
        }),
      }),
      messageOf('No'),
      answer({
        ...taskContext,
        userAction: new bot.ConfirmCommitCreateNoResponseUserAction(Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE),
      }),
      messageOf('Yes'),
      answer({
        ...taskContext,
        showTip: 'attachments',
        userAction: withProperties(new bot.MessageUserAction(Type.MESSAGE), { message: 'Create issued' }),
      }),
    ],
    Questions: [
      answer({
        resourceName: 'appointments',
        rows: visit,
        userAction: new bot.ConfirmFollowUpTypeUserAction(Type.CONFIRM_FOLLOWUP_TYPE),
      }),
      answer({
        resourceName: 'accounts',
        userAction: withProperties(new bot.RequestedFieldUserAction(Type.REQUESTED_FIELD), {
          resource: 'accounts',
          fieldLabel: 'Phone',
          fieldValue: '021 555 0142',
        }),
      }),
      answer({ searchText: 'xyzzy', userAction: new bot.PromptUserAction(Type.PROMPT) }),
      messageOf(
        `Find ${'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk'.repeat(2)}, and tell me all about its branches`,
      ),
      answer({
        resourceName: 'accounts',
        searchText: 'Donau',
        userAction: new bot.PromptUserAction(Type.PROMPT_REPEAT),
      }),
      answer({ errorCode: 'PERMISSION_DENIED' }),
      answer({ errorCode: 'BOT_UNKOWN_ROW_SELECTION' }),
    ],
  };
}
