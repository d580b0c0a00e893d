/*
 * Declares the custom element kx-status-meter-gauge and the widget that draws it. The element
 * definition holds the type and default value of the properties, and the widget class derives both
 * its option type and its defaults from it, so the two can't drift apart. The widget creates the
 * chart component and tells the base class which template slot fills which renderer option. The
 * last statement joins the definition and the class.
 */
import './gauge.css';
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import { plxMethods, type RendererOption } from '../../plx/base/index.ts';
import type { EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { GaugeReferenceLine } from '../gauge/gaugeOptions.ts';
import { StatusMeterGauge } from '../gauge/statusMeterGauge.ts';
import { GaugeWidget, gaugeProperties, metricLabel } from './gaugeWidget.ts';

const renderer = onlyBound<(context: object) => unknown>();

/**
 * The order matters: a property listed after the spread replaces one with the same name in
 * gaugeProperties. The same holds for position, which follows the spread of the shared metricLabel
 * fields.
 */
export const kxStatusMeterGauge = element(
  'kx-status-meter-gauge',
  {
    ...gaugeProperties,
    readonly: boolean.or(true),
    step: number,
    orientation: oneOf('horizontal', 'vertical', 'circular').or('horizontal'),
    startAngle: number.or(90),
    angleExtent: number.or(360),
    innerRadius: number.or(0.7),
    indicatorSize: number.or(1),
    borderRadius: string.or('auto'),
    thresholdDisplay: oneOf('onIndicator', 'all', 'currentOnly').or('onIndicator'),
    plotArea: record({
      rendered: oneOf('on', 'off', 'auto'),
      color: string,
      borderColor: string,
      borderRadius: string,
      svgClassName: string,
      svgStyle: object(),
    }).or({}),
    referenceLines: list(object<GaugeReferenceLine>()).or([]),
    metricLabel: record({
      ...metricLabel,
      position: oneOf('auto', 'center', 'insideIndicatorEdge', 'outsideIndicatorEdge', 'outsidePlotArea', 'withLabel'),
    }).or({}),
    label: record({ text: string, style: object(), position: oneOf('auto', 'center', 'start') }).or({}),
    center: record({ renderer }).or({}),
  },
  { methods: plxMethods, slots: ['tooltipTemplate', 'centerTemplate'] },
);

export class KxStatusMeterGauge extends GaugeWidget<OptionsOf<typeof kxStatusMeterGauge>, StatusMeterGauge> {
  static override readonly widgetName = 'kxStatusMeterGauge';
  static override readonly defaults = kxStatusMeterGauge.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): StatusMeterGauge {
    return new StatusMeterGauge(context, callback);
  }

  /**
   * A path leads to the option that a slot fills, so centerTemplate ends up as renderer in the
   * center record. The slot names have to match those in the slots list of the element definition.
   */
  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      { path: 'center/renderer', slot: 'centerTemplate' },
    ];
  }
}

// Runs as a side effect of importing the module, so a type-only import isn't enough.
defineWidget(kxStatusMeterGauge, KxStatusMeterGauge);

export type KxStatusMeterGaugeElement = ElementOf<typeof kxStatusMeterGauge, KxStatusMeterGauge>;

/**
 * Lets TypeScript infer the element type from the tag name, for example in document.createElement.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-status-meter-gauge': KxStatusMeterGaugeElement;
  }
}
