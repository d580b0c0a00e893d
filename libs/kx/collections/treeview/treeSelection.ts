import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { isArrowDownKeyEvent, isArrowUpKeyEvent, isSpaceBarKeyEvent } from '../common/keyPredicates.ts';
import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';
import { fitToMode, selectOnly, selectRange, toggleSelected } from '../selection.ts';
import { type TreeNode, TreeSelectionComputer, type TreeSelectionState } from './selectionComputer.ts';
import { markRuns } from './treeForm.ts';
import { showInBox } from './treeItems.ts';

export type TreeSelectionMode = 'none' | 'single' | 'multiple' | 'leafOnly';

const several = { mode: 'multiple' } as const;
const one = { mode: 'single' } as const;

/** Which rows of a tree are selected, on the page and in the options. */
export class TreeSelection {
  /** Where a range begins: the row that the user meant last. */
  #anchor: ListItem | undefined;
  /** Only where leaves alone are selected, and once all of them are known. */
  #computer: TreeSelectionComputer | undefined;
  #state: TreeSelectionState | undefined;

  constructor(
    private readonly host: ListHost,
    private readonly getMode: () => TreeSelectionMode,
  ) {}

  get isEnabled(): boolean {
    return this.getMode() !== 'none';
  }

  get isMultiple(): boolean {
    return this.getMode() === 'multiple' || this.getMode() === 'leafOnly';
  }

  /** With the rows whose leaves are all selected. */
  get keys(): KeySet {
    return this.#state?.selected ?? this.#own;
  }

  get #own(): KeySet {
    return this.host.read('selected') ?? new KeySetImpl();
  }

  /** Does what a click, a tap or a key on a row means for the selection. */
  select(item: ListItem, event: MouseEvent | KeyboardEvent): void {
    if (!this.isEnabled || !item.isSelectable) return;
    const { keys } = this;
    const key = event instanceof KeyboardEvent ? event.key : '';
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    const isArrow = isArrowUpKeyEvent(key) || isArrowDownKeyEvent(key);
    const addsToOthers = isMetaKeyPressed(event) || isTouch || isArrow;
    if (this.isMultiple && event.shiftKey && !isArrow) {
      const order = this.host.items.shown.filter(({ isSelectable }) => isSelectable).map((each) => each.key);
      const range = { from: (this.#anchor ?? item).key, to: item.key, keepsOthers: isMetaKeyPressed(event) };
      this.#write(selectRange(keys, order, range, several), event, addsToOthers);
    } else if (this.isMultiple && addsToOthers) {
      this.#write(toggleSelected(keys, item.key, several), event, true);
    } else if ((isTouch || isSpaceBarKeyEvent(key)) && keys.has(item.key)) {
      this.#write(keys.clear(), event, addsToOthers);
    } else {
      this.#write(selectOnly(keys, item.key, one), event, addsToOthers);
    }
    this.#anchor = item;
  }

  /** Selects a row beside the others, or deselects it. */
  toggle(key: unknown, event: Event): void {
    this.#write(toggleSelected(this.keys, key, several), event, true);
  }

  selectAll(event: Event): void {
    this.#write(new AllKeySetImpl(), event, false);
  }

  clear(event: Event): void {
    this.#anchor = undefined;
    if (this.isEnabled) this.#write(this.keys.clear(), event, false);
  }

  /** Forgets rows that are gone. */
  remove(keys: readonly unknown[]): void {
    const { keys: selected } = this;
    if (this.getMode() !== 'leafOnly' && !selected.isAddAll()) this.#write(selected.delete(keys));
  }

  /** Called when other rows can be seen than before. A range starts over then. */
  handleOtherRows(): void {
    this.#anchor = undefined;
    markRuns(this.host.items.shown);
  }

  /**
   * Brings the selection in line with the mode and the rows. Where leaves alone are selected, these `nodes` tell which there are;
   * elsewhere each row stands for itself.
   */
  learn(nodes: readonly TreeNode[] | undefined, provider?: DataProvider): void {
    this.#computer = nodes && new TreeSelectionComputer(nodes, provider);
    this.#state = undefined;
    this.#write(this.fit(this.#own));
    this.show();
  }

  /** What the page selects by these keys. */
  fit(keys: KeySet): KeySet {
    if (this.getMode() === 'single') return fitToMode(keys, 'single');
    const computer = this.#computer;
    if (!computer) return keys;
    const leaves = keys.isAddAll() ? keys : keys.delete([...keys.values()].filter((key) => computer.isParent(key)));
    return computer.computeSelection(leaves).selectedLeaves;
  }

  /** Takes over what the page wrote into one of the two options. */
  follow(option: 'selected' | 'selection'): void {
    const keys = option === 'selected' ? this.#own : KeySetUtils.toKeySet(this.host.read('selection') ?? []);
    this.#tell(keys);
    this.#state = this.#computer?.computeSelection(keys);
    this.show();
  }

  show(): void {
    const mode = this.getMode();
    this.host.getForm().showSelectionMode(mode === 'leafOnly' ? 'multiple' : mode);
    this.showOn(this.host.items.all());
    markRuns(this.host.items.shown);
  }

  showOn(items: Iterable<ListItem>): void {
    const { isEnabled, keys } = this;
    const form = this.host.getForm();
    for (const item of items) {
      const isSelected = isEnabled && item.isSelectable ? keys.has(item.key) : null;
      form.showSelected(item, isSelected);
      showInBox(item, isSelected === true, this.#state?.partialParents.has(item.key) === true);
    }
  }

  /** Where leaves alone are selected, what a row adds or takes out depends on those selected before, if these `areKept`. */
  #write(keys: KeySet, event?: Event, areKept = false): void {
    const state = this.#computer?.computeSelection(keys, areKept ? this.keys : undefined);
    this.#tell(state?.selectedLeaves ?? keys, event);
    this.#state = state;
    if (event) this.show();
  }

  #tell(selected: KeySet, event?: Event): void {
    const selection = Object.assign(KeySetUtils.toArray(selected), selected.isAddAll() && { inverted: true });
    this.host.write({ selected, selection }, event);
  }
}
