import type { say } from '../../i18n/nearby.ts';
import type { KeyOf } from '../../i18n/translate.ts';

interface MapFacts {
  readonly isLocating: boolean;
  readonly hasMap: boolean;
  readonly isSearching: boolean;
  /** True when the map shows another area than the searched one. */
  readonly isOutsideSearchedArea: boolean;
  readonly hasFailed: boolean;
  readonly hasTypes: boolean;
  /** Number of found records. Undefined until a search is complete. */
  readonly count: number | undefined;
  /** True if the area contains more records than the search returns. */
  readonly isIncomplete: boolean;
}

/** A message or a button above the map. */
export interface Notice {
  readonly text?: KeyOf<typeof say>;
  readonly action?: 'searchView' | 'searchAgain';
  readonly isBusy?: true;
}

export function findNotice(facts: MapFacts): Notice | undefined {
  if (facts.isLocating) return { text: 'nearby.LOCATING', isBusy: true };
  if (!facts.hasMap) return undefined;
  if (facts.isSearching) return { text: 'nearby.LOOKING', isBusy: true };
  if (facts.isOutsideSearchedArea) return { action: 'searchView' };
  if (!facts.hasTypes) return { text: 'nearby.NOTHING_CHOSEN' };
  if (facts.hasFailed) return { text: 'nearby.PART_FAILED', action: 'searchAgain' };
  if (facts.isIncomplete) return { text: 'nearby.NEAREST' };
  return facts.count === 0 ? { text: 'nearby.NONE' } : undefined;
}
