export { KxSunburst, type KxSunburstElement, kxSunburst } from '../hierarchy/elements/kxSunburst.ts';
