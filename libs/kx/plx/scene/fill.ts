import type { GradientFill, LinearGradientFill } from './gradientFill.ts';
import type { PatternFill } from './patternFill.ts';
import type { SolidFill } from './solidFill.ts';

/** Fill of a shape. Fills never change, so shapes can share them. */
export type Fill = SolidFill | LinearGradientFill | PatternFill;

/** Fills that need an element in the drawing's definitions, to which shapes refer. */
export type DefinedFill = GradientFill | PatternFill;
