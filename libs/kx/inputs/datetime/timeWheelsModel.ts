import type { TimeIncrement } from './timeIncrement.ts';

/** The wheels for hours, minutes, and AM or PM, named by their letters in `wheelOrder`. */
export type WheelName = 'h' | 'm' | 'a';

export interface TimeFormat {
  /** Letters of the wheels, in the order in which they are shown. */
  readonly wheelOrder: string;
  /** The letter for hours in the pattern: "h" from 1 to 12, "K" from 0 to 11, "H" from 0 to 23, "k" from 1 to 24. */
  readonly hours: 'h' | 'H' | 'k' | 'K';
  readonly areHoursPadded: boolean;
}

/** Times are minutes since midnight. */
export interface TimeSettings extends TimeFormat {
  readonly increment: Pick<TimeIncrement, 'hourIncr' | 'minuteIncr'>;
  /** The time that the wheels showed first. It can be chosen even if it's between two steps. */
  readonly initial: number;
  readonly min?: number | undefined;
  readonly max?: number | undefined;
  readonly dayPeriods: { readonly am: string; readonly pm: string };
  readonly writeNumber: (value: number, digits: number) => string;
}

/** A line of a wheel. Times are minutes since midnight. */
export interface WheelItem {
  readonly text: string;
  /** The time after the wheel is turned to this line. */
  readonly time: number;
  readonly isDisabled: boolean;
  /** Whether the wheel currently shows this line. */
  readonly isCurrent: boolean;
}

const oneDay = 24 * 60;
const halfDay = oneDay / 2;

/** Returns the format of the wheels for a converter's time pattern, such as "h:mm a". */
export function _getTimePositioning(pattern: string, locale: string): TimeFormat {
  const letters = pattern.replace(/'[^']*'/g, '').replace(/[^hHkKma]/g, '');
  const hourLetters = /[hHkK]+/.exec(letters)?.[0] ?? '';
  const [hours] = hourLetters;
  const order = letters
    .replace(/[hHkK]+/, 'h')
    .replace(/m+/, 'm')
    .replace(/a+/, 'a');
  // In these languages the wheels are arranged from right to left, but times are read from left to right.
  const isRightToLeft = ['ar', 'he'].includes(locale.split(/[-_]/)[0] ?? '');
  const swapped: Readonly<Record<string, string>> = { h: 'm', m: 'h' };
  return {
    wheelOrder: isRightToLeft ? order.replace(/[hm]/g, (letter) => swapped[letter] ?? letter) : order,
    hours: hours === 'h' || hours === 'K' || hours === 'k' ? hours : 'H',
    areHoursPadded: hourLetters.length > 1,
  };
}

const stepOf = (increment: number) => (Number.isFinite(increment) && increment > 0 ? increment : 1);

const has12Hours = ({ hours }: TimeFormat) => hours === 'h' || hours === 'K';

/** Whether hours and minutes change together, as in steps of one and a half hours. */
export const areLinked = ({ increment: { hourIncr, minuteIncr } }: TimeSettings): boolean =>
  hourIncr > 0 && minuteIncr > 0;

function getWheelValues(end: number, step: number, initial: number): readonly number[] {
  const regularValues = Array.from({ length: Math.ceil(end / step) }, (_, index) => index * step);
  return regularValues.includes(initial)
    ? regularValues
    : [...regularValues, initial].sort((first, second) => first - second);
}

function writeHours(time: number, settings: TimeSettings): string {
  const hour = Math.floor(time / 60);
  const displayedHour = { H: hour, k: hour || 24, K: hour % 12, h: hour % 12 || 12 }[settings.hours];
  return settings.writeNumber(displayedHour, settings.areHoursPadded ? 2 : 1);
}

/** Returns the lines of a wheel for the current time. */
export function wheelItems(wheel: WheelName, time: number, settings: TimeSettings): readonly WheelItem[] {
  const { increment, initial, min = 0, max = oneDay - 1 } = settings;
  // The wheel shows this line for all times between `from` and `to`.
  const item = (text: string, itemTime: number, from = itemTime, to = itemTime): WheelItem => ({
    text,
    // Moves the time into the limits, because an hour can be allowed, but not together with the current minutes.
    time: Math.min(Math.max(itemTime, min), max),
    isDisabled: to < min || from > max,
    isCurrent: time >= from && time <= to,
  });
  const writeMinutes = (minutes: number) => settings.writeNumber(minutes % 60, 2);
  if (wheel === 'a') {
    const timeInHalfDay = time % halfDay;
    return [
      item(settings.dayPeriods.am, timeInHalfDay, 0, halfDay - 1),
      item(settings.dayPeriods.pm, timeInHalfDay + halfDay, halfDay, oneDay - 1),
    ];
  }
  if (areLinked(settings)) {
    const step = stepOf(increment.hourIncr) * 60 + stepOf(increment.minuteIncr);
    const write = wheel === 'h' ? (each: number) => writeHours(each, settings) : writeMinutes;
    return getWheelValues(oneDay, step, initial).map((each) => item(write(each), each));
  }
  if (wheel === 'm') {
    const hour = time - (time % 60);
    return getWheelValues(60, stepOf(increment.minuteIncr), initial % 60).map((minute) =>
      item(writeMinutes(minute), hour + minute),
    );
  }
  const start = has12Hours(settings) && time >= halfDay ? halfDay : 0;
  const initialHour = Math.floor((initial % (has12Hours(settings) ? halfDay : oneDay)) / 60);
  return getWheelValues(has12Hours(settings) ? 12 : 24, stepOf(increment.hourIncr), initialHour).map((hour) => {
    const from = start + hour * 60;
    return item(writeHours(from, settings), from + (time % 60), from, from + 59);
  });
}

/**
 * Returns the index of the nearest enabled line, searching in the direction of the turn first. Returns -1 if there is
 * none.
 */
export function nearestEnabled(items: readonly WheelItem[], index: number, direction: number): number {
  const find = (step: number) => {
    let nearest = index;
    while (items[nearest]?.isDisabled) nearest += step;
    return items[nearest] ? nearest : undefined;
  };
  return find(direction || 1) ?? find(-(direction || 1)) ?? -1;
}
