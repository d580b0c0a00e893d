import type { Id } from '../../component/contract.ts';
import type { Matrix } from '../../geom/matrix.ts';
import type { Rectangle } from '../../geom/rectangle.ts';
import type { Container } from '../../scene/container.ts';
import type { Context } from '../../scene/context.ts';
import { Stroke } from '../../scene/stroke.ts';
import { Rect } from '../../shapes/rect.ts';
import type { Shape } from '../../shapes/shape.ts';
import { Agent } from '../../util/agent.ts';

export interface FocusEffectOptions {
  readonly matrix?: Matrix | undefined;
  readonly id?: Id;
  /** Whether the ring is above the other children of the container instead of below them. */
  readonly isOnTop?: boolean;
}

/**
 * Ring around the item with the keyboard focus. Its bounds are usually one pixel larger than the item on every side.
 */
export class KeyboardFocusEffect {
  static readonly FOCUS_BORDER_RADIUS = 1;
  static readonly FOCUS_STROKE_WIDTH = 1;
  static readonly FOCUS_STROKE_ALPHA = 1;

  readonly #context: Context;
  readonly #container: Container;
  readonly #bounds: Rectangle;
  readonly #options: FocusEffectOptions;
  #ring: Shape | undefined;

  constructor(context: Context, container: Container, bounds: Rectangle, options: FocusEffectOptions = {}) {
    this.#context = context;
    this.#container = container;
    this.#bounds = bounds;
    this.#options = options;
  }

  getEffect(): Shape {
    this.#ring ??= this.#createRing();
    return this.#ring;
  }

  /** For items that need another shape than a rectangle. */
  setEffect(ring: Shape): void {
    this.#ring = ring;
  }

  show(): void {
    if (this.#options.isOnTop) this.#container.addChild(this.getEffect());
    else this.#container.addChildAt(this.getEffect(), 0);
  }

  hide(): void {
    if (this.#ring) this.#container.removeChild(this.#ring);
  }

  protected CreateStroke(): Stroke {
    const { FOCUS_STROKE_ALPHA: alpha, FOCUS_STROKE_WIDTH: width } = KeyboardFocusEffect;
    const color = Agent.getFocusColor();
    if (Agent.browser === 'safari' || Agent.engine === 'blink') return new Stroke(color, alpha, 2 * width);
    return new Stroke(color, alpha, width, false, { dashArray: '1', dashOffset: '1' });
  }

  #createRing(): Rect {
    const { x, y, w, h } = this.#bounds;
    const ring = new Rect(this.#context, x, y, w, h, this.#options.id);
    ring.setCornerRadius(KeyboardFocusEffect.FOCUS_BORDER_RADIUS, KeyboardFocusEffect.FOCUS_BORDER_RADIUS);
    ring.setFill();
    ring.setStroke(this.CreateStroke());
    if (this.#options.matrix) ring.setMatrix(this.#options.matrix);
    return ring;
  }
}
