import type { ComponentEvent, EventCallback, Peer } from '../../../plx/component/contract.ts';
import type { Point } from '../../../plx/geom/point.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import type { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { MarqueeHandler } from '../../../plx/input/pointer/marqueeHandler.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import type { PanZoomEvent, PanZoomHandler } from '../../../plx/input/pointer/panZoomHandler.ts';
import { WheelTurn } from '../../../plx/input/pointer/wheelTurn.ts';
import type { ComponentTouchEvent } from '../../../plx/input/touch/componentTouchEvent.ts';
import type { ToolkitTouchEvent } from '../../../plx/input/touch/touchEvent.ts';
import type { TouchResponse } from '../../../plx/input/touch/touchResponse.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import type { Chart } from '../chart.ts';
import { isBLAC } from '../chartTypes.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { OTHER_ID } from '../data/shares.ts';
import { getHoverBehavior, isZoomable } from '../interactionOptions.ts';
import { getHoverBehaviorDelay } from '../style/sizes.ts';
import { getAxisBoundsByDelta } from './axisBounds.ts';
import {
  type DropTarget,
  findDropTarget,
  getDraggedContexts,
  getDragType,
  getDropBackground,
  markDrop,
} from './chartDnd.ts';
import { ChartFingerDrag } from './chartFingerDrag.ts';
import { ChartMouseDrag } from './chartMouseDrag.ts';
import { ChartObjPeer } from './chartObjPeer.ts';
import { DeferredLabels } from './deferredLabels.ts';

export type DragMode = 'pan' | 'zoom' | 'select' | 'off';

/** Moves the data cursor with the pointer. */
export interface CursorHandler {
  processMove(point: Point, isForced?: boolean): void;
  processEnd(isForced?: boolean): void;
}

interface DragButton extends Displayable {
  isToggled(): boolean;
  setToggled(isToggled: boolean): void;
}

interface Drillable extends Peer {
  isDrillable(): boolean;
  getId(): ChartDataItem;
  getGroupIndex(): number;
}

const isDrillable = (peer: Peer): peer is Drillable =>
  'isDrillable' in peer &&
  typeof peer.isDrillable === 'function' &&
  peer.isDrillable() === true &&
  'getGroupIndex' in peer &&
  peer.getId?.() instanceof ChartDataItem;

/**
 * Handles user actions in a chart: panning, zooming, drawing marquees, drilling, and dragging data out of the chart or
 * onto it. Contains everything that drags by mouse and finger have in common. `ChartMouseDrag` and `ChartFingerDrag`
 * handle the rest.
 */
export class ChartEventManager extends EventManager<Chart> {
  static readonly DRAG_MODE_PAN = 'pan';
  static readonly DRAG_MODE_ZOOM = 'zoom';
  static readonly DRAG_MODE_SELECT = 'select';
  static readonly DRAG_MODE_OFF = 'off';

  readonly chart: Chart;
  readonly labels = new DeferredLabels();
  selectButton: DragButton | undefined;
  panButton: DragButton | undefined;
  zoomButton: DragButton | undefined;
  panZoom: PanZoomHandler | undefined;
  #marqueeZoom: MarqueeHandler | undefined;
  #marqueeSelect: MarqueeHandler | undefined;
  #dataCursor: CursorHandler | undefined;
  #dragMode: DragMode = 'off';
  /** The user's choice of what a drag does, while the buttons for it are recreated. */
  #chosenButton: 'select' | 'pan' | 'zoom' | 'none' | undefined;
  readonly #mouse = new ChartMouseDrag(this);
  readonly #fingers = new ChartFingerDrag(this);
  readonly #wheel = new WheelTurn();
  #isSettingFocus = false;

  constructor(chart: Chart, callback: EventCallback) {
    super(chart.getCtx(), callback, chart);
    this.chart = chart;
  }

  override destroy(): void {
    this.labels.clear();
    this.#mouse.stop();
    super.destroy();
  }

  pointOf({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): Point {
    return this.getCtx().pageToStageCoords(pageX, pageY);
  }

  /** Sends an event to the chart. Returns whether there was one. */
  emit(event: ComponentEvent | undefined): boolean {
    if (event) this.FireEvent(event, this.chart);
    return event !== undefined;
  }

  // Handlers and buttons, which belong to a single picture.

  hideHoverFeedback(): void {
    this.hideTooltip();
    this.#dataCursor?.processEnd(true);
  }

  /** Called before the items are removed, alone or with the whole picture. */
  clearItems(): void {
    this.getCtx().hideTooltips();
    this.#dataCursor?.processEnd(true);
    this.labels.clear();
  }

  /** Called before the picture is removed, together with its buttons. A gesture continues in the next one. */
  clearPicture(): void {
    this.clearItems();
    this.setDataCursorHandler(undefined);
    this.#forgetButtons();
  }

  /** Called when there is nothing left to move. */
  clearGestureHandlers(): void {
    this.panZoom = undefined;
    this.#marqueeZoom = undefined;
    this.#marqueeSelect = undefined;
  }

  /** Handlers belong to a single picture. Each continues a gesture that started in the previous one. */
  setPanZoomHandler(handler: PanZoomHandler | undefined): void {
    if (this.panZoom) handler?.takeOver(this.panZoom);
    this.panZoom = handler;
  }

  setMarqueeZoomHandler(handler: MarqueeHandler | undefined): void {
    if (this.#marqueeZoom) handler?.takeOver(this.#marqueeZoom);
    this.#marqueeZoom = handler;
  }

  setMarqueeSelectHandler(handler: MarqueeHandler | undefined): void {
    if (this.#marqueeSelect) handler?.takeOver(this.#marqueeSelect);
    this.#marqueeSelect = handler;
  }

  setDataCursorHandler(handler: CursorHandler | undefined): void {
    this.#dataCursor = handler;
  }

  getDataCursorHandler(): CursorHandler | undefined {
    return this.#dataCursor;
  }

  // Drag modes.

  /** Whether the current chart supports this kind of drag. */
  canDrag(mode: DragMode): boolean {
    return this.#handlerOf(mode) !== undefined;
  }

  getDragMode(): DragMode {
    return this.#dragMode;
  }

  /**
   * Without a mode, uses the first one that the options allow. On touch devices, a finger scrolls the page until the
   * user chooses a mode.
   */
  setDragMode(mode?: DragMode): void {
    if (mode) {
      this.#dragMode = mode;
      return;
    }
    if (this.isInGesture()) return;
    const first = (['pan', 'select'] as const).find((one) => this.canDrag(one));
    this.#dragMode = this.isByTouch ? 'off' : (first ?? 'off');
    this.autoToggleZoomButton();
  }

  /** Whether the user is currently panning, zooming or drawing a marquee. */
  isInGesture(): boolean {
    return [this.panZoom, this.#marqueeZoom, this.#marqueeSelect].some((handler) => handler?.isActive());
  }

  /**
   * Returns the handler for drags in the current mode. If the options let the user choose, a point can change the mode:
   * a drag in the plot area pans, and one beside it marks the range to zoom to.
   */
  _getDragHandler(point?: Point): PanZoomHandler | MarqueeHandler | undefined {
    const isModeByPosition = (this.chart.getOptions().dragMode ?? 'user') === 'user' && isBLAC(this.chart);
    if (point && isModeByPosition && (this.#dragMode === 'pan' || this.#dragMode === 'zoom')) {
      this.#dragMode = this.panZoom?.isWithinBounds(point) ? 'pan' : 'zoom';
    }
    return this.#handlerOf(this.#dragMode);
  }

  /** Returns whether there was a drag that had an effect. */
  override endDrag(): boolean {
    this.#mouse.stop();
    this.#fingers.stop();
    return this.emit(this._getDragHandler()?.processDragEnd(undefined, true));
  }

  /** Pans by shares of the plot area. Returns whether the chart can be panned. */
  panBy(shareX: number, shareY: number): boolean {
    return this.emit(this.panZoom?.panBy(shareX, shareY));
  }

  /** Zooms in if the factor is above 1. Returns whether the chart can be zoomed. */
  zoomBy(factor: number): boolean {
    return isZoomable(this.chart) && this.emit(this.panZoom?.zoomBy(factor));
  }

  /** Removes a marquee that is being drawn, and restores the previous selection. */
  cancelMarquee(event: ToolkitKeyboardEvent): void {
    const isZoomCancelled = this.#marqueeZoom?.cancelMarquee();
    const isSelectionCancelled = this.#marqueeSelect?.cancelMarquee();
    if (!isZoomCancelled && !isSelectionCancelled) return;
    this.#mouse.cancel();
    EventManager.consumeEvent(event);
    this.chart.select(this.chart.getOptions().selection ?? []);
    if (!isSelectionCancelled) return;
    // The application was notified of the marquee's selection, so it must also be notified of the restored one.
    const selectedIds = this.chart.getSelectionHandler()?.getSelectedIds() ?? [];
    this.emit(EventFactory.newChartSelectionEvent(selectedIds, false, {}));
  }

  #handlerOf(mode: DragMode): PanZoomHandler | MarqueeHandler | undefined {
    return { pan: this.panZoom, zoom: this.#marqueeZoom, select: this.#marqueeSelect, off: undefined }[mode];
  }

  // Buttons for choosing the drag mode.

  /** Called when the buttons are removed. The next picture has its own. */
  #forgetButtons(): void {
    const buttons = { select: this.selectButton, pan: this.panButton, zoom: this.zoomButton };
    if (Object.values(buttons).some(Boolean)) {
      this.#chosenButton = (['select', 'pan', 'zoom'] as const).find((kind) => buttons[kind]?.isToggled()) ?? 'none';
    }
    this.selectButton = undefined;
    this.panButton = undefined;
    this.zoomButton = undefined;
  }

  /** Returns the user's choice in the previous picture. Undefined in the first one. */
  consumeChosenButton(): 'select' | 'pan' | 'zoom' | 'none' | undefined {
    const chosen = this.#chosenButton;
    this.#chosenButton = undefined;
    return chosen;
  }

  setDragButtonsVisible(isVisible: boolean): void {
    const { dragButtons } = this.chart;
    if (dragButtons && dragButtons.getVisible() !== isVisible) dragButtons.setVisible(isVisible);
  }

  onSelectButtonClick(): void {
    this.#applyButton(this.selectButton, 'select');
  }

  onPanButtonClick(): void {
    this.#applyButton(this.panButton, 'pan');
  }

  onZoomButtonClick(): void {
    this.#applyButton(this.zoomButton, 'zoom');
  }

  /** Switches to zooming if the chart shows everything, and to panning if it's zoomed in. */
  autoToggleZoomButton(): void {
    const { zoomButton, chart } = this;
    if (!zoomButton || this.isByTouch) return;
    const showsEverything = chart.xAxis?.isFullViewport() === true && chart.yAxis?.isFullViewport() === true;
    if (this.#dragMode !== (showsEverything ? 'pan' : 'zoom')) return;
    zoomButton.setToggled(showsEverything);
    this.onZoomButtonClick();
  }

  showDragButtonsAt({ x, y }: Point): void {
    this.setDragButtonsVisible(this.chart.__getAxisSpace().containsPoint(x, y));
  }

  /** Only one button is pressed at a time. When it's released, drags have their default effect again. */
  #applyButton(button: DragButton | undefined, mode: DragMode): void {
    if (button && !button.isToggled()) {
      this.#dragMode = this.isByTouch || !this.panZoom ? 'off' : 'pan';
      return;
    }
    for (const other of [this.selectButton, this.panButton, this.zoomButton]) {
      if (other && other !== button) other.setToggled(false);
    }
    this.setDragMode(mode);
  }

  // Mouse events.

  /** Returns whether a drag has begun. */
  _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    return this.#mouse.start(event);
  }

  _onMouseDragEnd(event: ToolkitMouseEvent): void {
    this.#mouse.end(event);
  }

  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    super.OnMouseDown(event);
    if (this._onMouseDragStart(event)) this.#mouse.trackOnPage();
  }

  /** The data cursor shows the nearest item, even if the pointer isn't on one. */
  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    if (this.#mouse.isDragging) return;
    super.OnMouseMove(event);
    const point = this.pointOf(event);
    const { dragButtons } = this.chart;
    if (dragButtons && event.target?.isDescendantOf(dragButtons)) this.#dataCursor?.processEnd();
    else this.#dataCursor?.processMove(point);
    if (this.isByTouch) return;
    this.chart.setCursor(this._getDragHandler(point)?.getCursor(point) ?? 'default');
    this.showDragButtonsAt(point);
  }

  protected override OnMouseWheel(event: ToolkitMouseEvent): void {
    if (!isZoomable(this.chart)) return;
    const point = this.pointOf(event);
    const zoom = this.panZoom?.processMouseWheel(point, event.wheelDelta ?? 0);
    if (!zoom || !this.#wheel.isForDrawing(event.getNativeEvent(), () => this.#wouldMove(zoom))) return;
    this.emit(zoom);
    EventManager.consumeEvent(event);
    this.#dataCursor?.processMove(point);
  }

  /** If the chart can't zoom out any further, the wheel scrolls the page. */
  #wouldMove({ dxMin, dxMax, dyMin, dyMax }: PanZoomEvent): boolean {
    return !getAxisBoundsByDelta(this.chart, dxMin, dxMax, dyMin, dyMax).unchanged;
  }

  protected override PreOnMouseOut(event: ToolkitMouseEvent): void {
    super.PreOnMouseOut(event);
    if (event.relatedTarget?.isDescendantOf(this.chart)) return;
    this.#dataCursor?.processEnd();
    if (!this.isByTouch) this.setDragButtonsVisible(false);
  }

  /** The legend, the axes and the scrollbars handle clicks themselves, so clicking them keeps the selection. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    if (this.#mouse.consumeDragClick()) return;
    const { target } = event;
    const { legend, xAxis, yAxis, y2Axis, overview, xScrollbar, yScrollbar } = this.chart;
    const parts = [legend, xAxis, yAxis, y2Axis, overview, xScrollbar, yScrollbar];
    const isInPart = parts.some((part) => part && target?.isDescendantOf(part));
    // A click in the legend can redraw the chart, so that its target is no longer part of it.
    if (!isInPart && target?.isDescendantOf(this.chart)) super.OnClick(event);
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    this.processDrillEvent(this.GetLogicalObject(event.target));
  }

  /** Reports that the user wants to see details of an item, a series, or a combined slice. */
  processDrillEvent(peer: Peer | undefined): void {
    if (!peer || !isDrillable(peer)) return;
    const { id, series, group } = peer.getId();
    // Checks the index, because the group of a slice may have no name.
    const isSeries = peer.getGroupIndex() < 0;
    const subType = series === OTHER_ID ? 'multiSeries' : isSeries ? 'series' : 'item';
    this.FireEvent(EventFactory.newChartDrillEvent(isSeries ? series : (id ?? peer.getId()), series, group, subType));
  }

  // Touch events.

  /** If a moving finger can drag the chart, only a resting one highlights items. */
  override GetTouchResponse(): TouchResponse | undefined {
    return this._getDragHandler() ? 'touchHold' : super.GetTouchResponse();
  }

  /** Returns whether the chart can follow the fingers. */
  _onTouchDragStart(event: ToolkitTouchEvent): boolean {
    return this.#fingers.start(event);
  }

  _onTouchDragMove(event: ToolkitTouchEvent): void {
    this.#fingers.move(event);
  }

  _onTouchDragEnd(event: ToolkitTouchEvent): void {
    this.#fingers.end(event);
  }

  /** If there is a data cursor, a resting finger moves it instead of dragging the chart. */
  override HandleImmediateTouchStartInternal(event: ToolkitTouchEvent): void {
    if (this._onTouchDragStart(event) && !this.#dataCursor) this.LetDragAfterRest(event);
  }

  override HandleImmediateTouchMoveInternal(event: ToolkitTouchEvent): void {
    this._onTouchDragMove(event);
  }

  override HandleImmediateTouchEndInternal(event: ToolkitTouchEvent): void {
    this._onTouchDragEnd(event);
  }

  /** A resting finger highlights items and doesn't drag anymore. */
  override HandleTouchHoverStartInternal({ touch }: ComponentTouchEvent): void {
    this.endDrag();
    this.#dataCursor?.processMove(this.pointOf(touch));
  }

  override HandleTouchHoverMoveInternal({ touch }: ComponentTouchEvent): void {
    this.#dataCursor?.processMove(this.pointOf(touch));
  }

  override HandleTouchHoverEndInternal(): void {
    this.#dataCursor?.processEnd();
  }

  /** The plot area isn't an item, and neither is a whole series, such as the area below a line. */
  protected override IsItem(peer: Peer | undefined): boolean {
    return peer instanceof ChartObjPeer ? peer.getGroupIndex() >= 0 : peer?.getCategories !== undefined;
  }

  // Tooltips, focus and highlighting of items.

  protected override IsTapShown(): boolean {
    return this.#dataCursor !== undefined || super.IsTapShown();
  }

  /** The data cursor has its own tooltip, but only follows pointers. Keyboard focus still needs the normal one. */
  override getTooltipsEnabled(peer?: Peer): boolean {
    const isItem = peer !== undefined && 'getSeriesIndex' in peer;
    const isByCursor = this.#dataCursor !== undefined && isItem && !this.#isSettingFocus;
    return !isByCursor && super.getTooltipsEnabled(peer);
  }

  override ShowFocusEffect(event: BaseEvent, peer: Peer): void {
    this.#dataCursor?.processEnd();
    this.#isSettingFocus = true;
    super.ShowFocusEffect(event, peer);
    this.#isSettingFocus = false;
  }

  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const chart = this.chart;
    if (getHoverBehavior(chart) !== 'dim') return;
    const categories = isOver ? [...(peer.getCategories?.() ?? [])] : [];
    chart.getOptions().highlightedCategories = categories;
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    this.RolloverHandler.processEvent(event, () => chart.getObjects(), {
      firstDelay: getHoverBehaviorDelay(chart),
      isAnyMatch: chart.getOptions().highlightMatch === 'any',
    });
  }

  // Dragging data out of the chart, or dropping it on the plot area and the axes.

  protected override isDndSupported(): boolean {
    return true;
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    super.OnDndDragStart(event);
    const dragged = this.DragSource?.getDragObject();
    if (!dragged || event.getNativeEvent().defaultPrevented) return;
    this.endDrag();
    // The browser doesn't report that the pointer leaves the item.
    this.getSelectionHandler(dragged)?.processMouseOut(dragged);
    this.ProcessRolloverEvent(event, dragged, false);
  }

  override GetDragSourceType(_event: ToolkitDragEvent): string | undefined {
    return getDragType(this.chart, this.DragSource?.getDragObject());
  }

  override GetDragDataContexts(isCleaned = false): readonly object[] {
    return getDraggedContexts(this.chart, this.DragSource?.getDragObject(), isCleaned);
  }

  override GetDropTargetType(event: ToolkitMouseEvent): DropTarget | undefined {
    return findDropTarget(this.chart, this.pointOf(event));
  }

  /** Returns the values of the axes at the drop position. */
  override GetDropEventPayload(event: ToolkitMouseEvent): object {
    const { x, y } = this.pointOf(event);
    return this.chart.getValsAt(x, y);
  }

  protected override ShowDropEffect(event: ToolkitMouseEvent): void {
    markDrop(this.chart, this._getDropObject(event));
  }

  protected override ShowRejectedDropEffect(event: ToolkitMouseEvent): void {
    markDrop(this.chart, this._getDropObject(event), 'rejected');
  }

  protected override ClearDropEffect(): void {
    markDrop(this.chart);
  }

  _getDropObject(event: ToolkitMouseEvent): Shape | undefined {
    const target = this.GetDropTargetType(event);
    return target && getDropBackground(this.chart, target);
  }
}
