import { Logger } from '../../kernel/logger.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { ComponentEvent, EventCallback, Id, Peer } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { CategoryRolloverHandler } from '../../plx/input/pointer/categoryRolloverHandler.ts';
import { AriaUtils } from '../../plx/scene/ariaUtils.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Agent } from '../../plx/util/agent.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import { ChartAutomation } from './automation.ts';
import { boundsOf, getTransition } from './chartAnimation.ts';
import { ChartDefaults } from './chartDefaults.ts';
import { completeDrill, completeSelection } from './chartEvents.ts';
import type { ChartOptions } from './chartOptions.ts';
import { ChartSnapshot } from './chartSnapshot.ts';
import { isPie, isScatterBubble, isSpark } from './chartTypes.ts';
import type { ChartPeer, ChartView } from './contract.ts';
import { getCursorPoint, getValsAt } from './cursorPosition.ts';
import { getGroupCount, getSeriesCount } from './data/items.ts';
import { getInitialSelection } from './data/selection.ts';
import { getHiddenCategories } from './data/series.ts';
import { ChartEventManager } from './interaction/chartEventManager.ts';
import { ChartKeyboardHandler } from './interaction/chartKeyboardHandler.ts';
import { setInitialSelection, setVisibility } from './interaction/eventUtils.ts';
import { type ChartFocus, cacheChartFocus, restoreChartFocus } from './keyboardFocus.ts';
import { processDataObj } from './optionProcessor.ts';
import type { AxisPart, LegendPart, PiePart, RangePart } from './parts.ts';
import { FILTER_THRESHOLD_SCATTER_BUBBLE } from './plot/plotArea.ts';
import { renderDataCursor, render as renderPicture } from './renderer/chartRenderer.ts';
import { getAnimOnDataChange } from './style/sizes.ts';
import { ChartViewport } from './viewport.ts';

const finalOverviewEvents: readonly string[] = ['scrollTime', 'scrollEnd', 'rangeChange'];

/** Detaches a part that the user is dragging, so that the next picture can reuse it. */
function detachDragged(part: RangePart | undefined): RangePart | undefined {
  if (!part?.isDragged()) return undefined;
  part.removeFromParent();
  return part;
}

/**
 * Draws every type of chart and handles user actions. The parts of the chart send their events here. The chart handles
 * them and notifies its widget.
 */
export class Chart extends BaseComponent<ChartOptions> implements ChartView {
  protected override readonly Defaults: ChartDefaults;
  declare protected EventManager: ChartEventManager | undefined;

  // Parts created by the last render.
  legend: LegendPart | undefined;
  xAxis: AxisPart | undefined;
  yAxis: AxisPart | undefined;
  y2Axis: AxisPart | undefined;
  overview: RangePart | undefined;
  /** Vertical in a horizontal chart. */
  xScrollbar: RangePart | undefined;
  yScrollbar: RangePart | undefined;
  dragButtons: Container | undefined;
  pieChart: PiePart | undefined;
  /** True while the user pans or zooms, if nothing is selected, highlighted or focused. */
  isMoving = false;
  /** Overlay in the center of a pie, with content from the application. */
  pieCenterDiv: HTMLElement | undefined;
  SeriesStyleArray: readonly Id[] = [];
  Peers: ChartPeer[] = [];

  readonly #viewport = new ChartViewport(this);
  #rawOptions: ChartOptions | undefined;
  #root: Container | undefined;
  /**
   * Previous picture that a finger is touching. It must stay in the document, or the browser stops reporting the
   * finger's moves.
   */
  #touchedPicture: Container | undefined;
  #dataCursor: Displayable | undefined;
  #plotArea: Container | undefined;
  #areaContainer: Container | undefined;
  #plotAreaSpace = new Rectangle();
  #axisSpace = new Rectangle();
  /** Categories that the pointer highlights, in the picture or the legend. */
  #categoriesUnderPointer: readonly string[] = [];

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new ChartDefaults(context);
    this.EventManager = new ChartEventManager(this, this.processEvent);
    this.EventManager.setKeyboardHandler(new ChartKeyboardHandler(this.EventManager, this));
    this.EventManager.addListeners(this);
  }

  override SetOptions(options?: ChartOptions): void {
    if (options) {
      this.#rawOptions = options;
      super.SetOptions(options);
      processDataObj(this);
      if (Agent.isEnvironmentTest() || this.#isTooDenseToAnimate()) {
        Object.assign(this.Options, { animationOnDisplay: 'none', animationOnDataChange: 'none' });
      }
    }
    // Creates a new selection handler, because the old one refers to items of the previous picture.
    this.setSelectionMode('none');
    this.setSelectionMode(this.Options.selectionMode);
  }

  override render(options?: ChartOptions, width?: number, height?: number): void {
    this.getCache().clearCache();
    const isInGesture = this.EventManager?.isInGesture() === true;
    const isDragging = isInGesture || this.#getRangeParts().some((part) => part.isDragged());
    const isAnimated = this.#root && options && !isDragging && !this.isPressed();
    // The previous options determine how a change is animated.
    const change = isAnimated ? getAnimOnDataChange(this) : 'none';
    const snapshot = change === 'none' ? undefined : new ChartSnapshot(this);
    const focus = this.__cacheChartFocus();
    const oldPicture = this.#root;
    this.__cleanUp();
    const [previousOptions, previousRawOptions] = [this.Options, this.#rawOptions];
    this.SetOptions(options);
    if (isDragging && options && previousRawOptions)
      this.#viewport.keepRange(previousOptions, previousRawOptions, options);
    if (Number.isFinite(width) && Number.isFinite(height)) [this.Width, this.Height] = [width ?? 0, height ?? 0];

    const newPicture = new Container(this.getCtx());
    this.addChild(newPicture);
    this.#root = newPicture;
    try {
      renderPicture(this, newPicture, boundsOf(this));
    } catch (error) {
      // A partial picture over one with other data would be misleading.
      this.#removePictures(oldPicture, newPicture);
      this.#root = undefined;
      throw error;
    } finally {
      // The new picture may have no place for a part that the user is dragging.
      for (const part of this.#getRangeParts()) if (!part.getParent()) part.destroy();
    }
    if (options) this.#endLostHighlight();
    this.StopAnimation();
    const transition = this.#isTooDenseToAnimate()
      ? undefined
      : getTransition(this, newPicture, oldPicture, snapshot, change);
    // Must be created first: removing the listeners below ends touches, which also has to hide this cursor.
    this.#dataCursor = renderDataCursor(this);
    if (transition || isSpark(this)) this.EventManager?.removeListeners(this);
    if (transition && !transition.isWhole) oldPicture?.removeFromParent();
    this.__restoreChartFocus(focus);
    if (!isInGesture) {
      this.#removePictures(this.#touchedPicture);
      this.#touchedPicture = undefined;
    }
    const isTouched = isInGesture && Agent.isTouchDevice() && !this.#touchedPicture;
    if (isTouched) {
      this.#touchedPicture = oldPicture;
      oldPicture?.setVisible(false);
    }
    this.FinishRender(transition?.animation, () => {
      this.#removePictures(isTouched ? undefined : oldPicture, transition?.deleteContainer);
      if (transition && !isSpark(this)) this.EventManager?.addListeners(this);
    });
  }

  /** Called before the whole chart is redrawn. */
  __cleanUp(): void {
    this.isMoving = false;
    this.#dataCursor?.removeFromParent();
    this.#dataCursor = undefined;
    this.EventManager?.clearPicture();
    this.pieCenterDiv?.remove();
    this.pieCenterDiv = undefined;
    this.Peers = [];
    this.dragButtons?.removeFromParent();
    this.dragButtons?.destroy();
    this.dragButtons = undefined;
    this.legend = undefined;
    this.xAxis = undefined;
    this.yAxis = undefined;
    this.y2Axis = undefined;
    this.overview = detachDragged(this.overview);
    this.xScrollbar = detachDragged(this.xScrollbar);
    this.yScrollbar = detachDragged(this.yScrollbar);
    this.pieChart = undefined;
    this.#plotArea = undefined;
    this.#areaContainer = undefined;
    this.getCache().clearCache();
  }

  /**
   * Called before only the axes and the plot area are redrawn. Keeps the references to the old axes, because the new
   * ones take over their sizes.
   */
  __cleanUpAxisAndPlotArea(): void {
    this.EventManager?.clearItems();
    this.Peers = [];
    for (const axis of [this.xAxis, this.yAxis, this.y2Axis]) {
      axis?.removeFromParent();
      axis?.destroy();
    }
    const plotArea = this.#plotArea;
    if (plotArea && this.#viewport.isTouched(plotArea)) plotArea.setVisible(false);
    else {
      plotArea?.removeFromParent();
      plotArea?.destroy();
    }
    this.#plotArea = undefined;
    this.getCache().clearCache();
  }

  override destroy(): void {
    this.#viewport.destroy();
    this.pieCenterDiv?.remove();
    super.destroy();
  }

  override getEventManager(): ChartEventManager | undefined {
    return this.EventManager;
  }

  override getAutomation(): ChartAutomation {
    return new ChartAutomation(this);
  }

  /** Handles events of the chart itself and of all its parts. */
  readonly processEvent: EventCallback = (event, source) => {
    const eventToReport = this.#handlePartEvent(event, source);
    if (eventToReport?.type === 'selection') {
      const selection = completeSelection(this, eventToReport);
      if (selection.complete) this.overview?.select?.(this.Options.selection ?? []);
      this.dispatchEvent(selection);
    } else if (eventToReport?.type === 'drill')
      for (const drill of completeDrill(this, eventToReport)) this.dispatchEvent(drill);
    else if (eventToReport) this.dispatchEvent(eventToReport);
  };

  getRawOptions(): ChartOptions {
    return this.#rawOptions ?? this.Options;
  }

  getRootContainer(): Container | undefined {
    return this.#root;
  }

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

  /** Creates a chart with the same series colors that doesn't report events. */
  __createSmallChart(): Chart {
    const chart = new Chart(this.getCtx());
    chart.SeriesStyleArray = this.SeriesStyleArray;
    return chart;
  }

  /** Returns everything that can be highlighted or dimmed by category. */
  getObjects(): readonly Peer[] {
    return isPie(this) ? [...this.Peers, ...(this.pieChart?.__getSlices() ?? [])] : this.Peers;
  }

  override highlight(categories: readonly string[]): void {
    const hidden = getHiddenCategories(this);
    const visibleCategories = categories.filter((category) => !hidden.includes(category));
    CategoryRolloverHandler.highlight(visibleCategories, this.getObjects(), this.Options.highlightMatch === 'any');
    this.legend?.highlight(categories);
  }

  override select(selection: readonly Id[]): void {
    this.Options.selection = selection;
    if (isPie(this)) this.pieChart?.setInitialSelection();
    else setInitialSelection(this, getInitialSelection(this));
    this.overview?.select?.(selection);
  }

  /** Hides a category ("out") or shows it again ("in"), and updates the axes. */
  filter(category: string, direction: 'in' | 'out'): void {
    setVisibility(this, category, direction === 'out' ? 'hidden' : 'visible');
    this.getOptionsCache().clearCache();
    processDataObj(this);
    this.render();
  }

  getRadius(): number {
    const { w, h } = this.#plotAreaSpace;
    return Math.min(w, h) / 2;
  }

  getValsAt(x: number, y: number): ReturnType<ChartView['getValsAt']> {
    return getValsAt(this, x, y);
  }

  override positionDataCursor(position: ChartOptions['dataCursorPosition']): void {
    const handler = this.EventManager?.getDataCursorHandler();
    const point = handler && getCursorPoint(this, position);
    if (point) handler.processMove(point, true);
    else handler?.processEnd(true);
  }

  hideDragButtons(): void {
    this.EventManager?.setDragButtonsVisible(false);
  }

  reportError(message: string, error: unknown): void {
    Logger.error('%s %o', message, error);
  }

  __cacheChartFocus(): ChartFocus {
    return cacheChartFocus(this);
  }

  __restoreChartFocus(focus: ChartFocus): void {
    restoreChartFocus(this, focus);
  }

  protected override GetComponentDescription(): string | undefined {
    const { title, subtitle, footnote, translations } = this.Options;
    const texts = [title?.text, title?.text && subtitle?.text, footnote?.text].filter(Boolean);
    if (texts.length === 0) return translations?.componentName;
    const description = texts.join(AriaUtils.ARIA_LABEL_DESC_DELIMITER);
    return ResourceUtils.format(translations?.labelAndValue, [translations?.componentName, description]);
  }

  /** Handles an event of a part. Returns the event to report to the widget, if any. */
  #handlePartEvent(event: ComponentEvent, source: Displayable | undefined): ComponentEvent | undefined {
    switch (event.type) {
      case 'categoryHide':
      case 'categoryShow':
        this.filter(event.category, event.type === 'categoryHide' ? 'out' : 'in');
        return event;
      case 'categoryHighlight':
        this.#categoriesUnderPointer = event.categories;
        if (source !== this) this.highlight(event.categories);
        if (source !== this.legend) this.legend?.processEvent(event, source);
        return event;
      case 'plxPanZoom':
        this.#viewport._processPanZoomEvent(event);
        return undefined;
      case 'plxMarquee':
        return this.#viewport._processMarqueeEvent(event);
      case 'overview':
        if (event.subtype === 'dropCallback' || event.newX1 === undefined || event.newX2 === undefined)
          return undefined;
        this.#viewport._processScrollbarEvent(
          event.newX1,
          event.newX2,
          finalOverviewEvents.includes(event.subtype),
          source,
        );
        return undefined;
      case 'plxSimpleScrollbar':
        this.#viewport._processScrollbarEvent(event.newMin, event.newMax, event.subtype === 'end', source);
        return undefined;
      case 'ready':
        return source === this ? event : undefined;
      default:
        return event;
    }
  }

  /**
   * Ends highlighting if the item under the pointer no longer exists. The browser doesn't report that the pointer has
   * left it, so all other items would stay dimmed.
   */
  #endLostHighlight(): void {
    const categories = this.#categoriesUnderPointer;
    const hasAllCategories = (itemCategories: readonly string[] = []) =>
      categories.every((category) => itemCategories.includes(category));
    if (categories.length === 0 || this.getObjects().some((peer) => hasAllCategories(peer.getCategories?.()))) return;
    this.EventManager?.endRollover();
    this.highlight([]);
  }

  #getRangeParts(): readonly RangePart[] {
    return [this.overview, this.xScrollbar, this.yScrollbar].filter((part) => part !== undefined);
  }

  #removePictures(...pictures: readonly (Container | undefined)[]): void {
    for (const picture of pictures) {
      picture?.removeFromParent();
      picture?.destroy();
    }
  }

  #isTooDenseToAnimate(): boolean {
    return isScatterBubble(this) && getSeriesCount(this) * getGroupCount(this) > FILTER_THRESHOLD_SCATTER_BUBBLE;
  }
}
