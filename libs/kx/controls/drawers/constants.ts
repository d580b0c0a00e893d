/** The edges from which drawers come. */
export const edges = ['start', 'end', 'bottom'] as const;

export type DrawerEdge = (typeof edges)[number];

/** A drawer takes room beside the content, lies over it, or covers it in its whole width. */
export type DrawerMode = 'reflow' | 'overlay' | 'full-overlay';

/** From this width of the window on, in pixels, there is room for drawers beside the content. */
export const displayTypeChangeThreshold = 1024;

/** Below this width, drawers cover the content. */
export const fullWidthDrawerChangeThreshold = 600;
