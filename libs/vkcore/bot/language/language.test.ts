/*
 * Checks how the assistant's language functions take an utterance apart, from removing phrases and
 * finding keywords to reading dates and converting input. Tests that need a recognised answer
 * build one with a helper, which works out offsets from the query, so the utterance and its
 * entities can't drift apart. The pruning functions change that answer in place, and the tests
 * then look at what is left in it. The stopword test depends on stored data, so its steps must
 * stay in their order.
 */
import { expect, test } from 'vitest';
import { AppCacheManager } from '../../definition/appCacheManager.ts';
import { useCore } from '../../definition/server.testing.ts';
import { sampleShape } from '../../model/library.testing.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { extractDateDetailsFromString, updateEntityTimestamp } from './dates.ts';
import { constructBotEntities, reorderEntityValues } from './entities.ts';
import { findPossibleQuery, updateStopwordsStore } from './keywords.ts';
import { formatData } from './params.ts';
import { removePhraseFromSentence, singularOf } from './phrases.ts';
import {
  cleanOtherObjectEntityFromResponse,
  removeEntityWithFileExtension,
  removeUnintentedEntities,
} from './pruning.ts';

useCore();

/** Creates an answer that contains each value at the position of its words. */
function answerTo(
  query: string,
  entities: readonly (readonly [entity: string, value: string, words?: string])[],
): IBotResponse {
  const answer: IBotResponse = { query, entityMatches: {}, fullEntityMatches: {} };
  for (const [entityName, value, originalString = value] of entities) {
    // Takes the first occurrence, so values can overlap: in "show Task Force Ltd", the name spans
    // 5 to 19 and "Task" 5 to 9. Words that aren't in the query would get the offset -1.
    const beginOffset = query.toLowerCase().indexOf(originalString.toLowerCase());
    const match: FullMatch = {
      beginOffset,
      endOffset: beginOffset + originalString.length,
      entityName,
      originalString,
      value,
      primaryLanguageValue: value,
    };
    // Appends, because an entity can occur more than once. Both maps grow together, so a value and
    // its details have the same index.
    answer.entityMatches[entityName] = [...(answer.entityMatches[entityName] ?? []), value];
    answer.fullEntityMatches[entityName] = [...(answer.fullEntityMatches[entityName] ?? []), match];
  }
  return answer;
}

// The rows cover extra spaces in the phrase, a phrase inside a longer word ("act" in "contact"),
// characters with a meaning in patterns, letters outside ASCII, and an empty sentence.
test.each([
  ['Show Acme Corp deals', 'acme  corp', 'Show deals'],
  ['my contact list', 'act', 'my contact list'],
  ['visit C++ (Dublin) Ltd', 'C++ (Dublin)', 'visit Ltd'],
  ['Termin bei Müller heute', 'müller', 'Termin bei heute'],
  ['', 'acme', ''],
])('removing a phrase: %j without %j is %j', (sentence, phrase, remainingText) => {
  expect(removePhraseFromSentence(sentence, phrase)).toBe(remainingText);
});

test('converts plurals to singulars, and leaves other words unchanged', () => {
  // "series" needs its entry among the irregular words, or the rule for "ies" would make it
  // "sery". "status" and "business" stay because an "s" after "u" or "s" isn't cut off.
  const words = ['opportunities', 'tasks', 'boxes', 'status', 'business', 'people', 'series'];
  expect(words.map(singularOf)).toEqual(['opportunity', 'task', 'box', 'status', 'business', 'person', 'series']);
});

// The entities are listed in the opposite order of the utterance, where "john" begins at 6 and
// "acme" at 21. Only the offsets can give the expected result.
test('returns the values of two entities in the order in which they are said', () => {
  const answer = answerTo('email john about the acme opportunity', [
    ['VK_RecordName', 'acme'],
    ['VK_Persons', 'john'],
  ]);
  const entities = constructBotEntities(answer, true);
  const order = reorderEntityValues(entities, answer.query, 'VK_RecordName', 'VK_Persons');
  expect(order.map(({ value }) => value)).toEqual(['john', 'acme']);
});

test('ignores an object type that is part of a name', () => {
  const answer = answerTo('show Task Force Ltd', [
    ['VK_RecordName', 'Task Force Ltd'],
    ['VK_StandardObjects', 'tasks', 'Task'],
  ]);
  removeUnintentedEntities(answer);
  expect(Object.keys(answer.entityMatches)).toEqual(['VK_RecordName']);
});

test('ignores entities in the name of a file', () => {
  const answer = answerTo('attach accounts 2026.pdf to the lead', [
    ['VK_EmailFields', 'Attachment', 'attach'],
    ['VK_FileExtensions', 'pdf'],
    ['NUMBER', '2026'],
    ['VK_StandardObjects', 'leads', 'lead'],
  ]);
  // "2026" and "pdf" belong to the file name, while "attach" and "lead" are outside it. Comparing
  // the keys also checks that no empty list remains for a removed entity.
  removeEntityWithFileExtension(answer);
  expect(Object.keys(answer.entityMatches)).toEqual(['VK_EmailFields', 'VK_StandardObjects']);
});

test('removes other object types from the answer and the utterance, including plural endings', () => {
  const answer = answerTo('show tasks of opportunities', [
    ['VK_StandardObjects', 'tasks', 'task'],
    ['VK_StandardObjects', 'opportunities', 'opportunities'],
  ]);
  // The match covers only "task", so the "s" after it has to go too. The two spaces in the
  // expected query show that the gap isn't closed.
  cleanOtherObjectEntityFromResponse('opportunities', answer);
  expect(answer.entityMatches).toEqual({ VK_StandardObjects: ['opportunities'] });
  expect(answer.query).toBe('show  of opportunities');
});

test.each([
  ['show acme? accounts', 'accounts', ['show'], 'acme? accounts'],
  ['show me the', undefined, ['show', 'me', 'the'], ''],
  ['accounts', 'accounts', [], 'accounts'],
  // The name next to the object type is the keyword.
  ['cork please find limerick accounts', 'accounts', ['please', 'find'], 'limerick accounts'],
])('finds the keyword in %j', async (text, resource, stopwords, keyword) => {
  expect(await findPossibleQuery(text, resource, stopwords)).toBe(keyword);
});

test("ignores learned stopwords until the user's data is deleted", async () => {
  // Both calls below pass an empty list of stopwords, so their different results can only come
  // from what is stored here and then flushed.
  await updateStopwordsStore(['kindly']);
  expect(await findPossibleQuery('kindly accounts', 'accounts', [])).toBe('accounts');
  await AppCacheManager.getInstance().flushAll();
  expect(await findPossibleQuery('kindly accounts', 'accounts', [])).toBe('kindly accounts');
});

// "03/04" is 3 April in the first row and 4 March in the second, hence the months 3 and 2. A year
// stays as short as it was written, and a day that doesn't exist gives no result.
test.each([
  ['dd/MM/yyyy', '03/04/25', { d: 3, M: 3, y: 25 }],
  ['M/d/yy', '03/04', { d: 4, M: 2, y: undefined }],
  ['dd/MM/yyyy', '31/02', undefined],
  [undefined, '03/04', undefined],
])('with the date format %j, reads %j as %j (months start at 0)', (format, text, details) => {
  expect(extractDateDetailsFromString(text, format)).toEqual(details);
});

test('leaves a period with only one numeric date as the service read it', () => {
  const span = { originalString: 'from 3/4 on', startDate: 0, endDate: 1 };
  expect(updateEntityTimestamp([span], 'DURATION')).toEqual([span]);
});

// The long key stays a string, because a number of this size would lose its last digits. Unlike
// `test.each`, `test.for` passes a row as one array, so the callback destructures it.
test.for([
  ['DealId', '12 or so', 12],
  ['DealId', '300100000000000123', '300100000000000123'],
  ['Amount', '7.5', 7.5],
  ['Name', '7.5', '7.5'],
])('converts the input for %s to the type of the attribute: %s', ([name, input, value]) => {
  expect(formatData(sampleShape().typeDefinition, String(name), input)).toBe(value);
});
