import { TimeZone } from './timeZone.ts';

class TimeZones {
  readonly #zones = new Map<string, TimeZone>();

  /** Returns the same object for the same id, since it caches data from `Intl`. */
  getZone(id: string): TimeZone {
    let zone = this.#zones.get(id);
    if (!zone) {
      zone = new TimeZone(id);
      this.#zones.set(id, zone);
    }
    return zone;
  }
}

const zones = new TimeZones();

export const CrvTimeZone = { getInstance: () => zones };
