/*
 * Turns the data and span of a slice into shapes: a wedge for the surface and, if the pie has
 * depth, two darker paths for the cut walls and the rim. Fills, strokes and selection colors are
 * set once in the constructor. `draw` replaces nothing but the outlines, so it can be called
 * repeatedly with a new span while the pie is animated.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import type { RingSector } from '../../shapes/ringSector.ts';
import type { ChartView } from '../contract.ts';
import { applyCustomStyle } from '../shapes/look.ts';
import { ChartSelectableWedge } from '../shapes/selectableWedge.ts';
import { getDataItemGaps, getSelectedInnerColor, getSelectedOuterColor, isSelectable } from '../style/colors.ts';
import { getMarkerClassName, getMarkerStyle } from '../style/markers.ts';
import type { PieGeometry, SliceSpan } from './pieGeometry.ts';
import { getSliceFill, type SliceData } from './sliceData.ts';
import { drawSolidFaces } from './solidFaces.ts';

/** Maximum gap between two slices, in pixels. */
const MAX_GAP = 4;
/** Maximum gap, as a share of the slice's rim. Larger gaps would leave a hole where many thin slices meet. */
const MAX_GAP_SHARE = 0.12;
const SIDE_SHADE = 0.4;

/** The shapes of a slice: its surface, and the sides below it in a solid pie. */
export class SliceSurfaces {
  readonly top: ChartSelectableWedge;
  readonly sides: readonly Path[];
  /**
   * Gap in pixels before it's limited for thin slices.
   */
  readonly #gap: number;

  constructor(chart: ChartView, data: SliceData, geometry: PieGeometry, span: SliceSpan) {
    const context = chart.getCtx();
    const { cx, cy, radiusX, radiusY, depth } = geometry;
    this.#gap = getDataItemGaps(chart) * MAX_GAP;
    this.top = new ChartSelectableWedge(context, this.#sectorOf(geometry, span));
    const bounds = new Rectangle(
      Math.floor(cx - radiusX),
      Math.floor(cy - radiusY),
      Math.ceil(2 * radiusX),
      Math.ceil(2 * radiusY),
    );
    this.top.setFill(getSliceFill(chart, data, bounds));
    if (data.stroke) this.top.setStroke(data.stroke);
    // The slice that combines small series has the index -1, so there's no data item whose class
    // name and style could be applied.
    if (data.seriesIndex >= 0) {
      const itemArgs = [chart, data.seriesIndex, 0] as const;
      applyCustomStyle(this.top, getMarkerClassName(...itemArgs), getMarkerStyle(...itemArgs));
    }
    this.top.setFrameColors(data.color, getSelectedInnerColor(chart), getSelectedOuterColor(chart));
    if (isSelectable(chart)) this.top.setSelectable(true);
    this.sides = depth > 0 ? [new Path(context), new Path(context)] : [];
    for (const side of this.sides) side.setFill(new SolidFill(ColorUtils.getDarker(data.color, SIDE_SHADE)));
    this.draw(geometry, span);
  }

  /** Returns the shapes from back to front. */
  get shapes(): readonly Path[] {
    return [...this.sides, this.top];
  }

  draw(geometry: PieGeometry, span: SliceSpan): void {
    this.top.setSector(this.#sectorOf(geometry, span));
    const [walls, crust] = this.sides;
    // A flat pie has no sides, so its wedge is all there is to draw.
    if (!walls || !crust) return;
    const faces = drawSolidFaces(geometry, span);
    // Either path can be empty: a full ring has no walls, and without a hole a slice between 0 and
    // 180 degrees has no crust. A lone move command is valid path data that paints nothing, and it
    // replaces the outline of the previous draw.
    walls.setCmds(faces.walls || 'M0 0');
    crust.setCmds(faces.crust || 'M0 0');
  }

  #sectorOf({ cx, cy, radiusX: radius, radiusY, innerRadius }: PieGeometry, span: SliceSpan): RingSector {
    // Length of the rim in pixels, measured with the horizontal radius. At a radius of 100, a
    // slice of 90 degrees has about 157, so a gap of 4 is kept; one of 9 degrees has about 15.7,
    // which limits the gap to about 1.9.
    const length = (span.extent / 180) * Math.PI * radius;
    return { cx, cy, radius, radiusY, innerRadius, ...span, gap: Math.min(this.#gap, MAX_GAP_SHARE * length) };
  }
}
