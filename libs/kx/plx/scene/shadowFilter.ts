import { Rectangle } from '../geom/rectangle.ts';
import type { Shadow } from './shadow.ts';
import { createElement, createWith } from './svgElements.ts';

/** Properties of the node for which a filter is created. */
export interface ShadowedNode {
  /** Box of the node in its own coordinates, without the stroke. Undefined if it can't be measured. */
  readonly box: Rectangle | undefined;
  /** Scale of the node's transform. Shadows use the parent's coordinates. */
  readonly scale: readonly [x: number, y: number];
  readonly strokeWidth: number | undefined;
  /** Whether only a stroke is visible. */
  readonly isStrokeOnly: boolean;
}

/** Default region of filters in browsers, in percent of the node's box. */
const DEFAULT_REGION = new Rectangle(-10, -10, 120, 120);

/** Returns the region that contains all shadows of a node, in percent of its box. */
function shadowRegion(
  shadows: readonly Shadow[],
  { box, scale, strokeWidth = 0, isStrokeOnly }: ShadowedNode,
): Rectangle {
  const region = DEFAULT_REGION.clone();
  const [width, height] = [(box?.w ?? 0) * Math.abs(scale[0]), (box?.h ?? 0) * Math.abs(scale[1])];
  const toPercent = (length: number, size: number) => (Math.max(0, length) / size) * 100;
  for (const { dx, dy, stdDeviation } of shadows) {
    if (box) {
      const spread = 2 * stdDeviation;
      const [left, right] = [toPercent(spread - dx, width), toPercent(spread + dx, width)];
      const [top, bottom] = [toPercent(spread - dy, height), toPercent(spread + dy, height)];
      region.x = Math.min(region.x, -left);
      region.y = Math.min(region.y, -top);
      region.w = Math.max(region.w, 100 + left + right);
      region.h = Math.max(region.h, 100 + top + bottom);
    }
    if (isStrokeOnly && strokeWidth > 1) {
      region.h += strokeWidth;
      region.y -= strokeWidth;
    }
  }
  return region;
}

/**
 * Returns the region in pixels. Used for horizontal and vertical lines, because percentages don't work if the box has
 * no width or no height.
 */
function lineRegion(box: Rectangle, strokeWidth = 10): Rectangle {
  const region = box.clone();
  if (box.h === 0) {
    region.y -= strokeWidth;
    region.h = 2 * strokeWidth;
  }
  if (box.w === 0) {
    region.x -= strokeWidth;
    region.w = 2 * strokeWidth;
  }
  return region;
}

export function createShadowFilter(id: string, shadows: readonly Shadow[], node: ShadowedNode): SVGFilterElement {
  const filter = createElement('filter', id);
  const { box } = node;
  if (box && (box.w === 0 || box.h === 0)) {
    const { x, y, w, h } = lineRegion(box, node.strokeWidth);
    for (const [name, value] of Object.entries({ x, y, width: w, height: h })) filter.setAttribute(name, String(value));
    filter.setAttribute('filterUnits', 'userSpaceOnUse');
  } else {
    const { x, y, w, h } = shadowRegion(shadows, node);
    const regionSides = [
      ['x', x, DEFAULT_REGION.x],
      ['y', y, DEFAULT_REGION.y],
      ['width', w, DEFAULT_REGION.w],
      ['height', h, DEFAULT_REGION.h],
    ] as const;
    for (const [name, value, defaultValue] of regionSides) {
      if (value !== defaultValue && Number.isFinite(value)) filter.setAttribute(name, `${value}%`);
    }
  }
  for (const { dx, dy, stdDeviation, floodColor } of shadows) {
    filter.append(createWith('feDropShadow', { dx, dy, stdDeviation, 'flood-color': floodColor }));
  }
  return filter;
}
