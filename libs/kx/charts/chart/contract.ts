import type { BaseComponentCache } from '../../plx/component/baseComponentCache.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { ChartOptions } from './chartOptions.ts';

/** An axis in the coordinates of the plot area, which begin with 0 at its left or upper edge. */
export interface ChartAxisView {
  readonly Options: { readonly min?: number | undefined; readonly max?: number | undefined; readonly scale?: string };
  getPosition(): string | undefined;
  isGroupAxis(): boolean;
  isFullViewport(): boolean;

  /** Undefined where the value lies outside the range on show. */
  getCoordAt(value: number | undefined): number | undefined;
  /** At the edge where the value lies outside the range on show. */
  getBoundedCoordAt(value: number | undefined): number | undefined;
  getUnboundedCoordAt(value: number | undefined): number | undefined;
  getValAt(coord: number): number | undefined;
  getUnboundedValAt(coord: number): number | undefined;
  getUnboundedLinearValAt(coord: number): number | undefined;
  /** A logarithmic axis counts decades. */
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
  /** The smallest range to which the axis can be zoomed. */
  getMinExtent(): number;
  getLength(): number;
  getMinCoord(): number;
  getMaxCoord(): number;
  getLeftOverflow(): number;
  getRightOverflow(): number;
}

/** What stands for an item, a part of one, or a whole series on the drawing. Indices that don't apply are -1. */
export interface ChartPeer extends Peer {
  getSeriesIndex(): number;
  getGroupIndex(): number;
  getNestedDataItemIndex(): number;
  getSeries(): Id;
  getGroup(): Id;
  getDataItemId(): Id;
  isDrillable(): boolean;
  isNavigable(): boolean;
  /** The point of its value, in the plot area. */
  getDataPosition?(): PlotPoint | undefined;
}

/** The chart, as the functions see it that work out its data, its looks and its layout. */
export interface ChartView {
  getCtx(): Context;
  getOptions(): ChartOptions;
  /** As the application gave them. */
  getRawOptions(): ChartOptions;
  /** For what holds until the next render, of the axes and the plot area at least. */
  getCache(): BaseComponentCache;
  /** For what holds until the next options. */
  getOptionsCache(): BaseComponentCache;
  getWidth(): number;
  getHeight(): number;

  readonly xAxis: ChartAxisView | undefined;
  readonly yAxis: ChartAxisView | undefined;
  readonly y2Axis: ChartAxisView | undefined;
  /** The ids of the series in the order in which they first came, so that each keeps its colour when others go. */
  readonly SeriesStyleArray: readonly Id[];
  getChartObjPeers(): readonly ChartPeer[];
  __getPlotAreaSpace(): Rectangle;
  __getAxisSpace(): Rectangle;
  /** For what an application's callback throws. Its chart is drawn without it. */
  reportError(message: string, error: unknown): void;
  /** Of the plot area of a polar chart. */
  getRadius(): number;
  getValsAt(
    x: number,
    y: number,
  ): { readonly x?: number | undefined; readonly y?: number | undefined; readonly y2?: number | undefined };
}

/** Where something is drawn in the plot area. */
export type PlotPoint = Pick<Point, 'x' | 'y'>;
