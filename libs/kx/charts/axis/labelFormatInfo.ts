import { NumericScale } from './numericScale.ts';
import { LinearScaleAxisValueFormatter } from './valueFormatter.ts';

export interface LabelFormatOptions {
  readonly scale?: 'linear' | 'log';
  readonly step?: number;
  /** Whether the range is that of the axis, or that of the data, around which the axis finds its own. */
  readonly rangeType: 'axis' | 'data';
  readonly range: { readonly min: number; readonly max: number };
}

export interface LabelFormatInfo {
  readonly minimumFractionDigits: number;
  readonly maximumFractionDigits: number;
}

/** How many decimals the labels of such an axis have, for applications that write their own values likewise. */
export function getLabelFormatInfo({ scale = 'linear', step, rangeType, range }: LabelFormatOptions): LabelFormatInfo {
  const { min, max } = range;
  const axis = new NumericScale({
    scale,
    baselineScaling: scale === 'log' ? 'min' : 'zero',
    ...(step === undefined ? {} : { step }),
    ...(rangeType === 'axis' ? { min, max } : { dataMin: min, dataMax: max }),
  });
  const { globalMin, globalMax, majorIncrement, majorTickCount } = axis;
  const placesFor = (from: number, to: number, increment: number) =>
    new LinearScaleAxisValueFormatter(from, to, increment).getDecimalPlaces() ?? 0;
  if (!axis.isLog) {
    const places = placesFor(globalMin, globalMax, majorIncrement);
    return { minimumFractionDigits: places, maximumFractionDigits: places };
  }
  const places: number[] = [];
  for (let tick = 0; tick <= majorTickCount; tick++) {
    const value = axis.linearToActual(globalMin + tick * majorIncrement);
    places.push(placesFor(value, value, value));
  }
  return { minimumFractionDigits: Math.min(20, ...places), maximumFractionDigits: Math.max(0, ...places) };
}
