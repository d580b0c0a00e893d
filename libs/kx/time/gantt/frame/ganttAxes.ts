/*
 * Sizes, places and draws the horizontal time axes of a gantt: a minor axis, and a major one that
 * can be absent. `setOptions` has to come first, because it stores the heights and the side that
 * the other methods read. `render` then stacks the axes at that side of the canvas.
 */
import { getScaleLabelPositions } from '../../axis/scaleLabelPositions.ts';
import { type AxisKey, TimeAxes } from '../../axis/timeAxes.ts';
import type { TimeAxisOptions } from '../../axis/timeAxisOptions.ts';
import type { TimeAxisView } from '../../timeOptions.ts';
import { getAxisHeight } from '../axisHeights.ts';
import type { GanttOptions } from '../ganttOptions.ts';
import { getStyleClass } from '../styleClasses.ts';

export class GanttAxes extends TimeAxes<GanttOptions> {
  #heights = { majorAxis: 0, minorAxis: 0 };
  #isAtTop = true;

  override setOptions(options: GanttOptions, canvasLength: number): number {
    this.#isAtTop = options.axisPosition !== 'bottom';
    const element = this.context.getContainer();
    // A major axis without a scale counts as absent when the heights are computed.
    const majorAxis = options.majorAxis?.scale ? options.majorAxis : undefined;
    this.#heights = {
      majorAxis: getAxisHeight('majorAxis', majorAxis, element),
      minorAxis: getAxisHeight('minorAxis', options.minorAxis, element),
    };
    // Comes last, so that overrides such as `getBorders` find the new state if the base method
    // calls them.
    return super.setOptions(options, canvasLength);
  }

  getHeight(): number {
    return this.#heights.majorAxis + this.#heights.minorAxis;
  }

  isAtTop(): boolean {
    return this.#isAtTop;
  }

  /** Switches both axes to other scales together. */
  override fitScaleToLength(length: number, isZoomingIn: boolean): void {
    this.minor.fitScaleToLength(length, isZoomingIn, this.major ? [this.major] : []);
  }

  /** If the axes are at the bottom, the major axis is the lower one. */
  render(contentLength: number, canvasSize: number, view: TimeAxisView): void {
    const { majorAxis, minorAxis } = this.#heights;
    // For example, at the bottom of a canvas of 400 with heights of 30 (major) and 20 (minor),
    // `top` is 350. The minor axis is then at 350, and the major one at 370.
    const top = this.#isAtTop ? 0 : canvasSize - majorAxis - minorAxis;
    // Reference objects go to the minor axis only, or both axes would get them.
    const { _referenceObjects, ...plainView } = view;
    this.major?.setTranslateY(this.#isAtTop ? top : top + minorAxis);
    this.minor.setTranslateY(this.#isAtTop ? top + majorAxis : top);
    this.major?.render(plainView, contentLength, majorAxis);
    this.minor.render(view, contentLength, minorAxis);
  }

  protected override getBorders() {
    const isMirel = this.context.getThemeBehavior() === 'mirel';
    return [isMirel && !this.#isAtTop, false, isMirel && this.#isAtTop, false] as const;
  }

  override _bundleTimeAxisOptions(options: GanttOptions, key: AxisKey): TimeAxisOptions {
    const { start, end, shortDesc, _resources } = options;
    // An axis without a zoom order can only use its own scale. Without a scale either, the order
    // is empty.
    const { scale, converter, zoomOrder = scale ? [scale] : [] } = options[key] ?? {};
    const isMirel = this.context.getThemeBehavior() === 'mirel';
    // Outside the "mirel" theme, only the days of the minor axis are centered.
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
