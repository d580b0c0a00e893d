/** Parameters of an arc in path data, except its start and end. */
export interface Arc {
  readonly rx: number;
  readonly ry: number;
  /** Rotation of the ellipse, in degrees. */
  readonly rotation: number;
  readonly isLarge: boolean;
  readonly isClockwise: boolean;
}

interface Coordinates {
  readonly x: number;
  readonly y: number;
}

const FULL_TURN = Math.PI * 2;
const wrap = (angle: number) => ((angle % FULL_TURN) + FULL_TURN) % FULL_TURN;

/** Returns the coordinates of the end points and of the arc's outermost points in each direction. */
export function reachOfArc(
  start: Coordinates,
  { rx, ry, rotation, isLarge, isClockwise }: Arc,
  end: Coordinates,
): { readonly xs: readonly number[]; readonly ys: readonly number[] } {
  const xs = [start.x, end.x];
  const ys = [start.y, end.y];
  // Without a radius, SVG draws a straight line. If start and end are the same, it draws nothing.
  if (!rx || !ry || (start.x === end.x && start.y === end.y)) return { xs, ys };

  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const half = { x: (start.x - end.x) / 2, y: (start.y - end.y) / 2 };
  // Start, relative to the middle between both ends, in coordinates in which the ellipse is a circle of radius 1.
  const seen = {
    x: (cos * half.x + sin * half.y) / Math.abs(rx),
    y: (cos * half.y - sin * half.x) / Math.abs(ry),
  };
  const distance = Math.hypot(seen.x, seen.y);
  // An ellipse that is too small for its end points is enlarged until it reaches them.
  const growth = Math.max(1, distance);
  const [width, height] = [Math.abs(rx) * growth, Math.abs(ry) * growth];
  const from = { x: seen.x / growth, y: seen.y / growth };
  const side = (isLarge === isClockwise ? -1 : 1) * Math.sqrt(Math.max(0, 1 / distance ** 2 - 1));
  const center = { x: side * from.y, y: -side * from.x };

  const first = Math.atan2(from.y - center.y, from.x - center.x);
  const last = Math.atan2(-from.y - center.y, -from.x - center.x);
  const direction = isClockwise ? 1 : -1;
  const isOnArc = (index: number) => wrap((index - first) * direction) <= wrap((last - first) * direction);

  const middle = {
    x: (start.x + end.x) / 2 + cos * center.x * width - sin * center.y * height,
    y: (start.y + end.y) / 2 + sin * center.x * width + cos * center.y * height,
  };
  const rightmost = Math.atan2(-height * sin, width * cos);
  const lowest = Math.atan2(height * cos, width * sin);
  const [reachX, reachY] = [Math.hypot(width * cos, height * sin), Math.hypot(width * sin, height * cos)];
  if (isOnArc(rightmost)) xs.push(middle.x + reachX);
  if (isOnArc(rightmost + Math.PI)) xs.push(middle.x - reachX);
  if (isOnArc(lowest)) ys.push(middle.y + reachY);
  if (isOnArc(lowest + Math.PI)) ys.push(middle.y - reachY);
  return { xs, ys };
}
