import { Logger } from '../../kernel/logger.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { CategoryRolloverHandler } from '../../plx/input/categoryRolloverHandler.ts';
import type { EventCallback } from '../../plx/input/peerManager.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { ChartDefaults } from './chartDefaults.ts';
import type { ChartOptions } from './chartOptions.ts';
import type { ChartPeer, ChartView } from './contract.ts';
import { ChartEventManager } from './interaction/chartEventManager.ts';
import type { AxisPart, LegendPart, PiePart, RangePart } from './parts.ts';

/** Draws every type of chart, and takes what the user does with it. */
export class Chart extends BaseComponent<ChartOptions> implements ChartView {
  protected override readonly Defaults: ChartDefaults;
  declare protected EventManager: ChartEventManager | undefined;

  // What the last render has made, for those who take part in the next one and in what the user does between them.
  legend: LegendPart | undefined;
  xAxis: AxisPart | undefined;
  yAxis: AxisPart | undefined;
  y2Axis: AxisPart | undefined;
  overview: RangePart | undefined;
  /** In a horizontal chart this one stands upright. */
  xScrollbar: RangePart | undefined;
  yScrollbar: RangePart | undefined;
  dragButtons: Container | undefined;
  pieChart: PiePart | undefined;
  /** Lies over the middle of a pie, with what the application shows there. */
  pieCenterDiv: HTMLElement | undefined;
  SeriesStyleArray: readonly Id[] = [];
  Peers: ChartPeer[] = [];

  #rawOptions: ChartOptions | undefined;
  #plotArea: Container | undefined;
  #areaContainer: Container | undefined;
  #plotAreaSpace = new Rectangle();
  #axisSpace = new Rectangle();

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new ChartDefaults(context);
    this.EventManager = new ChartEventManager(this, (event, source) => this.processEvent(event, source));
    this.EventManager.addListeners(this);
  }

  override render(options?: ChartOptions, _width?: number, _height?: number): void {
    this.SetOptions(options);
    this.RenderComplete();
  }

  override getEventManager(): ChartEventManager | undefined {
    return this.EventManager;
  }

  getRawOptions(): ChartOptions {
    return this.#rawOptions ?? this.Options;
  }

  processEvent: EventCallback = (event) => {
    this.dispatchEvent(event);
  };

  getPlotArea(): Container | undefined {
    return this.#plotArea;
  }

  setPlotArea(plotArea: Container | undefined): void {
    this.#plotArea = plotArea;
  }

  getAreaContainer(): Container | undefined {
    return this.#areaContainer;
  }

  __setAreaContainer(container: Container | undefined): void {
    this.#areaContainer = container;
  }

  __getPlotAreaSpace(): Rectangle {
    return this.#plotAreaSpace;
  }

  __setPlotAreaSpace(space: Rectangle): void {
    this.#plotAreaSpace = space;
  }

  __getAxisSpace(): Rectangle {
    return this.#axisSpace;
  }

  __setAxisSpace(space: Rectangle): void {
    this.#axisSpace = space;
  }

  registerObject(peer: ChartPeer): void {
    this.Peers.push(peer);
  }

  getChartObjPeers(): readonly ChartPeer[] {
    return this.Peers;
  }

  /** All that is highlighted with its categories, or dimmed without them. */
  getObjects(): readonly Peer[] {
    return this.Peers;
  }

  override highlight(categories: readonly string[]): void {
    CategoryRolloverHandler.highlight(categories, this.getObjects(), this.Options.highlightMatch === 'any');
  }

  getRadius(): number {
    const { w, h } = this.#plotAreaSpace;
    return Math.min(w, h) / 2;
  }

  getValsAt(_x: number, _y: number): ReturnType<ChartView['getValsAt']> {
    return {};
  }

  hideDragButtons(): void {
    this.EventManager?.setDragButtonsVisible(false);
  }

  reportError(message: string, error: unknown): void {
    Logger.error('%s %o', message, error);
  }

  __cleanUpAxisAndPlotArea(): void {}
}
