import { element } from '../../elements/element.ts';
import { anything, list, number, object, oneOf, onlyBound, record } from '../../elements/property.ts';
import { ExpandedKeySet, type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { dragAndDrop } from '../dnd/dndOption.ts';
import type { ItemContext } from '../listview/listViewOptions.ts';

/** Describes a row to renderers, templates and the conditions of `item`. Also contains the row's metadata. */
export interface TreeItemContext<Key = unknown, Row = unknown> extends ItemContext<Key, Row> {
  /** Whether the row can't have children. */
  readonly leaf: boolean;
  /** 1 at the top level. */
  readonly depth: number;
  readonly parentKey: Key | null;
  /** The tree's `data` property. */
  readonly datasource: unknown;
}

type Condition = (context: ItemContext) => boolean;

export const kxTreeView = element(
  'kx-tree-view',
  {
    /** A tree data provider, or a legacy tree source. Without it, the tree shows the nested lists inside. */
    data: anything(),
    item: record({
      /** Appends content to the context's `parentElement`, or returns the content to insert. */
      renderer: onlyBound<(context: ItemContext) => unknown>(),
      /** Whether the row can become the current one. */
      focusable: onlyBound<Condition>(),
      selectable: onlyBound<Condition>(),
    }),
    /** With "leafOnly", selecting a parent selects all leaves below it. */
    selectionMode: oneOf('none', 'single', 'multiple', 'leafOnly').or('none'),
    selected: object<KeySet>().or(new KeySetImpl()).writeback(),
    /** The selected keys as an array. */
    selection: list(anything()).or([]).writeback(),
    currentItem: anything().readOnly().writeback(),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    /** `maxCount` is the maximum number of rows that are shown below one parent. */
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
