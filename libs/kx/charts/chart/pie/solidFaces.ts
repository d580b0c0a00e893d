import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import { isFullRing } from '../../shapes/ringSector.ts';
import type { PlotPoint } from '../contract.ts';
import { type PieGeometry, reflectAngleOverYAxis, type SliceSpan } from './pieGeometry.ts';

/** Path data of the visible faces of a solid slice below its surface, in drawing order. */
export interface SolidFaces {
  /** Faces where the slice was cut. Neighbors cover them unless a slice is moved out. */
  readonly walls: string;
  /** Outer side of the rim. For a ring, also the inner side. */
  readonly crust: string;
}

const lower = ({ x, y }: PlotPoint, depth: number): PlotPoint => ({ x, y: y + depth });

function drawWall(geometry: PieGeometry, angle: number): string {
  const [inner, outer] = [
    reflectAngleOverYAxis(geometry, angle, geometry.innerRadius / geometry.radiusX),
    reflectAngleOverYAxis(geometry, angle),
  ];
  const corners = [inner, outer, lower(outer, geometry.depth), lower(inner, geometry.depth)];
  return PathUtils.polyline(
    corners.flatMap(({ x, y }) => [x, y]),
    false,
  ).concat('Z');
}

/** Returns the parts of a slice between two angles, which repeat every 360 degrees. */
function getParts({ start, extent }: SliceSpan, from: number, to: number): readonly SliceSpan[] {
  return [-720, -360, 0, 360].flatMap((turn) => {
    const first = Math.max(start, from + turn);
    const last = Math.min(start + extent, to + turn);
    return last > first ? [{ start: first, extent: last - first }] : [];
  });
}

function drawBand(geometry: PieGeometry, { start, extent }: SliceSpan, share: number): string {
  const [first, last] = [
    reflectAngleOverYAxis(geometry, start, share),
    reflectAngleOverYAxis(geometry, start + extent, share),
  ];
  const [lowFirst, lowLast] = [lower(first, geometry.depth), lower(last, geometry.depth)];
  const [radiusX, radiusY, angle] = [geometry.radiusX * share, geometry.radiusY * share, (extent * Math.PI) / 180];
  return [
    PathUtils.moveTo(first.x, first.y),
    PathUtils.arcTo(radiusX, radiusY, angle, 0, last.x, last.y),
    PathUtils.lineTo(lowLast.x, lowLast.y),
    PathUtils.arcTo(radiusX, radiusY, angle, 1, lowFirst.x, lowFirst.y),
    'Z',
  ].join('');
}

export function drawSolidFaces(geometry: PieGeometry, span: SliceSpan): SolidFaces {
  const { start, extent } = span;
  const isCut = extent > 0 && !isFullRing(extent);
  const hole = geometry.innerRadius / geometry.radiusX;
  return {
    walls: isCut ? drawWall(geometry, start) + drawWall(geometry, start + extent) : '',
    crust: [
      ...(hole > 0 ? getParts(span, 0, 180).map((part) => drawBand(geometry, part, hole)) : []),
      ...getParts(span, 180, 360).map((part) => drawBand(geometry, part, 1)),
    ].join(''),
  };
}
