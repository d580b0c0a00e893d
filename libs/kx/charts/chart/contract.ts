import type { BaseComponentCache } from '../../plx/component/baseComponentCache.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { ChartOptions } from './chartOptions.ts';

/** An axis in coordinates of the plot area, which start with 0 at its left or top edge. */
export interface ChartAxisView {
  readonly Options: { readonly min?: number | undefined; readonly max?: number | undefined; readonly scale?: string };
  getPosition(): string | undefined;
  isGroupAxis(): boolean;
  isFullViewport(): boolean;

  /** Undefined if the value is outside the visible range. */
  getCoordAt(value: number | undefined): number | undefined;
  /** Returns the nearest edge if the value is outside the visible range. */
  getBoundedCoordAt(value: number | undefined): number | undefined;
  getUnboundedCoordAt(value: number | undefined): number | undefined;
  getValAt(coord: number): number | undefined;
  getUnboundedValAt(coord: number): number | undefined;
  getUnboundedLinearValAt(coord: number): number | undefined;
  /** Converts a value to the axis's linear scale. A logarithmic axis counts decades. */
  actualToLinear(value: number | undefined): number | undefined;
  linearToActual(value: number | undefined): number | undefined;

  getBaselineCoord(): number | undefined;
  getMajorTickCoords(): readonly number[];
  getMinorTickCoords(): readonly number[];
  getGlobalMin(): number;
  getGlobalMax(): number;
  getViewportMin(): number;
  getViewportMax(): number;
  getDataMin(): number | undefined;
  getDataMax(): number | undefined;
  getLinearGlobalMin(): number;
  getLinearGlobalMax(): number;
  getLinearViewportMin(): number;
  getLinearViewportMax(): number;
  getMajorIncrement(): number | undefined;
  /** Smallest range that the axis can be zoomed to. */
  getMinExtent(): number;
  getLength(): number;
  getMinCoord(): number;
  getMaxCoord(): number;
  getLeftOverflow(): number;
  getRightOverflow(): number;
}

/** Represents an item, a part of one, or a whole series in the drawing. Indices that don't apply are -1. */
export interface ChartPeer extends Peer {
  getSeriesIndex(): number;
  getGroupIndex(): number;
  getNestedDataItemIndex(): number;
  getSeries(): Id;
  getGroup(): Id;
  getDataItemId(): Id;
  isDrillable(): boolean;
  isNavigable(): boolean;
  /** Position of the item's value in the plot area. */
  getDataPosition?(): PlotPoint | undefined;
}

/** The chart as seen by functions that compute its data, look and layout. */
export interface ChartView {
  getCtx(): Context;
  getOptions(): ChartOptions;
  /** Options as set by the application. */
  getRawOptions(): ChartOptions;
  /** Cache that is cleared by the next render, and when the axes and the plot area are redrawn. */
  getCache(): BaseComponentCache;
  /** Cache that is cleared when the options change. */
  getOptionsCache(): BaseComponentCache;
  getWidth(): number;
  getHeight(): number;

  readonly xAxis: ChartAxisView | undefined;
  readonly yAxis: ChartAxisView | undefined;
  readonly y2Axis: ChartAxisView | undefined;
  /** IDs of the series in order of first appearance, so that each keeps its color when others are removed. */
  readonly SeriesStyleArray: readonly Id[];
  getChartObjPeers(): readonly ChartPeer[];
  __getPlotAreaSpace(): Rectangle;
  __getAxisSpace(): Rectangle;
  /** Reports an error thrown by an application's callback. The chart is drawn without the callback's result. */
  reportError(message: string, error: unknown): void;
  /** Radius of the plot area of a polar chart. */
  getRadius(): number;
  getValsAt(
    x: number,
    y: number,
  ): { readonly x?: number | undefined; readonly y?: number | undefined; readonly y2?: number | undefined };
}

/** Point in the plot area. */
export type PlotPoint = Pick<Point, 'x' | 'y'>;
