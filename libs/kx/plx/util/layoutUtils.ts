import type { Rectangle } from '../geom/rectangle.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Agent } from './agent.ts';

/** Converts "start" and "end" to "left" or "right". */
function sideOf(side: string, node: Displayable): string {
  if (side !== 'start' && side !== 'end') return side;
  return (side === 'start') === Agent.isRightToLeft(node.getCtx()) ? 'right' : 'left';
}

/** Places a node of this size in the middle of one side of the room, and reduces the room accordingly. */
function position(
  room: Rectangle,
  side: string,
  node: Displayable | undefined,
  width: number,
  height: number,
  gap = 0,
): void {
  if (!node) return;
  const { x, y, w, h } = room;
  const space = width * height > 0 ? gap : 0;
  switch (sideOf(side, node)) {
    case 'top':
      node.setTranslate(x + (w - width) / 2, y);
      room.y += height + space;
      room.h -= height + space;
      break;
    case 'bottom':
      node.setTranslate(x + (w - width) / 2, y + h - height);
      room.h -= height + space;
      break;
    case 'left':
      node.setTranslate(x, y + (h - height) / 2);
      room.x += width + space;
      room.w -= width + space;
      break;
    case 'right':
      node.setTranslate(x + w - width, y + (h - height) / 2);
      room.w -= width + space;
      break;
  }
}

/** Aligns a node of this width, such as a title, with one side or the center of the room. */
function align(
  room: Rectangle,
  side: string,
  node: (Displayable & { setX(x: number): unknown }) | undefined,
  width: number,
): void {
  if (!node) return;
  const free = room.w - width;
  const at = sideOf(side, node);
  if (at === 'left') node.setX(room.x);
  else if (at === 'center') node.setX(room.x + free / 2);
  else if (at === 'right') node.setX(room.x + free);
}

/**
 * Returns the size of a bubble whose area represents the value. If the values differ less than the possible areas,
 * areas are proportional to values. Otherwise, they use the whole range of sizes.
 */
function getBubbleSize(value: number, minValue: number, maxValue: number, minSize: number, maxSize: number): number {
  if (value <= 0) return 0;
  const [minArea, maxArea] = [minSize ** 2, maxSize ** 2];
  if (minValue > 0 && maxValue / minValue < maxArea / minArea) {
    return Math.sqrt((value / Math.sqrt(minValue * maxValue)) * minSize * maxSize);
  }
  return Math.sqrt(minArea + ((value - minValue) / (maxValue - minValue)) * (maxArea - minArea));
}

export const LayoutUtils = { position, align, getBubbleSize } as const;
