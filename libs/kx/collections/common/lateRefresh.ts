import type { BusyTasks } from './busyTasks.ts';

/** Pages often set several properties one after the other, for which a collection is rebuilt only once. */
export class LateRefresh {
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
