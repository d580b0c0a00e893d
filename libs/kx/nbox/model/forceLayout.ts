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

const COLD = 0.005;
/**
 * Maximum number of groups in a cell that start on a spiral. More groups are only dots, and start close together, since
 * moving them from a spiral would take seconds.
 */
const MAX_GROUPS_ON_SPIRAL = 200;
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
  const longer = Math.max(width, height);
  const pull = { x: (PULL * height) / longer, y: (PULL * width) / longer };
  const roots = groups.map(({ size }) => Math.sqrt(size));
  const areMany = groups.length > MAX_GROUPS_ON_SPIRAL;
  const cooling = areMany ? 0.85 : 0.98;
  let places = areMany ? placeInDisc(groups) : placeOnSpiral(groups.length);
  for (let heat = 1; heat > COLD; heat *= cooling) {
    const before = places;
    places = before.map((place, index) => {
      const [size, root] = [groups[index]?.size ?? 0, roots[index] ?? 0];
      let { x, y } = { x: place.x + heat * pull.x * place.x, y: place.y + heat * pull.y * place.y };
      for (let at = 0; at < before.length; at++) {
        const other = before[at];
        if (at === index || !other) continue;
        const touching = (root + (roots[at] ?? 0)) / 2;
        let distanceX = place.x - other.x;
        const distanceY = place.y - other.y;
        if (distanceX === 0 && distanceY === 0) distanceX = at < index ? APART : -APART;
        // Squares touch if the larger of the two distances is half the sum of their sides.
        const length = Math.max(Math.abs(distanceX), Math.abs(distanceY));
        if (length >= touching) continue;
        const weight = groups[at]?.size ?? 0;
        const push = (1 - heat) * (weight / (size + weight)) * (touching / length - 1);
        x += distanceX * push;
        y += distanceY * push;
      }
      return { x, y };
    });
  }
  const edge = (name: 'x' | 'y', sign: 1 | -1) =>
    sign * Math.max(...places.map((place, index) => sign * place[name] + (roots[index] ?? 0) / 2));
  const [left, right, top, bottom] = [edge('x', -1), edge('x', 1), edge('y', -1), edge('y', 1)];
  return {
    scale: Math.min(width / (right - left), height / (bottom - top)),
    center: { x: (left + right) / 2, y: (top + bottom) / 2 },
    positions: new Map(groups.map(({ id }, index) => [id, places[index] ?? { x: 0, y: 0 }])),
  };
}
