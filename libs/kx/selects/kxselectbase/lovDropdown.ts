import { splitByMatch } from 'vdom-components/utils';
import type { ItemContext } from '../../collections/listview/options.ts';
import { Context } from '../../kernel/busy/context.ts';
import { FilterFactory } from '../../providers/filter/filterFactory.ts';
import { KeySetImpl } from '../../providers/keys/keySet.ts';
import { LatestAnswer } from '../listbox/latestAnswer.ts';
import { ListboxPopup, type ListboxPopupOptions } from '../listbox/listboxPopup.ts';
import type { FetchedCount, FilteringProvider } from './filteringProvider.ts';
import { isPlaceholder, type ValueItem } from './valueItem.ts';
import '../../collections/listview/listView.ts';
import '../../controls/highlight/highlight.css';

export interface LovDropdownOptions extends ListboxPopupOptions {
  readonly idSuffix: string;
  /** Draws the rows in place of their text. */
  readonly itemTemplate: Node | undefined;
  readonly getItemText: (item: ValueItem) => string;
  readonly choose: (item: ValueItem, event: Event) => void;
}

const noResultsClass = 'kx-listbox-searchselect-no-results';

/** Shows the rows that match, and tells which of them the user chooses. */
export class LovDropdown {
  readonly element = document.createElement('div');
  readonly #list = document.createElement('kx-list-view');
  readonly #popup: ListboxPopup;
  readonly #latest = new LatestAnswer();
  #provider: FilteringProvider | undefined;
  #searchText = '';

  constructor(private readonly options: LovDropdownOptions) {
    const { element } = this;
    const { idSuffix, isFullScreen, itemTemplate } = options;
    element.id = `lovDropdown_${idSuffix}`;
    element.className = 'kx-listbox-searchselect kx-listbox-select';
    element.role = 'presentation';
    element.dataset.kxContext = '';
    const list = this.#list;
    list.id = `kx-searchselect-results-${idSuffix}`;
    list.className = 'kx-select-results';
    list.dataset.kxInternal = '';
    list.dataset.kxBindingProvider = 'none';
    Object.assign(list, {
      selectionMode: 'single',
      drillMode: 'none',
      gridlines: { item: isFullScreen ? 'visible' : 'hidden' },
      // Whoever scrolls on wants to see the end.
      scrollPolicyOptions: { fetchSize: 25, maxCount: Number.MAX_SAFE_INTEGER },
    });
    list.addEventListener('kxItemAction', (event) => this.#handleAction(event));
    if (itemTemplate) list.append(itemTemplate.cloneNode(true));
    element.append(list);
    this.#popup = new ListboxPopup(element, options);
  }

  get isOpen(): boolean {
    return this.#popup.isOpen;
  }

  get list(): HTMLElement {
    return this.#list;
  }

  setProvider(provider: FilteringProvider): void {
    this.#provider = provider;
    const { itemTemplate } = this.options;
    const isTree = 'getChildDataProvider' in provider;
    const isLeaf = ({ leaf }: ItemContext) => leaf !== false;
    this.#list.setProperties({
      data: provider,
      item: {
        ...(!itemTemplate && { renderer: (row: ItemContext) => this.#drawRow(row) }),
        ...(isTree && { focusable: isLeaf, selectable: isLeaf }),
      },
    });
  }

  open(): void {
    this.element.classList.remove(noResultsClass);
    this.#popup.open();
  }

  close(): void {
    this.#latest.forget();
    this.#popup.close();
  }

  /** Shows what matches, and says how much that is; nothing when something else is looked for by then. */
  async renderResults(searchText: string, value: unknown, isInitial = false): Promise<FetchedCount | undefined> {
    const provider = this.#provider;
    const list = this.#list;
    const isLatest = this.#latest.ask();
    if (!provider) return undefined;
    this.#searchText = searchText;
    list.currentItem = null;
    list.selected = new KeySetImpl(isPlaceholder(value) ? [] : [value]);
    provider.setFilterCriterion(searchText ? FilterFactory.getFilter({ filterDef: { text: searchText } }) : null);
    await Context.getContext(this.element).getBusyContext().whenReady();
    if (!isLatest()) return undefined;
    const { fetchedCount } = provider;
    this.element.classList.toggle(noResultsClass, fetchedCount.count === 0);
    if (searchText) list.currentItem = provider.findFirstLeaf()?.metadata.key ?? null;
    else if (isInitial && !isPlaceholder(value)) list.scrollToItem({ key: value });
    if (this.isOpen) this.#popup.place();
    return fetchedCount;
  }

  /** The row that the Enter key takes: the first match, or the one to which the user moved. */
  getValueItemForSelection(): ValueItem | null {
    const { currentItem } = this.#list;
    const found = isPlaceholder(currentItem) ? undefined : this.#provider?.findFetched(currentItem);
    return found ? { key: found.metadata.key, data: found.data, metadata: found.metadata } : null;
  }

  /** Plain markup: with an element for each text, every letter that the user types would cost twice the time. */
  #drawRow({ key, data, metadata, leaf, parentElement }: ItemContext): void {
    const text = this.options.getItemText({ key, data, metadata });
    const row = document.createElement('span');
    const parts = splitByMatch(text, leaf === false ? '' : this.#searchText);
    row.className = 'kx-highlight-text';
    row.append(...parts.map((part, index) => (index % 2 === 1 ? mark(part) : part)));
    parentElement.append(row);
  }

  #handleAction(event: Event): void {
    // The list makes a row the current one before it tells of it.
    const item = this.getValueItemForSelection();
    const original = event instanceof CustomEvent && event.detail.originalEvent;
    if (item) this.options.choose(item, original instanceof Event ? original : event);
  }
}

function mark(text: string): HTMLElement {
  const element = document.createElement('mark');
  element.textContent = text;
  return element;
}
