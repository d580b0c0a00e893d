/*
 * Draws the separators of a nested axis from the label levels and borders that its info has
 * already computed, and adds them to the axis as children. It goes inward from the outermost
 * labeled level and leaves out the innermost labeled one.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Line } from '../../plx/shapes/line.ts';
import type { Axis } from './axis.ts';
import type { AxisInfo } from './axisInfo.ts';
import { GroupAxisInfo } from './groupAxisInfo.ts';
import { getLevelDepth, measureIn } from './tickLabels.ts';

/** Renders lines between groups that contain others, from the plot area to the outer end of their labels. */
export function renderGroupSeparators(axis: Axis, info: AxisInfo, bounds: Rectangle, levelGap: number): void {
  const { groupSeparators, position } = axis.getOptions();
  if (!(info instanceof GroupAxisInfo) || info.getNumLevels() < 2 || groupSeparators?.rendered === 'off') return;
  if (position === 'tangential') return;
  const isFlat = info.isHorizontal();
  const measure = measureIn(axis.getCtx());
  const stroke = new Stroke(groupSeparators?.color ?? 'currentColor', 1, 1);
  const direction = position === 'top' || position === 'left' ? -1 : 1;
  // Lines start at the side of the bounds that faces the plot area: for an axis on top, they run
  // upward from the bottom side.
  const edge = isFlat
    ? bounds.y + (position === 'top' ? bounds.h : 0)
    : bounds.x + (position === 'left' ? bounds.w : 0);
  const drawnCoords = new Set<number>();
  const depths = info.getLabelLevels().map((level) => getLevelDepth(level, isFlat, measure));
  // Starts with the outer groups: their borders are also borders of inner groups, but need longer lines.
  for (let level = depths.length - 1; level > 0; level--) {
    // Sums the depths from the innermost level to this one, with gaps only in between: 20 and 15
    // with a gap of 5 give 40.
    const depth = depths.slice(0, level + 1).reduce((sum, each) => sum + each + levelGap, -levelGap);
    // Label levels start with the innermost, but getBorders counts from the outermost, so the
    // index is reversed.
    for (const coord of info.getBorders(depths.length - 1 - level)) {
      if (drawnCoords.has(coord)) continue;
      drawnCoords.add(coord);
      const end = edge + direction * depth;
      const line = isFlat
        ? new Line(axis.getCtx(), coord, edge, coord, end)
        : new Line(axis.getCtx(), edge, coord, end, coord);
      line.setStroke(stroke);
      line.setMouseEnabled(false);
      axis.addChild(line);
    }
  }
}
