import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions, AxisPosition } from './axisOptions.ts';

/** Takes values to their places along an axis, in pixels, and back. Made anew for each render, and never by itself drawn. */
export abstract class BaseAxisInfo {
  /** What the first and last label need beyond the ends of the axis. */
  static readonly MIN_AXIS_BUFFER = 10;

  readonly Options: AxisOptions;
  readonly Position: AxisPosition | undefined;
  /** The ends of the axis. `StartCoord` is the larger one where the axis runs from right to left. */
  StartCoord = 0;
  EndCoord = 0;
  /** What is taken from the ends for labels that reach beyond them. */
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

  getOptions(): AxisOptions {
    return this.Options;
  }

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

  /** Where bars stand and areas end. */
  getBaselineCoord(): number | undefined {
    return this.StartCoord;
  }

  protected isHorizontal(): boolean {
    return this.Position === 'top' || this.Position === 'bottom';
  }

  protected isRightToLeft(): boolean {
    return this.Options.isRTL === true;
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
      return [x, x + w];
    case 'radial':
      return [0, _radius];
    case 'tangential':
      return isRTL ? [2 * Math.PI, 0] : [0, 2 * Math.PI];
    default:
      return [y, y + h];
  }
}
