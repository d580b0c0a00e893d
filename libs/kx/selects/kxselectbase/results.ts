import type { KeySet } from '../../providers/keys/keySet.ts';
import type { FilteringProvider } from './filteringProvider.ts';

/** What shows the rows of a select: the framework's list, or what the page makes of them. */
export interface Results {
  readonly element: HTMLElement;
  /** The row on which the Enter key acts. */
  currentKey: unknown;
  /** Settles once the rows can be shown; undefined where that is so from the start. */
  readonly ready: Promise<void> | undefined;
  setProvider(provider: FilteringProvider): void;
  /** Called before the provider is told what to look for. */
  prepare(searchText: string, selected: KeySet): void;
  scrollTo(key: unknown): void;
  focus(): void;
}
