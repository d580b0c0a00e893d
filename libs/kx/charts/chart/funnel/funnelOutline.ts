import { Rectangle } from '../../../plx/geom/rectangle.ts';

/**
 * Size of a funnel, which is drawn horizontally. Its wide end is on the left, or on the right in right-to-left
 * languages.
 */
export interface FunnelGeometry {
  readonly funnelWidth: number;
  readonly funnelHeight: number;
  readonly gap: number;
  readonly isRightToLeft: boolean;
}

export interface FunnelSliceParams {
  readonly startPercent: number;
  readonly valuePercent: number;
  /** Undefined for a slice without a target. */
  readonly fillPercent: number | undefined;
  /** From 0 (flat) to 1 (round). */
  readonly ratio3d: number;
}

export interface FunnelOutline {
  readonly slice: string;
  readonly bar: string | undefined;
  /** Space for the label. Its text runs along the funnel's height. */
  readonly sliceBounds: Rectangle;
  readonly barBounds: Rectangle;
}

/** Breadth of the narrow end, relative to the wide end. */
const _FUNNEL_RATIO = 0.38;
/** How far the sides are bent inwards. */
const BEND = 0.093;
/** Maximum breadth relative to the length. A wider funnel would look like a bowl. */
const MAX_BREADTH = 1.75;
const _FUNNEL_3D_WIDTH_RATIO = 0.08;
const TOLERANCE = 1e-9;

const breadthAt = (share: number) => 1 - (1 - _FUNNEL_RATIO) * share - BEND * share * (1 - share);
const slopeAt = (share: number) => -(1 - _FUNNEL_RATIO) - BEND * (1 - 2 * share);

export function getFunnelOutline(geometry: FunnelGeometry, params: FunnelSliceParams): FunnelOutline {
  const { funnelWidth, funnelHeight, gap, isRightToLeft } = geometry;
  const { startPercent, valuePercent, fillPercent, ratio3d } = params;
  const breadth = Math.min(funnelHeight, MAX_BREADTH * funnelWidth);
  const bulge = ratio3d * _FUNNEL_3D_WIDTH_RATIO * funnelWidth;
  const length = Math.max(1, funnelWidth - bulge * _FUNNEL_RATIO);
  const endPercent = startPercent + valuePercent;
  // Thin slices keep half of their length.
  const margin = Math.min(gap, (valuePercent * length) / 2) / 2 / length;
  const start = startPercent > TOLERANCE ? startPercent + margin : 0;
  const end = endPercent < 1 - TOLERANCE ? endPercent - margin : 1;

  const x = (share: number, offset = 0) => {
    const distance = share * length + offset;
    return isRightToLeft ? funnelWidth - distance : distance;
  };
  // `part` is the position across the funnel, from 0 at its lower edge to 1 at its upper edge.
  const y = (share: number, part: number) => funnelHeight / 2 + (0.5 - part) * breadth * breadthAt(share);
  const sideTo = (share: number, part: number) => {
    const bend = y(start, part) + ((0.5 - part) * breadth * slopeAt(start) * (end - start)) / 2;
    return `Q${x((start + end) / 2)} ${bend} ${x(share)} ${y(share, part)}`;
  };
  const endTo = (share: number, from: number, to: number) => {
    const depth = 2 * bulge * breadthAt(share) * Math.abs(from - to);
    return `Q${x(share, depth)} ${(y(share, from) + y(share, to)) / 2} ${x(share)} ${y(share, to)}`;
  };
  const draw = (part: number) =>
    `M${x(start)} ${y(start, part)}${sideTo(end, part)}${endTo(end, part, 0)}${sideTo(start, 0)}${endTo(start, 0, part)}Z`;

  // A label may extend beyond the narrow end of its slice, but not beyond the sides at its own height.
  const labelShare = start + (end - start) * 0.75;
  const depth = bulge * breadthAt(labelShare);
  const [left, width] = [Math.min(x(start, depth), x(end, depth)), (end - start) * length];
  const boundsOf = (part: number) =>
    new Rectangle(left, y(labelShare, part), width, y(labelShare, 0) - y(labelShare, part));
  const filledPart = fillPercent === undefined ? 1 : Math.min(1, Math.max(0, fillPercent));
  return {
    slice: draw(1),
    bar: fillPercent === undefined ? undefined : draw(filledPart),
    sliceBounds: boundsOf(1),
    barBounds: boundsOf(filledPart),
  };
}
