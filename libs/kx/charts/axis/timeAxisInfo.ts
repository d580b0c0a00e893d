/*
 * Turns the groups of a chart into a time scale with ticks and up to two levels of labels. The
 * constructor does all the work: it reads the times, derives the average interval and the visible
 * range from them, and then lays out the labels, whose results the getters return unchanged.
 * Coordinates and times are converted through an intermediate scale, which is the time itself or,
 * if gaps are skipped, the index in the data. The times must be in ascending order, because the
 * range and the search for an index rely on it.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { TimeUnit } from '../../plx/time/timeSteps.ts';
import type { AxisOptions, ValueConverter } from './axisOptions.ts';
import { BaseAxisInfo } from './baseAxisInfo.ts';
import type { LabelSpace } from './labelSpace.ts';
import { getLabelGap } from './spacing.ts';
import { type LabelLevel, type TickLabel, toStyle } from './tickLabels.ts';
import { chooseTimeLabels, joinLevels } from './timeLabels.ts';
import { fillGaps, getGranularity, getRegularTimes, getStepFor, TIME_MINUTE } from './timeSteps.ts';
import { convertTime, type TimeTexts, TimeWriter } from './timeTexts.ts';

/**
 * The previous time lets a text be left out if it would repeat what the label before it shows.
 */
type Writer = (time: number, previous: number | undefined, unit: TimeUnit) => TimeTexts;

/**
 * The step is in milliseconds and decides the unit of the labels. For times of the data, it's an
 * average.
 */
interface LabelTimes {
  readonly times: readonly number[];
  readonly step: number;
}

/** A time axis. Its values are in milliseconds, and are displayed in the user's time zone. */
export class TimeAxisInfo extends BaseAxisInfo {
  readonly #labelSpace: LabelSpace;
  /** Times of the data, in their order. */
  readonly #times: readonly number[];
  /**
   * Average distance between the times of the data. It's never 0, so it can serve as the size of
   * margins and as the distance of times beyond the data.
   */
  readonly #interval: number;
  readonly #skipsGaps: boolean;
  /**
   * Stays empty if the labels aren't rendered.
   */
  #levels: readonly LabelLevel[] = [];
  /**
   * Coordinates of the smaller labels, in their order. They're set even if the labels aren't
   * rendered.
   */
  #ticks: readonly number[] = [];

  constructor(options: AxisOptions, bounds: Rectangle, labelSpace: LabelSpace) {
    super(options, bounds);
    this.#labelSpace = labelSpace;
    this.#skipsGaps = options.timeAxisType === 'skipGaps';
    // Groups without a numeric time become NaN and are dropped here, so the indexes of `#times`
    // can differ from those of the groups.
    this.#times = (options.groups ?? []).map(timeOf).filter((time) => Number.isFinite(time));
    const { dataMin = this.#times[0] ?? 0, dataMax = this.#times.at(-1) ?? dataMin } = options;
    [this.DataMin, this.DataMax] = [dataMin, dataMax];
    const span = dataMax - dataMin;
    // Days 1, 2, 4 and 7 of a month span 6 days in 3 intervals, which gives 2 days. A single time
    // or none has no span and gets 6 minutes.
    this.#interval = (this.#times.length > 1 ? span / (this.#times.length - 1) : span) || 6 * TIME_MINUTE;

    // Offsets are shares of the interval, and negative ones count as 0.
    const startMargin = Math.max(0, options.startGroupOffset ?? 0) * this.#interval;
    const endMargin = Math.max(0, options.endGroupOffset ?? 0) * this.#interval;
    const { min = dataMin - startMargin, max = dataMax + endMargin, viewportMin, viewportMax } = options;
    // A missing viewport group becomes NaN, so the ends below fall back to the whole range.
    const [from, to] = [options.viewportStartGroup, options.viewportEndGroup].map(timeOf);
    this.MinValue = viewportMin ?? (Number.isFinite(from) ? Number(from) - startMargin : min);
    this.MaxValue = viewportMax ?? (Number.isFinite(to) ? Number(to) + endMargin : max);
    // The global range is widened if the viewport extends beyond it.
    this.GlobalMin = Math.min(min, this.MinValue);
    this.GlobalMax = Math.max(max, this.MaxValue);
    if (!options._isOverview) this.reserveLabelSpace();
    // Has to come last, because it reads the fields and the range that are set above.
    this.#layOutLabels();
  }

  getMinExtent(): number {
    return this.#interval;
  }

  override getUnboundedCoordAt(time: number | undefined): number | undefined {
    if (time === undefined) return undefined;
    const [from, to] = [this.#toScale(this.MinValue), this.#toScale(this.MaxValue)];
    // A single time is in the middle.
    const ratio = to === from ? 0.5 : (this.#toScale(time) - from) / (to - from);
    return this.StartCoord + ratio * (this.EndCoord - this.StartCoord);
  }

  override getUnboundedValAt(coord: number | undefined): number | undefined {
    if (coord === undefined) return undefined;
    const [from, to] = [this.#toScale(this.MinValue), this.#toScale(this.MaxValue)];
    const length = this.EndCoord - this.StartCoord;
    // Reverses `getUnboundedCoordAt`. An axis without length returns its minimum instead of
    // dividing by 0.
    return this.#fromScale(from + (length === 0 ? 0 : (coord - this.StartCoord) / length) * (to - from));
  }

  getMajorTickCoords(): readonly number[] {
    return this.#ticks;
  }

  getMinorTickCoords(): readonly number[] {
    return [];
  }

  getLabelLevels(): readonly LabelLevel[] {
    return this.#levels;
  }

  /** If the axis skips gaps, all times of the data are equally far apart. */
  #toScale(time: number): number {
    return this.#skipsGaps ? this._timeToIndex(time) : time;
  }

  /**
   * Reverses `#toScale`: the whole part selects a time of the data, and the fraction leads toward
   * the next one. With the days 1, 2, 4 and 7, the value 2.5 is the 4th plus half of 3 days, which
   * is noon on the 5th.
   */
  #fromScale(value: number): number {
    if (!this.#skipsGaps) return value;
    const index = Math.floor(value);
    const time = this.#timeAt(index);
    return time + (value - index) * (this.#timeAt(index + 1) - time);
  }

  /** Returns the index of a time in the data, with a fraction for a time between two of them. */
  _timeToIndex(time: number): number {
    // Binary search for the first time that isn't before the given one. If there is none, `next`
    // ends up as the number of times.
    let [next, end] = [0, this.#times.length];
    while (next < end) {
      const middle = (next + end) >> 1;
      if ((this.#times[middle] ?? 0) < time) next = middle + 1;
      else end = middle;
    }
    // Either neighbor can be beyond the data, where `#timeAt` continues at the average interval.
    // Times before the first one thus get negative indexes.
    const [before, after] = [this.#timeAt(next - 1), this.#timeAt(next)];
    return next - 1 + (time - before) / (after - before || 1);
  }

  /** Returns the time at an index. Beyond the data, times continue at the average interval. */
  #timeAt(index: number): number {
    const last = this.#times.length - 1;
    // Without data, this is 0, and the line below starts from the minimum of the axis instead.
    const nearestIndex = Math.max(0, Math.min(last, index));
    // If the last of four times is the 7th and the interval is 2 days, index 4 is the 9th.
    return (this.#times[nearestIndex] ?? this.MinValue) + (index - nearestIndex) * this.#interval;
  }

  #layOutLabels(): void {
    const { tickLabel, zoomAndScroll, isRTL } = this.Options;
    const style = toStyle(tickLabel?.style);
    const { measure } = this.#labelSpace;
    const isHorizontal = this.isHorizontal();
    const height = measure.getLineHeight(style);
    const gap = getLabelGap(measure, isHorizontal, style);
    const write = this.#createWriter();
    const { times, step } = this.#findLabelTimes(
      (text) => (isHorizontal ? measure.getWidth(text, style) : height) + gap,
      write,
    );
    // The start can have the larger coordinate, but the span needs its ends in ascending order.
    const [from, to] = [Math.min(this.StartCoord, this.EndCoord), Math.max(this.StartCoord, this.EndCoord)];
    // Labels may extend this far beyond the ends of the axis.
    const overhang = isHorizontal ? BaseAxisInfo.MIN_AXIS_BUFFER : height / 2;
    const span = { from: from - overhang, to: to + overhang };

    // On a horizontal right-to-left axis, a larger label extends to the left of its tick.
    const direction = isHorizontal && isRTL ? -1 : 1;
    const visibleTimes = times.filter((time) => time >= this.MinValue && time <= this.MaxValue);
    const lengthOf = (text: string) => (isHorizontal ? measure.getWidth(text, style) : height);
    const { smaller, larger } = chooseTimeLabels(visibleTimes, {
      unit: getGranularity(this.MaxValue - this.MinValue, step),
      origin: this.DataMin ?? this.MinValue,
      previous: this.#skipsGaps
        ? this.#timeAt(this.#times.indexOf(visibleTimes[0] ?? 0) - 1)
        : // Goes back less than a step: a whole one could skip the previous day if the clocks have changed.
          (visibleTimes[0] ?? 0) - 0.9 * step,
      span,
      gap,
      isHorizontal,
      skipsGaps: this.#skipsGaps,
      // An empty text counts as no label. Smaller labels, and all labels of a vertical axis, are
      // centered on their tick. Larger ones on a horizontal axis start there: with a length of 48
      // at tick 300, the center is at 324, or at 276 from right to left.
      write: (level, unit, time, previous) => {
        const text = write(time, previous, unit)[level === 'smaller' ? 'first' : 'second'];
        if (!text) return undefined;
        const tick = this.getCoordAt(time) ?? 0;
        const length = lengthOf(text);
        if (level === 'smaller' || !isHorizontal) return { text, time, tick, coord: tick, length };
        // If the axis can be panned, the first larger unit stays at the start of the axis.
        const start = zoomAndScroll !== 'off' && time === visibleTimes[0] ? this.StartCoord : tick;
        return { text, time, tick, coord: start + (direction * length) / 2, length };
      },
    });
    // Set before the return below, so that an axis without labels keeps its ticks.
    this.#ticks = smaller.map(({ tick }) => tick);
    if (tickLabel?.rendered === 'off') return;
    // A horizontal axis has a row for each level, whereas a vertical one merges both into a single
    // column.
    const levels = isHorizontal ? [smaller, larger] : [larger.length > 0 ? joinLevels(smaller, larger, gap) : smaller];
    const maxLength = isHorizontal ? span.to - span.from : this.#labelSpace.depth;
    this.#levels = levels
      .filter((labels) => labels.length > 0)
      .map((labels) => ({
        isRotated: false,
        labels: labels.map(({ text, coord }): TickLabel => ({ text, coord, maxLength, maxLines: 1, style })),
      }));
  }

  #findLabelTimes(lengthOf: (text: string) => number, write: Writer): LabelTimes {
    const [min, max] = [this.MinValue, this.MaxValue];
    const { step, timeAxisType } = this.Options;
    const getRegular = (interval: number): LabelTimes => ({
      times: getRegularTimes(min, max, interval),
      step: interval,
    });
    // Prevents a step that is far too small from using up the memory.
    const isUsable = step !== undefined && (max - min) / step <= Math.abs(this.EndCoord - this.StartCoord);
    // A usable step of the options comes first, then regular times for mixed frequencies, and then
    // the times of the data. The check for a positive step is needed because a negative one also
    // passes the limit above.
    const configured =
      isUsable && step > 0
        ? getRegular(step)
        : timeAxisType === 'mixedFrequency'
          ? getRegular(getStepFor(max - min))
          : undefined;
    const { times, step: interval } =
      configured ?? this.#findDataTimes(lengthOf, write, () => getRegular(getStepFor(max - min)));
    // Uses the start of the axis if there are no times, so that even an axis without data has a
    // label.
    return { times: times.length > 0 ? times : [min], step: interval };
  }

  /** Returns the times of the data if there is space for all their labels, and regular times otherwise. */
  #findDataTimes(lengthOf: (text: string) => number, write: Writer, getRegular: () => LabelTimes): LabelTimes {
    const visibleTimes = this.#times.filter((time) => time >= this.MinValue && time <= this.MaxValue);
    // Gaps stay unfilled, and space isn't checked here. `chooseTimeLabels` thins out the times if
    // necessary.
    if (this.#skipsGaps) return { times: visibleTimes, step: this.#interval };
    const unit = getGranularity(this.MaxValue - this.MinValue, this.#interval);
    const times = fillGaps(visibleTimes, unit);
    const [first, last] = [times[0], times.at(-1)];
    // A single time would lead to a division by 0 below.
    if (first === undefined || last === undefined || times.length < 2) return { times, step: this.#interval };
    // Filling gaps shortens the step: days 1, 2, 4 and 7 become seven days that are 1 day apart,
    // not 2.
    const step = (last - first) / (times.length - 1);
    // The first label stands for the length of all, which saves measuring each. One fewer is
    // counted, because the outer labels are centered on the ends.
    const neededLength = lengthOf(write(first, undefined, unit).first ?? '') * (times.length - 1);
    return neededLength > Math.abs(this.EndCoord - this.StartCoord) ? getRegular() : { times, step };
  }

  #createWriter(): Writer {
    const { tickLabel, _locale = 'en-us', isRTL = false } = this.Options;
    const { converter } = tickLabel ?? {};
    // Accepts one converter or a list, in which the first writes the smaller level and the second
    // the larger one.
    const converters: readonly (ValueConverter | undefined)[] = converter ? [converter].flat() : [];
    if (converters.length > 0) {
      const { toConverterDate: toDate = (time: number) => time } = this.#labelSpace;
      return (time, previous, unit) => {
        const [first, second] = [0, 1].map((level) => convertTime(converters[level], time, previous, { unit, toDate }));
        return { first, second };
      };
    }
    const writer = new TimeWriter({ locale: _locale, isRightToLeft: isRTL, isUpright: !this.isHorizontal() });
    return (time, previous, unit) => writer.write(time, previous, unit);
  }
}

/**
 * A group is a time or an object with the time as its `id`. Everything else, including texts and
 * `Date` objects without an `id`, gives NaN, which the callers check for.
 */
function timeOf(group: unknown): number {
  const value: unknown = typeof group === 'object' && group !== null && 'id' in group ? group.id : group;
  return typeof value === 'number' ? value : Number.NaN;
}
