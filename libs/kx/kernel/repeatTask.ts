/**
 * Returns a function that runs a task. If it's called while the task is running, the task runs again afterwards. Data
 * that changes faster than it arrives would otherwise never appear, because each change would start over. The task must
 * not reject.
 */
export function repeatTask(task: () => Promise<unknown>): () => void {
  let isRunning = false;
  let isDue = false;
  const run = async () => {
    isRunning = true;
    while (isDue) {
      isDue = false;
      await task();
    }
    isRunning = false;
  };
  return () => {
    isDue = true;
    if (!isRunning) void run();
  };
}
