export { KxNBox, type KxNBoxElement, kxNBox } from '../nbox/elements/kxNBox.ts';
