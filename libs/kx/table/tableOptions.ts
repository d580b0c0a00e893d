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

/** Result of a renderer: content to insert, or undefined if it has written into `parentElement` itself. */
// biome-ignore lint/suspicious/noConfusingVoidType: functions that return nothing are meant
export type RendererResult =
  Node | readonly Node[] | string | { readonly insert: Node | string } | null | undefined | void;

const enabledState = oneOf('auto', 'enabled', 'disabled');

const column = {
  /** Generated from the column's index by default. */
  id: string,
  headerText: string,
  /** Attribute of the rows, or a path to one. The cells show it, and the column is sorted by it. */
  field: string,
  /** With "auto", the column is sortable if the data is. */
  sortable: enabledState,
  /** Attribute to sort by instead of `field`. */
  sortProperty: string,
  resizable: oneOf('enabled', 'disabled'),
  width: either(number, string),
  minWidth: either(number, string),
  maxWidth: either(number, string),
  /** Relative share of the remaining width in the fixed layout. */
  weight: number,
  /** Edge at which the column stays while the others scroll. */
  frozenEdge: oneOf('start', 'end'),
  className: string,
  style: string,
  headerClassName: string,
  headerStyle: string,
  footerClassName: string,
  footerStyle: string,
  headerRenderer: onlyBound<(context: HeaderContext) => RendererResult>(),
  renderer: onlyBound<(context: CellContext) => RendererResult>(),
  footerRenderer: onlyBound<(context: FooterContext) => RendererResult>(),
  /** Names of the slots that contain the templates. */
  headerTemplate: string,
  template: string,
  footerTemplate: string,
  showRequired: boolean,
};

/** A column as the application defines it. */
export type ColumnDefinition = ValueOf<ReturnType<typeof record<typeof column>>>;

export interface SelectedKeys {
  readonly row?: KeySet | null;
  readonly column?: KeySet | null;
}

interface RangeEnd<Value> {
  readonly row?: Value | null;
  readonly column?: Value | null;
}

/** Indexes refer to the data, not to the displayed rows. */
export interface SelectionRange {
  readonly startIndex?: RangeEnd<number> | null;
  readonly endIndex?: RangeEnd<number> | null;
  readonly startKey?: RangeEnd<unknown> | null;
  readonly endKey?: RangeEnd<unknown> | null;
}

export type SelectionRanges = readonly SelectionRange[] & { readonly inverted?: boolean };

/** Identifies a row by its key, or by its index among the displayed rows. */
const rowPlace = record({ rowKey: anything(), rowIndex: number });

export type RowPlace = ValueOf<typeof rowPlace>;

/** Keys take precedence over indexes, and indexes over pixels. */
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
  /** Index at which the rows would be inserted. */
  readonly rowIndex?: number;
  readonly columnIndex?: number;
}

type DragCallback = (event: DragEvent, detail?: RowDragDetail) => unknown;
/** Accepts a drag by returning false, or by preventing the default action of the event. */
type DropCallback = (event: DragEvent, place: DropPlace) => unknown;

const dataTypes = either(string, list(string));
const dropTarget = record({
  /** Drags that contain data of one of these types are accepted. */
  dataTypes,
  dragEnter: onlyBound<DropCallback>(),
  dragOver: onlyBound<DropCallback>(),
  dragLeave: onlyBound<DropCallback>(),
  drop: onlyBound<DropCallback>(),
});

export interface RowDragOptions {
  /** Data types under which the dragged rows are stored. */
  readonly dataTypes?: string | readonly string[] | null;
  readonly dragStart?: DragCallback | null;
  readonly drag?: DragCallback | null;
  readonly dragEnd?: DragCallback | null;
}

const dnd = record({
  /** Lets users drag the selected rows. */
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
    /** Defaults for all columns. */
    columnsDefault: record(column),
    as: string,
    display: oneOf('list', 'grid').or('list'),
    horizontalGridVisible: enabledState.or('auto'),
    verticalGridVisible: enabledState.or('auto'),
    /** "fixed" distributes the width by the columns' weights, "contents" according to their content. */
    layout: oneOf('contents', 'fixed').or('contents'),
    row: record({ renderer: onlyBound<(context: RowContext) => RendererResult>() }),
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
    /** Whether a scroll position is restored by the key of its row, not only by its coordinates. */
    scrollToKey: oneOf('auto', 'always', 'never').or('auto'),
    scrollPolicy: oneOf('loadMoreOnScroll', 'loadAll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Element around the table that scrolls it instead of the table's own scroller, or a selector for it. */
      scroller: either(string, object()).as<string | HTMLElement>(),
      /** Size of the covered edges of that scroller, in pixels or as CSS lengths. */
      scrollerOffsetTop: either(number, string),
      scrollerOffsetBottom: either(number, string),
      scrollerOffsetStart: either(number, string),
      scrollerOffsetEnd: either(number, string),
    }).or({ fetchSize: 25, maxCount: 500 }),
    emptyText: string,
    /** Ids of the columns whose cells name their row. */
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
