import type { TimeTable } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import type { Direction } from './timeAxisCalendar.ts';

/** Scale whose intervals, or only their labels, are predefined in the options. */
export class TimeTableScale {
  /** In ascending order. */
  readonly times: readonly number[];
  readonly #labels: ReadonlyMap<number, string>;

  constructor({ times, labels }: TimeTable) {
    this.times = times.map((time) => toTime(time) ?? Number.NaN).filter((time) => !Number.isNaN(time));
    this.#labels = new Map(times.map((time, index) => [toTime(time) ?? Number.NaN, labels[index] ?? '']));
  }

  getLabel(time: number): string | undefined {
    return this.#labels.get(time);
  }

  /** Returns the latest predefined time up to this one. If there is none, returns the first. */
  getStart(time: number): number {
    return this.times.findLast((one) => one <= time) ?? this.times[0] ?? time;
  }

  getAdjacent(time: number, direction: Direction): number {
    const adjacent =
      direction === 'next' ? this.times.find((one) => one > time) : this.times.findLast((one) => one < time);
    return adjacent ?? time;
  }

  getStarts(from: number, to: number): readonly number[] {
    const first = this.getStart(from);
    const end = this.times.find((time) => time >= to) ?? Number.POSITIVE_INFINITY;
    return this.times.filter((time) => time >= first && time <= end);
  }
}
