import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from './context.ts';
import type { Displayable } from './displayable.ts';

/** Boxes of nodes whose shape doesn't change, such as marker outlines. */
const measured = new WeakMap<Displayable, Rectangle>();

/**
 * Returns the box of an element without its stroke and before its own transform. Undefined if the browser can't measure
 * it.
 */
function getSvgDimensions(element: Element): Rectangle | undefined {
  if (!(element instanceof SVGGraphicsElement)) return undefined;
  try {
    const { x, y, width, height } = element.getBBox();
    return new Rectangle(x, y, width, height);
  } catch {
    // Some browsers can't measure elements that aren't displayed.
    return undefined;
  }
}

/** Moves the node to the stage while it's measured, since browsers only measure elements on the page. */
function getDimensionsForced(context: Context, node: Displayable): Rectangle {
  const parent = node.getParent();
  const index = parent?.getChildIndex(node) ?? 0;
  const stage = context.getStage();
  stage.addChild(node);
  const box = node.getDimensions();
  stage.removeChild(node);
  parent?.addChildAt(node, index);
  return box;
}

/** Measures a node once and caches the result. Without a context, it only returns a cached result. */
function getDimForced(context: Context, node: Displayable): Rectangle;
function getDimForced(context: Context | undefined, node: Displayable): Rectangle | undefined;
function getDimForced(context: Context | undefined, node: Displayable): Rectangle | undefined {
  const cached = measured.get(node);
  if (cached || !context) return cached;
  const box = getDimensionsForced(context, node);
  measured.set(node, box);
  return box;
}

export const DisplayableUtils = {
  getSvgDimensions,
  getDimensionsForced,
  getDimForced,
  hasAttributes: (element: Element, names: readonly string[]): boolean =>
    names.some((name) => !!element.getAttribute(name)),
} as const;
