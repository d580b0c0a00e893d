import { element } from '../../elements/element.ts';
import { anything, list, number, object, oneOf, onlyBound, record } from '../../elements/property.ts';
import { ExpandedKeySet, type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { dragAndDrop } from '../dnd/dndOption.ts';
import type { ItemContext } from '../listview/listViewOptions.ts';

/** What renderers, templates and the conditions of `item` are told of a row, beside all that its metadata hold. */
export interface TreeItemContext<Key = unknown, Row = unknown> extends ItemContext<Key, Row> {
  /** Whether it can have no rows below it. */
  readonly leaf: boolean;
  /** 1 at the top. */
  readonly depth: number;
  readonly parentKey: Key | null;
  /** What the page gave as `data`. */
  readonly datasource: unknown;
}

type Condition = (context: ItemContext) => boolean;

export const kxTreeView = element(
  'kx-tree-view',
  {
    /** A tree data provider, or an older tree source. Without it, the tree shows the nested lists inside. */
    data: anything(),
    item: record({
      /** Appends to the context's `parentElement`, or returns what to insert. */
      renderer: onlyBound<(context: ItemContext) => unknown>(),
      /** Whether the row can become the current one. */
      focusable: onlyBound<Condition>(),
      selectable: onlyBound<Condition>(),
    }),
    /** With "leafOnly", a row with others below it stands for all leaves there. */
    selectionMode: oneOf('none', 'single', 'multiple', 'leafOnly').or('none'),
    selected: object<KeySet>().or(new KeySetImpl()).writeback(),
    /** The same as a list of keys. */
    selection: list(anything()).or([]).writeback(),
    currentItem: anything().readOnly().writeback(),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    /** How many rows below one other are shown. */
    scrollPolicyOptions: record({ maxCount: number }).or({ maxCount: 500 }),
    dnd: record(dragAndDrop),
  },
  {
    methods: ['refresh', 'getContextByNode', 'getNodeBySubId', 'getSubIdByNode'],
    events: [
      'kxBeforeCurrentItem',
      'kxBeforeExpand',
      'kxExpand',
      'kxBeforeCollapse',
      'kxCollapse',
      'kxAnimateStart',
      'kxAnimateEnd',
    ],
    slots: ['', 'itemTemplate', 'contextMenu'],
    extension: { _INNER_ELEM: 'ul', _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] },
  },
);

export type TreeViewOptions = OptionsOf<typeof kxTreeView>;
