const second = 1000;
const minute = 60 * second;
const hour = 60 * minute;
const day = 24 * hour;

type CountedKey = 'relTimeMin' | 'relTimeHr' | 'relTimeDay' | 'relTimeMon' | 'relTimeYr';

/** Units with their length and the highest count that is displayed in them. */
const units: readonly (readonly [key: CountedKey, length: number, highest: number])[] = [
  ['relTimeMin', minute, 60],
  ['relTimeHr', hour, 24],
  ['relTimeDay', day, 30],
  ['relTimeMon', 30 * day, 12],
  ['relTimeYr', 360 * day, Number.POSITIVE_INFINITY],
];

export interface RelativeTime {
  readonly key: 'relTimeNow' | 'relTimeMoment' | CountedKey;
  readonly count: number;
  /** Milliseconds until the description changes. */
  readonly untilChange: number;
}

/** Describes how long ago something happened. `elapsed` is in milliseconds. */
export function relativeTime(elapsed: number): RelativeTime {
  if (elapsed < 10 * second) return { key: 'relTimeNow', count: 0, untilChange: 10 * second - elapsed };
  if (elapsed < minute) return { key: 'relTimeMoment', count: 0, untilChange: minute - elapsed };
  for (const [key, length, highest] of units) {
    const count = Math.floor(elapsed / length);
    if (count <= highest) return { key, count, untilChange: (count + 1) * length - elapsed };
  }
  throw new RangeError(`Invalid elapsed time: ${elapsed}`);
}
