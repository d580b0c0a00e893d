/** How many milliseconds the clocks are ahead of UTC at a point in time. */
export type ClockOffset = (time: number) => number;

export const ownOffset: ClockOffset = (time) => -new Date(time).getTimezoneOffset() * 60_000;

/** What the clocks show, as if they showed UTC: read it by the UTC getters of a date. */
export const toClock = (time: number, offset: ClockOffset = ownOffset): number => time + offset(time);

/** The point in time at which the clocks show this. In the hour that summer time skips, it is the one after it. */
export function fromClock(clock: number, offset: ClockOffset = ownOffset): number {
  const before = clock - offset(clock - 86_400_000);
  const after = clock - offset(clock + 86_400_000);
  return toClock(before, offset) === clock || toClock(after, offset) !== clock ? before : after;
}
