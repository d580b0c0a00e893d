import { Animator } from '../plx/anim/animator.ts';
import { Playable } from '../plx/anim/playable.ts';
import { BaseComponent } from '../plx/component/baseComponent.ts';
import type { BaseOptions, Peer } from '../plx/component/contract.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { ClipPath } from '../plx/scene/clipPath.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { type PanEvent, PanZoomCanvas, type ZoomEvent } from './panZoomCanvas.ts';

/**
 * The base of what is drawn on a canvas to pan and zoom. Each picture has a canvas of its own, unless `KeepsCanvas` says otherwise;
 * only the size of the canvas changes with that of the component. Subclasses draw in `Render`, after the one of this class, and tell
 * "ready" when they have drawn.
 */
export abstract class PanZoomComponent<Options extends BaseOptions = BaseOptions> extends BaseComponent<Options> {
  #canvas: PanZoomCanvas | undefined;
  #isResize = false;
  /** Of a pan that brings an item into view. */
  #animator: Animator | undefined;
  #isPanInterrupted = false;

  /** Without options only the size has changed. Before the first picture that means nothing. */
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

  /** Whether the present render only concerns the size. */
  IsResize(): boolean {
    return this.#isResize;
  }

  /** In seconds. */
  getAnimDur(): number {
    return (CSSStyle.getTimeMilliseconds(this.Defaults.getAnimationDuration(this.Options)) ?? 0) / 1000;
  }

  /** Whether an item is being brought into view. */
  isPanning(): boolean {
    return this.#animator !== undefined || this.#isPanInterrupted;
  }

  /** Pans as far as it takes to see an item that gets the keyboard, then marks it. */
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
    // By then it stands where the item was.
    Playable.prependOnInit(animator, () => manager?.hideTooltip());
    Playable.appendOnEnd(animator, () => {
      this.#animator = undefined;
      // The keyboard may have gone somewhere else meanwhile.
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

  /** For components that take the old picture from the canvas by themselves. A drag then goes on over the new one. */
  protected KeepsCanvas(): boolean {
    return false;
  }

  /** Gets the canvas of the last picture. A component that still shows it puts it back, and destroys it by itself. */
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

/** How far a stretch reaches out of its room. One that is longer than the room is to lie in its middle. */
function overhang(start: number, length: number, room: number): number {
  if (length > room) return start + length / 2 - room / 2;
  return Math.min(0, start) + Math.max(0, start + length - room);
}
