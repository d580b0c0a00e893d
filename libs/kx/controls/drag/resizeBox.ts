export interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

export interface SizeLimits {
  readonly minWidth: number;
  readonly minHeight: number;
  /** Infinity means no limit. */
  readonly maxWidth: number;
  readonly maxHeight: number;
}

export const directions = ['n', 'e', 's', 'w', 'se', 'sw', 'ne', 'nw'] as const;

/** The pulled edge or corner, as a compass point. */
export type ResizeDirection = (typeof directions)[number];

/** The minimum has priority over the other limits. */
const limit = (size: number, min: number, max: number, available: number) =>
  Math.max(min, Math.min(size, max, available));

/**
 * Returns the box after one of its edges or corners was pulled. The box stays in the area, and its other edges don't
 * move.
 */
export function resizeBox(
  { left, top, width, height }: Box,
  direction: ResizeDirection,
  pull: { readonly x: number; readonly y: number },
  { minWidth, minHeight, maxWidth, maxHeight }: SizeLimits,
  area: Box,
): Box {
  const [right, bottom] = [left + width, top + height];
  const [hasWest, hasNorth] = [direction.includes('w'), direction.includes('n')];
  let [newWidth, newHeight] = [width, height];
  if (hasWest) newWidth = limit(width - pull.x, minWidth, maxWidth, right - area.left);
  else if (direction.includes('e')) newWidth = limit(width + pull.x, minWidth, maxWidth, area.left + area.width - left);
  if (hasNorth) newHeight = limit(height - pull.y, minHeight, maxHeight, bottom - area.top);
  else if (direction.includes('s')) {
    newHeight = limit(height + pull.y, minHeight, maxHeight, area.top + area.height - top);
  }
  return {
    left: hasWest ? right - newWidth : left,
    top: hasNorth ? bottom - newHeight : top,
    width: newWidth,
    height: newHeight,
  };
}

/** Returns the box after it was moved within the area. */
export function moveBox(box: Box, by: { readonly x: number; readonly y: number }, area: Box): Box {
  const clamp = (start: number, size: number, areaStart: number, areaSize: number) =>
    Math.max(areaStart, Math.min(start, areaStart + areaSize - size));
  return {
    ...box,
    left: clamp(box.left + by.x, box.width, area.left, area.width),
    top: clamp(box.top + by.y, box.height, area.top, area.height),
  };
}
