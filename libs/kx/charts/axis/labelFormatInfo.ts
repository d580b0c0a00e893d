import { NumericScale } from './numericScale.ts';
import { LinearScaleAxisValueFormatter } from './valueFormatter.ts';

export interface LabelFormatOptions {
  readonly scale?: 'linear' | 'log';
  readonly step?: number;
  /** "axis" if the range is that of the axis itself, "data" if the axis derives its own range from it. */
  readonly rangeType: 'axis' | 'data';
  readonly range: { readonly min: number; readonly max: number };
}

export interface LabelFormatInfo {
  readonly minimumFractionDigits: number;
  readonly maximumFractionDigits: number;
}

/**
 * Returns how many decimals the labels of an axis with these options have, so that applications can format other values
 * the same way.
 */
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
