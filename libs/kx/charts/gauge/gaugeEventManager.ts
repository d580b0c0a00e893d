/*
 * Turns mouse, touch and keyboard input into changes of a gauge's value. A drag calls the gauge's
 * start, move and end methods in that order, because the gauge ignores moves without a recorded
 * starting value. Mouse drags are followed on the document, whereas a touch first stays undecided
 * until it moves far enough or ends as a tap. Key presses go to the keyboard handler, and losing
 * the focus completes the change that they made.
 */
import type { Peer } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { MOVE_TOLERANCE } from '../../plx/input/touch/finger.ts';
import type { ToolkitTouch } from '../../plx/input/touch/touch.ts';
import { ToolkitTouchEvent } from '../../plx/input/touch/touchEvent.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Gauge } from './gauge.ts';

const tipKeys: ReadonlySet<number> = new Set([
  ToolkitKeyboardEvent.TAB,
  ToolkitKeyboardEvent.UP_ARROW,
  ToolkitKeyboardEvent.DOWN_ARROW,
  ToolkitKeyboardEvent.LEFT_ARROW,
  ToolkitKeyboardEvent.RIGHT_ARROW,
]);

/** Lets the user drag the value of a gauge by mouse or touch. */
export class GaugeEventManager<Component extends Gauge = Gauge> extends EventManager<Component> {
  protected readonly gauge: Component;
  /**
   * Also true while a finger drags the value. A tap leaves it false.
   */
  protected IsMouseEditing = false;
  /** Follows the mouse outside the gauge while the button is down. */
  #drag: AbortController | undefined;
  /** Start of a touch that hasn't moved yet. */
  #touchOrigin: ToolkitTouch | undefined;

  constructor(gauge: Component) {
    super(gauge.getCtx(), (event) => gauge.dispatchEvent(event), gauge);
    this.gauge = gauge;
  }

  __isMouseEditing(): boolean {
    return this.IsMouseEditing;
  }

  /** Converts coordinates of the page to those of the gauge. */
  GetRelativePosition(pageX: number, pageY: number): Point {
    return this.gauge.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
  }

  override addListeners(node: Displayable | undefined): void {
    super.addListeners(node);
    if (!node || !this.isByTouch) return;
    // The touch handlers call `preventDefault`, which browsers ignore in passive listeners.
    const options = { passive: false };
    this.Listen<ToolkitTouchEvent>(node, 'touchstart', (event) => this.#onTouchStart(event), options);
    this.Listen<ToolkitTouchEvent>(node, 'touchmove', (event) => this.#onTouchMove(event), options);
    this.Listen<ToolkitTouchEvent>(node, 'touchend', (event) => this.#onTouchEnd(event), options);
  }

  override destroy(): void {
    // Removes the listeners on the document, which would otherwise outlive the gauge if it is
    // destroyed during a drag.
    this.#drag?.abort();
    super.destroy();
  }

  /** A gauge has a single node for screen readers, which doesn't depend on the pointer. */
  override UpdateActiveElement(_peer: Peer, _node?: Displayable): void {}

  protected IsShowingTooltipWhileEditing(): boolean {
    return false;
  }

  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    if (!this.gauge.IsInteractive() || event.button !== 0) {
      this.StartPress(event);
      return;
    }
    this.IsMouseEditing = true;
    this.hideTooltip();
    this.#followMouse();
    const { x, y } = this.GetRelativePosition(event.pageX, event.pageY);
    // Pressing the button already moves the value to the pointer, before any mouse move.
    this.gauge.__processValueChangeStart(x, y);
    event.preventDefault();
    // The browser doesn't set the focus if the default action is prevented.
    this.getCtx().getContainer().focus({ preventScroll: true });
  }

  /** Handles a press that doesn't start dragging the value. */
  protected StartPress(event: ToolkitMouseEvent): void {
    super.OnMouseDown(event);
  }

  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    // Hover handling, including the tooltip, pauses during a drag unless a subclass asks to keep
    // it.
    if (!this.IsMouseEditing || this.IsShowingTooltipWhileEditing()) super.OnMouseMove(event);
  }

  protected StopMouseEditing({ pageX, pageY }: Pick<MouseEvent, 'pageX' | 'pageY'>): void {
    this.#drag?.abort();
    this.IsMouseEditing = false;
    const { x, y } = this.GetRelativePosition(pageX, pageY);
    this.gauge.__processValueChangeEnd(x, y);
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const handler = this.getKeyboardHandler();
    if (!handler) return false;
    handler.processKeyDown(event);
    if (tipKeys.has(event.keyCode)) {
      const { x, y } = this.getCtx().getStageAbsolutePosition();
      // The peer is requested after the handler has processed the key, so its tooltip is built
      // from the options as they are then.
      this.ProcessObjectTooltip(event, x, y, this.gauge.__getLogicalObject());
    }
    return false;
  }

  protected override OnBlur(event: BaseEvent): void {
    super.OnBlur(event);
    this.hideTooltip();
    // Key steps are reported as incomplete changes. Going from 40 to 43 in three steps therefore
    // ends with one complete change from 40 to 43 here.
    this.gauge.__completeKeyboardChange();
  }

  #followMouse(): void {
    // Ends a drag whose mouseup never arrived, so that two sets of listeners can't run at once.
    this.#drag?.abort();
    this.#drag = new AbortController();
    const { signal } = this.#drag;
    const move = ({ pageX, pageY }: MouseEvent) => {
      const { x, y } = this.GetRelativePosition(pageX, pageY);
      this.gauge.__processValueChangeMove(x, y);
    };
    document.addEventListener('mousemove', move, { signal });
    document.addEventListener('mouseup', (event) => this.StopMouseEditing(event), { signal });
  }

  /** Waits for the first move to decide what the finger does, because it could also scroll the page. */
  #onTouchStart({ touches }: ToolkitTouchEvent): void {
    const [touch, ...others] = touches;
    // Another finger during a drag cancels it and restores the earlier value. With two fingers
    // down no new origin is kept, so their later moves and ends change nothing.
    if (this.IsMouseEditing) this.#cancelEditing();
    this.#touchOrigin = touch && others.length === 0 && this.gauge.IsInteractive() ? touch : undefined;
  }

  #onTouchMove(event: ToolkitTouchEvent): void {
    const [touch] = event.touches;
    if (!touch) return;
    // Until the finger has moved far enough, the event keeps its default action and the touch can
    // still become a tap.
    if (this.#touchOrigin && !this.#beginByTouch(this.#touchOrigin, touch)) return;
    if (!this.IsMouseEditing) return;
    const { x, y } = this.GetRelativePosition(touch.pageX, touch.pageY);
    this.gauge.__processValueChangeMove(x, y);
    event.preventDefault();
  }

  #onTouchEnd(event: ToolkitTouchEvent): void {
    const [touch] = event.changedTouches;
    // An origin that is still set means that the finger never moved beyond the tolerance.
    const isTap = this.#touchOrigin !== undefined;
    this.#touchOrigin = undefined;
    if (!touch || !(isTap || this.IsMouseEditing)) return;
    if (event.getNativeEvent().type === ToolkitTouchEvent.TOUCHCANCEL) {
      // A cancelled tap hasn't changed anything yet, so only a drag has a value to restore.
      this.#cancelEditing();
      return;
    }
    const { x, y } = this.GetRelativePosition(touch.pageX, touch.pageY);
    // A tap starts and ends its change here, since the end alone would have no starting value to
    // work with.
    if (isTap) this.gauge.__processValueChangeStart(x, y);
    this.IsMouseEditing = false;
    this.gauge.__processValueChangeEnd(x, y);
    // Keeps the browser from sending emulated mouse events after the touch, which would set the
    // value a second time.
    event.preventDefault();
  }

  /** Decides by the first move whether the finger drags the value. Returns false until it moves. */
  #beginByTouch(from: ToolkitTouch, { pageX, pageY }: ToolkitTouch): boolean {
    const [across, down] = [Math.abs(pageX - from.pageX), Math.abs(pageY - from.pageY)];
    if (Math.max(across, down) <= MOVE_TOLERANCE) return false;
    this.#touchOrigin = undefined;
    // Beyond the tolerance, a move of 4 across and 15 down drags a vertical gauge but not a
    // horizontal one. An exact diagonal counts as along neither.
    const isAlongGauge = this.gauge.getOptions().orientation === 'vertical' ? down > across : across > down;
    // The origin is already cleared, so the rest of this touch is ignored and the browser can
    // scroll the page.
    if (!isAlongGauge && !this.isTouchResponseTouchStart()) return true;
    this.IsMouseEditing = true;
    // Starts where the finger first touched. The caller then applies the current position as a
    // move.
    const { x, y } = this.GetRelativePosition(from.pageX, from.pageY);
    this.gauge.__processValueChangeStart(x, y);
    return true;
  }

  #cancelEditing(): void {
    if (this.IsMouseEditing) this.gauge.__processValueChangeCancel();
    this.IsMouseEditing = false;
  }
}
