/*
 * Draws a reduced copy of the top-level nodes with a frame for the visible area, and pans the
 * diagram when the user drags in it. update() computes the size, stretch and matrix of the
 * content; updateViewport() and the drag handler then rely on these to convert between diagram and
 * overview in opposite directions. A change of pan or zoom needs only updateViewport(), but a
 * change of nodes, bounds or canvas size needs update().
 */
import type { PanZoomCanvas } from '../../panzoom/index.ts';
import type { Id } from '../../plx/component/contract.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import type { Point } from '../../plx/geom/point.ts';
import { type PointerEvents, SvgDocumentUtils } from '../../plx/input/svgDocumentUtils.ts';
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { DiagramOptions } from '../diagramOptions.ts';
import type { DiagramNode } from '../items/diagramNode.ts';
import type { LayoutBox } from '../layout/layoutItem.ts';
import { getOverviewPosition, getScale, getStretch, NO_STRETCH, type Size, type Stretch } from './fitting.ts';
import { createOverviewNode } from './nodeShapes.ts';

/** Width and height of the overview, as a fraction of the diagram's. */
const SIZE_RATIO = 0.25;
/**
 * In pixels. A diagram length of 800 gives 200, 200 gives the minimum of 80, and 1000 gives the
 * maximum of 220. A diagram shorter than 80 limits the overview to its own length.
 */
const [MIN_SIZE, MAX_SIZE] = [80, 220];

/**
 * A small picture of the whole diagram, in one of the diagram's corners. A frame shows the visible area, which the user
 * can move by clicking or dragging.
 */
export class DiagramOverview extends Container {
  readonly #canvas: PanZoomCanvas;
  readonly #options: DiagramOptions;
  readonly #background: Rect;
  readonly content: Container;
  /** Shapes of the top-level nodes. */
  readonly shapes = new KeyMap<Id, Container>();
  readonly #viewport: Rect;
  readonly #border: Rect;
  /**
   * Returned by addDragListeners() and called in destroy().
   */
  readonly #endDrags: () => void;
  #size: Size = { w: 0, h: 0 };
  /**
   * Set by update() and read by both conversions. Until then, coordinates pass through them
   * unchanged.
   */
  #stretch: Stretch = NO_STRETCH;
  #bounds: LayoutBox | undefined;

  constructor(canvas: PanZoomCanvas, options: DiagramOptions) {
    const context = canvas.getCtx();
    super(context);
    this.#canvas = canvas;
    this.#options = options;
    const { overview, viewport } = options.styleDefaults?._overviewStyles ?? {};
    this.#background = new Rect(context);
    this.#background.setSolidFill(overview?.backgroundColor ?? 'none');
    this.#background.setClassName('kx-diagram-overview');
    this.#viewport = new Rect(context);
    this.#viewport.setSolidFill(viewport?.backgroundColor ?? 'none');
    this.#viewport.setStroke(new Stroke(viewport?.borderColor, 1, 1));
    this.#viewport.setClassName('kx-diagram-overview-viewport');
    // Frame, content and border ignore the mouse, so that presses reach the background, which has
    // the drag listeners.
    this.#viewport.setMouseEnabled(false);
    this.content = new Container(context);
    this.content.setMouseEnabled(false);
    this.#border = new Rect(context);
    this.#border.setInvisibleFill();
    this.#border.setStroke(new Stroke(overview?.backgroundColor, 1, 1));
    this.#border.setMouseEnabled(false);
    // Later children are painted on top: the nodes cover the frame, and the border outlines
    // everything.
    for (const child of [this.#background, this.#viewport, this.content, this.#border]) this.addChild(child);
    // The overview only repeats what the diagram contains, so assistive technology skips it.
    this.setAriaProperty('hidden', 'true', true);
    this.#endDrags = SvgDocumentUtils.addDragListeners(this.#background, {
      start: (event) => this.#moveTo(event),
      move: (event) => void this.#moveTo(event),
      // The pan is written back once, when the drag ends, and not for each move.
      end: () => canvas.writebackPan(),
    });
  }

  /** Redraws the overview with the current nodes. */
  update(nodes: readonly DiagramNode[], bounds: LayoutBox | undefined): void {
    const { width, height } = this.#canvas.getSize();
    const lengthOf = (diagramLength: number) =>
      Math.min(diagramLength, MAX_SIZE, Math.max(MIN_SIZE, diagramLength * SIZE_RATIO));
    this.#size = { w: lengthOf(width), h: lengthOf(height) };
    const { _overviewStyles: styles } = this.#options.styleDefaults ?? {};
    const { halign, valign, fitArea, preserveAspectRatio } = this.#options.overview ?? {};
    const alignment = { halign, valign, padding: CSSStyle.toNumber(styles?.overview?.padding) };
    const isRightToLeft = Agent.isRightToLeft(this.getCtx());
    const { x, y } = getOverviewPosition({ w: width, h: height }, this.#size, { ...alignment, isRightToLeft });
    this.setTranslate(x, y);
    for (const rect of [this.#background, this.#border]) rect.setRect(0, 0, this.#size.w, this.#size.h);
    const clip = new ClipPath();
    // The clip rectangle includes the translation set above, unlike the background and border,
    // whose rectangles start at 0, 0.
    clip.addRect(x, y, this.#size.w, this.#size.h);
    this.setClipPath(clip);
    // Counting down reaches each child even if destroying one takes it out of the container.
    for (let index = this.content.getNumChildren() - 1; index >= 0; index--) this.content.getChildAt(index)?.destroy();
    this.content.removeChildren();
    this.shapes.clear();
    this.#bounds = bounds;
    // Without bounds there is nothing to scale. The box is already placed and the old shapes are
    // gone.
    if (!bounds) return;
    const padding = CSSStyle.toNumber(styles?.overviewContent?.padding);
    const contentSize = { w: this.#size.w - 2 * padding, h: this.#size.h - 2 * padding };
    const boxOf = (node: DiagramNode): LayoutBox => {
      const { w, h } = node.getLayoutBounds();
      return { x: node.getTranslateX(), y: node.getTranslateY(), w, h };
    };
    const isStretched = preserveAspectRatio !== undefined && preserveAspectRatio !== 'meet';
    // Nodes are spread only if an aspect ratio option other than 'meet' is set. Otherwise the
    // content keeps its proportions.
    this.#stretch = isStretched ? getStretch(bounds, contentSize, nodes.map(boxOf)) : NO_STRETCH;
    // A factor below 1 leaves the size as it is, so the bounds never get smaller than the
    // diagram's.
    const stretchedBounds = {
      ...bounds,
      w: bounds.w * Math.max(this.#stretch.x, 1),
      h: bounds.h * Math.max(this.#stretch.y, 1),
    };
    for (const node of nodes) {
      const shape = createOverviewNode(node, this.#options);
      const box = boxOf(node);
      // Spreads the center and then goes back by half the size, so the distances between nodes
      // grow but their shapes don't.
      shape.setTranslate(
        this.#spread(box.x + box.w / 2, 'x') - box.w / 2,
        this.#spread(box.y + box.h / 2, 'y') - box.h / 2,
      );
      this.content.addChild(shape);
      this.shapes.set(node.getId(), shape);
    }
    const canvas = { size: { w: width, h: height }, minZoom: this.#canvas.getMinZoom() ?? 1 };
    const scale = getScale(stretchedBounds, this.#size, padding, fitArea === 'canvas' ? canvas : undefined);
    // Centers the scaled bounds. With an overview width of 200, a scale of 0.4 and bounds from x =
    // 50 with width 400, left is (200 - 160) / 2 - 20 = 0, so the content runs from 20 to 180.
    const left = (this.#size.w - stretchedBounds.w * scale) / 2 - stretchedBounds.x * scale;
    const top = (this.#size.h - stretchedBounds.h * scale) / 2 - stretchedBounds.y * scale;
    this.content.setMatrix(new Matrix(scale, 0, 0, scale, left, top));
    // Must come last, since it reads the matrix and the stretch set above.
    this.updateViewport();
  }

  /** Moves the frame to the area that is visible in the diagram. */
  updateViewport(): void {
    const { width, height } = this.#canvas.getSize();
    const { tx, ty, a: zoom } = this.#canvas.getContentPaneMatrix();
    const { a: scale, tx: left, ty: top } = this.content.getMatrix();
    // Undoes pan and zoom to get the visible area in diagram coordinates. With tx = -100, zoom 2
    // and width 800, it runs from 50 to 450. The corners are then spread like the node centers, so
    // that the frame matches the nodes.
    const [x1, y1] = [this.#spread(-tx / zoom, 'x'), this.#spread(-ty / zoom, 'y')];
    const [x2, y2] = [this.#spread((width - tx) / zoom, 'x'), this.#spread((height - ty) / zoom, 'y')];
    this.#viewport.setRect(x1 * scale + left, y1 * scale + top, (x2 - x1) * scale, (y2 - y1) * scale);
  }

  override destroy(): void {
    this.#endDrags();
    super.destroy();
  }

  /** Converts a coordinate of the diagram to the overview, where the nodes can be further apart. */
  #spread(value: number, axis: 'x' | 'y'): number {
    const factor = this.#stretch[axis];
    if (factor === 1) return value;
    const start = this.#bounds?.[axis] ?? 0;
    const offset = this.#stretch.offset[axis];
    // With start 0, offset 10 and factor 2.25, 90 becomes 10 + 80 * 2.25 = 190, while 10 stays in
    // place.
    return start + offset + (value - start - offset) * factor;
  }

  /**
   * Inverse of #spread(): 190 becomes 10 + 180 / 2.25 = 90 again. Both must change together, or
   * dragging would center the wrong place.
   */
  #unspread(value: number, axis: 'x' | 'y'): number {
    const factor = this.#stretch[axis];
    if (factor === 1) return value;
    const start = (this.#bounds?.[axis] ?? 0) + this.#stretch.offset[axis];
    return start + (value - start) / factor;
  }

  /** Centers the diagram at the position of the pointer. */
  #moveTo(event: PointerEvents): boolean {
    const pointer = SvgDocumentUtils.getPagePosition(event);
    // Leaves the event untouched if it has no position or panning is disabled.
    if (!pointer || !this.#canvas.isPanningEnabled()) return false;
    event.preventDefault();
    event.stopPropagation();
    // Undoes the content's matrix, but not the stretch, which #unspread() removes below.
    const point: Point = this.content.stageToLocal(this.getCtx().pageToStageCoords(pointer.pageX, pointer.pageY));
    const { width, height } = this.#canvas.getSize();
    const zoom = this.#canvas.getZoom();
    const [x, y] = [this.#unspread(point.x, 'x'), this.#unspread(point.y, 'y')];
    // Puts the point in the middle of the canvas. With width 800, zoom 2 and x = 250, the new pan
    // is 400 - 500 = -100.
    this.#canvas.panTo(width / 2 - x * zoom, height / 2 - y * zoom, undefined, true);
    return true;
  }
}
