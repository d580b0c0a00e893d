import { withErrorInfo } from '../../converter/errorInfo.ts';

const oneMinute = 60_000;
const oneDay = 86_400_000;

/** Returns minutes west of UTC for a text that ends with "GMT+05:30". */
function minutesWest(text: string): number {
  const [, sign, hours, minutes, seconds] = /GMT(?:([-+])(\d\d):(\d\d)(?::(\d\d))?)?$/.exec(text) ?? [];
  const distance = Number(hours ?? 0) * 60 + Number(minutes ?? 0) + Number(seconds ?? 0) / 60;
  // Offsets once included seconds. Rounding up keeps midnight on the right day.
  return Math.ceil(sign === '-' ? distance : 0 - distance);
}

/**
 * The clock of a time zone. It keeps a list of all offsets from UTC that it has found. A "setting" is an index in this
 * list.
 */
export class TimeZone {
  readonly #format: Intl.DateTimeFormat;
  readonly #offsets: number[] = [];
  readonly #settingsAtStartOfDay = new Map<number, number>();

  /** Throws the error of `Intl` for an unknown id. */
  constructor(id: string) {
    this.#format = new Intl.DateTimeFormat('en', { timeZone: id, timeZoneName: 'longOffset' });
  }

  /**
   * Returns how many minutes a setting is behind UTC, like `getTimezoneOffset` of a date. Applications call it by this
   * misspelled name.
   */
  ofset(index: number): number {
    return this.#offsets[index] ?? 0;
  }

  /** Returns the setting at a moment. */
  at(moment: number): number {
    const day = Math.floor(moment / oneDay);
    const setting = this.#getSettingAtStartOf(day);
    return setting === this.#getSettingAtStartOf(day + 1) ? setting : this.#readSetting(moment);
  }

  /**
   * Returns the setting for a wall time, which is given as if it were UTC. In an hour that occurs twice, `dst` selects
   * daylight saving time. For a time that the clock skips, returns the setting before the change, which results in a
   * later time. With `isStrict`, such a time throws.
   */
  parse(wallTime: number, dst = false, isStrict = false): number {
    const day = Math.floor(wallTime / oneDay);
    const before = this.#getSettingAtStartOf(day - 1);
    const after = this.#getSettingAtStartOf(day + 2);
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

  #getSettingAtStartOf(day: number): number {
    let setting = this.#settingsAtStartOfDay.get(day);
    if (setting === undefined) {
      setting = this.#readSetting(day * oneDay);
      this.#settingsAtStartOfDay.set(day, setting);
    }
    return setting;
  }

  #readSetting(moment: number): number {
    const offset = minutesWest(this.#format.format(moment));
    const known = this.#offsets.indexOf(offset);
    return known < 0 ? this.#offsets.push(offset) - 1 : known;
  }
}
