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
import { constrain, isSame, type Limits } from './limits.ts';
import { PanZoomCanvasEventManager } from './panZoomCanvasEventManager.ts';

export type PanEvent = ReturnType<typeof EventFactory.newPanEvent>;
export type ZoomEvent = ReturnType<typeof EventFactory.newZoomEvent>;

/** The component that a canvas belongs to. It hears when the content moves by itself, and when it has come to rest. */
export interface CanvasView {
  dispatchEvent(event: ComponentEvent): void;
  getEventManager(): EventManager | undefined;
}

/** Along which axes the content can be moved. */
export type PanDirection = 'auto' | 'x' | 'y';

type Box = Pick<Rectangle, 'x' | 'y' | 'w' | 'h'>;

const SPRING_DURATION = 0.4;

/**
 * A window on content of any size, which the user moves and scales. The content stands in one pane, and all that ever changes is its
 * matrix: a point p of it is seen at zoom × p + pan. Everything else is in pixels of the canvas.
 *
 * Listeners for "plxPan" and "plxZoom" hear of every change. With an animator a method only adds its destination to it, so that
 * several steps and whatever else has to move along are played together.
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
  /** The translation that listeners know of. */
  #told = new Point();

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

  /** Neither undefined nor 0 is a limit, here as for the maximum. */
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

  /** By how much a key moves the content. */
  getPanIncr(): number {
    return 15;
  }

  /** By how much a key or a notch of the wheel zooms. */
  getZoomIncr(): number {
    return 0.05;
  }

  /** In seconds. For owners that animate a pan or zoom of theirs. */
  getAnimDur(): number {
    return this.#animDur;
  }

  setAnimDur(seconds: number): void {
    this.#animDur = seconds;
  }

  /** The one that invites to drag, or the one during a drag. */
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

  /** What moves: the owner adds everything to it. */
  getContentPane(): Container {
    return this.#content;
  }

  /** With an animator, the matrix that it leads to. */
  getContentPaneMatrix(animator?: Animator): Matrix {
    const content = this.#content;
    return animator ? animator.getDestVal(content, content.getMatrix, true) : content.getMatrix();
  }

  /** Lies under the content and takes the input that meets none of it. */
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

  /** The content stays where it is. */
  setSize(width: number, height: number): void {
    if (width === this.#width && height === this.#height) return;
    this.#width = width;
    this.#height = height;
    this.#background.setWidth(width).setHeight(height);
    this.#clip();
  }

  /** Whether the limits leave room in the direction in which a pan mainly leads. */
  canPanBy(dx: number, dy: number): boolean {
    const { tx, ty } = this.getContentPaneMatrix();
    if (Math.abs(dx) > Math.abs(dy)) return this.getPanDir() !== 'y' && !isSame(this.ConstrainPanX(tx + dx), tx);
    return this.getPanDir() !== 'x' && !isSame(this.ConstrainPanY(ty + dy), ty);
  }

  canZoomTo(zoom: number): boolean {
    return !isSame(this.ConstrainZoom(zoom), this.getZoom());
  }

  /** Does nothing while panning is disabled. A quiet pan tells no "panned": `writebackPan` does so when the last one is over. */
  panBy(dx: number, dy: number, animator?: Animator, onEnd?: () => void, isQuiet = false): void {
    if (!this.isPanningEnabled()) return;
    const from = this.getContentPaneMatrix(animator);
    const { tx: oldX, ty: oldY } = from;
    const newX = this.getPanDir() === 'y' ? oldX : this.ConstrainPanX(oldX + dx);
    const newY = this.getPanDir() === 'x' ? oldY : this.ConstrainPanY(oldY + dy);
    const step = { oldX, oldY, animator };
    this.#moveTo(from.translate(newX - oldX, newY - oldY), animator, {
      before: () => this.#firePan('panning', { ...step, newX, newY, zoom: this.getZoom() }),
      after: () => {
        if (!isQuiet) this.#tellPanned(oldX, oldY, animator);
        onEnd?.();
      },
    });
  }

  panTo(x: number, y: number, animator?: Animator, isQuiet = false): void {
    this.panBy(x - this.getPanX(animator), y - this.getPanY(animator), animator, undefined, isQuiet);
  }

  /**
   * Keeps the content under the point (`x`, `y`) in place, as far as the limits allow. `isPanAndZoom` says that a pan of the same
   * operation follows.
   */
  zoomBy(
    factor: number,
    x = this.#width / 2,
    y = this.#height / 2,
    animator?: Animator,
    isPanAndZoom: boolean = false,
  ): void {
    if (!this.isZoomingEnabled()) return;
    const from = this.getContentPaneMatrix(animator);
    const oldZoom = from.a;
    const newZoom = this.ConstrainZoom(oldZoom * factor);
    // From nothing there would be no way back.
    if (!(newZoom > 0 && Number.isFinite(newZoom))) return;
    const step = { newZoom, oldZoom, animator, centerPoint: new Point(x, y) };
    const scaled = from.scale(newZoom / oldZoom, newZoom / oldZoom, x, y);
    // Listeners can now set the limits that suit the new zoom.
    this.#fireZoom('adjustPanConstraints', step);
    const { tx, ty } = scaled;
    this.#moveTo(scaled.translate(this.ConstrainPanX(tx) - tx, this.ConstrainPanY(ty) - ty), animator, {
      before: () => this.#fireZoom('zooming', { ...step, pos: this.#getPan() }),
      after: () => {
        this.#told = this.#getPan();
        this.#fireZoom('zoomed', { ...step, newZoom: this.getZoom(), pos: this.#told, panAndZoom: isPanAndZoom });
      },
    });
  }

  zoomTo(zoom: number, x?: number, y?: number, animator?: Animator, isPanAndZoom?: boolean): void {
    this.zoomBy(zoom / this.getZoom(animator), x, y, animator, isPanAndZoom);
  }

  /** Shows all of the bounds, or of the content. Works also while the user can neither pan nor zoom. */
  zoomToFit(animator?: Animator, bounds: Box | undefined = this.#measureContent()): void {
    if (!this.isZoomToFitEnabled() || !bounds) return;
    const { x, y, w, h } = bounds;
    const room = (extent: number) => extent - 2 * this.getZoomToFitPadding();
    const zoom = this.ConstrainZoom(Math.min(room(this.#width) / w, room(this.#height) / h));
    const oldZoom = this.getZoom(animator);
    const begin = () => this.#fireZoom('zoomToFitBegin', { animator });
    const end = () => this.#fireZoom('zoomToFitEnd', { newZoom: this.getZoom(), oldZoom, animator });
    if (!animator) begin();
    this.#unrestricted(() => {
      this.zoomTo(zoom, 0, 0, animator, true);
      this.center(animator, { x, y, w, h });
    });
    // Ahead of the steps that are on the animator by now.
    Playable.prependOnInit(animator, begin);
    if (animator) Playable.appendOnEnd(animator, end);
    else end();
  }

  /** Brings the middle of the bounds to the middle of the canvas. */
  center(animator: Animator | undefined, { x, y, w, h }: Box): void {
    const zoom = this.getZoom(animator);
    this.panTo(this.#width / 2 - (x + w / 2) * zoom, this.#height / 2 - (y + h / 2) * zoom, animator);
  }

  /** While a gesture goes on, the content gives way beyond its limits. When that ends, it springs back. */
  SetElasticConstraints(isElastic: boolean): void {
    this.#isElastic = isElastic;
    this.#spring?.stop();
    if (isElastic) return;
    const { tx, ty, a: zoom } = this.getContentPaneMatrix();
    const isPanBeyond = !isSame(tx, this.ConstrainPanX(tx)) || !isSame(ty, this.ConstrainPanY(ty));
    const isZoomBeyond = !isSame(zoom, this.ConstrainZoom(zoom));
    if (isPanBeyond || isZoomBeyond) this.#springBack(isPanBeyond, isZoomBeyond);
    else this.#settle();
  }

  /** Tells where the content has come to rest, unless listeners know it already. */
  writebackPan(): void {
    const { x, y } = this.#told;
    if (!isSame(x, this.getPanX()) || !isSame(y, this.getPanY())) this.#tellPanned(x, y);
  }

  /** A point of the page in pixels of the canvas. */
  GetRelativeMousePosition({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): Point {
    return this.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
  }

  /** The elements where the fingers came down. While they stand in the page, the browser goes on telling of these fingers. */
  getCurrentTouchTargets(): readonly EventTarget[] {
    return this.#touchTargets;
  }

  setCurrentTouchTargets(targets: readonly EventTarget[]): void {
    this.#touchTargets = targets;
  }

  /** Leaves the picture as it is, and takes no more input: for a canvas that is only shown until another one takes its place. */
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

  #moveTo(target: Matrix, animator: Animator | undefined, tell: { before: () => void; after: () => void }): void {
    const content = this.#content;
    if (!animator) {
      tell.before();
      content.setMatrix(target);
      tell.after();
      return;
    }
    animator.addProp(Animator.TYPE_MATRIX, content, content.getMatrix, content.setMatrix, target);
    Playable.prependOnInit(animator, tell.before);
    Playable.appendOnEnd(animator, tell.after);
  }

  /** Does a step that must succeed whatever the user may do. */
  #unrestricted(step: () => void): void {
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
    this.#unrestricted(() => {
      if (isZoomBeyond) this.zoomBy(1, undefined, undefined, animator);
      if (isPanBeyond) this.panBy(0, 0, animator);
    });
    Playable.appendOnEnd(animator, () => {
      this.#spring = undefined;
      this.#settle();
    });
    if (isPanBeyond) this.#firePan('elasticAnimBegin', { animator });
    if (isZoomBeyond) this.#fireZoom('elasticAnimBegin', { animator });
    this.#view.dispatchEvent({ type: 'notready' });
    animator.play();
  }

  #settle(): void {
    this.writebackPan();
    this.#view.dispatchEvent(EventFactory.newReadyEvent());
  }

  #tellPanned(oldX: number, oldY: number, animator?: Animator): void {
    this.#told = this.#getPan();
    const { x: newX, y: newY } = this.#told;
    this.#firePan('panned', { newX, newY, oldX, oldY, animator, zoom: this.getZoom() });
  }

  #firePan(...event: Parameters<typeof EventFactory.newPanEvent>): void {
    this.FireListener(EventFactory.newPanEvent(...event));
  }

  #fireZoom(...event: Parameters<typeof EventFactory.newZoomEvent>): void {
    this.FireListener(EventFactory.newZoomEvent(...event));
  }
}
