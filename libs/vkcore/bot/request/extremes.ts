import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { ACCOUNTS, CONTACTS } from './chooseRecord.ts';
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

/**
 * Replaces "the biggest one" and "which one closes first" by the number of that record in the last list. Other lists
 * can't be sorted.
 */
export async function numberExtreme(answer: IBotResponse): Promise<IBotResponse> {
  const { entityMatches, fullEntityMatches } = answer;
  const [match] = [HIGHEST_ENTITY, LOWEST_ENTITY].flatMap((name) => fullEntityMatches[name] ?? []);
  if (!match) return answer;
  const map = await loadEntityMap();
  for (const list of getLists()) {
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
