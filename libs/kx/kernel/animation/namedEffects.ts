/** All that a theme or an application can name. */
export { fadeIn, fadeOut, flipIn, flipOut, slideIn, slideOut, zoomIn, zoomOut } from './effects.ts';
export { collapse, expand } from './expand.ts';
export { ripple } from './ripple.ts';
