/**
 * Returns the distance that most rows have moved, in pixels. After scrolling by it, they are where they were, although
 * others may have moved within the list. If several distances are equally common, returns the one closest to
 * `preferred`.
 */
export function findCommonDistance(distances: readonly number[], preferred = 0): number {
  const countLike = (distance: number) => distances.filter((each) => Math.abs(each - distance) < 1).length;
  const counted = distances.map((distance) => ({ distance, count: countLike(distance) }));
  const [most] = counted.toSorted(
    (one, other) =>
      other.count - one.count || Math.abs(one.distance - preferred) - Math.abs(other.distance - preferred),
  );
  return most?.distance ?? preferred;
}
