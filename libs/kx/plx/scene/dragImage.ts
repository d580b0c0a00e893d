import type { Rectangle } from '../geom/rectangle.ts';
import type { Displayable } from './displayable.ts';
import { createElement, setAttribute } from './svgElements.ts';

/** Attributes that texts inherit from the stage. The image isn't on the stage, so it needs them itself. */
const FONT = ['font-size', 'font-family', 'font-weight'];

/**
 * Creates the image under the pointer while nodes are dragged. The bounds are the box around all nodes on the stage.
 */
export function createDragImage(
  nodes: readonly Displayable[],
  { bounds, margin }: { readonly bounds: Rectangle; readonly margin: number },
): SVGSVGElement {
  const root = createElement('svg', 'dnd');
  root.setAttribute('class', 'kx-drag');
  const content = createElement('g');
  const stage = nodes[0]?.getCtx().getStage().getElem();
  for (const name of FONT) setAttribute(content, name, stage?.getAttribute(name));
  content.setAttribute('transform', `translate(${margin - bounds.x},${margin - bounds.y})`);
  root.append(content);
  for (const node of nodes) {
    const copy = node.getElem().cloneNode(true);
    if (copy instanceof Element) copy.removeAttribute('filter');
    const [parent, ...ancestors] = node.getPathToStage().slice(1);
    const group = createElement('g');
    const transform = ancestors.reduce((matrix, ancestor) => matrix?.concat(ancestor.getMatrix()), parent?.getMatrix());
    setAttribute(group, 'transform', transform?.toSvg());
    group.append(copy);
    content.append(group);
  }
  return root;
}

/**
 * Returns the properties of an item's context that can be dragged as text, without elements, functions and components.
 */
export function cleanDragDataContext(context: Readonly<Record<string, unknown>>): Record<string, unknown> {
  const isText = ([name, value]: [string, unknown]) =>
    name !== 'component' && typeof value !== 'function' && !(value instanceof Node);
  return Object.fromEntries(Object.entries(context).filter(isText));
}
