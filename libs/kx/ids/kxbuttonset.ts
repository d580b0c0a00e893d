export { Buttonset } from '../controls/buttonset/buttonset.ts';
export { ButtonsetMany, type ButtonsetManyOptions } from '../controls/buttonset/buttonsetMany.ts';
export { ButtonsetOne, type ButtonsetOneOptions } from '../controls/buttonset/buttonsetOne.ts';
