/*
 * Turns rows of a data provider into options for the list, either by searching for a text or by
 * looking up values. The constructor wraps the provider so that each row's key is its option's
 * value, which lookups by value rely on. A text search takes one of two paths: flat providers
 * filter themselves if they can, while rows of trees are compared here, level by level. Both paths
 * stop at the maximum and report whether there may be more.
 */
import type { DataProvider, FetchListParameters, Item, TreeDataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { itemsOf } from '../../providers/iteration.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import { ListDataProviderView } from '../../providers/view/listDataProviderView.ts';
import { TreeDataProviderView } from '../../providers/view/treeDataProviderView.ts';
import { findOption, makeMatcher, type OptionItem, type OptionsKeys, readMember, toOptionItem } from './optionItem.ts';
import type { FoundOptions, OptionSource } from './optionSource.ts';

/** If the provider can't filter, this many times the maximum result count ("MRC") is fetched. */
const FILTERING_FETCH_SIZE_MRC_TIMES = 5;
/**
 * The product of maximum and factor is used only within these bounds: 15 gives 75 rows, while 200
 * would give 1000, so 500 are fetched.
 */
const FILTERING_FETCH_SIZE_MIN = 25;
const FILTERING_FETCH_SIZE_MAX = 500;

/**
 * Returns the parameters for fetching rows from a flat provider. If they have no filter criterion, the caller has to
 * compare the rows with the text.
 */
export function getFetchParameters(
  provider: Pick<DataProvider, 'getCapability'>,
  { text, maximum, attribute }: { readonly text: string; readonly maximum: number; readonly attribute: string },
): FetchListParameters {
  // Zero or a negative maximum means no limit, which a fetch expresses as -1.
  const size = maximum > 0 ? maximum : -1;
  if (!text) return { size };
  const operators = provider.getCapability('filter')?.operators ?? [];
  if (operators.includes('$regex')) {
    // Escapes special characters so that typed text is taken literally: "a.b" becomes "a\.b" and
    // doesn't match "axb".
    const pattern = text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
    return { size, filterCriterion: { op: '$regex', attribute, value: new RegExp(pattern, 'i') } };
  }
  if (operators.includes('$co')) return { size, filterCriterion: { op: '$co', attribute, value: text } };
  if (maximum <= 0) return { size };
  const fetchSize = maximum * FILTERING_FETCH_SIZE_MRC_TIMES;
  const isBounded = fetchSize >= FILTERING_FETCH_SIZE_MIN && fetchSize <= FILTERING_FETCH_SIZE_MAX;
  return { size: isBounded ? fetchSize : FILTERING_FETCH_SIZE_MAX };
}

/** Uses the values of the options as keys of the rows, so that options can be fetched by value. */
function keyByValue(provider: DataProvider, keys: OptionsKeys | null | undefined): DataProvider {
  const dataMapping = {
    // A row whose value is null or undefined keeps its original key.
    mapFields: ({ data, metadata }: Item) => ({
      data,
      metadata: { ...metadata, key: readMember(data, keys?.value ?? 'value') ?? metadata.key },
    }),
  };
  return DataProviderFeatureChecker.isTreeDataProvider(provider)
    ? new TreeDataProviderView(provider, { dataMapping })
    : new ListDataProviderView(provider, { dataMapping });
}

/** Leaves out new options if there are too many, so that the shown ones stay where they are. */
function preferShown(
  items: readonly OptionItem[],
  shown: readonly OptionItem[],
  maximum: number,
): readonly OptionItem[] {
  // With a maximum of 4, A to D shown and N, A, B, C, D found, all four shown ones are kept and N
  // is left out. If D is gone, one place is free and N gets it.
  const kept = new Set(items.filter(({ value }) => findOption(shown, value)).slice(0, maximum));
  const added = new Set(items.filter((item) => !kept.has(item)).slice(0, maximum - kept.size));
  // Filtering the original array, rather than joining the two sets, keeps the provider's order.
  return items.filter((item) => kept.has(item) || added.has(item));
}

/** Options from the rows of a data provider. */
export class ProvidedOptions implements OptionSource {
  readonly isImmediate: boolean;
  readonly #provider: DataProvider;

  constructor(
    provider: DataProvider,
    private readonly keys?: OptionsKeys | null,
  ) {
    this.#provider = keyByValue(provider, keys);
    this.isImmediate = provider.getCapability('fetchFirst')?.iterationSpeed === 'immediate';
  }

  find(text: string, maximum: number, shown: readonly OptionItem[] = []): Promise<FoundOptions> {
    const provider = this.#provider;
    return DataProviderFeatureChecker.isTreeDataProvider(provider)
      ? this.#findInTree(provider, text, maximum)
      : this.#findInList(text, maximum, shown);
  }

  /**
   * Values can serve as keys because of the wrapped provider. The options come in the order of the
   * results, not of the values.
   */
  async findByValues(values: readonly unknown[]): Promise<readonly OptionItem[]> {
    const { results } = await this.#provider.fetchByKeys({ keys: setOfKeys(values) });
    return Array.from(results.values(), (item) => this.#toOption(item));
  }

  async #findInList(text: string, maximum: number, shown: readonly OptionItem[]): Promise<FoundOptions> {
    if (maximum > 0 && shown.length > 0) {
      // Looks further, because new rows may have pushed shown ones back.
      const { items, hasMore } = await this.#findInList(text, 2 * maximum, []);
      // Options beyond the maximum that were found but left out count as more, too.
      return { items: preferShown(items, shown, maximum), hasMore: hasMore || items.length > maximum };
    }
    const parameters = getFetchParameters(this.#provider, { text, maximum, attribute: this.keys?.label ?? 'label' });
    const isWanted = parameters.filterCriterion ? () => true : makeMatcher(text);
    const limit = maximum > 0 ? maximum : Number.POSITIVE_INFINITY;
    const items: OptionItem[] = [];
    const iterator = this.#provider.fetchFirst(parameters)[Symbol.asyncIterator]();
    for (;;) {
      // The last result can carry rows together with `done`, so its rows are read before `done` is
      // checked.
      const { value, done } = await iterator.next();
      for (const item of itemsOf(value)) {
        const option = this.#toOption(item);
        if (!isWanted(option.label)) continue;
        // Checked after the match, so that only a further matching option proves that there are
        // more.
        if (items.length === limit) return { items, hasMore: true };
        items.push(option);
      }
      if (done || items.length === limit) return { items, hasMore: !done };
    }
  }

  /** Filters the rows here, because a provider would leave out groups whose own name doesn't match. */
  async #findInTree(tree: TreeDataProvider, text: string, maximum: number): Promise<FoundOptions> {
    const matches = makeMatcher(text);
    // Shared by all levels: only options without children use it up, not their groups.
    let remaining = maximum > 0 ? maximum : Number.POSITIVE_INFINITY;
    let hasMore = false;
    const readLevel = async (level: DataProvider): Promise<readonly OptionItem[]> => {
      const found: OptionItem[] = [];
      const iterator = level.fetchFirst({ size: maximum > 0 ? remaining : -1 })[Symbol.asyncIterator]();
      for (let isOver = false; !isOver; ) {
        const { value, done } = await iterator.next();
        isOver = done;
        for (const item of itemsOf(value)) {
          // Any further row counts as more, even if its label wouldn't match.
          if (remaining === 0) {
            hasMore = true;
            return found;
          }
          const childProvider = tree.getChildDataProvider(item.metadata.key);
          const { children: _rows, ...option } = this.#toOption(item);
          if (childProvider) {
            const children = await readLevel(childProvider);
            // A group without matching options is left out, even if its own label matches.
            if (children.length > 0) found.push({ ...option, children });
          } else if (matches(option.label)) {
            remaining -= 1;
            found.push(option);
          }
        }
      }
      return found;
    };
    const items = await readLevel(tree);
    return { items, hasMore };
  }

  #toOption({ data, metadata }: Item): OptionItem {
    const option = toOptionItem(data, this.keys);
    // Only undefined is replaced by the key; null stays a value.
    return option.value === undefined ? { ...option, value: metadata.key } : option;
  }
}
