export type Day = readonly [year: number, month: number, day: number];

/** First and last millisecond. */
export interface Span {
  readonly startDate: number;
  readonly endDate: number;
  /** True for the start of an appointment: "my 10 o'clock" isn't one from 9:30 to 10:15. */
  readonly isStart?: boolean;
  /** How often this comes again. "In the afternoon" can mean that of another day, and "Sunday" one of another week. */
  readonly repeats?: 'day' | 'week' | 'month';
  /**
   * The distance from the days that the conversation is about, as in "and the week after". For "the Monday after", the
   * weekday, and for "that Monday", also a count of 0. For "before that", the side of the last appointment, on the same
   * day.
   */
  readonly fromList?:
    | { readonly count: number; readonly unit: Unit }
    | { readonly weekday: number; readonly count?: 0 }
    | { readonly side: 'before' | 'after' };
  /** True for "then" in "remind me to call her then", which can also mean nothing. */
  readonly isOptional?: boolean;
  /** True for a part of the days that the conversation is about: "anything else in the afternoon", "on the Wednesday" */
  readonly isOfLastDays?: boolean;
}

export type Unit = 'day' | 'week' | 'month' | 'quarter' | 'year';

/** The user's local date and time. Without a time zone, the server's is used. */
export class UserTime {
  /** The user's local time, stored as if it were UTC. */
  readonly #wall: Date;

  constructor(
    readonly now: Date,
    private readonly zone?: string,
  ) {
    this.#wall = new Date(now.getTime() + this.#offsetAt(now.getTime()));
  }

  get today(): Day {
    return [this.#wall.getUTCFullYear(), this.#wall.getUTCMonth(), this.#wall.getUTCDate()];
  }

  /** Days since Monday. */
  get weekday(): number {
    return (this.#wall.getUTCDay() + 6) % 7;
  }

  /** Returns the moment at which the user's clock shows this time. Days and months that are out of range roll over. */
  momentOf([year, month, day]: Day, hour = 0, minute = 0): number {
    const wall = Date.UTC(year, month, day, hour, minute);
    // The offset can differ between the two moments, in the night when the clocks change.
    return wall - this.#offsetAt(wall - this.#offsetAt(wall));
  }

  /** Returns the span from midnight of `first` to the end of the day before `next`. */
  span(first: Day, next: Day): Span {
    return { startDate: this.momentOf(first), endDate: this.momentOf(next) - 1 };
  }

  /** Returns a whole day, week, month, quarter or year. The current one has the offset 0. */
  spanOf(unit: Unit, offset: number): Span {
    const [year, month, day] = this.today;
    const monday = day - this.weekday;
    const quarter = month - (month % 3);
    const firstDays: Readonly<Record<Unit, (position: number) => Day>> = {
      day: (position) => [year, month, day + position],
      week: (position) => [year, month, monday + 7 * position],
      month: (position) => [year, month + position, 1],
      quarter: (position) => [year, quarter + 3 * position, 1],
      year: (position) => [year + position, 0, 1],
    };
    return this.span(firstDays[unit](offset), firstDays[unit](offset + 1));
  }

  /** Returns the day that is a number of days, weeks, months or years away from today. */
  dayAway(count: number, unit: Unit = 'day'): Span {
    const [year, month, day] = this.today;
    const months = { day: 0, week: 0, month: 1, quarter: 3, year: 12 }[unit] * count;
    const days = { day: 1, week: 7, month: 0, quarter: 0, year: 0 }[unit] * count;
    // A month after January 31 is the last day of February.
    const lastDay = new Date(Date.UTC(year, month + months + 1, 0)).getUTCDate();
    const start = Math.min(day, lastDay) + days;
    return this.span([year, month + months, start], [year, month + months, start + 1]);
  }

  #offsetAt(moment: number): number {
    const wall = new Date(moment).toLocaleString('sv', { timeZone: this.zone });
    return Date.parse(`${wall.replace(' ', 'T')}Z`) - Math.floor(moment / 1000) * 1000;
  }
}
