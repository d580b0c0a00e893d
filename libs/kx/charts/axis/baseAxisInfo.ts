import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions, AxisPosition } from './axisOptions.ts';

/** Converts values to coordinates along an axis, in pixels, and back. A new one is created for each render. */
export abstract class BaseAxisInfo {
  /** Space that the first and last label need beyond the ends of the axis, in pixels. */
  static readonly MIN_AXIS_BUFFER = 10;

  readonly Options: AxisOptions;
  readonly Position: AxisPosition | undefined;
  /** Ends of the axis. In right-to-left languages, a horizontal axis starts on the right. */
  StartCoord = 0;
  EndCoord = 0;
  /** Length taken from each end for labels that extend beyond it. */
  StartOverflow = 0;
  EndOverflow = 0;
  GlobalMin = 0;
  GlobalMax = 0;
  /** Visible range. */
  MinValue = 0;
  MaxValue = 0;
  DataMin: number | undefined;
  DataMax: number | undefined;

  constructor(options: AxisOptions, bounds: Rectangle) {
    this.Options = options;
    this.Position = options.position;
    this.DataMin = options.dataMin;
    this.DataMax = options.dataMax;
    [this.StartCoord, this.EndCoord] = findEnds(options, bounds);
  }

  /** Also converts coordinates and values outside the visible range. */
  abstract getUnboundedValAt(coord: number | undefined): number | undefined;
  abstract getUnboundedCoordAt(value: number | undefined): number | undefined;

  getStartCoord(): number {
    return this.StartCoord;
  }

  getEndCoord(): number {
    return this.EndCoord;
  }

  getStartOverflow(): number {
    return this.StartOverflow;
  }

  getEndOverflow(): number {
    return this.EndOverflow;
  }

  getGlobalMin(): number {
    return this.GlobalMin;
  }

  getGlobalMax(): number {
    return this.GlobalMax;
  }

  getViewportMin(): number {
    return this.MinValue;
  }

  getViewportMax(): number {
    return this.MaxValue;
  }

  getDataMin(): number | undefined {
    return this.DataMin;
  }

  getDataMax(): number | undefined {
    return this.DataMax;
  }

  /** Undefined beyond the ends of the axis. */
  getValAt(coord: number | undefined): number | undefined {
    return coord !== undefined && coord === this.#boundCoord(coord) ? this.getUnboundedValAt(coord) : undefined;
  }

  /** Undefined for a value outside the visible range. */
  getCoordAt(value: number | undefined): number | undefined {
    return value !== undefined && value === this.#boundValue(value) ? this.getUnboundedCoordAt(value) : undefined;
  }

  getBoundedValAt(coord: number | undefined): number | undefined {
    return coord === undefined ? undefined : this.getUnboundedValAt(this.#boundCoord(coord));
  }

  getBoundedCoordAt(value: number | undefined): number | undefined {
    return value === undefined ? undefined : this.getUnboundedCoordAt(this.#boundValue(value));
  }

  linearToActual(value: number | undefined): number | undefined {
    return value;
  }

  actualToLinear(value: number | undefined): number | undefined {
    return value;
  }

  /** In decades on a logarithmic axis. Undefined if the axis isn't numeric. */
  getMajorIncrement(): number | undefined {
    return undefined;
  }

  getTickCounts(): Pick<AxisOptions, '_majorTickCount' | '_minorTickCount'> {
    return {};
  }

  /** Returns the coordinate that bars and areas start from. */
  getBaselineCoord(): number | undefined {
    return this.StartCoord;
  }

  isHorizontal(): boolean {
    return this.Position === 'top' || this.Position === 'bottom';
  }

  /** Moves the ends of the axis inward, to leave this much space beyond them for its first and last label. */
  protected setOverflow(start: number, end: number): void {
    const direction = Math.sign(this.EndCoord - this.StartCoord);
    this.StartCoord += direction * (start - this.StartOverflow);
    this.EndCoord -= direction * (end - this.EndOverflow);
    [this.StartOverflow, this.EndOverflow] = [start, end];
  }

  /** Returns the free space beyond the start and the end of a horizontal axis. */
  protected getBuffers(): readonly [start: number, end: number] {
    const { isRTL, leftBuffer = Number.POSITIVE_INFINITY, rightBuffer = Number.POSITIVE_INFINITY } = this.Options;
    return isRTL ? [rightBuffer, leftBuffer] : [leftBuffer, rightBuffer];
  }

  /** Returns the range that the labels of a horizontal axis can extend to. */
  protected getLabelSpan(): readonly [from: number, to: number] {
    const { leftBuffer = Number.POSITIVE_INFINITY, rightBuffer = Number.POSITIVE_INFINITY, isRTL } = this.Options;
    const [left, right] = isRTL ? [this.EndOverflow, this.StartOverflow] : [this.StartOverflow, this.EndOverflow];
    const from = Math.min(this.StartCoord, this.EndCoord) - left - Math.max(0, leftBuffer);
    return [from, Math.max(this.StartCoord, this.EndCoord) + right + Math.max(0, rightBuffer)];
  }

  /** Reserves space for half of a short label at each end of a horizontal axis. */
  protected reserveLabelSpace(): void {
    const { rendered, tickLabel, _startOverflow, _endOverflow } = this.Options;
    if (!this.isHorizontal() || rendered === 'off' || tickLabel?.rendered === 'off') return;
    const [start, end] = this.getBuffers().map((buffer) => Math.max(BaseAxisInfo.MIN_AXIS_BUFFER - buffer, 0));
    this.setOverflow(_startOverflow ?? start ?? 0, _endOverflow ?? end ?? 0);
  }

  #boundCoord(coord: number): number {
    const [from, to] = [Math.min(this.StartCoord, this.EndCoord), Math.max(this.StartCoord, this.EndCoord)];
    return Math.max(from, Math.min(to, coord));
  }

  #boundValue(value: number): number {
    return Math.max(this.MinValue, Math.min(this.MaxValue, value));
  }
}

function findEnds({ position, isRTL, _radius = 0 }: AxisOptions, { x, y, w, h }: Rectangle): readonly [number, number] {
  switch (position) {
    case 'top':
    case 'bottom':
      return isRTL ? [x + w, x] : [x, x + w];
    case 'radial':
      return [0, _radius];
    case 'tangential':
      return isRTL ? [2 * Math.PI, 0] : [0, 2 * Math.PI];
    default:
      return [y, y + h];
  }
}
