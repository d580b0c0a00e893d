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

/** Window in one direction: the range that it shows, and its position. */
interface Side {
  readonly track: Track;
  readonly shown: TimeRange;
  readonly span: Span;
}

interface Place {
  readonly x: number;
  readonly y: number;
}

interface Drag {
  /** Undefined if the user drags the whole window. */
  readonly edge: WindowEdge | undefined;
  /** Position where the drag began, or where the pointer was when the strip was last redrawn. */
  readonly from: Place;
  readonly begun: Readonly<Record<Direction, Side | undefined>>;
  readonly last: Place;
  /** Range that the window showed before the drag. */
  readonly shown: Readonly<Record<Direction, TimeRange | undefined>>;
  readonly hasMoved: boolean;
}

/**
 * Strip that shows a whole range, with a window over the part that is visible in its owner, such as a chart. Users can
 * drag the window, move it by clicking beside it, and resize it with its handles. Without a callback, the strip doesn't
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
  #sides: Readonly<Record<Direction, Side | undefined>> = { x: undefined, y: undefined };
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
    const shown = this.#getShown();
    if (options) {
      this.SetOptions(options);
      this._applyParsedProperties(this.Parse(this.Options));
    }
    const drag = this.#drag;
    this.#createSides(options && !drag ? undefined : shown);
    this.#draw();
    if (drag) this.#drag = { ...drag, from: drag.last, begun: this.#sides };
  }

  /** Whether the user is dragging. The strip can then be moved to the next drawing, where the drag continues. */
  isDragged(): boolean {
    return this.#drag !== undefined;
  }

  /** Shows the visible range of the owner, without an event. A direction without both of its values stays unchanged. */
  setViewportRange(x1?: number, x2?: number, y1?: number, y2?: number): void {
    this.StopAnimation();
    this.#show('x', x1, x2);
    this.#show('y', y1, y2);
    this.#place();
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
    const side = this.#sides[this.isVertical() ? 'y' : 'x'];
    return side ? toPosition(side.track, time) : 0;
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

  /** Shows the full text of truncated labels. Returns the node if it isn't one of the strip's own. */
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

  /** Centers the window on a click beside it. Returns the node if it isn't one of the strip's own. */
  HandleShapeClick(event: ToolkitMouseEvent, pageX = event.pageX, pageY = event.pageY): Displayable | undefined {
    event.stopPropagation();
    const { target } = event;
    if (!target || this.isMovable(target)) return undefined;
    const foreign = this.#getAddedNode(target);
    if (foreign) return foreign;
    const point = this.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
    const next = { ...this.#sides };
    for (const direction of ['x', 'y'] as const) {
      const side = next[direction];
      if (side) next[direction] = sideAt(side, moveTo(side.track, side.span, point[direction] - side.span.size / 2));
    }
    this.#animateTo(next);
    this.#reportRange('scrollTime', next);
    return undefined;
  }

  /**
   * `x` and `y` are in the coordinates of the stage. Returns whether the strip handles the drag. Content on top of the
   * window drags it too.
   */
  beginDragPan({ target }: { readonly target: Displayable | undefined }, x: number, y: number): boolean {
    if (!target || !(this.isMovable(target) || (this.#getAddedNode(target) && this.#isOnWindow(x, y)))) return false;
    this.#begin(this.#frame?.getEdge(target), x, y);
    return true;
  }

  contDragPan(x: number, y: number): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#drag = { ...drag, last: { x, y }, hasMoved: true };
    const steps = { x: x - drag.from.x, y: y - drag.from.y };
    const moved = { ...this.#sides };
    for (const direction of ['x', 'y'] as const) {
      const begun = drag.begun[direction];
      if (!begun || (drag.edge && drag.edge.direction !== direction)) continue;
      const { track, span } = begun;
      const next = drag.edge
        ? moveEdge(track, span, drag.edge.edge, steps[direction])
        : moveTo(track, span, span.start + steps[direction]);
      const current = this.#getSpan(direction);
      if (next.start !== current.start || next.size !== current.size) {
        moved[direction] = sideAt(begun, next);
      }
    }
    if (moved.x === this.#sides.x && moved.y === this.#sides.y) return;
    this.#sides = moved;
    this.#place();
    if (drag.edge) this.#reportEdge('rangeChanging', drag.edge.direction);
    else this.#reportRange('scrollPos', moved);
  }

  /** A press without movement changes nothing, so there is nothing to report. */
  endDragPan(): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#drag = undefined;
    this.removeClassName('kx-plx-overview-resizing-x kx-plx-overview-resizing-y');
    if (!drag.hasMoved) return;
    if (drag.edge) this.#reportEdge('rangeChange', drag.edge.direction, drag.shown[drag.edge.direction]);
    else this.#reportRange('scrollEnd', this.#sides);
  }

  /** Begins to move the right edge, wherever the pointer is. Returns whether the edge can be moved. */
  beginStretch(x: number, y: number): boolean {
    this.endDragPan();
    if (!this.#sides.x || this.isFeatureOff('zoom')) return false;
    this.#begin({ direction: 'x', edge: 'last' }, x, y);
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
   * Draws the time axis, with the window above it. Subclasses add their own content here, so that it receives pointer
   * events first.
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

  #getShown(): Readonly<Record<Direction, TimeRange | undefined>> {
    return { x: this.#sides.x?.shown, y: this.#sides.y?.shown };
  }

  #begin(edge: WindowEdge | undefined, x: number, y: number): void {
    this.StopAnimation(true);
    const from = { x, y };
    this.#drag = { edge, from, begun: this.#sides, last: from, shown: this.#getShown(), hasMoved: false };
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
    const sizable = (['x', 'y'] as const).filter((direction) => this.#sides[direction] && !this.isFeatureOff('zoom'));
    const settings = { isVertical: this.isVertical(), isByTouch: Agent.isTouchDevice(), sizable };
    this.#frame = new WindowFrame(context, this.#style, settings);
    this.#frame.addGroundTo(this);
    this.renderData(width, height);
    this.#frame.addBordersTo(this);
    this.#place();
  }

  #createSides(shown: Readonly<Record<Direction, TimeRange | undefined>> | undefined): void {
    const { xMin, xMax, x1, x2, yMin, yMax, y1, y2 } = this.#properties ?? {};
    const { leftMargin = 0, rightMargin = 0, minimumWindowSize = 0 } = this.#properties ?? {};
    const createSide = (
      [min, max]: readonly [number | undefined, number | undefined],
      [from = min, to = max]: readonly [(number | undefined)?, (number | undefined)?],
      { length, margins = [0, 0], isMirrored = false }: { length: number; margins?: TimeRange; isMirrored?: boolean },
    ): Side | undefined => {
      if (min === undefined || max === undefined || from === undefined || to === undefined) return undefined;
      const least = max > min ? (minimumWindowSize / (max - min)) * length : 0;
      const ends = { from: margins[0], to: Math.max(margins[0], length - margins[1]) };
      const minSize = Math.min(Math.max(Overview.MIN_WINDOW_SIZE, least), ends.to - ends.from);
      const track: Track = { range: [min, max], length, isMirrored, ...ends, minSize };
      return { track, shown: [from, to], span: toSpan(track, [from, to]) ?? { start: ends.from, size: minSize } };
    };
    this.#sides = {
      x: createSide([xMin, xMax], shown?.x ?? [x1, x2], {
        length: this.Width,
        margins: [leftMargin, rightMargin],
        isMirrored: this.isHorizontalRTL(),
      }),
      y: createSide([yMin, yMax], shown?.y ?? [y1, y2], { length: this.Height }),
    };
  }

  #show(direction: Direction, from: number | undefined, to: number | undefined): void {
    const side = this.#sides[direction];
    if (!side || from === undefined || to === undefined) return;
    const span = toSpan(side.track, [from, to]);
    if (span) this.#sides = { ...this.#sides, [direction]: { track: side.track, shown: [from, to], span } };
  }

  #getSpan(direction: Direction): Span {
    return this.#sides[direction]?.span ?? { start: 0, size: direction === 'x' ? this.Width : this.Height };
  }

  #place(): void {
    this.#frame?.place(this.#getSpan('x'), this.#getSpan('y'), this.Width, this.Height);
  }

  #animateTo(next: Readonly<Record<Direction, Side | undefined>>): void {
    const [x, y] = [this.#getSpan('x'), this.#getSpan('y')];
    this.#sides = next;
    if (this.#properties?.animationOnClick === 'off') {
      this.#place();
      return;
    }
    const [toX, toY] = [this.#getSpan('x'), this.#getSpan('y')];
    const animation = new CustomAnimation(this.getCtx(), this, ANIMATION_DURATION);
    const between = (from: Span, to: Span, share: number): Span => ({
      start: from.start + (to.start - from.start) * share,
      size: to.size,
    });
    const move = (share: number) => {
      this.#frame?.place(between(x, toX, share), between(y, toY, share), this.Width, this.Height);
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

  #reportRange(subtype: string, { x, y }: Readonly<Record<Direction, Side | undefined>>): void {
    const [newX1, newX2] = x?.shown ?? [];
    const [newY1, newY2] = y?.shown ?? [];
    this.dispatchEvent(EventFactory.newOverviewEvent(subtype, { newX1, newX2, newY1, newY2 }));
  }

  #reportEdge(subtype: string, direction: Direction, old?: TimeRange): void {
    const [now1, now2] = this.#sides[direction]?.shown ?? [];
    const [old1, old2] = old ?? [];
    const window =
      direction === 'x'
        ? { newX1: now1, newX2: now2, oldX1: old1, oldX2: old2 }
        : { newY1: now1, newY2: now2, oldY1: old1, oldY2: old2 };
    this.dispatchEvent(EventFactory.newOverviewEvent(subtype, window));
  }
}

const sideAt = ({ track }: Side, span: Span): Side => ({ track, span, shown: toRange(track, span) });
