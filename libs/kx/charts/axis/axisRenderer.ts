import { CacheKey } from '../../plx/component/baseComponentCache.ts';
import { Dimension } from '../../plx/geom/dimension.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { Axis } from './axis.ts';
import { AxisDefaults } from './axisDefaults.ts';
import { type AxisInfo, createAxisInfo } from './axisInfo.ts';
import { getTitleDepth, renderTitle } from './axisTitle.ts';
import { renderGroupSeparators } from './groupSeparators.ts';
import { renderAngleLabels, renderFlatLabels, renderRadiusLabels, renderUprightLabels } from './labelRenderer.ts';
import { getLevelDepth, measureIn } from './tickLabels.ts';

/** Cache key of the invisible shape that accepts drops on the axis. */
export const axisBackground = new CacheKey<Shape>();

const isFlat = (axis: Axis) => axis.getOptions().position === 'top' || axis.getOptions().position === 'bottom';

/** Returns the gap between two levels of group labels. The two levels of a time axis have no gap. */
function getLevelGap(axis: Axis): number {
  const options = axis.getOptions();
  if (!options._isGroupAxis) return 0;
  const name = isFlat(axis) ? 'hierarchicalLabelGapHeight' : 'hierarchicalLabelGapWidth';
  return AxisDefaults.getGapSize(axis.getCtx(), options, name);
}

function createInfo(axis: Axis, bounds: Rectangle, depth: number): AxisInfo {
  const context = axis.getCtx();
  const toIso = context.getLocaleHelpers().dateToIsoWithTimeZoneConverter;
  const info = createAxisInfo(axis.getOptions(), bounds, {
    measure: measureIn(context),
    depth: Math.max(0, depth),
    levelGap: getLevelGap(axis),
    ...(toIso ? { toConverterDate: (time) => toIso(new Date(time)) } : {}),
  });
  axis.__setInfo(info);
  return info;
}

const showsLabelsBeside = ({ rendered, position }: { rendered?: string; position?: string } = {}) =>
  rendered !== 'off' && position !== 'inside';

/**
 * Returns the full length of the available space, and the depth that the title and the labels need. The depth is the
 * size across the axis.
 */
export function getPreferredSize(axis: Axis, width: number, height: number, measuresWhenOff: boolean): Dimension {
  const { rendered, tickLabel } = axis.getOptions();
  const isHorizontal = isFlat(axis);
  const sizeFor = (depth: number) => (isHorizontal ? new Dimension(width, depth) : new Dimension(depth, height));
  if ((rendered === 'off' || width <= 0 || height <= 0) && !measuresWhenOff) return sizeFor(0);
  const availableDepth = isHorizontal ? height : width;
  let depth = getTitleDepth(axis, isHorizontal ? width : height, availableDepth);
  const info = createInfo(axis, new Rectangle(0, 0, width, height), availableDepth - depth);
  if (showsLabelsBeside(tickLabel)) {
    const measure = measureIn(axis.getCtx());
    const depths = info.getLabelLevels().map((level) => getLevelDepth(level, isHorizontal, measure));
    depth += depths.reduce((sum, each) => sum + each, 0) + Math.max(0, depths.length - 1) * getLevelGap(axis);
  }
  // Rounds up to whole pixels, so that the labels still fit when they are drawn.
  return sizeFor(Math.min(Math.ceil(depth), availableDepth));
}

/** Renders the title, which takes its space from the bounds, and the labels in the rest. */
export function renderAxis(axis: Axis, bounds: Rectangle): void {
  const { rendered, tickLabel, position } = axis.getOptions();
  const isHorizontal = isFlat(axis);
  const [length, availableDepth] = isHorizontal ? [bounds.w, bounds.h] : [bounds.h, bounds.w];
  const info = createInfo(axis, bounds, availableDepth - getTitleDepth(axis, length, availableDepth));
  if (rendered === 'off') return;
  renderDropArea(axis, bounds);
  renderTitle(axis, info, bounds);
  if (tickLabel?.rendered === 'off') return;
  const gap = getLevelGap(axis);
  if (position === 'tangential') renderAngleLabels(axis, info, bounds);
  else if (position === 'radial') renderRadiusLabels(axis, info, bounds);
  else if (isHorizontal) renderFlatLabels(axis, info, bounds, gap);
  else renderUprightLabels(axis, info, bounds, gap);
  renderGroupSeparators(axis, info, bounds, gap);
}

/** Adds an invisible area for drag and drop, because items can also be dropped between the labels. */
function renderDropArea(axis: Axis, { x, y, w, h }: Rectangle): void {
  const { dnd, _isGroupAxis } = axis.getOptions();
  if (!dnd) return;
  const hasEntries = (options: object | undefined) => Object.keys(options ?? {}).length > 0;
  const isDraggable = _isGroupAxis === true && hasEntries(dnd.drag?.groups);
  const isDropTarget = ['xAxis', 'yAxis', 'y2Axis'].some((name) => hasEntries(dnd.drop?.[name]));
  if (!isDraggable && !isDropTarget) return;
  const [dx, dy] = isFlat(axis) ? [10, 4] : [4, 10];
  const area = new Rect(axis.getCtx(), x - dx, y - dy, w + 2 * dx, h + 2 * dy);
  area.setInvisibleFill();
  if (isDraggable) area.setClassName('kx-draggable');
  axis.addChild(area);
  axis.getCache().putToCache(axisBackground, area);
}
