/*
 * Defines the `kx-rating-gauge` element, which shows a value as a row or column of shapes, and the
 * widget that draws it with a `RatingGauge`. Value changes arrive as component events in
 * `_HandleEvent`, which marks the rating as changed and then leaves the rest to `GaugeWidget`.
 * Both `value` and `changed` are declared with writeback.
 */
import './gauge.css';
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, number, object, oneOf, record, string } from '../../elements/property.ts';
import { plxMethods, type RendererOption } from '../../plx/base/index.ts';
import type { ComponentEvent, EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { RatingGauge } from '../gauge/ratingGauge.ts';
import { GaugeWidget, gaugeProperties } from './gaugeWidget.ts';

/**
 * Shared by the four states of a shape. Each state defaults to an empty record, so an application
 * sets only the fields it wants to change.
 */
const state = record({
  shape: string,
  color: string,
  borderColor: string,
  source: string,
  svgClassName: string,
  svgStyle: object(),
}).or({});

export const kxRatingGauge = element(
  'kx-rating-gauge',
  {
    ...gaugeProperties,
    /** Number of shapes. */
    max: number.or(5),
    value: number.or(0).writeback(),
    step: number.or(1),
    readonly: boolean.or(false),
    disabled: boolean.or(false),
    /** True if the user has set the value. */
    changed: boolean.or(false).writeback(),
    orientation: oneOf('horizontal', 'vertical').or('horizontal'),
    size: oneOf('small', 'medium', 'large', 'fit').or('fit'),
    preserveAspectRatio: oneOf('meet', 'none').or('meet'),
    selectedState: state,
    unselectedState: state,
    hoverState: state,
    changedState: state,
  },
  { methods: plxMethods, slots: ['tooltipTemplate'] },
);

export class KxRatingGauge extends GaugeWidget<OptionsOf<typeof kxRatingGauge>, RatingGauge> {
  static override readonly widgetName = 'kxRatingGauge';
  static override readonly defaults = kxRatingGauge.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): RatingGauge {
    return new RatingGauge(context, callback);
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    // Reacts only to a completed change, so a value that is still being chosen doesn't count. The
    // flag is set before the base class handles the same event, and the event is passed on in
    // either case.
    if (event.type === 'valueChange' && event.complete) this._UserOptionChange('changed', true);
    super._HandleEvent(event);
  }
}

defineWidget(kxRatingGauge, KxRatingGauge);

export type KxRatingGaugeElement = ElementOf<typeof kxRatingGauge, KxRatingGauge>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-rating-gauge': KxRatingGaugeElement;
  }
}
