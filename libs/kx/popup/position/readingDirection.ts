import type { Alignment } from './types.ts';

interface Aligned {
  readonly my?: Alignment | null | undefined;
  readonly at?: Alignment | null | undefined;
}

/** Texts that depend on the reading direction, with their replacements for left-to-right and right-to-left. */
const replacements = [
  ['start', 'left', 'right'],
  ['end', 'right', 'left'],
  ['<', '-', '+'],
  ['>', '+', '-'],
] as const;

function resolveText(text: string, isRtl: boolean): string {
  return replacements.reduce((resolved, [word, ltr, rtl]) => resolved.replace(word, isRtl ? rtl : ltr), text);
}

function resolve(alignment: Alignment, isRtl: boolean): Alignment {
  if (typeof alignment === 'string') return resolveText(alignment, isRtl);
  const texts = Object.entries(alignment).map(([name, text]) => [name, resolveText(text, isRtl)] as const);
  return Object.fromEntries(texts);
}

/** Returns a copy of a position with left and right instead of "start" and "end". */
export function normalizeHorizontalAlignment<Position extends Aligned>(position: Position, isRtl: boolean): Position {
  const { my, at } = position;
  return { ...position, ...(my && { my: resolve(my, isRtl) }), ...(at && { at: resolve(at, isRtl) }) };
}
