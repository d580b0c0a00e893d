import type { Rectangle } from '../../geom/rectangle.ts';
import type { Container } from '../../scene/container.ts';
import { Rect } from '../../shapes/rect.ts';

/** Covers a component while the user drags over it, so that the items below don't respond. */
export class GlassPane {
  readonly node: Rect;
  readonly #container: Container;

  constructor(container: Container, { x, y, w, h }: Rectangle) {
    this.#container = container;
    this.node = new Rect(container.getCtx(), x, y, w, h);
    this.node.setInvisibleFill();
  }

  isShown(): boolean {
    return this.node.getParent() !== undefined;
  }

  show(): void {
    if (!this.isShown()) this.#container.addChild(this.node);
  }

  hide(): void {
    this.node.removeFromParent();
  }
}
