/*
 * Checks how notes are turned into recommendations, and how recommendations are compared. The
 * setup provides the entity mapping and a small lexicon before signing in. The first test opens an
 * account as the context, analyzes interpreted sentences and posts the result. The table at the
 * end needs only plain recommendations, built by small helpers, and checks two comparison
 * functions against each other.
 */
import { botResourceEntityMapping } from 'definition';
import { beforeEach, expect, test } from 'vitest';
import { bot } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

let signedIn: SignedInPhone;

beforeEach(async () => {
  signedIn = await connect();
  const { runtime } = signedIn;
  runtime.provide(bot.entityMappingProvider, { getBotResourceEntityMapping: async () => botResourceEntityMapping });
  runtime.provide(bot.verbNounProvider, {
    getLexicon: async () => ({
      send: ['VB'],
      call: ['VB', 'NN'],
      the: ['DT'],
      quote: ['NN'],
      create: ['VB'],
      a: ['DT'],
    }),
    getAvgModel: async () => ({}),
  });
  await signIn();
});

/**
 * The round trip through JSON gives a plain copy without undefined properties, like an answer that
 * came over the network.
 */
const parse = (sentence: string) => JSON.parse(JSON.stringify(signedIn.server.assistant.interpret(sentence)));

/**
 * Must run before a note is analyzed: the explanations expected below contain the key and text
 * field that are set here.
 */
async function openAccount() {
  const found = await bot.process(parse('Show Ballymore Creamery'));
  const account = found.getRows()?.rows[0];
  await bot.setRequestContext({ resource: 'accounts', key: Number(account?.getPrimaryKeyValue()), textField: 'Notes' });
  return account;
}

test('analyzing a note suggests a task with its contacts, and a new contact for an unknown name', async () => {
  const account = await openAccount();
  const key = account?.getPrimaryKeyValue();
  // The sentence appears twice, but one task is expected, so duplicates within a note must be
  // dropped.
  const sentences = ['Create a task to call Aoife Brennan tomorrow', 'Create a task to call Aoife Brennan tomorrow'];
  const stranger = 'with Zebedee Quirk';
  // The offsets count from 0 and the end is exclusive: "with " takes 5 characters and the name 13,
  // which gives 5 to 18. The empty value means that no record matches, so a new contact is
  // suggested.
  const person = { beginOffset: 5, endOffset: 18, entityName: 'PERSON', originalString: 'Zebedee Quirk', value: {} };
  const withStranger = { query: stranger, entityMatches: {}, fullEntityMatches: { PERSON: [person] } };
  const recommendations = await bot.analyseNote([...sentences.map(parse), withStranger], { context: 'note-1' });
  const common = { references: [{ resource: 'accounts', key }], context: 'note-1' };
  const explain = (textTrigger: string | undefined) => ({
    explainability: { textTrigger, textField: 'Notes', key, resource: 'accounts' },
  });
  expect(recommendations).toEqual([
    {
      ...common,
      resource: 'tasks',
      userAction: { type: 'create' },
      userActionAdditionalData: explain(sentences[0]),
      userActionData: expect.objectContaining({
        Subject: 'Call Aoife Brennan tomorrow',
        DueDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
        ActivityContact: expect.objectContaining({
          items: [expect.objectContaining({ ContactName: 'Aoife Brennan' })],
        }),
      }),
    },
    {
      ...common,
      resource: 'contacts',
      userAction: { type: 'create' },
      userActionAdditionalData: explain(stranger),
      userActionData: expect.objectContaining({ FirstName: 'Zebedee', LastName: 'Quirk' }),
    },
  ]);
  expect(JSON.stringify(recommendations)).not.toContain('LOCAL');

  await bot.postRecommendations({ recommendations: [] });
  await bot.postRecommendations({ recommendations });
  const sent = signedIn.server.requests.all.filter(({ path }) => path.endsWith('/salesSuggestions'));
  // One request for two calls: posting an empty list sends nothing. The payload is itself a JSON
  // string inside the body.
  expect(sent.map(({ body }) => body)).toEqual([{ payload: JSON.stringify({ recommendations }) }]);
});

const task = (Subject: string, DueDate?: string) => create('TASK', { Subject, DueDate });
/**
 * The contact defaults to 1, so two visits concern the same contact unless a test passes another
 * one.
 */
const visit = (Subject: string, followUp = false, ActivityStartDate?: string, ContactId = 1) =>
  create('APPOINTMENT', { Subject, ActivityStartDate, ActivityContact: { items: [{ ContactId }] } }, followUp);

function create(ActivityFunctionCode: string, values: object, followUp = false): bot.Recommendation {
  const userActionData = { ActivityFunctionCode, ...values };
  const userActionAdditionalData = { followUp };
  return { resource: 'activities', userAction: { type: 'create' }, userActionData, userActionAdditionalData };
}

const [short, long] = ['Call Ann', 'Call Ann about pricing'];
const at = '2027-01-04T10:00:00+00:00';

// The first recommendation of a row is the one that may be covered. It may lack a due date that
// the other has, but not the reverse. For visits at the same time, a follow-up covers the other
// even though its subject is shorter. The last row compares equal contents and still expects
// false, because of the code CALL.
test.each([
  ['a subject that is part of the other', task(short), task(long), true],
  ['a due date that the other lacks', task(short, '2027-01-04'), task(long), false],
  ['a due date that only the other has', task(short), task(long, '2027-01-04'), true],
  ['a follow-up at the same time', visit(long, false, at), visit(short, true, at), true],
  ['another time', visit(short, false, at), visit(long), false],
  ['no time, and another contact', visit(short), visit(long, false, undefined, 2), false],
  ["something that users can't create", create('CALL', {}), create('CALL', {}), false],
])('recognizes whether a recommendation is covered by another one: %s', (_, narrow, wide, isCovered) => {
  // Both functions answer the same question with their arguments swapped, so they must agree in
  // each row.
  expect([bot.isDuplicateOrSubset(narrow, wide), bot.isSuperset(wide, narrow)]).toEqual([isCovered, isCovered]);
});
