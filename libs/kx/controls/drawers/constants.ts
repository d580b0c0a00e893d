/** Edges at which drawers open. */
export const edges = ['start', 'end', 'bottom'] as const;

export type DrawerEdge = (typeof edges)[number];

/** Whether a drawer takes space beside the content, covers a part of it, or covers its full width. */
export type DrawerMode = 'reflow' | 'overlay' | 'full-overlay';

/** Minimum window width for drawers beside the content, in pixels. */
export const displayTypeChangeThreshold = 1024;

/** Below this window width, in pixels, drawers cover the full width of the content. */
export const fullWidthDrawerChangeThreshold = 600;
