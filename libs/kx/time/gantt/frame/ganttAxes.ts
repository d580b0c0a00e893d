import type { Context } from '../../../plx/scene/context.ts';
import { getScaleLabelPositions } from '../../axis/scaleLabelPositions.ts';
import { TimeAxis } from '../../axis/timeAxis.ts';
import type { TimeAxisOptions } from '../../axis/timeAxisOptions.ts';
import type { TimeAxisView } from '../../options.ts';
import { type AxisKey, getAxisHeight } from '../axisHeights.ts';
import type { GanttOptions } from '../options.ts';
import { getStyleClass } from '../styleClasses.ts';

/** The bands of labels along the time. The lower one is always there. */
export class GanttAxes {
  readonly minor: TimeAxis;
  /** Undefined where there is only the minor one. */
  major: TimeAxis | undefined;
  readonly #context: Context;
  #heights = { majorAxis: 0, minorAxis: 0 };
  #isAtTop = true;

  constructor(context: Context) {
    this.#context = context;
    this.minor = new TimeAxis(context);
  }

  /** Returns how long the content has to be for the labels. */
  setOptions(options: GanttOptions, canvasLength: number): number {
    this.#isAtTop = options.axisPosition !== 'bottom';
    const element = this.#context.getContainer();
    const majorAxis = options.majorAxis?.scale ? options.majorAxis : undefined;
    this.#heights = {
      majorAxis: getAxisHeight('majorAxis', majorAxis, element),
      minorAxis: getAxisHeight('minorAxis', options.minorAxis, element),
    };
    if (majorAxis) {
      this.major ??= new TimeAxis(this.#context);
      this.#prepare(this.major, 'majorAxis', options, canvasLength);
    } else {
      this.major?.removeFromParent();
      this.major?.destroy();
      this.major = undefined;
    }
    return this.#prepare(this.minor, 'minorAxis', options, canvasLength);
  }

  /** Undefined where nothing can be drawn along the time. */
  areValid(): boolean {
    return this.minor.hasValidOptions() && (this.major?.hasValidOptions() ?? true);
  }

  getHeight(): number {
    return this.#heights.majorAxis + this.#heights.minorAxis;
  }

  isAtTop(): boolean {
    return this.#isAtTop;
  }

  followContentLength(length: number, isZoomingIn: boolean): void {
    this.minor.followContentLength(length, isZoomingIn, this.major ? [this.major] : []);
  }

  /** At the bottom the major axis is the lower one. */
  render(contentLength: number, canvasSize: number, view: TimeAxisView): void {
    const { majorAxis, minorAxis } = this.#heights;
    const top = this.#isAtTop ? 0 : canvasSize - majorAxis - minorAxis;
    const { _referenceObjects, ...plainView } = view;
    this.major?.setTranslateY(this.#isAtTop ? top : top + minorAxis);
    this.minor.setTranslateY(this.#isAtTop ? top + majorAxis : top);
    this.major?.render(plainView, contentLength, majorAxis);
    this.minor.render(view, contentLength, minorAxis);
  }

  #prepare(axis: TimeAxis, key: AxisKey, options: GanttOptions, canvasLength: number): number {
    const isMirel = this.#context.getThemeBehavior() === 'mirel';
    axis.setBorderVisibility(isMirel && !this.#isAtTop, false, isMirel && this.#isAtTop, false);
    axis.setCanvasSize();
    return axis.getPreferredLength(this._bundleTimeAxisOptions(options, key), canvasLength);
  }

  _bundleTimeAxisOptions(options: GanttOptions, key: AxisKey): TimeAxisOptions {
    const { start, end, shortDesc, _resources } = options;
    const { scale, converter, zoomOrder = scale ? [scale] : [] } = options[key] ?? {};
    const isMirel = this.#context.getThemeBehavior() === 'mirel';
    const isCentered = (name: string) => isMirel || (key === 'minorAxis' && name === 'days');
    const labelStyle = options.styleDefaults?.[`${key}LabelStyle`];
    return {
      start,
      end,
      shortDesc,
      scale,
      converter,
      zoomOrder,
      orientation: 'horizontal',
      ...(labelStyle && { labelStyle }),
      _scaleLabelPosition: getScaleLabelPositions(zoomOrder, isCentered),
      _labelAlignment: { horizontal: isMirel ? 'middle' : 'top', vertical: 'middle' },
      _secondaryAxis: key === 'minorAxis' ? this.major : undefined,
      _resources: {
        ..._resources,
        axisClass: getStyleClass(key),
        axisSeparatorClass: getStyleClass(`${key}Ticks`),
        axisLabelClass: getStyleClass(`${key}Labels`),
      },
    };
  }
}
