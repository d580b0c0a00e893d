import type { KeySet } from '../../providers/keys/keySet.ts';
import type { FilteringProvider } from './filteringProvider.ts';

/** Shows the rows of a select, in a `kx-list-view` or with the application's template. */
export interface Results {
  readonly element: HTMLElement;
  /** Key of the row that Enter chooses. */
  currentKey: unknown;
  /** Settles when the rows can be shown. Undefined if that is possible immediately. */
  readonly ready: Promise<void> | undefined;
  setProvider(provider: FilteringProvider): void;
  /** Called before the provider's filter is set. */
  prepare(searchText: string, selected: KeySet): void;
  scrollTo(key: unknown): void;
  focus(): void;
}
