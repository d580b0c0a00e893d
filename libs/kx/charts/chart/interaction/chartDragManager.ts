import type { ComponentEvent, EventCallback } from '../../../plx/component/contract.ts';
import type { Point } from '../../../plx/geom/point.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import type { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import type { MarqueeHandler } from '../../../plx/input/pointer/marqueeHandler.ts';
import { ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import type { PanZoomEvent, PanZoomHandler } from '../../../plx/input/pointer/panZoomHandler.ts';
import { WheelTurn } from '../../../plx/input/pointer/wheelTurn.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Chart } from '../chart.ts';
import { isBLAC } from '../chartTypes.ts';
import { isZoomable } from '../interactionOptions.ts';
import { getAxisBoundsByDelta } from './axisBounds.ts';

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

const PRIMARY_BUTTON = 0;

/** Pans and zooms the chart, and draws its marquees, by mouse, wheel and keys. */
export abstract class ChartDragManager extends EventManager<Chart> {
  static readonly DRAG_MODE_PAN = 'pan';
  static readonly DRAG_MODE_ZOOM = 'zoom';
  static readonly DRAG_MODE_SELECT = 'select';
  static readonly DRAG_MODE_OFF = 'off';

  selectButton: DragButton | undefined;
  panButton: DragButton | undefined;
  zoomButton: DragButton | undefined;
  protected readonly chart: Chart;
  protected panZoom: PanZoomHandler | undefined;
  protected dataCursor: CursorHandler | undefined;
  readonly #wheel = new WheelTurn();
  #dragMode: DragMode = 'off';
  #marqueeZoom: MarqueeHandler | undefined;
  #marqueeSelect: MarqueeHandler | undefined;
  /** While the mouse drags. It is followed all over the page. */
  #drag: AbortController | undefined;
  /** What the user wants a drag to do, while the buttons for it are rebuilt. */
  #chosen: 'select' | 'pan' | 'zoom' | 'none' | undefined;
  /** The browser makes a click of the end of a drag as well, which would clear what a marquee has selected. */
  #hasDragged = false;

  constructor(chart: Chart, callback: EventCallback) {
    super(chart.getCtx(), callback, chart);
    this.chart = chart;
  }

  /** Whether a drag can do this in the chart as it is now. */
  canDrag(mode: DragMode): boolean {
    return this.#handlerOf(mode) !== undefined;
  }

  getDragMode(): DragMode {
    return this.#dragMode;
  }

  /** Without a mode the chart begins with what its options allow first. A finger scrolls the page until it is told otherwise. */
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

  /** Whether the user pans, zooms or draws a marquee right now. */
  isInGesture(): boolean {
    return [this.panZoom, this.#marqueeZoom, this.#marqueeSelect].some((handler) => handler?.isActive());
  }

  /** Where nothing is left that could be moved. */
  forgetGestures(): void {
    this.panZoom = undefined;
    this.#marqueeZoom = undefined;
    this.#marqueeSelect = undefined;
  }

  /** These belong to one picture. Each goes on with what the user began in the one before. */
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
    this.dataCursor = handler;
  }

  getDataCursorHandler(): CursorHandler | undefined {
    return this.dataCursor;
  }

  /** The next picture has buttons of its own. */
  protected forgetButtons(): void {
    const buttons = { select: this.selectButton, pan: this.panButton, zoom: this.zoomButton };
    if (Object.values(buttons).some(Boolean)) {
      this.#chosen = (['select', 'pan', 'zoom'] as const).find((kind) => buttons[kind]?.isToggled()) ?? 'none';
    }
    this.selectButton = undefined;
    this.panButton = undefined;
    this.zoomButton = undefined;
  }

  /** What the user had chosen in the picture before. Undefined in the first one. */
  takeChosenButton(): 'select' | 'pan' | 'zoom' | 'none' | undefined {
    const chosen = this.#chosen;
    this.#chosen = undefined;
    return chosen;
  }

  setDragButtonsVisible(isVisible: boolean): void {
    const { dragButtons } = this.chart;
    if (dragButtons && dragButtons.getVisible() !== isVisible) dragButtons.setVisible(isVisible);
  }

  onSelectButtonClick(): void {
    this.#followButton(this.selectButton, 'select');
  }

  onPanButtonClick(): void {
    this.#followButton(this.panButton, 'pan');
  }

  onZoomButtonClick(): void {
    this.#followButton(this.zoomButton, 'zoom');
  }

  /** A chart that shows everything can only be zoomed in, and one that is zoomed in is panned first of all. */
  autoToggleZoomButton(): void {
    const { zoomButton, chart } = this;
    if (!zoomButton || this.isByTouch) return;
    const isWhole = chart.xAxis?.isFullViewport() === true && chart.yAxis?.isFullViewport() === true;
    if (this.#dragMode !== (isWhole ? 'pan' : 'zoom')) return;
    zoomButton.setToggled(isWhole);
    this.onZoomButtonClick();
  }

  /** By shares of the plot area. Returns whether the chart can be panned. */
  panBy(shareX: number, shareY: number): boolean {
    return this.TellOf(this.panZoom?.panBy(shareX, shareY));
  }

  /** Above 1 the content grows. Returns whether the chart can be zoomed. */
  zoomBy(factor: number): boolean {
    return isZoomable(this.chart) && this.TellOf(this.panZoom?.zoomBy(factor));
  }

  /** Takes a marquee away that is being drawn, and with it what it has selected. */
  cancelMarquee(event: ToolkitKeyboardEvent): void {
    const isZoomCancelled = this.#marqueeZoom?.cancelMarquee();
    const isSelectionCancelled = this.#marqueeSelect?.cancelMarquee();
    if (!isZoomCancelled && !isSelectionCancelled) return;
    this.#endMouseDrag();
    this.#hasDragged = true;
    EventManager.consumeEvent(event);
    this.chart.select(this.chart.getOptions().selection ?? []);
    if (!isSelectionCancelled) return;
    // The page was told what the marquee would select.
    const selectedIds = this.chart.getSelectionHandler()?.getSelectedIds() ?? [];
    this.TellOf(EventFactory.newChartSelectionEvent(selectedIds, false, {}));
  }

  /** Returns whether there was a drag that did something. */
  override endDrag(): boolean {
    this.#endMouseDrag();
    return this.TellOf(this._getDragHandler()?.processDragEnd(undefined, true));
  }

  override destroy(): void {
    this.#endMouseDrag();
    super.destroy();
  }

  /**
   * What follows a drag now. With a point it may change: where the user decides, a drag in the plot area pans, and one beside it
   * draws what to zoom in to.
   */
  _getDragHandler(point?: Point): PanZoomHandler | MarqueeHandler | undefined {
    const isFree = (this.chart.getOptions().dragMode ?? 'user') === 'user' && isBLAC(this.chart);
    if (point && isFree && (this.#dragMode === 'pan' || this.#dragMode === 'zoom')) {
      this.#dragMode = this.panZoom?.isWithinBounds(point) ? 'pan' : 'zoom';
    }
    return this.#handlerOf(this.#dragMode);
  }

  /** Returns whether a drag has begun. */
  _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    if (event.button !== PRIMARY_BUTTON || this.GetLogicalObject(event.target)?.isSelectable?.()) return false;
    const point = this.PointOf(event);
    const handler = this._getDragHandler(point);
    if (!handler) return false;
    const hasBegun = this.TellOf(handler.processDragStart(point, event.ctrlKey));
    this.chart.setCursor(handler.getCursor(point));
    if (hasBegun) {
      this.setDragButtonsVisible(false);
      this.dataCursor?.processEnd();
    }
    this.getCtx().setCurrentKeyboardFocus(this.chart);
    return hasBegun;
  }

  _onMouseDragMove(event: ToolkitMouseEvent): void {
    this.TellOf(this._getDragHandler()?.processDragMove(this.PointOf(event), event.ctrlKey));
  }

  _onMouseDragEnd(event: ToolkitMouseEvent): void {
    const point = this.PointOf(event);
    const handler = this._getDragHandler();
    this.#hasDragged = this.TellOf(handler?.processDragEnd(point, event.ctrlKey));
    if (this.#hasDragged) this.autoToggleZoomButton();
    if (handler) this.chart.setCursor(handler.getCursor(point));
    this.setDragButtonsVisible(this.#isInAxisSpace(point));
  }

  /** Whether a click is only the end of a drag. Asked once for each. */
  protected takeDragClick(): boolean {
    const hasDragged = this.#hasDragged;
    this.#hasDragged = false;
    return hasDragged;
  }

  protected PointOf({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): Point {
    return this.getCtx().pageToStageCoords(pageX, pageY);
  }

  /** Hands an event to the chart. Returns whether there was one. */
  protected TellOf(event: ComponentEvent | undefined): boolean {
    if (event) this.FireEvent(event, this.chart);
    return event !== undefined;
  }

  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    super.OnMouseDown(event);
    this.#hasDragged = false;
    if (this._onMouseDragStart(event)) this.#followMouse();
  }

  /** The data cursor says what the nearest item is worth, also where the pointer meets none. */
  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    if (this.#drag) return;
    super.OnMouseMove(event);
    const point = this.PointOf(event);
    const { dragButtons } = this.chart;
    if (dragButtons && event.target?.isDescendantOf(dragButtons)) this.dataCursor?.processEnd();
    else this.dataCursor?.processMove(point);
    if (this.isByTouch) return;
    this.chart.setCursor(this._getDragHandler(point)?.getCursor(point) ?? 'default');
    this.setDragButtonsVisible(this.#isInAxisSpace(point));
  }

  protected override OnMouseWheel(event: ToolkitMouseEvent): void {
    if (!isZoomable(this.chart)) return;
    const point = this.PointOf(event);
    const zoom = this.panZoom?.processMouseWheel(point, event.wheelDelta ?? 0);
    if (!zoom || !this.#wheel.isOwn(event.getNativeEvent(), () => this.#wouldMove(zoom))) return;
    this.TellOf(zoom);
    EventManager.consumeEvent(event);
    this.dataCursor?.processMove(point);
  }

  #handlerOf(mode: DragMode): PanZoomHandler | MarqueeHandler | undefined {
    return { pan: this.panZoom, zoom: this.#marqueeZoom, select: this.#marqueeSelect, off: undefined }[mode];
  }

  /** A chart that shows everything leaves it to the page to scroll. */
  #wouldMove({ dxMin, dxMax, dyMin, dyMax }: PanZoomEvent): boolean {
    return !getAxisBoundsByDelta(this.chart, dxMin, dxMax, dyMin, dyMax).unchanged;
  }

  #isInAxisSpace({ x, y }: Point): boolean {
    return this.chart.__getAxisSpace().containsPoint(x, y);
  }

  /** One button is down at a time. When it comes up again, drags do what they did at first. */
  #followButton(button: DragButton | undefined, mode: DragMode): void {
    if (button && !button.isToggled()) {
      this.#dragMode = this.isByTouch || !this.panZoom ? 'off' : 'pan';
      return;
    }
    for (const other of [this.selectButton, this.panButton, this.zoomButton]) {
      if (other && other !== button) other.setToggled(false);
    }
    this.setDragMode(mode);
  }

  #followMouse(): void {
    this.#endMouseDrag();
    this.#drag = new AbortController();
    const { signal } = this.#drag;
    const end = (native: MouseEvent) => {
      this.#endMouseDrag();
      this._onMouseDragEnd(new ToolkitMouseEvent(native));
    };
    const move = (native: MouseEvent) => {
      // The button has come up where the page couldn't hear of it.
      if (native.buttons === 0) end(native);
      else this._onMouseDragMove(new ToolkitMouseEvent(native));
    };
    document.addEventListener('mousemove', move, { signal });
    document.addEventListener('mouseup', end, { signal });
  }

  #endMouseDrag(): void {
    this.#drag?.abort();
    this.#drag = undefined;
  }
}
