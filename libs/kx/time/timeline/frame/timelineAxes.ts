import type { Context } from '../../../plx/scene/context.ts';
import { getScaleLabelPositions } from '../../axis/scaleLabelPositions.ts';
import { TimeAxis } from '../../axis/timeAxis.ts';
import type { TimeAxisOptions } from '../../axis/timeAxisOptions.ts';
import type { TimeAxisView } from '../../options.ts';
import type { TimelineOptions } from '../options.ts';

type AxisKey = 'majorAxis' | 'minorAxis';

const classes = {
  minorAxis: {
    axisClass: 'kx-timeline-minor-axis',
    axisSeparatorClass: 'kx-timeline-minor-axis-separator',
    axisLabelClass: 'kx-timeline-minor-axis-label',
  },
  majorAxis: {
    axisClass: 'kx-timeline-major-axis',
    axisSeparatorClass: 'kx-timeline-major-axis-separator',
    axisLabelClass: 'kx-timeline-major-axis-label',
  },
} as const;

/** The bands of labels between the series: that by which the user zooms and, where there is one, a coarser one beside it. */
export class TimelineAxes {
  readonly minor: TimeAxis;
  major: TimeAxis | undefined;
  readonly #context: Context;

  constructor(context: Context) {
    this.#context = context;
    this.minor = new TimeAxis(context);
  }

  /** Returns how long the content has to be for the labels. */
  setOptions(options: TimelineOptions, canvasLength: number): number {
    if (options.majorAxis?.scale) {
      this.major ??= new TimeAxis(this.#context);
      this.#prepare(this.major, 'majorAxis', options, canvasLength);
    } else {
      this.major?.removeFromParent();
      this.major?.destroy();
      this.major = undefined;
    }
    return this.#prepare(this.minor, 'minorAxis', options, canvasLength);
  }

  areValid(): boolean {
    return this.minor.hasValidOptions() && (this.major?.hasValidOptions() ?? true);
  }

  /** Across the time. */
  getSize(): number {
    return this.minor.getSize() + (this.major?.getSize() ?? 0);
  }

  /** From where on they lie across the time. */
  render(offset: number, contentLength: number, view: TimeAxisView): void {
    const { _referenceObjects, ...plainView } = view;
    this.#render(this.minor, offset, contentLength, view);
    if (this.major) this.#render(this.major, offset + this.minor.getSize(), contentLength, plainView);
  }

  #render(axis: TimeAxis, offset: number, length: number, view: TimeAxisView): void {
    const size = axis.getSize();
    if (axis.isVertical()) {
      axis.setTranslate(offset, 0);
      axis.render(view, size, length);
    } else {
      axis.setTranslate(0, offset);
      axis.render(view, length, size);
    }
  }

  #prepare(axis: TimeAxis, key: AxisKey, options: TimelineOptions, canvasLength: number): number {
    const isVertical = options.orientation === 'vertical';
    const isOutermost = key === 'majorAxis' || !this.major;
    axis.setBorderVisibility(!isVertical, isVertical && isOutermost, !isVertical && isOutermost, isVertical);
    axis.setCanvasSize();
    return axis.getPreferredLength(this._bundleTimeAxisOptions(options, key), canvasLength);
  }

  _bundleTimeAxisOptions(options: TimelineOptions, key: AxisKey): TimeAxisOptions {
    const { start, end, shortDesc, orientation = 'horizontal', styleDefaults, _resources, _cts, _tzo, _ip } = options;
    const { scale, converter, zoomOrder = scale ? [scale] : [], style, svgStyle, _cfs } = options[key] ?? {};
    const isCentered = (name: string) => this.#context.getThemeBehavior() === 'mirel' || name === 'days';
    const { majorAxis: majorDefaults } = styleDefaults ?? {};
    return {
      start,
      end,
      shortDesc,
      scale,
      converter,
      zoomOrder,
      orientation,
      style: svgStyle ?? style,
      _cfs,
      _cts,
      _tzo,
      _ip,
      ...styleDefaults?.minorAxis,
      ...(key === 'majorAxis' && majorDefaults),
      // Labels of long intervals are easier to find where these begin.
      _scaleLabelPosition: getScaleLabelPositions(zoomOrder, key === 'majorAxis' ? () => false : isCentered),
      _labelAlignment: { horizontal: 'middle', vertical: 'middle' },
      _resources: { ..._resources, ...classes[key] },
    };
  }
}
