/*
 * Puts a buffer of edits between consumers and another provider, and merges both on every kind of
 * read. Methods that change the buffer or handle a mutation follow one order: they take a snapshot
 * of what consumers know, change the buffer or the latest iteration, and then report the
 * difference. Events from the wrapped provider take the same path, which also settles edits that
 * have been saved. Where an event can't tell what happened to an edited row, the row is looked up
 * by key, and changes that arrive during the lookup are applied to its response.
 */
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { changesBetween, mutationOf } from '../array/changes.ts';
import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
  ProviderOptions,
} from '../contract.ts';
import type { AdditionPart, DataProviderEvents, MutationDetail, RefreshDetail } from '../events.ts';
import type { FilterOptions } from '../filter/definition.ts';
import { itemsOf } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { filterPart } from '../mutationParts.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { BufferedIteration } from './bufferedIteration.ts';
import { type Edit, EditBuffer } from './editBuffer.ts';
import { MergedRows } from './mergedRows.ts';
import { BufferingDataProviderSubmittableChangeEvent } from './submittableChangeEvent.ts';

export interface BufferingEvents<Row = unknown> extends DataProviderEvents<unknown, Row> {
  readonly submittableChange: BufferingDataProviderSubmittableChangeEvent<Row>;
}

export interface BufferingDataProviderOptions extends ProviderOptions, FilterOptions {}

export type SubmissionStatus = 'unsubmitted' | 'submitting' | 'submitted';

export interface SubmissionResult {
  readonly error?: unknown;
  readonly newKey?: unknown;
}

type Items<Row> = readonly Item<unknown, Row>[];

/** State that consumers know. Comparing it with a later state shows what has changed. */
interface ConsumerState<Row> {
  /**
   * Rows read by the latest iteration, or none without an iteration. Rows that aren't in here have
   * to be reported through the mutation passed to `#reportChanges`.
   */
  readonly items: Items<Row>;
  readonly submittable: readonly Edit<Row>[];
}

function partOf<Row>(items: Items<Row>) {
  return {
    keys: setOfKeys(items.map(({ metadata }) => metadata.key)),
    data: items.map(({ data }) => data),
    metadata: items.map(({ metadata }) => metadata),
  };
}

/**
 * Gives no position: there are no indexes, and no key names a following row. `shiftPart` therefore
 * returns such a part as it is.
 */
function additionOf<Row>(items: Items<Row>): AdditionPart<unknown, Row> {
  return { ...partOf(items), addBeforeKeys: items.map(() => null) };
}

/** Moves the positions of rows. Removes them if the distance is unknown. */
function shiftPart<Row>(
  part: AdditionPart<unknown, Row> | undefined,
  distance: number | undefined,
): AdditionPart<unknown, Row> | undefined {
  // If two rows were added and one was removed, the distance is 1, and a row at the provider's
  // index 7 is at index 8 for consumers.
  if (!part?.indexes) return part;
  const { indexes, ...unplaced } = part;
  return distance === undefined ? unplaced : { ...part, indexes: indexes.map((index) => index + distance) };
}

function itemsWith<Row>(edits: readonly Edit<Row>[], operation: Edit['operation']): Items<Row> {
  return edits.flatMap((edit) => (edit.operation === operation ? edit.item : []));
}

/** Listener without an effect. While it is registered, this provider is notified of changes. */
function ignoreEvent(): void {}

/**
 * Compares by identity, so a row whose content was changed in place counts as changed only if it
 * comes with another metadata object.
 */
function hasChanged(before: Item, after: Item): boolean {
  return before.data !== after.data || before.metadata !== after.metadata;
}

/**
 * Keeps edits of another provider's rows until the application submits them, and returns rows with these edits applied.
 * Added rows come first, or at their sorted position if rows are sorted.
 */
export class BufferingDataProvider<Row = unknown> extends ProviderWrapper<unknown, Row, BufferingEvents<Row>> {
  readonly #options: BufferingDataProviderOptions;
  readonly #edits = new EditBuffer<Row>();
  /** Latest iteration. Positions in events refer to its rows. */
  #latestIteration: BufferedIteration<Row> | undefined;
  #newRowCount = 0;
  /** The provider's changes during each lookup in progress. */
  readonly #changesDuringLookups = new Set<MutationDetail<unknown, Row>[]>();

  constructor(provider: DataProvider<unknown, Row>, options: BufferingDataProviderOptions = {}) {
    super(provider);
    this.#options = options;
  }

  /**
   * Options given to this provider take precedence over those of the wrapped one.
   */
  override get options(): BufferingDataProviderOptions {
    return { ...super.options, ...this.#options };
  }

  /** If the key is null, the row gets a temporary one until it's submitted. */
  addItem({ data, metadata }: Item<unknown, Row>): void {
    // The counter is never reset, so the temporary keys new-1, new-2 and so on aren't repeated
    // within this provider. Keys such as 0 or an empty string are kept.
    const item = { data, metadata: { ...metadata, key: metadata.key ?? `new-${++this.#newRowCount}` } };
    this.#edit('add', item, { add: additionOf([item]) });
  }

  updateItem(item: Item<unknown, Row>): void {
    this.#edit('update', item, { update: partOf([item]) });
  }

  removeItem(item: Item<unknown, Row>): void {
    this.#edit('remove', item, { remove: partOf([item]) });
  }

  getSubmittableItems(): readonly Edit<Row>[] {
    return this.#edits.submittable;
  }

  /**
   * Sets the progress of a submission. A failed edit is "unsubmitted" again. A successful one is "submitted", and an
   * added row can get another key.
   */
  setItemStatus(edit: Edit<Row>, status: SubmissionStatus, { error, newKey }: SubmissionResult = {}): void {
    const { item } = edit;
    const { key } = item.metadata;
    // Must be read before the buffer changes, or the comparison in `#reportChanges` would find no
    // difference.
    const previousState = this.#getConsumerState();
    if (status === 'submitting') this.#edits.beginSubmission(key);
    else if (status === 'submitted') this.#edits.endSubmission(key, newKey);
    else this.#edits.failSubmission(key, error);
    if (!this.#latestIteration) this.#edits.releaseReported();
    // If the row has moved to its new key, consumers must drop the old one. An iteration that has
    // read the row shows this by itself, so this removal matters for rows that it hasn't read.
    const isReplaced = newKey !== undefined && !this.#edits.find(key);
    this.#reportChanges(previousState, isReplaced ? { remove: partOf([item]) } : {});
    // Runs in the background, since callers don't wait for it. After an addition, the provider
    // knows the row by its new key, so that one is looked up.
    if (this.#edits.mayBeUnreported(key)) void this.#findOutcome(edit, newKey ?? key);
  }

  /** Discards the edit, so that the row has the provider's data again. */
  resetUnsubmittedItem(key: unknown): Promise<void> {
    return this.#reset(this.#edits.unsubmitted.filter(({ item }) => equals(item.metadata.key, key)));
  }

  resetAllUnsubmittedItems(): Promise<void> {
    return this.#reset(this.#edits.unsubmitted);
  }

  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row> {
    const blocks = super.fetchFirst(parameters);
    return {
      [Symbol.asyncIterator]: () => {
        // Edits are released before the iteration is created, so that it starts with the rows
        // merged in their final order. From then on, this iteration receives the events, and an
        // earlier one no longer does.
        this.#edits.releaseReported();
        this.#listenWhileEdited();
        this.#latestIteration = new BufferedIteration(
          blocks[Symbol.asyncIterator](),
          this.#edits,
          parameters,
          this.options,
        );
        return this.#latestIteration;
      },
    };
  }

  /** With edits, reads from the first row on, because the number of removed rows before the range is unknown. */
  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    if (this.#edits.isEmpty) return super.fetchByOffset(parameters);
    const { size = -1 } = parameters;
    const start = Math.max(0, parameters.offset);
    // Number of merged rows needed from the start. Offset 10 and size 15 need 25 rows. Without a
    // size, reading stops after the first block that reaches beyond the offset.
    const minCount = start + Math.max(1, size);
    let merged: MergedRows<Row> | undefined;
    let [offset, isOver] = [0, false];
    while (!isOver && (merged?.items.length ?? 0) < minCount) {
      // Asks for the whole range from the first row on, so one request is enough unless edits
      // remove rows. For offset 0 and size 10 with three removed rows, blocks at 0 and 10 are
      // read.
      const block = await super.fetchByOffset({ ...parameters, offset, size: size > 0 ? start + size : size });
      const { sortCriteria = parameters.sortCriteria } = block.fetchParameters;
      // Created after the first block, because the provider may report sort criteria of its own,
      // and edited rows have to be placed by the same order.
      merged ??= new MergedRows(this.#edits, { ...parameters, sortCriteria }, this.options);
      merged.append(block.results, block.done);
      offset += block.results.length;
      isOver = block.done;
      // An empty block that isn't marked as the last one would otherwise be requested again and
      // again at the same offset.
      if (block.results.length === 0) break;
    }
    const items = merged?.items ?? [];
    const end = size > 0 ? start + size : items.length;
    return { fetchParameters: parameters, results: items.slice(start, end), done: isOver && end >= items.length };
  }

  override async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    const keys = [...parameters.keys];
    // There are three cases. An edit with an item supplies the row, a key without an edit is
    // looked up in the provider, and a key whose edit has no item is in neither list, so the
    // result lacks it.
    const edited = keys.flatMap((key) => {
      const item = this.#edits.find(key)?.item;
      return item ? [[key, item] as const] : [];
    });
    const others = keys.filter((key) => !this.#edits.find(key));
    if (others.length === 0) return { fetchParameters: parameters, results: mapOfKeys(edited) };
    const { results } = await super.fetchByKeys({ ...parameters, keys: setOfKeys(others) });
    return { fetchParameters: parameters, results: mapOfKeys([...edited, ...results]) };
  }

  override async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    const keys = [...parameters.keys];
    const edited = keys.filter((key) => this.#edits.find(key)?.item);
    const others = keys.filter((key) => !this.#edits.find(key));
    if (others.length === 0) return { containsParameters: parameters, results: setOfKeys(edited) };
    const { results } = await super.containsKeys({ ...parameters, keys: setOfKeys(others) });
    return { containsParameters: parameters, results: setOfKeys([...edited, ...results]) };
  }

  override async getTotalSize(): Promise<number> {
    const size = await super.getTotalSize();
    // A negative size isn't a count. Adding a surplus of 2 to -1 would turn it into a plausible
    // but wrong size of 1.
    return size < 0 ? size : size + this.#edits.surplus;
  }

  override isEmpty(): 'yes' | 'no' | 'unknown' {
    if (this.#edits.hasRows) return 'no';
    const answer = super.isEmpty();
    // Edits may have removed every row that the provider has, so its "no" isn't certain any more.
    // Its other answers still hold, because the buffer adds no rows at this point.
    return answer === 'no' && !this.#edits.isEmpty ? 'unknown' : answer;
  }

  protected override follow(): () => void {
    const end = super.follow();
    // Without events, the iteration's rows would become outdated, so it is dropped when following
    // ends.
    return () => {
      end();
      this.#latestIteration = undefined;
    };
  }

  protected override onMutation(detail: MutationDetail<unknown, Row>): void {
    // Comes first, so that lookups in progress learn of the event whichever branch below handles
    // it.
    for (const changes of this.#changesDuringLookups) changes.push(detail);
    if (this.#edits.isEmpty) {
      // Without edits, the event is valid for consumers as it is, and just the iteration is given
      // up if it can't follow. With edits, its positions are needed, so the same failure leads to
      // a refresh below.
      if (this.#latestIteration?.applyEvent(detail) === false) this.#latestIteration = undefined;
      super.onMutation(detail);
      return;
    }
    const previousState = this.#getConsumerState();
    const replaced = this.#edits.settle(detail);
    if (this.#latestIteration?.applyEvent(detail) === false) {
      this.onRefresh(undefined);
      return;
    }
    if (!this.#latestIteration) {
      // Without an iteration, there are no positions to keep.
      this.#edits.releaseReported();
      // Reported on its own, before the provider's change. A saved row thus first leaves its place
      // among the added rows and then appears at the provider's position.
      if (replaced.length > 0) super.onMutation({ remove: partOf(replaced) });
    }
    this.#reportChanges(previousState, this.#withoutEditedRows(detail));
  }

  protected override onRefresh(detail: RefreshDetail | undefined): void {
    // Edits of rows that the provider should have may be obsolete after a refresh. Consumers are
    // notified once the lookup has ended, or at once if there is nothing to look up.
    const edits = this.#edits.unsubmittedInProvider;
    if (edits.length === 0) this.#refresh(detail);
    else void this.#findInProvider(edits).then(({ deleted }) => this.#refresh(detail, deleted));
  }

  #refresh(detail: RefreshDetail | undefined, removedItems: Items<Row> = []): void {
    const { submittable } = this.#getConsumerState();
    // Obsolete edits are dropped before the refresh is passed on, because listeners may read rows
    // immediately and should get the remaining edits applied.
    for (const { metadata } of removedItems) this.#edits.reset(metadata.key);
    this.#edits.releaseSubmitted();
    this.#latestIteration = undefined;
    super.onRefresh(detail);
    this.#reportSubmittable(submittable);
  }

  #edit(
    operation: Edit['operation'],
    { data, metadata }: Item<unknown, Row>,
    change: MutationDetail<unknown, Row>,
  ): void {
    const previousState = this.#getConsumerState();
    // Copies the metadata, so that a row that was changed in place is recognized as changed.
    this.#edits.put({ operation, item: { data, metadata: { ...metadata } } });
    this.#reportChanges(previousState, change);
  }

  /** Restores the rows immediately as they were read, then updates them with the provider's current data. */
  async #reset(edits: readonly Edit<Row>[]): Promise<void> {
    const previousState = this.#getConsumerState();
    for (const { item } of edits) this.#edits.reset(item.metadata.key);
    this.#reportChanges(previousState, { remove: partOf(itemsWith(edits, 'add')) });
    // The provider doesn't have added rows yet, so discarding them needs no lookup.
    const others = edits.filter(({ operation }) => operation !== 'add');
    if (others.length === 0) return;
    const { found, deleted } = await this.#findInProvider(others);
    // Takes a new snapshot, because rows and edits may have changed during the lookup and those
    // changes have been reported already.
    const stateBeforeUpdate = this.#getConsumerState();
    this.#latestIteration?.applyEvent({ remove: partOf(deleted), update: partOf([...found.values()]) });
    // For consumers, a row whose removal is discarded is an added row, while one whose update is
    // discarded is an updated row.
    const foundOf = (operation: Edit['operation']) =>
      itemsWith(others, operation).flatMap(({ metadata }) => found.get(metadata.key) ?? []);
    const mutation = { remove: partOf(deleted), add: additionOf(foundOf('remove')), update: partOf(foundOf('update')) };
    this.#reportChanges(stateBeforeUpdate, this.#withoutEditedRows(mutation));
  }

  /** Checks the result of a submitted edit, since the provider may never send an event about it. */
  async #findOutcome({ operation, item }: Edit<Row>, key: unknown): Promise<void> {
    const { found, deleted } = await this.#findInProvider([
      { operation, item: { ...item, metadata: { ...item.metadata, key } } },
    ]);
    // Checked again, since the provider may have reported the edit during the lookup. Otherwise
    // the result is handled as if the provider had sent the event itself.
    if (!this.#edits.mayBeUnreported(item.metadata.key)) return;
    if (operation === 'add' && found.size > 0) this.onMutation({ add: additionOf([...found.values()]) });
    if (operation === 'remove' && deleted.length > 0) this.onMutation({ remove: partOf(deleted) });
  }

  async #findInProvider(edits: readonly Edit<Row>[]) {
    const items = edits.map(({ item }) => item);
    const { keys } = partOf(items);
    const changes: MutationDetail<unknown, Row>[] = [];
    this.#changesDuringLookups.add(changes);
    try {
      // Asks the wrapped provider directly, because this class's own method would answer with the
      // edited rows.
      const { results } = await this.provider.fetchByKeys({ keys });
      const found = new KeyMap([...results]);
      // The response may be older than these changes. Repeating the request could go on forever.
      for (const { remove, add, update } of changes) {
        // Within one change, removals are applied before additions, so a row that is removed and
        // added again by the same event counts as found.
        for (const key of remove?.keys ?? []) found.delete(key);
        for (const { data = [], metadata = [] } of [add ?? {}, update ?? {}]) {
          for (const item of itemsOf({ data, metadata }))
            if (keys.has(item.metadata.key)) found.set(item.metadata.key, item);
        }
      }
      return { found, deleted: items.filter(({ metadata }) => !found.has(metadata.key)) };
    } catch (error) {
      Logger.error('Failed to check whether edited rows still exist:', error);
      // Nothing is found and nothing is deleted, so a failed lookup doesn't discard any edit.
      return { found: new KeyMap<unknown, Item<unknown, Row>>(), deleted: [] };
    } finally {
      this.#changesDuringLookups.delete(changes);
    }
  }

  /**
   * Consumers see the edited version of these rows, so the provider's changes to them would be
   * misleading.
   */
  #withoutEditedRows({ remove, add, update }: MutationDetail<unknown, Row>): MutationDetail<unknown, Row> {
    const isUnedited = (key: unknown) => !this.#edits.find(key);
    return {
      remove: filterPart(remove, isUnedited),
      add: filterPart(add, isUnedited),
      update: filterPart(update, isUnedited),
    };
  }

  #getConsumerState(): ConsumerState<Row> {
    return { items: this.#latestIteration?.items ?? [], submittable: this.#edits.submittable };
  }

  /**
   * Reports how the rows of the latest iteration have changed, and the changes in `mutation` to rows that the iteration
   * hasn't read.
   */
  #reportChanges({ items, submittable }: ConsumerState<Row>, mutation: MutationDetail<unknown, Row>): void {
    const current = this.#getConsumerState().items;
    const detail = mutationOf(changesBetween(items, current, hasChanged));
    if (detail) this.#dispatchMutation(detail);
    else super.onRefresh(undefined);

    // Starts with all keys of the mutation and takes out those that the iteration had before or
    // has now. The comparison above covers those, and they would be reported twice otherwise.
    const unreadKeys = new KeyAwareSet(Object.values(mutation).flatMap((part) => [...(part?.keys ?? [])]));
    for (const { metadata } of unreadKeys.size > 0 ? [...items, ...current] : []) unreadKeys.delete(metadata.key);
    const isUnread = (key: unknown) => unreadKeys.has(key);
    // Distance between the provider's positions and those with edits. Without an iteration,
    // positions are passed on unchanged if the edits keep them, and left out otherwise.
    const surplus = this.#latestIteration?.surplus ?? (this.#edits.keepsPositions ? 0 : undefined);
    this.#dispatchMutation({
      remove: shiftPart(filterPart(mutation.remove, isUnread), surplus),
      add: shiftPart(filterPart(mutation.add, isUnread), surplus),
      update: shiftPart(filterPart(mutation.update, isUnread), surplus),
    });
    this.#reportSubmittable(submittable);
  }

  #dispatchMutation(detail: MutationDetail<unknown, Row>): void {
    if (detail.remove ?? detail.add ?? detail.update) super.onMutation(detail);
  }

  /**
   * Listens while there are edits, even if nobody else does, because edits are discarded when the provider reports them
   * as saved.
   */
  #listenWhileEdited(): void {
    // Adding and removing refer to the same function, so repeated calls with or without edits end
    // in the right state.
    if (this.#edits.isEmpty) this.removeEventListener('mutate', ignoreEvent);
    else this.addEventListener('mutate', ignoreEvent);
  }

  #reportSubmittable(before: readonly Edit<Row>[]): void {
    this.#listenWhileEdited();
    const { submittable } = this.#edits;
    // Compares the edits by identity and order, so replacing an edit counts as a change even if
    // the number stays the same.
    const isSame = submittable.length === before.length && submittable.every((edit, index) => edit === before[index]);
    if (!isSame) this.dispatchEvent(new BufferingDataProviderSubmittableChangeEvent(submittable));
  }
}

_registerLegacyNamespaceProp('BufferingDataProvider', BufferingDataProvider);
