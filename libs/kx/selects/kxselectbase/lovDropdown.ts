import { Context } from '../../kernel/busy/context.ts';
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { FilterFactory } from '../../providers/filter/filterFactory.ts';
import { KeySetImpl } from '../../providers/keys/keySet.ts';
import { ListboxPopup, type ListboxPopupOptions } from '../listbox/listboxPopup.ts';
import type { FetchedCount, FilteringProvider } from './filteringProvider.ts';
import { ListResults, type ListResultsOptions } from './listResults.ts';
import type { Results } from './results.ts';
import { TemplateResults } from './templateResults.ts';
import { isPlaceholder, type ValueItem } from './valueItem.ts';

export interface LovDropdownOptions extends ListboxPopupOptions, ListResultsOptions {
  /** Renders all rows, instead of a `kx-list-view`. */
  readonly collectionTemplate: Element | undefined;
  readonly choose: (item: ValueItem, event: Event) => void;
}

const noResultsClass = 'kx-listbox-searchselect-no-results';

/** Shows the matching rows, and reports the one that the user chooses. ("LOV" means "list of values".) */
export class LovDropdown {
  readonly element = document.createElement('div');
  readonly #results: Results;
  readonly #popup: ListboxPopup;
  readonly #latest = new LatestRequest();
  #provider: FilteringProvider | undefined;

  constructor(private readonly options: LovDropdownOptions) {
    const { element } = this;
    element.id = `lovDropdown_${options.idSuffix}`;
    element.className = 'kx-listbox-searchselect kx-listbox-select';
    element.role = 'presentation';
    element.dataset.kxContext = '';
    this.#results = this.#makeResults();
    element.append(this.#results.element);
    this.#popup = new ListboxPopup(element, options);
  }

  get isOpen(): boolean {
    return this.#popup.isOpen;
  }

  /** Id of the element that shows the rows. */
  get resultsId(): string {
    return this.#results.element.id;
  }

  setProvider(provider: FilteringProvider): void {
    this.#provider = provider;
    this.#results.setProvider(provider);
  }

  open(): void {
    this.element.classList.remove(noResultsClass);
    this.#popup.open();
  }

  close(): void {
    this.#latest.invalidate();
    this.#popup.close();
  }

  /** Moves the focus from the field to the rows, and then on with further keys that the user has already pressed. */
  focusRows(keys: readonly string[] = []): void {
    this.#results.focus();
    for (const key of keys) {
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    }
  }

  /**
   * Shows the matching rows, and returns how many there are. Undefined if a newer search has replaced this one. With
   * `keepsRow`, the current row stays if it's still there.
   */
  async renderResults(
    searchText: string,
    value: unknown,
    { isInitial = false, keepsRow = false } = {},
  ): Promise<FetchedCount | undefined> {
    const provider = this.#provider;
    const results = this.#results;
    const isLatest = this.#latest.start();
    if (!provider) return undefined;
    if (results.ready) await results.ready;
    if (!isLatest()) return undefined;
    if (!keepsRow) results.currentKey = null;
    results.prepare(searchText, new KeySetImpl(isPlaceholder(value) ? [] : [value]));
    provider.setFilterCriterion(searchText ? FilterFactory.getFilter({ filterDef: { text: searchText } }) : null);
    await Context.getContext(this.element).getBusyContext().whenReady();
    if (!isLatest()) return undefined;
    const { fetchedCount } = provider;
    this.element.classList.toggle(noResultsClass, fetchedCount.count === 0);
    const hasRow = keepsRow && this.#findItem(results.currentKey) !== null;
    if (searchText && !hasRow) results.currentKey = provider.leaves[0]?.metadata.key ?? null;
    else if (isInitial && !isPlaceholder(value)) results.scrollTo(value);
    if (this.isOpen) this.#popup.updatePlace();
    return fetchedCount;
  }

  /** Returns the row that Enter chooses: the first match, or the row that the user moved to. */
  getValueItemForSelection(): ValueItem | null {
    return this.#findItem(this.#results.currentKey);
  }

  #findItem(key: unknown): ValueItem | null {
    const found = isPlaceholder(key) ? undefined : this.#provider?.findFetched(key);
    return found ? { key: found.metadata.key, data: found.data, metadata: found.metadata } : null;
  }

  #makeResults(): Results {
    const { component, idSuffix, collectionTemplate: template } = this.options;
    if (template) {
      const onChoose = (event: Event, key: unknown) => this.#choose(event, this.#findItem(key));
      return new TemplateResults({ component, idSuffix, template, onChoose });
    }
    const results = new ListResults(this.options);
    results.element.addEventListener('kxItemAction', (event) => {
      if (event instanceof CustomEvent) this.#choose(event, event.detail.context);
    });
    return results;
  }

  #choose(event: Event, item: ValueItem | null): void {
    const originalEvent = event instanceof CustomEvent && event.detail.originalEvent;
    if (item) this.options.choose(item, originalEvent instanceof Event ? originalEvent : event);
  }
}
