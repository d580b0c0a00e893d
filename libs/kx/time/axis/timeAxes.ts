import type { Context } from '../../plx/scene/context.ts';
import type { TimeComponentOptions } from '../timeOptions.ts';
import { TimeAxis } from './timeAxis.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';

export type AxisKey = 'majorAxis' | 'minorAxis';

/** Sides of an axis that have a border. */
type Borders = readonly [top: boolean, right: boolean, bottom: boolean, left: boolean];

/**
 * The time axes of a chart: a minor one, whose scales determine the zoom levels, and an optional, coarser major one.
 */
export abstract class TimeAxes<Options extends TimeComponentOptions> {
  readonly minor: TimeAxis;
  /** Undefined if there's only a minor axis. */
  major: TimeAxis | undefined;

  constructor(protected readonly context: Context) {
    this.minor = new TimeAxis(context);
  }

  abstract _bundleTimeAxisOptions(options: Options, key: AxisKey): TimeAxisOptions;
  protected abstract getBorders(options: Options, key: AxisKey): Borders;

  /** Returns the length of the content that the labels need. */
  setOptions(options: Options, canvasLength: number): number {
    if (options.majorAxis?.scale) {
      this.major ??= new TimeAxis(this.context);
      this.#prepare(this.major, 'majorAxis', options, canvasLength);
    } else {
      this.major?.removeFromParent();
      this.major?.destroy();
      this.major = undefined;
    }
    return this.#prepare(this.minor, 'minorAxis', options, canvasLength);
  }

  /** Whether the axes have valid options. */
  areValid(): boolean {
    return this.minor.hasValidOptions() && (this.major?.hasValidOptions() ?? true);
  }

  fitScaleToLength(length: number, isZoomingIn: boolean): void {
    this.minor.fitScaleToLength(length, isZoomingIn);
  }

  #prepare(axis: TimeAxis, key: AxisKey, options: Options, canvasLength: number): number {
    axis.setBorderVisibility(...this.getBorders(options, key));
    axis.setCanvasSize();
    const _majorAxis = key === 'minorAxis' ? this.major : undefined;
    return axis.getPreferredLength({ ...this._bundleTimeAxisOptions(options, key), _majorAxis }, canvasLength);
  }
}
