/*
 * Presents one section of a grouped tree as a provider of its own. It iterates over the reading it
 * was created with, which it shares with the tree, so iterating here can also fill other sections.
 * Lookups by key or offset iterate too, and only find entries directly inside this section. Events
 * come from the tree and are reduced to the changes in this section.
 */
import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  TreeDataProvider,
} from '../contract.ts';
import type { AdditionPart, MutationDetail } from '../events.ts';
import { findByKeys, findByOffset, findKeys } from '../iteration.ts';
import { filterPart } from '../mutationParts.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { SectionIteration } from './sectionIteration.ts';
import type { SectionReading } from './sectionReading.ts';
import type { SectionKey } from './sectionTree.ts';

/** Provides the rows of a section, or the sections inside it. */
export class SectionProvider<Row, Section>
  extends ProviderWrapper<unknown, Row | Section>
  implements TreeDataProvider<unknown, Row | Section>
{
  readonly #tree: TreeDataProvider<unknown, Row | Section>;
  readonly #reading: SectionReading<Row, Section>;
  readonly #key: SectionKey;

  constructor(tree: TreeDataProvider<unknown, Row | Section>, reading: SectionReading<Row, Section>, key: SectionKey) {
    super(tree);
    this.#tree = tree;
    this.#reading = reading;
    this.#key = key;
  }

  getChildDataProvider(key: unknown): DataProvider<unknown, Row | Section> | null {
    // Section keys contain the whole path, so the tree can find nested sections directly.
    return this.#tree.getChildDataProvider(key);
  }

  /** Ignores the filter, since the rows were filtered before they were grouped. */
  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row | Section> {
    const unfiltered = { ...parameters, filterCriterion: undefined };
    return { [Symbol.asyncIterator]: () => new SectionIteration(this.#reading, this.#key, unfiltered) };
  }

  override fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row | Section>> {
    return findByOffset(this, parameters);
  }

  override fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row | Section>> {
    return findByKeys(this, parameters);
  }

  override containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    return findKeys(this, parameters);
  }

  override async getTotalSize(): Promise<number> {
    // A section counts as complete once the last row read lies outside it: three rows in A
    // followed by one in B give A the size 3.
    return this.#reading.isComplete(this.#key) ? this.#size : -1;
  }

  override isEmpty(): 'yes' | 'no' {
    // A section enters the tree together with its first entry, so 'yes' means that the current
    // tree no longer contains it.
    return this.#size === 0 ? 'yes' : 'no';
  }

  protected override onMutation({ remove, add, update }: MutationDetail<unknown, Row | Section>): void {
    // `parentKeys` runs parallel to the keys of a part. Entries of nested sections have another
    // parent and are left out.
    const ownPart = <Part extends AdditionPart>(part: Part | null | undefined) =>
      filterPart(part, (_key, index) => part?.parentKeys?.[index] === this.#key);
    const detail = { remove: ownPart(remove), add: ownPart(add), update: ownPart(update) };
    if (detail.remove ?? detail.add ?? detail.update) super.onMutation(detail);
  }

  get #size(): number {
    return this.#reading.tree.levels.get(this.#key)?.items.length ?? 0;
  }
}
