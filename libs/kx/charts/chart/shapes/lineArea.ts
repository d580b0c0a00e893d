/*
 * Draws a series as a line, or as an area between an outline and a base, and redraws it for each
 * step of an animation. The final coordinates never change after construction, while the shown
 * ones are replaced by growing, by animation parameters or by a reset. Each replacement leads to a
 * full render: the old children are destroyed, the shown coordinates are traced into pieces on the
 * axes, and the pieces are converted to points of the plot area. The indicators are placed last,
 * so that they follow the shown coordinates.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Pair } from '../../../plx/geom/pairs.ts';
import { PathUtils, type SplineType } from '../../../plx/geom/pathUtils.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import type { Stroke } from '../../../plx/scene/stroke.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { Polygon } from '../../../plx/shapes/polygon.ts';
import { Polyline } from '../../../plx/shapes/polyline.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import type { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { LineType } from '../chartOptions.ts';
import { isHorizontal, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { isMixedFrequency } from '../data/items.ts';
import { convertAxisCoord } from '../plotCoords.ts';
import { getGroupWidth } from '../style/bars.ts';
import { animParamsToCoords, coordsToAnimParams } from './lineAnimation.ts';
import { type ChartCoord, drawCurve, type LinePiece, removeAreaEdges, traceLine } from './linePoints.ts';
import { applyCustomStyle } from './look.ts';

export interface LineLook {
  /** Bounds of the plot area. */
  readonly space: Rectangle;
  readonly baseline: number;
  readonly lineType: LineType;
  /** Undefined for an area without a border. */
  readonly stroke?: Stroke | undefined;
  /** Wider line behind the actual one, which keeps it apart from lines that it crosses. */
  readonly rim?: Stroke | undefined;
  readonly className?: string | undefined;
  readonly style?: CSSStyle | undefined;
}

export interface AreaLook extends LineLook {
  readonly fill: Fill;
  /** Outline that the area is stacked on. Empty for the baseline. */
  readonly base: readonly ChartCoord[];
  readonly baseLineType: LineType;
}

/** Marks the direction in which a value has changed, while the line moves. */
export interface LineIndicator {
  /**
   * Its parent must be a container other than the `ChartLineArea`, because each render destroys
   * all children of that.
   */
  readonly indicator: Displayable;
  readonly direction: 'up' | 'down';
}

const INDICATOR_OFFSET = 8;

/** The line or area of a series. Gaps split it into several pieces. */
export class ChartLineArea extends Container {
  /** Distinguishes this shape, which represents many items, from shapes of single items. */
  readonly chartShapeType = 'lineArea';
  readonly #chart: ChartView;
  readonly #look: LineLook;
  /**
   * The same object as `#look`, or undefined for a line. The presence of a `fill` key decides, not
   * its value.
   */
  readonly #area: AreaLook | undefined;
  readonly #coords: readonly ChartCoord[];
  /**
   * Keyed by `groupIndex`. Placeholders in an animation have index -1, so they find no indicator
   * unless that key is used.
   */
  #indicators: ReadonlyMap<number, LineIndicator> = new Map();
  /** The displayed coordinates, which differ from the final ones while the line moves. */
  #shownCoords: readonly ChartCoord[];
  #shownBase: readonly ChartCoord[];

  constructor(chart: ChartView, coords: readonly ChartCoord[], look: LineLook | AreaLook) {
    super(chart.getCtx());
    this.#chart = chart;
    this.#look = look;
    this.#area = 'fill' in look ? look : undefined;
    this.#coords = coords;
    this.#shownCoords = coords;
    this.#shownBase = this.#area?.base ?? [];
    this.#render();
  }

  isArea(): boolean {
    return this.#area !== undefined;
  }

  getBaseline(): number {
    return this.#look.baseline;
  }

  getCoords(): readonly ChartCoord[] {
    return this.#coords;
  }

  getBaseCoords(): readonly ChartCoord[] {
    return this.#area?.base ?? [];
  }

  /**
   * Returns the parameters of the line and of its base, for an animation from or to another shape. Both shapes return
   * lists of the same length.
   */
  getAnimParams(other: ChartLineArea): readonly [line: number[], base: number[]] {
    // Each shape puts its own coordinates first and fills up with the groups of the other. Calling
    // this on both shapes with the roles swapped gives the two ends of the animation. For two
    // lines, the second list is empty.
    return [
      coordsToAnimParams(this.#coords, other.#coords, this.getBaseline()),
      coordsToAnimParams(this.getBaseCoords(), other.getBaseCoords(), this.getBaseline()),
    ];
  }

  /**
   * Takes lists as `getAnimParams` returns them, with four numbers for each coordinate. The
   * coordinates made from them have no group, so an animation has to end with `resetCoords` to
   * show the real ones again.
   */
  setAnimParams(line: readonly number[], base: readonly number[] = []): void {
    this.#shownCoords = animParamsToCoords(line);
    this.#shownBase = animParamsToCoords(base);
    this.#render();
  }

  /** Shows the final coordinates at the end of an animation. */
  resetCoords(): void {
    this.#shownCoords = this.#coords;
    this.#shownBase = this.getBaseCoords();
    this.#render();
  }

  /** Lets the shape grow from the baseline. */
  getDisplayAnim(duration: number): Playable {
    const animation = new CustomAnimation(this.getCtx(), this, duration);
    // The animator needs a getter and a setter, so the current share lives in this object. Each
    // new value is drawn as soon as it is set.
    const progress = { value: 0 };
    const show = (value: number) => {
      progress.value = value;
      if (value < 1) this.#showGrown(value);
      else this.resetCoords();
    };
    // Collapses the shape onto the baseline right away, so that it isn't shown at full size before
    // the animation starts.
    show(0);
    animation.getAnimator().addProp(Animator.TYPE_NUMBER, progress, () => progress.value, show, 1);
    return animation;
  }

  /** Sets indicators by group index. They move with the line. */
  setIndicators(indicators: ReadonlyMap<number, LineIndicator>): void {
    this.#indicators = indicators;
    this.#placeIndicators();
  }

  #showGrown(share: number): void {
    const baseline = this.getBaseline();
    // Scales the distance from the baseline and leaves `x` alone, so gaps remain gaps. With a
    // baseline of 100 and a share of 0.5, a coordinate at 40 is drawn at 100 + (40 - 100) * 0.5 =
    // 70.
    const grow = (coords: readonly ChartCoord[]) =>
      coords.map((coord) => ({
        ...coord,
        y1: baseline + (coord.y1 - baseline) * share,
        y2: baseline + (coord.y2 - baseline) * share,
      }));
    this.#shownCoords = grow(this.#coords);
    this.#shownBase = grow(this.getBaseCoords());
    this.#render();
  }

  #render(): void {
    // Goes backwards, because removing a child moves the later ones to lower indices.
    for (let index = this.getNumChildren() - 1; index >= 0; index--) this.removeChildAt(index)?.destroy();
    if (this.#area) this.#renderArea(this.#area);
    else this.#renderLine();
    this.#placeIndicators();
  }

  #trace(coords: readonly ChartCoord[], lineType: LineType): readonly LinePiece[] {
    const chart = this.#chart;
    // Groups run from right to left here, so a step has to extend towards smaller coordinates.
    // With a group width of 10, a last step that starts at 50 ends at 40.
    const isMirrored = Agent.isRightToLeft(chart.getCtx()) && !isHorizontal(chart) && !isPolar(chart);
    const pieces = traceLine(coords, {
      lineType,
      isArea: this.isArea(),
      isPolar: isPolar(chart),
      baseline: this.getBaseline(),
      groupWidth: getGroupWidth(chart) * (isMirrored ? -1 : 1),
      isGapless: isMixedFrequency(chart),
    });
    // Conversion has to come after tracing, because the corners of steps are calculated along the
    // axes, from the group width and the baseline.
    const toPoint = ([x, y]: Pair): Pair => {
      const point = convertAxisCoord(chart, x, y, this.#look.space);
      return [point.x, point.y];
    };
    return pieces.map((runs) => runs.map((run) => run.map(toPoint)));
  }

  /** Whether the line is a closed ring in a polar chart. */
  #isRing(coords: readonly ChartCoord[]): boolean {
    // One gap opens the ring. Points that are filtered out don't, as the line just passes over
    // them.
    return isPolar(this.#chart) && coords.length > 2 && coords.every(({ x, filtered }) => x !== undefined || filtered);
  }

  #splineOf(coords: readonly ChartCoord[]): SplineType {
    if (isPolar(this.#chart)) {
      return this.#isRing(coords) ? PathUtils.SPLINE_TYPE_CARDINAL_CLOSED : PathUtils.SPLINE_TYPE_CARDINAL;
    }
    return isHorizontal(this.#chart)
      ? PathUtils.SPLINE_TYPE_MONOTONE_HORIZONTAL
      : PathUtils.SPLINE_TYPE_MONOTONE_VERTICAL;
  }

  #renderLine(): void {
    const context = this.getCtx();
    const { lineType, rim } = this.#look;
    const coords = this.#shownCoords;
    // Straight and stepped pieces become a flat list of x and y. A polygon closes itself, which
    // joins the last group of a ring to the first, while a polyline stays open.
    const createPiece = (piece: LinePiece): Shape => {
      if (lineType === 'curved') return new Path(context, drawCurve(piece, false, this.#splineOf(coords)));
      const points = piece.flat(2);
      return this.#isRing(coords) ? new Polygon(context, points) : new Polyline(context, points);
    };
    // Tracing starts a piece at each gap, so a gap at either end or two gaps in a row leave pieces
    // without points.
    const lines = this.#trace(coords, lineType)
      .filter((piece) => piece.flat().length > 0)
      .map(createPiece);
    // Adds the rims of all pieces before the first actual line. If each rim came with its line,
    // the rim of a later piece could cover an earlier piece.
    for (const line of lines) {
      line.setFill();
      if (!rim) continue;
      const rimLine = line.copyShape();
      rimLine.setFill();
      rimLine.setStroke(rim);
      this.addChild(rimLine);
    }
    for (const line of lines) this.#addShape(line);
  }

  #renderArea({ fill, lineType, baseLineType }: AreaLook): void {
    const isCircular = isPolar(this.#chart);
    // Outside polar charts, the vertical edges at the sides are dropped if the area has a base.
    // Without a base they stay, and closing the shape between their ends on the baseline forms its
    // lower side.
    const [outline, base] = isCircular
      ? [this.#shownCoords, this.#shownBase]
      : removeAreaEdges(this.#shownCoords, this.#shownBase, this.getBaseline());
    const tops = this.#trace(outline, lineType);
    const bottoms = this.#trace(base, baseLineType);
    if (tops.length !== bottoms.length) return;
    const isRing = this.#isRing(outline);
    /** Closes a ring by repeating its first point. A closed curve doesn't need this. */
    const close = (piece: LinePiece, type: LineType): LinePiece => {
      const first = piece[0]?.[0];
      return isRing && type !== 'curved' && first ? [...piece, [first]] : piece;
    };
    for (const [index, top] of tops.entries()) {
      // Skips empty pieces here instead of filtering them beforehand, because `index` also selects
      // the matching piece of the base.
      if (top.flat().length === 0) continue;
      const upper = close(top, lineType);
      // The boundary runs forwards along the top and backwards along the base. Both the runs and
      // the points in each run must be reversed: [a, b], [c] becomes [c], [b, a].
      const lower = close(bottoms[index] ?? [], baseLineType)
        .map((run) => run.toReversed())
        .toReversed();
      const isCurved = lineType === 'curved' || baseLineType === 'curved';
      const drawPart = (piece: LinePiece, type: LineType, coords: readonly ChartCoord[], isConnected: boolean) =>
        type === 'curved'
          ? drawCurve(piece, isConnected, this.#splineOf(coords))
          : PathUtils.polyline(piece.flat(2), isConnected);
      // One curved side is enough to need a path. Its upper part starts the path, the lower part
      // continues from the current point, and `Z` closes it. With no curve at all, the same
      // boundary is a plain list of points.
      const shape = isCurved
        ? new Path(
            this.getCtx(),
            `${drawPart(upper, lineType, outline, false)}${drawPart(lower, baseLineType, base, true)}Z`,
          )
        : new Polygon(this.getCtx(), [...lower.flat(2), ...upper.flat(2)]);
      shape.setFill(fill);
      this.#addShape(shape);
    }
  }

  /**
   * Rims are added without this method, so they get neither the stroke of the look nor the custom
   * class and style.
   */
  #addShape(shape: Shape): void {
    const { stroke, className, style } = this.#look;
    if (stroke) shape.setStroke(stroke);
    applyCustomStyle(shape, className, style);
    this.addChild(shape);
  }

  #placeIndicators(): void {
    for (const { x, y1, y2, groupIndex } of this.#shownCoords) {
      const found = this.#indicators.get(groupIndex);
      // An indicator whose group is a gap or isn't shown keeps its previous position and alpha.
      if (!found || x === undefined) continue;
      // At the edge of an area, picks whichever of the two values is farther from the baseline.
      // With a baseline of 100, `y1` at 40 and `y2` at 100, the distances are 60 and 0, so the
      // indicator goes to 40.
      const isRise = Math.abs(y2 - this.getBaseline()) > Math.abs(y1 - this.getBaseline());
      const position = convertAxisCoord(this.#chart, x, isRise ? y2 : y1, this.#look.space);
      const { indicator, direction } = found;
      // Screen coordinates grow downwards, so a negative offset puts the indicator above the line.
      indicator.setTranslate(position.x, position.y + (direction === 'up' ? -INDICATOR_OFFSET : INDICATOR_OFFSET));
      indicator.setAlpha(1);
      indicator.getParent()?.addChild(indicator);
    }
  }
}
