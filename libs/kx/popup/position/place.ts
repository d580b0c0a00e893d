/*
 * Calculates where a popup goes from measured boxes and alignment texts. Each axis is handled
 * separately by the same steps: align a point of the popup with a point of the target, then let
 * the collision rule correct the result. The target's side is derived last, from the corrected
 * position, so it also holds for a popup that was flipped or pushed.
 */
import { type AxisPoint, offsetIn, readAlignment } from './alignment.ts';
import { type Axis, avoidCollision } from './collision.ts';
import type { Box, PositionFeedback } from './types.ts';

/** Area in which popups must stay, in pixels of the page. */
export interface Area extends Box {
  /** Scroll position of the area's own content. 0 for the window. */
  readonly scrollLeft: number;
  readonly scrollTop: number;
  /** Widths of the visible scroll bars, or 0. */
  readonly verticalBar: number;
  readonly horizontalBar: number;
}

export interface PopupSize {
  readonly width: number;
  readonly height: number;
  /**
   * Not part of the width and height above, but added to the room the popup needs.
   */
  readonly margins: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number };
}

export interface Request {
  readonly my?: string;
  readonly at?: string;
  readonly collision?: string;
}

export type Placement = Pick<PositionFeedback, 'horizontal' | 'vertical' | 'important'> & {
  readonly left: number;
  readonly top: number;
};

/**
 * Share of a box's length that lies before its aligned point, for both axes.
 */
const fractions = { near: 0, center: 0.5, far: 1 };

function placeAlong(
  start: number,
  my: AxisPoint,
  at: AxisPoint,
  rule: string,
  axis: Omit<Axis, 'my' | 'at' | 'offset'>,
): number {
  const { targetSize, size } = axis;
  // Percentages refer to the box they are written for: 25% in `at` is 10 pixels for a target 40
  // high.
  const offset = offsetIn(targetSize, at) + offsetIn(size, my);
  // For a target at 100 that is 80 wide, a centered popup of 200 at its right end starts at 100 +
  // 80 - 100 = 80.
  const position = start + targetSize * fractions[at.side] - size * fractions[my.side] + offset;
  return avoidCollision(rule, position, { ...axis, my: my.side, at: at.side, offset });
}

/** Calculates the position of a popup beside its target. */
export function place(request: Request, target: Box, popup: PopupSize, area: Area): Placement {
  const [myHorizontal, myVertical] = readAlignment(request.my);
  const [atHorizontal, atVertical] = readAlignment(request.at);
  // A single word applies to both axes, while "none fit" sets them separately.
  const [horizontalRule = 'flip', verticalRule = horizontalRule] = (request.collision ?? 'flip').split(' ');
  const { margins } = popup;
  // The vertical bar takes away width, so it counts here, and the horizontal bar counts below.
  const left = placeAlong(target.left, myHorizontal, atHorizontal, horizontalRule, {
    targetSize: target.width,
    size: popup.width,
    nearMargin: margins.left,
    collisionSize: popup.width + margins.left + margins.right + area.verticalBar,
    area: { near: area.left, size: area.width, scrolledNear: area.left + area.scrollLeft },
    isVertical: false,
  });
  const top = placeAlong(target.top, myVertical, atVertical, verticalRule, {
    targetSize: target.height,
    size: popup.height,
    nearMargin: margins.top,
    collisionSize: popup.height + margins.top + margins.bottom + area.horizontalBar,
    area: { near: area.top, size: area.height, scrolledNear: area.top + area.scrollTop },
    isVertical: true,
  });
  return { left, top, ...findTargetSide(target, { left, top, width: popup.width, height: popup.height }) };
}

/** Returns the side of a popup on which its target is. */
function findTargetSide(target: Box, popup: Box): Pick<PositionFeedback, 'horizontal' | 'vertical' | 'important'> {
  // Distances between the near edges, and then between the far edges. Negative means that the
  // target's edge lies before the popup's.
  const left = target.left - popup.left;
  const right = left + target.width - popup.width;
  const top = target.top - popup.top;
  const bottom = top + target.height - popup.height;
  // The sum is twice the distance between the two centers, so the popup's center must lie within
  // the target.
  const isCenteredHorizontally = target.width < popup.width && Math.abs(left + right) < target.width;
  const isCenteredVertically = target.height < popup.height && Math.abs(top + bottom) < target.height;
  const farthest = (one: number, other: number) => Math.max(Math.abs(one), Math.abs(other));
  let horizontal: PositionFeedback['horizontal'] = 'center';
  if (!isCenteredHorizontally && right < 0) horizontal = 'left';
  else if (!isCenteredHorizontally && left > 0) horizontal = 'right';
  let vertical: PositionFeedback['vertical'] = 'middle';
  if (!isCenteredVertically && bottom < 0) vertical = 'top';
  else if (!isCenteredVertically && top > 0) vertical = 'bottom';
  // A tie counts as vertical.
  return { horizontal, vertical, important: farthest(left, right) > farthest(top, bottom) ? 'horizontal' : 'vertical' };
}
