import { Stroke } from '../../../../plx/scene/stroke.ts';
import { Polyline } from '../../../../plx/shapes/polyline.ts';
import type { ChartView, PlotPoint } from '../../contract.ts';
import { getStyleDefaults } from '../../style/levels.ts';

export interface FeelerPoints {
  /** Point on the rim of the slice. */
  readonly start: PlotPoint;
  readonly elbow: PlotPoint;
  /** Point beside the label. */
  readonly end: PlotPoint;
}

/** Whether the start moves past the elbow. */
const isOnOppositeSide = (elbow: number, start: number, moved: number) => (elbow - start) * (elbow - moved) < 0;

/** The line from a slice to a label beside the pie. */
export class Feeler extends Polyline {
  readonly #points: FeelerPoints;

  constructor(chart: ChartView, points: FeelerPoints) {
    super(chart.getCtx());
    this.#points = points;
    const color = getStyleDefaults(chart).pieFeelerColor;
    if (color) this.setStroke(new Stroke(color, 1, 1));
    this.moveStart(0, 0);
  }

  /** Moves the start of the line with a slice that is moved out by this offset. */
  moveStart(x: number, y: number): void {
    const { start, elbow, end } = this.#points;
    const moved = { x: start.x + x, y: start.y + y };
    const elbowX = isOnOppositeSide(elbow.x, start.x, moved.x) ? moved.x : elbow.x;
    const elbowY = isOnOppositeSide(elbow.y, start.y, moved.y) ? moved.y : elbow.y;
    this.setPoints([moved.x, moved.y, elbowX, elbowY, end.x, end.y]);
  }
}
