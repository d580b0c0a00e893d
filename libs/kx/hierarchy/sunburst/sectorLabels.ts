/*
 * Builds the text that is drawn on a sector, in coordinates whose origin is the center of the
 * sunburst. Both exported functions work out the free space from the sector's radii and angles,
 * create a centered label that ignores the pointer, and let TextUtils.fitText decide whether it
 * can be shown. A caller gets undefined when there is no room, and has to cope with a sector that
 * has no label.
 */
import { Matrix } from '../../plx/geom/matrix.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { calcAngle, calcPointOnArc, contains, containsAngle, normalize, type Sector } from './sector.ts';

export interface SectorText {
  readonly text: string;
  readonly style: CSSStyle;
  readonly textSize: number;
  readonly minLength: number;
}

const BUFFER = 6;

function createText(context: Context, { text, style }: SectorText, x: number, y: number): OutputText {
  const label = new OutputText(context, text, x, y);
  label.setCSSStyle(style);
  label.alignCenter();
  label.alignMiddle();
  label.setMouseEnabled(false);
  return label;
}

/** Creates a horizontal label, as wide as the sector is at its center. Undefined if the text doesn't fit. */
export function createHorizontal(
  context: Context,
  sector: Sector,
  content: SectorText,
  container: Container,
): OutputText | undefined {
  const { inner, outer, start, extent } = sector;
  // A full disc is labeled at its center, a ring sector at its middle radius and angle: radii 50
  // and 100 give 75.
  const { x, y } = inner === 0 ? { x: 0, y: 0 } : calcPointOnArc((inner + outer) / 2, start + extent / 2);
  const minHalfWidth = 0.75 * content.textSize;
  const isInside = (labelX: number) => containsAngle(sector, calcAngle(labelX, y));
  // Rejects sectors that are too narrow for even a short text before a label is created. The
  // center of the disc has no angle to test, so it is exempt.
  if (inner > 0 && !(isInside(x - minHalfWidth) && isInside(x + minHalfWidth))) return undefined;
  const label = createText(context, content, x, y);
  const { w, h } = label.getDimensions();
  const findEdge = (step: 1 | -1) => {
    let edge = x;
    // On sectors wider than half a turn, the search stops after the width of the text on each
    // side, which is more than a centered label needs.
    const maxDistance = extent > Math.PI ? w : Number.POSITIVE_INFINITY;
    // Both the top and the bottom of the text have to stay inside, because the edges of a sector
    // are slanted or curved.
    while (Math.abs(edge - x) < maxDistance && contains(sector, edge, y - h / 2) && contains(sector, edge, y + h / 2))
      edge += step;
    return edge - (step * BUFFER) / 2;
  };
  const [left, right] = [findEdge(-1), findEdge(1)];
  let width = 2 * Math.min(x - left, right - x);
  // Gives up centering if that makes room. With x = 0, left = -10, right = 30 and w = 36, the
  // centered width is 20, so the label moves to 10 and gets 40.
  if (width < w) {
    label.setX((left + right) / 2);
    width = right - left;
  }
  return TextUtils.fitText(label, width, h, container, content.minLength) ? label : undefined;
}

/** Creates a label along the radius, which is never upside down. Undefined if the text doesn't fit. */
export function createRotated(
  context: Context,
  { inner, outer, start, extent }: Sector,
  content: SectorText,
  halign: string | undefined,
  container: Container,
): OutputText | undefined {
  const innerRadius = Math.max(inner, 10);
  // The height is the arc a little outside the inner radius, where the sector is narrowest. Radii
  // 50 and 100 with an extent of 0.5 give a length of 44 and a height of 30.8.
  const [length, height] = [outer - innerRadius - BUFFER, extent * (innerRadius + BUFFER) * 1.1];
  if (height <= BUFFER) return undefined;
  const label = createText(context, content, 0, 0);
  if (!TextUtils.fitText(label, length, height, container)) return undefined;
  // Measured after fitting, so that the inset matches the text that is shown.
  const { w } = label.getDimensions();
  // The label is centered on its point, so half its width is needed to keep its end 4.5 pixels
  // from the edge.
  const inset = 0.75 * BUFFER + w / 2;
  const radius =
    halign === 'inner' ? innerRadius + inset : halign === 'outer' ? outer - inset : (innerRadius + outer) / 2;
  const angle = normalize(start + extent / 2);
  const { x, y } = calcPointOnArc(radius, angle);
  // On the left half, half a turn more keeps the text readable. Straight up and straight down are
  // left as they are.
  const isUpsideDown = angle > Math.PI / 2 && angle < 1.5 * Math.PI;
  label.setMatrix(new Matrix().rotate(isUpsideDown ? angle + Math.PI : angle).translate(x, y));
  return label;
}
