/*
 * Maps the rows of a tree level by level. Child levels share the mapping and key translation of
 * the top level, so the key of a row read at any depth can be turned back into the tree's own.
 */
import type { DataProvider, TreeDataProvider } from '../contract.ts';
import { ListDataProviderView, type ListDataProviderViewOptions } from './listDataProviderView.ts';

/** Provides the rows of a tree, changed by a mapping. */
export class TreeDataProviderView<Row = unknown>
  extends ListDataProviderView<Row>
  implements TreeDataProvider<unknown, Row>
{
  readonly #tree: TreeDataProvider<unknown, Row>;

  constructor(tree: TreeDataProvider<unknown, Row>, options?: ListDataProviderViewOptions<Row>) {
    super(tree, options);
    this.#tree = tree;
  }

  getChildDataProvider(parentKey: unknown): DataProvider<unknown, Row> | null {
    const children = this.#tree.getChildDataProvider(this.keys.toProviderKey(parentKey));
    return children && new ListDataProviderView(children, this.viewOptions, this.keys);
  }
}
