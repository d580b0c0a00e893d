import type { Rectangle } from '../geom/rectangle.ts';
import type { LinearGradientFill } from './gradientFill.ts';
import { uniqueIds } from './uniqueIds.ts';

/** Fades a node. It's visible only within the bounds, and most visible where the gradient is bright. */
export class Mask {
  readonly #id = uniqueIds.mask.next('mask');
  readonly #gradient: LinearGradientFill;
  readonly #bounds: Rectangle;

  constructor(gradient: LinearGradientFill, bounds: Rectangle) {
    this.#gradient = gradient;
    this.#bounds = bounds;
  }

  getId(): string {
    return this.#id;
  }

  getGradient(): LinearGradientFill {
    return this.#gradient;
  }

  getBounds(): Rectangle {
    return this.#bounds;
  }
}
