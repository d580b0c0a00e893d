import { PathUtils } from '../../../plx/geom/pathUtils.ts';

/** `x` and `y` are measured from the left and the top. */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** Thickness of the top and the legs of a bracket. */
const BRACKET_THICKNESS = 5;

/** Uses the first radius for all corners, even if the style sheet sets several. */
const getRadius = (radius: string, max: number) => Math.min(Number.parseFloat(radius) || 0, max);

/** Returns a diamond in the middle of a box without width. The diamond is as wide as the box is high. */
export function getDiamond({ x, y, h }: Box, radius: string): string {
  const half = h / 2;
  const cornerRadius = getRadius(radius, h / (2 * Math.SQRT2));
  const offset = cornerRadius / Math.SQRT2;
  // Clockwise from the top, with an arc at each corner.
  const corners = [
    [x, y, 1, 1],
    [x + half, y + half, -1, 1],
    [x, y + h, -1, -1],
    [x - half, y + half, 1, -1],
  ] as const;
  const points = corners.map(([cornerX, cornerY, turnX, turnY], index) => {
    const isUpright = index % 2 === 0;
    const from = isUpright
      ? [cornerX - turnX * offset, cornerY + turnY * offset]
      : [cornerX + turnX * offset, cornerY - turnY * offset];
    const to = [cornerX + turnX * offset, cornerY + turnY * offset];
    const line = `${index === 0 ? 'M' : 'L'}${from.join()}`;
    return offset > 0 ? `${line}A${cornerRadius},${cornerRadius},0,0,1,${to.join()}` : line;
  });
  return `${points.join('')}Z`;
}

/**
 * Returns a horizontal line with a leg at each end, for a task that sums up others. Undefined for short tasks, which
 * are filled instead.
 */
function getBracket({ x, y, w, h }: Box, radius: string): string | undefined {
  const thickness = BRACKET_THICKNESS;
  if (w <= 2 * thickness) return undefined;
  const outer = getRadius(radius, Math.min(w, h));
  const inner = Math.max(0, outer - thickness);
  const arc = (size: number, isOuter: boolean, toX: number, toY: number) =>
    size > 0 ? `A${size},${size},0,0,${isOuter ? 1 : 0},${toX},${toY}` : '';
  const [right, bottom] = [x + w, y + h];
  return [
    `M${x},${bottom}V${y + outer}`,
    arc(outer, true, x + outer, y),
    `H${right - outer}`,
    arc(outer, true, right, y + outer),
    `V${bottom}H${right - thickness}V${y + thickness + inner}`,
    arc(inner, false, right - thickness - inner, y + thickness),
    `H${x + thickness + inner}`,
    arc(inner, false, x + thickness, y + thickness + inner),
    `V${bottom}Z`,
  ].join('');
}

export type Outline = 'bar' | 'diamond' | 'bracket';

/** Returns path data. The radius is in CSS syntax. */
export function getOutline(outline: Outline, box: Box, radius: string): string {
  const { x, y, w, h } = box;
  if (outline === 'diamond' && w === 0) return getDiamond(box, radius);
  const bracket = outline === 'bracket' ? getBracket(box, radius) : undefined;
  if (bracket) return bracket;
  if (Number.parseFloat(radius) === 0 && !radius.includes(' ')) return `M${x},${y}h${w}v${h}h${-w}Z`;
  return PathUtils.rectangleWithBorderRadius(x, y, w, h, radius, Math.min(w, h), '0');
}
