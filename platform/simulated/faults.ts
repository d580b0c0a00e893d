import type { Platform } from '../platform.ts';
import { RoomControl } from './room.ts';
import type { Run } from './run.ts';

type OperationsOf<Kind extends keyof Platform> = Kind extends keyof Platform
  ? `${Kind}.${keyof NonNullable<Platform[Kind]> & string}`
  : never;

/** An operation that tests can make fail. "databases.execute" stands for any single statement. */
export type Operation =
  OperationsOf<'clipboard' | 'files' | 'http' | 'keychain' | 'links' | 'shareSheet'> | 'databases.execute';

/** Failures that a test has requested, each for one call. */
export class Faults {
  readonly room = new RoomControl();
  readonly #pendingErrors = new Map<Operation, Error[]>();

  /** Makes the next call of `operation` fail. If called again, the call after that fails, too. */
  failNext(operation: Operation, error: Error): void {
    const errors = this.#pendingErrors.get(operation);
    if (errors) errors.push(error);
    else this.#pendingErrors.set(operation, [error]);
  }

  /** Throws the error that was requested for this call. Must be called before the operation changes anything. */
  before(operation: Operation): void {
    const error = this.#pendingErrors.get(operation)?.shift();
    if (error) throw error;
  }
}

/** Counts the database statements of one run, so that a test can kill it at any of them. */
export class Statements {
  #remainingStatements: number | undefined;

  constructor(
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  /** Kills the run at the `count`th statement from now on, which is no longer executed. */
  killAt(count: number): void {
    this.#remainingStatements = count;
  }

  /** Throws if the statement must not be executed. The open transaction is then rolled back. */
  beforeStatement(): void {
    if (this.#remainingStatements !== undefined && --this.#remainingStatements <= 0) this.run.kill();
    if (this.run.killed) throw new Error('The simulated phone was killed');
    this.faults.before('databases.execute');
  }

  /** Throws if the device has no space for the changes of a transaction. */
  ensureSpace(): void {
    this.faults.room.takeForDatabase();
  }
}
