import type { Context } from '../../plx/scene/context.ts';
import type { TimeComponentOptions } from '../timeOptions.ts';
import { TimeAxis } from './timeAxis.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';

export type AxisKey = 'majorAxis' | 'minorAxis';

/** Which sides of an axis have a line. */
type Borders = readonly [top: boolean, right: boolean, bottom: boolean, left: boolean];

/** The bands of labels along the time: that by which the user zooms and, where there is one, a coarser one beside it. */
export abstract class TimeAxes<Options extends TimeComponentOptions> {
  readonly minor: TimeAxis;
  /** Undefined where there is only the minor one. */
  major: TimeAxis | undefined;

  constructor(protected readonly context: Context) {
    this.minor = new TimeAxis(context);
  }

  abstract _bundleTimeAxisOptions(options: Options, key: AxisKey): TimeAxisOptions;
  protected abstract getBorders(options: Options, key: AxisKey): Borders;

  /** Returns how long the content has to be for the labels. */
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

  /** Whether anything can be drawn along the time. */
  areValid(): boolean {
    return this.minor.hasValidOptions() && (this.major?.hasValidOptions() ?? true);
  }

  followContentLength(length: number, isZoomingIn: boolean): void {
    this.minor.followContentLength(length, isZoomingIn);
  }

  #prepare(axis: TimeAxis, key: AxisKey, options: Options, canvasLength: number): number {
    axis.setBorderVisibility(...this.getBorders(options, key));
    axis.setCanvasSize();
    return axis.getPreferredLength(this._bundleTimeAxisOptions(options, key), canvasLength);
  }
}
