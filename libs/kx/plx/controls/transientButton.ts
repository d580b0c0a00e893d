import { Point } from '../geom/point.ts';
import type { BaseEvent } from '../input/baseEvent.ts';
import type { IconStyle } from '../scene/classStyles.ts';
import type { Context } from '../scene/context.ts';
import { Circle } from '../shapes/circle.ts';
import { Agent } from '../util/agent.ts';
import { IconButton } from './iconButton.ts';
import type { ButtonCallback } from './pressable.ts';

/** Leaving one part of a drawing for the next is no reason to vanish. */
const DELAY = 10;

/** A round button that shows only while the pointer is over the drawing, or the drawing has the keyboard. A finger needs the room itself. */
export class TransientButton extends IconButton {
  static readonly _DEFAULT_RADIUS = 15.5;

  readonly #ended = new AbortController();
  readonly #isByTouch = Agent.isTouchDevice();
  #isFocused = false;
  #isPointedAt = false;
  /** Since the last key. */
  #isTouched = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(context: Context, style: IconStyle, size: number, callback?: ButtonCallback) {
    const radius = TransientButton._DEFAULT_RADIUS;
    const background = new Circle(context, radius, radius, radius);
    super(context, 'outlined', { style, size, pos: new Point(radius, radius) }, { background, callback });
    const { signal } = this.#ended;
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

  /** Nobody can press what they don't see. A mouse that comes near shows it first. */
  hide(): void {
    this.setAlpha(0);
    this.setMouseEnabled(false);
  }

  /** What lies below does not start a drag. */
  override OnMouseDown(event: BaseEvent): void {
    super.OnMouseDown(event);
    event.stopPropagation();
  }

  override OnMouseUp(event: BaseEvent): void {
    super.OnMouseUp(event);
    event.stopPropagation();
  }

  override destroy(): void {
    this.#ended.abort();
    clearTimeout(this.#timer);
    super.destroy();
  }

  #setFocused(isFocused: boolean): void {
    this.#isFocused = isFocused;
    this.#update();
  }

  /** One that shows can still be pressed by a finger. */
  #press({ pointerType, target }: PointerEvent): void {
    const isOwn = target instanceof Node && this.getElem().contains(target);
    if (pointerType === 'touch' && !isOwn) this.#setTouched(true);
  }

  #setTouched(isTouched: boolean): void {
    this.#isTouched = isTouched;
    this.#update();
  }

  /** Laptops can have both, a mouse and a screen for fingers. */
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
