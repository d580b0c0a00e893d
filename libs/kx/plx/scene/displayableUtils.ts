import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from './context.ts';
import type { Displayable } from './displayable.ts';

/** Boxes of nodes whose shape does not change, such as the outline of a marker. */
const measured = new WeakMap<Displayable, Rectangle>();

/** The box of an element without its stroke and before its own transform. Undefined where the browser can't tell. */
function getSvgDimensions(element: Element): Rectangle | undefined {
  if (!(element instanceof SVGGraphicsElement)) return undefined;
  try {
    const { x, y, width, height } = element.getBBox();
    return new Rectangle(x, y, width, height);
  } catch {
    // Some browsers refuse to measure what is not on show.
    return undefined;
  }
}

/** Browsers measure only what is on the page, so that the node stands on the stage meanwhile. */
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

/** Measures a node once and remembers it. Without a context it only says what it remembers. */
function getDimForced(context: Context, node: Displayable): Rectangle;
function getDimForced(context: Context | undefined, node: Displayable): Rectangle | undefined;
function getDimForced(context: Context | undefined, node: Displayable): Rectangle | undefined {
  const known = measured.get(node);
  if (known || !context) return known;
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
