/*
 * Decides which diagram item gets the keyboard focus next. getNextItem() applies the rules for
 * nodes or for links, depending on the focused item. Moving from a node to a link stores the
 * node's id in the link's keyboardFocusNode, and moving on to another link passes it along, so
 * that the up and down arrows keep circling the same node.
 */
import type { Peer } from '../plx/component/contract.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboard/keyboardHandler.ts';
import { DiagramItem } from './items/diagramItem.ts';
import { DiagramLink } from './items/diagramLink.ts';
import { DiagramNode } from './items/diagramNode.ts';
import type { DiagramPicture } from './items/picture.ts';
import { getRouteEnd } from './layout/routes.ts';

const {
  SPACE,
  UP_ARROW,
  DOWN_ARROW,
  LEFT_ARROW,
  RIGHT_ARROW,
  OPEN_BRACKET,
  CLOSE_BRACKET,
  OPEN_ANGLED_BRACKET,
  CLOSE_ANGLED_BRACKET,
} = ToolkitKeyboardEvent;

/** Returns all links of a node, sorted by their direction. */
export function getLinksAround(node: DiagramNode, { links, nodes }: DiagramPicture): readonly DiagramLink[] {
  const center = node.getKeyboardBoundingBox().getCenter();
  const angleOf = (link: DiagramLink) => {
    // For a link from the node to itself, this is the node again, which gives the angle 0. If the
    // other end isn't in the picture, the link's own box sets the direction.
    const other = nodes.get(link.getStartId() === node.getId() ? link.getEndId() : link.getStartId());
    const { x, y } = (other ?? link).getKeyboardBoundingBox().getCenter();
    // With y pointing down, up is -π/2, right is 0 and down is π/2, so ascending angles run
    // clockwise, beginning at the left.
    return Math.atan2(y - center.y, x - center.x);
  };
  // The set keeps a link that is in both lists, such as one from the node to itself, from
  // appearing twice.
  const ids = new Set([...node.outgoingLinkIds, ...node.incomingLinkIds]);
  return [...ids]
    .map((id) => links.get(id))
    .filter((link) => link !== undefined)
    .map((link) => ({ link, angle: angleOf(link) }))
    .sort((one, other) => one.angle - other.angle)
    .map(({ link }) => link);
}

function nextOfNode(node: DiagramNode, event: ToolkitKeyboardEvent, picture: DiagramPicture): Peer {
  const { keyCode, altKey, ctrlKey } = event;
  if (keyCode === SPACE && ctrlKey) return node;
  if (altKey && (keyCode === OPEN_ANGLED_BRACKET || keyCode === CLOSE_ANGLED_BRACKET)) {
    const [link] = getLinksAround(node, picture);
    if (link) link.keyboardFocusNode = node.getId();
    return link ?? node;
  }
  if (keyCode === OPEN_BRACKET) return node.children[0] ?? node;
  if (keyCode === CLOSE_BRACKET) return node.parent ?? node;
  const siblings = node.parent?.children ?? picture.roots;
  return KeyboardHandler.getNextAdjacentNavigable<DiagramNode>(node, event, siblings) ?? node;
}

function nextOfLink(
  link: DiagramLink,
  { keyCode, ctrlKey }: ToolkitKeyboardEvent,
  picture: DiagramPicture,
): Peer | undefined {
  if (keyCode === SPACE && ctrlKey) return link;
  const [start, end] = [picture.nodes.get(link.getStartId()), picture.nodes.get(link.getEndId())];
  if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) {
    // If no node was stored, or it is no longer in the picture, the link's start node takes its
    // place.
    const anchor = picture.nodes.get(link.keyboardFocusNode) ?? start;
    const linksAround = anchor ? getLinksAround(anchor, picture) : [];
    const step = keyCode === DOWN_ARROW ? 1 : -1;
    // Wraps around in both directions. With three links, down from index 2 gives 3 % 3 = 0, and up
    // from index 0 gives -1, which at() reads as the last one. An empty list gives NaN, hence
    // undefined, and the focus stays on the link.
    const next = linksAround.at((linksAround.indexOf(link) + step) % linksAround.length);
    if (next) next.keyboardFocusNode = anchor?.getId();
    return next ?? link;
  }
  if (keyCode !== LEFT_ARROW && keyCode !== RIGHT_ARROW) return undefined;
  const points = link.getPoints() ?? [];
  const isStartLeft = getRouteEnd(points, 'start').x <= getRouteEnd(points, 'end').x;
  // The left arrow goes to whichever end is further left, the right arrow to the other. If the
  // start is on the right, left leads to the end node.
  return isStartLeft === (keyCode === LEFT_ARROW) ? start : end;
}

/** Returns the item to which a key moves the focus. After a click, the focus stays on the clicked item. */
export function getNextItem(from: Peer, event: object, picture: DiagramPicture): Peer | undefined {
  if (!(event instanceof ToolkitKeyboardEvent)) return from;
  if (from instanceof DiagramNode) return nextOfNode(from, event, picture);
  return from instanceof DiagramLink ? nextOfLink(from, event, picture) : undefined;
}

export const isItem = (peer: Peer | undefined): peer is DiagramItem => peer instanceof DiagramItem;
