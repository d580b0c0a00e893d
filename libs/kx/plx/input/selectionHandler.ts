import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { Id, Peer } from '../component/contract.ts';

export type SelectionType = 's' | 'm';

/** Stores the selected items of a component, in the order in which they were selected. */
export class SelectionHandler {
  static readonly TYPE_SINGLE = 's';
  static readonly TYPE_MULTIPLE = 'm';

  readonly #type: SelectionType;
  #selected: Set<Peer> = new Set();
  /**
   * IDs that the application has selected, but whose items aren't selectable or drawn: for example, because they're in
   * a hidden category or outside the visible range.
   */
  #undrawnIds: readonly Id[] = [];

  constructor(type: SelectionType = SelectionHandler.TYPE_SINGLE) {
    this.#type = type;
  }

  getType(): SelectionType {
    return this.#type;
  }

  /** Only counts items that are drawn. */
  getSelectedCount(): number {
    return this.#selected.size;
  }

  getSelection(): Peer[] {
    return [...this.#selected];
  }

  getSelectedIds(): Id[] {
    return [...this.#selected].map((peer) => peer.getId?.()).concat(this.#undrawnIds);
  }

  /** Applies the application's selection. If users can select only one item, the first one counts. */
  processInitialSelections(ids: readonly Id[] | undefined, peers: readonly Peer[] | undefined): void {
    this.clearSelection(true);
    if (!ids || !peers) return;
    const allowedIds = this.#type === SelectionHandler.TYPE_MULTIPLE ? ids : ids.slice(0, 1);
    const [found, missingIds] = this.#find(allowedIds, peers);
    for (const peer of found) this.#add(peer, true);
    this.#undrawnIds = missingIds;
  }

  /**
   * Selects all items that were selected before the marquee, and those inside it. Called for every move, so it must not
   * touch items that don't change.
   */
  processMarquee(before: readonly Id[], peers: readonly Peer[], inside: readonly Peer[]): void {
    const [found, missingIds] = this.#find(before, peers);
    const selectable = inside.filter((peer) => !peer.isUnrelatedToSelection?.() && peer.isSelectable?.() !== false);
    const newSelection = new Set([...found, ...selectable]);
    for (const peer of this.#selected) if (!newSelection.has(peer)) peer.setSelected?.(false);
    for (const peer of newSelection) if (!this.#selected.has(peer)) peer.setSelected?.(true);
    this.#selected = newSelection;
    this.#undrawnIds = missingIds;
  }

  /** Also returns the IDs for which there is no item. */
  #find(ids: readonly Id[], peers: readonly Peer[]): readonly [found: readonly Peer[], missing: readonly Id[]] {
    const found = new KeyMap<Id, Peer | undefined>(ids.map((id) => [id, undefined]));
    let missingCount = found.size;
    for (const peer of peers) {
      if (missingCount === 0) break;
      const id = peer.getId?.();
      if (!peer.isSelectable?.() || !found.has(id) || found.get(id)) continue;
      found.set(id, peer);
      missingCount--;
    }
    return [
      [...found.values()].filter((peer) => peer !== undefined),
      [...found].filter(([, peer]) => !peer).map(([id]) => id),
    ];
  }

  /**
   * Returns whether the selection has changed. A click outside all items clears it, unless the user is adding to it.
   */
  processClick(peer: Peer | undefined, isAdding: boolean): boolean {
    if (peer?.isUnrelatedToSelection?.()) return false;
    const isAddingToMany = isAdding && this.#type === SelectionHandler.TYPE_MULTIPLE;
    if (!peer?.isSelectable?.()) return !isAddingToMany && this.clearSelection();
    if (peer.isSelected?.()) return isAdding && this.#remove(peer);
    if (!isAddingToMany) this.clearSelection();
    return this.#add(peer);
  }

  /** Selects all items inside a marquee. */
  processGroupSelection(peers: readonly Peer[], isAdding: boolean): void {
    if (!isAdding) this.clearSelection();
    for (const peer of peers) if (!peer.isUnrelatedToSelection?.()) this.#add(peer);
  }

  processMouseOver(peer: Peer | undefined): void {
    if (peer?.isSelectable?.()) peer.showHoverEffect?.();
  }

  processMouseOut(peer: Peer | undefined): void {
    if (peer?.isSelectable?.()) peer.hideHoverEffect?.();
  }

  /** Returns whether anything was selected. */
  clearSelection(isInitial?: boolean): boolean {
    const hadSelection = this.#selected.size > 0 || this.#undrawnIds.length > 0;
    const deselected = [...this.#selected].reverse();
    this.#selected.clear();
    this.#undrawnIds = [];
    for (const peer of deselected) peer.setSelected?.(false, isInitial);
    return hadSelection;
  }

  #add(peer: Peer, isInitial?: boolean): boolean {
    if (peer.isSelected?.() || this.#selected.has(peer) || peer.isSelectable?.() === false) return false;
    this.#selected.add(peer);
    peer.setSelected?.(true, isInitial);
    return true;
  }

  #remove(peer: Peer): boolean {
    this.#selected.delete(peer);
    peer.setSelected?.(false);
    return true;
  }
}
