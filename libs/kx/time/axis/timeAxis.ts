import { BaseComponent } from '../../plx/component/baseComponent.ts';
import { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import {
  getScaleName,
  isEqualScale,
  isTimeComponentScale,
  isValidScaleName,
  type TimeComponentScale,
  type TimeScale,
  VALID_SCALES,
} from '../scales.ts';
import type { ScaleConverters, TimeAxisView, TimeConverter } from '../timeOptions.ts';
import { type BandSide, getBorderDashes } from './borderDashes.ts';
import { formatAxisDate, formatGeneralDate } from './dateTexts.ts';
import { hasRepeatedLabels } from './repeatedLabels.ts';
import { stepScales } from './stepScales.ts';
import { type Direction, TimeAxisCalendar } from './timeAxisCalendar.ts';
import { TimeAxisDefaults } from './timeAxisDefaults.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';
import { parseTimeAxisOptions, type TimeAxisProperties } from './timeAxisParser.ts';
import { renderTimeAxis } from './timeAxisRenderer.ts';
import {
  BORDER_WIDTH,
  DEFAULT_INTERVAL_PADDING,
  DEFAULT_INTERVAL_WIDTH,
  getBandStyle,
  getLabelStyle,
  MAX_CONTENT_LENGTH,
} from './timeAxisStyles.ts';
import type { TimeTableScale } from './timeTable.ts';
import { getReachableLength, measureZoomLevel, sampleIntervals } from './zoomLevel.ts';

const SIDES = ['top', 'right', 'bottom', 'left'] as const;

export type Side = (typeof SIDES)[number];

/**
 * Band of labels along the time axis. It determines the intervals of all scales, and the length of the content that the
 * labels of each scale need. Its host selects the scale as the user zooms.
 */
export class TimeAxis extends BaseComponent<TimeAxisOptions> {
  static readonly VALID_SCALES = VALID_SCALES;

  protected override readonly Defaults: TimeAxisDefaults;
  readonly #calendar = new TimeAxisCalendar();
  #properties: TimeAxisProperties | undefined;
  #isVertical = false;
  #scale: TimeScale | undefined;
  #converter: TimeConverter | ScaleConverters | undefined;
  #defaultConverter: ScaleConverters | undefined;
  /** Finest first. */
  #zoomOrder: readonly TimeScale[] = [];
  #zoomLevelOrder = 0;
  #zoomLevelLengths: number[] = [];
  #maxContentLength = 0;
  /** Length of the longest label of each scale, as far as it has been measured. */
  readonly #labelLengths = new Map<TimeScale, number>();
  #contentLength = 0;
  /** Size across the time axis, without borders. */
  #contentSize = 0;
  #canvasSize: number | undefined;
  #visibleBorders: ReadonlySet<Side> = new Set(SIDES);
  #bandStyle = new CSSStyle();
  /** Drawing scheduled for the next frame. */
  #scheduledDrawing: { readonly frame: number; draw: () => void } | undefined;

  constructor(context: Context, callback?: ConstructorParameters<typeof BaseComponent>[1]) {
    super(context, callback);
    this.Defaults = new TimeAxisDefaults(context);
  }

  /** If the options contain no viewport, first measures the axis, and shows its whole range. */
  override render(options?: TimeAxisOptions, width = this.Width, height = this.Height): void {
    [this.Width, this.Height] = [width, height];
    const isFirstRender = options !== undefined && options._viewStartTime === undefined;
    if (isFirstRender) this.getPreferredLength(options, options.orientation === 'vertical' ? height : width);
    const [length, size] = this.#isVertical ? [height, width] : [width, height];
    this.setContentLength(length);
    if (size > 0) this.#contentSize = size - this.#getBordersAcross();
    this.#draw(options ?? {});
    if (isFirstRender || !options) this.RenderComplete();
  }

  /** Applies the options. Returns the length of the content that the labels of the current scale need. */
  getPreferredLength(options: TimeAxisOptions, canvasLength: number): number {
    this.SetOptions(options);
    const { _resources: resources = {} } = this.Options;
    this.#calendar.setFirstDayOfWeek(resources.firstDayOfWeek ?? 0);
    this.#applyParsedProperties(parseTimeAxisOptions(this.Options));
    if (!this.hasValidOptions()) return this.#contentLength;
    this.setDefaultConverter(this.#isVertical ? resources.converterVert : resources.converter);
    this.#zoomLevelLengths = this.#zoomOrder.map(() => 0);
    this.#maxContentLength = canvasLength;
    this.#contentSize = 0;
    this.#labelLengths.clear();
    this.updateDimensions([...this.#zoomOrder.keys()], canvasLength);
    this.setContentLength(this.#zoomLevelLengths[this.#zoomLevelOrder] ?? 0, canvasLength);
    if (this.#canvasSize !== undefined) this.#zoomLevelLengths[this.#zoomLevelOrder] = canvasLength;
    return this.#contentLength;
  }

  /** Measures the labels of these zoom levels. */
  updateDimensions(levels: readonly number[], canvasLength: number): void {
    const [start, end] = [this.getStartTime(), this.getEndTime()];
    const style = this.getLabelStyle();
    const context = this.getCtx();
    const padding = 2 * DEFAULT_INTERVAL_PADDING;
    const height = TextUtils.getTextStringHeight(context, style) + padding;
    for (const level of levels) {
      const scale = this.#zoomOrder[level];
      if (scale === undefined) continue;
      if (isEqualScale(scale, this.#scale)) this.#zoomLevelOrder = level;
      const getWidth = (time: number) =>
        TextUtils.getTextStringWidth(context, this.#getLabel(time, scale), style) + padding;
      const sizes = { getWidth, height, minWidth: DEFAULT_INTERVAL_WIDTH };
      const sample = sampleIntervals(this, scale, { start, end });
      const { length, count, width } = measureZoomLevel({ start, end }, sample, sizes, this.#isVertical);
      this.#zoomLevelLengths[level] = getReachableLength(length, MAX_CONTENT_LENGTH);
      // At this length, a single interval fills the canvas.
      const longest = Math.min(MAX_CONTENT_LENGTH, count * canvasLength);
      this.#maxContentLength = Math.max(this.#maxContentLength, longest);
      this.#contentSize = Math.max(this.#contentSize, this.#isVertical ? width : height);
    }
  }

  /** Returns the length that a label of the scale needs along the axis, including padding. */
  getLabelLength(scale: TimeScale): number {
    const style = this.getLabelStyle();
    if (this.#isVertical) return TextUtils.getTextStringHeight(this.getCtx(), style) + 2 * DEFAULT_INTERVAL_PADDING;
    const cachedLength = this.#labelLengths.get(scale);
    if (cachedLength !== undefined) return cachedLength;
    const length = this.getLabelWidth(scale, style) + 2 * DEFAULT_INTERVAL_PADDING;
    this.#labelLengths.set(scale, length);
    return length;
  }

  /** Returns the width of the longest label of the scale, in any style. */
  getLabelWidth(scale: TimeScale, style: CSSStyle): number {
    const sample = sampleIntervals(this, scale, { start: this.getStartTime(), end: this.getEndTime() });
    const labels = sample.map(({ start }) => this.#getLabel(start, scale));
    return TextUtils.getMaxTextStringWidth(this.getCtx(), labels, style);
  }

  /** Formats a date for the axis, or for texts outside it. */
  formatDate(
    date: Date | number,
    converter?: TimeConverter | ScaleConverters,
    type: 'axis' | 'general' = 'axis',
    scale = this.#scale,
  ): string {
    const { dateToIsoWithTimeZoneConverter: toIso } = this.getCtx().getLocaleHelpers();
    const moment = new Date(date);
    const local = toIso?.(moment);
    const text = typeof local === 'string' ? local : moment.toISOString();
    if (isTimeComponentScale(scale)) return scale.formatter(text);
    if (type === 'axis') {
      const datedConverter = this.#needsDates(scale) ? this.Options._resources?.datedConverter : undefined;
      return formatAxisDate(text, scale, [converter ?? this.#converter, datedConverter, this.#defaultConverter]);
    }
    return formatGeneralDate(text, scale, converter, this.Options._resources);
  }

  /** Returns the start of the interval that contains the time. */
  adjustDate(time: Date | number, scale = this.#getScale()): Date {
    const table = this.#getTable(scale);
    return table ? new Date(table.getStart(new Date(time).getTime())) : this.#calendar.adjustDate(time, scale);
  }

  /** Returns the end of an interval, which is the start of the next one. */
  getNextDate(start: Date | number, scale = this.#getScale()): Date {
    const table = this.#getTable(scale);
    if (table) return new Date(table.getAdjacent(new Date(start).getTime(), 'next'));
    return this.#calendar.getAdjacentStart(start, scale, 'next');
  }

  /** Moves a time forward or back by one interval. Steps of a day or more keep the time of day. */
  getAdjacentDate(time: Date | number, scale = this.#getScale(), direction: Direction = 'next'): Date {
    const table = this.#getTable(scale);
    if (table) return new Date(table.getAdjacent(new Date(time).getTime(), direction));
    return this.#calendar.getAdjacentDate(time, scale, direction);
  }

  /** Returns the starts of the intervals that cover the range, and the end of the last one. */
  getViewportDates(scale: TimeScale, start: number, end: number): readonly Date[] {
    const starts = this.#getTable(scale)?.getStarts(start, end) ?? this.#calendar.getStarts(start, end, scale);
    return starts.map((time) => new Date(time));
  }

  /** Returns one label for each date. */
  getDateLabelTexts(dates: readonly Date[], scale: TimeScale): readonly string[] {
    return dates.map((date) => this.#getLabel(date.getTime(), scale));
  }

  /** Length of the content that the labels of each scale need, finest scale first. */
  getZoomLevelLengths(): readonly number[] {
    return this.#zoomLevelLengths;
  }

  /** Index of the current scale, finest first. */
  getZoomLevelOrder(): number {
    return this.#zoomLevelOrder;
  }

  /** Callers must call `increaseScale` or `decreaseScale` afterwards. */
  setZoomLevelOrder(level: number): void {
    this.#zoomLevelOrder = level;
  }

  decreaseScale(): void {
    this.#updateScale();
  }

  increaseScale(): void {
    this.#updateScale();
  }

  /** Switches to the scale whose labels fit the length, together with the other axes. See `stepScales`. */
  fitScaleToLength(length: number, isZoomingIn: boolean, others: readonly TimeAxis[] = []): void {
    stepScales([this, ...others], length, isZoomingIn);
  }

  /** Beyond this length, zooming in shows nothing new. */
  getMaxContentLength(): number {
    return this.#maxContentLength;
  }

  /** Returns the scale after zooming out by a number of levels. */
  getScaleBeside(levels: number): TimeScale | undefined {
    const level = Math.max(0, Math.min(this.#zoomOrder.length - 1, this.#getLevel(this.#scale) + levels));
    return this.#zoomOrder[level];
  }

  getScale(): TimeScale | undefined {
    return this.#scale;
  }

  /** Not named `setScale`, since that resizes any drawn object. */
  setTimeScale(scale: TimeScale): void {
    this.#scale = scale;
  }

  setConverter(converter: TimeConverter | ScaleConverters | undefined): void {
    this.#converter = converter;
  }

  setDefaultConverter(converters: ScaleConverters | undefined): void {
    this.#defaultConverter = converters;
  }

  isVertical(): boolean {
    return this.#isVertical;
  }

  setIsVertical(isVertical: boolean): void {
    this.#isVertical = isVertical;
  }

  /** If a size is set, the content at the current scale is as long as the canvas, regardless of its labels. */
  setCanvasSize(size?: number): void {
    this.#canvasSize = size;
  }

  setBorderVisibility(top: boolean, right: boolean, bottom: boolean, left: boolean): void {
    const visible = { top, right, bottom, left };
    this.#visibleBorders = new Set(SIDES.filter((side) => visible[side]));
  }

  getBorderWidth(side: Side): number {
    return this.#visibleBorders.has(side) ? BORDER_WIDTH : 0;
  }

  getContentLength(): number {
    return this.#contentLength;
  }

  /** The content is never shorter than the canvas. */
  setContentLength(length: number, canvasLength = 0): void {
    this.#contentLength = Math.max(length, canvasLength);
  }

  getContentSize(): number {
    return this.#contentSize;
  }

  setContentSize(size: number): void {
    this.#contentSize = size;
  }

  /** Size across the time axis, including borders. */
  getSize(): number {
    return this.#contentSize + this.#getBordersAcross();
  }

  /** Length along the time axis, including borders. */
  getAxisLength(): number {
    const [first, last] = this.#isVertical ? (['top', 'bottom'] as const) : (['left', 'right'] as const);
    return this.#contentLength + this.getBorderWidth(first) + this.getBorderWidth(last);
  }

  getStartTime(): number {
    return this.#properties?.start ?? 0;
  }

  getEndTime(): number {
    return this.#properties?.end ?? 0;
  }

  hasValidOptions(): boolean {
    const { start, end } = this.#properties ?? {};
    const scale = this.#scale;
    const isScaleValid =
      isValidScaleName(scale) || isTimeComponentScale(scale) || (scale !== undefined && !!this.#getTable(scale));
    return start !== undefined && end !== undefined && start < end && isScaleValid;
  }

  isTimeComponentScale(scale: unknown): scale is TimeComponentScale {
    return isTimeComponentScale(scale);
  }

  isEqualScale(one: TimeScale | undefined, other: TimeScale | undefined): boolean {
    return isEqualScale(one, other);
  }

  getBandStyle(): CSSStyle {
    return this.#bandStyle;
  }

  getLabelStyle(): CSSStyle {
    return getLabelStyle(this.Options);
  }

  /** Returns the dash pattern that draws only the visible borders. */
  calcStrokeDashArray(): string {
    const [length, size] = [this.getAxisLength(), this.getSize()];
    const sides = SIDES.map((side): BandSide => {
      const isAlong = (side === 'top' || side === 'bottom') !== this.#isVertical;
      return { length: isAlong ? length : size, isVisible: this.#visibleBorders.has(side) };
    });
    return getBorderDashes(sides);
  }

  applyStyleValues(): void {
    this.#bandStyle = getBandStyle(this.Options, this.#properties?.inlineStyle);
  }

  override destroy(): void {
    this.#cancelScheduledDrawing();
    super.destroy();
  }

  #applyParsedProperties(properties: TimeAxisProperties): void {
    const { orientation, zoomOrder, scale, converter } = properties;
    this.#properties = properties;
    this.#isVertical = orientation === 'vertical';
    this.#scale = scale;
    this.#zoomOrder = zoomOrder?.toReversed() ?? (scale === undefined ? [] : [scale]);
    this.#zoomLevelOrder = 0;
    this.#converter = converter;
    this.applyStyleValues();
  }

  #updateScale(): void {
    this.#scale = this.#zoomOrder[this.#zoomLevelOrder] ?? this.#scale;
  }

  #draw({ _throttle, ...view }: TimeAxisView): void {
    const draw = () => renderTimeAxis(this, view);
    if (!_throttle) {
      this.#cancelScheduledDrawing();
      draw();
    } else if (this.#scheduledDrawing) {
      this.#scheduledDrawing.draw = draw;
    } else {
      const frame = Context.requestAnimationFrame(() => {
        const scheduled = this.#scheduledDrawing;
        this.#scheduledDrawing = undefined;
        scheduled?.draw();
      });
      this.#scheduledDrawing = { frame, draw };
    }
  }

  #cancelScheduledDrawing(): void {
    if (this.#scheduledDrawing) Context.cancelAnimationFrame(this.#scheduledDrawing.frame);
    this.#scheduledDrawing = undefined;
  }

  #getBordersAcross(): number {
    const [first, last] = this.#isVertical ? (['left', 'right'] as const) : (['top', 'bottom'] as const);
    return this.getBorderWidth(first) + this.getBorderWidth(last);
  }

  /** Whether labels of the scale would repeat without their date or year. */
  #needsDates(scale: TimeScale | undefined): boolean {
    if (!isValidScaleName(scale)) return false;
    const major = this.Options._majorAxis;
    // If the user zooms, both axes switch their scales.
    const levels = this.#getLevel(scale) - this.#getLevel(this.#scale);
    return hasRepeatedLabels(this.#calendar, scale, {
      start: this.getStartTime(),
      end: this.getEndTime(),
      majorScale: major?.getScaleBeside(levels),
    });
  }

  #getLevel(scale: TimeScale | undefined): number {
    return Math.max(
      0,
      this.#zoomOrder.findIndex((one) => isEqualScale(one, scale)),
    );
  }

  #getScale(): TimeScale {
    return this.#scale ?? 'days';
  }

  #getTable(scale: TimeScale): TimeTableScale | undefined {
    return this.#properties?.customTimeScales.get(getScaleName(scale));
  }

  #getLabel(time: number, scale: TimeScale): string {
    const name = getScaleName(scale);
    const tables = [this.#properties?.customTimeScales.get(name), this.#properties?.customFormatScales.get(name)];
    return (
      tables.map((table) => table?.getLabel(time)).find(Boolean) ?? this.formatDate(time, undefined, 'axis', scale)
    );
  }
}
