import {
  BUBBLE_OFFSET,
  CONTENT_BUBBLE_SPACING,
  DURATION_FEELER_OFFSET,
  MIN_DURATION_EVENT,
} from '../timelineStyles.ts';

/** Rounding tolerance in pixels: content that applications draw for the whole duration can measure slightly longer. */
const TOLERANCE = 1;

export interface ItemExtent {
  /** Start and end of the item, from the start of the content. */
  readonly from: number;
  readonly to: number;
  /** Whether the bubble itself shows the duration. */
  readonly isSpan: boolean;
  /** Size of the bubble's content, including padding. */
  readonly width: number;
  readonly height: number;
}

/** Position of a bubble along the time axis. Positions of its parts are relative to its start. */
export interface ItemPlace {
  /** Position at which the line from the bubble meets the axis. */
  readonly location: number;
  readonly along: number;
  readonly length: number;
  /** The card fills the whole bubble, unless the content doesn't fit inside. */
  readonly cardAt: number;
  readonly cardLength: number;
  readonly contentAt: number;
}

const createFullPlace = (location: number, along: number, length: number): ItemPlace => ({
  location,
  along,
  length,
  cardAt: 0,
  cardLength: length,
  contentAt: 0,
});

/** Keeps bubbles inside the range, since users can't scroll beyond its ends. */
const keepInside = (along: number, length: number, contentLength: number) =>
  Math.max(0, Math.min(contentLength - length, along));

interface Part {
  readonly from: number;
  readonly to: number;
}

/** Visible part of the content. */
interface View extends Part {
  /** True if the user turns pages, and so can't scroll to the rest of an item. */
  readonly isPage?: boolean;
}

/** Whether a text doesn't fit into the visible part of its span, but can be read next to it. */
function isCutByPage({ from, to, width }: ItemExtent, contentLength: number, page: Part): boolean {
  const visibleLength = Math.min(to, page.to) - Math.max(from, page.from);
  const outsideLength = CONTENT_BUBBLE_SPACING + width;
  if (visibleLength <= 0 || width <= visibleLength + TOLERANCE) return false;
  return from < page.from ? to < page.to && to + outsideLength <= contentLength : from - outsideLength >= page.from;
}

/**
 * Places a text next to its span if it doesn't fit inside: after the span, or before it if the text is only visible
 * there.
 */
function placeSpan(item: ItemExtent, contentLength: number, view: View): ItemPlace {
  const { from, to, width } = item;
  const span = Math.max(MIN_DURATION_EVENT, to - from);
  const isCut = view.isPage === true && isCutByPage(item, contentLength, view);
  if (width <= span + TOLERANCE && !isCut) return createFullPlace(from, from, span);
  const outsideLength = CONTENT_BUBBLE_SPACING + width;
  const hasRoomOnlyBefore = (part: Part) => from + span + outsideLength > part.to && from - outsideLength >= part.from;
  const isTextBefore = hasRoomOnlyBefore({ from: 0, to: contentLength }) || (from < view.to && hasRoomOnlyBefore(view));
  return {
    location: from,
    along: isTextBefore ? from - outsideLength : from,
    length: span + outsideLength,
    cardAt: isTextBefore ? outsideLength : 0,
    cardLength: span,
    contentAt: isTextBefore ? 0 : span + CONTENT_BUBBLE_SPACING,
  };
}

export function placeItem(
  item: ItemExtent,
  contentLength: number,
  isVertical: boolean,
  view: View = { from: 0, to: contentLength },
): ItemPlace {
  const { from, to, isSpan, width, height } = item;
  if (isSpan)
    return isVertical ? createFullPlace(from, from, Math.max(height, to - from)) : placeSpan(item, contentLength, view);
  const location = from + Math.min(DURATION_FEELER_OFFSET, (to - from) / 2);
  const [length, offset] = isVertical ? [height, height / 2] : [width, BUBBLE_OFFSET];
  return createFullPlace(location, keepInside(location - offset, length, contentLength), length);
}

/** If the start of a long bubble is out of view, moves its content to the visible part. */
export function keepContentInView(place: ItemPlace, viewStart: number, contentWidth: number): ItemPlace {
  const hiddenLength = viewStart - place.along;
  const isInside = place.cardLength === place.length;
  return isInside && hiddenLength > 0
    ? { ...place, contentAt: Math.max(0, Math.min(hiddenLength, place.length - contentWidth)) }
    : place;
}
