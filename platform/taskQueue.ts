/**
 * Returns a function that runs its callbacks one after another, so that each sees the changes of the previous one. If a
 * callback fails, only its caller gets the error, and the next callback runs anyway.
 */
export function createTaskQueue(): <Result>(work: () => Result | Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}
