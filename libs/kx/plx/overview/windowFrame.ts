/*
 * Builds and positions the nodes that show the window of a strip and let users resize it. The
 * constructor creates them without any geometry, the `add` methods insert them in layers, and
 * `place` gives them their size and position on each change. Content can go between the ground and
 * the window layers, because those are added separately. During input, `getEdge` and `isPanel`
 * tell what a touched node stands for.
 */
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Stroke } from '../scene/stroke.ts';
import { Line } from '../shapes/line.ts';
import { Rect } from '../shapes/rect.ts';
import type { OverviewStyle } from './overviewOptions.ts';
import type { Span } from './slidingWindow.ts';
import { type Direction, type WindowEdge, WindowHandle } from './windowHandle.ts';

interface FrameSettings {
  /**
   * Selects the main direction, along which the panels and outer touch areas are laid out.
   */
  readonly isVertical: boolean;
  /** Directions in which users can resize the window. */
  readonly sizable: readonly Direction[];
  readonly isByTouch: boolean;
}

/**
 * Passed to the handles as their target size. By touch, it's also the depth of the areas outside
 * the window.
 */
const HANDLE_SIZE = { touch: 22, mouse: 12 } as const;
/** Half the width of a border, because borders are inside the window. */
const INSET = 0.5;

/**
 * Without a color, the node gets an invisible fill, which keeps it usable as a target for the
 * pointer.
 */
const createRect = (context: Context, id: string, color: string | undefined, alpha?: number) => {
  const node = new Rect(context, 0, 0, 0, 0, id);
  if (color) node.setSolidFill(color, alpha);
  else node.setInvisibleFill();
  return node;
};

/**
 * Without a color or with the style "none", the line exists but has no stroke, so `place` can
 * treat all borders alike.
 */
function createLine(context: Context, id: string, color: string | undefined, style: string | undefined): Line {
  const line = new Line(context, 0, 0, 0, 0, id);
  if (color && style !== 'none') line.setStroke(new Stroke(color));
  line.setPixelHinting(true);
  line.setMouseEnabled(false);
  return line;
}

const setLine = (line: Line, x1: number, y1: number, x2: number, y2: number) =>
  line.setX1(x1).setY1(y1).setX2(x2).setY2(y2);

/** Nodes that draw the window: its background, handles and borders, and panels over the areas outside. */
export class WindowFrame {
  /** Node that the user drags. It's transparent, so that the content below is visible. */
  readonly window: Rect;
  /**
   * Contains the handles and is translated with the window, so they are placed relative to its
   * corner.
   */
  readonly #grips: Container;
  readonly #background: Rect;
  readonly #settings: FrameSettings;
  readonly #handles: readonly WindowHandle[];
  /**
   * The first covers the area before the window and the second the area after it. `place` relies
   * on this order.
   */
  readonly #panels: readonly [Rect, Rect];
  /** Touch areas outside the window, because half of a finger on an edge is there. */
  readonly #outerTargets: ReadonlyMap<Rect, WindowEdge>;
  /**
   * The order in which the constructor fills this object is the order in which `addBordersTo` adds
   * the lines.
   */
  readonly #borders: Readonly<Record<'left' | 'right' | 'before' | 'after' | 'bottom' | 'top', Line>>;

  constructor(context: Context, style: OverviewStyle, settings: FrameSettings) {
    this.#settings = settings;
    this.#panels = [
      createRect(context, 'lbg', style.leftFilterPanelColor, style.leftFilterPanelAlpha),
      createRect(context, 'rbg', style.rightFilterPanelColor, style.rightFilterPanelAlpha),
    ];
    const mainDirection = settings.isVertical ? 'y' : 'x';
    // Only the edges along the strip get outer areas, and only if users may resize in that
    // direction.
    const hasOuterTargets = settings.isByTouch && settings.sizable.includes(mainDirection);
    this.#outerTargets = new Map(
      (hasOuterTargets ? (['first', 'last'] as const) : []).map((edge) => [
        createRect(context, edge === 'first' ? 'lbgrh' : 'rbgrh', undefined),
        { direction: mainDirection, edge },
      ]),
    );
    this.#background = createRect(context, 'ground', style.windowBackgroundColor, style.windowBackgroundAlpha);
    this.window = createRect(context, 'window', undefined);
    this.window.setCursor('move');
    this.window.setClassName('kx-plx-overview-window');
    this.#grips = new Container(context, 'g', 'grips');
    this.#grips.setClassName('kx-plx-overview-handles');
    const createHandle = (edge: WindowEdge) => new WindowHandle(context, edge, style);
    // Returns an array, so that a direction that can't be resized adds nothing when it's spread
    // below.
    const createHandles = (direction: Direction, edge: WindowEdge['edge']) =>
      settings.sizable.includes(direction) ? [createHandle({ direction, edge })] : [];
    this.#handles = [
      ...createHandles('x', 'first'),
      ...createHandles('y', 'first'),
      ...createHandles('y', 'last'),
      ...createHandles('x', 'last'),
    ];
    for (const node of this.#handles.flatMap(({ nodes }) => nodes)) this.#grips.addChild(node);
    const { borderTopColor, borderTopStyle } = style;
    this.#borders = {
      left: createLine(context, 'lh', style.windowBorderLeftColor, style.windowBorderLeftStyle),
      right: createLine(context, 'rh', style.windowBorderRightColor, style.windowBorderRightStyle),
      before: createLine(context, 'ltb', borderTopColor, borderTopStyle),
      after: createLine(context, 'rtb', borderTopColor, borderTopStyle),
      bottom: createLine(context, 'bb', style.windowBorderBottomColor, style.windowBorderBottomStyle),
      top: createLine(context, 'tb', style.windowBorderTopColor, style.windowBorderTopStyle),
    };
  }

  addGroundTo(strip: Container): void {
    for (const node of [...this.#panels, this.#background]) strip.addChild(node);
  }

  /**
   * The grips come last, so that the handles lie above the window and receive the pointer before
   * it does.
   */
  addWindowTo(strip: Container): void {
    for (const node of [this.window, ...this.#outerTargets.keys(), this.#grips]) strip.addChild(node);
  }

  /** Returns the first of the nodes with which users move the edges of the window. */
  getFirstGrip(): Displayable {
    // Falls back to the container of the handles if there are no outer touch areas.
    const [first = this.#grips] = this.#outerTargets.keys();
    return first;
  }

  /** The borders stay above all other content of the strip. */
  addBordersTo(strip: Container): void {
    for (const line of Object.values(this.#borders)) strip.addChild(line);
  }

  isPanel(node: Displayable): boolean {
    return this.#panels.some((panel) => panel === node);
  }

  /** Returns the edge that the user moves with this node. */
  getEdge(node: Displayable): WindowEdge | undefined {
    // Outer areas match only by identity. A handle also matches through descendants of its nodes,
    // since the pointer may hit a detail inside it. Other nodes, such as the window itself, give
    // undefined.
    for (const [target, edge] of this.#outerTargets) if (target === node) return edge;
    return this.#handles.find(({ nodes }) => nodes.some((part) => part === node || node.isDescendantOf(part)))?.edge;
  }

  /** Only moves existing nodes, so that nothing is recreated during a drag. */
  place(x: Span, y: Span, width: number, height: number): void {
    const targetSize = HANDLE_SIZE[this.#settings.isByTouch ? 'touch' : 'mouse'];
    // These two nodes are translated and keep a local origin of 0, whereas the background gets its
    // full position through `setRect`.
    for (const node of [this.window, this.#grips]) node.setTranslate(x.start, y.start);
    this.window.setWidth(x.size).setHeight(y.size);
    this.#background.setRect(x.start, y.start, x.size, y.size);
    for (const handle of this.#handles) handle.place(x.size, y.size, targetSize);

    const { isVertical } = this.#settings;
    const [mainSpan, length] = isVertical ? [y, height] : [x, width];
    const end = mainSpan.start + mainSpan.size;
    // Covers a stretch of the main direction across the whole strip. A stretch that ends before it
    // begins gets size 0 instead of a negative one.
    const cover = (node: Rect, from: number, to: number) => {
      const size = Math.max(0, to - from);
      if (isVertical) node.setRect(0, from, width, size);
      else node.setRect(from, 0, size, height);
    };
    // In a horizontal strip 500 wide, a window from 120 to 200 leaves panels from 0 to 120 and
    // from 200 to 500.
    cover(this.#panels[0], 0, mainSpan.start);
    cover(this.#panels[1], end, length);
    for (const [target, { edge }] of this.#outerTargets) {
      // The area is cut off at the ends of the strip. With a window start of 10 and a target size
      // of 22, it covers only 0 to 10.
      if (edge === 'first') cover(target, Math.max(0, mainSpan.start - targetSize), mainSpan.start);
      else cover(target, end, Math.min(length, end + targetSize));
    }
    this.#placeBorders(x, y, width, height);
  }

  #placeBorders(x: Span, y: Span, width: number, height: number): void {
    const { left, right, before, after, bottom, top } = this.#borders;
    // The lines run half a pixel inside the window: a start of 100 and a size of 50 give 100.5 and
    // 149.5.
    const [x1, x2] = [x.start + INSET, x.start + x.size - INSET];
    const [y1, y2] = [y.start + INSET, y.start + y.size - INSET];
    const sides = [
      [x1, y1, x1, y2],
      [x2, y1, x2, y2],
      [x1, y1, x2, y1],
      [x1, y2, x2, y2],
    ] as const;
    // In a vertical strip, the names rotate with it: "left" is where the window begins.
    const [first, last, near, far] = this.#settings.isVertical ? [sides[2], sides[3], sides[0], sides[1]] : sides;
    // In a vertical strip, "left" is drawn along the upper edge, "right" along the lower, "top"
    // along the left and "bottom" along the right.
    setLine(left, ...first);
    setLine(right, ...last);
    setLine(top, ...near);
    setLine(bottom, ...far);
    // These lines continue the side named "top" up to both ends of the strip. They lie at its
    // outer edge, not at the window's: on the left if it's vertical, at the top if it's
    // horizontal.
    if (this.#settings.isVertical) {
      setLine(before, INSET, 0, INSET, y.start);
      setLine(after, INSET, y.start + y.size, INSET, height);
    } else {
      setLine(before, 0, INSET, x.start, INSET);
      setLine(after, x.start + x.size, INSET, width, INSET);
    }
  }
}
