export { KxTreemap, type KxTreemapElement, kxTreemap } from '../treeview/elements/kxTreemap.ts';
