import { equals } from '../../kernel/keyUtils.ts';
import type { Item } from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import { itemsOf } from '../iteration.ts';
import { KeyMap } from '../keys/keyMap.ts';

export interface Edit<Row = unknown> {
  readonly operation: 'add' | 'update' | 'remove';
  readonly item: Item<unknown, Row>;
  /** Why its last submission failed. */
  readonly error?: unknown;
}

/** Of one row. While an edit is submitted, the row may be edited again. */
interface RowEdits<Row> {
  readonly unsubmitted?: Edit<Row> | undefined;
  readonly submitting?: Edit<Row> | undefined;
  /** Whether that has succeeded. It is kept until the provider reports it. */
  readonly isSubmitted?: boolean;
  /** Whether the provider has other rows since the submission began, which may show what came of it. */
  readonly isRefreshed?: boolean;
  /** An added row as the provider has reported it. It keeps its place until rows are read again. */
  readonly reported?: Item<unknown, Row> | undefined;
}

/** Two edits of one row as one; undefined when nothing is left of them. */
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

/** Undefined when the row is removed. */
function itemOf<Row>({ unsubmitted, submitting, reported }: RowEdits<Row>): Item<unknown, Row> | undefined {
  const edit = unsubmitted ?? submitting;
  if (!edit) return reported;
  return edit.operation === 'remove' ? undefined : edit.item;
}

function withKey<Row>(edit: Edit<Row>, key: unknown): Edit<Row> {
  const { data, metadata } = edit.item;
  return { ...edit, item: { data, metadata: { ...metadata, key } } };
}

/** The edits of rows, in their order, until the provider of the rows reports them. */
export class EditBuffer<Row> {
  #rows = new KeyMap<unknown, RowEdits<Row>>();
  /** The keys that added rows had here, by those that they got when they were submitted. */
  readonly #formerKeys = new KeyMap<unknown, unknown>();
  /** Rows that the provider has reported, and that may turn out to be added ones under their new keys. */
  readonly #unclaimed = new KeyMap<unknown, Item<unknown, Row>>();
  #version = 0;

  /** Rises with every change. */
  get version(): number {
    return this.#version;
  }

  get isEmpty(): boolean {
    return this.#rows.size === 0;
  }

  /** Whether any edited row is still there. */
  get hasRows(): boolean {
    return [...this.#rows.values()].some((edits) => itemOf(edits) !== undefined);
  }

  get unsubmitted(): readonly Edit<Row>[] {
    return [...this.#rows.values()].flatMap(({ unsubmitted }) => unsubmitted ?? []);
  }

  /** Of rows that the provider may have lost. One that it is only about to get is not lost. */
  get unsubmittedInProvider(): readonly Edit<Row>[] {
    return [...this.#rows.values()].flatMap((edits) => {
      const { unsubmitted } = edits;
      return unsubmitted && unsubmitted.operation !== 'add' && isInProvider(edits) ? unsubmitted : [];
    });
  }

  /** A row whose last edit is still under way has to wait. */
  get submittable(): readonly Edit<Row>[] {
    return [...this.#rows.values()].flatMap(({ unsubmitted, submitting, isSubmitted }) =>
      unsubmitted && (!submitting || isSubmitted) ? unsubmitted : [],
    );
  }

  get added(): readonly Item<unknown, Row>[] {
    return [...this.#rows.values()].flatMap((edits) => (isAdded(edits) ? (itemOf(edits) ?? []) : []));
  }

  /** How many rows more there are than the provider has. */
  get surplus(): number {
    return [...this.#rows.values()].reduce(
      (surplus, edits) => surplus + Number(itemOf(edits) !== undefined) - Number(isInProvider(edits)),
      0,
    );
  }

  /** Undefined when the row has no edits; its item is undefined when it is removed. */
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

  /** Whether a row was added or removed of which the provider may never tell, since its rows hold the outcome already. */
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
   * Lets go of edits that the provider reports, and of those whose rows are gone. Returns the added rows among the reported
   * ones, as they were here.
   */
  settle({ remove, add, update }: MutationDetail<unknown, Row>): readonly Item<unknown, Row>[] {
    for (const key of remove?.keys ?? []) {
      if (add?.keys.has(key)) continue;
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

  /** Rows are read again: those that the provider has reported take the places that it gives them. */
  releaseReported(): void {
    for (const key of [...this.#rows.keys()]) this.#change(key, () => ({ reported: undefined }));
  }

  /** The provider has other rows now, which hold all that was submitted. */
  releaseSubmitted(): void {
    // What was edited since goes on under the new keys.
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
    const before = this.#rows.get(key) ?? {};
    const edits = { ...before, ...change(before) };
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
