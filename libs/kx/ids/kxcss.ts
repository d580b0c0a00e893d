export { isExcluded, load, makeRegExp, normalize } from '../kernel/styleLoader.ts';
