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
import { untilAborted } from '../../common/untilAborted.ts';
import { Level } from '../level.ts';
import type { ListItem } from '../listItems.ts';
import type { ContentHandler, ContentOwner, EndLoading } from './contentHandler.ts';

const treeOf = (entries: Iterable<readonly [unknown, { readonly items: readonly Item[] }]>): TreeLevels<unknown> => {
  const levels = new KeyMap(entries);
  const rows = [...levels.values()].flatMap(({ items }) => items);
  return { levels, items: new KeyAwareSet(rows.map(({ metadata }) => metadata.key)) };
};

/** Shows the rows of a tree data provider: the top level at once, and what is below a row when the user opens it. */
export class TreeDataProviderContentHandler implements ContentHandler {
  readonly isHierarchical = true;
  readonly hasMore = false;
  readonly #clientId = Symbol('list view');
  readonly #events: ProviderEvents;
  readonly #top: Level;
  /** The groups that were opened, by their keys. */
  readonly #levels = new KeyMap<unknown, Level>();
  /** Groups whose rows changed while they were on their way. */
  readonly #outdated = new KeyAwareSet<unknown>();
  /** Rows that were groups until the last row below them went. */
  readonly #emptied = new KeyAwareSet<unknown>();
  #hasFailed = false;
  /** Aborted when all rows are fetched again. */
  #run = new AbortController();

  constructor(
    readonly provider: TreeDataProvider,
    private readonly owner: ContentOwner,
  ) {
    this.#top = this.#makeLevel(owner.host.list);
    this.#events = new ProviderEvents(provider, {
      // Without those that could not be loaded, other rows would be all that there is.
      apply: (detail) => (this.#hasFailed ? this.#refresh() : this.#apply(detail)),
      refresh: (detail) => {
        if (detail?.keys) this.#refreshGroups(detail.keys);
        else this.#refresh();
      },
      check: () => void this.#readAgain(),
    });
  }

  get isReady(): boolean {
    return !this.#events.isHeld;
  }

  start(): void {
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
      do {
        this.#outdated.delete(group.key);
        this.#levels.delete(group.key);
        if (!provider || !(await this.#fetch(provider, level, hideLoading))) return false;
      } while (this.#outdated.has(group.key));
      this.owner.handleRendered();
      return true;
    } catch (reason) {
      Logger.error('The rows of a group could not be loaded:', reason);
      this.owner.showFailureOf(group);
      return false;
    } finally {
      hideLoading();
    }
  }

  destroy(): void {
    this.#run.abort();
    this.#events.destroy();
  }

  async #fetchTop(): Promise<void> {
    this.#hasFailed = false;
    const hideLoading = this.owner.showLoading();
    try {
      if (await this.#fetch(this.provider, this.#top, hideLoading)) this.owner.handleRendered();
    } catch (reason) {
      hideLoading();
      Logger.error('The rows of a list could not be loaded:', reason);
      this.#hasFailed = true;
      this.owner.showFailure(() => this.#refresh());
    } finally {
      hideLoading();
    }
  }

  /** Returns whether the rows are in their places; not so when all rows are fetched again. */
  async #fetch(provider: DataProvider, level: Level, hideLoading: EndLoading): Promise<boolean> {
    const { signal } = this.#run;
    const release = this.#events.hold();
    const end = this.owner.host.tasks.begin('fetching rows');
    try {
      const fetched = Promise.all([fetchAll(provider, { clientId: this.#clientId }), this.owner.prepare()]);
      const [rows] = (await untilAborted(fetched, signal)) ?? [];
      if (!rows || signal.aborted || !this.#isOnShow(level)) return false;
      hideLoading(true);
      this.#letGo(rows, level);
      level.replace(this.owner.choose?.(rows, level.list) ?? rows);
      // Changes that waited are taken over next, and concern this level too.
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

  /** A group may have gone, or have been redrawn, while its rows were on their way. */
  #isOnShow({ parent, list }: Level): boolean {
    return !parent || this.owner.host.items.get(parent.key)?.children === list;
  }

  /** Rows that moved here while these were on their way still stand where they were. */
  #letGo(rows: readonly Item[], target: Level): void {
    const { items } = this.owner.host;
    for (const { metadata } of rows) {
      const { key } = metadata;
      const known = this.#events.hasGone(key) ? items.get(key) : undefined;
      if (!known || known.parent === target.parent) continue;
      const keys = new KeyAwareSet([key]);
      const level = known.parent ? this.#levels.get(known.parent.key) : this.#top;
      level?.apply({ remove: { keys } }, true, keys);
    }
  }

  /** Reads all rows on show once more and takes over how they stand. They stay where they are until then. */
  async #readAgain(): Promise<void> {
    const { signal } = this.#run;
    const release = this.#events.hold();
    const end = this.owner.host.tasks.begin('reading rows that moved');
    try {
      const levels = new KeyMap<unknown, Level>([[null, this.#top], ...this.#levels]);
      const read = [...levels.keys()].map(async (key) => {
        const provider = key === null ? this.provider : this.provider.getChildDataProvider(key);
        return [key, { items: provider ? await fetchAll(provider, { clientId: this.#clientId }) : [] }] as const;
      });
      const after = treeOf(await Promise.all(read));
      const before = treeOf([...levels].map(([key, { rows }]) => [key, { items: rows }]));
      const detail = signal.aborted ? undefined : mutationOf(treeChangesBetween(before, after));
      if (detail) this.#apply(detail);
    } catch (reason) {
      Logger.info('Rows that moved could not be read again:', reason);
    } finally {
      release();
      end();
    }
  }

  #makeLevel(list: HTMLElement, parent?: ListItem): Level {
    return new Level(this.owner.maker, list, parent, (row) => this.#isGroup(row));
  }

  #isGroup({ metadata }: Item): boolean {
    const { key } = metadata;
    return !this.#emptied.has(key) && this.provider.getChildDataProvider(key) !== null;
  }

  #refresh(): void {
    this.#run.abort();
    this.#run = new AbortController();
    this.#events.forget();
    this.#levels.clear();
    this.#emptied.clear();
    this.owner.handleRefresh();
    void this.#fetchTop();
  }

  /** Fetches the rows below some groups again, as far as they are open. */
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

  #apply(detail: MutationDetail): void {
    const parentKeys = new KeyAwareSet(detail.add?.parentKeys);
    for (const key of parentKeys) this.#emptied.delete(key);
    // From below, since a row that is redrawn may lose those below it.
    const parts = [...this.#levels]
      .map(([key, level]) => ({ key, level, part: this.#partsIn(detail, key) }))
      .toReversed();
    const top = this.#partsIn(detail, null);
    const moved = this.#takeAlong(detail);
    for (const { key, level, part } of parts) {
      const group = this.owner.host.items.get(key);
      if (!group || !this.#isOnShow(level)) {
        this.#levels.delete(key);
        continue;
      }
      level.apply(part, true, moved);
      if (part.remove && level.rows.length === 0) this.#handleEmptied(group);
    }
    this.#top.apply(top, true, moved);
    for (const key of parentKeys) this.#makeGroup(key);
    this.owner.handleRendered();
  }

  /** Rows that go to another group keep their state, and the rows below them. Returns the keys of all rows that move. */
  #takeAlong({ remove, add }: MutationDetail): ReadonlySet<unknown> {
    const { items } = this.owner.host;
    const removed = new KeyAwareSet(remove?.keys);
    const moved = new KeyAwareSet<unknown>();
    for (const [index, key] of [...(add?.keys ?? [])].entries()) {
      const item = items.get(key);
      // Those that go from a group that is removed are not named by themselves.
      if (!item && !removed.has(key)) continue;
      moved.add(key);
      const parentKey = add?.parentKeys?.[index] ?? null;
      const parent = parentKey === null ? undefined : items.get(parentKey);
      const isOpened = parent?.children && this.#levels.get(parentKey)?.list === parent.children;
      if (item && (parentKey === null || isOpened)) item.parent = parent;
    }
    return moved;
  }

  #handleEmptied(group: ListItem): void {
    if (!this.owner.handleEmptied) return;
    this.#emptied.add(group.key);
    this.#levels.delete(group.key);
    this.owner.handleEmptied(group);
    this.#redraw(group);
  }

  /** A row that got its first row below has to show that. */
  #makeGroup(key: unknown): void {
    const item = this.owner.host.items.get(key);
    if (item && !item.children) this.#redraw(item);
  }

  #redraw({ key, parent }: ListItem): void {
    (parent ? this.#levels.get(parent.key) : this.#top)?.redraw(key);
  }

  /** What an event tells of the rows below one. */
  #partsIn({ remove, add, update }: MutationDetail, parentKey: unknown): MutationDetail {
    const { items } = this.owner.host;
    const take = (part: AdditionPart | null | undefined, isNew = false) =>
      filterPart(part, (key, index) => {
        const known = isNew ? null : (items.get(key)?.parent?.key ?? null);
        return equals(part?.parentKeys ? (part.parentKeys[index] ?? null) : known, parentKey);
      });
    return { remove: take(remove), add: take(add, true), update: take(update) };
  }
}
