/** In pixels. Between bubbles, and between the lowest ones and what lies at the axis. */
export const BUBBLE_SPACING = 6;
/** Bubbles keep so far apart along the time. */
export const BUBBLE_GAP = 16;
/** How far a bubble reaches back over the beginning of its item. */
export const BUBBLE_OFFSET = 16;
export const BUBBLE_PADDING = 8;
export const BUBBLE_RADIUS = 6;
/** So that fingers find it. */
export const LEAST_BUBBLE_SIZE = 32;
/** Between a bubble and the ring around it that says that it is selected, hovered, or has the keyboard. */
export const RING_MARGIN = 2;
/** Between the first bubbles and the axis, bars not counted. */
export const AXIS_SPACING = 20;
/** How far into its bar the line of a bubble goes at most. */
export const DURATION_FEELER_OFFSET = 10;
/** By how much a bar is thicker than the one before it. */
export const DURATION_LEVEL_SIZE = 10;
export const DURATION_SIZE = 17;
export const DURATION_RADIUS = 5;
/** The shortest bubble that shows how long its item lasts. */
export const MIN_DURATION_EVENT = 12;
/** Between such a bubble and a text that has no room in it. */
export const CONTENT_BUBBLE_SPACING = 4;

/** Between a picture and the texts beside it. */
export const ITEM_CONTENT_SPACING = 8;
export const THUMBNAIL_SIZE = 32;
/** Longer texts are cut. They are whole in the tooltip. */
export const LONGEST_TEXT = 220;

export const SERIES_LABEL_SPACING = 8;
export const SERIES_LABEL_PADDING = 4;

export const BORDER_WIDTH = 1;
/** Of the strip that shows the whole range, across the time. */
export const OVERVIEW_SIZE = 56;
/** Kept free at both ends where the user turns pages. The neighbouring pages can be seen there. */
export const NAV_BUTTON_WIDTH = 44;

/** In milliseconds. */
export const ANIMATION_DURATION = 250;

export const DURATION_COLORS: readonly string[] = [2, 6, 4, 5, 7, 1, 8, 3].map((index) => `var(--series-${index})`);
