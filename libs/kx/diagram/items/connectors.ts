import { Matrix } from '../../plx/geom/matrix.ts';
import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Context } from '../../plx/scene/context.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { getRouteEnd } from '../layout/routes.ts';

interface ConnectorShape {
  /** Points to the right, with its tip at the origin. */
  readonly path: string;
  readonly isOpen?: boolean;
}

const CONNECTORS: ReadonlyMap<string, ConnectorShape> = new Map([
  ['arrow', { path: 'M0 0L-8 -4L-8 4Z' }],
  ['arrowConcave', { path: 'M0 0L-9 -4.5L-6.5 0L-9 4.5Z' }],
  ['arrowOpen', { path: 'M-7 -4.5L0 0L-7 4.5', isOpen: true }],
  ['circle', { path: 'M0 0A3.5 3.5 0 1 1 -7 0A3.5 3.5 0 1 1 0 0Z' }],
  ['rectangle', { path: 'M0 -3.5L0 3.5L-7 3.5L-7 -3.5Z' }],
]);

/** Returns how far a connector extends beyond the end of the line, to cover the line's blunt end. */
export const getConnectorOffset = (type: string | undefined, width: number): number =>
  CONNECTORS.has(type ?? '') ? width / 2 : 0;

/** Creates the shape at an end of a link, such as an arrow. */
export function createConnector(context: Context, type: string | undefined, stroke: Stroke): Path | undefined {
  const shape = CONNECTORS.get(type ?? '');
  if (!shape) return undefined;
  const connector = new Path(context, shape.path);
  colorConnector(connector, stroke);
  if (shape.isOpen) connector.setFill();
  connector.setMouseEnabled(false);
  return connector;
}

/** Connectors are filled with the color of the stroke. An open arrow has lines instead, which are never dashed. */
export function colorConnector(connector: Path, stroke: Stroke): void {
  const isOpen = connector.getCmds() === CONNECTORS.get('arrowOpen')?.path;
  if (isOpen) connector.setStroke(new Stroke(stroke.getColor(), stroke.getAlpha(), stroke.getWidth(), true));
  else connector.setFill(new SolidFill(stroke.getColor() ?? 'currentColor', stroke.getAlpha()));
}

export function placeConnector(connector: Path, points: PathCommands, end: 'start' | 'end', width: number): void {
  const { x, y, angle } = getRouteEnd(points, end);
  const scale = 1 + (width - 1) * 0.5;
  const offset = width / 2;
  connector.setMatrix(
    new Matrix(scale, 0, 0, scale).rotate(angle).translate(x + offset * Math.cos(angle), y + offset * Math.sin(angle)),
  );
}
