/*
 * Shows DOM nodes from the application's renderer in an overlay above a ring gauge. The renderer
 * gets the space in the hole and the formatted value, and its result is kept until it's cleared.
 * Only the latest overlay is remembered, so clear has to run before show is called again.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { StatusMeterOptions } from './gaugeOptions.ts';
import { getFormattedMetricLabel } from './gaugeTexts.ts';
import type { RingLayout } from './ringLayout.ts';

/**
 * Cuts the square off at the bounds, because a partial ring can have its center at their edge. A
 * hole of 48 around (49, 48) in bounds of 98 by 48 leaves only the upper 24 pixels.
 */
function squareAt({ cx, cy }: RingLayout, side: number, bounds: Rectangle) {
  const { x, y, w, h } = new Rectangle(cx - side / 2, cy - side / 2, side, side).getIntersection(bounds);
  return { x, y, width: w, height: h };
}

/**
 * Accepts a single node or a flat list, and drops everything else, such as null or text.
 */
const nodesOf = (content: unknown): readonly Node[] => [content].flat().filter((node) => node instanceof Node);

/** Content that the application renders in the hole of a ring. */
export class CenterContent {
  readonly #context: Context;
  #element: HTMLElement | undefined;

  constructor(context: Context) {
    this.#context = context;
  }

  show(options: StatusMeterOptions, bounds: Rectangle, layout: RingLayout): void {
    const renderer = options.center?.renderer;
    if (!renderer) return;
    // The outer square encloses the hole, and the inner one fits into it with its corners on the
    // circle: a hole of 100 gives a side of about 70.7.
    const record = this.#context.fixRendererContext({
      outerBounds: squareAt(layout, layout.holeDiameter, bounds),
      innerBounds: squareAt(layout, layout.holeDiameter / Math.SQRT2, bounds),
      metricLabel: getFormattedMetricLabel(options),
      component: options._widgetConstructor,
    });
    const nodes = nodesOf(renderer(record));
    if (nodes.length === 0) return;
    const element = this.#context.createOverlayDiv();
    element.append(...nodes);
    this.#element = element;
    this.#context.getContainer().append(element);
    // Called after the overlay is in the container, so the callback can rely on that.
    this.#context.getOverlayAttachedCallback()?.(element);
  }

  clear(): void {
    this.#element?.remove();
    this.#element = undefined;
  }
}
