export interface SizedGroup {
  readonly id: string;
  readonly size: number;
}

interface Vector {
  readonly x: number;
  readonly y: number;
}

export interface ForceLayout {
  /** Pixels for one unit. A group is a square whose side is the root of its size. */
  readonly scale: number;
  readonly center: Vector;
  readonly positions: ReadonlyMap<string, Vector>;
}

const COOLING = 0.98;
const COLD = 0.005;
const PULL = -0.25;
const QUARTER = Math.PI / 2;
/** Two groups at one point have no direction in which to leave each other. */
const APART = { x: 1e-6, y: 0 };

/** How far apart two squares touch that lie in this direction from each other. */
function getTouchingDistance({ x, y }: Vector, sides: number): number {
  const angle = ((Math.atan2(y, x) % QUARTER) + QUARTER) % QUARTER;
  return (0.5 * sides) / (angle < QUARTER / 2 ? Math.cos(angle) : Math.sin(angle));
}

/** Packs groups, the largest first, so that they take the shape of the room. */
export function layoutGroups(groups: readonly SizedGroup[], width: number, height: number): ForceLayout {
  const step = (2 * Math.PI) / groups.length;
  const longer = Math.max(width, height);
  const pull = { x: (PULL * height) / longer, y: (PULL * width) / longer };
  const roots = groups.map(({ size }) => Math.sqrt(size));
  let places: readonly Vector[] = groups.map((_, index) => ({
    x: index * Math.cos(index * step),
    y: index * Math.sin(index * step),
  }));
  for (let heat = 1; heat > COLD; heat *= COOLING) {
    const before = places;
    places = before.map((place, index) => {
      const size = groups[index]?.size ?? 0;
      let { x, y } = { x: place.x + heat * pull.x * place.x, y: place.y + heat * pull.y * place.y };
      for (const [at, other] of before.entries()) {
        if (at === index) continue;
        const isSame = place.x === other.x && place.y === other.y;
        const way = isSame
          ? { x: at < index ? APART.x : -APART.x, y: 0 }
          : { x: place.x - other.x, y: place.y - other.y };
        const length = Math.hypot(way.x, way.y);
        const touching = getTouchingDistance(way, (roots[index] ?? 0) + (roots[at] ?? 0));
        if (length >= touching) continue;
        const weight = groups[at]?.size ?? 0;
        const push = (1 - heat) * (weight / (size + weight)) * ((touching - length) / length);
        x += way.x * push;
        y += way.y * push;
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
