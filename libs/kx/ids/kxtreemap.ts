export { KxTreemap, type KxTreemapElement, kxTreemap } from '../hierarchy/elements/kxTreemap.ts';
