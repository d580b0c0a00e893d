/*
 * Maps values to coordinates and back on a numeric axis. The constructor settles the two end
 * coordinates first, because their distance is the length that the scale needs to work out its
 * range and steps. Conversions then take two stages, actual to linear value through the scale and
 * linear value to coordinate through the visible range, or the reverse.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions } from './axisOptions.ts';
import { BaseAxisInfo } from './baseAxisInfo.ts';
import { NumericScale } from './numericScale.ts';

/** A numeric axis, for charts and gauges. */
export class NumericAxisInfo extends BaseAxisInfo {
  /** Coordinates of the smallest and the largest visible value. */
  protected readonly MinCoord: number;
  protected readonly MaxCoord: number;
  protected readonly Scale: NumericScale;

  constructor(options: AxisOptions, bounds: Rectangle) {
    super(options, bounds);
    this.reserveLabelSpace();
    const isUpright = this.Position === 'left' || this.Position === 'right';
    const [start, end] = [this.StartCoord, this.EndCoord];
    // Upright axes have their smallest value at the end coordinate, so `MinCoord` may exceed
    // `MaxCoord`. The scale gets the absolute length, while the conversions below rely on the
    // signed difference.
    [this.MinCoord, this.MaxCoord] = isUpright ? [end, start] : [start, end];

    this.Scale = new NumericScale(options, Math.abs(this.MaxCoord - this.MinCoord));
    this.GlobalMin = this.Scale.linearToActual(this.Scale.globalMin);
    this.GlobalMax = this.Scale.linearToActual(this.Scale.globalMax);
    this.MinValue = this.Scale.linearToActual(this.Scale.viewportMin);
    this.MaxValue = this.Scale.linearToActual(this.Scale.viewportMax);
  }

  isLog(): boolean {
    return this.Scale.isLog;
  }

  /**
   * Counts decades on a logarithmic axis, whereas `MinValue` and `MaxValue` hold actual values.
   */
  override getMajorIncrement(): number {
    return this.Scale.majorIncrement;
  }

  override getTickCounts(): Pick<AxisOptions, '_majorTickCount' | '_minorTickCount'> {
    return { _majorTickCount: this.Scale.majorTickCount, _minorTickCount: this.Scale.minorTickCount };
  }

  override linearToActual(value: number | undefined): number | undefined {
    return this.Scale.linearToActual(value);
  }

  override actualToLinear(value: number | undefined): number | undefined {
    return this.Scale.actualToLinear(value);
  }

  /**
   * Zero has no logarithm, so a logarithmic axis uses its lowest visible value instead.
   */
  override getBaselineCoord(): number | undefined {
    return this.isLog() ? this.MinCoord : this.getBoundedCoordAt(0);
  }

  override getUnboundedValAt(coord: number | undefined): number | undefined {
    if (coord === undefined) return undefined;
    const { viewportMin, viewportMax } = this.Scale;
    const length = this.MaxCoord - this.MinCoord;
    const ratio = length === 0 ? 0 : (coord - this.MinCoord) / length;
    return this.linearToActual(viewportMin + ratio * (viewportMax - viewportMin));
  }

  override getUnboundedCoordAt(value: number | undefined): number | undefined {
    return this.GetUnboundedCoordAt(this.actualToLinear(value));
  }

  /** Same as `getUnboundedCoordAt` for a linear value, which is the logarithm on a logarithmic axis. */
  GetUnboundedCoordAt(linearValue: number | undefined): number | undefined {
    if (linearValue === undefined) return undefined;
    // With `MinCoord` 300, `MaxCoord` 0 and a visible range of 0 to 100, the value 25 has the
    // ratio 0.25 and lands at 300 - 75 = 225. The ratio is limited to ±1000, which bounds the
    // result for far-off values.
    return this.MinCoord + this.Scale.getRatio(linearValue) * (this.MaxCoord - this.MinCoord);
  }
}
