import { Animator } from '../plx/anim/animator.ts';
import { Easing } from '../plx/anim/easing.ts';
import { Playable } from '../plx/anim/playable.ts';
import type { ComponentEvent } from '../plx/component/contract.ts';
import type { Matrix } from '../plx/geom/matrix.ts';
import { Point } from '../plx/geom/point.ts';
import type { Rectangle } from '../plx/geom/rectangle.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import type { EventManager } from '../plx/input/eventManager.ts';
import { ClipPath } from '../plx/scene/clipPath.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { ToolkitUtils } from '../plx/scene/toolkitUtils.ts';
import { Rect } from '../plx/shapes/rect.ts';
import { constrain, isAlmostEqual, type Limits } from './limits.ts';
import { PanZoomCanvasEventManager } from './panZoomCanvasEventManager.ts';

export type PanEvent = ReturnType<typeof EventFactory.newPanEvent>;
export type ZoomEvent = ReturnType<typeof EventFactory.newZoomEvent>;

/**
 * The component that a canvas belongs to. It's notified when the content moves by itself, and when the content comes to
 * rest.
 */
export interface CanvasView {
  dispatchEvent(event: ComponentEvent): void;
  getEventManager(): EventManager | undefined;
}

/** Axes along which the content can be panned. */
export type PanDirection = 'auto' | 'x' | 'y';

type Box = Pick<Rectangle, 'x' | 'y' | 'w' | 'h'>;

const SPRING_DURATION = 0.4;

/**
 * Shows content of any size, which the user can pan and zoom. All content is in one pane, and only the matrix of that
 * pane changes: a point p of the content appears at zoom × p + pan. All other values are in pixels of the canvas.
 *
 * Every change fires "plxPan" or "plxZoom". Methods that get an animator only add their target values to it, so that
 * several steps and other animations can be played together.
 */
export class PanZoomCanvas extends Container {
  static readonly DEFAULT_PADDING = 20;

  #width: number;
  #height: number;
  #isElastic = false;
  #panX: Limits = {};
  #panY: Limits = {};
  #zoom: Limits = { min: 0.1, max: 1 };
  #isPanningEnabled = true;
  #panDir: PanDirection = 'auto';
  #isZoomingEnabled = true;
  #isZoomToFitEnabled = true;
  #zoomToFitPadding = PanZoomCanvas.DEFAULT_PADDING;
  #animDur = 0.5;
  readonly #view: CanvasView;
  readonly #content: Container;
  readonly #background: Rect;
  readonly #events: PanZoomCanvasEventManager;
  #spring: Animator | undefined;
  #touchTargets: readonly EventTarget[] = [];
  /** Last position that was reported to listeners. */
  #reportedPosition = new Point();

  constructor(context: Context, width: number, height: number, view: CanvasView) {
    super(context);
    this.#width = width;
    this.#height = height;
    this.#view = view;
    this.#background = new Rect(context, 0, 0, width, height);
    this.#background.setInvisibleFill();
    this.#content = new Container(context);
    this.addChild(this.#background);
    this.addChild(this.#content);
    this.#clip();
    this.#events = new PanZoomCanvasEventManager(context, (event) => this.FireListener(event), this);
    this.#events.addListeners(this);
    this.setCursor(this.getCursor());
  }

  getSize(): { readonly width: number; readonly height: number } {
    return { width: this.#width, height: this.#height };
  }

  setMinPanX(min: number | undefined): void {
    this.#panX = { ...this.#panX, min };
  }

  setMaxPanX(max: number | undefined): void {
    this.#panX = { ...this.#panX, max };
  }

  setMinPanY(min: number | undefined): void {
    this.#panY = { ...this.#panY, min };
  }

  setMaxPanY(max: number | undefined): void {
    this.#panY = { ...this.#panY, max };
  }

  getMinZoom(): number | undefined {
    return this.#zoom.min;
  }

  /** Undefined and 0 both mean no limit, as they do for the maximum. */
  setMinZoom(min: number | undefined): void {
    this.#zoom = { ...this.#zoom, min: min || undefined };
  }

  getMaxZoom(): number | undefined {
    return this.#zoom.max;
  }

  setMaxZoom(max: number | undefined): void {
    this.#zoom = { ...this.#zoom, max: max || undefined };
  }

  isPanningEnabled(): boolean {
    return this.#isPanningEnabled;
  }

  setPanningEnabled(isEnabled: boolean): void {
    this.#isPanningEnabled = isEnabled;
    this.setCursor(this.getCursor());
  }

  getPanDir(): PanDirection {
    return this.#panDir;
  }

  setPanDir(direction: PanDirection): void {
    this.#panDir = direction;
  }

  isZoomingEnabled(): boolean {
    return this.#isZoomingEnabled;
  }

  setZoomingEnabled(isEnabled: boolean): void {
    this.#isZoomingEnabled = isEnabled;
  }

  isZoomToFitEnabled(): boolean {
    return this.#isZoomToFitEnabled;
  }

  setZoomToFitEnabled(isEnabled: boolean): void {
    this.#isZoomToFitEnabled = isEnabled;
  }

  getZoomToFitPadding(): number {
    return this.#zoomToFitPadding;
  }

  setZoomToFitPadding(padding: number): void {
    this.#zoomToFitPadding = padding;
  }

  /** Distance that a key press pans, in pixels. */
  getPanIncr(): number {
    return 15;
  }

  /** Zoom increment of a key press or a wheel notch. */
  getZoomIncr(): number {
    return 0.05;
  }

  /** Duration in seconds, for owners that animate their own pans and zooms. */
  getAnimDur(): number {
    return this.#animDur;
  }

  setAnimDur(seconds: number): void {
    this.#animDur = seconds;
  }

  /** Returns the grab cursor, or the grabbing cursor during a drag. Undefined while panning is disabled. */
  override getCursor(isPressed = false): string | undefined {
    if (!this.#isPanningEnabled) return undefined;
    return isPressed ? ToolkitUtils.getGrabbingCursor() : ToolkitUtils.getGrabCursor();
  }

  ConstrainPanX(x: number): number {
    return constrain(x, this.#panX, this.#isElastic ? this.#width : undefined);
  }

  ConstrainPanY(y: number): number {
    return constrain(y, this.#panY, this.#isElastic ? this.#height : undefined);
  }

  ConstrainZoom(zoom: number): number {
    const { min = 0, max = Number.POSITIVE_INFINITY } = this.#zoom;
    return constrain(Math.max(0, zoom), this.#zoom, this.#isElastic ? max - min : undefined);
  }

  IsElasticConstraints(): boolean {
    return this.#isElastic;
  }

  /** The pane that is panned and zoomed. Owners add all their content to it. */
  getContentPane(): Container {
    return this.#content;
  }

  /** With an animator, returns the matrix at the end of its animation. */
  getContentPaneMatrix(animator?: Animator): Matrix {
    const content = this.#content;
    return animator ? animator.getDestVal(content, content.getMatrix, true) : content.getMatrix();
  }

  /** The area behind the content. It receives input that doesn't hit any content. */
  getBackgroundPane(): Rect {
    return this.#background;
  }

  getEventManager(): PanZoomCanvasEventManager {
    return this.#events;
  }

  getView(): CanvasView {
    return this.#view;
  }

  getPanX(animator?: Animator): number {
    return this.getContentPaneMatrix(animator).tx;
  }

  getPanY(animator?: Animator): number {
    return this.getContentPaneMatrix(animator).ty;
  }

  getZoom(animator?: Animator): number {
    return this.getContentPaneMatrix(animator).a;
  }

  /** Changes the size of the canvas without moving its content. */
  setSize(width: number, height: number): void {
    if (width === this.#width && height === this.#height) return;
    this.#width = width;
    this.#height = height;
    this.#background.setWidth(width).setHeight(height);
    this.#clip();
  }

  /** Whether the limits allow a pan along its main axis. */
  canPanBy(dx: number, dy: number): boolean {
    const { tx, ty } = this.getContentPaneMatrix();
    if (Math.abs(dx) > Math.abs(dy)) return this.getPanDir() !== 'y' && !isAlmostEqual(this.ConstrainPanX(tx + dx), tx);
    return this.getPanDir() !== 'x' && !isAlmostEqual(this.ConstrainPanY(ty + dy), ty);
  }

  canZoomTo(zoom: number): boolean {
    return !isAlmostEqual(this.ConstrainZoom(zoom), this.getZoom());
  }

  /**
   * Does nothing while panning is disabled. A quiet pan doesn't fire "panned": call `writebackPan` after the last one.
   */
  panBy(dx: number, dy: number, animator?: Animator, onEnd?: () => void, isQuiet = false): void {
    if (!this.isPanningEnabled()) return;
    const startMatrix = this.getContentPaneMatrix(animator);
    const { tx: oldX, ty: oldY } = startMatrix;
    const newX = this.getPanDir() === 'y' ? oldX : this.ConstrainPanX(oldX + dx);
    const newY = this.getPanDir() === 'x' ? oldY : this.ConstrainPanY(oldY + dy);
    const step = { oldX, oldY, animator };
    this.#moveTo(startMatrix.translate(newX - oldX, newY - oldY), animator, {
      before: () => this.#firePan('panning', { ...step, newX, newY, zoom: this.getZoom() }),
      after: () => {
        if (!isQuiet) this.#reportPanned(oldX, oldY, animator);
        onEnd?.();
      },
    });
  }

  panTo(x: number, y: number, animator?: Animator, isQuiet = false): void {
    this.panBy(x - this.getPanX(animator), y - this.getPanY(animator), animator, undefined, isQuiet);
  }

  /**
   * Keeps the content under the point (`x`, `y`) in place if the limits allow it. `isPanAndZoom` is true when a pan of
   * the same operation follows.
   */
  zoomBy(
    factor: number,
    x = this.#width / 2,
    y = this.#height / 2,
    animator?: Animator,
    isPanAndZoom: boolean = false,
  ): void {
    if (!this.isZoomingEnabled()) return;
    const startMatrix = this.getContentPaneMatrix(animator);
    const oldZoom = startMatrix.a;
    const newZoom = this.ConstrainZoom(oldZoom * factor);
    // Content with a zoom of 0 could never be enlarged again.
    if (!(newZoom > 0 && Number.isFinite(newZoom))) return;
    const step = { newZoom, oldZoom, animator, centerPoint: new Point(x, y) };
    const scaled = startMatrix.scale(newZoom / oldZoom, newZoom / oldZoom, x, y);
    // Listeners can now set the limits for the new zoom.
    this.#fireZoom('adjustPanConstraints', step);
    const { tx, ty } = scaled;
    this.#moveTo(scaled.translate(this.ConstrainPanX(tx) - tx, this.ConstrainPanY(ty) - ty), animator, {
      before: () => this.#fireZoom('zooming', { ...step, pos: this.#getPan() }),
      after: () => {
        this.#reportedPosition = this.#getPan();
        this.#fireZoom('zoomed', {
          ...step,
          newZoom: this.getZoom(),
          pos: this.#reportedPosition,
          panAndZoom: isPanAndZoom,
        });
      },
    });
  }

  zoomTo(zoom: number, x?: number, y?: number, animator?: Animator, isPanAndZoom?: boolean): void {
    this.zoomBy(zoom / this.getZoom(animator), x, y, animator, isPanAndZoom);
  }

  /** Makes the bounds fit into the canvas, or all content by default. Also works while the user can't pan or zoom. */
  zoomToFit(animator?: Animator, bounds: Box | undefined = this.#measureContent()): void {
    if (!this.isZoomToFitEnabled() || !bounds) return;
    const { x, y, w, h } = bounds;
    const withoutPadding = (extent: number) => extent - 2 * this.getZoomToFitPadding();
    const zoom = this.ConstrainZoom(Math.min(withoutPadding(this.#width) / w, withoutPadding(this.#height) / h));
    const oldZoom = this.getZoom(animator);
    const begin = () => this.#fireZoom('zoomToFitBegin', { animator });
    const end = () => this.#fireZoom('zoomToFitEnd', { newZoom: this.getZoom(), oldZoom, animator });
    if (!animator) begin();
    this.#runUnrestricted(() => {
      this.zoomTo(zoom, 0, 0, animator, true);
      this.center(animator, { x, y, w, h });
    });
    // Must run before the steps that were just added to the animator.
    Playable.prependOnInit(animator, begin);
    if (animator) Playable.appendOnEnd(animator, end);
    else end();
  }

  /** Moves the center of the bounds to the center of the canvas. */
  center(animator: Animator | undefined, { x, y, w, h }: Box): void {
    const zoom = this.getZoom(animator);
    this.panTo(this.#width / 2 - (x + w / 2) * zoom, this.#height / 2 - (y + h / 2) * zoom, animator);
  }

  /**
   * Makes the limits elastic during a gesture. When elasticity is turned off, content beyond its limits springs back.
   */
  SetElasticConstraints(isElastic: boolean): void {
    this.#isElastic = isElastic;
    this.#spring?.stop();
    if (isElastic) return;
    const { tx, ty, a: zoom } = this.getContentPaneMatrix();
    const isPanBeyond = !isAlmostEqual(tx, this.ConstrainPanX(tx)) || !isAlmostEqual(ty, this.ConstrainPanY(ty));
    const isZoomBeyond = !isAlmostEqual(zoom, this.ConstrainZoom(zoom));
    if (isPanBeyond || isZoomBeyond) this.#springBack(isPanBeyond, isZoomBeyond);
    else this.#finishMovement();
  }

  /** Fires "panned" if the position has changed since listeners were last notified. */
  writebackPan(): void {
    const { x, y } = this.#reportedPosition;
    if (!isAlmostEqual(x, this.getPanX()) || !isAlmostEqual(y, this.getPanY())) this.#reportPanned(x, y);
  }

  /** Converts a point of the page to pixels of the canvas. */
  GetRelativeMousePosition({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): Point {
    return this.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
  }

  /**
   * Elements where the current touches began. The browser reports a touch only while its element is in the document.
   */
  getCurrentTouchTargets(): readonly EventTarget[] {
    return this.#touchTargets;
  }

  setCurrentTouchTargets(targets: readonly EventTarget[]): void {
    this.#touchTargets = targets;
  }

  /** Stops all movement and input, for a canvas that stays visible only until another one replaces it. */
  freeze(): void {
    this.#events.removeListeners(this);
    this.#spring?.setOnEnd(undefined);
    this.#spring?.stop();
    this.#spring = undefined;
  }

  override destroy(): void {
    this.freeze();
    this.#events.destroy();
    super.destroy();
  }

  #getPan(): Point {
    return new Point(this.getPanX(), this.getPanY());
  }

  #measureContent(): Rectangle | undefined {
    const box = this.#content.getDimensions();
    return box.w > 0 || box.h > 0 ? box : undefined;
  }

  #clip(): void {
    const clip = new ClipPath();
    clip.addRect(0, 0, this.#width, this.#height);
    this.setClipPath(clip);
  }

  #moveTo(target: Matrix, animator: Animator | undefined, callbacks: { before: () => void; after: () => void }): void {
    const content = this.#content;
    if (!animator) {
      callbacks.before();
      content.setMatrix(target);
      callbacks.after();
      return;
    }
    animator.addProp(Animator.TYPE_MATRIX, content, content.getMatrix, content.setMatrix, target);
    Playable.prependOnInit(animator, callbacks.before);
    Playable.appendOnEnd(animator, callbacks.after);
  }

  /** Runs a step that must succeed even if the user can't pan or zoom. */
  #runUnrestricted(step: () => void): void {
    const [isPanningEnabled, panDir, isZoomingEnabled] = [this.#isPanningEnabled, this.#panDir, this.#isZoomingEnabled];
    [this.#isPanningEnabled, this.#panDir, this.#isZoomingEnabled] = [true, 'auto', true];
    try {
      step();
    } finally {
      [this.#isPanningEnabled, this.#panDir, this.#isZoomingEnabled] = [isPanningEnabled, panDir, isZoomingEnabled];
    }
  }

  #springBack(isPanBeyond: boolean, isZoomBeyond: boolean): void {
    const animator = new Animator(this.getCtx(), SPRING_DURATION, 0, Easing.cubicOut);
    this.#spring = animator;
    this.#runUnrestricted(() => {
      if (isZoomBeyond) this.zoomBy(1, undefined, undefined, animator);
      if (isPanBeyond) this.panBy(0, 0, animator);
    });
    Playable.appendOnEnd(animator, () => {
      this.#spring = undefined;
      this.#finishMovement();
    });
    if (isPanBeyond) this.#firePan('elasticAnimBegin', { animator });
    if (isZoomBeyond) this.#fireZoom('elasticAnimBegin', { animator });
    this.#view.dispatchEvent({ type: 'notready' });
    animator.play();
  }

  #finishMovement(): void {
    this.writebackPan();
    this.#view.dispatchEvent(EventFactory.newReadyEvent());
  }

  #reportPanned(oldX: number, oldY: number, animator?: Animator): void {
    this.#reportedPosition = this.#getPan();
    const { x: newX, y: newY } = this.#reportedPosition;
    this.#firePan('panned', { newX, newY, oldX, oldY, animator, zoom: this.getZoom() });
  }

  #firePan(...event: Parameters<typeof EventFactory.newPanEvent>): void {
    this.FireListener(EventFactory.newPanEvent(...event));
  }

  #fireZoom(...event: Parameters<typeof EventFactory.newZoomEvent>): void {
    this.FireListener(EventFactory.newZoomEvent(...event));
  }
}
