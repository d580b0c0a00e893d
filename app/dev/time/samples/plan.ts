/*
 * Draws time spans as rounded bars below a time axis, on top of the toolkit's time component. A
 * render sets the canvas size, then the content length, and then draws; zooming fits the axis
 * scale to the new length and draws again. Panning and scroll bar events take a shorter path that
 * refreshes just the axis and the scroll bar's range. The drawing methods read the inherited
 * start, end, viewport and content length, so these must be up to date before they run.
 */
import {
  TimeComponent,
  TimeComponentEventManager,
  TimeComponentKeyboardHandler,
  type TimeComponentOptions,
} from 'kxs/kxplx-timecomponent';
import {
  BaseComponentDefaults,
  Container,
  type Context,
  CSSStyle,
  type EventCallback,
  EventFactory,
  Rect,
  SimpleScrollbar,
} from 'kxs/kxplx-toolkit';
import { createScaleConverters, TimeAxis, TimeAxisUtils } from 'kxs/kxtimeaxis-toolkit';

export interface PlanOptions extends TimeComponentOptions {
  readonly visits?: readonly { readonly start: number; readonly end: number }[];
}

/**
 * Distance between the tops of two rows and height of a bar, which leaves a gap of 8 between rows.
 */
const [ROW, BAR] = [28, 20];

/**
 * Drops anything but numbers, so a date given as an ISO string counts as missing.
 */
const timeOf = (value: unknown) => (typeof value === 'number' ? value : undefined);

/** Shows visits below a time axis that can be zoomed and panned. This is a minimal example of a time component. */
export class Plan extends TimeComponent<PlanOptions> {
  protected override readonly Defaults = new BaseComponentDefaults<PlanOptions>({ mirel: {} });
  protected override EventManager: TimeComponentEventManager;
  readonly #axis: TimeAxis;
  readonly #bars: Container;
  /** Receives pointer events outside the bars. */
  readonly #background: Rect;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.EventManager = new TimeComponentEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new TimeComponentKeyboardHandler(this.EventManager));
    this.#axis = new TimeAxis(context);
    this.#bars = new Container(context);
    this.#background = new Rect(context);
    this.#background.setInvisibleFill();
    // The background goes in before the canvas, because later siblings lie on top in SVG. In the
    // opposite order it would cover the bars and take their pointer events.
    this.addChild(this.#background);
    this._canvas = new Container(context);
    this.addChild(this._canvas);
  }

  override render(options?: PlanOptions, width = this.Width, height = this.Height): void {
    super.render(options, width, height);
    // Must come before the axis is measured, as the preferred length depends on the canvas length
    // set here.
    this.applyStyleValues();
    if (options) {
      const { start, end, minorAxis } = this.Options;
      const _resources = { converter: createScaleConverters(), firstDayOfWeek: 1 };
      const { scale, zoomOrder } = minorAxis ?? {};
      const axisOptions = { start, end, scale, zoomOrder, _resources };
      this.setContentLength(this.#axis.getPreferredLength(axisOptions, this._canvasLength));
    }
    this.prepareViewportLength();
    this.#draw();
    const button = { imageSize: 16, posX: this.isRTL() ? 8 : this._canvasLength - 40 };
    this.renderZoomControls({
      zoomInProps: { ...button, class: 'kx-fwk-icon-plus', posY: this._canvasSize - 80 },
      zoomOutProps: { ...button, class: 'kx-fwk-icon-minus', posY: this._canvasSize - 40 },
    });
    this.RenderComplete();
  }

  /**
   * Besides returning the range, this stores the viewport in the inherited fields. A missing
   * viewport time clears the former one.
   */
  protected override Parse({ start, end, viewportStart, viewportEnd }: PlanOptions) {
    this._viewStartTime = timeOf(viewportStart);
    this._viewEndTime = timeOf(viewportEnd);
    return { start: timeOf(start), end: timeOf(end) };
  }

  override getTimeAxis(): TimeAxis {
    return this.#axis;
  }

  override hasValidOptions(): boolean {
    return this.#axis.hasValidOptions();
  }

  override applyStyleValues(): void {
    // Reserves three paddings below the canvas. The scroll bar is placed two paddings above the
    // lower edge, so one is left between the canvas and the bar.
    const scrollbarSize = this.isTimeDirScrollbarOn() ? 3 * this.getScrollbarPadding() : 0;
    [this._canvasLength, this._canvasSize] = [this.Width, this.Height - scrollbarSize];
  }

  override createViewportChangeEvent() {
    // An unset time is reported as 0, which is 1970-01-01T00:00:00.000Z.
    const [from, to] = [this._viewStartTime, this._viewEndTime].map((time) => new Date(time ?? 0).toISOString());
    return EventFactory.newTimelineViewportChangeEvent(from ?? '', to ?? '', String(this.#axis.getScale()));
  }

  override handleZoomWheel(length: number, time?: number, position?: number, shouldReport = false): void {
    const limited = this.limitContentLength(length);
    // Compared before the base class handles the zoom, because the former length is needed. An
    // equal length counts as zooming in.
    const isZoomingIn = this.getContentLength() <= limited;
    super.handleZoomWheel(limited, time, position);
    this.#axis.fitScaleToLength(limited, isZoomingIn);
    this.#draw();
    // Sent last, so that the event carries the scale that was fitted to the new length.
    if (shouldReport) this.dispatchEvent(this.createViewportChangeEvent());
  }

  override panBy(deltaX: number, deltaY: number): void {
    super.panBy(deltaX, deltaY);
    this.#updateAxisAndScrollbar();
  }

  override HandleMouseWheel(...[event]: Parameters<TimeComponent['HandleMouseWheel']>) {
    const step = super.HandleMouseWheel(event);
    if (step?.zoom) {
      const { zoomWheelDelta, zoomTime, zoomCompLoc } = step.zoom;
      // A length of 1000 and a delta of 1.1 ask for 1100, which is then limited.
      this.handleZoomWheel(this.getContentLength() * zoomWheelDelta, zoomTime, zoomCompLoc, true);
    }
    return step;
  }

  override processScrollbarEvent(...args: Parameters<TimeComponent['processScrollbarEvent']>): void {
    super.processScrollbarEvent(...args);
    this.#updateAxisAndScrollbar();
  }

  #draw(): void {
    const canvas = this._canvas;
    if (!canvas || !this.hasValidOptions()) return;
    this.#background.setRect(0, 0, this.Width, this.Height);
    this.renderTimeZoomCanvas(canvas);
    const content = this.getTimeZoomCanvas();
    content?.addChild(this.#axis);
    content?.addChild(this.#bars);
    this.#drawBars();
    this.#drawScrollbar();
    this.#updateAxisAndScrollbar();
  }

  #drawBars(): void {
    const length = this.getContentLength();
    // Drawing repeats with each zoom step, so the former bars must go first or they would pile up.
    this.#bars.removeChildren();
    this.#bars.setTranslateY(this.#axis.getSize() + 8);
    for (const [index, { start, end }] of (this.Options.visits ?? []).entries()) {
      const barEnds = [start, end].map((time) => TimeAxisUtils.getDatePosition(this._start, this._end, time, length));
      // Right-to-left mode mirrors both ends and swaps them to keep the width positive: in a
      // length of 1000, 200 and 300 become 800 and 700, then 700 and 800.
      const [from = 0, to = 0] = this.isRTL() ? barEnds.map((at) => length - at).reverse() : barEnds;
      // Visits take four rows in turn, at 0, 28, 56 and 84, so the fifth one is back in the top
      // row. The minimum width of 4 keeps very short visits visible.
      const bar = new Rect(this.getCtx(), from, (index % 4) * ROW, Math.max(4, to - from), BAR);
      bar.setCornerRadius(4).setSolidFill('var(--accent)');
      this.#bars.addChild(bar);
    }
  }

  #drawScrollbar(): void {
    if (!this.isTimeDirScrollbarOn()) return;
    if (!this.timeDirScrollbar) {
      this.setTimeDirScrollbar(new SimpleScrollbar(this.getCtx(), (event, source) => this.HandleEvent(event, source)));
    }
    const bar = this.timeDirScrollbar;
    if (!bar) return;
    const style = this.getTimeDirScrollbarStyle();
    const colors = {
      color: style.getStyle(CSSStyle.COLOR),
      backgroundColor: style.getStyle(CSSStyle.BACKGROUND_COLOR),
    };
    const range = { min: this._start, max: this._end, isHorizontal: true, isReversed: this.isRTL() };
    bar.setTranslate(0, this.Height - 2 * this.getScrollbarPadding());
    this.addChild(bar);
    bar.render({ ...range, ...colors }, this._canvasLength, CSSStyle.toNumber(style.getHeight()));
  }

  /** Updates the axis and scroll bar after panning. The base class moves the content. */
  #updateAxisAndScrollbar(): void {
    // Without a viewport, the whole time range counts as visible.
    const [from, to] = [this._viewStartTime ?? this._start, this._viewEndTime ?? this._end];
    this.timeDirScrollbar?.setViewportRange(from, to);
    const view = { _viewStartTime: from, _viewEndTime: to, _throttle: true };
    this.#axis.render(view, this.getContentLength(), this.#axis.getSize());
  }
}
