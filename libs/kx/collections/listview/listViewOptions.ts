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

/** Describes a row to renderers, templates and the conditions of `item`. */
export interface ItemContext<Key = unknown, Row = unknown> {
  readonly key: Key;
  readonly data: Row;
  readonly metadata: unknown;
  readonly index: number;
  /** Element for the content that the application draws. */
  readonly parentElement: HTMLElement;
  readonly componentElement?: HTMLElement;
  /** `leaf`, `depth` and `parentKey` are set only in lists with groups. */
  readonly leaf?: boolean;
  readonly depth?: number;
  readonly parentKey?: Key | null;
}

type Condition = (context: ItemContext) => boolean;

const visibility = oneOf('visible', 'hidden');

/** The first selected row, for applications that need more than its key. */
export interface FirstSelectedItem {
  readonly key: unknown;
  readonly data: unknown;
}

const scrollPosition = record({
  x: number,
  y: number,
  /** Key of the row at the top of the view. `offsetY` is how far it's scrolled out. */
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
    /** A data provider (flat or a tree), or a legacy source. Without it, the list shows the markup inside. */
    data: anything(),
    display: oneOf('list', 'card').or('list'),
    item: record({
      /** Appends content to the context's `parentElement`, or returns the content to insert. */
      renderer: onlyBound<(context: ItemContext) => unknown>(),
      /** Whether the row can become the current one. */
      focusable: onlyBound<Condition>(),
      selectable: onlyBound<Condition>(),
    }),
    selectionMode: oneOf('none', 'single', 'multiple').or('none'),
    selectionRequired: boolean.or(false),
    selected: object<KeySet>().or(new KeySetImpl()).writeback(),
    /** The selected keys as an array. */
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
      /** Element that scrolls instead of the list: an ancestor, or a selector for it. */
      scroller: either(string, object()).as<string | HTMLElement>(),
    }).or({ fetchSize: 25, maxCount: 500 }),
    /** With "auto", a position is restored by the key of its row. With "never", only by pixels or index. */
    scrollToKey: oneOf('auto', 'never').or('auto'),
    scrollPosition: scrollPosition.or({ x: 0, y: 0 }).writeback(),
    disabled: boolean,
    /**
     * Lets users drag rows, drop data on them, and reorder them. The application has to apply the new order to its
     * data.
     */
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
  /** Name of the context in templates, for widgets based on the list view. */
  as?: string | null;
  /** Plain widgets also accept an array of keys. It never changes when the user expands or collapses groups. */
  expanded?: KeySet | readonly unknown[] | null;
  /** Scroll position in pixels, only for plain widgets. */
  scrollTop?: number | null;
}

/** Options that a widget based on the list view represents differently. */
export type OwnOptions = { readonly [Name in keyof ListViewOptions]?: Exclude<ListViewOptions[Name], undefined> };
