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
import { type KeySet, KeySetImpl } from '../providers/keys/keySet.ts';
import type { TableDataSource } from '../providers/older/tableDataSource.ts';
import type { OptionsOf } from '../widget/bridge/defineWidget.ts';
import type { CellContext, FooterContext, HeaderContext, RowContext } from './contexts.ts';
import type { RowRecord } from './rows.ts';

/** What a renderer draws: content to insert, or undefined when it wrote into `parentElement` itself. */
// biome-ignore lint/suspicious/noConfusingVoidType: functions that return nothing are meant
export type Drawn = Node | readonly Node[] | string | { readonly insert: Node | string } | null | undefined | void;

const switched = oneOf('auto', 'enabled', 'disabled');

const column = {
  /** Made from the column's index where it is missing. */
  id: string,
  headerText: string,
  /** What the cells show and the column is sorted by: an attribute of the rows, or a path to one. */
  field: string,
  /** "auto" follows what the data can do. */
  sortable: switched,
  /** Sorted by in place of `field`. */
  sortProperty: string,
  resizable: oneOf('enabled', 'disabled'),
  width: either(number, string),
  minWidth: either(number, string),
  maxWidth: either(number, string),
  /** The part of the free width that the column gets in the fixed layout. */
  weight: number,
  /** Where the column stays while the others scroll. */
  frozenEdge: oneOf('start', 'end'),
  className: string,
  style: string,
  headerClassName: string,
  headerStyle: string,
  footerClassName: string,
  footerStyle: string,
  headerRenderer: onlyBound<(context: HeaderContext) => Drawn>(),
  renderer: onlyBound<(context: CellContext) => Drawn>(),
  footerRenderer: onlyBound<(context: FooterContext) => Drawn>(),
  /** Names of slots. */
  headerTemplate: string,
  template: string,
  footerTemplate: string,
  showRequired: boolean,
};

/** As the page writes it. */
export type ColumnDefinition = ValueOf<ReturnType<typeof record<typeof column>>>;

export interface SelectedKeys {
  readonly row?: KeySet | null;
  readonly column?: KeySet | null;
}

interface RangeEnd<Value> {
  readonly row?: Value | null;
  readonly column?: Value | null;
}

/** Indexes count in the data, not among the rows on show. */
export interface SelectionRange {
  readonly startIndex?: RangeEnd<number> | null;
  readonly endIndex?: RangeEnd<number> | null;
  readonly startKey?: RangeEnd<unknown> | null;
  readonly endKey?: RangeEnd<unknown> | null;
}

export type SelectionRanges = readonly SelectionRange[] & { readonly inverted?: boolean };

/** Names a row by its key, or by its place among those on show. */
const rowPlace = record({ rowKey: anything(), rowIndex: number });

export type RowPlace = ValueOf<typeof rowPlace>;

/** Keys come before indexes, and indexes before pixels. */
const scrollPosition = record({
  x: number,
  y: number,
  rowKey: anything(),
  rowIndex: number,
  offsetY: number,
  columnKey: anything(),
  columnIndex: number,
  offsetX: number,
});

export type ScrollPosition = ValueOf<typeof scrollPosition>;

export interface RowDragDetail {
  readonly rows: readonly Pick<RowRecord, 'key' | 'data' | 'index'>[];
}

export interface DropPlace {
  /** The place that the rows would take. */
  readonly rowIndex?: number;
  readonly columnIndex?: number;
}

type DragCallback = (event: DragEvent, detail?: RowDragDetail) => unknown;
/** Accepts a drag by returning false, or by preventing the event's default. */
type DropCallback = (event: DragEvent, place: DropPlace) => unknown;

const dataTypes = either(string, list(string));
const dropTarget = record({
  /** Drags that carry one of these types are accepted. */
  dataTypes,
  dragEnter: onlyBound<DropCallback>(),
  dragOver: onlyBound<DropCallback>(),
  dragLeave: onlyBound<DropCallback>(),
  drop: onlyBound<DropCallback>(),
});

export interface RowDragOptions {
  /** The dragged rows are written under these types. */
  readonly dataTypes?: string | readonly string[] | null;
  readonly dragStart?: DragCallback | null;
  readonly drag?: DragCallback | null;
  readonly dragEnd?: DragCallback | null;
}

const dnd = record({
  /** Which selected rows can be dragged. */
  drag: either(string, object()).as<'rows' | { readonly rows?: RowDragOptions | null }>(),
  drop: record({ rows: dropTarget, columns: dropTarget }),
  reorder: record({ columns: oneOf('enabled', 'disabled') }),
});

const selectionMode = oneOf('none', 'single', 'multiple');

export const kxTable = element(
  'kx-table',
  {
    data: anything<DataProvider | TableDataSource | null>(),
    columns: list(record(column)).writeback(),
    /** Holds for every column that does not say otherwise. */
    columnsDefault: record(column),
    as: string,
    display: oneOf('list', 'grid').or('list'),
    horizontalGridVisible: switched.or('auto'),
    verticalGridVisible: switched.or('auto'),
    /** "fixed" shares the width out by the columns' weights; "contents" gives each what it needs. */
    layout: oneOf('contents', 'fixed').or('contents'),
    row: record({ renderer: onlyBound<(context: RowContext) => Drawn>() }),
    editMode: oneOf('none', 'rowEdit').or('none'),
    editRow: rowPlace.writeback(),
    addRowDisplay: oneOf('hidden', 'top').or('hidden'),
    currentRow: rowPlace.writeback(),
    selected: object<SelectedKeys>().or({ row: new KeySetImpl(), column: new KeySetImpl() }).writeback(),
    selection: list(object()).as<SelectionRanges>().or([]).writeback(),
    selectionMode: record({ row: selectionMode, column: selectionMode }).strictly(),
    selectionRequired: boolean.or(false),
    selectAllControl: oneOf('visible', 'hidden').or('visible'),
    firstSelectedRow: object<{ readonly key: unknown; readonly data: unknown }>()
      .or({ key: null, data: null })
      .writeback(),
    scrollPosition: scrollPosition.or({ x: 0, y: 0 }).writeback(),
    /** Whether a position is found again by its row's key, and not by its place alone. */
    scrollToKey: oneOf('auto', 'always', 'never').or('auto'),
    scrollPolicy: oneOf('loadMoreOnScroll', 'loadAll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Scrolls the table in place of the table itself: an element around it, or a selector. */
      scroller: either(string, object()).as<string | HTMLElement>(),
      /** What covers the edges of that scroller, as CSS lengths or pixels. */
      scrollerOffsetTop: either(number, string),
      scrollerOffsetBottom: either(number, string),
      scrollerOffsetStart: either(number, string),
      scrollerOffsetEnd: either(number, string),
    }).or({ fetchSize: 25, maxCount: 500 }),
    emptyText: string,
    /** The columns whose cells name their row. */
    accessibility: record({ rowHeader: either(string, list(string)) }),
    dnd,
    disabled: boolean,
  },
  {
    methods: ['refresh', 'refreshRow', 'getNodeBySubId', 'getSubIdByNode', 'getContextByNode', 'getDataForVisibleRow'],
    events: [
      'kxSort',
      'kxBeforeCurrentRow',
      'kxBeforeRowEdit',
      'kxBeforeRowEditEnd',
      'kxBeforeRowAddEnd',
      'kxRowAction',
      'kxAnimateStart',
      'kxAnimateEnd',
    ],
    slots: [
      'rowTemplate',
      'cellTemplate',
      'headerTemplate',
      'footerTemplate',
      'addRowTemplate',
      'addRowCellTemplate',
      'noData',
      'bottom',
      'contextMenu',
    ],
    extension: { _INNER_ELEM: 'table', _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] },
  },
);

export type TableOptions = OptionsOf<typeof kxTable>;
