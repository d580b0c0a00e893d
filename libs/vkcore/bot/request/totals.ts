import { orElse } from '../../log/attempts.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, FullMatch } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { fetchAllPages } from './pages.ts';

/** The service's value for words such as "in total" and "average". */
const CALCULATION = 'calculation';

/** Sum of the amounts in one currency. */
export interface Total {
  readonly currency: string;
  readonly amount: number;
}

/** Returns the words that ask for a sum or an average. */
export const findTotals = (entities: BotEntities): readonly FullMatch[] =>
  matchesOf(entities, BotEntity.UNSUPPORTED_ENTITY).filter(({ value }) => value === CALCULATION);

/**
 * Adds up the amounts of a list, including those on its other pages. Empty if the assistant can't answer the question, because
 * the user asks for an average, or the records have no amounts.
 */
export function calculateTotals(query: string, list: BotQueryResult): Promise<readonly Total[]> {
  return orElse('Failed to add up the amounts of a list: ', [], async () => {
    const { resource = '' } = list;
    const shown = list.getRows();
    const amountName = await resolveAttribute('Amount', resource, await loadEntityMap());
    if (!shown || !amountName || /\b(?:average|mean)\b/i.test(query)) return [];
    const all = shown.hasMore ? await fetchAllPages(list) : shown;
    const amounts = new Map<string, number>();
    for (const row of all?.rows ?? []) {
      const currency = row.get('CurrencyCode');
      if (!currency) return [];
      amounts.set(String(currency), (amounts.get(String(currency)) ?? 0) + (Number(row.get(amountName)) || 0));
    }
    const isComplete = (all?.rows.length ?? 0) >= (shown.totalResults ?? 0);
    return isComplete ? [...amounts].map(([currency, amount]) => ({ currency, amount })) : [];
  });
}
