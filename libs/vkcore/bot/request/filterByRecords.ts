import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryRequest, RecordFilter } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, withoutWords } from '../language/entities.ts';
import { getImpliedParams } from '../language/params.ts';
import { transform } from '../transform/transform.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { findAccountsIn } from './search.ts';

const { VK_STANDARD_OBJECT_ENTITY, VK_RECORD_NAME, DATE_ENTITY, DURATION_ENTITY } = BotEntity;

/** Matches questions about the shown list, as in "which of them have open deals" or "only the ones without a visit". */
const aboutListPattern =
  /^(?:(?:and|but|no|so|ok)[\s,]+)*(?:only|just|show me|leave only) (?:the ones|those|them)\b|\b(?:of|among) (?:them|these|those)\b|^(?:and )?which (?:ones )?(?:are|is|were|was|have|has) (?:\p{L}+ )?(?:with|for|at|about|from)\b|^(?:and )?which (?:ones? |\p{L}+ )?(?:have|has|had)\b|^(?:and )?which (?:ones? )?(?:don['’]?t|doesn['’]?t|haven['’]?t|hasn['’]?t)\b|^(?:and )?who(?: (?:has|have|doesn['’]?t|hasn['’]?t)|['’]s got)\b|^(?:and )?(?:the ones|with|without)\b|^(?:and|but) no\b/iu;

/**
 * Whether the user wants to filter the shown list by records of another type, although the words don't say which ones.
 */
export function filtersByOtherType({ query }: IBotResponse, { resource, method }: BotQueryRequest): boolean {
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  const isOtherType = method === 'GET' && resource !== undefined && listedType !== undefined && resource !== listedType;
  return isOtherType && aboutListPattern.test(query.trim());
}

/**
 * Words between the owner and the records, as in "that have an open deal", "without open deals" or "that don't have
 * any".
 */
const linkPattern =
  /(?:\b(?:that|who|which)\s+)?(?:\b(?<none>with no|without|(?:have|has|had)(?: got)? no|(?:do|does|did)(?:n['’]?t| not) have|(?:have|has)(?:n['’]?t| not)(?: got)?|(?:and|but) no)|\b(?:have|has|had|with)(?: got)?|['’]s got)\b(?:\s+(?:any|an?|some))?(?=(?<words>(?:\s+at least)?(?:\s+(?!(?:that|who|which|with|without|have|has|in|at|from|i|we)\b)[\p{L}\p{N}’'-]+){0,4}\s*)$)/iu;

const numberNames = ['no', 'one', 'two', 'three', 'four', 'five'];
/** Matches the number in "more than one open deal" or "at least two visits". */
const numberPattern = new RegExp(
  `^\\s*(?:(more than|over)|(at least)|(?:only|exactly|just))?\\s*(${numberNames.slice(1).join('|')}|\\d)( or more)?(?!\\p{L})`,
  'iu',
);

/** A condition on the records that the listed ones have. */
interface RecordCondition {
  /** The question without the condition. Undefined if it's about the shown list. */
  readonly list: IBotResponse | undefined;
  /** Only the words for the records, as in "open deals". */
  readonly records: IBotResponse;
  readonly kind: RecordFilter['kind'];
  readonly limits: RecordFilter['limits'];
  /** The user's words before the type of the records, and from there on. */
  readonly words: readonly [before: string, type: string];
  readonly spokenWords: string;
}

/** Returns the end of the words that describe the records. "Accounts with open deals in Mayo" are accounts in Mayo. */
async function findEnd(answer: IBotResponse, { endOffset }: FullMatch): Promise<number> {
  const entities = constructBotEntities(answer, true);
  const periods = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY);
  const names = matchesOf(entities, VK_RECORD_NAME);
  const text = answer.query.slice(endOffset);
  for (const { 0: words, index } of text.matchAll(
    /[\s,]+(?:(?:and|but) )?(?:with|without|that|who|which|i|we|in|around|near|from|at)\s+(?:the )?/giu,
  )) {
    const next = endOffset + index + words.length;
    const isAt = ({ beginOffset }: FullMatch) => Math.abs(beginOffset - next) <= 1;
    if (periods.some(isAt)) continue;
    const name = names.find(isAt);
    // "In negotiation" describes a deal.
    if (name && /\b(?:in|at)\s/i.test(words) && !(await findAccountsIn(name.originalString))) continue;
    return endOffset + index;
  }
  return answer.query.trimEnd().replace(/[.?!]+$/, '').length;
}

/**
 * Finds a condition such as "with open deals" in "which customers with open deals are in Cork", or "which of them have
 * no visit". Undefined if the records don't belong to the listed ones, as in "visits with customers".
 */
export async function readRecordCondition(answer: IBotResponse): Promise<RecordCondition | undefined> {
  const types = [...matchesOf(constructBotEntities(answer, true), VK_STANDARD_OBJECT_ENTITY)].sort(
    (one, next) => one.beginOffset - next.beginOffset,
  );
  const values = new Set(types.map(({ value }) => value));
  const owner = values.size > 1 ? types[0] : undefined;
  const records = types.find(({ value }) => value !== owner?.value);
  const lists = BotMultiRowContextHandler.getInstance();
  const { response } = (lists.isSearchLatest ? lists.lastSearch : lists.getContext()) ?? {};
  const isAboutList = !owner && aboutListPattern.test(answer.query.trim()) && (lists.isLatest || lists.isSearchLatest);
  const listedType = owner ? String(owner.value) : isAboutList ? response?.resource : undefined;
  const type = (await MetadataProvider.getInstance()).findType(String(records?.value));
  if (!records || values.size > 2 || !listedType || !type?.getReferences().has(listedType)) return undefined;
  const linkStart = owner?.endOffset ?? 0;
  const link = linkPattern.exec(answer.query.slice(linkStart, records.beginOffset));
  if (!link) return undefined;
  const from = linkStart + link.index;
  const [most = ''] = /^\s*the most\b/i.exec(link.groups?.words ?? '') ?? [];
  const [number = '', isMore, isLeast, count = '1', orMore] = numberPattern.exec(link.groups?.words ?? '') ?? [];
  const named = numberNames.indexOf(count.toLowerCase());
  const minimum = (named > 0 ? named : Number(count)) + (isMore ? 1 : 0);
  const isExact = number && !isMore && !isLeast && !orMore;
  const start = from + link[0].length + most.length + number.length;
  const end = await findEnd(answer, records);
  const { none, words = '' } = link.groups ?? {};
  if (/\bfewest\b|(?<!\bat )\bleast\b/i.test(words)) return undefined;
  const kind = none ? 'none' : most ? 'most' : 'some';
  return {
    list: owner && withoutWords(answer, from, end),
    records: withoutWords(withoutWords(answer, end, answer.query.length), 0, start),
    kind,
    limits: [minimum, isExact ? minimum : Number.POSITIVE_INFINITY],
    words: [words.trim(), answer.query.slice(records.beginOffset, end).trim()],
    spokenWords: answer.query.slice(from, end).trim(),
  };
}

/** Adds the condition to the shown list. Undefined if the list can't be filtered by it. */
export async function filterByRecords({
  records,
  kind,
  limits,
  words: [before, type],
  spokenWords,
}: RecordCondition): Promise<{ readonly result: BotQueryResult; readonly request: BotQueryRequest } | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  const { request: earlier, response } = (lists.isSearchLatest ? lists.lastSearch : lists.getContext()) ?? {};
  const { resource = '', params, recordName: name, furtherProcessing } = await transform(records);
  if (!earlier || !response?.resource || !(lists.isLatest || lists.isSearchLatest)) return undefined;
  const implied = await getImpliedParams(resource, params, 'list');
  // "No visits" only means those that are still to come, so the answer has to say so.
  const isOpen = implied.some(({ id }) => id === 'StatusCode') && resource !== 'appointments';
  const isUpcoming = implied.some(({ id }) => id.endsWith('Date'));
  const state = isUpcoming ? 'upcoming' : isOpen ? 'open' : '';
  const words = [kind === 'none' ? 'no' : '', before, before.includes(state) ? '' : state, type]
    .filter(Boolean)
    .join(' ');
  const filter: RecordFilter = {
    resource,
    params: [...params, ...implied],
    name,
    kind,
    sort: furtherProcessing?.sort,
    limits,
    words,
    spokenWords,
  };
  const request = Object.assign(earlier.clone(), {
    resource: response.resource,
    recordFilters: [...earlier.recordFilters, filter],
  });
  const question: IBotResponse = { query: '', entityMatches: {}, fullEntityMatches: {} };
  return { result: await processBotQueryRequest(question, request, new BotQueryResult()), request };
}
