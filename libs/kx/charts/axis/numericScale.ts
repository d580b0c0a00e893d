import type { AxisOptions } from './axisOptions.ts';
import { countSteps, exponentAbove, exponentOf, isDrawable, removeFloatError, removeStepError } from './rounding.ts';

const MAX_NUMBER_OF_GRIDS_AUTO = 10;
const MINOR_TICK_COUNT = 2;
const MAJOR_TICK_INCREMENT_BUFFER = 1e-10;
/** Minimum length of the smallest bar on a logarithmic axis, in pixels. */
const MIN_BAR_SIZE_IN_LOG = 10;

export type ScaleOptions = Pick<
  AxisOptions,
  | 'scale'
  | 'baselineScaling'
  | 'dataMin'
  | 'dataMax'
  | 'min'
  | 'max'
  | 'viewportMin'
  | 'viewportMax'
  | 'step'
  | 'minorStep'
  | 'minStep'
  | '_majorTickCount'
  | '_minorTickCount'
  | '_logScaleUnit'
  | '_continuousExtent'
>;

const positive = (value: number | undefined) => (value !== undefined && value > 0 ? value : undefined);

/**
 * The range of a numeric axis, and the steps that divide it. All numbers are linear: on a logarithmic axis they count
 * decades, so a step of 1 leads from 10 to 100.
 */
export class NumericScale {
  readonly isLog: boolean;
  /** True if the range extends to zero as the baseline of bars. */
  readonly hasZeroBaseline: boolean;
  readonly majorIncrement: number;
  readonly minorIncrement: number;
  readonly majorTickCount: number;
  readonly minorTickCount: number;
  globalMin = 0;
  globalMax = 0;
  /** Visible range. */
  viewportMin = 0;
  viewportMax = 0;
  readonly #options: ScaleOptions;
  readonly #step: number | undefined;
  readonly #minStep: number;
  #logScaleUnit: number | undefined;

  /**
   * `length` is the length of the axis in pixels. It's undefined for an axis that isn't drawn, for example if only its
   * label texts are needed. The data may be unknown then.
   */
  constructor(scaleOptions: ScaleOptions, length?: number) {
    // The minimum of an empty list of values is infinite, and the step of such an axis would never reach its end.
    const isUsable = (value: unknown) => typeof value !== 'number' || isDrawable(value);
    const options: ScaleOptions = Object.fromEntries(
      Object.entries(scaleOptions).filter(([, value]) => isUsable(value)),
    );
    this.#options = options;
    const { scale, dataMin = 0, dataMax = 0 } = options;
    this.isLog = scale === 'log' && (length === undefined || (dataMin > 0 && dataMax > 0));
    this.hasZeroBaseline = !this.isLog && options.baselineScaling === 'zero';
    this.#step = positive(this.actualToLinear(options.step));
    this.#minStep = positive(this.actualToLinear(options.minStep)) ?? 0;
    this.#logScaleUnit = options._logScaleUnit;

    const increment = this.#settleRange(length);
    const span = this.viewportMax - this.viewportMin;
    const { _majorTickCount: majorCount, _minorTickCount: minorCount } = options;
    this.majorIncrement =
      this.#step ?? (majorCount ? removeFloatError(span / majorCount) : Math.max(increment, this.#minStep));
    this.majorTickCount = majorCount || roundIfNearlyWhole(span / this.majorIncrement);
    const minorStep = positive(this.actualToLinear(options.minorStep));
    const ownMinorCount = minorStep
      ? this.majorIncrement / minorStep
      : this.isLog
        ? this.majorIncrement
        : MINOR_TICK_COUNT;
    this.minorTickCount = minorCount || ownMinorCount;
    this.minorIncrement = minorStep ?? this.majorIncrement / this.minorTickCount;
  }

  linearToActual(value: number): number;
  linearToActual(value: number | undefined): number | undefined;
  linearToActual(value: number | undefined): number | undefined {
    return value === undefined || !this.isLog ? value : removeFloatError(10 ** value);
  }

  /** A logarithmic axis has no position for zero and negative values. */
  actualToLinear(value: number | undefined): number | undefined {
    if (value === undefined || !this.isLog) return value;
    return value > 0 ? Math.log10(value) : undefined;
  }

  /**
   * Returns the position of a value on the axis: 0 at the start of the visible range, 1 at its end. The result is
   * limited to ±1000.
   */
  getRatio(value: number): number {
    const span = this.viewportMax - this.viewportMin;
    if (span === 0) return 0;
    return Math.max(-1000, Math.min(1000, (value - this.viewportMin) / span));
  }

  /** Calculates the range, and returns the step for its visible part. */
  #settleRange(length: number | undefined): number {
    const { min, max, dataMin, dataMax, viewportMin, viewportMax } = this.#options;
    const [givenMin, givenMax] = [this.actualToLinear(min), this.actualToLinear(max)];
    let [low, high] = [this.actualToLinear(dataMin) ?? 0, this.actualToLinear(dataMax) ?? 0];
    if (this.hasZeroBaseline) [low, high] = [Math.min(0, low), Math.max(0, high)];
    const [from, to] = [givenMin ?? low, givenMax ?? high];
    let step = this.#stepFor(from, to);
    if (low === high) {
      if (low === 0) high = 5 * step;
      else [low, high] = [removeStepError(low - 2 * step, step), removeStepError(high + 2 * step, step)];
    }
    this.globalMin = givenMin ?? this.#findMin(low, high, step, givenMax);
    if (givenMax === undefined) {
      const count = this.#options._majorTickCount;
      this.globalMax = count ? this.globalMin + count * step : this.#findMax(low, high, step);
      if (count && this.globalMax < high) {
        step = this.#stepFor(from, to + step);
        this.globalMax = this.globalMin + count * step;
      }
      this.globalMax = removeStepError(high <= 0 ? Math.min(0, this.globalMax) : this.globalMax, step);
    } else this.globalMax = givenMax;
    if (this.globalMin === this.globalMax) {
      [this.globalMin, this.globalMax] = [0, 100];
      step = 100 / MAX_NUMBER_OF_GRIDS_AUTO;
    }

    const [givenViewportMin, givenViewportMax] = [this.actualToLinear(viewportMin), this.actualToLinear(viewportMax)];
    this.viewportMin = givenViewportMin ?? this.globalMin;
    this.viewportMax = givenViewportMax ?? this.globalMax;
    if (this.isLog && !this.#hasRoomForBar(low, length)) {
      this.globalMin -= step;
      this.viewportMin = givenViewportMin ?? this.globalMin;
    }
    if (this.viewportMin !== this.globalMin || this.viewportMax !== this.globalMax) {
      step = this.#stepFor(this.viewportMin, this.viewportMax);
    }
    this.globalMin = Math.min(this.globalMin, this.viewportMin);
    this.globalMax = Math.max(this.globalMax, this.viewportMax);
    return step;
  }

  #findMin(low: number, high: number, step: number, givenMax: number | undefined): number {
    if (this.hasZeroBaseline && low >= 0) return 0;
    let min: number;
    if (this.#options._continuousExtent === 'on') min = low - 0.1 * (high - low);
    else if (this.hasZeroBaseline || givenMax === undefined) min = (Math.ceil(countSteps(low, step)) - 1) * step;
    else min = givenMax - step * (Math.floor(countSteps(givenMax - low, step)) + 1);
    return removeStepError(!this.isLog && low >= 0 ? Math.max(0, min) : min, step);
  }

  #findMax(low: number, high: number, step: number): number {
    if (this.hasZeroBaseline && high <= 0) return 0;
    if (this.#options._continuousExtent === 'on') return high + 0.1 * (high - low);
    if (this.hasZeroBaseline) return (Math.floor(countSteps(high, step)) + 1) * step;
    return this.globalMin + step * (Math.floor(countSteps(high - this.globalMin, step)) + 1);
  }

  /** If a logarithmic axis started at the smallest value, the bar of that value would have no length. */
  #hasRoomForBar(low: number, length: number | undefined): boolean {
    return length !== undefined && (this.getRatio(low) - this.getRatio(this.globalMin)) * length >= MIN_BAR_SIZE_IN_LOG;
  }

  #stepFor(low: number, high: number): number {
    return Math.max(this.#step ?? this.#findStep(low, high), this.#minStep);
  }

  #findStep(low: number, high: number): number {
    const span = removeFloatError(Math.abs(high - low));
    if (this.isLog) {
      // The step never shrinks, so that the range and its steps stay consistent.
      this.#logScaleUnit = Math.max(this.#logScaleUnit ?? 0, Math.floor(span / 8) + 1);
      return this.#logScaleUnit;
    }
    if (span === 0) return low === 0 ? 10 : 10 ** (exponentOf(low) - 1);
    const count = this.#options._majorTickCount;
    return removeFloatError(count ? stepForCount(span / count) : roundStep(span));
  }
}

/** Returns the smallest of 1.5, 2, 3, 4, 5 and 10 times a power of ten that isn't below this value. */
function stepForCount(exact: number): number {
  const unit = 10 ** (exponentAbove(removeFloatError(exact)) - 1);
  const parts = removeFloatError(exact / unit);
  return (parts <= 1.5 ? 1.5 : parts <= 5 ? Math.ceil(parts) : 10) * unit;
}

/** Returns a step that divides a range into four to ten parts. */
function roundStep(span: number): number {
  const unit = 10 ** (exponentAbove(span) - 2);
  const parts = Math.round(removeFloatError(span / unit));
  if (parts < 15) return 2 * unit;
  if (parts < 20) return 3 * unit;
  if (parts < 25) return 4 * unit;
  if (parts <= 45) return 5 * unit;
  return (parts <= 80 ? 10 : 20) * unit;
}

function roundIfNearlyWhole(count: number): number {
  const whole = Math.ceil(count);
  return whole - count < MAJOR_TICK_INCREMENT_BUFFER ? whole : count;
}
