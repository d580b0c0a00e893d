/*
 * Freezes what a chart shows at one moment and offers it through ChartView, so that functions
 * written for a live chart also work on the earlier state. The constructor reads everything at
 * once, so it must run while the chart still has its old options, peers and axes. After that, only
 * getCtx and reportError call the live chart.
 */
import { BaseComponentCache } from '../../plx/component/baseComponentCache.ts';
import type { Id } from '../../plx/component/contract.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Chart } from './chart.ts';
import type { ChartOptions } from './chartOptions.ts';
import type { ChartAxisView, ChartPeer, ChartView } from './contract.ts';
import type { PiePart } from './parts.ts';

/**
 * State of a chart before its data changed, from which the animation starts. It has separate caches, because the chart
 * clears its own.
 */
export class ChartSnapshot implements ChartView {
  readonly xAxis: ChartAxisView | undefined;
  readonly yAxis: ChartAxisView | undefined;
  readonly y2Axis: ChartAxisView | undefined;
  readonly Options: ChartOptions;
  readonly Peers: readonly ChartPeer[];
  readonly SeriesStyleArray: readonly Id[];
  readonly pieChart: PiePart | undefined;
  readonly #chart: Chart;
  readonly #rawOptions: ChartOptions;
  /**
   * Both caches start empty, so derived values are computed again from the kept options at first
   * use.
   */
  readonly #cache = new BaseComponentCache();
  readonly #optionsCache = new BaseComponentCache();
  readonly #size: readonly [width: number, height: number];
  readonly #plotAreaSpace: Rectangle;
  readonly #axisSpace: Rectangle;
  readonly #radius: number;

  constructor(chart: Chart) {
    this.#chart = chart;
    // Options, peers and axes are kept by reference. They show the old state only as long as the
    // chart replaces these objects instead of changing them.
    this.Options = chart.Options;
    this.#rawOptions = chart.getRawOptions();
    this.Peers = chart.Peers;
    this.SeriesStyleArray = chart.SeriesStyleArray;
    this.pieChart = chart.pieChart;
    this.xAxis = chart.xAxis;
    this.yAxis = chart.yAxis;
    this.y2Axis = chart.y2Axis;
    // Read now, because the same calls on the chart could return other values after a resize.
    this.#size = [chart.getWidth(), chart.getHeight()];
    // Cloned, so that later changes to the chart's own rectangles leave the old layout as it was.
    this.#plotAreaSpace = chart.__getPlotAreaSpace().clone();
    this.#axisSpace = chart.__getAxisSpace().clone();
    this.#radius = chart.getRadius();
  }

  getCtx(): Context {
    return this.#chart.getCtx();
  }

  getOptions(): ChartOptions {
    return this.Options;
  }

  getRawOptions(): ChartOptions {
    return this.#rawOptions;
  }

  getCache(): BaseComponentCache {
    return this.#cache;
  }

  getOptionsCache(): BaseComponentCache {
    return this.#optionsCache;
  }

  getWidth(): number {
    return this.#size[0];
  }

  getHeight(): number {
    return this.#size[1];
  }

  getChartObjPeers(): readonly ChartPeer[] {
    return this.Peers;
  }

  __getPlotAreaSpace(): Rectangle {
    return this.#plotAreaSpace;
  }

  __getAxisSpace(): Rectangle {
    return this.#axisSpace;
  }

  getRadius(): number {
    return this.#radius;
  }

  /** Users can't point at the old picture. */
  getValsAt(): ReturnType<ChartView['getValsAt']> {
    return {};
  }

  reportError(message: string, error: unknown): void {
    this.#chart.reportError(message, error);
  }
}
