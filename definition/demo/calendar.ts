const twoDigits = (part: number) => String(part).padStart(2, '0');

/** Returns a time such as "2026-12-26T09:30:00+00:00". */
export const toServerTime = (date: Date) => `${date.toISOString().slice(0, 19)}+00:00`;

/** Dates and times of the demo data, relative to today. */
export class Calendar {
  readonly #today: Date;

  constructor(today: Date) {
    this.#today = today;
  }

  /** Returns a date such as "2026-12-26". */
  day(fromToday: number): string {
    const { year, month, day } = this.#parts(fromToday);
    return `${year}-${twoDigits(month + 1)}-${twoDigits(day)}`;
  }

  /** Converts a local time to the server's format, such as "2026-12-26T09:30:00+00:00". */
  at(fromToday: number, time: string): string {
    return toServerTime(new Date(`${this.day(fromToday)}T${time}`));
  }

  /** Returns a timestamp that the server sets. It doesn't depend on the local time zone. */
  moment(fromToday: number, hour = 12): string {
    const { year, month, day } = this.#parts(fromToday);
    return toServerTime(new Date(Date.UTC(year, month, day, hour)));
  }

  #parts(fromToday: number) {
    const date = new Date(this.#today.getFullYear(), this.#today.getMonth(), this.#today.getDate() + fromToday);
    return { year: date.getFullYear(), month: date.getMonth(), day: date.getDate() };
  }
}
