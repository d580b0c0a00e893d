import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import { LinearGradientFill } from '../../../plx/scene/gradientFill.ts';
import { PatternFill } from '../../../plx/scene/patternFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { ChartView } from '../contract.ts';
import type { ChartDataItem } from '../data/chartDataItem.ts';
import { getSeriesLabel, getVal } from '../data/items.ts';
import { getCategories, isDataItemDrillable, isMultiSeriesDrillEnabled } from '../data/series.ts';
import { getOtherSliceId, getOtherVal, getSliceExplode, getSliceId, OTHER_ID } from '../data/shares.ts';
import { shade } from '../shapes/fills.ts';
import { getBorderColor, getBorderWidth, getColor, getPattern, getSeriesEffect } from '../style/colors.ts';
import { getStyleDefaults, unlessAuto } from '../style/levels.ts';
import { textOf } from '../tooltips/tipRows.ts';

/** Data and look of a slice. */
export interface SliceData {
  /** -1 for the slice that combines small series. */
  readonly seriesIndex: number;
  readonly id: ChartDataItem;
  readonly value: number;
  readonly seriesLabel: string;
  readonly categories: readonly string[];
  readonly isDrillable: boolean;
  /** How far the slice is moved out while it isn't selected, from 0 to 1. */
  readonly explode: number;
  readonly color: string;
  readonly pattern: string | undefined;
  readonly stroke: Stroke | undefined;
}

const OTHER_COLOR = '#7a7f96';

const strokeOf = (color: string | undefined, width: number) => (color ? new Stroke(color, 1, width) : undefined);

export function readSlice(chart: ChartView, series: number): SliceData {
  return {
    seriesIndex: series,
    id: getSliceId(chart, series),
    value: getVal(chart, series, 0) ?? 0,
    seriesLabel: getSeriesLabel(chart, series),
    categories: getCategories(chart, series, 0),
    isDrillable: isDataItemDrillable(chart, series, 0),
    explode: getSliceExplode(chart, series),
    color: getColor(chart, series, 0),
    pattern: getPattern(chart, series, 0),
    stroke: strokeOf(getBorderColor(chart, series, 0), getBorderWidth(chart, series, 0)),
  };
}

export function readOtherSlice(chart: ChartView): SliceData {
  return {
    seriesIndex: -1,
    id: getOtherSliceId(chart),
    value: getOtherVal(chart),
    seriesLabel: textOf(chart, 'labelOther'),
    // The category by which the slice's legend entry highlights it.
    categories: [OTHER_ID],
    isDrillable: isMultiSeriesDrillEnabled(chart),
    explode: 0,
    color: unlessAuto(getStyleDefaults(chart).otherColor) ?? OTHER_COLOR,
    pattern: undefined,
    stroke: strokeOf(getBorderColor(chart), getBorderWidth(chart)),
  };
}

/**
 * Returns the fill of the upper surface. The bounds are those of the whole pie, so that gradients are the same for all
 * slices.
 */
export function getSliceFill(chart: ChartView, { color, pattern }: SliceData, { x, y, w, h }: Rectangle): Fill {
  if (pattern) return new PatternFill(pattern, color);
  if (getSeriesEffect(chart) !== 'gradient') return new SolidFill(color);
  return new LinearGradientFill(270, shade(color), undefined, [0, 1], [x, y, w, h]);
}
