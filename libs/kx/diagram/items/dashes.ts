import type { DashProps } from '../../plx/scene/stroke.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { LinkStroke } from '../diagramOptions.ts';

const NAMED: ReadonlyMap<string, string> = new Map([
  ['dash', '8,4'],
  ['dot', '2,3'],
  ['dashDot', '8,3,2,3'],
]);

const isGiven = (value: unknown): value is string | number => typeof value === 'string' || typeof value === 'number';

/** The gaps of a link's line. Undefined where it has none. */
export function getDash(stroke: LinkStroke | undefined): DashProps | undefined {
  const {
    _type: name,
    strokeDasharray: own,
    strokeDashoffset: dashOffset,
  } = typeof stroke === 'string' ? { _type: stroke } : (stroke ?? {});
  const dashArray = isGiven(own) ? String(own) : NAMED.get(name ?? '');
  if (!dashArray) return undefined;
  return { dashArray, ...(isGiven(dashOffset) && { dashOffset }) };
}

/** The same gaps for the wider line below: it shows a pixel more of each dash at either end. */
export function getUnderlayDash(stroke: LinkStroke | undefined): DashProps | undefined {
  const dash = getDash(stroke);
  if (!dash) return undefined;
  const lengths = (dash.dashArray ?? '').split(/[\s,]+/).map(Number);
  const even = lengths.length % 2 === 0 ? lengths : [...lengths, ...lengths];
  const widened = even.map((length, index) => (index % 2 === 0 ? length + 2 : Math.max(0, length - 2)));
  return { dashArray: widened.join(','), dashOffset: Number(dash.dashOffset ?? 0) + 1 };
}

/** What else the style of a line says. */
export function getStrokeCss(stroke: LinkStroke | undefined): Css | undefined {
  if (!stroke || typeof stroke === 'string') return undefined;
  const { _type, strokeDasharray, strokeDashoffset, ...css } = stroke;
  return Object.keys(css).length > 0 ? css : undefined;
}
