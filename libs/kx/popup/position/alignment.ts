/**
 * Position of a point along one axis of a box: at the left or top end, in the middle, or at the right or bottom end.
 */
export type Side = 'near' | 'center' | 'far';

export interface AxisPoint {
  readonly side: Side;
  /** In pixels, or as a percentage of the box. */
  readonly offset: number;
  readonly isPercentage: boolean;
}

const horizontals = new Map<string, Side>([
  ['left', 'near'],
  ['center', 'center'],
  ['right', 'far'],
]);

const verticals = new Map<string, Side>([
  ['top', 'near'],
  ['center', 'center'],
  ['bottom', 'far'],
]);

const wordOf = (part: string) => /^[a-z]+/.exec(part)?.[0] ?? '';

function readPart(part: string, sides: ReadonlyMap<string, Side>): AxisPoint {
  const [, offset, percent] = /([+-]\d+(?:\.\d+)?)(%?)/.exec(part) ?? [];
  return { side: sides.get(wordOf(part)) ?? 'center', offset: Number(offset ?? 0), isPercentage: percent === '%' };
}

/** Parses an alignment such as "left+10 bottom". A missing direction is centered. */
export function readAlignment(text = ''): readonly [horizontal: AxisPoint, vertical: AxisPoint] {
  const [first = '', second] = text.trim().split(/\s+/);
  if (second !== undefined) return [readPart(first, horizontals), readPart(second, verticals)];
  const word = wordOf(first);
  return [
    readPart(horizontals.has(word) ? first : '', horizontals),
    readPart(!horizontals.has(word) && verticals.has(word) ? first : '', verticals),
  ];
}

export function offsetIn(size: number, { offset, isPercentage }: AxisPoint): number {
  return isPercentage ? (size * offset) / 100 : offset;
}
