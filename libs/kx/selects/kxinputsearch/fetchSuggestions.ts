/*
 * Collects the first rows of a provider that match a text, and checks after each block whether the
 * caller still wants them.
 */
import type { DataProvider, Item } from '../../providers/contract.ts';
import { FilterFactory } from '../../providers/filter/filterFactory.ts';
import { blocksOf, itemsOf } from '../../providers/iteration.ts';

/** More of them nobody reads. */
const highestCount = 12;

/** Undefined as soon as nobody wants the answer any more. */
export async function fetchSuggestions(
  provider: DataProvider,
  text: string,
  isWanted: () => boolean,
): Promise<readonly Item[] | undefined> {
  // An empty text means no filter, so the provider's first rows are suggested.
  const filterCriterion = text ? FilterFactory.getFilter({ filterDef: { text } }) : undefined;
  const found: Item[] = [];
  for await (const block of blocksOf(provider, { size: highestCount, filterCriterion })) {
    if (!isWanted()) return undefined;
    found.push(...itemsOf(block));
    if (found.length >= highestCount) break;
  }
  // Whole blocks are added, so there may be too many rows: two blocks of 8 make 16, of which 12
  // are returned.
  return found.slice(0, highestCount);
}
