/*
 * Draws a node as one marker the size of its layout bounds, inside a container moved to the node's
 * position. An open node also gets a second container, filled by the same function for each child,
 * so positions nest as deep as the open nodes do. A closed node ends the recursion without drawing
 * its children.
 */
import { Container } from '../../plx/scene/container.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import type { DiagramOptions } from '../diagramOptions.ts';
import type { DiagramNode } from '../items/diagramNode.ts';

/** Creates the shape of a node in the overview, including its child nodes. */
export function createOverviewNode(node: DiagramNode, options: DiagramOptions): Container {
  const context = node.getCtx();
  const { icon, overview } = node.getData();
  const style = { ...options.styleDefaults?._overviewStyles?.node, ...overview?.icon };
  const isOpen = node.isDisclosed();
  const isInherited = !style.shape || style.shape === 'inherit';
  // An open node is a box whatever shape its style names. A closed node with the style shape
  // 'circle' stays a circle despite a renderer, because only an inherited shape gives way to the
  // box.
  const isBox = isOpen || (isInherited && !!options.nodeContent?.renderer);
  const { w, h } = node.getLayoutBounds();
  const shape = isBox ? 'rectangle' : isInherited ? icon?.shape : style.shape;
  const marker = new SimpleMarker(context, shape, w / 2, h / 2, w, h);
  if (icon?.color) marker.setSolidFill(icon.color);
  // Otherwise white nodes would be invisible on a white background.
  if (icon?.borderColor) marker.setStroke(new Stroke(icon.borderColor, 1, 1, true));
  const name = isOpen ? 'kx-diagram-overview-container-node' : 'kx-diagram-overview-node';
  marker.setClassName([name, style.svgClassName].filter(Boolean).join(' '));
  if (style.svgStyle) marker.setStyle(style.svgStyle);
  const item = new Container(context);
  item.setTranslate(node.getTranslateX(), node.getTranslateY());
  item.addChild(marker);
  if (!isOpen) return item;
  const childNodes = new Container(context);
  const { left, top } = node.getContainerPadding();
  // Moves all children past the padding at once, so each keeps its own translation.
  childNodes.setTranslate(left, top);
  for (const child of node.children) childNodes.addChild(createOverviewNode(child, options));
  item.addChild(childNodes);
  return item;
}
