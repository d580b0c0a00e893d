/**
 * Returns a function that runs its callbacks one after another, so that each finds the results of the previous one.
 * Only the caller of a failed callback gets its error: the next callback runs anyway.
 */
export function createTaskQueue(): <Result>(work: () => Result | Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}
