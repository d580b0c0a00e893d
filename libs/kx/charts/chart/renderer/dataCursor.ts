import type { Point } from '../../../plx/geom/point.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Context } from '../../../plx/scene/context.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Chart } from '../chart.ts';
import { hasAxes, isBLAC, isHorizontal, isOverview, isPolar, isSpark } from '../chartTypes.ts';
import type { PlotPoint } from '../contract.ts';
import { getSeriesIndices } from '../data/items.ts';
import { getSeriesType } from '../data/series.ts';
import type { CursorHandler } from '../interaction/chartEventManager.ts';
import { getBackgroundColor } from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getMarkerColor } from '../style/markers.ts';
import { getDatatip } from '../tooltips/tooltips.ts';
import { findNearestItem } from './nearestItem.ts';

const RIM_WIDTH = 2;

interface CursorLook {
  readonly lineColor?: string;
  readonly lineWidth?: number;
  readonly lineStyle?: string;
  readonly markerDisplayed?: string;
  readonly markerSize?: number;
  readonly markerColor?: string;
}

const isAllLines = (chart: Chart) =>
  isBLAC(chart) &&
  getSeriesIndices(chart).every((series) => ['line', 'area', 'lineWithArea'].includes(getSeriesType(chart, series)));

/**
 * Whether the chart has a data cursor: a line from the nearest item to its axis. By default, only line and area charts
 * on touch devices have one, because fingers would hardly hit a point of a line.
 */
function isDataCursorEnabled(chart: Chart): boolean {
  const { dataCursor } = chart.getOptions();
  if (!hasAxes(chart) || isPolar(chart) || isSpark(chart) || isOverview(chart)) return false;
  return dataCursor === 'on' || (dataCursor !== 'off' && Agent.isTouchDevice() && isAllLines(chart));
}

/** "smooth" follows the pointer along a line, "snap" jumps from item to item. */
function getDataCursorBehavior(chart: Chart): 'smooth' | 'snap' {
  const { dataCursorBehavior } = chart.getOptions();
  return dataCursorBehavior === 'smooth' ? 'smooth' : 'snap';
}

/** A line from an item to its axis, with a marker on the item and a tooltip. */
export class DataCursor extends Container {
  static readonly TOOLTIP_ID = '_plxDataCursor';

  readonly #look: CursorLook;
  readonly #line: Line;
  readonly #marker: SimpleMarker | undefined;

  constructor(context: Context, look: CursorLook, rimColor: string) {
    super(context);
    this.#look = look;
    const { lineColor = 'currentColor', lineWidth = 1, lineStyle, markerDisplayed, markerSize = 9 } = look;
    this.#line = new Line(context);
    this.#line.setStroke(new Stroke(lineColor, 1, lineWidth, false, Stroke.getDefaultDashProps(lineStyle, lineWidth)));
    this.addChild(this.#line);
    if (markerDisplayed !== 'off') {
      const size = markerSize + RIM_WIDTH;
      this.#marker = new SimpleMarker(context, SimpleMarker.CIRCLE, 0, 0, size, size);
      this.#marker.setStroke(new Stroke(rimColor, 1, RIM_WIDTH));
      this.addChild(this.#marker);
    }
    this.setMouseEnabled(false);
    this.setVisible(false);
  }

  show(from: PlotPoint, to: PlotPoint, color: string): void {
    this.#line.setX1(from.x).setY1(from.y).setX2(to.x).setY2(to.y);
    this.#marker?.setCenter(from.x, from.y);
    this.#marker?.setSolidFill(this.#look.markerColor ?? color);
    this.setVisible(true);
  }

  /**
   * Shows the tooltip only if the item is on the screen. The tooltip of a chart further down the page would be
   * confusing, because tooltips are always placed on the screen.
   */
  showTip(point: PlotPoint, content: TooltipContent | undefined, color: string): void {
    const { x, y } = this.getCtx().stageToPageCoords(point.x, point.y);
    const isVisible = y >= window.scrollY && y <= window.scrollY + document.documentElement.clientHeight;
    const manager = this.getCtx().getTooltipManager(DataCursor.TOOLTIP_ID);
    if (isVisible) manager.showDatatip(x, y, content, color);
    else manager.hideTooltip();
  }

  hide(): void {
    if (!this.getVisible()) return;
    this.setVisible(false);
    this.getCtx().getTooltipManager(DataCursor.TOOLTIP_ID).hideTooltip();
  }

  override destroy(): void {
    this.hide();
    super.destroy();
  }
}

/** Moves the cursor to the item that is nearest to the pointer. */
export class DataCursorHandler implements CursorHandler {
  readonly #chart: Chart;
  readonly #cursor: DataCursor;
  readonly #isSmooth: boolean;

  constructor(chart: Chart, cursor: DataCursor) {
    this.#chart = chart;
    this.#cursor = cursor;
    this.#isSmooth = getDataCursorBehavior(chart) === 'smooth';
  }

  /** `isForced` means that the cursor follows the options, so there is no change to report. */
  processMove({ x, y }: Point, isForced = false): void {
    const chart = this.#chart;
    const space = chart.__getPlotAreaSpace();
    const item = space.containsPoint(x, y) ? findNearestItem(chart, { x: x - space.x, y: y - space.y }) : undefined;
    if (!item) {
      this.processEnd(isForced);
      return;
    }
    const isHorizontalChart = isHorizontal(chart);
    const itemPoint = { x: item.x + space.x, y: item.y + space.y };
    const cursorPoint = this.#isSmooth ? (isHorizontalChart ? { ...itemPoint, y } : { ...itemPoint, x }) : itemPoint;
    const axisCoord = isHorizontalChart ? (chart.yAxis?.getBaselineCoord() ?? 0) + space.x : space.y + space.h;
    const color = getMarkerColor(chart, item.series, item.group);
    this.#cursor.show(
      cursorPoint,
      isHorizontalChart ? { x: axisCoord, y: cursorPoint.y } : { x: cursorPoint.x, y: axisCoord },
      color,
    );
    this.#cursor.showTip(cursorPoint, getDatatip(chart, item.series, item.group), color);
    if (!isForced) this.#reportPosition(chart.getValsAt(cursorPoint.x, cursorPoint.y));
  }

  processEnd(isForced = false): void {
    const wasShown = this.#cursor.getVisible();
    this.#cursor.hide();
    if (wasShown && !isForced) this.#reportPosition(undefined);
  }

  /** Reports the position, so that other charts can follow it. */
  #reportPosition(position: object | undefined): void {
    this.#chart.processEvent(EventFactory.newOptionChangeEvent('dataCursorPosition', position), this.#chart);
  }
}

/** Undefined if the chart has no data cursor. */
export function renderDataCursor(chart: Chart): DataCursor | undefined {
  const manager = chart.getEventManager();
  if (!isDataCursorEnabled(chart)) {
    manager?.setDataCursorHandler(undefined);
    return undefined;
  }
  const look = getStyleDefaults(chart).dataCursor ?? {};
  const cursor = new DataCursor(chart.getCtx(), look, getBackgroundColor(chart, true));
  chart.addChild(cursor);
  manager?.setDataCursorHandler(new DataCursorHandler(chart, cursor));
  chart.positionDataCursor(chart.getOptions().dataCursorPosition);
  return cursor;
}
