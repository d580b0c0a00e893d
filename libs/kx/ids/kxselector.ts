export { Selector } from '../collections/selector/selector.ts';
