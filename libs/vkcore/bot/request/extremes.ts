import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf, textsOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { singularOf } from '../language/phrases.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { ACCOUNTS, CONTACTS } from './chooseRecord.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { fetchAllPages } from './pages.ts';
import { getLists } from './references.ts';
import { toPage } from './rows.ts';

const { HIGHEST_ENTITY, LOWEST_ENTITY, ORDINAL_ENTITY } = BotEntity;

/** Exchange rates are below this, so a smaller amount in another currency isn't worth more. */
const MAX_RATE = 2;

/**
 * Returns the record with the highest or lowest value. Undefined if no record has one, or if that depends on the exchange
 * rate.
 */
function findExtreme(rows: readonly Row[], name: string, isHighest: boolean): Row | undefined {
  const numberIn = (row: Row) => Number(row.get(name)) || toInstant(row.get(name)) || 0;
  const sign = isHighest ? -1 : 1;
  const [best, ...others] = rows.filter(numberIn).toSorted((one, other) => sign * (numberIn(one) - numberIn(other)));
  const isUnclear = (row: Row) =>
    typeof row.get(name) === 'number' &&
    row.get('CurrencyCode') !== best?.get('CurrencyCode') &&
    Math.max(numberIn(row), numberIn(best ?? row)) < MAX_RATE * Math.min(numberIn(row), numberIn(best ?? row));
  return others.some(isUnclear) ? undefined : best;
}

/** Returns the number of a record in a list. Adds it to the list if it's on a page that isn't shown. */
function numberOf(row: Row, list: BotQueryResult): number {
  const rows = list.getRows()?.rows ?? [];
  const at = rows.findIndex((each) => each.getUniqueKey() === row.getUniqueKey());
  if (at >= 0) return at + 1;
  const { hasMore = false, totalResults } = list.getRows() ?? {};
  list.setRows(row._getResourceName(), Object.assign(toPage([...rows, row]), { hasMore, totalResults }));
  return rows.length + 1;
}

/** Number of "my biggest deals" */
const USUAL_COUNT = 5;

/**
 * Keeps only the first records of a new list in the order of their values, as in "my three biggest deals". Returns a
 * refusal if that depends on the exchange rate.
 */
export async function keepExtremes(
  { values, resourceOriginalString = '' }: BotQueryRequest,
  found: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const [match] = matchesOf(values, HIGHEST_ENTITY, LOWEST_ENTITY);
  const shown = found.getRows();
  const { resource = '' } = found;
  const name = match && (await resolveAttribute(String(match.value), resource, await loadEntityMap()));
  if (!name || !shown || shown.rows.length === 0) return undefined;
  const isComplete = shown.rows.length >= (shown.totalResults ?? shown.rows.length) && !shown.hasMore;
  let rows = (isComplete ? shown : await fetchAllPages(found))?.rows ?? [];
  const first: Row[] = [];
  const count =
    Number(textsOf(values, BotEntity.COUNT_ENTITY)[0]) ||
    (singularOf(resourceOriginalString) === resourceOriginalString ? 1 : USUAL_COUNT);
  while (first.length < count) {
    const next = findExtreme(rows, name, match.entityName === HIGHEST_ENTITY);
    if (!next) break;
    first.push(next);
    rows = rows.filter((row) => row !== next);
  }
  if (first.length < count && rows.some((row) => row.get(name))) return createNotUnderstood([match.originalString]);
  found.setRows(resource, toPage(first));
  found.paginationKey = undefined;
  return undefined;
}

/**
 * Replaces "the biggest one" and "which one closes first" by the number of that record in the last list. Other lists
 * can't be sorted.
 */
export async function numberExtreme(answer: IBotResponse): Promise<IBotResponse> {
  const { entityMatches, fullEntityMatches } = answer;
  const [match] = [HIGHEST_ENTITY, LOWEST_ENTITY].flatMap((name) => fullEntityMatches[name] ?? []);
  // "My biggest deal" is one of all deals.
  if (!match || /^get/i.test(answer.intentMatches?.summary?.[0]?.intent ?? '')) return answer;
  const map = await loadEntityMap();
  const lists = getLists().filter((list) => (list.getRows()?.rows.length ?? 0) > 1);
  const isTyped = fullEntityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY]?.length;
  if (lists.length === 0 && isTyped)
    return { ...answer, intentMatches: { summary: [{ score: 1, intent: 'Get Sales Records' }] } };
  for (const list of lists) {
    const { resource = '' } = list;
    // "The biggest customer" can be the one with the most employees.
    const isCustomer = resource === ACCOUNTS || resource === CONTACTS;
    const name = isCustomer ? undefined : await resolveAttribute(String(match.value), resource, map);
    const page = list.getRows()?.hasMore ? await fetchAllPages(list) : list.getRows();
    const row = name && findExtreme(page?.rows ?? [], name, match.entityName === HIGHEST_ENTITY);
    if (!row) continue;
    const value = { number: numberOf(row, list) };
    const ordinal = { ...match, entityName: ORDINAL_ENTITY, value, primaryLanguageValue: value };
    return {
      ...answer,
      entityMatches: { ...entityMatches, [match.entityName]: [], [ORDINAL_ENTITY]: [value] },
      fullEntityMatches: { ...fullEntityMatches, [match.entityName]: [], [ORDINAL_ENTITY]: [ordinal] },
    };
  }
  return { ...answer, unknownWords: [match.originalString] };
}
