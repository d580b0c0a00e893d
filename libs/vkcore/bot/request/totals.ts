import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { fetchAllPages } from './pages.ts';

/**
 * Adds the sum of all amounts to a list if the user has asked for it, as in "what are my open deals worth". Refuses that
 * for records without amounts, and if there are too many.
 */
export async function addTotals(found: BotQueryResult, { values }: BotQueryRequest): Promise<BotQueryResult> {
  const words = matchesOf(values, BotEntity.TOTAL_ENTITY).map(({ originalString }) => originalString.trim());
  const shown = found.getRows();
  if (words.length === 0 || !shown || shown.rows.length === 0) return found;
  const amount = await resolveAttribute('Amount', found.resource ?? '', await loadEntityMap());
  const count = shown.totalResults ?? shown.rows.length;
  const page = shown.rows.length < count ? await fetchAllPages(found) : shown;
  const rows = page?.rows ?? [];
  if (!amount || rows.length < count) return createNotUnderstood(words);
  const totals: Record<string, number> = {};
  for (const row of rows) {
    const value = Number(row.get(amount)) || 0;
    const currency = String(row.get('CurrencyCode') ?? '');
    if (value !== 0) totals[currency] = (totals[currency] ?? 0) + value;
  }
  return Object.assign(found, { totals });
}
