/*
 * Turns the flat rows of another provider into a tree of sections, reading only as far as its
 * consumers ask. The first iteration creates a shared reading, which fetches blocks of rows and
 * puts them into sections; the top level and the section providers both iterate over it. Blocks
 * update `treeData`, while row events are translated into tree events by rebuilding the tree.
 * Section lookups only know what has been read, so an iteration has to come first. A refresh, or
 * an event that can't be translated, discards the reading.
 */
import { isEmpty } from '../../kernel/equality.ts';
import { type ObservableArray, observableArray } from '../../observable/index.ts';
import type {
  Capabilities,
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
import type { MutationDetail } from '../events.ts';
import { findByOffset } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { isSameQuery } from '../query.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { SectionIteration } from './sectionIteration.ts';
import { SectionProvider } from './sectionProvider.ts';
import { type RenderSection, SectionReading } from './sectionReading.ts';
import { type GroupRow, groupByDate, groupByField, type SectionPath } from './strategies.ts';

export interface Section {
  readonly name: string;
  readonly path: SectionPath;
}

export interface GroupingDataProviderOptions<Row, Entry = Section> {
  /**
   * Returns the path of a row's section, or names the field that contains it. By default, rows are grouped by the age
   * of their `date`.
   */
  readonly groupByStrategy?: GroupRow<Row> | string | undefined;
  /** Returns the data to show for a section. */
  readonly sectionRenderer?: RenderSection<Entry> | undefined;
}

/** Groups the rows of another provider into sections. The rows should be sorted by section. */
export class GroupingDataProvider<Row = unknown, Entry = Section>
  extends ProviderWrapper<unknown, Row | Entry | Section>
  implements TreeDataProvider<unknown, Row | Entry | Section>
{
  /** Data of the top-level sections, for the rows read so far. */
  readonly treeData: ObservableArray<Row | Entry | Section> = observableArray();
  readonly #rows: DataProvider<unknown, Row>;
  readonly #groupingOptions: GroupingDataProviderOptions<Row, Entry>;
  /**
   * Undefined before the first iteration and after a refresh. Until an iteration starts, no
   * section can be found and row events are dropped.
   */
  #reading: SectionReading<Row, Entry | Section> | undefined;
  /** False if changes to the rows may have been missed, because there were no listeners. */
  #isCurrent = false;

  constructor(rows: DataProvider<unknown, Row>, options: GroupingDataProviderOptions<Row, Entry> = {}) {
    super(rows);
    this.#rows = rows;
    this.#groupingOptions = options;
  }

  getChildDataProvider(key: unknown): SectionProvider<Row, Entry | Section> | null {
    const reading = this.#reading;
    return reading?.findSection(key) ? new SectionProvider(this, reading, String(key)) : null;
  }

  /** Iterations with the same criteria share the rows read so far. */
  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row | Entry | Section> {
    // The reading is chosen when iteration starts, not when `fetchFirst` is called, so an iterable
    // kept across a refresh starts with a new reading.
    return { [Symbol.asyncIterator]: () => new SectionIteration(this.#readingFor(parameters), null, parameters) };
  }

  override fetchByOffset(
    parameters: FetchByOffsetParameters,
  ): Promise<FetchByOffsetResults<unknown, Row | Entry | Section>> {
    return findByOffset(this, parameters);
  }

  override async fetchByKeys(
    parameters: FetchByKeysParameters,
  ): Promise<FetchByKeysResults<unknown, Row | Entry | Section>> {
    const keys = [...parameters.keys];
    const sections = keys.flatMap((key) => {
      const section = this.#reading?.findSection(key);
      return section ? [[key, section] as const] : [];
    });
    const others = setOfKeys(keys.filter((key) => !this.#reading?.findSection(key)));
    const rows = others.size > 0 ? (await super.fetchByKeys({ ...parameters, keys: others })).results : [];
    return { fetchParameters: parameters, results: mapOfKeys([...sections, ...rows]) };
  }

  override async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  override async getTotalSize(): Promise<number> {
    const reading = this.#reading;
    // Counts the entries of the top level, not the rows: five rows in two sections give 2. The top
    // level stays open until the last block has arrived, so the size is -1 until then.
    return reading?.isComplete(null) ? (reading.tree.levels.get(null)?.items.length ?? 0) : -1;
  }

  override getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    const ownCapabilities: Partial<Capabilities> = { fetchByOffset: { implementation: 'iteration' } };
    return ownCapabilities[name] ?? super.getCapability(name);
  }

  protected override follow(): () => void {
    const end = super.follow();
    return () => {
      end();
      this.#isCurrent = false;
    };
  }

  protected override onMutation(detail: MutationDetail<unknown, Row>): void {
    const reading = this.#reading;
    reading?.doBetweenBlocks(() => {
      // A refresh or a new query may have replaced the reading while this work waited for a block.
      if (reading !== this.#reading) return;
      const ownDetail = reading.applyEvent(detail);
      if (ownDetail) this.#publish(ownDetail);
      else this.onRefresh();
    });
  }

  /** Ends pending reads first, and reports the refresh when their callers have handled the end. */
  protected override onRefresh(): void {
    const isAwaited = this.#reading?.abandon();
    // Cleared before delayed events run, so that they notice the change and do nothing.
    this.#reading = undefined;
    this.treeData.value = [];
    if (isAwaited) requestAnimationFrame(() => super.onRefresh(undefined));
    else super.onRefresh(undefined);
  }

  #readingFor(parameters: FetchListParameters): SectionReading<Row, Entry | Section> {
    if (this.#reading && this.#isCurrent && isSameQuery(this.#reading.parameters, parameters)) return this.#reading;
    const { groupByStrategy, sectionRenderer } = this.#groupingOptions;
    // By default, a section is named after the last part of its path: `['A', 'B']` gives 'B'. The
    // default age limits are fixed here, since `groupByDate` takes the current time once per
    // reading.
    const reading = new SectionReading<Row, Entry | Section>(
      this.#rows.fetchFirst(parameters)[Symbol.asyncIterator](),
      parameters,
      typeof groupByStrategy === 'string' ? groupByField(groupByStrategy) : (groupByStrategy ?? groupByDate()),
      sectionRenderer ?? ((_key, path) => ({ name: path.at(-1) ?? '', path })),
      (lateDetail) => {
        // Runs after each block, but a replaced reading must no longer change `treeData` or report
        // rows.
        if (reading === this.#reading) this.#publish(lateDetail);
      },
    );
    this.#reading = reading;
    // Without listeners this is false, so the next iteration reads the rows anew.
    this.#isCurrent = this.hasListeners;
    return reading;
  }

  #publish(detail: MutationDetail<unknown, Row | Entry | Section> = {}): void {
    // Updated before the event, so that listeners already see the new sections. A block without
    // late rows has no detail and only updates `treeData`.
    this.treeData.value = this.#reading?.tree.sections ?? [];
    // Calls the inherited method, since the own one would treat the detail as an event about rows.
    if (!isEmpty(detail)) super.onMutation(detail);
  }
}
