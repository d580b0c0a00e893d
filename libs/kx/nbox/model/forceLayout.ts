export interface SizedGroup {
  readonly id: string;
  readonly size: number;
}

interface Vector {
  readonly x: number;
  readonly y: number;
}

export interface ForceLayout {
  /** Pixels per unit. The side length of a group is the square root of its size. */
  readonly scale: number;
  readonly center: Vector;
  readonly positions: ReadonlyMap<string, Vector>;
}

/** The simulated forces end when their heat has fallen to this value. */
const MIN_HEAT = 0.005;
/**
 * Maximum number of groups in a cell that start on a spiral. If there are more, each is only a dot. They start close
 * together, since moving them from a spiral would take seconds.
 */
const MAX_GROUPS_ON_SPIRAL = 200;
/** Force toward the center. */
const PULL = -0.25;
/** Offset between two groups at the same point, which would otherwise have no direction in which to move apart. */
const APART = 1e-6;

const placeOnSpiral = (count: number): readonly Vector[] =>
  Array.from({ length: count }, (_, index) => {
    const angle = (index * 2 * Math.PI) / count;
    return { x: index * Math.cos(angle), y: index * Math.sin(angle) };
  });

/** Arranges the groups like the seeds of a sunflower. */
function placeInDisc(groups: readonly SizedGroup[]): readonly Vector[] {
  let area = 0;
  return groups.map(({ size }, index) => {
    const [radius, angle] = [Math.sqrt(area / Math.PI), index * Math.PI * (3 - Math.sqrt(5))];
    area += size;
    return { x: radius * Math.cos(angle), y: radius * Math.sin(angle) };
  });
}

/** Packs groups into the shape of the given area. The largest group must come first. */
export function layoutGroups(groups: readonly SizedGroup[], width: number, height: number): ForceLayout {
  const longerSide = Math.max(width, height);
  const pull = { x: (PULL * height) / longerSide, y: (PULL * width) / longerSide };
  const sides = groups.map(({ size }) => Math.sqrt(size));
  const areMany = groups.length > MAX_GROUPS_ON_SPIRAL;
  const cooling = areMany ? 0.85 : 0.98;
  let positions = areMany ? placeInDisc(groups) : placeOnSpiral(groups.length);
  for (let heat = 1; heat > MIN_HEAT; heat *= cooling) {
    const previousPositions = positions;
    positions = previousPositions.map((position, index) => {
      const [size, side] = [groups[index]?.size ?? 0, sides[index] ?? 0];
      let { x, y } = { x: position.x + heat * pull.x * position.x, y: position.y + heat * pull.y * position.y };
      for (let otherIndex = 0; otherIndex < previousPositions.length; otherIndex++) {
        const other = previousPositions[otherIndex];
        if (otherIndex === index || !other) continue;
        const touchingDistance = (side + (sides[otherIndex] ?? 0)) / 2;
        let distanceX = position.x - other.x;
        const distanceY = position.y - other.y;
        if (distanceX === 0 && distanceY === 0) distanceX = otherIndex < index ? APART : -APART;
        // Squares touch if the larger of the two distances is half the sum of their sides.
        const length = Math.max(Math.abs(distanceX), Math.abs(distanceY));
        if (length >= touchingDistance) continue;
        const otherSize = groups[otherIndex]?.size ?? 0;
        const push = (1 - heat) * (otherSize / (size + otherSize)) * (touchingDistance / length - 1);
        x += distanceX * push;
        y += distanceY * push;
      }
      return { x, y };
    });
  }
  const edge = (name: 'x' | 'y', sign: 1 | -1) =>
    sign * Math.max(...positions.map((place, index) => sign * place[name] + (sides[index] ?? 0) / 2));
  const [left, right, top, bottom] = [edge('x', -1), edge('x', 1), edge('y', -1), edge('y', 1)];
  return {
    scale: Math.min(width / (right - left), height / (bottom - top)),
    center: { x: (left + right) / 2, y: (top + bottom) / 2 },
    positions: new Map(groups.map(({ id }, index) => [id, positions[index] ?? { x: 0, y: 0 }])),
  };
}
