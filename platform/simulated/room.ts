import { noRoom } from '../databases/index.ts';
import { FileError } from '../files/index.ts';

/** The room on a simulated phone for databases and files. What was stored before can always be read. */
export class RoomControl {
  #findsPlace: (() => boolean) | undefined;

  /** From now on writes fail, but for those that still find a place. A transaction is one write. */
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
    if (this.#findsPlace?.() === false) throw noRoom();
  }

  takeForFile(): void {
    if (this.#findsPlace?.() === false) throw new FileError('no-room', 'The device is full');
  }
}
