/*
 * Draws a town of 3,500 shops that can be panned, zoomed, selected and reached by keyboard. A
 * resize observer renders the `Town` at the size of its element. The first rendering creates the
 * shops and associates each rectangle with its `Shop`, which answers the event manager's questions
 * about it, and a resize keeps them. When the zoom changes, the town calculates new limits for
 * panning, and it reports its position through the callback from its constructor.
 */
import * as canvas from 'kxs/kxplx-panzoomcanvas';
import * as toolkit from 'kxs/kxplx-toolkit';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './panzoom.css';

const [COLUMNS, ROWS] = [70, 50];
/**
 * `BLOCK` is a number of shops, while the others are lengths. A step of 28 leaves a gap of 4
 * between shops of size 24.
 */
const [STEP, SIZE, BLOCK, STREET] = [28, 24, 10, 20];
const numberFormat = new Intl.NumberFormat();

/** Returns the position of a row or column of shops. There is a street after every ten. */
const placeOf = (index: number) => index * STEP + Math.floor(index / BLOCK) * STREET;

/**
 * Connects a rectangle with the events of the town. Position, label and color all follow from the
 * index.
 */
class Shop implements toolkit.Peer {
  readonly node: toolkit.Rect;
  readonly #town: Town;
  readonly #index: number;
  #ring: toolkit.KeyboardFocusEffect | undefined;

  constructor(town: Town, index: number) {
    this.#town = town;
    this.#index = index;
    // The index has to be set by now, since the box, the color and the label are calculated from
    // it.
    const { x, y, w, h } = this.getBox();
    this.node = new toolkit.Rect(town.getCtx(), x, y, w, h);
    this.node.setCornerRadius(3).setSolidFill(this.getDatatipColor());
    this.node.setFeedbackClassName('kx-plx-selectable');
    this.node.setSelectable(true);
    this.node.setAriaRole('img');
    this.node.setAriaProperty('label', this.getAriaLabel());
  }

  getId = () => this.#index;
  getDisplayables = () => [this.node];
  getTargetElem = () => this.node.getElem();
  getAriaLabel = () => `Shop ${numberFormat.format(this.#index + 1)}`;
  getDatatip = () => this.getAriaLabel();
  /**
   * Results in a number from 1 to 8. For index 70, the first shop of the second row, it's (490 +
   * 3) % 8 + 1 = 6. The row's share keeps the colors from depending on the index alone.
   */
  getDatatipColor = () => `var(--series-${((this.#index * 7 + Math.floor(this.#index / COLUMNS) * 3) % 8) + 1})`;
  isSelectable = () => true;
  isSelected = () => this.node.isSelected();
  isShowingKeyboardFocusEffect = () => this.#ring !== undefined;
  setSelected = (isSelected: boolean) => this.node.setSelected(isSelected);
  showHoverEffect = () => this.node.showHoverEffect();
  hideHoverEffect = () => this.node.hideHoverEffect();

  getBox(): toolkit.Rectangle {
    // Shops are numbered row by row. Index 75 is in column 5 of row 1, so its box starts at 140,
    // 28.
    const [column, row] = [this.#index % COLUMNS, Math.floor(this.#index / COLUMNS)];
    return new toolkit.Rectangle(placeOf(column), placeOf(row), SIZE, SIZE);
  }

  getKeyboardBoundingBox(space?: toolkit.Displayable): toolkit.Rectangle {
    return this.node.ConvertCoordSpaceRect(this.getBox(), space);
  }

  getNextNavigable(event: toolkit.BaseEvent): toolkit.Peer | undefined {
    // With an event that isn't from the keyboard, the focus goes to this shop itself.
    if (!(event instanceof toolkit.KeyboardEvent)) return this;
    const next = toolkit.KeyboardHandler.getNextNavigable<Shop>(this, event, this.#town.shops);
    // After zooming in, the next shop can be outside the visible part, so it's brought into view
    // before it gets the focus.
    if (next) this.#town.ensureObjInViewport(event, next);
    return next;
  }

  showKeyboardFocusEffect(): void {
    // Without this, a second call would overwrite the reference to the first ring, which could
    // then no longer be hidden.
    this.hideKeyboardFocusEffect();
    const { x, y, w, h } = this.getBox();
    // Leaves 2 on each side, so the ring of a shop of size 24 has a size of 28.
    const bounds = new toolkit.Rectangle(x - 2, y - 2, w + 4, h + 4);
    // In the content pane, the ring moves and scales with its shop. The town itself is the
    // fallback while there is no canvas.
    const pane = this.#town.getPanZoomCanvas()?.getContentPane() ?? this.#town;
    this.#ring = new toolkit.KeyboardFocusEffect(this.#town.getCtx(), pane, bounds, { isOnTop: true });
    this.#ring.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    this.#ring = undefined;
  }
}

/**
 * Owns the shops and the canvas they are on. The capitalized members override those of the base
 * class, so their names have to stay as they are.
 */
class Town extends canvas.PanZoomComponent {
  protected override readonly Defaults = new toolkit.BaseComponentDefaults({
    // `mirel` is the name of the theme.
    mirel: { styleDefaults: { animationDuration: 300 } },
  });
  protected override EventManager: toolkit.EventManager;
  shops: readonly Shop[] = [];
  readonly #log: (text: string) => void;

  constructor(context: toolkit.Context, log: (text: string) => void) {
    super(context);
    this.#log = log;
    this.EventManager = new toolkit.EventManager(context, undefined, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new canvas.PanZoomCanvasKeyboardHandler(this, this.EventManager));
    this.setSelectionMode('single');
  }

  showAll(): void {
    const animator = new toolkit.Animator(this.getCtx(), this.getAnimDur());
    this.getPanZoomCanvas()?.zoomToFit(animator);
    animator.play();
  }

  protected override Render(): void {
    super.Render();
    const pane = this.getPanZoomCanvas()?.getContentPane();
    // After a resize, the shops are already in the pane, and creating them again would draw them
    // twice. The current zoom is also kept, as fitting comes later in this method.
    if (!pane || this.IsResize()) return;
    this.shops = Array.from({ length: COLUMNS * ROWS }, (_, at) => new Shop(this, at));
    for (const shop of this.shops) {
      pane.addChild(shop.node);
      this.EventManager.associate(shop.node, shop);
    }
    this.EventManager.setFocus(this.shops[0]);
    this.getPanZoomCanvas()?.setMaxZoom(3);
    this.getPanZoomCanvas()?.zoomToFit();
    this.RenderComplete();
  }

  protected override HandleZoomEvent({ subtype, newZoom }: canvas.ZoomEvent): void {
    // The limits depend on the zoom, so they are calculated from the zoom that the event
    // announces.
    if (subtype === 'adjustPanConstraints' && newZoom) this.#limitPanning(newZoom);
    if (subtype === 'zoomed') this.#logPosition();
  }

  protected override HandlePanEvent({ subtype }: canvas.PanEvent): void {
    if (subtype === 'panned') this.#logPosition();
  }

  /** Keeps the town inside the canvas. If it's smaller than the canvas, it's centered. */
  #limitPanning(zoom: number): void {
    const view = this.getPanZoomCanvas();
    if (!view) return;
    const padding = view.getZoomToFitPadding();
    const rangeOf = (length: number, viewLength: number): readonly [min: number, max: number] => {
      // With a length of 2,076, a view of 800 and a padding of 20, zoom 1 gives -1,276, so panning
      // ranges from -1,296 to 20. At zoom 0.25, the town takes up 519 and leaves 281. Both limits
      // are then 140.5, which centers it and prevents panning in this direction.
      const freeSpace = viewLength - length * zoom;
      return freeSpace > 2 * padding ? [freeSpace / 2, freeSpace / 2] : [freeSpace - padding, padding];
    };
    const { width, height } = view.getSize();
    // The start of the last shop plus its size is the full length: 2,052 + 24 = 2,076 across, and
    // 1,452 + 24 = 1,476 down.
    const [minX, maxX] = rangeOf(placeOf(COLUMNS - 1) + SIZE, width);
    const [minY, maxY] = rangeOf(placeOf(ROWS - 1) + SIZE, height);
    view.setMinPanX(minX);
    view.setMaxPanX(maxX);
    view.setMinPanY(minY);
    view.setMaxPanY(maxY);
  }

  #logPosition(): void {
    const view = this.getPanZoomCanvas();
    if (!view) return;
    const [x, y] = [view.getPanX(), view.getPanY()].map(Math.round);
    this.#log(`${Math.round(view.getZoom() * 100)} %, ${x}, ${y}`);
  }
}

export const piece: Piece = {
  title: 'Panning and zooming',
  render(host) {
    const drawing = make('div', { className: 'panzoom-sample', tabIndex: 0 });
    const positionOutput = make('output', { className: 'panzoom-place', dir: 'ltr' });
    const context = new toolkit.Context(drawing);
    context.setAriaRole('application');
    context.setAriaLabel('Shops in a town');
    const town = new Town(context, (text) => {
      positionOutput.textContent = text;
    });
    host.append(
      make('p', {
        className: 'workbench-note',
        textContent: `${numberFormat.format(COLUMNS * ROWS)} shops. Drag, pinch or turn the wheel, or use these keys: arrows, Page Up, Page Down, plus, minus and 0.`,
      }),
      drawing,
      make(
        'div',
        { className: 'workbench-row' },
        button('Show all', () => town.showAll()),
        positionOutput,
      ),
    );
    context.getStage().addChild(town);
    context.setKeyboardFocusArray([town]);
    const resizeObserver = new ResizeObserver(([entry]) => {
      if (!entry) return;
      const { width, height } = entry.contentRect;
      // Whether there is a canvas tells the first rendering from later ones. The first passes an
      // options object, and the later ones just a new size.
      town.render(town.getPanZoomCanvas() ? undefined : {}, width, height);
    });
    // The observer also reports the initial size, which causes the first rendering. The town must
    // therefore be on the stage by now.
    resizeObserver.observe(drawing);
    return () => {
      // Stops the observer first, so that no change of size can render a destroyed town. The town
      // is destroyed before the context it draws in.
      resizeObserver.disconnect();
      town.destroy();
      context.destroy();
    };
  },
};
