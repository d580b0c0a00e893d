import { createDeviceFullError } from '../databases/index.ts';
import { FileError } from '../files/index.ts';

/** Free space on a simulated phone for databases and files. Stored data can always be read. */
export class RoomControl {
  #findsPlace: (() => boolean) | undefined;

  /** Makes writes fail from now on, unless `findsPlace` returns true for them. A transaction is one write. */
  fillUp(findsPlace = () => false): void {
    this.#findsPlace = findsPlace;
  }

  makeRoom(): void {
    this.#findsPlace = undefined;
  }

  get isFull(): boolean {
    return this.#findsPlace !== undefined;
  }

  takeForDatabase(): void {
    if (this.#findsPlace?.() === false) throw createDeviceFullError();
  }

  takeForFile(): void {
    if (this.#findsPlace?.() === false) throw new FileError('no-room', 'The device is full');
  }
}
