import type { ComponentEvent, Peer } from '../../../plx/component/contract.ts';
import type { Point } from '../../../plx/geom/point.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import type { ToolkitMouseEvent } from '../../../plx/input/mouseEvent.ts';
import type { EventCallback } from '../../../plx/input/peerManager.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Chart } from '../chart.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { OTHER_ID } from '../data/shares.ts';
import { getHoverBehavior } from '../interactionOptions.ts';
import { getHoverBehaviorDelay } from '../style/sizes.ts';

export type DragMode = 'pan' | 'zoom' | 'select' | 'off';

/** What a drag does in the plot area: pan and zoom, or draw a marquee. */
export interface DragHandler {
  processDragStart(point: Point, isAdding: boolean): ComponentEvent | undefined;
  processDragMove(point: Point, isAdding: boolean): ComponentEvent | undefined;
  processDragEnd(point: Point, isAdding: boolean): ComponentEvent | undefined;
  getCursor(point: Point): string;
}

/** Moves the data cursor with the pointer. */
export interface CursorHandler {
  processMove(point: Point, isForced?: boolean): void;
  processEnd(isForced?: boolean): void;
}

interface DragButton extends Displayable {
  setToggled(isToggled: boolean): void;
}

interface Drillable extends Peer {
  isDrillable(): boolean;
  getId(): ChartDataItem;
}

const isDrillable = (peer: Peer): peer is Drillable =>
  'isDrillable' in peer &&
  typeof peer.isDrillable === 'function' &&
  peer.isDrillable() === true &&
  peer.getId?.() instanceof ChartDataItem;

/** What the user does with a chart. */
export class ChartEventManager extends EventManager<Chart> {
  static readonly DRAG_MODE_PAN = 'pan';
  static readonly DRAG_MODE_ZOOM = 'zoom';
  static readonly DRAG_MODE_SELECT = 'select';
  static readonly DRAG_MODE_OFF = 'off';

  selectButton: DragButton | undefined;
  panButton: DragButton | undefined;
  zoomButton: DragButton | undefined;
  readonly #chart: Chart;
  #dragMode: DragMode = 'off';
  #panZoom: DragHandler | undefined;
  #marqueeZoom: DragHandler | undefined;
  #marqueeSelect: DragHandler | undefined;
  #dataCursor: CursorHandler | undefined;

  constructor(chart: Chart, callback: EventCallback) {
    super(chart.getCtx(), callback, chart);
    this.#chart = chart;
  }

  /** Whether a drag can do this in the chart as it is now. */
  canDrag(mode: DragMode): boolean {
    const handlers = { pan: this.#panZoom, zoom: this.#marqueeZoom, select: this.#marqueeSelect, off: undefined };
    return handlers[mode] !== undefined;
  }

  getDragMode(): DragMode {
    return this.#dragMode;
  }

  /** Without a mode the chart begins with the one that its options allow first. */
  setDragMode(mode?: DragMode): void {
    this.#dragMode = mode ?? (this.#panZoom ? 'pan' : this.#marqueeSelect ? 'select' : 'off');
  }

  setPanZoomHandler(handler: DragHandler | undefined): void {
    this.#panZoom = handler;
  }

  setMarqueeZoomHandler(handler: DragHandler | undefined): void {
    this.#marqueeZoom = handler;
  }

  setMarqueeSelectHandler(handler: DragHandler | undefined): void {
    this.#marqueeSelect = handler;
  }

  setDataCursorHandler(handler: CursorHandler | undefined): void {
    this.#dataCursor = handler;
  }

  getDataCursorHandler(): CursorHandler | undefined {
    return this.#dataCursor;
  }

  setDragButtonsVisible(isVisible: boolean): void {
    this.#chart.dragButtons?.setVisible(isVisible);
  }

  onSelectButtonClick(): void {
    this.setDragMode('select');
  }

  onPanButtonClick(): void {
    this.setDragMode('pan');
  }

  onZoomButtonClick(): void {
    this.setDragMode(this.#marqueeZoom ? 'zoom' : 'pan');
  }

  /** After a change of the viewport. */
  autoToggleZoomButton(): void {}

  hideHoverFeedback(): void {
    this.hideTooltip();
    this.#dataCursor?.processEnd(true);
  }

  /** Before the picture goes that the handlers and buttons belong to. */
  forgetPicture(): void {
    this.hideHoverFeedback();
    this.setPanZoomHandler(undefined);
    this.setMarqueeZoomHandler(undefined);
    this.setMarqueeSelectHandler(undefined);
    this.setDataCursorHandler(undefined);
    this.selectButton = undefined;
    this.panButton = undefined;
    this.zoomButton = undefined;
  }

  /** Tells that the user wants to see what is behind an item, a series, or a slice that stands for several. */
  processDrillEvent(peer: Peer | undefined): void {
    if (!peer || !isDrillable(peer)) return;
    const { id, series, group } = peer.getId();
    const isSeries = group === undefined;
    const subType = series === OTHER_ID ? 'multiSeries' : isSeries ? 'series' : 'item';
    this.FireEvent(EventFactory.newChartDrillEvent(isSeries ? series : (id ?? peer.getId()), series, group, subType));
  }

  /** The legend and the axes have managers of their own: a click there leaves the selection as it is. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    const { target } = event;
    const { legend, xAxis, yAxis, y2Axis } = this.#chart;
    const isInPart = [legend, xAxis, yAxis, y2Axis].some((part) => part && target?.isDescendantOf(part));
    // What the legend hides, it draws anew, and the chart with it.
    if (!isInPart && target?.isDescendantOf(this.#chart)) super.OnClick(event);
  }

  /** The data cursor says what the nearest item is worth, also where the pointer meets none. */
  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    super.OnMouseMove(event);
    this.#dataCursor?.processMove(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
  }

  protected override PreOnMouseOut(event: ToolkitMouseEvent): void {
    super.PreOnMouseOut(event);
    if (!event.relatedTarget?.isDescendantOf(this.#chart)) this.#dataCursor?.processEnd();
  }

  protected override IsTapShown(): boolean {
    return this.#dataCursor !== undefined || super.IsTapShown();
  }

  override getTooltipsEnabled(peer?: Peer): boolean {
    const isItem = peer !== undefined && 'getSeriesIndex' in peer;
    return !(this.#dataCursor && isItem) && super.getTooltipsEnabled(peer);
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    this.processDrillEvent(this.GetLogicalObject(event.target));
  }

  protected override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const chart = this.#chart;
    if (getHoverBehavior(chart) !== 'dim') return;
    const categories = isOver ? [...(peer.getCategories?.() ?? [])] : [];
    chart.getOptions().highlightedCategories = categories;
    this.RolloverHandler.processEvent(EventFactory.newCategoryHighlightEvent(categories, isOver), chart.getObjects(), {
      firstDelay: getHoverBehaviorDelay(chart),
      isAnyMatch: chart.getOptions().highlightMatch === 'any',
    });
  }
}
