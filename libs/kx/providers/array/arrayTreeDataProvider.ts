import { isEmpty } from '../../kernel/equality.ts';
import { computed, isObservable, type ReadonlyObservable, unwrap } from '../../observable/index.ts';
import type { TreeDataProvider } from '../contract.ts';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../events.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { ArrayDataProvider, type ArrayDataProviderOptions, type RowArray } from './arrayDataProvider.ts';
import { mutationOf } from './changes.ts';
import { type KeyReader, keyReader, type RowItem, RowTable } from './rowTable.ts';
import { treeChangesBetween } from './treeChanges.ts';

/** A row can't have child rows if `children` is missing, or an empty array that isn't observable. */
export type TreeRow<Row = object> = object & {
  readonly children?: RowArray<Row> | null | undefined;
};

/** Type guard, because `Row` can't declare its child rows: the type of leaves often has no `children`. */
const hasChildren = <Row extends TreeRow>(row: Row): row is Row & { readonly children: RowArray<Row> } =>
  isObservable(row.children) || Boolean(row.children?.length);

/** Snapshot of all rows of a tree. */
interface TreeTable<Row> {
  readonly items: KeyMap<unknown, RowItem<Row>>;
  /** Rows of each level, by parent key. The key of the top level is null. */
  readonly levels: KeyMap<unknown, RowTable<Row>>;
}

function readTree<Row extends TreeRow>(topRows: RowArray<Row>, keyOf: KeyReader<Row>): TreeTable<Row> {
  const tree: TreeTable<Row> = { items: new KeyMap(), levels: new KeyMap() };
  const readLevel = (rows: RowArray<Row>, parentKey: unknown) => {
    const level = RowTable.of(unwrap(rows), keyOf);
    tree.levels.set(parentKey, level);
    for (const item of level.items) {
      tree.items.set(item.metadata.key, item);
      if (hasChildren(item.data)) readLevel(item.data.children, item.metadata.key);
    }
  };
  readLevel(topRows, null);
  return tree;
}

/** Returns a function that numbers the rows. Each row keeps its number. */
function rowNumberer<Row extends object>(): KeyReader<Row> {
  const numbers = new WeakMap<Row, unknown>();
  const newNumber = keyReader<Row>(undefined);
  return (row) => {
    if (!numbers.has(row)) numbers.set(row, newNumber(row));
    return numbers.get(row);
  };
}

/**
 * Provides rows that contain their child rows in `children`. Finds keys in the whole tree, and reports changes on all
 * levels.
 */
export class ArrayTreeDataProvider<Row extends TreeRow>
  extends ArrayDataProvider<Row>
  implements TreeDataProvider<unknown, Row>
{
  readonly #keyOf: KeyReader<Row>;
  readonly #tree: ReadonlyObservable<TreeTable<Row>>;

  constructor(rows: RowArray<Row>, options: ArrayDataProviderOptions = {}) {
    const keyOf = options.keyAttributes === undefined ? rowNumberer<Row>() : keyReader<Row>(options.keyAttributes);
    super(rows, options, keyOf);
    this.#keyOf = keyOf;
    this.#tree = computed(() => readTree(rows, keyOf));
  }

  getChildDataProvider(parentKey: unknown): ArrayDataProvider<Row> | null {
    if (!this.#tree.peek().levels.has(parentKey)) return null;
    const rows = computed(() => this.#tree.value.levels.get(parentKey)?.rows ?? []);
    return new ArrayDataProvider(rows, this.options, this.#keyOf);
  }

  protected override itemOf(key: unknown): RowItem<Row> | undefined {
    return this.#tree.peek().items.get(key);
  }

  protected override follow(): () => void {
    let previousTree = this.#tree.peek();
    return this.#tree.subscribe((tree) => {
      const changes = treeChangesBetween(previousTree, tree);
      previousTree = tree;
      const detail = mutationOf(changes);
      const isRefresh = !detail || isEmpty(detail) || changes.hasNoCommonRow;
      this.dispatchEvent(isRefresh ? new DataProviderRefreshEvent() : new DataProviderMutationEvent(detail));
    });
  }
}
