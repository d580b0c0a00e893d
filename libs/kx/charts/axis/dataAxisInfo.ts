import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions, ValueConverter } from './axisOptions.ts';
import type { LabelSpace } from './labelSpace.ts';
import { NumericAxisInfo } from './numericAxisInfo.ts';
import { countSteps, powerOfLastDigit, removeStepError } from './rounding.ts';
import { getLabelGap, keepInside, skipUntilFree } from './spacing.ts';
import { type LabelLevel, type TickLabel, toStyle } from './tickLabels.ts';
import { getConverterOptions, LinearScaleAxisValueFormatter } from './valueFormatter.ts';

/** A numeric axis of a chart. */
export class DataAxisInfo extends NumericAxisInfo {
  readonly #labelSpace: LabelSpace;
  /** Values that have a label and a gridline. */
  readonly #ticks: readonly number[];
  readonly #labels: readonly TickLabel[];

  constructor(options: AxisOptions, bounds: Rectangle, labelSpace: LabelSpace) {
    super(options, bounds);
    this.#labelSpace = labelSpace;
    const ticks = this.#omitRoundedTicks(this.#findMajorTicks());
    const labels = options.tickLabel?.rendered === 'off' ? [] : this.#createLabels(ticks);
    const isKept = this.#chooseTicks(ticks, labels);
    this.#ticks = ticks.filter(isKept);
    this.#labels = labels.filter((_, index) => isKept(undefined, index));
  }

  getMinExtent(): number {
    return (this.Scale.globalMax - this.Scale.globalMin) / 1000;
  }

  getMajorTickCoords(): readonly number[] {
    return this.#getCoords(this.#ticks);
  }

  /** Leaves out minor ticks that coincide with a major one. */
  getMinorTickCoords(): readonly number[] {
    const { majorIncrement, minorIncrement } = this.Scale;
    if (minorIncrement >= majorIncrement) return this.isLog() ? this.#getCoords(this.#getLogTicks()) : [];
    const major = new Set(this.getMajorTickCoords());
    return this.#getCoords(this.#getTicks(minorIncrement)).filter((coord) => !major.has(coord));
  }

  getLabelLevels(): readonly LabelLevel[] {
    return this.#labels.length > 0 ? [{ isRotated: false, labels: this.#labels }] : [];
  }

  #createLabels(ticks: readonly number[]): readonly TickLabel[] {
    const { measure, depth } = this.#labelSpace;
    const isHorizontal = this.isHorizontal();
    const style = toStyle(this.Options.tickLabel?.style);
    const maxLength = isHorizontal ? Math.abs(this.EndCoord - this.StartCoord) : depth;
    const formatTick = this.#createFormatter(ticks[0]);
    return ticks.map((tick) => {
      const text = formatTick(tick);
      const tickCoord = this.GetUnboundedCoordAt(tick) ?? 0;
      const coord = isHorizontal
        ? keepInside(tickCoord, measure.getWidth(text, style), ...this.getLabelSpan())
        : tickCoord;
      return { text, coord, maxLength, maxLines: 1, style };
    });
  }

  /**
   * If there is no space for all labels, keeps only every nth one. Zero is always kept, and the last label if possible.
   */
  #chooseTicks(ticks: readonly number[], labels: readonly TickLabel[]): (tick: unknown, index: number) => boolean {
    if (this.Position === 'tangential') return () => true;
    const { measure } = this.#labelSpace;
    const isHorizontal = this.isHorizontal();
    const style = toStyle(this.Options.tickLabel?.style);
    const getPlace = ({ text, coord }: TickLabel) => ({
      coord,
      length: isHorizontal ? measure.getWidth(text, style) : measure.getLineHeight(style),
    });
    const smallestInterval = skipUntilFree(labels, getLabelGap(measure, isHorizontal, style), getPlace) + 1;
    const zero = Math.max(0, ticks.indexOf(0));
    const stepsAfterZero = ticks.length - 1 - zero;
    const includesLastLabel = (interval: number) => stepsAfterZero % interval === 0 && stepsAfterZero > 0;
    const interval =
      [smallestInterval, smallestInterval + 1, smallestInterval + 2].find(
        (candidate) => smallestInterval > 1 && includesLastLabel(candidate),
      ) ?? smallestInterval;
    return (_, index) => (index - zero) % interval === 0;
  }

  /** Leaves out values that the converter of the application would round, such as 0.5 if it writes no decimals. */
  #omitRoundedTicks(ticks: readonly number[]): readonly number[] {
    const { converter } = this.Options.tickLabel ?? {};
    const { style, maximumFractionDigits } = getConverterOptions(isList(converter) ? converter[0] : converter);
    if (maximumFractionDigits === undefined || this.isLog()) return ticks;
    const places = maximumFractionDigits + (style === 'percent' ? 2 : 0);
    const exactTicks = ticks.filter((tick) => powerOfLastDigit(tick) >= -places);
    return exactTicks.length > 1 ? exactTicks : ticks;
  }

  #findMajorTicks(): readonly number[] {
    const ticks = this.#getTicks(this.Scale.majorIncrement);
    const isAtEnd = countSteps(this.Scale.viewportMax - (ticks.at(-1) ?? 0), this.Scale.majorIncrement) === 0;
    return this.Options._skipHighestTick && isAtEnd ? ticks.slice(0, -1) : ticks;
  }

  /** Returns round values, whatever part of the axis is visible, so that the ticks move with the data. */
  #getTicks(increment: number): readonly number[] {
    const { globalMin, viewportMin, viewportMax } = this.Scale;
    const { min, _majorTickCount: count } = this.Options;
    const origin = count ? viewportMin : min === undefined ? 0 : globalMin;
    const first = Math.ceil(countSteps(viewportMin - origin, increment));
    const last = Math.floor(countSteps(viewportMax - origin, increment));
    // Prevents a step that is far too small for the data from using up the memory.
    const stride = Math.max(1, Math.ceil((last - first) / Math.max(1, Math.abs(this.MaxCoord - this.MinCoord))));
    const ticks: number[] = [];
    for (let step = first; step <= last; step += stride)
      ticks.push(removeStepError(origin + step * increment, increment));
    return ticks;
  }

  /** Returns the positions of 2, 3, 4 and so on between the powers of ten. */
  #getLogTicks(): readonly number[] {
    if (this.Scale.majorIncrement !== 1) return [];
    const { viewportMin, viewportMax } = this.Scale;
    return this.#getTicks(1)
      .concat(Math.floor(viewportMin))
      .flatMap((decade) => [2, 3, 4, 5, 6, 7, 8, 9].map((digit) => decade + Math.log10(digit)))
      .filter((tick, index, all) => tick > viewportMin && tick < viewportMax && all.indexOf(tick) === index);
  }

  #getCoords(ticks: readonly number[]): readonly number[] {
    return ticks.map((tick) => this.GetUnboundedCoordAt(tick) ?? 0);
  }

  #createFormatter(firstTick: number | undefined): (tick: number) => string {
    const { converter, scaling } = this.Options.tickLabel ?? {};
    const appConverter: ValueConverter | undefined = isList(converter) ? converter[0] : converter;
    const { globalMin, globalMax, majorIncrement } = this.Scale;
    if (!this.isLog()) {
      // The scale stays the same when the user zooms.
      const largest = Math.max(Math.abs(globalMin), Math.abs(globalMax));
      const formatter = new LinearScaleAxisValueFormatter(firstTick ?? globalMin, largest, majorIncrement, scaling);
      return (tick) => formatter.format(tick, appConverter);
    }
    // No scale suits all values from 0.1 to 100,000, so each value gets its own.
    return (tick) => {
      // Raising 10 to a power multiplies the floating-point error of the tick.
      const value = Number(this.Scale.linearToActual(tick).toPrecision(12));
      return new LinearScaleAxisValueFormatter(value, value, value, scaling).format(value, appConverter);
    };
  }
}

const isList = (converter: unknown): converter is readonly (ValueConverter | undefined)[] => Array.isArray(converter);
