import { equals } from '../../kernel/keyUtils.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { followOrder } from '../pressedOrder.ts';
import { type SelectionRules, selectOnly, selectRange, toggleSelected } from '../selection.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

async function findRows(provider: DataProvider, keys: ReadonlySet<unknown>): Promise<{ has(key: unknown): boolean }> {
  if (provider.getCapability('fetchByKeys')?.implementation !== 'lookup') return new Set();
  try {
    return (await provider.fetchByKeys({ keys, scope: 'global' })).results;
  } catch {
    return new Set();
  }
}

/** Manages which items are selected, in the document and in the options. */
export class ListSelection {
  /** Item where the next range begins. */
  #rangeStart: ListItem | undefined;
  readonly #orderAt: (event?: Event) => readonly unknown[];

  constructor(
    private readonly host: ListHost,
    ended: AbortSignal,
  ) {
    const getOrder = () => host.items.shown.filter(({ isSelectable }) => isSelectable).map(({ key }) => key);
    this.#orderAt = followOrder(host.list, getOrder, ended);
  }

  get isEnabled(): boolean {
    return this.#rules.mode !== 'none';
  }

  get #rules(): SelectionRules {
    return {
      mode: this.host.read('selectionMode') ?? 'none',
      isRequired: this.host.read('selectionRequired') === true,
    };
  }

  get keys(): KeySet {
    return this.host.read('selected') ?? new KeySetImpl();
  }

  /** Key of the item where the next range begins. */
  get startKey(): unknown {
    return this.#rangeStart?.key;
  }

  selectOnly(item: ListItem, event?: Event): void {
    if (!item.isSelectable) return;
    this.#rangeStart = item;
    this.#write(selectOnly(this.keys, item.key, this.#rules), event);
  }

  /** Deselects a selected item. Selects any other item, in addition to the current selection or instead of it. */
  toggle(item: ListItem, keepsOthers: boolean, event?: Event): void {
    const { keys } = this;
    if (!item.isSelectable) return;
    if (!keepsOthers && !keys.has(item.key)) {
      this.selectOnly(item, event);
      return;
    }
    const next = toggleSelected(keys, item.key, this.#rules);
    this.#rangeStart = KeySetUtils.toArray(next).length > 0 ? item : undefined;
    this.#write(next, event);
  }

  /** Selects all items from the start of the range to this one. */
  extendTo(item: ListItem, event?: Event): void {
    this.#rangeStart ??= item;
    const range = { from: this.#rangeStart.key, to: item.key };
    this.#write(selectRange(this.keys, this.#orderAt(event), range, this.#rules), event);
  }

  /** Deselects rows that were removed. */
  remove(keys: readonly unknown[]): void {
    const { keys: selected } = this;
    if (!selected.isAddAll()) this.#write(selected.delete(keys));
  }

  /** Shows on some items whether they are selected. */
  updateItems(items: Iterable<ListItem>): void {
    const { isEnabled, keys } = this;
    const presentation = this.host.getPresentation();
    for (const item of items)
      presentation.showSelected(item, isEnabled && item.isSelectable ? keys.has(item.key) : null);
  }

  /** Shows on all items whether they are selected. */
  updateAllItems(): void {
    this.host.getPresentation().showSelectionMode(this.#rules.mode);
    this.updateItems(this.host.items.all());
  }

  /**
   * Makes the selection comply with its rules, as far as rows are shown. If there must be exactly one selected item,
   * uses the first suitable one.
   */
  enforceRules(): void {
    const { mode, isRequired } = this.#rules;
    if (mode === 'none') return;
    const { keys, host } = this;
    const isEmpty = !keys.isAddAll() && keys.values().size === 0;
    const isTooMuch = mode === 'single' && (keys.isAddAll() || keys.values().size > 1);
    if (isTooMuch || (isRequired && isEmpty)) {
      const first = host.items.shown.find((item) => item.isSelectable && (isEmpty || keys.has(item.key)));
      if (first) this.#write(selectOnly(keys, first.key, this.#rules));
    } else if (!keys.isAddAll() && !isEmpty) {
      const unselectable = [...keys.values()].filter((key) => host.items.get(key)?.isSelectable === false);
      this.#write(keys.delete(unselectable));
    }
    this.#writeFirst(this.keys);
  }

  /** If a selection is required, removes the keys of rows that neither the list nor the provider has. */
  async validate(provider: DataProvider): Promise<void> {
    const { host, keys } = this;
    if (!this.isEnabled || !this.#rules.isRequired || keys.isAddAll()) return;
    const keysWithoutItem = new Set([...keys.values()].filter((key) => !host.items.get(key)));
    if (keysWithoutItem.size === 0) return;
    const foundRows = await host.tasks.run('validating selection-required keys', () =>
      findRows(provider, keysWithoutItem),
    );
    this.#write(this.keys.delete([...keysWithoutItem].filter((key) => !foundRows.has(key) && !host.items.get(key))));
    this.enforceRules();
  }

  /** Applies one of the two options after the application has set it. */
  applyOption(option: 'selected' | 'selection'): void {
    const keys = option === 'selected' ? this.keys : KeySetUtils.toKeySet(this.host.read('selection') ?? []);
    if (this.#rangeStart && !keys.has(this.#rangeStart.key)) this.#rangeStart = undefined;
    this.#writeSelection(keys);
    this.updateAllItems();
    this.enforceRules();
  }

  #write(keys: KeySet, event?: Event): void {
    if (keys === this.keys || (event && !this.host.maySelect(keys, event))) return;
    this.#writeSelection(keys, event);
    this.updateItems(this.host.items.all());
  }

  #writeSelection(keys: KeySet, event?: Event): void {
    const list = KeySetUtils.toArray(keys);
    const items = list.map((key) => this.host.items.get(key)?.element ?? null);
    const selection = Object.assign(list, keys.isAddAll() && { inverted: true });
    this.host.write({ selected: keys, selection }, event, { items });
    this.#writeFirst(keys, event);
  }

  #writeFirst(keys: KeySet, event?: Event): void {
    const [key = null] = keys.isAddAll() ? [] : keys.values();
    const previous = this.host.read('firstSelectedItem');
    // The user may have clicked a row that has just left the list.
    const known = [this.host.items.get(key), this.#rangeStart, previous].find((row) => equals(row?.key, key));
    const data = known?.data ?? null;
    if (!equals(previous?.key, key) || previous?.data !== data) {
      this.host.write({ firstSelectedItem: { key, data } }, event);
    }
  }
}
