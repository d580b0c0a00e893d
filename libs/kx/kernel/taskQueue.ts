/**
 * Returns a function that runs tasks one after another. Each task sees the results of the previous one. An error only
 * affects the caller of that task, and the next task runs anyway.
 */
export function createTaskQueue(): <Result>(work: () => Result | Promise<Result>) => Promise<Result> {
  let lastTask: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = lastTask.then(work);
    lastTask = result.catch(() => {});
    return result;
  };
}
