export { DomScroller as default, DomScroller } from '../collections/loading/domScroller.ts';
