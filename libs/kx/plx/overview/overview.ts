import './overview.css';
import { Animator } from '../anim/animator.ts';
import { CustomAnimation } from '../anim/customAnimation.ts';
import { BaseComponent } from '../component/baseComponent.ts';
import type { BaseComponentDefaults } from '../component/baseComponentDefaults.ts';
import type { EventCallback } from '../component/contract.ts';
import { Point } from '../geom/point.ts';
import { EventFactory } from '../input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../input/pointer/mouseEvent.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { Line } from '../shapes/line.ts';
import { Rect } from '../shapes/rect.ts';
import { OutputText } from '../text/outputText.ts';
import { Agent } from '../util/agent.ts';
import { OverviewDefaults } from './overviewDefaults.ts';
import { OverviewEventManager } from './overviewEventManager.ts';
import { getOverviewStyle, type OverviewOptions, type OverviewStyle } from './overviewOptions.ts';
import { OverviewParser, type OverviewProperties } from './overviewParser.ts';
import {
  moveEdge,
  moveTo,
  type Span,
  type TimeRange,
  type Track,
  toPosition,
  toRange,
  toSpan,
} from './slidingWindow.ts';
import { addTicks, addTimeRanges, createAxisBar, createCurrentTime } from './timeAxis.ts';
import { WindowFrame } from './windowFrame.ts';
import type { Direction, WindowEdge } from './windowHandle.ts';

const TIP_COLOR = '#000000';
const ANIMATION_DURATION = 0.25;

/** State of the window in one direction: the range that it shows, and its position. */
interface WindowState {
  readonly track: Track;
  readonly visibleRange: TimeRange;
  readonly span: Span;
}

interface Position {
  readonly x: number;
  readonly y: number;
}

interface Drag {
  /** Undefined if the user drags the whole window. */
  readonly edge: WindowEdge | undefined;
  /** Position of the pointer when the drag began, or when the strip was last redrawn. */
  readonly start: Position;
  readonly startStates: Readonly<Record<Direction, WindowState | undefined>>;
  readonly last: Position;
  /** Ranges that the window showed before the drag. */
  readonly oldVisibleRanges: Readonly<Record<Direction, TimeRange | undefined>>;
  readonly hasMoved: boolean;
}

/**
 * Strip that shows the whole range of its owner, such as a chart, with a window over the visible part. Users can drag
 * the window, move it by clicking beside it, and resize it with its handles. Without a callback, the strip doesn't
 * respond to users.
 */
export class Overview extends BaseComponent<OverviewOptions> {
  static readonly MIN_WINDOW_SIZE = 10;
  static readonly DEFAULT_VERTICAL_TIMEAXIS_SIZE = 40;
  static readonly DEFAULT_HORIZONTAL_TIMEAXIS_SIZE = 20;
  /**
   * Number of borders that the window has. They are the last children, so additional content must be inserted before
   * them.
   */
  static readonly _lastChildIndex = 6;

  protected override readonly Defaults: BaseComponentDefaults<OverviewOptions>;
  /** Subclasses with their own content can bring this line to the front. */
  protected _timeAxisTopBar: Line | undefined;
  #properties: OverviewProperties | undefined;
  #style: OverviewStyle = {};
  #frame: WindowFrame | undefined;
  #background: Displayable | undefined;
  #timeRanges: readonly Displayable[] = [];
  #windowStates: Readonly<Record<Direction, WindowState | undefined>> = { x: undefined, y: undefined };
  #drag: Drag | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new OverviewDefaults(context);
    if (!callback) return;
    this.EventManager = new OverviewEventManager(context, callback, this);
    this.EventManager.addListeners(this);
  }

  /** Keeps the range of the window at a new size and, while the user drags it, also with new options. */
  override render(options?: OverviewOptions, width = this.Width, height = this.Height): void {
    this.StopAnimation();
    [this.Width, this.Height] = [width, height];
    const visibleRanges = this.#getVisibleRanges();
    if (options) {
      this.SetOptions(options);
      this._applyParsedProperties(this.Parse(this.Options));
    }
    const drag = this.#drag;
    this.#createWindowStates(options && !drag ? undefined : visibleRanges);
    this.#draw();
    if (drag) this.#drag = { ...drag, start: drag.last, startStates: this.#windowStates };
  }

  /** Whether the user is dragging. The strip can then be moved to the next drawing, where the drag continues. */
  isDragged(): boolean {
    return this.#drag !== undefined;
  }

  /**
   * Shows the visible range of the owner, without an event. A direction stays unchanged unless both of its values are
   * defined.
   */
  setViewportRange(x1?: number, x2?: number, y1?: number, y2?: number): void {
    this.StopAnimation();
    this.#setVisibleRange('x', x1, x2);
    this.#setVisibleRange('y', y1, y2);
    this.#placeFrame();
  }

  isVertical(): boolean {
    return this.#properties?.orientation === 'vertical';
  }

  isRTL(): boolean {
    return this.#properties?.isRtl === 'true';
  }

  isHorizontalRTL(): boolean {
    return this.isRTL() && !this.isVertical();
  }

  isOverviewAbove(): boolean {
    return this.Options.overviewPosition === 'above';
  }

  isFeatureOff(feature: string): boolean {
    return this.#properties?.featuresOff.includes(feature) === true;
  }

  /** Returns the size of the time axis across the strip. */
  getTimeAxisHeight(): number {
    return this.isVertical() ? Overview.DEFAULT_VERTICAL_TIMEAXIS_SIZE : Overview.DEFAULT_HORIZONTAL_TIMEAXIS_SIZE;
  }

  getStyleValues(): OverviewStyle {
    return this.#style;
  }

  /** Returns the position along the strip. */
  getTimePosition(time: number): number {
    const state = this.#windowStates[this.isVertical() ? 'y' : 'x'];
    return state ? toPosition(state.track, time) : 0;
  }

  getSlidingWindowWidth(): number {
    return this.#getSpan('x').size;
  }

  getSlidingWindowHeight(): number {
    return this.#getSpan('y').size;
  }

  /** Whether pressing this node begins a drag of the window, or of one of its edges. */
  isMovable(node: Displayable): boolean {
    return this.#isWindow(node) || this.#frame?.getEdge(node) !== undefined;
  }

  /** Shows the full text of truncated labels. Returns the node if a subclass has added it to the strip. */
  HandleShapeMouseOver({ target, pageX, pageY }: ToolkitMouseEvent): Displayable | undefined {
    if (target instanceof OutputText && target.isTruncated()) {
      this.getCtx().getTooltipManager().showDatatip(pageX, pageY, target.getUntruncatedTextString(), TIP_COLOR);
    }
    return this.#getAddedNode(target);
  }

  HandleShapeMouseOut({ target }: ToolkitMouseEvent): Displayable | undefined {
    this.getCtx().getTooltipManager().hideTooltip();
    return this.#getAddedNode(target);
  }

  /** Centers the window on a click beside it. Returns the node if a subclass has added it to the strip. */
  HandleShapeClick(event: ToolkitMouseEvent, pageX = event.pageX, pageY = event.pageY): Displayable | undefined {
    event.stopPropagation();
    const { target } = event;
    if (!target || this.isMovable(target)) return undefined;
    const addedNode = this.#getAddedNode(target);
    if (addedNode) return addedNode;
    const point = this.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
    const newStates = { ...this.#windowStates };
    for (const direction of ['x', 'y'] as const) {
      const state = newStates[direction];
      if (state)
        newStates[direction] = moveState(
          state,
          moveTo(state.track, state.span, point[direction] - state.span.size / 2),
        );
    }
    this.#animateTo(newStates);
    this.#reportRange('scrollTime', newStates);
    return undefined;
  }

  /**
   * `x` and `y` are in the coordinates of the stage. Returns whether the strip handles the drag. Content on top of the
   * window drags it too.
   */
  beginDragPan({ target }: { readonly target: Displayable | undefined }, x: number, y: number): boolean {
    if (!target || !(this.isMovable(target) || (this.#getAddedNode(target) && this.#isOnWindow(x, y)))) return false;
    this.#startDrag(this.#frame?.getEdge(target), x, y);
    return true;
  }

  contDragPan(x: number, y: number): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#drag = { ...drag, last: { x, y }, hasMoved: true };
    const steps = { x: x - drag.start.x, y: y - drag.start.y };
    const newStates = { ...this.#windowStates };
    for (const direction of ['x', 'y'] as const) {
      const startState = drag.startStates[direction];
      if (!startState || (drag.edge && drag.edge.direction !== direction)) continue;
      const { track, span } = startState;
      const newSpan = drag.edge
        ? moveEdge(track, span, drag.edge.edge, steps[direction])
        : moveTo(track, span, span.start + steps[direction]);
      const current = this.#getSpan(direction);
      if (newSpan.start !== current.start || newSpan.size !== current.size) {
        newStates[direction] = moveState(startState, newSpan);
      }
    }
    if (newStates.x === this.#windowStates.x && newStates.y === this.#windowStates.y) return;
    this.#windowStates = newStates;
    this.#placeFrame();
    if (drag.edge) this.#reportEdge('rangeChanging', drag.edge.direction);
    else this.#reportRange('scrollPos', newStates);
  }

  /** A press without movement changes nothing, so there is nothing to report. */
  endDragPan(): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#drag = undefined;
    this.removeClassName('kx-plx-overview-resizing-x kx-plx-overview-resizing-y');
    if (!drag.hasMoved) return;
    if (drag.edge) this.#reportEdge('rangeChange', drag.edge.direction, drag.oldVisibleRanges[drag.edge.direction]);
    else this.#reportRange('scrollEnd', this.#windowStates);
  }

  /** Begins to move the right edge, wherever the pointer is. Returns whether the edge can be moved. */
  beginStretch(x: number, y: number): boolean {
    this.endDragPan();
    if (!this.#windowStates.x || this.isFeatureOff('zoom')) return false;
    this.#startDrag({ direction: 'x', edge: 'last' }, x, y);
    return true;
  }

  /** Subclasses with their own content read its options here. */
  protected Parse(options: OverviewOptions): OverviewProperties {
    return new OverviewParser(this).parse(options);
  }

  protected _applyParsedProperties(properties: OverviewProperties): void {
    this.#properties = properties;
    this.#style = getOverviewStyle(this.Options);
  }

  /**
   * Draws the time axis, with the window on top of it. Subclasses add their own content here, so that it receives
   * pointer events first.
   */
  protected renderData(_width: number, _height: number): void {
    const { timeAxisInfo, formattedTimeRanges = [], currentTime, xMin = 0, xMax = 0 } = this.#properties ?? {};
    this._timeAxisTopBar = createAxisBar(this);
    this.addChild(this._timeAxisTopBar);
    this.#timeRanges = addTimeRanges(this, formattedTimeRanges);
    addTicks(this, timeAxisInfo?.ticks ?? []);
    const isTime = currentTime !== undefined && !Number.isNaN(currentTime);
    if (isTime && (this.isVertical() || (currentTime >= xMin && currentTime <= xMax))) {
      this.addChild(createCurrentTime(this, currentTime));
    }
    this.#frame?.addWindowTo(this);
  }

  /** Adds a node between the window and its handles. */
  protected addToWindow(node: Displayable): void {
    const grip = this.#frame?.getFirstGrip();
    this.addChildAt(node, grip ? this.getChildIndex(grip) : this.getNumChildren());
  }

  #getVisibleRanges(): Readonly<Record<Direction, TimeRange | undefined>> {
    return { x: this.#windowStates.x?.visibleRange, y: this.#windowStates.y?.visibleRange };
  }

  #startDrag(edge: WindowEdge | undefined, x: number, y: number): void {
    this.StopAnimation(true);
    const start = { x, y };
    this.#drag = {
      edge,
      start,
      startStates: this.#windowStates,
      last: start,
      oldVisibleRanges: this.#getVisibleRanges(),
      hasMoved: false,
    };
    if (edge) this.addClassName(`kx-plx-overview-resizing-${edge.direction}`);
    this.dispatchEvent(EventFactory.newOverviewEvent('dropCallback', {}));
  }

  #draw(): void {
    const { Width: width, Height: height } = this;
    const context = this.getCtx();
    for (let node = this.getChildAt(0); node; node = this.getChildAt(0)) {
      node.removeFromParent();
      node.destroy();
    }
    this.#background = new Rect(context, 0, 0, width, height, 'bg');
    if (this.#style.overviewBackgroundColor) this.#background.setSolidFill(this.#style.overviewBackgroundColor);
    this.addChild(this.#background);
    const sizable = (['x', 'y'] as const).filter(
      (direction) => this.#windowStates[direction] && !this.isFeatureOff('zoom'),
    );
    const settings = { isVertical: this.isVertical(), isByTouch: Agent.isTouchDevice(), sizable };
    this.#frame = new WindowFrame(context, this.#style, settings);
    this.#frame.addGroundTo(this);
    this.renderData(width, height);
    this.#frame.addBordersTo(this);
    this.#placeFrame();
  }

  #createWindowStates(visibleRanges: Readonly<Record<Direction, TimeRange | undefined>> | undefined): void {
    const { xMin, xMax, x1, x2, yMin, yMax, y1, y2 } = this.#properties ?? {};
    const { leftMargin = 0, rightMargin = 0, minimumWindowSize = 0 } = this.#properties ?? {};
    const createState = (
      [min, max]: readonly [number | undefined, number | undefined],
      [from = min, to = max]: readonly [(number | undefined)?, (number | undefined)?],
      { length, margins = [0, 0], isMirrored = false }: { length: number; margins?: TimeRange; isMirrored?: boolean },
    ): WindowState | undefined => {
      if (min === undefined || max === undefined || from === undefined || to === undefined) return undefined;
      const sizeOfMinRange = max > min ? (minimumWindowSize / (max - min)) * length : 0;
      const limits = { from: margins[0], to: Math.max(margins[0], length - margins[1]) };
      const minSize = Math.min(Math.max(Overview.MIN_WINDOW_SIZE, sizeOfMinRange), limits.to - limits.from);
      const track: Track = { range: [min, max], length, isMirrored, ...limits, minSize };
      return {
        track,
        visibleRange: [from, to],
        span: toSpan(track, [from, to]) ?? { start: limits.from, size: minSize },
      };
    };
    this.#windowStates = {
      x: createState([xMin, xMax], visibleRanges?.x ?? [x1, x2], {
        length: this.Width,
        margins: [leftMargin, rightMargin],
        isMirrored: this.isHorizontalRTL(),
      }),
      y: createState([yMin, yMax], visibleRanges?.y ?? [y1, y2], { length: this.Height }),
    };
  }

  #setVisibleRange(direction: Direction, from: number | undefined, to: number | undefined): void {
    const state = this.#windowStates[direction];
    if (!state || from === undefined || to === undefined) return;
    const span = toSpan(state.track, [from, to]);
    if (span)
      this.#windowStates = {
        ...this.#windowStates,
        [direction]: { track: state.track, visibleRange: [from, to], span },
      };
  }

  #getSpan(direction: Direction): Span {
    return this.#windowStates[direction]?.span ?? { start: 0, size: direction === 'x' ? this.Width : this.Height };
  }

  #placeFrame(): void {
    this.#frame?.place(this.#getSpan('x'), this.#getSpan('y'), this.Width, this.Height);
  }

  #animateTo(newStates: Readonly<Record<Direction, WindowState | undefined>>): void {
    const [x, y] = [this.#getSpan('x'), this.#getSpan('y')];
    this.#windowStates = newStates;
    if (this.#properties?.animationOnClick === 'off') {
      this.#placeFrame();
      return;
    }
    const [toX, toY] = [this.#getSpan('x'), this.#getSpan('y')];
    const animation = new CustomAnimation(this.getCtx(), this, ANIMATION_DURATION);
    const interpolateSpan = (from: Span, to: Span, fraction: number): Span => ({
      start: from.start + (to.start - from.start) * fraction,
      size: to.size,
    });
    const move = (fraction: number) => {
      this.#frame?.place(interpolateSpan(x, toX, fraction), interpolateSpan(y, toY, fraction), this.Width, this.Height);
    };
    animation.getAnimator().addProp(Animator.TYPE_NUMBER, animation, () => 0, move, 1);
    this.StopAnimation();
    this.Animation = animation;
    animation.play();
  }

  #isOnWindow(x: number, y: number): boolean {
    const point = this.stageToLocal(new Point(x, y));
    return (['x', 'y'] as const).every((direction) => {
      const { start, size } = this.#getSpan(direction);
      return point[direction] >= start && point[direction] <= start + size;
    });
  }

  #isWindow(node: Displayable): boolean {
    return node === this.#frame?.window || this.#timeRanges.includes(node) || node.getId() === 'sta';
  }

  /** Returns the node if it's content that a subclass has added to the strip. */
  #getAddedNode(node: Displayable | undefined): Displayable | undefined {
    if (!node || node === this || node === this.#background || node.getId() === 'arr') return undefined;
    const isLabel = node instanceof OutputText && String(node.getId()).startsWith('label');
    return isLabel || this.isMovable(node) || this.#frame?.isPanel(node) ? undefined : node;
  }

  #reportRange(subtype: string, { x, y }: Readonly<Record<Direction, WindowState | undefined>>): void {
    const [newX1, newX2] = x?.visibleRange ?? [];
    const [newY1, newY2] = y?.visibleRange ?? [];
    this.dispatchEvent(EventFactory.newOverviewEvent(subtype, { newX1, newX2, newY1, newY2 }));
  }

  #reportEdge(subtype: string, direction: Direction, old?: TimeRange): void {
    const [now1, now2] = this.#windowStates[direction]?.visibleRange ?? [];
    const [old1, old2] = old ?? [];
    const window =
      direction === 'x'
        ? { newX1: now1, newX2: now2, oldX1: old1, oldX2: old2 }
        : { newY1: now1, newY2: now2, oldY1: old1, oldY2: old2 };
    this.dispatchEvent(EventFactory.newOverviewEvent(subtype, window));
  }
}

const moveState = ({ track }: WindowState, span: Span): WindowState => ({
  track,
  span,
  visibleRange: toRange(track, span),
});
