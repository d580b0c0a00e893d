/** What a bubble takes along the time, and how large it is across it. */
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
 * How far each bubble lies from the axis: as near as those before it let it. They come in the order in which they begin, so that only
 * those count that have not ended yet. Bubbles that touch are in each other's way.
 */
export function stack(bubbles: readonly Stackable[], nearest: number, gap: number): readonly number[] {
  /** By how far they lie from the axis. */
  let open: Placed[] = [];
  return bubbles.map(({ from, to, size }) => {
    open = open.filter((other) => other.to >= from);
    let near = nearest;
    let index = 0;
    for (; index < open.length; index++) {
      const other = open[index];
      if (!other || near + size + gap <= other.near) break;
      near = Math.max(near, other.far + gap);
    }
    open.splice(index, 0, { to, near, far: near + size });
    return near;
  });
}
