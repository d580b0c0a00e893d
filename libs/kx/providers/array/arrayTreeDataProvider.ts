import { isEmpty } from '../../kernel/equality.ts';
import { computed, isObservable, type ReadonlyObservable, unwrap } from '../../observable/index.ts';
import type { TreeDataProvider } from '../contract.ts';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../events.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { ArrayDataProvider, type ArrayDataProviderOptions, type RowArray } from './arrayDataProvider.ts';
import { mutationOf } from './changes.ts';
import { type KeyReader, keyReader, type RowItem, RowTable } from './rowTable.ts';
import { treeChangesBetween } from './treeChanges.ts';

/** Rows without any below them have no children, or an empty array that nobody can fill. */
export interface TreeRow<Row> {
  readonly children?: RowArray<Row> | null | undefined;
}

/** All rows of a tree at one time. */
interface TreeTable<Row> {
  readonly items: KeyMap<unknown, RowItem<Row>>;
  /** By the key of the row above; null at the top. */
  readonly levels: KeyMap<unknown, RowTable<Row>>;
}

function readTree<Row extends TreeRow<Row>>(top: RowArray<Row>, keyOf: KeyReader<Row>): TreeTable<Row> {
  const tree: TreeTable<Row> = { items: new KeyMap(), levels: new KeyMap() };
  const readLevel = (rows: RowArray<Row>, parentKey: unknown) => {
    const level = RowTable.of(unwrap(rows), keyOf);
    tree.levels.set(parentKey, level);
    for (const item of level.items) {
      tree.items.set(item.metadata.key, item);
      const { children } = item.data;
      if (isObservable(children) || children?.length) readLevel(children, item.metadata.key);
    }
  };
  readLevel(top, null);
  return tree;
}

/** Gives each row a number, which it keeps. */
function rowNumberer<Row extends object>(): KeyReader<Row> {
  const numbers = new WeakMap<Row, unknown>();
  const newNumber = keyReader<Row>(undefined);
  return (row) => {
    if (!numbers.has(row)) numbers.set(row, newNumber(row));
    return numbers.get(row);
  };
}

/** Rows that hold the rows below them in `children`. Looks for keys in the whole tree, and tells of changes anywhere. */
export class ArrayTreeDataProvider<Row extends TreeRow<Row>>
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
    let last = this.#tree.peek();
    return this.#tree.subscribe((tree) => {
      const changes = treeChangesBetween(last, tree);
      last = tree;
      const detail = mutationOf(changes);
      const isNew = !detail || isEmpty(detail) || changes.keepsNothing;
      this.dispatchEvent(isNew ? new DataProviderRefreshEvent() : new DataProviderMutationEvent(detail));
    });
  }
}
