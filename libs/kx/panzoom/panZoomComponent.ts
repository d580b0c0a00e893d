import { Animator } from '../plx/anim/animator.ts';
import { Playable } from '../plx/anim/playable.ts';
import { BaseComponent } from '../plx/component/baseComponent.ts';
import type { BaseOptions, Peer } from '../plx/component/contract.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { ClipPath } from '../plx/scene/clipPath.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { type PanEvent, PanZoomCanvas, type ZoomEvent } from './panZoomCanvas.ts';

/**
 * Base class of components that draw on a canvas that can be panned and zoomed. Each render creates a new canvas,
 * unless only the size has changed or `KeepsCanvas` returns true. Subclasses override `Render`, call the method of this
 * class first, and report "ready" when they have drawn.
 */
export abstract class PanZoomComponent<Options extends BaseOptions = BaseOptions> extends BaseComponent<Options> {
  #canvas: PanZoomCanvas | undefined;
  #isResize = false;
  /** Defined while a pan brings an item into view. */
  #animator: Animator | undefined;
  #isPanInterrupted = false;

  /** Without options, only the size has changed. That has no effect before the first render. */
  override render(options?: Options, width = this.Width, height = this.Height): void {
    [this.Width, this.Height] = [width, height];
    this.#isResize = !options;
    if (this.#isResize && !this.#canvas) return;
    this.PreRender();
    if (options) this.SetOptions(options);
    this.Render();
    this.UpdateAriaAttributes();
  }

  getPanZoomCanvas(): PanZoomCanvas | undefined {
    return this.#canvas;
  }

  /** Whether the current render only changes the size. */
  IsResize(): boolean {
    return this.#isResize;
  }

  /** Returns the duration in seconds. */
  getAnimDur(): number {
    return (CSSStyle.getTimeMilliseconds(this.Defaults.getAnimationDuration(this.Options)) ?? 0) / 1000;
  }

  /** Whether a pan is bringing an item into view. */
  isPanning(): boolean {
    return this.#animator !== undefined || this.#isPanInterrupted;
  }

  /** Pans until the item that gets the keyboard focus is visible, then highlights it. */
  ensureObjInViewport(event: BaseEvent, peer: Peer): void {
    const canvas = this.#canvas;
    if (!canvas?.isPanningEnabled()) return;
    this.#isPanInterrupted = this.#animator !== undefined;
    this.#animator?.stop();
    const box = peer.getKeyboardBoundingBox?.(canvas);
    const { width, height } = canvas.getSize();
    const [dx, dy] = box ? [overhang(box.x, box.w, width), overhang(box.y, box.h, height)] : [0, 0];
    if (dx === 0 && dy === 0) return;
    const animator = new Animator(this.getCtx(), this.getAnimDur());
    const manager = this.EventManager;
    this.#animator = animator;
    canvas.panBy(-dx, -dy, animator);
    // Otherwise the tooltip would stay at the item's old position.
    Playable.prependOnInit(animator, () => manager?.hideTooltip());
    Playable.appendOnEnd(animator, () => {
      this.#animator = undefined;
      // The focus may have moved in the meantime.
      const hasKeyboard = this.getCtx().getContainer().contains(document.activeElement);
      if (hasKeyboard && manager?.getFocus() === peer) {
        manager.SetEventInfo(event, 'tooltipDisplayed', false);
        manager.ShowFocusEffect(event, peer);
      }
      this.#isPanInterrupted = false;
    });
    animator.play();
  }

  override destroy(): void {
    this.#animator?.setOnEnd(undefined);
    this.#animator?.stop();
    this.#canvas?.removeFromParent();
    this.#canvas?.destroy();
    this.#canvas = undefined;
    super.destroy();
  }

  /** Called before the options change. */
  protected PreRender(): void {}

  protected HandlePanEvent(_event: PanEvent): void {}

  protected HandleZoomEvent(_event: ZoomEvent): void {}

  /**
   * True for components that remove their previous drawing from the canvas themselves. A drag then continues after a
   * render.
   */
  protected KeepsCanvas(): boolean {
    return false;
  }

  /**
   * Called with the canvas of the previous render. A component that still needs to show it must add it again, and
   * destroy it later.
   */
  protected ReleaseCanvas(canvas: PanZoomCanvas): void {
    canvas.destroy();
  }

  protected Render(): void {
    if (this.#canvas && (this.#isResize || this.KeepsCanvas())) this.#canvas.setSize(this.Width, this.Height);
    else this.#replaceCanvas();
    const clip = new ClipPath('comp');
    clip.addRect(this.getTranslateX(), this.getTranslateY(), this.Width, this.Height);
    this.setClipPath(clip);
  }

  #replaceCanvas(): void {
    const old = this.#canvas;
    old?.freeze();
    old?.removeFromParent();
    this.#canvas = new PanZoomCanvas(this.getCtx(), this.Width, this.Height, this);
    this.#canvas.addEvtListener<PanEvent>('plxPan', (event) => this.HandlePanEvent(event));
    this.#canvas.addEvtListener<ZoomEvent>('plxZoom', (event) => this.HandleZoomEvent(event));
    this.addChild(this.#canvas);
    if (old) this.ReleaseCanvas(old);
  }
}

/** Returns how far a range extends beyond the available room. A range that is longer than the room gets centered. */
function overhang(start: number, length: number, room: number): number {
  if (length > room) return start + length / 2 - room / 2;
  return Math.min(0, start) + Math.max(0, start + length - room);
}
