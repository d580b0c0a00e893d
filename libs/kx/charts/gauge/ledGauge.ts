/*
 * Draws a single circle filled with the color of the current threshold, with optional text inside.
 * SetOptions settles the options that are fixed for this type of gauge, and Render then works from
 * the merged result. The lamp has to be finished before the text, because the text color depends
 * on the fill that the browser computes.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Circle } from '../../plx/shapes/circle.ts';
import { Gauge } from './gauge.ts';
import { hasData } from './gaugeData.ts';
import { GaugeDefaults, gaugeDefaults } from './gaugeDefaults.ts';
import { renderEmptyText, renderLabel, renderMetricLabel } from './gaugeLabels.ts';
import type { GaugeOptions } from './gaugeOptions.ts';
import { applyCustomStyle, getBorderColor, getColor, getTextColorOn, setBorder } from './gaugeStyle.ts';

const defaults = new GaugeDefaults<GaugeOptions>({
  ...gaugeDefaults,
  metricLabel: { ...gaugeDefaults.metricLabel, rendered: 'off' },
});

/** A lamp whose color shows the threshold that contains the value. */
export class LedGauge extends Gauge {
  readonly type = 'led';
  protected override readonly Defaults = defaults;

  override SetOptions(options?: GaugeOptions): void {
    if (!options) return;
    // If both names are given, `title` wins over `label`.
    super.SetOptions({ ...options, ...(options.title && { label: options.title }) });
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    // Written after the merge, so that readOnly is true whatever the application passes.
    // Animations other than "auto" stay as they are.
    Object.assign(this.Options, {
      readOnly: true,
      ...(animationOnDisplay === 'auto' && { animationOnDisplay: 'zoom' }),
      ...(animationOnDataChange === 'auto' && { animationOnDataChange: 'alphaFade' }),
    });
  }

  protected override Render(container: Container, width: number, height: number): boolean {
    const options = this.Options;
    if (!hasData(options)) {
      renderEmptyText(container, options, width, height);
      return true;
    }
    // An area of 200 by 100 with a gap of 5 gives a radius of 45. A gap larger than the area gives
    // 0, not a negative radius.
    const radius = Math.max(0, Math.min(width, height) / 2 - (options.__layout?.outerGap ?? 0));
    const lamp = new Circle(this.getCtx(), width / 2, height / 2, radius);
    lamp.setFill(new SolidFill(getColor(options)));
    setBorder(lamp, getBorderColor(options));
    applyCustomStyle(lamp, options);
    container.addChild(lamp);
    // Side of the largest square inside the circle: its diagonal is the diameter. A radius of 50
    // gives about 70.7.
    const side = radius * Math.SQRT2;
    const box = new Rectangle((width - side) / 2, (height - side) / 2, side, side);
    if (options.label?.text || options.metricLabel?.rendered === 'on') {
      const color = getTextColorOn(lamp);
      // The number takes the label's place if there is no label text or it doesn't fit, so the two
      // never overlap.
      if (!renderLabel(container, options, box, color)) renderMetricLabel(container, options, box, color);
    }
    return true;
  }
}
