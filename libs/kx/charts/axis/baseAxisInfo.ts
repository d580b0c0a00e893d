import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions, AxisPosition } from './axisOptions.ts';

/** Takes values to their places along an axis, in pixels, and back. Made for each render, and never drawn itself. */
export abstract class BaseAxisInfo {
  /** What the first and last label need beyond the ends of the axis. */
  static readonly MIN_AXIS_BUFFER = 10;

  readonly Options: AxisOptions;
  readonly Position: AxisPosition | undefined;
  /** The ends of the axis. A horizontal axis begins where reading does: at the right end in Arabic. */
  StartCoord = 0;
  EndCoord = 0;
  /** What was taken from these ends for labels that reach beyond them. */
  StartOverflow = 0;
  EndOverflow = 0;
  GlobalMin = 0;
  GlobalMax = 0;
  /** The range on show. */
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

  /** Also for places and values outside what is on show. */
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

  /** Undefined for a value that is not on show. */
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

  /** On a logarithmic axis in decades. */
  getMajorIncrement(): number | undefined {
    return undefined;
  }

  getTickCounts(): Pick<AxisOptions, '_majorTickCount' | '_minorTickCount'> {
    return {};
  }

  /** Where bars stand and areas end. */
  getBaselineCoord(): number | undefined {
    return this.StartCoord;
  }

  isHorizontal(): boolean {
    return this.Position === 'top' || this.Position === 'bottom';
  }

  /** Moves the ends of the axis inwards, so that its first and last label have this room beyond them. */
  protected setOverflow(start: number, end: number): void {
    const direction = Math.sign(this.EndCoord - this.StartCoord);
    this.StartCoord += direction * (start - this.StartOverflow);
    this.EndCoord -= direction * (end - this.EndOverflow);
    [this.StartOverflow, this.EndOverflow] = [start, end];
  }

  /** What lies free beyond the start and the end of a horizontal axis. */
  protected getBuffers(): readonly [start: number, end: number] {
    const { isRTL, leftBuffer = Number.POSITIVE_INFINITY, rightBuffer = Number.POSITIVE_INFINITY } = this.Options;
    return isRTL ? [rightBuffer, leftBuffer] : [leftBuffer, rightBuffer];
  }

  /** From where to where labels of a horizontal axis can reach. */
  protected getLabelSpan(): readonly [from: number, to: number] {
    const { leftBuffer = Number.POSITIVE_INFINITY, rightBuffer = Number.POSITIVE_INFINITY, isRTL } = this.Options;
    const [left, right] = isRTL ? [this.EndOverflow, this.StartOverflow] : [this.StartOverflow, this.EndOverflow];
    const from = Math.min(this.StartCoord, this.EndCoord) - left - Math.max(0, leftBuffer);
    return [from, Math.max(this.StartCoord, this.EndCoord) + right + Math.max(0, rightBuffer)];
  }

  /** Leaves half a short label at each end of a horizontal axis. */
  protected keepBuffers(): void {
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
