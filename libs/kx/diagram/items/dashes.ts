import type { DashProps } from '../../plx/scene/stroke.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { LinkStroke } from '../diagramOptions.ts';

const NAMED: ReadonlyMap<string, string> = new Map([
  ['dash', '8,4'],
  ['dot', '2,3'],
  ['dashDot', '8,3,2,3'],
]);

const isTextOrNumber = (value: unknown): value is string | number =>
  typeof value === 'string' || typeof value === 'number';

/** Returns the dashes of a link's line. Undefined if it's solid. */
export function getDash(stroke: LinkStroke | undefined): DashProps | undefined {
  const {
    _type: name,
    strokeDasharray: ownDashes,
    strokeDashoffset: dashOffset,
  } = typeof stroke === 'string' ? { _type: stroke } : (stroke ?? {});
  const dashArray = isTextOrNumber(ownDashes) ? String(ownDashes) : NAMED.get(name ?? '');
  if (!dashArray) return undefined;
  return { dashArray, ...(isTextOrNumber(dashOffset) && { dashOffset }) };
}

/** Returns the dashes of the wider line that is drawn beneath a link. Each is one pixel longer at both ends. */
export function getUnderlayDash(stroke: LinkStroke | undefined): DashProps | undefined {
  const dash = getDash(stroke);
  if (!dash) return undefined;
  const lengths = (dash.dashArray ?? '').split(/[\s,]+/).map(Number);
  const evenLengths = lengths.length % 2 === 0 ? lengths : [...lengths, ...lengths];
  const widened = evenLengths.map((length, index) => (index % 2 === 0 ? length + 2 : Math.max(0, length - 2)));
  return { dashArray: widened.join(','), dashOffset: Number(dash.dashOffset ?? 0) + 1 };
}

/** Returns the CSS properties of a line's style, except for those of the dashes. */
export function getStrokeCss(stroke: LinkStroke | undefined): Css | undefined {
  if (!stroke || typeof stroke === 'string') return undefined;
  const { _type, strokeDasharray, strokeDashoffset, ...css } = stroke;
  return Object.keys(css).length > 0 ? css : undefined;
}
