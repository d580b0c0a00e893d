/** All effects that a theme or an application can refer to by name. */
export { fadeIn, fadeOut, flipIn, flipOut, slideIn, slideOut, zoomIn, zoomOut } from './effects.ts';
export { collapse, expand } from './expand.ts';
export { ripple } from './ripple.ts';
