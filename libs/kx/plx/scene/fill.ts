import type { GradientFill, LinearGradientFill } from './gradientFill.ts';
import type { PatternFill } from './patternFill.ts';
import type { SolidFill } from './solidFill.ts';

/** What a shape is filled with. Fills never change, so that many shapes can share one. */
export type Fill = SolidFill | LinearGradientFill | PatternFill;

/** Fills that shapes refer to, and that stand among the definitions of a drawing. */
export type DefinedFill = GradientFill | PatternFill;
