/*
 * Configures and positions the minor and the optional major axis of a timeline. The options of the
 * timeline are translated into options for each axis, with style defaults and class names added.
 * When rendering, the minor axis comes first and the major one directly after it, across the
 * direction of time.
 */
import { getScaleLabelPositions } from '../../axis/scaleLabelPositions.ts';
import { type AxisKey, TimeAxes } from '../../axis/timeAxes.ts';
import type { TimeAxis } from '../../axis/timeAxis.ts';
import type { TimeAxisOptions } from '../../axis/timeAxisOptions.ts';
import type { TimeAxisView } from '../../timeOptions.ts';
import type { TimelineOptions } from '../timelineOptions.ts';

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

/** The axes are between the series. */
export class TimelineAxes extends TimeAxes<TimelineOptions> {
  /** Size across the time axis. */
  getSize(): number {
    return this.minor.getSize() + (this.major?.getSize() ?? 0);
  }

  /** `offset` is the distance of the axes from the top of the canvas, or from its left edge if they're vertical. */
  render(offset: number, contentLength: number, view: TimeAxisView): void {
    // Only the minor axis gets the reference objects; the major one is rendered with the rest of
    // the view.
    const { _referenceObjects, ...plainView } = view;
    this.#render(this.minor, offset, contentLength, view);
    if (this.major) this.#render(this.major, offset + this.minor.getSize(), contentLength, plainView);
  }

  /**
   * Length runs along time and size across it, so a vertical axis takes size as its width and
   * length as its height, and a horizontal one the reverse.
   */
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

  protected override getBorders({ orientation }: TimelineOptions, key: AxisKey) {
    const isVertical = orientation === 'vertical';
    // Without a major axis, the minor one is the outermost. In a horizontal timeline with both,
    // the minor axis yields true, false, false, false and the major one true, false, true, false.
    const isOutermost = key === 'majorAxis' || !this.major;
    return [!isVertical, isVertical && isOutermost, !isVertical && isOutermost, isVertical] as const;
  }

  override _bundleTimeAxisOptions(options: TimelineOptions, key: AxisKey): TimeAxisOptions {
    const { start, end, shortDesc, orientation = 'horizontal', styleDefaults, _resources, _cts, _tzo, _ip } = options;
    // An axis with a scale but no zoom order gets an order of just that scale; with neither, the
    // order is empty.
    const { scale, converter, zoomOrder = scale ? [scale] : [], style, svgStyle, _cfs } = options[key] ?? {};
    // The theme "mirel" centers all labels. Other themes only center the labels of days.
    const isCentered = (name: string) => this.context.getThemeBehavior() === 'mirel' || name === 'days';
    const { majorAxis: majorDefaults } = styleDefaults ?? {};
    // The order of the spreads matters. Defaults of the minor axis apply to both axes, and those
    // of the major axis override them for the major one. Label positions, alignment and resources
    // come last, so defaults can't replace them, and the class names win over resources with the
    // same keys.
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
      // Labels of long intervals are easier to find at the start.
      _scaleLabelPosition: getScaleLabelPositions(zoomOrder, key === 'majorAxis' ? () => false : isCentered),
      _labelAlignment: { horizontal: 'middle', vertical: 'middle' },
      _resources: { ..._resources, ...classes[key] },
    };
  }
}
