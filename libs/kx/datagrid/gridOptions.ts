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

/** Value of an option for each cell, header or label: a string for all of them, or a function of the context. */
type ByContext<Context> = string | ((context: Context) => string | null | undefined);

const enableOrDisable = oneOf('enable', 'disable');

/** Option that is a string, or a function of the context. */
const rule = <Context>() => either(string, object()).as<ByContext<Context>>();

const header = record({
  className: rule<HeaderContext>(),
  style: rule<HeaderContext>(),
  renderer: onlyBound<(context: HeaderContext) => Drawn>(),
  /** Name of a slot. */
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

/** Refers to a cell by the keys or the indexes of its row and column. */
export interface CellPlace {
  readonly keys?: { readonly row?: unknown; readonly column?: unknown } | null;
  readonly indexes?: { readonly row?: number; readonly column?: number } | null;
}

export type CurrentCell =
  | (CellPlace & {
      readonly type: 'cell';
      /** Number of rows and columns that the cell covers. Written by the grid. */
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

/** Cells between two corners. Ranges without rows cover whole columns, and ranges without columns whole rows. */
export interface GridSelectionRange {
  readonly startIndex?: RangeEnd<number> | null;
  readonly endIndex?: RangeEnd<number> | null;
  readonly startKey?: RangeEnd<unknown> | null;
  readonly endKey?: RangeEnd<unknown> | null;
}

/** Keys take precedence over indexes, and indexes over pixels. */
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
    /** A grid source, a provider of rows, or a provider of cells. */
    data: anything<GridDataSource | DataProvider | object | null>(),
    /**
     * "scroll" fetches rows wherever the user scrolls to. "loadMoreOnScroll" adds rows at the end. "auto" is the same
     * as "scroll" if the data can be fetched from any position.
     */
    scrollPolicy: oneOf('auto', 'loadMoreOnScroll', 'scroll').or('auto'),
    /**
     * Maximum size of the grid. By default, only grids that add rows and columns at the end are limited, to 500 of each,
     * since they never remove any from the document.
     */
    scrollPolicyOptions: record({ maxRowCount: number, maxColumnCount: number }).or({}),
    scrollPosition: scrollPosition.or({ x: 0, y: 0 }).writeback(),
    scrollToKey: oneOf('auto', 'always', 'never').or('auto'),
    currentCell: object<CurrentCell>().writeback(),
    selection: list(object<GridSelectionRange>()).or([]).writeback(),
    selectionMode: record({ cell: selectionMode, row: selectionMode }).strictly().or({ cell: 'none', row: 'none' }),
    /** "cellNavigation" and "cellEdit" allow editing. The grid switches between them. */
    editMode: oneOf('none', 'cellNavigation', 'cellEdit').or('none').writeback(),
    gridlines: record({ horizontal: oneOf('visible', 'hidden'), vertical: oneOf('visible', 'hidden') }).or({
      horizontal: 'visible',
      vertical: 'visible',
    }),
    /** Number of rows or columns in a band. Every second band is tinted. */
    bandingInterval: record({ row: number, column: number }).or({ row: 0, column: 0 }),
    header: record({ row: header, column: header, rowEnd: header, columnEnd: header }),
    cell: record({
      className: rule<CellContext>(),
      style: rule<CellContext>(),
      renderer: onlyBound<(context: CellContext) => Drawn>(),
      template: string,
    }),
    /** Allowed actions with ranges of cells. The grid only fires events, and the application changes the data. */
    dataTransferOptions: record({
      cut: enableOrDisable,
      copy: enableOrDisable,
      paste: enableOrDisable,
      fill: enableOrDisable,
    }).or({
      cut: 'disable',
      copy: 'disable',
      paste: 'disable',
      fill: 'disable',
    }),
    dnd: record({ reorder: record({ row: enableOrDisable }) }).or({ reorder: { row: 'disable' } }),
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
