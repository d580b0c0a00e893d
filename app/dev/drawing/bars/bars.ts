/*
 * Draws a row with a name, a bar and an optional badge for each sale, and keeps selection, focus
 * and zoom across redraws. `render` builds a complete new picture through `#draw`, animates from
 * the old bars to the new ones and destroys the old picture at the end. Zooming takes a shorter
 * path: `showPart` stretches the existing bars and moves their layer. Both paths share
 * `scaleArea`, `shownPart` and `#barLayer`. Events arrive through `BarEvents`, which reads the
 * current bars from here.
 */
import { ColorAttributeGroupHandler } from 'kxs/kxattributegrouphandler';
import * as toolkit from 'kxs/kxplx-toolkit';
import { Bar, ROW, type Sale, THICKNESS } from './bar.ts';
import { BarEvents } from './barEvents.ts';
import type { BarStage } from './barGestures.ts';

export interface BarsOptions extends toolkit.BaseOptions {
  items?: readonly Sale[];
  selectionMode?: 'none' | 'single' | 'multiple';
  labelStyle?: toolkit.Css;
  /** Lets the application add a drawing at the start of a bar. */
  badge?: (context: Readonly<Record<string, unknown>>) => unknown;
  currency?: string;
}

/**
 * Space between the names and the start of the bars.
 */
const GAP = 12;
/** Space around the bars, for the border of a selected one. */
const EDGE = 4;
/** Maximum fraction of the width that names can take. */
const MAX_LABEL_FRACTION = 0.4;

/** Shows sales as bars, one below the other. */
export class Bars extends toolkit.BaseComponent<BarsOptions> implements BarStage {
  /** Area for the bars. It doesn't depend on the visible part of the scale. */
  scaleArea = new toolkit.Rectangle();
  /**
   * Rendering doesn't reset this, so a zoomed chart stays zoomed when its data changes.
   */
  shownPart: readonly [from: number, to: number] = [0, 1];
  protected override readonly Defaults = new toolkit.BaseComponentDefaults<BarsOptions>({
    // `mirel` is the name of the theme.
    mirel: { animationDuration: 500, animationOnDisplay: 'auto', animationOnDataChange: 'auto', currency: 'EUR' },
  });
  readonly #events: BarEvents;
  /** Keeps the color of each region when the data changes. */
  readonly #colors = new ColorAttributeGroupHandler();
  #bars: readonly Bar[] = [];
  /**
   * Holds everything that the latest `render` drew, so that the next one can replace it as a
   * whole.
   */
  #picture: toolkit.Container | undefined;
  /**
   * Contains the bars without names or badges, because its matrix shifts and mirrors them.
   */
  #barLayer: toolkit.Container | undefined;

  constructor(context: toolkit.Context, callback: toolkit.EventCallback) {
    super(context, callback);
    this.#events = new BarEvents(context, callback, this);
    this.#events.addListeners(this);
    this.EventManager = this.#events;
    context.setKeyboardFocusArray([this]);
  }

  get bars(): readonly Bar[] {
    return this.#bars;
  }

  override render(options?: BarsOptions, width = this.Width, height = this.Height): void {
    this.SetOptions(options);
    this.StopAnimation();
    [this.Width, this.Height] = [width, height];
    const context = this.getCtx();
    // Has to be read before the fields are overwritten below, since the animation needs both the
    // old and the new bars.
    const old = { bars: this.#bars, picture: this.#picture };
    // Focus is remembered by id, because each render creates new `Bar` objects. If that id is
    // gone, the first bar gets the focus, and with no items there is none.
    const focused = this.#events.getFocus()?.getId?.();
    const picture = new toolkit.Container(context);
    this.addChild(picture);
    this.#picture = picture;
    this.#bars = this.#draw(picture, width);
    this.#events.setFocus(this.#bars.find((bar) => bar.getId() === focused) ?? this.#bars[0]);
    // The mode comes before the selection, because `select` does nothing while there is no
    // selection handler.
    this.setSelectionMode(this.Options.selectionMode);
    this.select(this.Options.selection ?? []);

    const leavingBars = new toolkit.Container(context);
    this.addChild(leavingBars);
    const handler = new toolkit.DataAnimationHandler(context, leavingBars);
    // A call without options, such as one for a new size, builds no transition between old and new
    // bars.
    if (options) handler.constructAnimation(old.bars, this.#bars);
    // The old picture leaves the drawing now, but it's destroyed only in the callback below,
    // because the animation was built from its bars.
    old.picture?.removeFromParent();
    this.FinishRender(handler.getNumPlayables() > 0 ? handler.getAnimation(true) : undefined, () => {
      for (const container of [old.picture, leavingBars]) {
        container?.removeFromParent();
        container?.destroy();
      }
    });
  }

  override select(selection: readonly toolkit.Id[]): void {
    this.getSelectionHandler()?.processInitialSelections(selection, this.#bars);
  }

  override highlight(categories: readonly string[]): void {
    toolkit.CategoryRolloverHandler.highlight(categories, this.#bars);
  }

  /** Resizes the existing bars. Redrawing them would interrupt the touch gesture. */
  showPart(from: number, to: number): void {
    // Must be computed before `shownPart` changes. Going from 0–1 to 0.1–0.9 gives 1 / 0.8 = 1.25,
    // so a bar of 100 pixels becomes 125 pixels wide.
    const stretch = (this.shownPart[1] - this.shownPart[0]) / (to - from);
    this.shownPart = [from, to];
    for (const { node } of this.#bars) node.setWidth(node.getWidth() * stretch);
    this.#positionBarLayer();
  }

  /**
   * Moves the bars to the visible part of the scale. In right-to-left languages, the bars are mirrored, which is
   * possible because they contain no text.
   */
  #positionBarLayer(): void {
    const { x, w } = this.scaleArea;
    const [from, to] = this.shownPart;
    // Length of the scale that lies before the visible part, in zoomed pixels. With 0.1 to 0.9
    // shown on 400 pixels, it's 0.1 / 0.8 × 400 = 50, so the layer moves 50 pixels beyond the
    // edge.
    const hiddenWidth = (from / (to - from)) * w;
    const isRightToLeft = toolkit.Agent.isRightToLeft(this.getCtx());
    this.#barLayer?.setMatrix(
      new toolkit.Matrix(isRightToLeft ? -1 : 1, 0, 0, 1, isRightToLeft ? x + w + hiddenWidth : x - hiddenWidth, 0),
    );
  }

  #draw(picture: toolkit.Container, width: number): readonly Bar[] {
    const context = this.getCtx();
    const { items = [], labelStyle, currency = 'EUR' } = this.Options;
    const style = new toolkit.CSSStyle(labelStyle);
    const names = items.map(({ id }) => id);
    const widest = toolkit.TextUtils.getMaxTextStringWidth(context, names, style);
    // Long names can't squeeze out the bars: at a width of 300, names that need 150 pixels get
    // only 120.
    const labelWidth = Math.min(Math.ceil(widest), width * MAX_LABEL_FRACTION);
    const barsWidth = Math.max(0, width - labelWidth - GAP - EDGE);
    // The minimum of 1 avoids dividing by zero when there are no items or all amounts are 0.
    const maxAmount = Math.max(1, ...items.map(({ amount }) => amount));
    const money = context.getNumberConverter({ style: 'currency', currency, maximumFractionDigits: 0 });

    const isRightToLeft = toolkit.Agent.isRightToLeft(context);
    const start = labelWidth + GAP;
    const height = items.length * ROW;
    // The area has the same width in both directions. With a width of 600 and names of 88, the
    // bars get 496 pixels: from 100 to 596, or from 4 to 500 in right-to-left languages.
    this.scaleArea = new toolkit.Rectangle(isRightToLeft ? EDGE : start, 0, barsWidth, height);
    const backdrop = new toolkit.Rect(context, 0, 0, width, height);
    // An invisible fill lets the space between the bars receive pointer events, which the marquee
    // needs to start there.
    backdrop.setInvisibleFill();
    const frame = new toolkit.Container(context);
    const clip = new toolkit.ClipPath();
    // Cuts off what zooming pushes out of the area, but leaves `EDGE` on both sides so that the
    // border of a selected bar stays visible.
    clip.addRect(this.scaleArea.x - EDGE, 0, barsWidth + 2 * EDGE, height);
    frame.setClipPath(clip);
    const barLayer = new toolkit.Container(context);
    frame.addChild(barLayer);
    this.#barLayer = barLayer;
    // Needs the new `scaleArea` and `#barLayer`, so both are set before.
    this.#positionBarLayer();
    for (const node of [backdrop, frame]) picture.addChild(node);
    return items.map((item, index) => {
      // The text is anchored at the side next to the bars, so names of different lengths all end
      // at the same distance from them.
      const label = new toolkit.OutputText(context, item.id, isRightToLeft ? width - labelWidth : labelWidth);
      label.setCSSStyle(style);
      if (isRightToLeft) label.alignLeft();
      else label.alignRight();
      label.alignMiddle();
      label.setY((index + 0.5) * ROW);
      toolkit.TextUtils.fitText(label, labelWidth, ROW, picture);
      const place = {
        index,
        width: ((item.amount / maxAmount) * barsWidth) / (this.shownPart[1] - this.shownPart[0]),
        color: this.#colors.getValue(item.region),
      };
      // Without a number converter, the plain number is used.
      const amount = money?.format(item.amount) ?? String(item.amount);
      const bar = new Bar(barLayer, item, place, amount, (from, event) => this.#findNext(from, event));
      this.#events.associate(bar.node, bar);
      // The name leads to the same bar, so events on it act as if they hit the bar.
      this.#events.associate(label, bar);
      this.#drawBadge(picture, item, isRightToLeft ? width - start - THICKNESS : start, index);
      return bar;
    });
  }

  /**
   * Draws into the picture instead of the bar layer, so a badge is neither mirrored nor moved by
   * zooming. It's added after the bars and therefore lies on top of them.
   */
  #drawBadge(picture: toolkit.Container, item: Sale, x: number, index: number): void {
    const { badge } = this.Options;
    if (!badge) return;
    const bounds = new toolkit.Rectangle(x, index * ROW + (ROW - THICKNESS) / 2, THICKNESS, THICKNESS);
    const content = new toolkit.CustomContent(this.getCtx());
    content.setTranslate(bounds.x, bounds.y);
    // Lets pointer events through to the bar below.
    content.setMouseEnabled(false);
    picture.addChild(content);
    content.renderContent(badge, { data: item, size: THICKNESS }, bounds);
  }

  #findNext(from: Bar, event: toolkit.BaseEvent): Bar | undefined {
    // Events other than key presses leave the focus where it is.
    if (!(event instanceof toolkit.KeyboardEvent)) return from;
    return toolkit.KeyboardHandler.getNextNavigable(from, event, this.#bars, { ignoresBounds: true });
  }
}
