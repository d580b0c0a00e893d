import { equals } from '../../kernel/keyUtils.ts';
import type { Item } from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import { itemsOf } from '../iteration.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { findRemovedKeys } from '../mutationParts.ts';

export interface Edit<Row = unknown> {
  readonly operation: 'add' | 'update' | 'remove';
  readonly item: Item<unknown, Row>;
  /** Reason why the last submission failed. */
  readonly error?: unknown;
}

/** Edits of one row. While one is being submitted, the row can be edited again. */
interface RowEdits<Row> {
  readonly unsubmitted?: Edit<Row> | undefined;
  readonly submitting?: Edit<Row> | undefined;
  /** True if the submission was successful. The edit is kept until the provider reports it. */
  readonly isSubmitted?: boolean;
  /** True if the provider's rows were refreshed after the submission began, so that they may contain its result. */
  readonly isRefreshed?: boolean;
  /** Added row as reported by the provider. It keeps its position until rows are read again. */
  readonly reported?: Item<unknown, Row> | undefined;
}

/** Combines two edits of a row. Returns undefined if they cancel each other out. */
function combine<Row>(earlier: Edit<Row> | undefined, later: Edit<Row>): Edit<Row> | undefined {
  if (!earlier) return later;
  if (earlier.operation === 'add') return later.operation === 'remove' ? undefined : { ...later, operation: 'add' };
  return later.operation === 'add' ? { ...later, operation: 'update' } : later;
}

function isAdded({ unsubmitted, submitting, reported }: RowEdits<unknown>): boolean {
  return unsubmitted?.operation === 'add' || submitting?.operation === 'add' || reported !== undefined;
}

function isInProvider({ unsubmitted, submitting, reported }: RowEdits<unknown>): boolean {
  return reported !== undefined || (submitting ?? unsubmitted)?.operation !== 'add';
}

/** Returns undefined if the row is removed. */
function itemOf<Row>({ unsubmitted, submitting, reported }: RowEdits<Row>): Item<unknown, Row> | undefined {
  const edit = unsubmitted ?? submitting;
  if (!edit) return reported;
  return edit.operation === 'remove' ? undefined : edit.item;
}

function withKey<Row>(edit: Edit<Row>, key: unknown): Edit<Row> {
  const { data, metadata } = edit.item;
  return { ...edit, item: { data, metadata: { ...metadata, key } } };
}

/** Keeps the edits in order until the provider reports the changed rows. */
export class EditBuffer<Row> {
  #rows = new KeyMap<unknown, RowEdits<Row>>();
  /** Temporary keys of added rows, by the keys that they got when they were submitted. */
  readonly #formerKeys = new KeyMap<unknown, unknown>();
  /** New rows reported by the provider. Some may be rows that were added here, and whose new keys aren't known yet. */
  readonly #unclaimed = new KeyMap<unknown, Item<unknown, Row>>();
  #version = 0;

  /** Increases with every change. */
  get version(): number {
    return this.#version;
  }

  get isEmpty(): boolean {
    return this.#rows.size === 0;
  }

  /** Whether any edited row still exists. */
  get hasRows(): boolean {
    return [...this.#rows.values()].some((edits) => itemOf(edits) !== undefined);
  }

  /** Whether all rows have the same positions as in the provider, because none was added or removed. */
  get keepsPositions(): boolean {
    return [...this.#rows.values()].every((edits) => isInProvider(edits) && itemOf(edits) !== undefined);
  }

  get unsubmitted(): readonly Edit<Row>[] {
    return [...this.#rows.values()].flatMap(({ unsubmitted }) => unsubmitted ?? []);
  }

  /** Edits of rows that the provider may have lost. Excludes rows that still have to be added to it. */
  get unsubmittedInProvider(): readonly Edit<Row>[] {
    return [...this.#rows.values()].flatMap((edits) => {
      const { unsubmitted } = edits;
      return unsubmitted && unsubmitted.operation !== 'add' && isInProvider(edits) ? unsubmitted : [];
    });
  }

  /** Excludes rows with an edit that is still being submitted. */
  get submittable(): readonly Edit<Row>[] {
    return [...this.#rows.values()].flatMap(({ unsubmitted, submitting, isSubmitted }) =>
      unsubmitted && (!submitting || isSubmitted) ? unsubmitted : [],
    );
  }

  get added(): readonly Item<unknown, Row>[] {
    return [...this.#rows.values()].flatMap((edits) => (isAdded(edits) ? (itemOf(edits) ?? []) : []));
  }

  /** Number of rows with edits applied, minus the number of rows in the provider. */
  get surplus(): number {
    return [...this.#rows.values()].reduce(
      (surplus, edits) => surplus + Number(itemOf(edits) !== undefined) - Number(isInProvider(edits)),
      0,
    );
  }

  /** Returns undefined if the row has no edits. `item` is undefined if the row is removed. */
  find(key: unknown): { readonly item: Item<unknown, Row> | undefined; readonly isAdded: boolean } | undefined {
    const edits = this.#rows.get(key);
    return edits && { item: itemOf(edits), isAdded: isAdded(edits) };
  }

  put(edit: Edit<Row>): void {
    this.#change(edit.item.metadata.key, ({ unsubmitted }) => ({ unsubmitted: combine(unsubmitted, edit) }));
  }

  reset(key: unknown): void {
    this.#change(key, () => ({ unsubmitted: undefined }));
  }

  beginSubmission(key: unknown): void {
    this.#change(key, ({ unsubmitted, submitting, isSubmitted }) => {
      if (!unsubmitted || (submitting && !isSubmitted)) return {};
      const edit = combine(submitting, unsubmitted) ?? unsubmitted;
      return { unsubmitted: undefined, submitting: edit, isSubmitted: false, isRefreshed: false };
    });
  }

  failSubmission(key: unknown, error: unknown): void {
    this.#change(key, ({ unsubmitted, submitting }) => {
      if (!submitting) return {};
      const edit = unsubmitted ? combine(submitting, unsubmitted) : submitting;
      return { unsubmitted: edit && { ...edit, error }, submitting: undefined };
    });
  }

  /**
   * Whether the provider may never report an added or removed row, because its refreshed rows already contain the
   * result.
   */
  mayBeUnreported(key: unknown): boolean {
    const { submitting, isSubmitted = false, isRefreshed = false } = this.#rows.get(key) ?? {};
    return submitting !== undefined && submitting.operation !== 'update' && isSubmitted && isRefreshed;
  }

  endSubmission(key: unknown, newKey: unknown = key): void {
    if (!this.#rows.get(key)?.submitting) return;
    this.#change(key, () => ({ isSubmitted: true }));
    if (equals(key, newKey)) return;
    this.#formerKeys.set(newKey, key);
    const reported = this.#unclaimed.get(newKey);
    if (reported) this.#settleAdded(reported);
  }

  /**
   * Discards edits that the provider reports as saved, and edits of rows that no longer exist. Returns the added rows
   * that were saved, with their former data and keys.
   */
  settle(detail: MutationDetail<unknown, Row>): readonly Item<unknown, Row>[] {
    const { add, update } = detail;
    for (const key of findRemovedKeys(detail)) {
      this.#change(key, ({ unsubmitted }) => ({
        unsubmitted: unsubmitted?.operation === 'add' ? unsubmitted : undefined,
        submitting: undefined,
        reported: undefined,
      }));
    }
    const added = itemsOf({ data: add?.data ?? [], metadata: add?.metadata ?? [] });
    const replaced = added.flatMap((item) => this.#settleAdded(item) ?? []);
    for (const item of itemsOf({ data: update?.data ?? [], metadata: update?.metadata ?? [] })) {
      this.#change(item.metadata.key, ({ submitting, reported }) => ({
        submitting: submitting?.operation === 'add' ? submitting : undefined,
        reported: reported && item,
      }));
    }
    return replaced;
  }

  /** Called when rows are read again. Reported rows move to their positions in the provider. */
  releaseReported(): void {
    for (const key of [...this.#rows.keys()]) this.#change(key, () => ({ reported: undefined }));
  }

  /** Called when the provider was refreshed, so that its rows contain all submitted edits. */
  releaseSubmitted(): void {
    // Later edits of added rows get the new keys.
    for (const [newKey, key] of [...this.#formerKeys]) {
      const { submitting, isSubmitted } = this.#rows.get(key) ?? {};
      if (submitting && isSubmitted) this.#settleAdded(withKey(submitting, newKey).item);
    }
    for (const [key, { isSubmitted }] of [...this.#rows]) {
      this.#change(key, () => (isSubmitted ? { submitting: undefined } : { isRefreshed: true }));
    }
    this.releaseReported();
  }

  #change(key: unknown, change: (edits: RowEdits<Row>) => RowEdits<Row>): void {
    const previousEdits = this.#rows.get(key) ?? {};
    const edits = { ...previousEdits, ...change(previousEdits) };
    if (edits.unsubmitted ?? edits.submitting ?? edits.reported) this.#rows.set(key, edits);
    else this.#rows.delete(key);
    this.#version++;
    if (!this.isEmpty) return;
    this.#formerKeys.clear();
    this.#unclaimed.clear();
  }

  #settleAdded(item: Item<unknown, Row>): Item<unknown, Row> | undefined {
    const { key } = item.metadata;
    const formerKey = this.#formerKeys.get(key) ?? key;
    const edits = this.#rows.get(formerKey);
    if (edits?.submitting?.operation !== 'add') {
      this.#unclaimed.set(key, item);
      return undefined;
    }
    this.#formerKeys.delete(key);
    const settled = { unsubmitted: edits.unsubmitted && withKey(edits.unsubmitted, key), reported: item };
    if (equals(key, formerKey)) this.#rows.set(key, settled);
    else this.#rows = new KeyMap([...this.#rows].map((entry) => (entry[1] === edits ? [key, settled] : entry)));
    this.#version++;
    return edits.submitting.item;
  }
}
