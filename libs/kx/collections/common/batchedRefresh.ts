import type { BusyTasks } from './busyTasks.ts';

/** Rebuilds a collection only once when the application sets several properties in a row. */
export class BatchedRefresh {
  #isAwaited = false;

  constructor(
    private readonly tasks: BusyTasks,
    private readonly refresh: () => void,
  ) {}

  request(): void {
    if (this.#isAwaited) return;
    this.#isAwaited = true;
    const end = this.tasks.begin('refreshing');
    queueMicrotask(() => {
      this.#isAwaited = false;
      try {
        this.refresh();
      } finally {
        end();
      }
    });
  }
}
