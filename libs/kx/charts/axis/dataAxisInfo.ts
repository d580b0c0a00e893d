import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions, ValueConverter } from './axisOptions.ts';
import type { LabelRoom } from './labelRoom.ts';
import { NumericAxisInfo } from './numericAxisInfo.ts';
import { countSteps, removeStepError } from './rounding.ts';
import { getLabelGap, keepInside, skipUntilFree } from './spacing.ts';
import { type LabelLevel, type TickLabel, toStyle } from './tickLabels.ts';
import { LinearScaleAxisValueFormatter } from './valueFormatter.ts';

/** A numeric axis of a chart. */
export class DataAxisInfo extends NumericAxisInfo {
  readonly #room: LabelRoom;
  /** Values that have a label and a gridline. */
  readonly #ticks: readonly number[];
  readonly #labels: readonly TickLabel[];

  constructor(options: AxisOptions, bounds: Rectangle, room: LabelRoom) {
    super(options, bounds);
    this.#room = room;
    const ticks = this.#findMajorTicks();
    const labels = options.tickLabel?.rendered === 'off' ? [] : this.#createLabels(ticks);
    const keeps = this.#chooseTicks(ticks, labels);
    this.#ticks = ticks.filter(keeps);
    this.#labels = labels.filter((_, index) => keeps(undefined, index));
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
    const { measure, depth } = this.#room;
    const isHorizontal = this.isHorizontal();
    const style = toStyle(this.Options.tickLabel?.style);
    const room = isHorizontal ? Math.abs(this.EndCoord - this.StartCoord) : depth;
    const write = this.#createWriter();
    return ticks.map((tick) => {
      const text = write(tick);
      const place = this.GetUnboundedCoordAt(tick) ?? 0;
      const coord = isHorizontal ? keepInside(place, measure.getWidth(text, style), ...this.getLabelSpan()) : place;
      return { text, coord, room, maxLines: 1, style };
    });
  }

  /**
   * If there is no space for all labels, keeps only every nth one. Zero is always kept, and the last label if possible.
   */
  #chooseTicks(ticks: readonly number[], labels: readonly TickLabel[]): (tick: unknown, index: number) => boolean {
    if (this.Position === 'tangential') return () => true;
    const { measure } = this.#room;
    const isHorizontal = this.isHorizontal();
    const style = toStyle(this.Options.tickLabel?.style);
    const placeOf = ({ text, coord }: TickLabel) => ({
      coord,
      length: isHorizontal ? measure.getWidth(text, style) : measure.getLineHeight(style),
    });
    const least = skipUntilFree(labels, getLabelGap(measure, isHorizontal, style), placeOf) + 1;
    const zero = Math.max(0, ticks.indexOf(0));
    const last = ticks.length - 1 - zero;
    const isEven = (every: number) => last % every === 0 && last > 0;
    const every = [least, least + 1, least + 2].find((count) => least > 1 && isEven(count)) ?? least;
    return (_, index) => (index - zero) % every === 0;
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

  #createWriter(): (tick: number) => string {
    const { converter, scaling } = this.Options.tickLabel ?? {};
    const own: ValueConverter | undefined = isList(converter) ? converter[0] : converter;
    const { globalMin, globalMax, majorIncrement } = this.Scale;
    if (!this.isLog()) {
      const formatter = new LinearScaleAxisValueFormatter(globalMin, globalMax, majorIncrement, scaling);
      return (tick) => formatter.format(tick, own);
    }
    // No scale suits all values from 0.1 to 100,000, so each value gets its own.
    return (tick) => {
      const value = this.Scale.linearToActual(tick);
      return new LinearScaleAxisValueFormatter(value, value, value, scaling).format(value, own);
    };
  }
}

const isList = (converter: unknown): converter is readonly (ValueConverter | undefined)[] => Array.isArray(converter);
