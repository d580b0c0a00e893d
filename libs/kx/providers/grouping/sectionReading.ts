import { Deferred } from '../../kernel/deferred.ts';
import { applyMutationToRead } from '../applyMutation.ts';
import { mutationOf } from '../array/changes.ts';
import { treeChangesBetween } from '../array/treeChanges.ts';
import type { FetchListIterator, FetchListParameters, Item } from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import { itemsOf } from '../iteration.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { type LateItem, type SectionKey, SectionTree } from './sectionTree.ts';
import type { GroupRow, SectionPath } from './strategies.ts';

export type RenderSection<Section> = (key: SectionKey, path: SectionPath) => Section;

/** Called after each block. `lateRows` are new rows in sections that had seemed complete. */
export type OnRead<Entry> = (lateRows: MutationDetail<unknown, Entry> | undefined) => void;

type Outcome = 'read' | 'nothing' | 'abandoned';

/** Reads the rows of a provider on demand, and groups them into sections. */
export class SectionReading<Row, Section> {
  readonly parameters: FetchListParameters;
  readonly #blocks: FetchListIterator<unknown, Row>;
  readonly #groupRow: GroupRow<Row>;
  readonly #renderSection: RenderSection<Section>;
  readonly #onRead: OnRead<Row | Section>;
  #rows: Item<unknown, Row>[] = [];
  /** Section of each row, by row key. A row stays in its section when it changes. */
  readonly #paths = new KeyMap<unknown, SectionPath>();
  readonly #sections = new Map<SectionKey, Item<unknown, Row | Section>>();
  #tree = this.#createTree();
  #isOver = false;
  #pendingRead: Promise<Outcome> | undefined;
  readonly #workAfterRead: (() => void)[] = [];
  #isAbandoned = false;
  readonly #abandonment = new Deferred<Outcome>();

  constructor(
    blocks: FetchListIterator<unknown, Row>,
    parameters: FetchListParameters,
    groupRow: GroupRow<Row>,
    renderSection: RenderSection<Section>,
    onRead: OnRead<Row | Section>,
  ) {
    this.#blocks = blocks;
    this.parameters = parameters;
    this.#groupRow = groupRow;
    this.#renderSection = renderSection;
    this.#onRead = onRead;
  }

  get tree(): SectionTree<Row | Section> {
    return this.#tree;
  }

  /** Whether no more rows are expected in the section, or at the top level if the key is null. */
  isComplete(key: SectionKey | null): boolean {
    const level = this.#tree.levels.get(key);
    return this.#isOver || !level || !this.#tree.isOpen(level);
  }

  findSection(key: unknown): Item<unknown, Row | Section> | undefined {
    return typeof key === 'string' && this.#tree.levels.has(key) ? this.#sections.get(key) : undefined;
  }

  /** Callers that need more rows at the same time wait for the same block. */
  readMore(): Promise<Outcome> {
    this.#pendingRead ??= Promise.race([this.#readBlock(), this.#abandonment.promise]).finally(() => {
      this.#pendingRead = undefined;
      for (const work of this.#workAfterRead.splice(0)) work();
    });
    return this.#pendingRead;
  }

  /** Delays work on an event until the pending block has arrived, since its rows may be older than the event. */
  doBetweenBlocks(work: () => void): void {
    if (this.#pendingRead) this.#workAfterRead.push(work);
    else work();
  }

  /** Ends pending reads. Returns whether there were any. */
  abandon(): boolean {
    this.#isAbandoned = true;
    this.#abandonment.resolve('abandoned');
    return this.#pendingRead !== undefined;
  }

  /**
   * Translates an event about rows into a change of the tree. Returns undefined if the event doesn't contain enough
   * data.
   */
  applyEvent(detail: MutationDetail<unknown, Row>): MutationDetail<unknown, Row | Section> | undefined {
    const rows = applyMutationToRead(this.#rows, detail, this.#isOver);
    if (!rows) return undefined;
    for (const part of [detail.remove, detail.add]) for (const key of part?.keys ?? []) this.#paths.delete(key);
    const previousTree = this.#tree;
    this.#rows = [...rows];
    this.#tree = this.#createTree();
    for (const row of rows) this.#add(row);
    return mutationOf(treeChangesBetween(previousTree, this.#tree, (old, current) => old !== current));
  }

  async #readBlock(): Promise<Outcome> {
    if (this.#isAbandoned) return 'abandoned';
    const { value, done } = await this.#blocks.next();
    if (this.#isAbandoned) return 'abandoned';
    const rows = itemsOf(value);
    this.#isOver = done;
    const lateRows = rows.flatMap((row) => {
      this.#rows.push(row);
      return this.#add(row) ?? [];
    });
    this.#onRead(lateRows.length > 0 ? mutationOf({ removed: [], added: lateRows, updated: [] }) : undefined);
    return rows.length > 0 || done ? 'read' : 'nothing';
  }

  #add(row: Item<unknown, Row>): LateItem<Row | Section> | undefined {
    const { key } = row.metadata;
    const path = this.#paths.get(key) ?? this.#groupRow(row.data);
    this.#paths.set(key, path);
    return this.#tree.add(row, path);
  }

  #createTree(): SectionTree<Row | Section> {
    return new SectionTree((key, path) => {
      const section = this.#sections.get(key) ?? { data: this.#renderSection(key, path), metadata: { key } };
      this.#sections.set(key, section);
      return section;
    });
  }
}
