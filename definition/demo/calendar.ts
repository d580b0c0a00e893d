const two = (part: number) => String(part).padStart(2, '0');

/** Days and times of the demonstration, all told from today. */
export class Calendar {
  readonly #today: Date;

  constructor(today: Date) {
    this.#today = today;
  }

  /** "2026-12-26" */
  day(fromToday: number): string {
    const { year, month, day } = this.#parts(fromToday);
    return `${year}-${two(month + 1)}-${two(day)}`;
  }

  /** "2026-12-26T09:30:00", at that hour wherever it is read. */
  at(fromToday: number, time: string): string {
    return `${this.day(fromToday)}T${time}:00`;
  }

  /** A moment that the server noted. */
  moment(fromToday: number, hour = 12): string {
    const { year, month, day } = this.#parts(fromToday);
    return new Date(Date.UTC(year, month, day, hour)).toISOString();
  }

  #parts(fromToday: number) {
    const date = new Date(this.#today.getFullYear(), this.#today.getMonth(), this.#today.getDate() + fromToday);
    return { year: date.getFullYear(), month: date.getMonth(), day: date.getDate() };
  }
}
