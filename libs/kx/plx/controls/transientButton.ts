import { Point } from '../geom/point.ts';
import type { BaseEvent } from '../input/baseEvent.ts';
import type { IconStyle } from '../scene/classStyles.ts';
import type { Context } from '../scene/context.ts';
import { Circle } from '../shapes/circle.ts';
import { Agent } from '../util/agent.ts';
import { IconButton } from './iconButton.ts';
import type { ButtonCallback } from './pressable.ts';

/**
 * Delay before the button is hidden, in milliseconds. Keeps it visible while the pointer moves from one part of the
 * drawing to the next.
 */
const DELAY = 10;

/**
 * Round button that is only visible while the pointer is over the drawing, or the drawing has the keyboard focus.
 * Hidden for touch, because fingers need the space.
 */
export class TransientButton extends IconButton {
  static readonly _DEFAULT_RADIUS = 15.5;

  readonly #listeners = new AbortController();
  readonly #isByTouch = Agent.isTouchDevice();
  #isFocused = false;
  #isPointedAt = false;
  /** Whether the user has touched the drawing since the last key press. */
  #isTouched = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(context: Context, style: IconStyle, size: number, callback?: ButtonCallback) {
    const radius = TransientButton._DEFAULT_RADIUS;
    const background = new Circle(context, radius, radius, radius);
    super(context, 'outlined', { style, size, pos: new Point(radius, radius) }, { background, callback });
    const { signal } = this.#listeners;
    const container = context.getContainer();
    container.addEventListener('focusin', () => this.#setFocused(true), { signal });
    container.addEventListener('focusout', () => this.#setFocused(false), { signal });
    container.addEventListener('pointerdown', (event) => this.#press(event), { signal, capture: true });
    container.addEventListener('keydown', () => this.#setTouched(false), { signal });
    if (!this.#isByTouch) {
      const drawing = context.getSvgDocument();
      drawing.addEventListener('pointerover', (event) => this.#pointAt(event), { signal });
      drawing.addEventListener('pointerout', () => this.#leaveSoon(), { signal });
    }
    this.hide();
  }

  show(): void {
    this.setAlpha(1);
    this.setMouseEnabled(true);
  }

  /** An invisible button can't be pressed. The mouse pointer makes it visible before reaching it. */
  hide(): void {
    this.setAlpha(0);
    this.setMouseEnabled(false);
  }

  /** Prevents a drag of the parts below the button. */
  override OnMouseDown(event: BaseEvent): void {
    super.OnMouseDown(event);
    event.stopPropagation();
  }

  override OnMouseUp(event: BaseEvent): void {
    super.OnMouseUp(event);
    event.stopPropagation();
  }

  override destroy(): void {
    this.#listeners.abort();
    clearTimeout(this.#timer);
    super.destroy();
  }

  #setFocused(isFocused: boolean): void {
    this.#isFocused = isFocused;
    this.#update();
  }

  /** Touching the button itself doesn't hide it, so that a finger can press it while it's visible. */
  #press({ pointerType, target }: PointerEvent): void {
    const isOnButton = target instanceof Node && this.getElem().contains(target);
    if (pointerType === 'touch' && !isOnButton) this.#setTouched(true);
  }

  #setTouched(isTouched: boolean): void {
    this.#isTouched = isTouched;
    this.#update();
  }

  /** Ignores touches, since laptops can have both a mouse and a touch screen. */
  #pointAt({ pointerType }: PointerEvent): void {
    if (pointerType === 'touch') return;
    clearTimeout(this.#timer);
    this.#isPointedAt = true;
    this.#update();
  }

  #leaveSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#isPointedAt = false;
      this.#update();
    }, DELAY);
  }

  #update(): void {
    if ((this.#isFocused && !this.#isTouched) || this.#isPointedAt) this.show();
    else this.hide();
  }
}
