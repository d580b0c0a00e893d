import { rememberItems } from '../../../kernel/dom/clickPressedItem.ts';
import { findUsedNode, isInUse, isTypingIn, whenLeft } from '../../../kernel/dom/isFormFieldTarget.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import { Logger } from '../../../kernel/logger.ts';
import { mutationOf } from '../../../providers/array/changes.ts';
import { type TreeLevels, treeChangesBetween } from '../../../providers/array/treeChanges.ts';
import type { DataProvider, Item, TreeDataProvider } from '../../../providers/contract.ts';
import type { AdditionPart, MutationDetail } from '../../../providers/events.ts';
import { fetchAll } from '../../../providers/iteration.ts';
import { KeyAwareSet } from '../../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { filterPart } from '../../../providers/mutationParts.ts';
import { ProviderEvents } from '../../common/providerEvents.ts';
import { holdTypedField } from '../../common/typedField.ts';
import { untilAborted } from '../../common/untilAborted.ts';
import { Level } from '../level.ts';
import type { ListItem } from '../listItems.ts';
import type { ContentHandler, ContentOwner, EndLoading } from './contentHandler.ts';

const treeOf = (entries: Iterable<readonly [unknown, { readonly items: readonly Item[] }]>): TreeLevels<unknown> => {
  const levels = new KeyMap(entries);
  const rows = [...levels.values()].flatMap(({ items }) => items);
  return { levels, items: new KeyAwareSet(rows.map(({ metadata }) => metadata.key)) };
};

/**
 * Shows the rows of a tree data provider. Loads the top level immediately, and the children of a row when the user
 * expands it.
 */
export class TreeDataProviderContentHandler implements ContentHandler {
  readonly isHierarchical = true;
  readonly hasMore = false;
  readonly #clientId = Symbol('list view');
  readonly #events: ProviderEvents;
  readonly #top: Level;
  /** Levels of the groups that were expanded, by group key. */
  readonly #levels = new KeyMap<unknown, Level>();
  /** Keys of groups whose rows changed while they were being fetched. */
  readonly #outdated = new KeyAwareSet<unknown>();
  /** Keys of groups that have lost their last row. */
  readonly #emptied = new KeyAwareSet<unknown>();
  #hasFailed = false;
  /** Whether the shown rows are still those of the previous data. */
  #hasAdopted = false;
  /** Aborted when all rows are fetched again, or are no longer needed. */
  #fetchAbort = new AbortController();

  constructor(
    readonly provider: TreeDataProvider,
    private readonly owner: ContentOwner,
  ) {
    this.#top = this.#makeLevel(owner.host.list);
    this.#events = new ProviderEvents(provider, {
      // Fetches all rows again if the last fetch has failed. Otherwise the list would show only the added rows.
      apply: (detail) => (this.#hasFailed ? this.#refresh() : this.#apply(detail)),
      refresh: (detail) => {
        if (detail?.keys) this.#refreshGroups(detail.keys);
        else void this.#updateOrRefresh();
      },
      check: () => void this.#reloadAll(),
    });
  }

  get isReady(): boolean {
    return !this.#events.isHeld;
  }

  isGroup({ metadata }: Item): boolean {
    const { key } = metadata;
    return !this.#emptied.has(key) && this.provider.getChildDataProvider(key) !== null;
  }

  start(): void {
    if (isTypingIn(this.owner.host.list)) this.#adoptRows();
    void this.#fetchTop();
  }

  checkViewport(): void {}

  async expand(group: ListItem): Promise<boolean> {
    if (!group.children) return false;
    if (this.#levels.get(group.key)?.list === group.children) return true;
    const hideLoading = this.owner.showLoadingIn(group.children);
    const level = this.#makeLevel(group.children, group);
    try {
      const provider = this.provider.getChildDataProvider(group.key);
      this.#outdated.delete(group.key);
      this.#levels.delete(group.key);
      if (!provider || !(await this.#fetch(provider, level, hideLoading))) return false;
      this.owner.handleRendered();
      // Shows the rows first, because they may be refreshed faster than they arrive.
      if (this.#outdated.delete(group.key)) void this.#reloadAll(true);
      return true;
    } catch (reason) {
      Logger.error('Failed to load the rows of a group:', reason);
      this.owner.showFailureOf(group);
      return false;
    } finally {
      hideLoading();
    }
  }

  destroy(): void {
    this.#fetchAbort.abort();
    this.#events.destroy();
  }

  async #fetchTop(): Promise<void> {
    this.#hasFailed = false;
    const hideLoading = this.owner.showLoading();
    try {
      if (await this.#fetch(this.provider, this.#top, hideLoading)) this.owner.handleRendered();
    } catch (reason) {
      hideLoading();
      Logger.error('Failed to load the rows of a list:', reason);
      this.#hasFailed = true;
      this.owner.showFailure(() => this.#refresh());
    } finally {
      hideLoading();
    }
  }

  /**
   * Returns whether the rows are in place. False if they are no longer needed, for example because all rows are fetched
   * again.
   */
  async #fetch(provider: DataProvider, level: Level, hideLoading: EndLoading): Promise<boolean> {
    const { signal } = this.#fetchAbort;
    const release = this.#events.hold();
    const end = this.owner.host.tasks.begin('fetching rows');
    try {
      const fetched = Promise.all([fetchAll(provider, { clientId: this.#clientId }), this.owner.prepare()]);
      const [rows] = (await untilAborted(fetched, signal)) ?? [];
      if (!rows || signal.aborted || !this.#isCurrent(level)) return false;
      hideLoading(true);
      // The user may have begun to type while the rows were being fetched.
      if (!level.parent && this.#isTyping && (await this.#reloadAll(true))) return true;
      if (!level.parent) this.#forgetGroups();
      this.#removeFromOldGroups(rows, level);
      level.replace(this.owner.getRowsToShow?.(rows, level.list) ?? rows);
      // Pending changes are applied next, and affect this level too.
      if (level.parent) this.#levels.set(level.parent.key, level);
      return true;
    } catch (reason) {
      if (signal.aborted) return false;
      throw reason;
    } finally {
      release();
      end();
    }
  }

  /** A group may have been removed or redrawn while its rows were being fetched. */
  #isCurrent({ parent, list }: Level): boolean {
    return !parent || this.owner.host.items.get(parent.key)?.children === list;
  }

  /** Removes rows from the groups they have left. They were moved to this level while its rows were being fetched. */
  #removeFromOldGroups(rows: readonly Item[], target: Level): void {
    const { items } = this.owner.host;
    for (const { metadata } of rows) {
      const { key } = metadata;
      const movedItem = this.#events.wasRemoved(key) ? items.get(key) : undefined;
      if (!movedItem || movedItem.parent === target.parent) continue;
      const keys = new KeyAwareSet([key]);
      const level = movedItem.parent ? this.#levels.get(movedItem.parent.key) : this.#top;
      level?.apply({ remove: { keys } }, true, keys);
    }
  }

  /** Fetches all rows again. While the user is typing in a row, the rows are updated instead of replaced. */
  async #updateOrRefresh(): Promise<void> {
    if (!this.#isTyping || !(await this.#reloadAll(true))) this.#refresh();
  }

  get #isTyping(): boolean {
    return this.#top.rows.length > 0 && isTypingIn(this.owner.host.list);
  }

  /**
   * Reads all shown rows again, and moves them to their current places. With `isRefresh`, redraws all of them. Returns
   * false if they couldn't be read.
   */
  async #reloadAll(isRefresh = false): Promise<boolean> {
    const { signal } = this.#fetchAbort;
    const release = this.#events.hold();
    const end = this.owner.host.tasks.begin('reloading moved rows');
    try {
      const levels = new KeyMap<unknown, Level>([[null, this.#top], ...this.#levels]);
      const read = [...levels.keys()].map(async (key) => {
        const provider = key === null ? this.provider : this.provider.getChildDataProvider(key);
        return [key, { items: provider ? await fetchAll(provider, { clientId: this.#clientId }) : [] }] as const;
      });
      const after = treeOf(await Promise.all(read));
      const before = treeOf([...levels].map(([key, { rows }]) => [key, { items: rows }]));
      const changes = treeChangesBetween(before, after, isRefresh ? () => true : undefined);
      const detail = signal.aborted ? undefined : mutationOf(changes);
      if (detail) this.#apply(detail, isRefresh);
      return true;
    } catch (reason) {
      Logger.info('Failed to reload moved rows:', reason);
      return signal.aborted;
    } finally {
      release();
      end();
    }
  }

  /** Takes over the rows of the previous data, because the user may be typing in one that the new data has, too. */
  #adoptRows(): void {
    this.#top.adopt();
    for (const { parent } of this.owner.host.items.all()) {
      if (!parent?.children || this.#levels.has(parent.key)) continue;
      const level = this.#makeLevel(parent.children, parent);
      level.adopt();
      this.#levels.set(parent.key, level);
    }
    this.#hasAdopted = true;
  }

  #makeLevel(list: HTMLElement, parent?: ListItem): Level {
    return new Level(this.owner.maker, list, parent, (row) => this.isGroup(row));
  }

  #refresh(): void {
    this.#fetchAbort.abort();
    this.#fetchAbort = new AbortController();
    this.#events.dropPending();
    this.owner.handleRefresh();
    void this.#fetchTop();
  }

  #forgetGroups(): void {
    this.#hasAdopted = false;
    this.#levels.clear();
    this.#emptied.clear();
  }

  /** Fetches the rows of some groups again, if these are expanded. */
  #refreshGroups(keys: Iterable<unknown>): void {
    for (const key of keys) {
      const group = this.owner.host.items.get(key);
      const level = this.#levels.get(key);
      if (!level) this.#outdated.add(key);
      if (!group || !level) continue;
      this.#levels.delete(key);
      level.replace([]);
      this.owner.reopen(group);
    }
  }

  #apply(originalDetail: MutationDetail, isRefresh = false): void {
    // A row that moves to a closed group won't be among the shown ones anymore.
    rememberItems(this.owner.host.list);
    const detail = this.#holdUsedRow(originalDetail);
    const parentKeys = new KeyAwareSet(detail.add?.parentKeys);
    for (const key of parentKeys) this.#emptied.delete(key);
    // Starts with the deepest levels, because redrawing a row may remove its children.
    const parts = [...this.#levels]
      .map(([key, level]) => ({ key, level, part: this.#partsIn(detail, key) }))
      .toReversed();
    const top = this.#partsIn(detail, null);
    // Like all rows that aren't loaded, those that only the previous data had stay selected.
    const moved = new KeyAwareSet([
      ...this.#prepareMoves(detail),
      ...((this.#hasAdopted && detail.remove?.keys) || []),
    ]);
    this.#hasAdopted = false;
    // The row in which the user is typing may move to another group.
    const showTypedField = holdTypedField(this.owner.host.list);
    const emptied: unknown[] = [];
    for (const { key, level, part } of parts) {
      const group = this.owner.host.items.get(key);
      if (!group || !this.#isCurrent(level)) {
        this.#levels.delete(key);
        continue;
      }
      level.apply(part, true, moved, isRefresh);
      if (part.remove && level.rows.length === 0) emptied.push(key);
    }
    this.#top.apply(top, true, moved, isRefresh);
    // Rows that move to another group have now left their old one, so it can be drawn again.
    for (const key of emptied) this.#handleEmptied(key);
    for (const key of parentKeys) this.#makeGroup(key);
    showTypedField();
    this.owner.handleRendered();
  }

  /** Lets the user finish in a row that moves to a closed group. If the group is open, the row takes its field along. */
  #holdUsedRow(detail: MutationDetail): MutationDetail {
    const { remove, add } = detail;
    const { items, list } = this.owner.host;
    const usedRow = items.at(findUsedNode(list));
    const index = usedRow && add ? [...add.keys].findIndex((key) => equals(key, usedRow.key)) : -1;
    if (!remove || index < 0) return detail;
    const parentKey = add?.parentKeys?.[index];
    const level = this.#levels.get(parentKey);
    if (level && !level.list.checkVisibility()) {
      // Its rows are loaded again when the group is opened.
      this.#levels.delete(parentKey);
      level.replace([]);
    }
    return { ...detail, remove: { ...remove, transient: true } };
  }

  /**
   * Makes sure that rows which move to another group keep their state and their children. Returns the keys of all moved
   * rows.
   */
  #prepareMoves({ remove, add }: MutationDetail): ReadonlySet<unknown> {
    const { items } = this.owner.host;
    const removed = new KeyAwareSet(remove?.keys);
    const moved = new KeyAwareSet<unknown>();
    for (const [index, key] of [...(add?.keys ?? [])].entries()) {
      const item = items.get(key);
      // If a row leaves a group that is removed, the event lists only the group as removed.
      if (!item && !removed.has(key)) continue;
      moved.add(key);
      const parentKey = add?.parentKeys?.[index] ?? null;
      const parent = parentKey === null ? undefined : items.get(parentKey);
      const isLoaded = parent?.children && this.#levels.get(parentKey)?.list === parent.children;
      if (item && (parentKey === null || isLoaded)) item.parent = parent;
    }
    return moved;
  }

  #handleEmptied(key: unknown): void {
    const group = this.owner.host.items.get(key);
    if (!group || !this.owner.handleEmptied || this.#levels.get(key)?.rows.length !== 0) return;
    if (group.children && isInUse(group.children)) {
      whenLeft(group.children, () => this.#handleEmptied(key));
      return;
    }
    this.#emptied.add(key);
    this.#levels.delete(key);
    this.owner.handleEmptied(group);
    this.#redraw(group);
  }

  /** Turns a row into a group when it gets its first child. */
  #makeGroup(key: unknown): void {
    const item = this.owner.host.items.get(key);
    if (!item) return;
    if (!item.children) this.#redraw(item);
    // The row had lost its last child, but is still drawn as a group because the user was typing in it.
    else if (!this.#levels.has(key)) this.owner.reopen(item);
  }

  #redraw({ key, parent }: ListItem): void {
    (parent ? this.#levels.get(parent.key) : this.#top)?.redraw(key);
  }

  /** Returns the part of an event that affects the children of one row, or the top level. */
  #partsIn({ remove, add, update }: MutationDetail, parentKey: unknown): MutationDetail {
    const { items } = this.owner.host;
    const take = (part: AdditionPart | null | undefined, isNew = false) =>
      filterPart(part, (key, index) => {
        const parentOfItem = isNew ? null : (items.get(key)?.parent?.key ?? null);
        return equals(part?.parentKeys ? (part.parentKeys[index] ?? null) : parentOfItem, parentKey);
      });
    return { remove: take(remove), add: take(add, true), update: take(update) };
  }
}
