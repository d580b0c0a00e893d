import { element } from '../../elements/element.ts';
import {
  anything,
  boolean,
  either,
  list,
  number,
  object,
  oneOf,
  onlyBound,
  record,
  string,
  type ValueOf,
} from '../../elements/property.ts';
import { ExpandedKeySet, type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { dndOption } from '../dnd/dndOption.ts';

/** What renderers, templates and the conditions of `item` are told of a row. */
export interface ItemContext<Key = unknown, Row = unknown> {
  readonly key: Key;
  readonly data: Row;
  readonly metadata: unknown;
  readonly index: number;
  /** Takes what the page draws. */
  readonly parentElement: HTMLElement;
  readonly componentElement?: HTMLElement;
  /** These stand only in lists with groups. */
  readonly leaf?: boolean;
  readonly depth?: number;
  readonly parentKey?: Key | null;
}

type Condition = (context: ItemContext) => boolean;

const visibility = oneOf('visible', 'hidden');

/** The first selected row, for pages that show more of it than its key. */
export interface FirstSelectedItem {
  readonly key: unknown;
  readonly data: unknown;
}

const scrollPosition = record({
  x: number,
  y: number,
  /** Of the row at the top, and how far it is scrolled out. */
  key: anything(),
  index: number,
  parent: anything(),
  offsetX: number,
  offsetY: number,
});

export type ScrollPosition = ValueOf<typeof scrollPosition>;

export const kxListView = element(
  'kx-list-view',
  {
    /** A data provider, flat or a tree, or an older source. Without it, the list shows the markup inside. */
    data: anything(),
    display: oneOf('list', 'card').or('list'),
    item: record({
      /** Appends to the context's `parentElement`, or returns what to insert. */
      renderer: onlyBound<(context: ItemContext) => unknown>(),
      /** Whether the row can become the current one. */
      focusable: onlyBound<Condition>(),
      selectable: onlyBound<Condition>(),
    }),
    selectionMode: oneOf('none', 'single', 'multiple').or('none'),
    selectionRequired: boolean.or(false),
    selected: object<KeySet>().or(new KeySetImpl()).writeback(),
    /** The same as a list of keys. */
    selection: list(anything()).or([]).writeback(),
    firstSelectedItem: object<FirstSelectedItem>().or({ key: null, data: null }).writeback(),
    currentItem: anything().writeback(),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    drillMode: oneOf('collapsible', 'none').or('collapsible'),
    groupHeaderPosition: oneOf('sticky', 'static').or('sticky'),
    gridlines: record({ item: visibility, top: visibility, bottom: visibility }),
    scrollPolicy: oneOf('loadMoreOnScroll', 'loadAll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Scrolls the list in place of the list itself: an element around it, or a selector. */
      scroller: either(string, object()).as<string | HTMLElement>(),
    }).or({ fetchSize: 25, maxCount: 500 }),
    /** Whether a position is found again by its row's key, and not by its place alone. */
    scrollToKey: oneOf('auto', 'never').or('auto'),
    scrollPosition: scrollPosition.or({ x: 0, y: 0 }).writeback(),
    disabled: boolean,
    /** Rows can be dragged, dropped on, and asked to take another place, which the page gives them in its data. */
    dnd: dndOption,
  },
  {
    methods: ['refresh', 'scrollToItem', 'getContextByNode', 'getNodeBySubId', 'getSubIdByNode'],
    events: [
      'kxBeforeCurrentItem',
      'kxItemAction',
      'kxBeforeExpand',
      'kxExpand',
      'kxBeforeCollapse',
      'kxCollapse',
      'kxAnimateStart',
      'kxAnimateEnd',
      'kxReorder',
      'kxCopy',
      'kxPaste',
    ],
    slots: ['', 'itemTemplate', 'noData', 'contextMenu'],
    extension: { _INNER_ELEM: 'ul', _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] },
  },
);

export interface ListViewOptions extends Omit<OptionsOf<typeof kxListView>, 'expanded'> {
  /** Under which name templates see what they draw, in widgets that are built on the list view. */
  as?: string | null;
  /** Plain widgets may get a list of keys, which stays as it is whatever the user opens and closes. */
  expanded?: KeySet | readonly unknown[] | null;
  /** Plain widgets only: how far the list is scrolled. */
  scrollTop?: number | null;
}

/** Options that a widget built on the list view has in another way. */
export type OwnOptions = { readonly [Name in keyof ListViewOptions]?: Exclude<ListViewOptions[Name], undefined> };
