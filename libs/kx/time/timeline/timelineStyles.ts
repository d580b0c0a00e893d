/** In pixels. Space between bubbles, and between the lowest ones and anything at the axis. */
export const BUBBLE_SPACING = 6;
/** Minimum space between bubbles along the time axis. */
export const BUBBLE_GAP = 16;
/** Distance by which a bubble starts before its item. */
export const BUBBLE_OFFSET = 16;
export const BUBBLE_PADDING = 8;
export const BUBBLE_RADIUS = 6;
/** Large enough for a finger. */
export const MIN_BUBBLE_SIZE = 32;
/** Distance between a bubble and the ring that shows selection, hover or focus. */
export const RING_MARGIN = 2;
/** Space between the axis and the first bubbles, not counting bars. */
export const AXIS_SPACING = 20;
/** Maximum distance between the start of a bar and the line to its bubble. */
export const DURATION_FEELER_OFFSET = 10;
/** Difference in thickness between bars of successive levels. */
export const DURATION_LEVEL_SIZE = 10;
export const DURATION_SIZE = 17;
export const DURATION_RADIUS = 5;
/** Minimum length of a bubble that shows the duration. */
export const MIN_DURATION_EVENT = 12;
/** Space between such a bubble and a text that doesn't fit inside. */
export const CONTENT_BUBBLE_SPACING = 4;

/** Space between an image and the texts next to it. */
export const ITEM_CONTENT_SPACING = 8;
export const THUMBNAIL_SIZE = 32;
/** Maximum width of a text. Longer ones are truncated, but complete in the tooltip. */
export const MAX_TEXT_WIDTH = 220;

export const SERIES_LABEL_SPACING = 8;
export const SERIES_LABEL_PADDING = 4;

export const BORDER_WIDTH = 1;
/** Size of the overview across the time axis. */
export const OVERVIEW_SIZE = 56;
/** Space at both ends of a timeline with pages, where the neighboring ones are visible. */
export const NAV_BUTTON_WIDTH = 44;

/** In milliseconds. */
export const ANIMATION_DURATION = 250;

export const DURATION_COLORS: readonly string[] = [2, 6, 4, 5, 7, 1, 8, 3].map((index) => `var(--series-${index})`);
