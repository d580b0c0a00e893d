import { TimeZone } from './timeZone.ts';

class TimeZones {
  readonly #zones = new Map<string, TimeZone>();

  /** Each keeps what it has learnt from the platform. */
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
