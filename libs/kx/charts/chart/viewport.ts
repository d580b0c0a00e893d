/*
 * Turns pan, zoom, marquee and scrollbar input into a new visible range of the axes. Pan, zoom and
 * scrollbar moves are stored first and handled in the next animation frame, whereas a marquee is
 * handled at once. Handling a move computes the axis bounds, writes them to the chart's options,
 * redraws the axes and plot area, and creates an event for listeners. Pan and scrollbar events are
 * dispatched here, but those of a marquee are returned to the caller. The flag
 * `_duringZoomAndScroll` in the options marks an unfinished gesture, so that `keepRange` can
 * preserve its range when new options arrive.
 */
import type { ComponentEvent, Id } from '../../plx/component/contract.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import type { Container } from '../../plx/scene/container.ts';
import { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { Chart } from './chart.ts';
import type { ChartOptions } from './chartOptions.ts';
import { isBLAC } from './chartTypes.ts';
import {
  type AxisBounds,
  adjustBounds,
  getActualMinMax,
  getAxisBounds,
  getAxisBoundsByDelta,
  getAxisStartEndGroup,
} from './interaction/axisBounds.ts';
import { getBoundedObjs } from './interaction/eventUtils.ts';
import { isLiveScroll } from './interactionOptions.ts';
import { _setEventHandlers, rerenderAxisAndPlotArea } from './renderer/chartRenderer.ts';

type PanZoomEvent = Extract<ComponentEvent, { type: 'plxPanZoom' }>;
type MarqueeEvent = Extract<ComponentEvent, { type: 'plxMarquee' }>;

/**
 * The latest position of a scrollbar. `source` tells which of the scrollbars moved.
 */
interface ScrollbarMove {
  readonly start: number;
  readonly end: number;
  readonly isDone: boolean;
  readonly source: Displayable | undefined;
}

/**
 * All fields that describe a visible range. `keepRange` must compare and copy them together, or it
 * would mix two ranges.
 */
const rangeFields = ['viewportMin', 'viewportMax', 'viewportStartGroup', 'viewportEndGroup'] as const;

/**
 * A zoom has no separate start and end, so each one counts as a finished gesture.
 */
const isGestureEnd = ({ subtype }: PanZoomEvent) =>
  subtype === 'panEnd' || subtype === 'pinchEnd' || subtype === 'zoom';

/**
 * Merges two moves of the same gesture by adding their distances. The totals already count from the beginning of the
 * gesture.
 */
const mergeMoves = (first: PanZoomEvent, next: PanZoomEvent): PanZoomEvent => ({
  ...next,
  dxMin: first.dxMin + next.dxMin,
  dxMax: first.dxMax + next.dxMax,
  dyMin: first.dyMin + next.dyMin,
  dyMax: first.dyMax + next.dyMax,
});

/**
 * Changes the visible range of a chart's axes, at most once per frame, and redraws only the parts that depend on it.
 */
export class ChartViewport {
  readonly #chart: Chart;
  /**
   * Sum of the moves since the last frame. Undefined if there is nothing to handle.
   */
  #panZoom: PanZoomEvent | undefined;
  /**
   * Only the last position counts, so this is replaced instead of merged.
   */
  #scrollbarMove: ScrollbarMove | undefined;
  /**
   * The requested frame, shared by both kinds of moves. Undefined if none is pending.
   */
  #frame: number | undefined;
  /**
   * Plot area that a finger is touching. It must stay in the document, or the browser stops reporting the finger's
   * moves.
   */
  #touchedPlotArea: Container | undefined;
  /**
   * What was selected before the marquee started. Later moves of the marquee are applied to this,
   * not to the result of the previous move.
   */
  #initialSelection: readonly Id[] = [];

  constructor(chart: Chart) {
    this.#chart = chart;
  }

  /**
   * Lets code that replaces the plot area find out that it has to leave this one in the document.
   */
  isTouched(plotArea: Container): boolean {
    return plotArea === this.#touchedPlotArea;
  }

  /** Keeps the user's visible range when new options arrive during a gesture, unless these options change the range. */
  keepRange(shownOptions: ChartOptions, previousOptions: ChartOptions, nextOptions: ChartOptions): void {
    if (!shownOptions._duringZoomAndScroll) return;
    const options = this.#chart.getOptions();
    // More options can arrive before the gesture's next move.
    options._duringZoomAndScroll = true;
    for (const name of ['xAxis', 'yAxis'] as const) {
      // A range that the application changed itself wins, so that axis is skipped. The other axis
      // can still keep the user's range.
      const isUnchanged = rangeFields.every((field) => previousOptions[name]?.[field] === nextOptions[name]?.[field]);
      if (!isUnchanged) continue;
      // Fields that are undefined are copied too. `_setViewport` clears the groups of the x axis,
      // and without this copy the new options would bring them back.
      const range = Object.fromEntries(rangeFields.map((field) => [field, shownOptions[name]?.[field]]));
      options[name] = { ...options[name], ...range };
    }
  }

  _processPanZoomEvent(event: PanZoomEvent): void {
    if (event.subtype === 'panStart' || event.subtype === 'pinchStart') {
      const plotArea = this.#chart.getPlotArea();
      // A mouse doesn't depend on the element where the gesture began, so only touch devices need
      // to keep the plot area.
      if (!Agent.isTouchDevice() || this.#touchedPlotArea === plotArea) return;
      // An older plot area may still be kept from another gesture. It has to go before the
      // reference to it is overwritten.
      this.#removeTouchedPlotArea();
      this.#touchedPlotArea = plotArea;
      return;
    }
    // If the previous gesture has just ended, handles its end first, or the next gesture's moves would replace it.
    if (this.#panZoom && isGestureEnd(this.#panZoom)) this._animatePanZoomEvent();
    // Two moves of 3 and 4 pixels within one frame become one of 7 pixels, with a single redraw.
    this.#panZoom = this.#panZoom ? mergeMoves(this.#panZoom, event) : event;
    this.#requestFrame();
  }

  _animatePanZoomEvent(): void {
    const event = this.#panZoom;
    // Cleared before the work starts, so the same distance can't be applied twice.
    this.#panZoom = undefined;
    if (!event) return;
    const chart = this.#chart;
    const isDone = isGestureEnd(event);
    const isLive = isLiveScroll(chart);
    // With live scrolling, the range has already followed the earlier moves, so only the distance
    // since then is missing. Otherwise the range stays as it was at the start until the gesture
    // ends, and the total distance applies.
    const bounds = isLive
      ? getAxisBoundsByDelta(chart, event.dxMin, event.dxMax, event.dyMin, event.dyMax)
      : getAxisBoundsByDelta(chart, event.dxMinTotal, event.dxMaxTotal, event.dyMinTotal, event.dyMaxTotal);
    // The scrollbars and the overview follow the gesture even if the plot area waits for its end.
    this._setScrollbarViewport(bounds);
    if (isLive || isDone) this._setViewport(bounds, isDone);
    if (isDone) {
      _setEventHandlers(chart);
      // Redrawing may have replaced the plot area during the gesture. The old one was only kept
      // for the finger and can go now. If it is still the current one, it stays.
      if (this.#touchedPlotArea !== chart.getPlotArea()) this.#removeTouchedPlotArea();
    }
    // The end of a gesture is always reported, because listeners may wait for it.
    const isEnd = isDone && event.subtype !== 'zoom';
    if (isEnd || !bounds.unchanged) chart.dispatchEvent(this.#newViewportChange(bounds, isDone));
  }

  /** Returns the event for a marquee. Undefined if there is nothing to report yet. */
  _processMarqueeEvent(event: MarqueeEvent): ComponentEvent | undefined {
    const area = adjustBounds(event);
    const mode = this.#chart.getEventManager()?.getDragMode();
    // A selection is reported during the whole drag, but a zoom only at its end, as the range
    // would otherwise change under the marquee.
    if (mode === 'select') return this.#selectIn(area);
    if (mode !== 'zoom' || event.subtype !== 'end') return undefined;
    const bounds = getAxisBounds(this.#chart, area, true);
    this._setViewport(bounds, true);
    this._setScrollbarViewport(bounds);
    _setEventHandlers(this.#chart);
    return this.#newViewportChange(bounds, true);
  }

  /** `start` and `end` are values on the linear scale of the scrollbar's axis. */
  _processScrollbarEvent(start: number, end: number, isDone: boolean, source: Displayable | undefined): void {
    const pendingMove = this.#scrollbarMove;
    // A final move, or one of the other scrollbar, must not be lost, so it is handled right away.
    // Any other pending move can be replaced, because positions are absolute.
    if (pendingMove && (pendingMove.isDone || pendingMove.source !== source)) this._animateScrollbarEvent();
    this.#scrollbarMove = { start, end, isDone, source };
    this.#requestFrame();
  }

  _animateScrollbarEvent(): void {
    const move = this.#scrollbarMove;
    this.#scrollbarMove = undefined;
    if (!move) return;
    const chart = this.#chart;
    const { isDone } = move;
    // Without the check for undefined, a move with no source would count as one of the y axis in a
    // chart that has no y scrollbar.
    const isYAxis = move.source !== undefined && move.source === chart.yScrollbar;
    const axis = isYAxis ? chart.yAxis : chart.xAxis;
    if (!axis) return;
    const { min, max, unchanged } = getActualMinMax(axis, move.start, move.end);
    const bounds = isYAxis ? { yMin: min, yMax: max, unchanged } : { xMin: min, xMax: max, unchanged };
    if (isDone || isLiveScroll(chart)) this._setViewport(bounds, isDone);
    // The end is reported even if the range is unchanged, as with pan gestures.
    if (!isDone && unchanged) return;
    const { unchanged: _, ...range } = bounds;
    // Groups lie on the x axis, so a move along the y axis doesn't report any.
    const groups = isYAxis ? {} : getAxisStartEndGroup(chart, move.start, move.end);
    chart.dispatchEvent(EventFactory.newChartViewportChangeEvent(isDone, { ...range, ...groups }));
  }

  _setViewport(bounds: AxisBounds, isDone: boolean): void {
    // A finished gesture continues even without a change, because the flag below has to be reset.
    if (!isDone && bounds.unchanged) return;
    const chart = this.#chart;
    const options = chart.getOptions();
    const { xMin, xMax, yMin, yMax } = bounds;
    // Bounds that are undefined leave the current limits alone, so a move along one axis doesn't
    // reset the other.
    options.xAxis = {
      ...options.xAxis,
      ...(xMin !== undefined && { viewportMin: xMin }),
      ...(xMax !== undefined && { viewportMax: xMax }),
    };
    // For these charts only the x range changes. The start and end groups are cleared, so that
    // they don't compete with the new minimum and maximum.
    if (isBLAC(chart)) {
      options.xAxis.viewportStartGroup = undefined;
      options.xAxis.viewportEndGroup = undefined;
      options._initialZoomed = false;
    } else {
      options.yAxis = {
        ...options.yAxis,
        ...(yMin !== undefined && { viewportMin: yMin }),
        ...(yMax !== undefined && { viewportMax: yMax }),
      };
    }
    // Set before redrawing, so that the renderer sees whether the gesture goes on.
    options._duringZoomAndScroll = !isDone;
    const root = chart.getRootContainer();
    if (root) rerenderAxisAndPlotArea(chart, root);
  }

  _setScrollbarViewport({ xMin, xMax, yMin, yMax }: AxisBounds): void {
    const { xAxis, yAxis, overview, xScrollbar, yScrollbar } = this.#chart;
    // The bounds are actual axis values, but scrollbars and the overview expect the linear scale.
    // If either end is unknown, they keep their range.
    const [x1, x2] = [xAxis?.actualToLinear(xMin), xAxis?.actualToLinear(xMax)];
    const [y1, y2] = [yAxis?.actualToLinear(yMin), yAxis?.actualToLinear(yMax)];
    if (x1 !== undefined && x2 !== undefined) for (const part of [overview, xScrollbar]) part?.setViewportRange(x1, x2);
    if (y1 !== undefined && y2 !== undefined) yScrollbar?.setViewportRange(y1, y2);
  }

  destroy(): void {
    // A frame that is still pending would otherwise call back after the chart is gone.
    if (this.#frame !== undefined) Context.cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.#panZoom = undefined;
    this.#scrollbarMove = undefined;
  }

  #selectIn(area: MarqueeEvent): ComponentEvent | undefined {
    const chart = this.#chart;
    const handler = chart.getSelectionHandler();
    if (!handler) return undefined;
    // With the Ctrl key, the marquee starts from the current selection, otherwise from an empty
    // one. The start itself doesn't select anything yet.
    if (area.subtype === 'start') this.#initialSelection = area.ctrlKey ? handler.getSelectedIds() : [];
    else handler.processMarquee(this.#initialSelection, chart.getChartObjPeers(), getBoundedObjs(chart, area));
    const isDone = area.subtype === 'end';
    return EventFactory.newChartSelectionEvent(
      handler.getSelectedIds(),
      isDone,
      rangeOf(getAxisBounds(chart, area, false)),
    );
  }

  #newViewportChange(bounds: AxisBounds, isDone: boolean): ComponentEvent {
    const { xMin, xMax, yMin, yMax, startGroup, endGroup } = bounds;
    // Charts of this kind report the visible groups, others the range of their y axis.
    const otherBounds = isBLAC(this.#chart) ? { startGroup, endGroup } : { yMin, yMax };
    return EventFactory.newChartViewportChangeEvent(isDone, { xMin, xMax, ...otherBounds });
  }

  #requestFrame(): void {
    // Further moves before the frame don't request another one. The field is reset first, so that
    // moves which arrive while the callback runs can request the next frame.
    this.#frame ??= Context.requestAnimationFrame(() => {
      this.#frame = undefined;
      this._animatePanZoomEvent();
      this._animateScrollbarEvent();
    });
  }

  #removeTouchedPlotArea(): void {
    this.#touchedPlotArea?.removeFromParent();
    this.#touchedPlotArea?.destroy();
    this.#touchedPlotArea = undefined;
  }
}

/**
 * Leaves out `unchanged`, which is only meant for this class and not for listeners.
 */
function rangeOf({ unchanged: _, ...range }: AxisBounds) {
  return range;
}
