import type { Animator } from '../anim/animator.ts';
import type { Id } from '../component/contract.ts';
import type { Point } from '../geom/point.ts';
import type { Displayable } from '../scene/displayable.ts';

type Records = readonly Readonly<Record<string, unknown>>[];
type GesturePhase = 'start' | 'move' | 'end';
/**
 * Scale of a time axis. The application's own scales are passed as records, because their names alone wouldn't be
 * enough to restore them.
 */
type Scale = string | { readonly name: string };

/** Position on an axis: a number or the text of a date. Undefined if a gesture doesn't affect the axis. */
type AxisValue = number | string | undefined;

/**
 * Movement of the edges of the visible range, in pixels: since the last event and, as totals, since the start of the
 * gesture.
 */
export interface RangeSteps {
  readonly dxMin: number;
  readonly dxMax: number;
  readonly dyMin: number;
  readonly dyMax: number;
  readonly dxMinTotal: number;
  readonly dxMaxTotal: number;
  readonly dyMinTotal: number;
  readonly dyMaxTotal: number;
}

/** Position and size are undefined along an axis that the marquee doesn't resize. */
export interface MarqueeArea {
  readonly x: number | undefined;
  readonly y: number | undefined;
  readonly w: number | undefined;
  readonly h: number | undefined;
}

interface OverviewWindow {
  readonly newX1?: number | undefined;
  readonly newX2?: number | undefined;
  readonly newY1?: number | undefined;
  readonly newY2?: number | undefined;
  readonly oldX1?: number | undefined;
  readonly oldX2?: number | undefined;
  readonly oldY1?: number | undefined;
  readonly oldY2?: number | undefined;
}

interface ChartRange {
  readonly xMin?: AxisValue;
  readonly xMax?: AxisValue;
  readonly startGroup?: Id;
  readonly endGroup?: Id;
  readonly yMin?: AxisValue;
  readonly yMax?: AxisValue;
}

interface SelectedChartRange extends ChartRange {
  readonly y2Min?: AxisValue;
  readonly y2Max?: AxisValue;
}

interface TaskMove {
  readonly value: string;
  readonly start: string | undefined;
  readonly end: string | undefined;
  readonly baselineStart: string | undefined;
  readonly baselineEnd: string | undefined;
  readonly rowContext: Readonly<Record<string, unknown>> | undefined;
}

type PanSubtype = 'panning' | 'panned' | 'elasticAnimBegin' | 'dragPanBegin' | 'dragPanEnd';
type ZoomSubtype =
  | 'adjustPanConstraints'
  | 'zooming'
  | 'zoomed'
  | 'zoomToFitBegin'
  | 'zoomToFitEnd'
  | 'zoomAndCenter'
  | 'elasticAnimBegin'
  | 'dragZoomBegin'
  | 'zoomEnd';

/** Only "panning" and "panned" events have positions. */
interface PanStep {
  readonly newX?: number | undefined;
  readonly newY?: number | undefined;
  readonly oldX?: number | undefined;
  readonly oldY?: number | undefined;
  /** Animation that moves the content, so that other parts can move with it. */
  readonly animator?: Animator | undefined;
  readonly zoom?: number | undefined;
}

interface ZoomStep {
  readonly newZoom?: number | undefined;
  readonly oldZoom?: number | undefined;
  readonly animator?: Animator | undefined;
  readonly centerPoint?: Point | undefined;
  readonly pos?: Point | undefined;
  readonly panAndZoom?: boolean;
}

/** Omits empty IDs. 0 isn't empty: it's often the key of the first record. */
const withId = (id: Id): { readonly id?: Id } => (id === undefined || id === null || id === '' ? {} : { id });

function listOf(categories: string | readonly string[] | undefined): readonly string[] {
  if (categories === undefined) return [];
  return typeof categories === 'string' ? [categories] : categories;
}

/**
 * Creates the events that components send to their widget and to each other. If an event has many values, they are
 * passed as one record.
 */
export const EventFactory = {
  newEvent: <Type extends string>(type: Type, id?: Id): { readonly type: Type; readonly id?: Id } => ({
    type,
    ...withId(id),
  }),

  newReadyEvent: () => ({ type: 'ready' }) as const,
  newRenderEvent: () => ({ type: 'plxRender' }) as const,
  newOptionChangeEvent: (key: string, value: unknown, optionMetadata?: object) =>
    ({ type: 'optionChange', key, value, optionMetadata }) as const,
  newValueChangeEvent: (oldValue: unknown, newValue: unknown, complete: boolean) =>
    ({ type: 'valueChange', oldValue, newValue, complete }) as const,
  newSelectionEvent: (selection: readonly Id[]) => ({ type: 'selection', selection }) as const,
  newTouchHoldReleaseEvent: (nativeEvent: TouchEvent) => ({ type: 'touchHoldRelease', nativeEvent }) as const,
  newActionTooltipEvent: (type: 'actionTooltipStarted' | 'actionTooltipClosed', target: Displayable | undefined) =>
    ({ type, target }) as const,

  newCategoryHideEvent: (category: string, hiddenCategories: readonly string[]) =>
    ({ type: 'categoryHide', category, hiddenCategories }) as const,
  newCategoryShowEvent: (category: string, hiddenCategories: readonly string[]) =>
    ({ type: 'categoryShow', category, hiddenCategories }) as const,
  newCategoryHighlightEvent: (categories: string | readonly string[] | undefined, isOver: boolean) =>
    ({ type: 'categoryHighlight', _highlightType: isOver ? 'over' : 'out', categories: listOf(categories) }) as const,

  newDrillEvent: (id: Id, subType?: string) =>
    ({ type: 'drill', ...withId(id), ...(subType ? { subType } : {}) }) as const,
  newChartDrillEvent: (id: Id, series: Id, group: Id, subType?: string) =>
    ({ type: 'drill', ...withId(id), ...(subType ? { subType } : {}), series, group }) as const,
  newTreeDrillEvent: (id: Id, data: unknown, component: unknown) =>
    ({ type: 'drill', ...withId(id), data, component }) as const,
  newBreadcrumbsDrillEvent: (id: Id) => ({ type: 'breadcrumbsDrill', ...withId(id) }) as const,
  newExpandCollapseEvent: (type: 'expand' | 'collapse', id: Id, data: unknown, component: unknown, expanded: unknown) =>
    ({ type, ...withId(id), expanded, data, component }) as const,
  /** The user wants to expand or collapse a container of a diagram. */
  newBeforeExpandCollapseEvent: (type: 'beforeExpand' | 'beforeCollapse', id: Id) => ({ type, ...withId(id) }) as const,
  /** Sent before a new layout is shown. The widget can reset pan and zoom while it handles this event. */
  newBeforePanZoomResetEvent: () => ({ type: 'beforePanZoomReset' }) as const,
  newGanttExpandCollapseEvent: (
    type: 'expand' | 'collapse',
    id: Id,
    rowData: unknown,
    itemData: unknown,
    expanded: unknown,
  ) => ({ type, ...withId(id), rowData, itemData, expanded }) as const,
  newTreemapIsolateEvent: (id?: Id) => ({ type: 'isolate', ...withId(id) }) as const,
  /** The angle is in degrees and keeps its sign. */
  newSunburstRotationEvent: (startAngle: number, complete: boolean) =>
    ({ type: 'rotation', startAngle: startAngle % 360, complete }) as const,

  newMarqueeEvent: (subtype: GesturePhase, area: MarqueeArea, ctrlKey: boolean) =>
    ({ type: 'plxMarquee', subtype, ...area, ctrlKey }) as const,
  newPanZoomEvent: (subtype: `${'pan' | 'pinch'}${'Start' | 'Move' | 'End'}` | 'zoom', steps: RangeSteps) =>
    ({ type: 'plxPanZoom', subtype, ...steps }) as const,
  newPanEvent: (subtype: PanSubtype, step: PanStep = {}) => ({ type: 'plxPan', subtype, ...step }) as const,
  newZoomEvent: (subtype: ZoomSubtype, step: ZoomStep = {}) =>
    ({ type: 'plxZoom', subtype, ...step, panAndZoom: !!step.panAndZoom }) as const,
  newSimpleScrollbarEvent: (subtype: GesturePhase, newMin: number, newMax: number) =>
    ({ type: 'plxSimpleScrollbar', subtype, newMin, newMax }) as const,
  newOverviewEvent: (subtype: string, window: OverviewWindow) => ({ type: 'overview', subtype, ...window }) as const,

  newChartSelectionEvent: (selection: readonly Id[], complete: boolean, range: SelectedChartRange) =>
    ({ type: 'selection', selection, complete, ...range }) as const,
  newChartViewportChangeEvent: (complete: boolean, range: ChartRange) =>
    ({ type: 'viewportChange', complete, ...range }) as const,
  /** Without values, the whole map is visible. */
  newThematicMapViewportChangeEvent: (panX?: number, panY?: number, zoom?: number) =>
    ({ type: 'viewportChange', panX, panY, zoom }) as const,
  /** Each data set on a map has its own selection. */
  newThematicMapSelectionEvent: (clientId: string, selection: readonly Id[]) =>
    ({ type: 'selection', clientId, selection }) as const,

  newTimelineViewportChangeEvent: (viewportStart: string, viewportEnd: string, minorAxisScale: Scale) =>
    ({ type: 'viewportChange', viewportStart, viewportEnd, minorAxisScale }) as const,
  newTimelineMoveEvent: (itemContexts: Records, value: string, start: string, end: string) =>
    ({ type: 'move', itemContexts, value, start, end }) as const,
  newTimelineResizeEvent: (
    itemContexts: Records,
    value: string,
    start: string,
    end: string,
    typeDetail: 'start' | 'end',
  ) => ({ type: 'resize', itemContexts, value, start, end, typeDetail }) as const,
  newTimelineOverviewEvent: (subtype: string, itemId?: Id, isMultiSelect?: boolean) =>
    ({ type: 'timeline', subtype, itemId, isMultiSelect }) as const,

  newGanttViewportChangeEvent: (
    viewportStart: string,
    viewportEnd: string,
    majorAxisScale: Scale | undefined,
    minorAxisScale: Scale,
  ) => ({ type: 'viewportChange', viewportStart, viewportEnd, majorAxisScale, minorAxisScale }) as const,
  newGanttMoveEvent: (taskContexts: Records, move: TaskMove) => ({ type: 'move', taskContexts, ...move }) as const,
  newGanttResizeEvent: (
    taskContexts: Records,
    value: string,
    start: string,
    end: string,
    typeDetail: 'start' | 'end',
  ) => ({ type: 'resize', taskContexts, value, start, end, typeDetail }) as const,
  newGanttScrollPositionChangeEvent: (y: number, rowIndex: number, offsetY: number) =>
    ({ type: 'scrollPositionChange', y, rowIndex, offsetY }) as const,
} as const;
