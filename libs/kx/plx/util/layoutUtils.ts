import type { Rectangle } from '../geom/rectangle.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Agent } from './agent.ts';

/** Converts "start" and "end" to "left" or "right". */
function sideOf(side: string, node: Displayable): string {
  if (side !== 'start' && side !== 'end') return side;
  return (side === 'start') === Agent.isRightToLeft(node.getCtx()) ? 'right' : 'left';
}

/** Places a node of this size in the middle of one side of the free space, and reduces the space accordingly. */
function position(
  freeSpace: Rectangle,
  side: string,
  node: Displayable | undefined,
  width: number,
  height: number,
  gap = 0,
): void {
  if (!node) return;
  const { x, y, w, h } = freeSpace;
  const usedGap = width * height > 0 ? gap : 0;
  switch (sideOf(side, node)) {
    case 'top':
      node.setTranslate(x + (w - width) / 2, y);
      freeSpace.y += height + usedGap;
      freeSpace.h -= height + usedGap;
      break;
    case 'bottom':
      node.setTranslate(x + (w - width) / 2, y + h - height);
      freeSpace.h -= height + usedGap;
      break;
    case 'left':
      node.setTranslate(x, y + (h - height) / 2);
      freeSpace.x += width + usedGap;
      freeSpace.w -= width + usedGap;
      break;
    case 'right':
      node.setTranslate(x + w - width, y + (h - height) / 2);
      freeSpace.w -= width + usedGap;
      break;
  }
}

/** Aligns a node of this width, such as a title, with one side or the center of the free space. */
function align(
  freeSpace: Rectangle,
  side: string,
  node: (Displayable & { setX(x: number): unknown }) | undefined,
  width: number,
): void {
  if (!node) return;
  const remainingWidth = freeSpace.w - width;
  const alignment = sideOf(side, node);
  if (alignment === 'left') node.setX(freeSpace.x);
  else if (alignment === 'center') node.setX(freeSpace.x + remainingWidth / 2);
  else if (alignment === 'right') node.setX(freeSpace.x + remainingWidth);
}

/**
 * Returns the size of a bubble whose area represents the value. Areas are proportional to values if the range of sizes
 * allows it. If not, the bubbles use the whole range.
 */
function getBubbleSize(value: number, minValue: number, maxValue: number, minSize: number, maxSize: number): number {
  if (value <= 0) return 0;
  const [minArea, maxArea] = [minSize ** 2, maxSize ** 2];
  if (minValue === maxValue || (minValue > 0 && maxValue / minValue < maxArea / minArea)) {
    return Math.sqrt((value / Math.sqrt(minValue * maxValue)) * minSize * maxSize);
  }
  return Math.sqrt(minArea + ((value - minValue) / (maxValue - minValue)) * (maxArea - minArea));
}

export const LayoutUtils = { position, align, getBubbleSize } as const;
