import { ToolkitMath } from '../geom/math.ts';
import { ColorUtils } from './colorUtils.ts';
import { CSSColorUtils } from './cssColorUtils.ts';
import { CSSLinearGradient } from './cssGradient.ts';
import { splitOutsideBrackets } from './cssValues.ts';

const { TOP, TOP_LEFT, TOP_RIGHT, BOTTOM, BOTTOM_LEFT, BOTTOM_RIGHT, LEFT, RIGHT } = CSSLinearGradient;

/**
 * Angles by the side or corner where a gradient starts. The words of a corner are sorted, so that any order is found.
 */
const startAngles: ReadonlyMap<string, number> = new Map([
  ['top', TOP],
  ['left top', TOP_LEFT],
  ['right top', TOP_RIGHT],
  ['bottom', BOTTOM],
  ['bottom left', BOTTOM_LEFT],
  ['bottom right', BOTTOM_RIGHT],
  ['left', LEFT],
  ['right', RIGHT],
]);

const degreesPerUnit: Readonly<Record<string, number>> = {
  deg: 1,
  grad: 180 / 200,
  rad: 1 / ToolkitMath.RADS_PER_DEGREE,
  turn: 360,
};

/**
 * Returns the angle where the gradient starts, or undefined if the text isn't a direction. "90deg" starts at the
 * bottom, unlike in CSS.
 */
function parseDirection(text: string): number | undefined {
  const [, number, unit = ''] = /^(-?(?:\d+\.?\d*|\.\d+))(deg|grad|rad|turn)$/.exec(text) ?? [];
  if (number !== undefined) return Number(number) * (degreesPerUnit[unit] ?? 1);
  const isEnd = /^to\s/.test(text);
  const start = startAngles.get(text.replace(/^to\s/, '').trim().split(/\s+/).toSorted().join(' '));
  return start !== undefined && isEnd ? (start + 180) % 360 : start;
}

/**
 * Spaces stops without a position evenly between their neighbors. The first and the last one are at the ends by
 * default.
 */
function fillInPositions(positions: readonly (number | undefined)[]): readonly number[] {
  const knownStops = positions.flatMap((ratio, index) => (ratio === undefined ? [] : [{ ratio, index }]));
  const last = positions.length - 1;
  if (knownStops[0]?.index !== 0) knownStops.unshift({ ratio: 0, index: 0 });
  if (knownStops.at(-1)?.index !== last) knownStops.push({ ratio: 1, index: last });
  return positions.map((ratio, index) => {
    if (ratio !== undefined) return ratio;
    const after = knownStops.find((stop) => stop.index >= index);
    const before = knownStops.findLast((stop) => stop.index <= index);
    if (!before || !after || before === after) return before?.ratio ?? 0;
    const fraction = (index - before.index) / (after.index - before.index);
    return ToolkitMath.interpolateNumber(before.ratio, after.ratio, fraction);
  });
}

/**
 * Reads a linear gradient that starts with a direction. Returns undefined for other texts, which the browser may still
 * understand.
 */
function parseCSSGradient(text: string | undefined): CSSLinearGradient | undefined {
  const list = /^linear-gradient\((.*)\)$/s.exec(text?.trim() ?? '')?.[1];
  const [direction = '', ...stops] = splitOutsideBrackets(list ?? '', /,/);
  const angle = parseDirection(direction.toLowerCase());
  if (angle === undefined) return undefined;

  const colors: string[] = [];
  const positions: (number | undefined)[] = [];
  for (const stop of stops) {
    const count = colors.length;
    const rest = CSSColorUtils.parseLeadingColor(stop, colors);
    if (colors.length === count) continue;
    const percentage = /^\s*(\d+\.?\d*|\.\d+)%/.exec(rest)?.[1];
    positions.push(percentage === undefined ? undefined : Number(percentage) / 100);
  }
  const gradient = new CSSLinearGradient();
  gradient.setAngle(angle);
  // The opacity is stored separately. If the color also had it, it would apply twice.
  gradient.setColors(colors.map((color) => (ColorUtils.getAlpha(color) === 1 ? color : ColorUtils.getRGB(color))));
  gradient.setAlphas(colors.map(ColorUtils.getAlpha));
  gradient.setRatios(fillInPositions(positions));
  return gradient;
}

export const GradientParser = { parseCSSGradient } as const;
