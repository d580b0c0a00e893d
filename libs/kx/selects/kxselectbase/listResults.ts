/*
 * Adapts a list view element to the interface through which LovDropdown shows rows. The element is
 * configured once, on construction, and setProvider then gives it the data and, if there is no
 * item template, a function that draws rows. The search text is kept here between prepare and the
 * drawing of rows, which marks the matching parts. The current row and the selection are held by
 * the element itself.
 */
import { splitByMatch } from 'vdom-components/utils';
import type { ItemContext } from '../../collections/listview/listViewOptions.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { FilteringProvider } from './filteringProvider.ts';
import type { Results } from './results.ts';
import type { ValueItem } from './valueItem.ts';
import '../../collections/listview/listView.ts';
import '../../controls/highlight/highlight.css';

export interface ListResultsOptions {
  readonly idSuffix: string;
  readonly isFullScreen: boolean;
  /** Renders each row. If undefined, the list shows the text of the row. */
  readonly itemTemplate: Node | undefined;
  readonly getItemText: (item: ValueItem) => string;
}

/** Shows the rows in a `kx-list-view`. */
export class ListResults implements Results {
  readonly element = document.createElement('kx-list-view');
  readonly ready = undefined;
  #searchText = '';

  constructor(private readonly options: ListResultsOptions) {
    const { element } = this;
    const { idSuffix, isFullScreen, itemTemplate } = options;
    element.id = `kx-searchselect-results-${idSuffix}`;
    element.className = 'kx-select-results';
    element.dataset.kxInternal = '';
    element.dataset.kxBindingProvider = 'none';
    Object.assign(element, {
      selectionMode: 'single',
      drillMode: 'none',
      gridlines: { item: isFullScreen ? 'visible' : 'hidden' },
      // No limit, so that users can scroll to the end.
      scrollPolicyOptions: { fetchSize: 25, maxCount: Number.MAX_SAFE_INTEGER },
    });
    // A deep copy, because appending the node itself would take it out of the place where it is
    // now.
    if (itemTemplate) element.append(itemTemplate.cloneNode(true));
  }

  get currentKey(): unknown {
    return this.element.currentItem;
  }

  set currentKey(key: unknown) {
    this.element.currentItem = key;
  }

  setProvider(provider: FilteringProvider): void {
    const isTree = 'getChildDataProvider' in provider;
    // Only an explicit false marks a group, so a row whose leaf is undefined can still be chosen.
    const isLeaf = ({ leaf }: ItemContext) => leaf !== false;
    this.element.setProperties({
      data: provider,
      item: {
        ...(!this.options.itemTemplate && { renderer: (row: ItemContext) => this.#drawRow(row) }),
        ...(isTree && { focusable: isLeaf, selectable: isLeaf }),
      },
    });
  }

  prepare(searchText: string, selected: KeySet): void {
    // Must be set before the new rows are drawn, or they would be marked for the previous search.
    this.#searchText = searchText;
    this.element.selected = selected;
  }

  scrollTo(key: unknown): void {
    this.element.scrollToItem({ key });
  }

  focus(): void {
    this.element.focus();
  }

  /** Uses plain elements. With a component for each text, every keystroke would take twice as long. */
  #drawRow({ key, data, metadata, leaf, parentElement }: ItemContext): void {
    const text = this.options.getItemText({ key, data, metadata });
    const row = document.createElement('span');
    // Groups aren't searched for the typed text, as they are included for their children and not
    // for their own text.
    const parts = splitByMatch(text, leaf === false ? '' : this.#searchText);
    row.className = 'kx-highlight-text';
    // Parts at odd indexes are the matches: of "Pine", "app" and "le", only "app" is marked. The
    // others are appended as strings, which become text nodes, so markup in them isn't parsed.
    row.append(...parts.map((part, index) => (index % 2 === 1 ? mark(part) : part)));
    parentElement.append(row);
  }
}

function mark(text: string): HTMLElement {
  const element = document.createElement('mark');
  element.textContent = text;
  return element;
}
