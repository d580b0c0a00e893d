import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { isTapOnControl } from '../common/dataCollectionUtils.ts';
import { isArrowDownKeyEvent, isArrowUpKeyEvent, isSpaceBarKeyEvent } from '../common/keyPredicates.ts';
import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';
import { followOrder } from '../pressedOrder.ts';
import { fitToMode, selectOnly, selectRange, toggleSelected } from '../selection.ts';
import { type TreeNode, TreeSelectionComputer, type TreeSelectionState } from './selectionComputer.ts';
import { updateCheckbox } from './treeItems.ts';
import { markSelectedRuns } from './treePresentation.ts';

export type TreeSelectionMode = 'none' | 'single' | 'multiple' | 'leafOnly';

const multipleMode = { mode: 'multiple' } as const;
const singleMode = { mode: 'single' } as const;

/** Manages which rows of a tree are selected, in the document and in the options. */
export class TreeSelection {
  /**
   * Row that the user selected or deselected last, where the next range begins. Stored by key, because the row can be
   * redrawn.
   */
  #anchor: { readonly key: unknown } | undefined;
  /** Set in the mode "leafOnly" as soon as all rows are known. */
  #computer: TreeSelectionComputer | undefined;
  #state: TreeSelectionState | undefined;
  readonly #orderAt: (event?: Event) => readonly unknown[];

  constructor(
    private readonly host: ListHost,
    private readonly getMode: () => TreeSelectionMode,
    ended: AbortSignal,
  ) {
    const getOrder = () => host.items.shown.filter(({ isSelectable }) => isSelectable).map(({ key }) => key);
    this.#orderAt = followOrder(host.list, getOrder, ended);
  }

  get isEnabled(): boolean {
    return this.getMode() !== 'none';
  }

  get isMultiple(): boolean {
    return this.getMode() === 'multiple' || this.getMode() === 'leafOnly';
  }

  /** The selected keys, including parents whose leaves are all selected. */
  get keys(): KeySet {
    return this.#state?.selected ?? this.#selectedOption;
  }

  get #selectedOption(): KeySet {
    return this.host.read('selected') ?? new KeySetImpl();
  }

  /** Changes the selection after a click, a tap or a key on a row. */
  select(item: ListItem, event: MouseEvent | KeyboardEvent): void {
    const { keys } = this;
    const isOnControl = isTapOnControl(event, item.focusElement) && (this.isMultiple || keys.has(item.key));
    if (!this.isEnabled || !item.isSelectable || isOnControl) return;
    const key = event instanceof KeyboardEvent ? event.key : '';
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    const isArrow = isArrowUpKeyEvent(key) || isArrowDownKeyEvent(key);
    const addsToOthers = isMetaKeyPressed(event) || isTouch || isArrow;
    if (this.isMultiple && event.shiftKey && !isArrow) {
      const range = { from: (this.#anchor ?? item).key, to: item.key, keepsOthers: isMetaKeyPressed(event) };
      this.#write(selectRange(keys, this.#orderAt(event), range, multipleMode), event, addsToOthers);
    } else if (this.isMultiple && addsToOthers) {
      this.#write(toggleSelected(keys, item.key, multipleMode), event, true);
    } else if ((isTouch || isSpaceBarKeyEvent(key)) && keys.has(item.key)) {
      this.#write(keys.clear(), event, addsToOthers);
    } else {
      this.#write(selectOnly(keys, item.key, singleMode), event, addsToOthers);
    }
    this.#anchor = { key: item.key };
  }

  /** Selects a row in addition to the others, or deselects it. */
  toggle(key: unknown, event: Event): void {
    this.#anchor = { key };
    this.#write(toggleSelected(this.keys, key, multipleMode), event, true);
  }

  selectAll(event: Event): void {
    this.#write(new AllKeySetImpl(), event, false);
  }

  clear(event: Event): void {
    this.#anchor = undefined;
    if (this.isEnabled) this.#write(this.keys.clear(), event, false);
  }

  /** Deselects rows that were removed. */
  remove(keys: readonly unknown[]): void {
    const { keys: selected } = this;
    if (this.getMode() !== 'leafOnly' && !selected.isAddAll()) this.#write(selected.delete(keys));
  }

  /** Call this when the user expands or collapses a group, or the tree gets new data. */
  startNewRange(): void {
    this.#anchor = undefined;
  }

  /** Call this when rows become visible or hidden. */
  handleOtherRows(): void {
    markSelectedRuns(this.host.items.shown);
  }

  /**
   * Makes the selection comply with the mode and the rows. `nodes` contains the whole tree in the mode "leafOnly". In
   * other modes it's undefined, and each row is selected on its own.
   */
  adaptToRows(nodes: readonly TreeNode[] | undefined, provider?: DataProvider): void {
    this.#computer = nodes && new TreeSelectionComputer(nodes, provider);
    this.#state = undefined;
    this.#write(this.normalize(this.#selectedOption));
    this.updateAllItems();
  }

  /** Returns the selection that results when the application sets these keys. */
  normalize(keys: KeySet): KeySet {
    if (this.getMode() === 'single') return fitToMode(keys, 'single');
    const computer = this.#computer;
    if (!computer) return keys;
    const leaves = keys.isAddAll() ? keys : keys.delete([...keys.values()].filter((key) => computer.isParent(key)));
    return computer.computeSelection(leaves).selectedLeaves;
  }

  /** Applies one of the two options after the application has set it. */
  applyOption(option: 'selected' | 'selection'): void {
    const keys = option === 'selected' ? this.#selectedOption : KeySetUtils.toKeySet(this.host.read('selection') ?? []);
    this.#writeSelection(keys);
    this.#state = this.#computer?.computeSelection(keys);
    this.updateAllItems();
  }

  updateAllItems(): void {
    const mode = this.getMode();
    this.host.getPresentation().showSelectionMode(mode === 'leafOnly' ? 'multiple' : mode);
    this.updateItems(this.host.items.all());
    markSelectedRuns(this.host.items.shown);
  }

  updateItems(items: Iterable<ListItem>): void {
    const { isEnabled, keys } = this;
    const presentation = this.host.getPresentation();
    for (const item of items) {
      const isSelected = isEnabled && item.isSelectable ? keys.has(item.key) : null;
      presentation.showSelected(item, isSelected);
      updateCheckbox(item, isSelected === true, this.#state?.partialParents.has(item.key) === true);
    }
  }

  /**
   * Writes the selection. In the mode "leafOnly", `isChange` means that `keys` changes the previous selection instead
   * of replacing it.
   */
  #write(keys: KeySet, event?: Event, isChange = false): void {
    const state = this.#computer?.computeSelection(keys, isChange ? this.keys : undefined);
    this.#writeSelection(state?.selectedLeaves ?? keys, event);
    this.#state = state;
    if (event) this.updateAllItems();
  }

  #writeSelection(selected: KeySet, event?: Event): void {
    const selection = Object.assign(KeySetUtils.toArray(selected), selected.isAddAll() && { inverted: true });
    this.host.write({ selected, selection }, event);
  }
}
