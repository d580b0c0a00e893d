/*
 * Decides where the keyboard focus goes on the map. Arrow keys stay within one kind of item,
 * brackets change between areas, markers and links, and Alt with an angle bracket goes from a
 * marker to one of its links. The functions only read the picture and return an item, so moving
 * the focus is left to the caller. If there is no target, the functions that choose the next focus
 * return the current item.
 */
import type { Peer } from '../plx/component/contract.ts';
import { Point } from '../plx/geom/point.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboard/keyboardHandler.ts';
import { ThematicMapDataArea } from './items/dataArea.ts';
import { ThematicMapDataItem } from './items/dataItem.ts';
import { ThematicMapDataLink } from './items/dataLink.ts';
import type { MapItem } from './items/mapItem.ts';
import type { MapPicture } from './mapPicture.ts';

const {
  SPACE,
  UP_ARROW,
  DOWN_ARROW,
  LEFT_ARROW,
  RIGHT_ARROW,
  OPEN_BRACKET,
  CLOSE_BRACKET,
  OPEN_ANGLED_BRACKET: LESS,
  CLOSE_ANGLED_BRACKET: GREATER,
} = ToolkitKeyboardEvent;

/**
 * Returns the first link that leads to the left for "<", or to the right for ">". If there is none, returns the last
 * link.
 */
export function findLink(
  marker: ThematicMapDataItem,
  keyCode: number,
  links: readonly ThematicMapDataLink[],
): ThematicMapDataLink | undefined {
  const { x } = marker.getCenter();
  const found = links.find((link) => {
    // A link can start or end at the marker, so the opposite end is compared. For a marker at x
    // 100, "<" accepts an end at 40 and ">" one at 160. An end at exactly 100 suits both keys.
    const otherEnd = link.getStartMarker() === marker ? link.getEndPoint() : link.getStartPoint();
    return keyCode === LESS ? otherEnd.x <= x : otherEnd.x >= x;
  });
  // Undefined only if the marker has no links.
  return found ?? links.at(-1);
}

/**
 * Compares the centers of the keyboard boxes. At equal distances the earlier item wins, and an
 * empty list gives undefined.
 */
function findNearest(from: Peer, items: readonly MapItem[]): MapItem | undefined {
  const center = from.getKeyboardBoundingBox?.().getCenter() ?? new Point();
  let nearest: { readonly item: MapItem; readonly distance: number } | undefined;
  for (const item of items) {
    const { x, y } = item.getKeyboardBoundingBox().getCenter();
    const distance = Math.hypot(x - center.x, y - center.y);
    if (!nearest || distance < nearest.distance) nearest = { item, distance };
  }
  return nearest?.item;
}

/** Brackets move the focus from areas to markers and links, and back. */
export function findOtherKind(focus: Peer, { keyCode }: ToolkitKeyboardEvent, picture: MapPicture): Peer {
  const [areas, markers, links] = [
    picture.getNavigableAreas(),
    picture.getNavigableMarkers(),
    picture.getNavigableLinks(),
  ];
  // The closing bracket goes from areas to markers to links, and any other key goes back, so the
  // caller has to check with `isBracket` first. Between areas and links, markers are skipped if
  // there are none. From a marker there is no such skip: without links, the closing bracket keeps
  // the focus where it is.
  const candidates = (): readonly MapItem[] => {
    if (keyCode === CLOSE_BRACKET) {
      if (focus instanceof ThematicMapDataArea) return markers.length > 0 ? markers : links;
      return focus instanceof ThematicMapDataItem ? links : [];
    }
    if (focus instanceof ThematicMapDataLink) return markers.length > 0 ? markers : areas;
    return focus instanceof ThematicMapDataItem ? areas : [];
  };
  return findNearest(focus, candidates()) ?? focus;
}

/**
 * If the focus came to the link from a marker, arrow keys move the focus to the marker's other links, or to the link's
 * ends.
 */
function nextAtMarker(link: ThematicMapDataLink, { keyCode }: ToolkitKeyboardEvent, marker: ThematicMapDataItem): Peer {
  if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) {
    const links = marker.getDataLayer().getNavigableLinksForNodeId(marker.getId());
    // Wraps around at both ends. With three links, Down from index 2 gives 3 % 3 = 0. Up from
    // index 0 gives -1, which `at` reads as the last link.
    const step = keyCode === DOWN_ARROW ? 1 : -1;
    return links.at((links.indexOf(link) + step) % links.length) ?? link;
  }
  // Left and Right follow the positions on the screen, not the direction of the link. If the start
  // is at x 50 and the end at x 10, Left returns the end marker. An end without a marker keeps the
  // focus on the link.
  const isStartLeft = link.getStartPoint().x <= link.getEndPoint().x;
  const end = isStartLeft === (keyCode === LEFT_ARROW) ? link.getStartMarker() : link.getEndMarker();
  return end ?? link;
}

/** Returns the item to which a key moves the focus. For clicks, returns the clicked item. */
export function getNextItem(
  from: Peer,
  event: object,
  picture: MapPicture,
  linkMarker: ThematicMapDataItem | undefined,
): Peer {
  if (!(event instanceof ToolkitKeyboardEvent)) return from;
  const { keyCode, ctrlKey, altKey } = event;
  if (keyCode === SPACE && ctrlKey) return from;
  // Handled before the arrow keys, because the check below returns the current item for any other
  // key.
  if (altKey && (keyCode === LESS || keyCode === GREATER)) {
    if (!(from instanceof ThematicMapDataItem)) return from;
    return findLink(from, keyCode, from.getDataLayer().getNavigableLinksForNodeId(from.getId())) ?? from;
  }
  if (![LEFT_ARROW, UP_ARROW, RIGHT_ARROW, DOWN_ARROW].includes(keyCode)) return from;
  // `from` is the fallback at the edge of the map, where there is no adjacent item in the
  // direction of the key.
  const next = (candidates: readonly Peer[]) =>
    KeyboardHandler.getNextAdjacentNavigable(from, event, candidates) ?? from;
  if (from instanceof ThematicMapDataArea) return next(picture.getNavigableAreas());
  if (from instanceof ThematicMapDataItem) return next(picture.getNavigableMarkers());
  if (!(from instanceof ThematicMapDataLink)) return from;
  // With `linkMarker`, the arrows stay around that marker. Without it, they go through the links
  // of all layers.
  return linkMarker ? nextAtMarker(from, event, linkMarker) : next(picture.getNavigableLinks());
}

/**
 * Tells the caller which keys belong to `findOtherKind`, since `getNextItem` ignores brackets.
 */
export const isBracket = (keyCode: number): boolean => keyCode === OPEN_BRACKET || keyCode === CLOSE_BRACKET;
export const isAngleBracket = (keyCode: number): boolean => keyCode === LESS || keyCode === GREATER;
