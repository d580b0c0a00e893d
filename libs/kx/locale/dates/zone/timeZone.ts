import { withErrorInfo } from '../../converter/errorInfo.ts';

const oneMinute = 60_000;
const oneDay = 86_400_000;

/** Minutes west of UTC, from a text that ends in "GMT+05:30". */
function minutesWest(text: string): number {
  const [, sign, hours, minutes, seconds] = /GMT(?:([-+])(\d\d):(\d\d)(?::(\d\d))?)?$/.exec(text) ?? [];
  const size = Number(hours ?? 0) * 60 + Number(minutes ?? 0) + Number(seconds ?? 0) / 60;
  // Clocks once differed by seconds. Rounded this way, midnight stays on its day.
  return Math.ceil(sign === '-' ? size : 0 - size);
}

/**
 * The clock of a time zone. It changes between a few settings, one for each distance from UTC that was ever in use, which
 * go by their index.
 */
export class TimeZone {
  readonly #format: Intl.DateTimeFormat;
  readonly #offsets: number[] = [];
  readonly #atStartOfDay = new Map<number, number>();

  /** Throws the platform's error for an id that it doesn't know. */
  constructor(id: string) {
    this.#format = new Intl.DateTimeFormat('en', { timeZone: id, timeZoneName: 'longOffset' });
  }

  /** How far a setting is behind UTC, in minutes, as a date counts its own offset. */
  ofset(index: number): number {
    return this.#offsets[index] ?? 0;
  }

  /** The setting at a moment. */
  at(moment: number): number {
    const day = Math.floor(moment / oneDay);
    const setting = this.#startOf(day);
    return setting === this.#startOf(day + 1) ? setting : this.#ask(moment);
  }

  /**
   * The setting with which the clock shows a wall time, given as if it were UTC. In the hour that comes twice, `dst` asks for
   * summer time. A time that the clock skips counts from before the change, so that it comes out as much later; if strict,
   * it fails.
   */
  parse(wallTime: number, dst = false, isStrict = false): number {
    const day = Math.floor(wallTime / oneDay);
    const before = this.#startOf(day - 1);
    const after = this.#startOf(day + 2);
    if (before === after) return before;
    const [first, second] = [before, after].filter(
      (setting) => this.at(wallTime + this.ofset(setting) * oneMinute) === setting,
    );
    if (first === undefined) {
      if (!isStrict) return before;
      const value = new Date(wallTime).toISOString().slice(0, 'yyyy-mm-ddThh:mm'.length);
      throw withErrorInfo(new Error(`The clock skips ${value}.`), 'nonExistingTime', { value });
    }
    if (second === undefined) return first;
    return dst === this.ofset(first) < this.ofset(second) ? first : second;
  }

  #startOf(day: number): number {
    let setting = this.#atStartOfDay.get(day);
    if (setting === undefined) {
      setting = this.#ask(day * oneDay);
      this.#atStartOfDay.set(day, setting);
    }
    return setting;
  }

  #ask(moment: number): number {
    const offset = minutesWest(this.#format.format(moment));
    const known = this.#offsets.indexOf(offset);
    return known < 0 ? this.#offsets.push(offset) - 1 : known;
  }
}
