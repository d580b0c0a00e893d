/*
 * Shows a single value as a bar or ring, depending on the orientation, and answers which value
 * lies at a point. Each rendering replaces the lookup function with one that fits the shape just
 * drawn, so `GetValueAt` follows the latest drawing. Content in the center exists only for the
 * ring and is cleared before every rendering. Without data, a text takes the place of the shape
 * and there is no value to look up.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { Agent } from '../../plx/util/agent.ts';
import { renderBar } from './bar.ts';
import { CenterContent } from './centerContent.ts';
import { Gauge } from './gauge.ts';
import { fitReferenceLines, hasData } from './gaugeData.ts';
import { GaugeDefaults, gaugeDefaults } from './gaugeDefaults.ts';
import { renderEmptyText } from './gaugeLabels.ts';
import type { StatusMeterOptions } from './gaugeOptions.ts';
import { getRingValueAt, renderRing } from './ring.ts';

const defaults = new GaugeDefaults<StatusMeterOptions>({
  ...gaugeDefaults,
  angleExtent: 360,
  borderRadius: 'auto',
  indicatorSize: 1,
  innerRadius: 0.7,
  orientation: 'horizontal',
  plotArea: { color: 'var(--sky-2, #e4e8ea)', rendered: 'auto', borderRadius: 'auto' },
  startAngle: 90,
  thresholdDisplay: 'onIndicator',
});

/** Some options have a second name, which takes precedence. */
function renameOptions(options: StatusMeterOptions): StatusMeterOptions {
  const { title, plotArea } = options;
  const { className, style } = plotArea ?? {};
  // Without any of the second names, the caller's object is passed on as it is. Otherwise a copy
  // is made, so the caller's options and plot area stay unchanged.
  if (!title && !className && !style) return options;
  const look = { ...(className && { svgClassName: className }), ...(style && { svgStyle: style }) };
  return { ...options, ...(title && { label: title }), ...(plotArea && { plotArea: { ...plotArea, ...look } }) };
}

/** Shows a value within its range as a bar or as a ring. */
export class StatusMeterGauge extends Gauge<StatusMeterOptions> {
  readonly type = 'statusMeter';
  protected override readonly Defaults = defaults;
  readonly #center = new CenterContent(this.getCtx());
  /**
   * Undefined until a bar or ring has been drawn.
   */
  #valueAt: ((x: number, y: number) => number | undefined) | undefined;

  override SetOptions(options?: StatusMeterOptions): void {
    super.SetOptions(options && renameOptions(options));
    const { referenceLines } = this.Options;
    // Works on the stored options, so it has to come after `super.SetOptions`.
    if (referenceLines) this.Options.referenceLines = fitReferenceLines(referenceLines);
  }

  override GetValueAt(x: number, y: number): number | undefined {
    return this.#valueAt?.(x, y);
  }

  override destroy(): void {
    this.#center.clear();
    super.destroy();
  }

  protected override Render(container: Container, width: number, height: number): boolean {
    const options = this.Options;
    // Reset before the early return below; otherwise a gauge that has lost its data would still
    // report values from its previous drawing.
    this.#valueAt = undefined;
    this.#center.clear();
    if (!hasData(options)) {
      renderEmptyText(container, options, width, height);
      return true;
    }
    const gap = options.__layout?.outerGap ?? 0;
    // The gap is taken from both sides: a width of 300 with a gap of 10 leaves 280. In a space
    // narrower than both gaps, the size becomes 0 rather than negative.
    const bounds = new Rectangle(gap, gap, Math.max(0, width - 2 * gap), Math.max(0, height - 2 * gap));
    const isRightToLeft = Agent.isRightToLeft(this.getCtx());
    if (options.orientation === 'circular') {
      const { layout, indicator } = renderRing(container, options, bounds, isRightToLeft);
      this.AddValueShape(indicator);
      this.#valueAt = (x, y) => getRingValueAt(options, layout, isRightToLeft, x, y);
      this.#center.show(options, bounds, layout);
    } else if (options.orientation === 'horizontal' || options.orientation === 'vertical') {
      const { axis, indicator } = renderBar(container, options, bounds, isRightToLeft);
      this.AddValueShape(indicator);
      // The axis runs along the bar, so only one coordinate counts: y for a vertical bar, x for a
      // horizontal one.
      this.#valueAt = (x, y) => axis.getBoundedValAt(options.orientation === 'vertical' ? y : x);
    }
    return true;
  }
}
