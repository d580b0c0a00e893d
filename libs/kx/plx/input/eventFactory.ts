import type { Animator } from '../anim/animator.ts';
import type { Id } from '../component/contract.ts';
import type { Point } from '../geom/point.ts';
import type { Displayable } from '../scene/displayable.ts';

type Records = readonly Readonly<Record<string, unknown>>[];
type Stage = 'start' | 'move' | 'end';
/** Of an axis along the time. Those of the application's own are records, which their names alone would not bring back. */
type Scale = string | { readonly name: string };

/** A place on an axis: a number or a date's text. Undefined where a gesture leaves that axis alone. */
type AxisValue = number | string | undefined;

/** How far the edges of the range on show move, in pixels: since the last event and, as totals, since the gesture began. */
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

/** Along an axis that a marquee does not resize, place and extent are undefined. */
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

/** Only "panning" and "panned" tell of places. */
interface PanStep {
  readonly newX?: number | undefined;
  readonly newY?: number | undefined;
  readonly oldX?: number | undefined;
  readonly oldY?: number | undefined;
  /** What moves the content there, so that others can move along with it. */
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

/** 0 is an id like any other: the first record's key is often 0. */
const withId = (id: Id): { readonly id?: Id } => (id === undefined || id === null || id === '' ? {} : { id });

function listOf(categories: string | readonly string[] | undefined): readonly string[] {
  if (categories === undefined) return [];
  return typeof categories === 'string' ? [categories] : categories;
}

/** Makes what components tell their widget and each other. Where there is much to tell, it comes as one record. */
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
  /** The user wants a container of a diagram to open or close. */
  newBeforeExpandCollapseEvent: (type: 'beforeExpand' | 'beforeCollapse', id: Id) => ({ type, ...withId(id) }) as const,
  /** Asks at once whether what was on show before a new layout is to be left. */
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

  newMarqueeEvent: (subtype: Stage, area: MarqueeArea, ctrlKey: boolean) =>
    ({ type: 'plxMarquee', subtype, ...area, ctrlKey }) as const,
  newPanZoomEvent: (subtype: `${'pan' | 'pinch'}${'Start' | 'Move' | 'End'}` | 'zoom', steps: RangeSteps) =>
    ({ type: 'plxPanZoom', subtype, ...steps }) as const,
  newPanEvent: (subtype: PanSubtype, step: PanStep = {}) => ({ type: 'plxPan', subtype, ...step }) as const,
  newZoomEvent: (subtype: ZoomSubtype, step: ZoomStep = {}) =>
    ({ type: 'plxZoom', subtype, ...step, panAndZoom: !!step.panAndZoom }) as const,
  newSimpleScrollbarEvent: (subtype: Stage, newMin: number, newMax: number) =>
    ({ type: 'plxSimpleScrollbar', subtype, newMin, newMax }) as const,
  newOverviewEvent: (subtype: string, window: OverviewWindow) => ({ type: 'overview', subtype, ...window }) as const,

  newChartSelectionEvent: (selection: readonly Id[], complete: boolean, range: SelectedChartRange) =>
    ({ type: 'selection', selection, complete, ...range }) as const,
  newChartViewportChangeEvent: (complete: boolean, range: ChartRange) =>
    ({ type: 'viewportChange', complete, ...range }) as const,
  /** Without values all of the map is shown. */
  newThematicMapViewportChangeEvent: (panX?: number, panY?: number, zoom?: number) =>
    ({ type: 'viewportChange', panX, panY, zoom }) as const,
  /** Each set of data on a map has a selection of its own. */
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
