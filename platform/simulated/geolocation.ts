/*
 * Keeps the phone's coordinates in a control that tests change, and gives them to the app through
 * a wrapper tied to one run. The position is read inside `perform`, so an unknown position reaches
 * the app as a rejected promise, not as a synchronous throw.
 */
import type { Geolocation, Position } from '../geolocation.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Position of the phone. Unknown until the test sets it. */
export class GeolocationControl {
  #coords: Position['coords'] | undefined;

  moveTo(latitude: number, longitude: number, accuracy = 5): void {
    this.#coords = { latitude, longitude, accuracy };
  }

  lose(): void {
    this.#coords = undefined;
  }

  get position(): Position {
    if (!this.#coords) throw new Error('The position is unknown');
    // The timestamp is the time of reading, not of the last move.
    return { coords: this.#coords, timestamp: Date.now() };
  }
}

export class SimulatedGeolocation implements Geolocation {
  constructor(
    private readonly control: GeolocationControl,
    private readonly run: Run,
  ) {}

  currentPosition(): Promise<Position> {
    return perform(this.run, () => this.control.position);
  }
}
