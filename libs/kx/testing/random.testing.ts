/**
 * Creates a generator of pseudo-random integers. The same seed gives the same numbers, so that failures can be
 * reproduced.
 */
export function randomFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}
