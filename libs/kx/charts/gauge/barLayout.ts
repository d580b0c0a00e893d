import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { NumericAxisInfo } from '../axis/numericAxisInfo.ts';
import { clamp } from './gaugeData.ts';
import type { StatusMeterOptions } from './gaugeOptions.ts';

/**
 * Two opposite corners. A horizontal bar runs from x1 to its value at x2, a vertical one from y2 to its value at y1.
 */
export interface BarCoords {
  readonly x1: number;
  readonly x2: number;
  readonly y1: number;
  readonly y2: number;
}

export interface BarLayout {
  readonly axis: NumericAxisInfo;
  readonly indicator: BarCoords;
  readonly plotArea: BarCoords;
}

/** Space around the indicator, in pixels, so that it has the same size with and without a border. */
const INSET = 0.5;

/** With "auto", the plot area is hidden if the indicator itself shows the threshold by its color. */
export function isPlotAreaShown({ plotArea = {}, thresholdDisplay }: StatusMeterOptions): boolean {
  const { rendered = 'auto' } = plotArea;
  return rendered === 'on' || (rendered === 'auto' && thresholdDisplay !== 'onIndicator');
}

function createAxis({ min = 0, max = 100, orientation }: StatusMeterOptions, bounds: Rectangle, isRTL: boolean) {
  const position = orientation === 'vertical' ? 'left' : 'bottom';
  const range = max > min ? { min, max } : { min: 0, max: 100 };
  const data = { dataMin: range.min, dataMax: range.max };
  return new NumericAxisInfo({ isRTL, position, ...range, ...data, tickLabel: { rendered: 'off' } }, bounds);
}

/** Without a plot area, a bar starts at zero, or at the end of the range that is closest to zero. */
function getBase(options: StatusMeterOptions): number {
  const { min = 0, max = 100 } = options;
  return isPlotAreaShown(options) ? min : clamp(0, min, max);
}

export function layOutBar(options: StatusMeterOptions, bounds: Rectangle, isRightToLeft: boolean): BarLayout {
  const { x, y, w, h } = bounds;
  const { indicatorSize = 1, orientation, min = 0, value } = options;
  const axis = createAxis(options, bounds, isRightToLeft);
  const [base, end] = [getBase(options), value ?? min].map((number) => axis.getBoundedCoordAt(number) ?? 0);
  const [from, to] = [base ?? 0, end ?? 0];
  const length = Math.abs(to - from);
  const inset = Math.sign(to - from) * Math.min(INSET, (length - INSET) / 2);
  const getEdges = (start: number, available: number, size: number, gap: number) =>
    [start + ((1 - size) / 2) * available + gap, start + ((1 + size) / 2) * available - gap] as const;
  const [indicatorShare, plotAreaShare] = [Math.min(1, indicatorSize), 1 / Math.max(1, indicatorSize)];
  if (orientation === 'vertical') {
    const [x1, x2] = getEdges(x, w, indicatorShare, INSET);
    const [left, right] = getEdges(x, w, plotAreaShare, 0);
    return {
      axis,
      indicator: { x1, x2, y1: to - inset, y2: from + inset },
      plotArea: { x1: left, x2: right, y1: y, y2: y + h },
    };
  }
  const [y1, y2] = getEdges(y, h, indicatorShare, INSET);
  const [top, bottom] = getEdges(y, h, plotAreaShare, 0);
  return {
    axis,
    indicator: { x1: from + inset, x2: to - inset, y1, y2 },
    plotArea: { x1: x, x2: x + w, y1: top, y2: bottom },
  };
}
