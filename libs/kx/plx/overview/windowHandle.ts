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
  for (let position = from; position <= to; position++) {
    const offsets = (position - from) % 2 === 0 ? columns : [middle];
    for (const offset of offsets) dots.push(isUpright ? `M${offset} ${position}h1` : `M${position} ${offset}h1`);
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
    const [windowSize, edgeLength] = this.#isUpright ? [width, height] : [height, width];
    const [target, plate, texture] = this.nodes;
    const size = Math.min(targetSize, windowSize / 3);
    const length = Math.min(PLATE.length, PLATE_SHARE * edgeLength);
    const thickness = Math.min(PLATE.width, windowSize / 6);
    const isFirst = this.edge.edge === 'first';
    const plateOffset = (edgeLength - length) / 2;
    this.#setRect(target, isFirst ? 0 : windowSize - size, 0, size, edgeLength);
    this.#setRect(plate, isFirst ? 0 : windowSize - thickness, plateOffset, thickness, length);
    const textureStart = isFirst ? 0 : windowSize - PLATE.width;
    const textureOffset = (edgeLength - PLATE.length) / 2;
    texture.setTranslate(
      this.#isUpright ? textureStart : textureOffset,
      this.#isUpright ? textureOffset : textureStart,
    );
    texture.setVisible(thickness === PLATE.width && length >= MIN_TEXTURED);
  }

  #setRect(node: Rect, position: number, offset: number, size: number, length: number): void {
    if (this.#isUpright) node.setRect(position, offset, size, length);
    else node.setRect(offset, position, length, size);
  }

  #createTexture(context: Context, style: OverviewStyle): Displayable {
    const [name, iconSize = PLATE.width] = this.#isUpright
      ? [style.horHandleBackgroundClass, style.horHandleSize]
      : [style.vertHandleBackgroundClass, style.vertHandleSize];
    const id = this.#isUpright ? 'hgrpy' : 'vgrpy';
    const icon = name === undefined ? undefined : ToolkitUtils.getIconStyle(context, name);
    if (icon) {
      const size = Math.min(iconSize, PLATE.width);
      const holder = new Container(context, 'g', id);
      const iconNode = OutputText.createIcon(context, { style: icon, size });
      const [widthMargin, lengthMargin] = [(PLATE.width - size) / 2, (PLATE.length - size) / 2];
      iconNode.setMatrix(
        iconNode
          .getMatrix()
          .translate(this.#isUpright ? widthMargin : lengthMargin, this.#isUpright ? lengthMargin : widthMargin),
      );
      iconNode.setMouseEnabled(false);
      if (style.handleTextureColor) iconNode.setStyle({ fill: style.handleTextureColor });
      holder.addChild(iconNode);
      return holder;
    }
    const dots = new Path(context, getDots(this.#isUpright), id);
    dots.setStroke(new Stroke(style.handleTextureColor));
    dots.setPixelHinting(true);
    return dots;
  }
}
