import { Logger } from '../kernel/logger.ts';

export interface TaskQueueOwner {
  /** The first task of a chain is about to run. Returns what ends the busy state. */
  begin(): () => void;
  /** The last one is done, and none has failed. */
  handleDrained(): void;
}

/**
 * Runs what changes rows, columns or sizes one after the other. When a task fails, those that wait behind it fail with it,
 * since they count on what it should have done. Never wait for a queued task inside another one: neither would end.
 */
export class TaskQueue {
  #last: Promise<unknown> | undefined;
  #count = 0;
  #end = (): void => {};
  #isOver = false;

  constructor(private readonly owner: TaskQueueOwner) {}

  /** Whether tasks run or wait besides the one that asks. */
  get hasOthers(): boolean {
    return this.#count > 1;
  }

  get isBusy(): boolean {
    return this.#count > 0;
  }

  add<Result>(task: () => Result | Promise<Result>): Promise<Result | undefined> {
    if (this.#count++ === 0) this.#end = this.owner.begin();
    const run = async () => (this.#isOver ? undefined : task());
    const result = this.#last ? this.#last.then(run) : Promise.resolve().then(run);
    this.#last = result;
    result.then(
      () => this.#finish(),
      (reason) => this.#finish({ reason }),
    );
    return result;
  }

  /** Tasks that wait are dropped. */
  destroy(): void {
    this.#isOver = true;
  }

  #finish(failure?: { readonly reason: unknown }): void {
    if (--this.#count > 0) return;
    this.#last = undefined;
    try {
      if (failure) Logger.error('A change of a table failed:', failure.reason);
      else if (!this.#isOver) this.owner.handleDrained();
    } catch (reason) {
      Logger.error('A table could not be finished:', reason);
    } finally {
      // What has drained may have queued the next task.
      if (this.#count === 0) this.#end();
    }
  }
}
