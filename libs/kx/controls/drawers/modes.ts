import { type DrawerMode, displayTypeChangeThreshold, fullWidthDrawerChangeThreshold } from './constants.ts';

/** How drawers are displayed that leave it to the width of the window. */
export function getViewportMode(width: number): DrawerMode {
  if (width >= displayTypeChangeThreshold) return 'reflow';
  return width >= fullWidthDrawerChangeThreshold ? 'overlay' : 'full-overlay';
}

export function resolveMode(display: 'auto' | 'reflow' | 'overlay', viewport: DrawerMode): DrawerMode {
  if (display === 'auto') return viewport;
  return display === 'overlay' && viewport === 'full-overlay' ? 'full-overlay' : display;
}
