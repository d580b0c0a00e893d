import type { say } from '../../i18n/nearby.ts';
import type { KeyOf } from '../../i18n/translate.ts';

interface MapFacts {
  readonly isLocating: boolean;
  readonly hasMap: boolean;
  readonly isSearching: boolean;
  /** The map shows another area than the one that was searched. */
  readonly isElsewhere: boolean;
  readonly hasFailed: boolean;
  readonly hasTypes: boolean;
  /** Undefined before a search has ended. */
  readonly count: number | undefined;
}

/** What stands over the map: a text, or a way on. */
export interface Notice {
  readonly text?: KeyOf<typeof say>;
  readonly action?: 'searchView' | 'searchAgain';
  readonly isBusy?: true;
}

export function findNotice(facts: MapFacts): Notice | undefined {
  if (facts.isLocating) return { text: 'nearby.LOCATING', isBusy: true };
  if (!facts.hasMap) return undefined;
  if (facts.isSearching) return { text: 'nearby.LOOKING', isBusy: true };
  if (facts.isElsewhere) return { action: 'searchView' };
  if (!facts.hasTypes) return { text: 'nearby.NOTHING_CHOSEN' };
  if (facts.hasFailed) return { text: 'nearby.PART_FAILED', action: 'searchAgain' };
  return facts.count === 0 ? { text: 'nearby.NONE' } : undefined;
}
