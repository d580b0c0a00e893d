/** Returns how many milliseconds local time is ahead of UTC at a point in time. */
export type ClockOffset = (time: number) => number;

export const ownOffset: ClockOffset = (time) => -new Date(time).getTimezoneOffset() * 60_000;

/** Returns the local time as a timestamp that the UTC getters of a date can read. */
export const toClock = (time: number, offset: ClockOffset = ownOffset): number => time + offset(time);

/**
 * Returns the point in time at which clocks show this local time. A time that is skipped when daylight saving time
 * starts moves to the next hour.
 */
export function fromClock(clock: number, offset: ClockOffset = ownOffset): number {
  const before = clock - offset(clock - 86_400_000);
  const after = clock - offset(clock + 86_400_000);
  return toClock(before, offset) === clock || toClock(after, offset) !== clock ? before : after;
}
