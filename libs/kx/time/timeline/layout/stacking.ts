/** Section of the time axis that a bubble covers, and its size across the axis. */
export interface Stackable {
  readonly from: number;
  readonly to: number;
  readonly size: number;
}

interface Placed {
  readonly to: number;
  readonly near: number;
  readonly far: number;
}

/**
 * Returns the distance of each bubble from the axis, as small as the previous ones allow. Expects bubbles sorted by
 * start, so that only those that haven't ended yet count. Bubbles that touch count as overlapping.
 */
export function stack(bubbles: readonly Stackable[], nearest: number, gap: number): readonly number[] {
  /** Sorted by distance from the axis. */
  let overlapping: Placed[] = [];
  return bubbles.map(({ from, to, size }) => {
    overlapping = overlapping.filter((other) => other.to >= from);
    let near = nearest;
    let index = 0;
    for (; index < overlapping.length; index++) {
      const other = overlapping[index];
      if (!other || near + size + gap <= other.near) break;
      near = Math.max(near, other.far + gap);
    }
    overlapping.splice(index, 0, { to, near, far: near + size });
    return near;
  });
}
