/*
 * Defines the `kx-led-gauge` element and the widget that draws it with a `LedGauge`. The
 * properties common to gauges come from `gaugeProperties`, and this module adds the two labels.
 * What the class doesn't override, it takes from `GaugeWidget`. The element and the class are
 * joined when the module is loaded.
 */
import './gauge.css';
import { type ElementOf, element } from '../../elements/element.ts';
import { object, record, string } from '../../elements/property.ts';
import { plxMethods, type RendererOption } from '../../plx/base/index.ts';
import type { EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { LedGauge } from '../gauge/ledGauge.ts';
import { GaugeWidget, gaugeProperties, metricLabel } from './gaugeWidget.ts';

export const kxLedGauge = element(
  'kx-led-gauge',
  {
    ...gaugeProperties,
    metricLabel: record(metricLabel).or({}),
    label: record({ text: string, style: object() }).or({}),
  },
  { methods: plxMethods, slots: ['tooltipTemplate'] },
);

export class KxLedGauge extends GaugeWidget<OptionsOf<typeof kxLedGauge>, LedGauge> {
  static override readonly widgetName = 'kxLedGauge';
  static override readonly defaults = kxLedGauge.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): LedGauge {
    return new LedGauge(context, callback);
  }

  /**
   * The slot name must also be in the element's `slots` list above, since both refer to the same
   * template.
   */
  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }
}

defineWidget(kxLedGauge, KxLedGauge);

export type KxLedGaugeElement = ElementOf<typeof kxLedGauge, KxLedGauge>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-led-gauge': KxLedGaugeElement;
  }
}
