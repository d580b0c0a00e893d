import { element } from '../elements/element.ts';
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
} from '../elements/property.ts';
import type { DataProvider } from '../providers/contract.ts';
import type { GridDataSource } from '../providers/gridContract.ts';
import type { OptionsOf } from '../widget/bridge/defineWidget.ts';
import type { CellContext, HeaderContext, LabelContext } from './contexts.ts';

// biome-ignore lint/suspicious/noConfusingVoidType: functions that return nothing are meant
export type Drawn = Node | string | { readonly insert: Node | string } | null | undefined | void;

/** How something looks: the same for all, or by what it is. */
type ByContext<Context> = string | ((context: Context) => string | null | undefined);

const switched = oneOf('enable', 'disable');

/** Text, function, or a word for all of them. */
const rule = <Context>() => either(string, object()).as<ByContext<Context>>();

const header = record({
  className: rule<HeaderContext>(),
  style: rule<HeaderContext>(),
  renderer: onlyBound<(context: HeaderContext) => Drawn>(),
  /** The name of a slot. */
  template: string,
  sortable: either(string, object()).as<
    'auto' | 'enable' | 'disable' | ((context: HeaderContext) => 'enable' | 'disable')
  >(),
  resizable: record({
    width: rule<HeaderContext>(),
    height: rule<HeaderContext>(),
  }),
  label: record({
    className: rule<LabelContext>(),
    style: rule<LabelContext>(),
    renderer: onlyBound<(context: LabelContext) => Drawn>(),
    template: string,
  }),
});

/** Names a row and a column by their keys, or by their places in the data. */
export interface CellPlace {
  readonly keys?: { readonly row?: unknown; readonly column?: unknown } | null;
  readonly indexes?: { readonly row?: number; readonly column?: number } | null;
}

export type CurrentCell =
  | (CellPlace & {
      readonly type: 'cell';
      /** How many rows and columns it covers, as the grid tells. */
      readonly extents?: { readonly row: number; readonly column: number };
    })
  | {
      readonly type: 'header';
      readonly axis: 'row' | 'column' | 'rowEnd' | 'columnEnd';
      readonly index?: number;
      readonly key?: unknown;
      readonly level?: number;
    }
  | { readonly type: 'label'; readonly axis: 'row' | 'column' | 'rowEnd' | 'columnEnd'; readonly level: number };

interface RangeEnd<Value> {
  readonly row?: Value | null;
  readonly column?: Value | null;
}

/** Cells between two corners. Without rows it is whole columns, and the other way round. */
export interface GridSelectionRange {
  readonly startIndex?: RangeEnd<number> | null;
  readonly endIndex?: RangeEnd<number> | null;
  readonly startKey?: RangeEnd<unknown> | null;
  readonly endKey?: RangeEnd<unknown> | null;
}

/** Keys come before indexes, and indexes before pixels. */
const scrollPosition = record({
  x: number,
  y: number,
  rowIndex: number,
  columnIndex: number,
  rowKey: anything(),
  columnKey: anything(),
  offsetX: number,
  offsetY: number,
});

export type GridScrollPosition = ValueOf<typeof scrollPosition>;

const selectionMode = oneOf('none', 'single', 'multiple');

export const kxDataGrid = element(
  'kx-data-grid',
  {
    /** A grid source, or a provider of rows or of cells. */
    data: anything<GridDataSource | DataProvider | object | null>(),
    /**
     * "scroll" fetches what stands where the user scrolls to, "loadMoreOnScroll" adds rows at the end. "auto" scrolls where the data
     * can be fetched from any place on.
     */
    scrollPolicy: oneOf('auto', 'loadMoreOnScroll', 'scroll').or('auto'),
    /** How far a grid grows that adds at the end, where nothing ever leaves the page. */
    scrollPolicyOptions: record({ maxRowCount: number, maxColumnCount: number }).or({
      maxRowCount: 500,
      maxColumnCount: 500,
    }),
    scrollPosition: scrollPosition.or({ x: 0, y: 0 }).writeback(),
    scrollToKey: oneOf('auto', 'always', 'never').or('auto'),
    currentCell: object<CurrentCell>().writeback(),
    selection: list(object<GridSelectionRange>()).or([]).writeback(),
    selectionMode: record({ cell: selectionMode, row: selectionMode }).strictly().or({ cell: 'none', row: 'none' }),
    /** "cellNavigation" and "cellEdit" let the user edit; the grid writes which of them it is in. */
    editMode: oneOf('none', 'cellNavigation', 'cellEdit').or('none').writeback(),
    gridlines: record({ horizontal: oneOf('visible', 'hidden'), vertical: oneOf('visible', 'hidden') }).or({
      horizontal: 'visible',
      vertical: 'visible',
    }),
    /** Every so many rows or columns are tinted. */
    bandingInterval: record({ row: number, column: number }).or({ row: 0, column: 0 }),
    header: record({ row: header, column: header, rowEnd: header, columnEnd: header }),
    cell: record({
      className: rule<CellContext>(),
      style: rule<CellContext>(),
      renderer: onlyBound<(context: CellContext) => Drawn>(),
      template: string,
    }),
    /** What may be done with ranges of cells. The page does it, when it is asked by an event. */
    dataTransferOptions: record({ cut: switched, copy: switched, paste: switched, fill: switched }).or({
      cut: 'disable',
      copy: 'disable',
      paste: 'disable',
      fill: 'disable',
    }),
    dnd: record({ reorder: record({ row: switched }) }).or({ reorder: { row: 'disable' } }),
    as: string,
    disabled: boolean,
  },
  {
    methods: ['refresh', 'getContextByNode', 'getNodeBySubId', 'getSubIdByNode'],
    events: [
      'kxReady',
      'kxScroll',
      'kxResize',
      'kxBeforeCurrentCell',
      'kxSort',
      'kxSortRequest',
      'kxExpandRequest',
      'kxCollapseRequest',
      'kxKeydown',
      'kxBeforeEdit',
      'kxBeforeEditEnd',
      'kxCutRequest',
      'kxCopyRequest',
      'kxPasteRequest',
      'kxFillRequest',
    ],
    slots: [
      'cellTemplate',
      'rowHeaderTemplate',
      'columnHeaderTemplate',
      'rowEndHeaderTemplate',
      'columnEndHeaderTemplate',
      'contextMenu',
    ],
    extension: { _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] },
  },
);

export type DataGridOptions = OptionsOf<typeof kxDataGrid>;
