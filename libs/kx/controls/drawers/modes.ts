/*
 * Derives a drawer's mode from the window's width and the display that is asked for.
 */
import { type DrawerMode, displayTypeChangeThreshold, fullWidthDrawerChangeThreshold } from './constants.ts';

/** Returns the mode of drawers with the display "auto". */
export function getViewportMode(width: number): DrawerMode {
  if (width >= displayTypeChangeThreshold) return 'reflow';
  return width >= fullWidthDrawerChangeThreshold ? 'overlay' : 'full-overlay';
}

export function resolveMode(display: 'auto' | 'reflow' | 'overlay', viewport: DrawerMode): DrawerMode {
  if (display === 'auto') return viewport;
  // In a narrow window 'overlay' becomes 'full-overlay', while 'reflow' stays as it is.
  return display === 'overlay' && viewport === 'full-overlay' ? 'full-overlay' : display;
}
