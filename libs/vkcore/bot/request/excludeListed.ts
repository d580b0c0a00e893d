import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler, countNumberedRecords } from '../context/multiRowContext.ts';
import { BotQueryParam, type BotQueryRequest, type RecordFilter } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { replaceWords } from '../language/entities.ts';
import { singularOf } from '../language/phrases.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { addIgnoredConditions } from './ignoredConditions.ts';
import { fetchAllPages } from './pages.ts';
import { createQuestion } from './references.ts';

const start = '^(?:(?:and|but|ok|now|no|so)[\\s,]+)*(?:(?:show|give)(?: me)? )?';
/** Matches what users take out of the shown list, as in "leave out the ones in Tralee" or "without the lost ones". */
const leftOutPattern = new RegExp(
  `${start}(?:(?:leave|take) out|exclude|(?:all|everything) except(?: for)?|except(?: for)?|without(?! (?:an?|any) )|(?:skip|hide|drop|ignore|not)(?= .*\\bones\\b)) (?:the |any |all )?(?!first|second|third|last)(?=\\p{L})|${start}not the one (?=(?:in|at|from|for|with) )`,
  'iu',
);
/** Matches the beginning of "only the ones that aren't in Tralee". */
const notPattern = new RegExp(
  `${start}(?:(?:only|just) )?(?:(?:the ones|those)(?: that| who| which)?|which(?: ones| of (?:them|those|these))?) (?:(?:are|is|were)(?:n['’]?t| not)|not) (?=\\p{L})`,
  'iu',
);

/**
 * Whether the user takes records out of a list. If that isn't possible, a search would show exactly what they don't
 * want to see.
 */
export const leavesOut = ({ query }: IBotResponse): boolean => leftOutPattern.test(query);

/**
 * Returns the questions that can find the records to leave out, such as "only the ones in Tralee". The first one
 * counts.
 */
function readExclusion(
  answer: IBotResponse,
): { readonly questions: readonly IBotResponse[]; readonly words: string } | undefined {
  const { query } = answer;
  const [leftOut] = leftOutPattern.exec(query) ?? [];
  const [beginning] = leftOut ? [leftOut] : (notPattern.exec(query) ?? []);
  if (!beginning) return undefined;
  const words = query.slice(beginning.length).replace(/[\s.?!]+$/, '');
  // "Only the ones in Tralee" and "only the ones closing in March", but "only the dairies"
  const isPhrase = /^(?:in|at|from|for|with|over|under|closing|due|near|around)\b/i.test(words);
  const { spokenQuery: _, ...written } = answer;
  const question = replaceWords(written, 0, beginning.length, isPhrase ? 'only the ones ' : 'only the ');
  const intentMatches = { summary: [{ score: 1, intent: 'Get Sales Records' }] };
  const ask = (text: string, name: string) =>
    createQuestion(text, 'Get Sales Records', [
      [BotEntity.STOPWORDS_ENTITY, 'only', 'only'],
      [BotEntity.STOPWORDS_ENTITY, 'the', 'the'],
      [BotEntity.VK_RECORD_NAME, name, name],
    ]);
  const isName = /^\p{Lu}/u.test(words);
  return {
    questions: [
      ...(isName ? [ask(`only the ones in ${words}`, words), ask(`only the ones for ${words}`, words)] : []),
      { ...question, intentMatches },
      ...(/^\p{Ll}+$/u.test(words) ? [ask(`only the ${singularOf(words)}`, singularOf(words))] : []),
    ],
    words: `not ${leftOut && !isName && !isPhrase ? 'the ' : ''}${words}`,
  };
}

/** Returns the keys of the records that the first successful question finds. The shown list stays the same. */
async function findExcluded(
  questions: readonly IBotResponse[],
  resource: string,
  answerQuestion: (question: IBotResponse) => Promise<BotQueryResult>,
): Promise<ReadonlySet<unknown> | undefined> {
  for (const question of questions) {
    const restore = [BotMultiRowContextHandler.getInstance(), BotContextManager.getInstance()].map((each) =>
      each.remember(),
    );
    const found = await addIgnoredConditions(question, answerQuestion(question), () => undefined);
    const rows = found.getRows()?.hasMore ? await fetchAllPages(found) : found.getRows();
    for (const each of restore) each();
    const isList = found.resource === resource && found.intent === 'GET';
    // A place can replace that of the list, which changes nothing.
    const ignored = found.ignoredConditions?.filter((words) => !found.earlierConditions.includes(words)) ?? [];
    if (isList && ignored.length === 0 && rows?.rows.length)
      return new Set(rows.rows.map((row) => row.getPrimaryKeyValue()));
  }
  return undefined;
}

/**
 * Takes records out of the shown list: searches those to leave out, and keeps the others. Undefined if the user doesn't
 * want that, or if the search wouldn't apply all words.
 */
export async function excludeListed(
  answer: IBotResponse,
  answerQuestion: (question: IBotResponse) => Promise<BotQueryResult>,
): Promise<{ readonly result: BotQueryResult; readonly request: BotQueryRequest } | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  const exclusion = lists.isLatest || lists.isSearchLatest ? readExclusion(structuredClone(answer)) : undefined;
  const { request: earlier, response: list } = lists.lastSearch ?? {};
  if (!exclusion || !earlier || !list?.resource || countNumberedRecords() < 1) return undefined;
  const excluded = await findExcluded(exclusion.questions, list.resource, answerQuestion);
  if (!excluded) return undefined;
  // The search for several names of people can't be repeated. Their keys are enough.
  const isByKeys = list.resource === 'contacts' && /\s/.test(earlier.recordName ?? '');
  const shown = list.getRows()?.hasMore ? await fetchAllPages(list) : list.getRows();
  const kept = (shown?.rows ?? []).map((row) => row.getPrimaryKeyValue()).filter((key) => !excluded.has(key));
  // If nothing is left, the words have probably described the whole list.
  if (kept.length === 0) return undefined;
  const key = shown?.rows[0]?.getDefinition().getTypeDefinition().primaryKey;
  const ofKept = isByKeys && key ? [new BotQueryParam(key, 'in', [...kept, 0].join(','))] : [];
  const named = isByKeys ? { recordName: undefined, utterance: '', params: [...earlier.params, ...ofKept] } : {};
  const request = Object.assign(earlier.clone(), { resource: list.resource }, named);
  const filter: RecordFilter = {
    resource: list.resource,
    params: request.params,
    name: request.recordName,
    kind: 'except',
    keys: excluded,
    limits: [0, 0],
    words: [exclusion.words, isByKeys && list.searchText].filter(Boolean).join(', '),
    spokenWords: answer.query.trim(),
  };
  request.recordFilters = [...earlier.recordFilters, filter];
  const question: IBotResponse = { query: '', entityMatches: {}, fullEntityMatches: {} };
  return { result: await processBotQueryRequest(question, request, new BotQueryResult()), request };
}
