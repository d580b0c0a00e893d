import { pairsOf } from './pairs.ts';

// Each function returns one absolute command. Commands can be joined without a separator.

export const moveTo = (x: number, y: number): string => `M${x} ${y}`;

export const lineTo = (x: number, y: number): string => `L${x} ${y}`;

export const horizontalLineTo = (x: number): string => `H${x}`;

export const verticalLineTo = (y: number): string => `V${y}`;

export const cubicTo = (x1: number, y1: number, x2: number, y2: number, x: number, y: number): string =>
  `C${x1} ${y1} ${x2} ${y2} ${x} ${y}`;

/** `extent` is the angle of the arc in radians. `sweep` is 1 for clockwise. */
export const arcTo = (rx: number, ry: number, extent: number, sweep: number, x: number, y: number): string =>
  `A${rx} ${ry} 0 ${extent > Math.PI ? 1 : 0} ${sweep} ${x} ${y}`;

export const closePath = (): string => 'Z';

/**
 * Connects the points x0, y0, x1, y1 and so on. With `isConnected`, starts with a line from the current position of the
 * path.
 */
export function polyline(points: readonly number[], isConnected = false): string {
  return pairsOf(points)
    .map(([x, y], index) => (index === 0 && !isConnected ? moveTo(x, y) : lineTo(x, y)))
    .join('');
}
