import { Context } from '../../kernel/busy/context.ts';
import { Logger } from '../../kernel/logger.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { FilterFactory } from '../../providers/filter/filterFactory.ts';
import { blocksOf } from '../../providers/iteration.ts';
import { makeLiveRegion } from '../listbox/liveRegion.ts';
import type { FetchedCount, FilteringProvider } from './filteringProvider.ts';
import { filterRows } from './filteringTree.ts';
import { LovDropdown, type LovDropdownOptions } from './lovDropdown.ts';
import type { ValueItem } from './valueItem.ts';

export interface LovBaseOptions extends LovDropdownOptions {
  /** The field. Its ARIA attributes tell screen readers whether the list is open. */
  readonly input: HTMLElement;
  readonly canOpen: () => boolean;
  readonly getValue: () => unknown;
  readonly translate: (key: string, parameters?: object) => string;
}

const openClass = 'kx-listbox-dropdown-open';
const initialClass = 'kx-listbox-initial-open';

export type ArrowKey = 'ArrowDown' | 'ArrowUp';

/** Returns the match at an index, or the last one if there are fewer. */
async function findMatch(rows: DataProvider, text: string, index: number): Promise<ValueItem | null> {
  const provider = filterRows(rows);
  provider.setFilterCriterion(FilterFactory.getFilter({ filterDef: { text } }));
  for await (const _block of blocksOf(provider, {})) if (provider.leaves.length > index) break;
  const match = provider.leaves[index] ?? provider.leaves.at(-1);
  return match ? { key: match.metadata.key, data: match.data, metadata: match.metadata } : null;
}

/** Opens and closes the list of a select, and searches it for the typed text. */
export class AbstractLovBase {
  readonly dropdown: LovDropdown;
  readonly #liveRegion: HTMLElement;
  #rows: DataProvider | undefined;
  #provider: FilteringProvider | undefined;
  /** Last search text, so that the same text isn't searched for twice. Null while the list is closed. */
  #lastSearchText: string | null = null;
  #isOpen = false;
  /** The last query, until its rows have arrived. */
  #query: object | undefined;
  /** Arrow keys that the user has pressed since the last query began. They are meant for the rows that it finds. */
  #arrows: readonly ArrowKey[] = [];
  /** Whether the user has pressed Enter since then. The focus stays in the field. */
  #isChosen = false;

  constructor(private readonly options: LovBaseOptions) {
    const { component, idSuffix, input } = options;
    this.dropdown = new LovDropdown(options);
    this.#liveRegion = makeLiveRegion(idSuffix);
    component.append(this.#liveRegion);
    input.setAttribute('aria-controls', this.dropdown.resultsId);
  }

  /** Also true if the user has opened the list, but there is no data to show yet. */
  get isDropdownOpen(): boolean {
    return this.#isOpen;
  }

  /**
   * Sets the data of the list. Without a provider, the list isn't shown. If the user has already opened it, it appears
   * as soon as a provider is set.
   */
  setData(provider: DataProvider | undefined): void {
    this.#rows = provider;
    this.#provider = provider && filterRows(provider, this.dropdown.element);
    if (this.#provider) this.dropdown.setProvider(this.#provider);
    if (!this.#isOpen) return;
    if (!this.#provider) this.#collapse();
    else void this.#runQuery(this.#lastSearchText ?? '', { keepsRow: true });
  }

  /** Returns false if the list is already open or can't open. */
  openDropdown(): boolean {
    if (this.#isOpen || !this.options.canOpen()) return false;
    void this.updateResults('', true);
    return true;
  }

  closeDropdown(): void {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    this.#lastSearchText = null;
    this.options.component.classList.remove(openClass);
    this.#collapse();
  }

  #collapse(): void {
    this.options.input.ariaExpanded = 'false';
    this.dropdown.close();
  }

  /** Searches for a text. This opens the list if it is closed. */
  async updateResults(text: string, isInitial = false): Promise<void> {
    // Phone keyboards add a space after each word.
    const searchText = text.trim();
    if (!isInitial && searchText && searchText === this.#lastSearchText) return;
    this.#lastSearchText = searchText;
    await this.#runQuery(searchText, { isInitial });
  }

  /** Moves the focus from the field to the rows. If a search is running, waits for its rows. */
  focusRows(key: ArrowKey): void {
    this.#isChosen = false;
    if (this.#query) this.#arrows = [...this.#arrows, key];
    else this.dropdown.focusRows();
  }

  /** Returns the row that Enter chooses. */
  getValueItemForSelection(): ValueItem | null {
    return this.dropdown.isOpen ? this.dropdown.getValueItemForSelection() : null;
  }

  /**
   * If the rows for the typed text haven't arrived yet, returns the first one that will match, or the one that the user
   * has moved to with the arrow keys. The list may close in the meantime.
   */
  findComingMatch(): Promise<ValueItem | null> | undefined {
    const text = this.#lastSearchText;
    if (!text || !this.#query || !this.#rows) return undefined;
    this.#isChosen = true;
    // The first arrow key only moves the focus to the first match.
    const moves = this.#arrows.slice(1);
    const index = moves.reduce((at, key) => Math.max(0, at + (key === 'ArrowDown' ? 1 : -1)), 0);
    return findMatch(this.#rows, text, index);
  }

  /** Returns the first row that matches a text, also while the list is closed. */
  findFirstMatch(text: string): Promise<ValueItem | null> | undefined {
    return this.#rows && findMatch(this.#rows, text.trim(), 0);
  }

  async #runQuery(searchText: string, options: { isInitial?: boolean; keepsRow?: boolean }): Promise<void> {
    const { component, getValue } = this.options;
    const { element } = this.dropdown;
    this.#isOpen = true;
    component.classList.add(openClass);
    if (!this.#provider) return;
    this.#expand();
    element.classList.toggle(initialClass, options.isInitial === true);
    if (searchText && !this.#provider.getCapability('filter')?.textFilter) {
      Logger.error(
        'Select: DataProvider does not support text filter.  Filtering results in dropdown may not work correctly.',
      );
    }
    const release = Context.getContext(component).getBusyContext().addBusyState({ description: 'fetching data' });
    const query = {};
    this.#query = query;
    this.#arrows = [];
    this.#isChosen = false;
    try {
      const found = await this.dropdown.renderResults(searchText, getValue(), options);
      if (!found || !this.#isOpen) return;
      element.classList.remove(initialClass);
      this.#liveRegion.textContent = this.#describe(found);
      if (this.#arrows.length > 0 && !this.#isChosen && found.count > 0) this.dropdown.focusRows(this.#arrows.slice(1));
    } catch (reason) {
      Logger.warn('Select: renderResults promise was rejected: %o', reason);
    } finally {
      if (query === this.#query) this.#query = undefined;
      release();
    }
  }

  #expand(): void {
    if (this.dropdown.isOpen) return;
    this.dropdown.open();
    this.options.input.ariaExpanded = 'true';
  }

  #describe({ count, done }: FetchedCount): string {
    const { translate } = this.options;
    // After a failure, the list announces its own message.
    if (count === 0) return done ? translate('noMatchesFound') : '';
    return translate(done ? 'multipleMatchesFound' : 'nOrMoreMatchesFound', { num: `${count}` });
  }
}
