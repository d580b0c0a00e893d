import type { LayoutBox, LayoutPoint } from '../layout/layoutItem.ts';

export interface Size {
  readonly w: number;
  readonly h: number;
}

/** Factors by which the overview stretches the distances between nodes, and the point that stays in place. */
export interface Stretch {
  readonly x: number;
  readonly y: number;
  readonly offset: LayoutPoint;
}

export const NO_STRETCH: Stretch = { x: 1, y: 1, offset: { x: 0, y: 0 } };

export interface OverviewAlignment {
  readonly halign?: string | undefined;
  readonly valign?: string | undefined;
  readonly padding: number;
  readonly isRightToLeft: boolean;
}

/** Returns the position of the overview's upper left corner in the diagram. */
export function getOverviewPosition(
  diagram: Size,
  overview: Size,
  { halign, valign, padding, isRightToLeft }: OverviewAlignment,
): LayoutPoint {
  const isRight = halign === 'right' || halign === (isRightToLeft ? 'start' : 'end');
  const getStart = (diagramLength: number, length: number, isCentered: boolean, isAtEnd: boolean) => {
    if (isCentered) return (diagramLength - length) / 2;
    return isAtEnd ? diagramLength - length - padding : padding;
  };
  return {
    x: getStart(diagram.w, overview.w, halign === 'center', isRight),
    y: getStart(diagram.h, overview.h, valign === 'middle', valign === 'bottom'),
  };
}

/** Spreads the nodes if the overview is wider or taller than the content. The nodes keep their own shapes. */
export function getStretch(content: Size, overview: Size, nodes: readonly LayoutBox[]): Stretch {
  const [contentRatio, overviewRatio] = [content.w / content.h, overview.w / overview.h];
  if (contentRatio === overviewRatio || nodes.length === 0) return NO_STRETCH;
  const isWide = overviewRatio > contentRatio;
  const centerOf = ({ x, y, w, h }: LayoutBox) => (isWide ? x + w / 2 : y + h / 2);
  const lengthOf = ({ w, h }: LayoutBox) => (isWide ? w : h);
  const sorted = nodes.toSorted((one, other) => centerOf(one) - centerOf(other));
  const [first, last] = [sorted[0], sorted.at(-1)];
  if (!first || !last || centerOf(first) === centerOf(last)) return NO_STRETCH;
  const extent = isWide ? (content.w * overviewRatio) / contentRatio : (content.h * contentRatio) / overviewRatio;
  const half = lengthOf(first) / 2;
  const factor = (extent - half - lengthOf(last) / 2) / (centerOf(last) - centerOf(first));
  return isWide ? { x: factor, y: 1, offset: { x: half, y: 0 } } : { x: 1, y: factor, offset: { x: 0, y: half } };
}

/**
 * Returns the scale of the overview. If `canvas` is given, the overview represents the whole canvas, with the margins
 * that the content has at the smallest zoom.
 */
export function getScale(
  bounds: Size,
  overview: Size,
  padding: number,
  canvas?: { readonly size: Size; readonly minZoom: number },
): number {
  let [w, h] = [overview.w - 2 * padding, overview.h - 2 * padding];
  if (canvas) {
    const { size, minZoom } = canvas;
    const margin = Math.max(0, Math.min(size.h - bounds.h * minZoom, size.w - bounds.w * minZoom) / 2);
    const scale = Math.min(w / size.w, h / size.h);
    w -= 2 * margin * scale;
    h -= 2 * margin * scale;
  }
  return Math.min(w / Math.max(bounds.w, 1), h / Math.max(bounds.h, 1));
}
