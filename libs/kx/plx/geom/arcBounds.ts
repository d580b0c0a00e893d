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
const normalizeAngle = (angle: number) => ((angle % FULL_TURN) + FULL_TURN) % FULL_TURN;

/** Returns the coordinates of the end points and of the arc's outermost points in each direction. */
export function getArcExtremes(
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
  const halfChord = { x: (start.x - end.x) / 2, y: (start.y - end.y) / 2 };
  // Start, relative to the middle between both ends, in coordinates in which the ellipse is a circle of radius 1.
  const startOnCircle = {
    x: (cos * halfChord.x + sin * halfChord.y) / Math.abs(rx),
    y: (cos * halfChord.y - sin * halfChord.x) / Math.abs(ry),
  };
  const distance = Math.hypot(startOnCircle.x, startOnCircle.y);
  // An ellipse that is too small for its end points is enlarged until it reaches them.
  const enlargement = Math.max(1, distance);
  const [width, height] = [Math.abs(rx) * enlargement, Math.abs(ry) * enlargement];
  const enlargedStart = { x: startOnCircle.x / enlargement, y: startOnCircle.y / enlargement };
  const centerOffset = (isLarge === isClockwise ? -1 : 1) * Math.sqrt(Math.max(0, 1 / distance ** 2 - 1));
  const center = { x: centerOffset * enlargedStart.y, y: -centerOffset * enlargedStart.x };

  const startAngle = Math.atan2(enlargedStart.y - center.y, enlargedStart.x - center.x);
  const endAngle = Math.atan2(-enlargedStart.y - center.y, -enlargedStart.x - center.x);
  const direction = isClockwise ? 1 : -1;
  const isOnArc = (candidate: number) =>
    normalizeAngle((candidate - startAngle) * direction) <= normalizeAngle((endAngle - startAngle) * direction);

  const ellipseCenter = {
    x: (start.x + end.x) / 2 + cos * center.x * width - sin * center.y * height,
    y: (start.y + end.y) / 2 + sin * center.x * width + cos * center.y * height,
  };
  const rightmostAngle = Math.atan2(-height * sin, width * cos);
  const lowestAngle = Math.atan2(height * cos, width * sin);
  const [reachX, reachY] = [Math.hypot(width * cos, height * sin), Math.hypot(width * sin, height * cos)];
  if (isOnArc(rightmostAngle)) xs.push(ellipseCenter.x + reachX);
  if (isOnArc(rightmostAngle + Math.PI)) xs.push(ellipseCenter.x - reachX);
  if (isOnArc(lowestAngle)) ys.push(ellipseCenter.y + reachY);
  if (isOnArc(lowestAngle + Math.PI)) ys.push(ellipseCenter.y - reachY);
  return { xs, ys };
}
