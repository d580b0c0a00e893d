import { Logger } from '../kernel/logger.ts';

export interface TaskQueueOwner {
  /** Called before the first task of a chain runs. Returns a function that ends the busy state. */
  begin(): () => void;
  /** Called after the last task of a chain, unless it has failed. */
  handleDrained(): void;
}

interface TaskOptions {
  /** True if the task doesn't depend on the previous ones, and runs even if they have failed. */
  readonly isIndependent?: boolean;
}

/**
 * Runs changes of rows, columns or sizes one after another. If a task fails, the tasks queued after it also fail, up to
 * the next independent one. Never await a queued task inside another one: both would wait forever.
 */
export class TaskQueue {
  #lastResult: Promise<unknown> | undefined;
  #count = 0;
  #endBusyState: (() => void) | undefined;
  #isDestroyed = false;

  constructor(private readonly owner: TaskQueueOwner) {}

  /** Whether tasks are running or queued, not counting the task that reads this. */
  get hasOthers(): boolean {
    return this.#count > 1;
  }

  get isBusy(): boolean {
    return this.#count > 0;
  }

  add<Result>(
    task: () => Result | Promise<Result>,
    { isIndependent = false }: TaskOptions = {},
  ): Promise<Result | undefined> {
    this.#count++;
    // `handleDrained` may add a task before the previous busy state ends.
    this.#endBusyState ??= this.owner.begin();
    const run = async () => (this.#isDestroyed ? undefined : task());
    const runAfterFailure = (reason: unknown) => {
      logFailure(reason);
      return run();
    };
    const result = (this.#lastResult ?? Promise.resolve()).then(run, isIndependent ? runAfterFailure : undefined);
    this.#lastResult = result;
    result.then(
      () => this.#finish(),
      (reason) => this.#finish({ reason }),
    );
    return result;
  }

  /** Drops all queued tasks. */
  destroy(): void {
    this.#isDestroyed = true;
  }

  #finish(failure?: { readonly reason: unknown }): void {
    if (--this.#count > 0) return;
    this.#lastResult = undefined;
    try {
      if (failure) logFailure(failure.reason);
      else if (!this.#isDestroyed) this.owner.handleDrained();
    } catch (reason) {
      Logger.error('Failed to update a table after its changes:', reason);
    } finally {
      if (this.#count === 0) {
        this.#endBusyState?.();
        this.#endBusyState = undefined;
      }
    }
  }
}

function logFailure(reason: unknown): void {
  Logger.error('Failed to change a table:', reason);
}
