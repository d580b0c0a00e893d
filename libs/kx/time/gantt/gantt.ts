/*
 * Ties the parts of the chart together: it turns options into a layout of rows, tasks and
 * dependencies, and has its helpers draw that in layers. New options and new sizes both go through
 * `render`, which measures and draws, but computes the layout, selection and initial focus only if
 * there are options. Scrolling and zooming go through `showView`, which redraws what depends on
 * the visible part. The helpers hold a reference to the chart and read its state, so the order of
 * the steps in `render` matters.
 */
import './gantt.css';
import type { EventCallback, Id } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { AnimationMode, TimeAnimationManager } from '../component/timeAnimationManager.ts';
import type { ViewportChangeKind } from '../component/timeChart.ts';
import {
  DEFAULT_ZOOM_CONTROL_DIAMETER as DIAMETER,
  DEFAULT_ZOOM_CONTROL_PADDING as PADDING,
  DEFAULT_ZOOM_CONTROL_SPACING as SPACING,
  stackZoomControls,
} from '../component/zoomControls.ts';
import type { DragChange } from '../interaction/dnd.ts';
import { DependencyLayer } from './dependency/dependencyLayer.ts';
import type { GanttDependencyLine } from './dependency/ganttDependencyLine.ts';
import { GanttLayers } from './frame/ganttLayers.ts';
import { renderGridlines } from './frame/gridlines.ts';
import { createMarquee } from './frame/marquee.ts';
import { renderReferenceAreas, renderReferenceLines, renderTimeCursor } from './frame/referenceObjects.ts';
import { GanttScrollbars } from './frame/scrollbars.ts';
import { GanttAutomation } from './ganttAutomation.ts';
import { GanttDefaults } from './ganttDefaults.ts';
import type { GanttOptions } from './ganttOptions.ts';
import { GanttPane } from './ganttPane.ts';
import { type GanttProperties, parseGanttOptions } from './ganttParser.ts';
import { ROW_AXIS_GAP, ROW_PADDING_TOP } from './ganttStyles.ts';
import { GanttTransition } from './ganttTransition.ts';
import { GanttDependencyNavigation } from './interaction/ganttDependencyNavigation.ts';
import { GanttEventManager } from './interaction/ganttEventManager.ts';
import type { DependencyLayoutObject, RowLayoutObject, TaskLayoutObject } from './layout/layoutObjects.ts';
import { isHierarchy } from './layout/rowsLayout.ts';
import { GanttDatabody } from './rows/databody.ts';
import type { DropEffect, GanttRow } from './rows/ganttRow.ts';
import { GanttRowAxis } from './rows/ganttRowAxis.ts';
import { GanttRowLabelContent } from './rows/ganttRowLabelContent.ts';
import { getStyleClass } from './styleClasses.ts';
import { GanttTask } from './task/ganttTask.ts';
import { TaskLooks } from './task/taskLooks.ts';

/** Rows of tasks below a time axis, with the dependencies between them. */
export class Gantt extends GanttPane {
  protected override readonly Defaults: GanttDefaults;
  protected override EventManager: GanttEventManager;
  protected override readonly liveRegionId = '_plxGanttAriaLiveRegion';
  readonly #layers: GanttLayers;
  readonly #databody: GanttDatabody;
  readonly #dependencies: DependencyLayer;
  readonly #navigation: GanttDependencyNavigation;
  readonly #scrollbars: GanttScrollbars;
  /**
   * This field and the row axis are created before the body of the constructor runs, so their
   * constructors can't use the defaults or the event manager set there.
   */
  readonly #looks = new TaskLooks(this);
  /**
   * Exists even if the option is off. Use `getRowAxis` to find out whether the labels are shown.
   */
  readonly #rowAxis = new GanttRowAxis(this);
  /** Receives pointer events where nothing else is drawn. */
  readonly #background: Rect;
  readonly #transition: GanttTransition;
  #animationModes = { isIRAnimationEnabled: false, isDCAnimationEnabled: false };
  #isHierarchical = false;
  /**
   * True during `render` and while `select` applies a selection. It keeps changes of single tasks
   * from redrawing the dependency lines.
   */
  #isRendering = false;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new GanttDefaults(context);
    this.EventManager = new GanttEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.#navigation = new GanttDependencyNavigation(this.EventManager, this);
    this.EventManager.setKeyboardHandler(this.#navigation);
    // The layers must exist before the transition, the databody and the dependency layer, which
    // draw in them.
    this.#layers = new GanttLayers(context);
    this.#transition = new GanttTransition(this, this.#layers.dependencies);
    this.#databody = new GanttDatabody(this, this.#layers);
    this.#dependencies = new DependencyLayer(this, this.#layers.dependencies);
    this.#scrollbars = new GanttScrollbars(this);
    this.#background = new Rect(context, 0, 0, 0, 0, 'bg');
    this.#background.setClassName(getStyleClass('databody'));
    this.#background.setPixelHinting(true);
    this._canvas = new Container(context);
    // Added from back to front: the background gets only the events that nothing above it
    // receives, and the scrollbars lie over the content.
    for (const part of [this.#background, this._canvas, this.#scrollbars.canvas]) this.addChild(part);
  }

  override render(options?: GanttOptions, width = this.Width, height = this.Height): void {
    this.StopAnimation(true);
    // Must be read before drawing, because that can replace the node that has the focus.
    const isFocused = this.getCtx().getContainer().matches(':focus-within');
    // Cached values may come from former options or another size, so they're dropped before
    // anything is measured.
    this.getCache().clearCache();
    this.#looks.clear();
    this.#isRendering = true;
    // If a step throws, the flag must still be reset, or later changes of the selection would no
    // longer update the dependency lines.
    try {
      super.render(options, width, height);
      // The layout of the rows depends on the options, so a call that only changes the size keeps
      // it.
      if (options) this.#updateLayout();
      this.#measure(options !== undefined);
      this.#draw(options !== undefined);
    } finally {
      this.#isRendering = false;
    }
    if (options) this.EventManager.updateForNewData();
    // The focused item keeps its focus, but may be drawn by another node now.
    if (isFocused && this.isChartShown) this.EventManager.showFocus(false);
    // Everything has been drawn in its final state by now. Without a transition, the callback
    // below has nothing to do.
    const animation = this.#transition.begin();
    this.FinishRender(animation, () => {
      if (!animation) return;
      this.#transition.end();
      // Removes rows that have moved out of view.
      if (this.isChartShown) this.#databody.render(this.getViewPort(), 'translate');
    });
  }

  override getEventManager(): GanttEventManager {
    return this.EventManager;
  }

  override getAutomation(): GanttAutomation {
    // A new object for each call, so callers can't compare them by identity.
    return new GanttAutomation(this);
  }

  getAnimationManager(): TimeAnimationManager {
    return this.#transition.getAnimations();
  }

  getNavigation(): GanttDependencyNavigation {
    return this.#navigation;
  }

  getTaskLooks(): TaskLooks {
    return this.#looks;
  }

  /** Layer for dragged tasks, in the coordinates of the rows. */
  getDragLayer(): Container {
    return this.#layers.dragFeedback;
  }

  getRowAxis(): GanttRowAxis | undefined {
    return this.Options.rowAxis?.rendered === 'on' ? this.#rowAxis : undefined;
  }

  isRowsHierarchical(): boolean {
    return this.#isHierarchical;
  }

  override isAbleTo(change: DragChange): boolean {
    // False if the options have no drag settings, or none for this kind of change.
    return this.Options.dnd?.[change]?.tasks === 'enabled';
  }

  isTaskMoveEnabled(): boolean {
    return this.isAbleTo('move');
  }

  isTaskResizeEnabled(): boolean {
    return this.isAbleTo('resize');
  }

  getTask(taskObj: TaskLayoutObject): GanttTask {
    return this.#databody.getTask(taskObj);
  }

  /** Draws the task even if it's out of view, without scrolling to it. */
  ensureTaskInDOM(taskObj: TaskLayoutObject): GanttTask {
    return this.#databody.ensureTaskInDOM(taskObj);
  }

  /** Call this after a change that affects which tasks cover others. */
  arrangeRowOf(task: GanttTask): void {
    // Does nothing if there's no such row at the moment.
    this.#databody.getRow(task.getLayoutObject().rowObj)?.arrange(task);
  }

  ensureRowInDOM(rowObj: RowLayoutObject): GanttRow {
    return this.#databody.ensureRowInDOM(rowObj);
  }

  findTask(id: Id): GanttTask | undefined {
    const taskObj = this.layout.findTaskObj(id);
    return taskObj && this.getTask(taskObj);
  }

  getSelectedTasks(): readonly GanttTask[] {
    // Empty if there's no selection handler. Selected items that aren't tasks are left out.
    return (this.getSelectionHandler()?.getSelection() ?? []).filter((peer) => peer instanceof GanttTask);
  }

  /** Returns the task as it's drawn: at its new position while it's dragged. */
  getShownTaskObj(taskObj: TaskLayoutObject): TaskLayoutObject {
    return this.EventManager.getDrag()?.findCopy(taskObj) ?? taskObj;
  }

  /** Scrolls the task into view. */
  showTask(taskObj: TaskLayoutObject): GanttTask {
    this.scrollTaskIntoView(taskObj);
    return this.getTask(taskObj);
  }

  scrollTaskIntoView(taskObj: TaskLayoutObject): void {
    // Scrolling can change the time, the row position or both. Only a different start time is
    // reported as a new viewport here.
    const start = this.getViewportStartTime();
    this.scrollIntoView(this.#looks.getBounds(taskObj), ROW_PADDING_TOP);
    if (this.getViewportStartTime() !== start) this.dispatchEvent(this.createViewportChangeEvent());
  }

  scrollRowIntoView({ y, height }: RowLayoutObject): void {
    // Uses the current horizontal range of the view, so the chart scrolls only up or down.
    const { x, w } = this.getViewportDimensions();
    this.scrollIntoView(new Rectangle(x, y, w, height));
  }

  /** Scrolls the row into view, and returns its label. Undefined if there are no row labels. */
  getRowLabel(rowObj: RowLayoutObject): GanttRowLabelContent | undefined {
    if (!this.getRowAxis()) return undefined;
    // The row must be in view before its label is requested, because rows out of view may not be
    // drawn.
    this.scrollRowIntoView(rowObj);
    return this.#databody.getRow(rowObj)?.getRowLabelContent();
  }

  showDependency(dependencyObj: DependencyLayoutObject): GanttDependencyLine {
    return this.#dependencies.getLine(dependencyObj);
  }

  renderDependencies(): void {
    if (!this.isChartShown) return;
    const isDragging = this.EventManager.getDrag() !== undefined;
    // The rows are highlighted along with the lines of a chain, but not while a task is being
    // dragged.
    this.#databody.highlight(isDragging ? undefined : this.#dependencies.getChains()?.tasks);
    this.#dependencies.render(this.getViewPort());
  }

  renderDependenciesOf(taskObjs: readonly TaskLayoutObject[]): void {
    this.#dependencies.renderLinesOf(taskObjs);
  }

  /**
   * Redraws the dependency lines if they depend on the selection: they can mark selected tasks, or be shown only for
   * them.
   */
  updateForSelection(): void {
    const { selectionBehavior, dependencyLineShape } = this.Options;
    const dependsOnSelection = selectionBehavior === 'highlightDependencies' || dependencyLineShape === 'straight';
    // Skipped during a rendering, where `showView` draws the lines after the selection has been
    // applied.
    if (dependsOnSelection && !this.#isRendering) this.renderDependencies();
  }

  /** Marks the row under a drag, and shows whether it accepts the drop. */
  markDropRow(rowObj: RowLayoutObject | undefined, effect?: DropEffect): void {
    this.#databody.markDropRow(rowObj, effect);
  }

  override select(selection: readonly Id[]): void {
    // IDs without a task add nothing to this list, but the handler still gets the complete
    // selection. For example, `['b', 'gone']` gives one task and two IDs.
    const tasks = selection.flatMap((id) => this.findTask(id) ?? []);
    // `select` is also called within `render`, where the flag has to stay true afterwards. That's
    // why the former value is restored instead of false.
    const isRendering = this.#isRendering;
    // Draws the dependency lines only once instead of for each task.
    this.#isRendering = true;
    this.getSelectionHandler()?.processInitialSelections(selection, tasks);
    this.#isRendering = isRendering;
    this.updateForSelection();
  }

  /** Hides the cursor if the time is undefined. */
  showTimeCursor(time: number | undefined): void {
    const isOn = this.isChartShown && this.Options.timeCursor === 'on';
    // Also called with undefined if the cursor is off, so that one drawn earlier disappears.
    renderTimeCursor(this, this.#layers.timeCursor, isOn ? time : undefined);
  }

  protected override Parse(options: GanttOptions): GanttProperties {
    return parseGanttOptions(options);
  }

  protected override _applyParsedProperties(properties: GanttProperties): void {
    super._applyParsedProperties(properties);
    // Keeps the parsed properties for their two animation flags, which `#prepareTransition` reads
    // later in the same rendering.
    this.#animationModes = properties;
  }

  protected override getMargins() {
    const { bottom, side } = this.#scrollbars.getNeededSpace();
    const labelWidth = this.getRowAxis()?.getWidth() ?? 0;
    // Labels without any width don't take up the gap either.
    const rowAxisWidth = labelWidth > 0 ? labelWidth + ROW_AXIS_GAP : 0;
    // In right-to-left charts, the labels are on the right and the vertical scrollbar on the left.
    return this.isRTL() ? { bottom, left: side, right: rowAxisWidth } : { bottom, left: rowAxisWidth, right: side };
  }

  protected override moveRowsTo(translateY: number): void {
    // The labels aren't part of the layers, so they must be moved by the same distance to stay
    // next to their rows.
    this.#layers.setTranslateY(translateY);
    this.#rowAxis.setTranslateY(translateY);
  }

  #drawFrame(kind: ViewportChangeKind): void {
    if (kind === 'scale' && this.Animation) {
      // The running animation would end at the previous positions.
      this.StopAnimation(true);
      // Completes the interrupted rendering before anything is drawn at the new scale.
      this.RenderComplete();
    }
    // These parts depend on the size and the scale but not on the scroll position, so `showView`
    // skips them for a mere translation.
    this.#layers.clip(this.getDatabodyStart(), this.getContentLength(), this.getDatabodyHeight());
    renderReferenceAreas(this, this.#layers.referenceAreas);
    renderReferenceLines(this, this.#layers.referenceLines);
    this.EventManager.setMarqueeSelectHandler(createMarquee(this, this.#layers.marquee));
    this.#scrollbars.render();
  }

  protected override showView(kind: ViewportChangeKind): void {
    if (!this.isChartShown) return;
    if (kind !== 'translate') this.#drawFrame(kind);
    // Read after the frame has been drawn, and shared by the steps below, so that rows, gridlines
    // and scrollbars agree on the visible part.
    const viewport = this.getViewPort();
    const { viewStartTime, viewEndTime } = viewport;
    renderGridlines(this, this.#layers.gridlines, viewport);
    this.#databody.render(viewport, kind);
    // Must follow the rendering of the rows, because it also highlights tasks in them.
    this.renderDependencies();
    this.#scrollbars.showViewport(viewport, this.getRowsTranslateY());
    const { referenceObjects = [] } = this.Options;
    this.axes.render(this.getContentLength(), this._canvasSize, {
      _viewStartTime: viewStartTime,
      _viewEndTime: viewEndTime,
      _throttle: kind === 'translate',
      _referenceObjects: { referenceObjects, defaultStyleClass: getStyleClass('referenceLine') },
    });
    // Dragged tasks are in a layer with the coordinates of the rows, so a translation takes them
    // along. Another scale or new data requires drawing them again.
    if (kind !== 'translate') this.EventManager.getDrag()?.render();
    // Comes last, because the element of the focused item may just have been added or removed.
    this.getCtx().updateActiveElement();
  }

  #updateLayout(): void {
    // Must come before the layout is calculated, because it looks at the former rows to tell a
    // first display from a change.
    this.#prepareTransition();
    this.#isHierarchical = isHierarchy(this.Options);
    // The databody needs the former rows to carry over what is already drawn, so they're taken
    // before the new layout replaces them.
    const formerRowObjs = this.layout.getRowObjs();
    this.layout.calcLayout(this.Options);
    this.#databody.updateLayoutObjects(formerRowObjs);
    // The lines belong to the former layout. `showView` draws new ones.
    this.#dependencies.clear();
  }

  #prepareTransition(): void {
    // Also true if the former data had no rows, so data that follows an empty chart counts as a
    // first display.
    const isFirstRender = this.layout.getRowObjs().length === 0;
    const { isIRAnimationEnabled, isDCAnimationEnabled } = this.#animationModes;
    // A duration that can't be read counts as 0.
    const duration = CSSStyle.getTimeMilliseconds(this.Defaults.getAnimationDuration(this.Options)) ?? 0;
    // `isChartShown` still describes the former rendering here, because `#measure` updates it
    // later. A change of data is animated only if there was a chart to start from.
    let mode: AnimationMode = 'none';
    if (isFirstRender && isIRAnimationEnabled) mode = 'onDisplay';
    // An animation would interrupt what the user is pressing or dragging.
    else if (this.isChartShown && isDCAnimationEnabled && !this.isPressed()) mode = 'dataChange';
    this.#transition.prepare(mode, duration);
  }

  /** Determines the room for the time axis, and the length of the content. */
  #measure(shouldRemeasure: boolean): void {
    const rows = this.layout.getRowObjs();
    // The labels are measured first, because `getMargins` takes their width from the room for the
    // time axis.
    this.getRowAxis()?.measure(rows, this.Width - ROW_AXIS_GAP);
    this.measureTime(shouldRemeasure);
    // Valid options without rows still don't make a chart. In both cases, `#draw` shows a message
    // instead.
    this.isChartShown = this.hasValidOptions() && rows.length > 0;
    if (this.isChartShown) return;
    // If there's nothing to show, the message that explains why may use the whole area.
    this.getRowAxis()?.measure([], 0);
    this.applyStyleValues();
  }

  #draw(hasNewOptions: boolean): void {
    const { x, y, w, h } = this.getCanvasBounds();
    const border = this.getBorderWidth();
    // The border is drawn centered on the edge of the rectangle. Half its width on each side keeps
    // it outside the canvas: a border of 2 makes a canvas of 100 a rectangle of 102 that starts 1
    // earlier.
    this.#background.setRect(x - border / 2, y - border / 2, w + border, h + border);
    this.removeEmptyText();
    if (!this.isChartShown || !this._canvas) {
      this.#drawEmptyText();
      return;
    }
    this.prepareViewportLength();
    this.renderTimeZoomCanvas(this._canvas);
    const content = this.getTimeZoomCanvas();
    // An axis can be missing. The axes are added after the region, so they lie above the rows.
    for (const part of [this.#layers.region, this.axes.major, this.axes.minor]) if (part) content?.addChild(part);
    // New options decide the position themselves. After a change of size, the chart scrolls to
    // where it already was, so that the position is checked against the new size.
    if (hasNewOptions) this.scrollToPosition(this.Options.scrollPosition ?? {});
    else this.scrollTo(this.getRowsTranslateY());
    this.#drawRowAxis();
    // The selection is applied before the view is drawn, so the dependency lines are drawn once,
    // with the right state.
    if (hasNewOptions) this.select(this.Options.selection ?? []);
    this.showView('refresh');
    // Follows `showView`, because the choice of the first task depends on the visible rows.
    if (hasNewOptions) this.#keepFocus();
    this.reportScrollPosition();
    this.#drawZoomControls();
  }

  /** Returns the first visible task. If there is none, returns the first task in the visible rows or below them. */
  findFirstTask(): GanttTask | undefined {
    const first = this.findFirstTaskObj();
    return first && this.getTask(first);
  }

  /** Keeps the focused item if the new data still contains it. If not, uses the first task. */
  #keepFocus(): void {
    const focus = this.EventManager.getFocus();
    const rows = this.layout.getRowObjs();
    // The same ID isn't enough: the focus must be the very object that now stands for the task.
    if (focus instanceof GanttTask && this.findTask(focus.getId()) === focus) return;
    if (focus instanceof GanttRowLabelContent && rows.includes(focus.getLayoutObject())) return;
    // Also reached if nothing had the focus yet. Without tasks, the initial focus is undefined.
    this.EventManager.setInitialFocus(this.findFirstTask());
  }

  #drawRowAxis(): void {
    const rowAxis = this.getRowAxis();
    if (!rowAxis) {
      // The labels may have been shown by former options.
      this.#rowAxis.node.removeFromParent();
      return;
    }
    this.addChild(rowAxis.node);
    const { x, y, w, h } = this.getCanvasBounds();
    // The labels start at the right end of the canvas in right-to-left charts, and at the left
    // edge of the chart otherwise.
    rowAxis.render(this.isRTL() ? x + w : 0, y, h);
  }

  /** Places the zoom buttons next to the axes, in the corner where the time ends. */
  #drawZoomControls(): void {
    const { x, y, w } = this.getCanvasBounds();
    const top = y + this.getDatabodyStart();
    // This is the top of the upper button, so the height of both buttons, the gap between them and
    // the padding are subtracted from the bottom of the rows.
    const bottomY = top + this.getDatabodyHeight() - PADDING - 2 * DIAMETER - SPACING;
    const posX = this.isRTL() ? x + PADDING : x + w - PADDING - DIAMETER;
    const posY = this.axes.isAtTop() ? top + PADDING : bottomY;
    this.renderZoomControls(stackZoomControls(posX, posY, this.Options._resources));
  }

  #drawEmptyText(): void {
    const { labelNoData, labelInvalidData } = this.Options.translations ?? {};
    // Valid options that end up here have no rows. Otherwise, the time range or the axis can't be
    // used.
    const text = this.hasValidOptions() ? labelNoData : labelInvalidData;
    this.showEmptyText(text, this.getCanvasBounds(), getStyleClass('nodata'));
    // Removes what a former rendering has drawn, so that nothing but the message remains over the
    // background.
    this.#databody.clear();
    this.#dependencies.clear();
    this.#rowAxis.node.removeFromParent();
  }
}
