export type { TimeComponentScale } from '../time/scales.ts';
