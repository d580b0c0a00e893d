import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Stroke } from '../scene/stroke.ts';
import { ToolkitUtils } from '../scene/toolkitUtils.ts';
import { Path } from '../shapes/path.ts';
import { Rect } from '../shapes/rect.ts';
import { OutputText } from '../text/outputText.ts';
import type { OverviewStyle } from './overviewOptions.ts';

export type Direction = 'x' | 'y';

/** Edge of the window that a handle moves. The first one is on the left or at the top. */
export interface WindowEdge {
  readonly direction: Direction;
  readonly edge: 'first' | 'last';
}

const PLATE = { width: 10, length: 36 } as const;
/** Maximum length of the plate, as a share of the edge. */
const PLATE_SHARE = 0.6;
/** Minimum length of a plate that has room for a texture, in pixels. */
const MIN_TEXTURED = 24;
/** Positions of the dots, which are in the center of the plate. */
const DOTS = { from: 8, to: 26, columns: [3, 7], middle: 5 } as const;

const ids = { x: { first: 'lh', last: 'rh' }, y: { first: 'th', last: 'bh' } } as const;

/** Returns a path with three columns of dots. The middle one is offset. */
function getDots(isUpright: boolean): string {
  const { from, to, columns, middle } = DOTS;
  const dots: string[] = [];
  for (let at = from; at <= to; at++) {
    const across = (at - from) % 2 === 0 ? columns : [middle];
    for (const place of across) dots.push(isUpright ? `M${place} ${at}h1` : `M${at} ${place}h1`);
  }
  return dots.join('');
}

/** Handle with which the user moves one edge of the window. */
export class WindowHandle {
  readonly edge: WindowEdge;
  /** Area that receives pointer events, visible plate, and texture. */
  readonly nodes: readonly [Rect, Rect, Displayable];
  readonly #isUpright: boolean;

  constructor(context: Context, edge: WindowEdge, style: OverviewStyle) {
    this.edge = edge;
    this.#isUpright = edge.direction === 'x';
    const id = ids[edge.direction][edge.edge];
    const target = new Rect(context, 0, 0, 0, 0, `${id}b`);
    target.setInvisibleFill();
    const plate = new Rect(context, 0, 0, 0, 0, id);
    plate.setCornerRadius(4, 4);
    if (style.handleFillColor) plate.setSolidFill(style.handleFillColor);
    this.nodes = [target, plate, this.#createTexture(context, style)];
    for (const node of this.nodes) node.setCursor(this.#isUpright ? 'ew-resize' : 'ns-resize');
  }

  /**
   * Adapts the handle to the size of the window. Keeps the center of a small window free, so that users can still drag
   * it.
   */
  place(width: number, height: number, targetSize: number): void {
    const [along, across] = this.#isUpright ? [width, height] : [height, width];
    const [target, plate, texture] = this.nodes;
    const size = Math.min(targetSize, along / 3);
    const length = Math.min(PLATE.length, PLATE_SHARE * across);
    const thickness = Math.min(PLATE.width, along / 6);
    const isFirst = this.edge.edge === 'first';
    const side = (across - length) / 2;
    this.#put(target, isFirst ? 0 : along - size, 0, size, across);
    this.#put(plate, isFirst ? 0 : along - thickness, side, thickness, length);
    const start = isFirst ? 0 : along - PLATE.width;
    const middle = (across - PLATE.length) / 2;
    texture.setTranslate(this.#isUpright ? start : middle, this.#isUpright ? middle : start);
    texture.setVisible(thickness === PLATE.width && length >= MIN_TEXTURED);
  }

  #put(node: Rect, along: number, across: number, size: number, length: number): void {
    if (this.#isUpright) node.setRect(along, across, size, length);
    else node.setRect(across, along, length, size);
  }

  #createTexture(context: Context, style: OverviewStyle): Displayable {
    const [name, wanted = PLATE.width] = this.#isUpright
      ? [style.horHandleBackgroundClass, style.horHandleSize]
      : [style.vertHandleBackgroundClass, style.vertHandleSize];
    const id = this.#isUpright ? 'hgrpy' : 'vgrpy';
    const icon = name === undefined ? undefined : ToolkitUtils.getIconStyle(context, name);
    if (icon) {
      const size = Math.min(wanted, PLATE.width);
      const holder = new Container(context, 'g', id);
      const drawn = OutputText.createIcon(context, { style: icon, size });
      const [along, across] = [(PLATE.width - size) / 2, (PLATE.length - size) / 2];
      drawn.setMatrix(drawn.getMatrix().translate(this.#isUpright ? along : across, this.#isUpright ? across : along));
      drawn.setMouseEnabled(false);
      if (style.handleTextureColor) drawn.setStyle({ fill: style.handleTextureColor });
      holder.addChild(drawn);
      return holder;
    }
    const dots = new Path(context, getDots(this.#isUpright), id);
    dots.setStroke(new Stroke(style.handleTextureColor));
    dots.setPixelHinting(true);
    return dots;
  }
}
