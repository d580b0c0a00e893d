/**
 * Returns a function that runs what it is given one after the other, so that each finds what the one before has left. A
 * failure is told to its caller alone: the next one has its turn all the same.
 */
export function createTurns(): <Result>(work: () => Result | Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}
