/** Returns how many milliseconds local time is ahead of UTC at a point in time. */
export type ClockOffset = (time: number) => number;

export const localOffset: ClockOffset = (time) => -new Date(time).getTimezoneOffset() * 60_000;

/** Returns the local time as a timestamp that the UTC getters of a date can read. */
export const toLocalTime = (time: number, offset: ClockOffset = localOffset): number => time + offset(time);

/**
 * Returns the point in time at which clocks show this local time. A local time that doesn't exist, because daylight
 * saving time starts, moves to the next hour.
 */
export function fromLocalTime(localTime: number, offset: ClockOffset = localOffset): number {
  const withEarlierOffset = localTime - offset(localTime - 86_400_000);
  const withLaterOffset = localTime - offset(localTime + 86_400_000);
  return toLocalTime(withEarlierOffset, offset) === localTime || toLocalTime(withLaterOffset, offset) !== localTime
    ? withEarlierOffset
    : withLaterOffset;
}
