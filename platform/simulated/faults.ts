import type { Platform } from '../platform.ts';
import { RoomControl } from './room.ts';
import type { Run } from './run.ts';

type OperationsOf<Kind extends keyof Platform> = Kind extends keyof Platform
  ? `${Kind}.${keyof NonNullable<Platform[Kind]> & string}`
  : never;

/** What a test can make fail. "databases.execute" is any one statement. */
export type Operation =
  OperationsOf<'clipboard' | 'files' | 'http' | 'keychain' | 'links' | 'shareSheet'> | 'databases.execute';

/** Failures that a test ordered, each for one call. */
export class Faults {
  readonly room = new RoomControl();
  readonly #ordered = new Map<Operation, Error[]>();

  /** Lets the next call of `operation` fail; ordered again, the one after it too. */
  order(operation: Operation, error: Error): void {
    const errors = this.#ordered.get(operation);
    if (errors) errors.push(error);
    else this.#ordered.set(operation, [error]);
  }

  /** Throws the error that was ordered for this call. Called before the operation changes anything. */
  before(operation: Operation): void {
    const error = this.#ordered.get(operation)?.shift();
    if (error) throw error;
  }
}

/** Counts the database statements of one run, so that a test can kill it at any of them. */
export class Statements {
  #left: number | undefined;

  constructor(
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  /** Kills the run at the `count`th statement from now on, which is not executed any more. */
  killAt(count: number): void {
    this.#left = count;
  }

  /** Throws when the statement must not be executed; the open transaction is then rolled back. */
  beforeStatement(): void {
    if (this.#left !== undefined && --this.#left <= 0) this.run.kill();
    if (this.run.killed) throw new Error('The simulated phone was killed');
    this.faults.before('databases.execute');
  }

  /** Throws when the device has no room for what a transaction has written. */
  takeRoom(): void {
    this.faults.room.takeForDatabase();
  }
}
