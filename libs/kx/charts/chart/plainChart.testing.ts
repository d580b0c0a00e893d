/*
 * Provides options, caches and fixed sizes to code that works on a `ChartView`, and throws as soon
 * as something asks for a drawing context. The constructor completes the options with defaults and
 * processes the data, so lookups work right after it. Axes, peers and styles start out empty and
 * can be assigned by a test that needs them.
 */
import { BaseComponentCache } from '../../plx/component/baseComponentCache.ts';
import type { Id } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { ChartDefaults } from './chartDefaults.ts';
import type { ChartOptions } from './chartOptions.ts';
import type { ChartAxisView, ChartPeer, ChartView } from './contract.ts';
import { processDataObj } from './optionProcessor.ts';

/** A chart without a drawing, for tests that don't need a browser. */
export class PlainChart implements ChartView {
  xAxis: ChartAxisView | undefined;
  yAxis: ChartAxisView | undefined;
  y2Axis: ChartAxisView | undefined;
  SeriesStyleArray: readonly Id[] = [];
  peers: readonly ChartPeer[] = [];
  readonly errors: unknown[] = [];
  readonly #raw: ChartOptions;
  readonly #options: ChartOptions;
  readonly #cache = new BaseComponentCache();
  readonly #optionsCache = new BaseComponentCache();

  constructor(options: ChartOptions) {
    this.#raw = options;
    this.#options = new ChartDefaults().calcOptions(options);
    // Comes last because it's given the chart itself, whose options must be in place by then.
    processDataObj(this);
  }

  getCtx(): never {
    throw new Error('This chart has no drawing');
  }

  getOptions = () => this.#options;
  getRawOptions = () => this.#raw;
  getCache = () => this.#cache;
  getOptionsCache = () => this.#optionsCache;
  getWidth = () => 360;
  getHeight = () => 240;
  getChartObjPeers = () => this.peers;
  __getPlotAreaSpace = () => new Rectangle(0, 0, 300, 200);
  __getAxisSpace = () => new Rectangle(0, 0, 360, 240);
  getRadius = () => 100;
  getValsAt = () => ({});

  reportError(_message: string, error: unknown): void {
    // Errors are collected instead of thrown, so a test can check them afterwards.
    this.errors.push(error);
  }
}
