export { KxSunburst, type KxSunburstElement, kxSunburst } from '../treeview/elements/kxSunburst.ts';
