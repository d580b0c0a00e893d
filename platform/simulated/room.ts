import { createDeviceFullError } from '../databases/index.ts';
import { FileError } from '../files/index.ts';

/** Free space on a simulated phone for databases and files. Stored data can always be read. */
export class RoomControl {
  #hasRoom: (() => boolean) | undefined;

  /** Makes writes fail from now on, unless `hasRoom` returns true for them. A transaction is one write. */
  fillUp(hasRoom = () => false): void {
    this.#hasRoom = hasRoom;
  }

  makeRoom(): void {
    this.#hasRoom = undefined;
  }

  get isFull(): boolean {
    return this.#hasRoom !== undefined;
  }

  takeForDatabase(): void {
    if (this.#hasRoom?.() === false) throw createDeviceFullError();
  }

  takeForFile(): void {
    if (this.#hasRoom?.() === false) throw new FileError('no-room', 'The device is full');
  }
}
