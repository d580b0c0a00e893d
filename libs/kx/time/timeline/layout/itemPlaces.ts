import {
  BUBBLE_OFFSET,
  CONTENT_BUBBLE_SPACING,
  DURATION_FEELER_OFFSET,
  MIN_DURATION_EVENT,
} from '../timelineStyles.ts';

/** What applications draw for the whole span can be measured a little longer. */
const TOLERANCE = 1;

export interface ItemExtent {
  /** Where the item begins and ends, from the start of the content. */
  readonly from: number;
  readonly to: number;
  /** Whether the bubble itself shows how long the item lasts. */
  readonly isSpan: boolean;
  /** Of what the bubble holds, padding included. */
  readonly width: number;
  readonly height: number;
}

/** Where a bubble lies along the time. What it consists of is reckoned from its beginning. */
export interface ItemPlace {
  /** Where the line from the bubble meets the axis. */
  readonly location: number;
  readonly along: number;
  readonly length: number;
  /** The card, which is the whole bubble unless its content has no room in it. */
  readonly cardAt: number;
  readonly cardLength: number;
  readonly contentAt: number;
}

const whole = (location: number, along: number, length: number): ItemPlace => ({
  location,
  along,
  length,
  cardAt: 0,
  cardLength: length,
  contentAt: 0,
});

/** Bubbles at an end of the range stay inside it, since nobody could scroll to what lies beyond. */
const keepInside = (along: number, length: number, contentLength: number) =>
  Math.max(0, Math.min(contentLength - length, along));

interface Part {
  readonly from: number;
  readonly to: number;
}

/** What can be seen of the content. */
interface View extends Part {
  /** Whether the user turns pages, and so can't bring the rest of an item into view. */
  readonly isPage?: boolean;
}

/** Whether a text has no room in that part of its span which lies on the page, but can be read beside it. */
function isCutByPage({ from, to, width }: ItemExtent, contentLength: number, page: Part): boolean {
  const seen = Math.min(to, page.to) - Math.max(from, page.from);
  const beside = CONTENT_BUBBLE_SPACING + width;
  if (seen <= 0 || width <= seen + TOLERANCE) return false;
  return from < page.from ? to < page.to && to + beside <= contentLength : from - beside >= page.from;
}

/** A text that has no room in its span stands behind it, or before it where only that can be seen. */
function placeSpan(item: ItemExtent, contentLength: number, view: View): ItemPlace {
  const { from, to, width } = item;
  const span = Math.max(MIN_DURATION_EVENT, to - from);
  const isCut = view.isPage === true && isCutByPage(item, contentLength, view);
  if (width <= span + TOLERANCE && !isCut) return whole(from, from, span);
  const beside = CONTENT_BUBBLE_SPACING + width;
  const hasRoomOnlyBefore = (part: Part) => from + span + beside > part.to && from - beside >= part.from;
  const isBefore = hasRoomOnlyBefore({ from: 0, to: contentLength }) || (from < view.to && hasRoomOnlyBefore(view));
  return {
    location: from,
    along: isBefore ? from - beside : from,
    length: span + beside,
    cardAt: isBefore ? beside : 0,
    cardLength: span,
    contentAt: isBefore ? 0 : span + CONTENT_BUBBLE_SPACING,
  };
}

export function placeItem(
  item: ItemExtent,
  contentLength: number,
  isVertical: boolean,
  view: View = { from: 0, to: contentLength },
): ItemPlace {
  const { from, to, isSpan, width, height } = item;
  if (isSpan) return isVertical ? whole(from, from, Math.max(height, to - from)) : placeSpan(item, contentLength, view);
  const location = from + Math.min(DURATION_FEELER_OFFSET, (to - from) / 2);
  const [length, before] = isVertical ? [height, height / 2] : [width, BUBBLE_OFFSET];
  return whole(location, keepInside(location - before, length, contentLength), length);
}

/** Where the beginning of a long bubble is out of view, its content stands in the part that can be seen. */
export function keepContentInView(place: ItemPlace, viewStart: number, contentWidth: number): ItemPlace {
  const hidden = viewStart - place.along;
  const isInside = place.cardLength === place.length;
  return isInside && hidden > 0
    ? { ...place, contentAt: Math.max(0, Math.min(hidden, place.length - contentWidth)) }
    : place;
}
