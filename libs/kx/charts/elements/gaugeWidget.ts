import { list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import type { PlxComponent } from '../../plx/base/contract.ts';
import { PlxBaseComponent, plxProperties } from '../../plx/base/index.ts';
import type { ComponentEvent } from '../../plx/component/contract.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { GaugeThreshold } from '../gauge/gaugeOptions.ts';
import { strings } from '../gauge/gaugeTexts.ts';

import { drawTogether } from './drawTogether.ts';

const animation = oneOf('auto', 'alphaFade', 'slideToLeft', 'slideToRight', 'zoom', 'none').or('none');

export const metricLabel = {
  rendered: oneOf('on', 'off', 'auto'),
  scaling: oneOf('auto', 'none', 'thousand', 'million', 'billion', 'trillion', 'quadrillion'),
  style: object(),
  textType: oneOf('number', 'percent'),
};

/** What all gauges have. */
export const gaugeProperties = {
  ...plxProperties,
  min: number.or(0),
  max: number.or(100),
  value: number.writeback(),
  /** Of a drag or a preview under way. */
  transientValue: number.readOnly().writeback(),
  thresholds: list(object<GaugeThreshold>()),
  /** Those of the theme, unless the page sets them. */
  color: string,
  borderColor: string,
  visualEffects: oneOf('auto', 'none').or('auto'),
  animationDuration: number,
  animationOnDataChange: animation,
  animationOnDisplay: animation,
  emptyText: string,
  svgClassName: string,
  svgStyle: object(),
  tooltip: record({ renderer: onlyBound<(context: object) => unknown>() }).or({}),
  translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
};

/** The component makes its own copies of what it is given. */
const shared: NoClonePaths = { label: true, metricLabel: true, plotArea: true, translations: true };

/** Hands on what the user does with the value. */
export abstract class GaugeWidget<Options extends BaseOptions, Component extends PlxComponent> extends PlxBaseComponent<
  Options,
  Component
> {
  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-gauge'];
  }

  protected override _IsSizedByStyle(): boolean {
    return true;
  }

  protected override _GetComponentNoClonePaths(): NoClonePaths {
    return shared;
  }

  /** The first picture waits for those that come into the page together with it. */
  protected override _Render(sizeOnly = false): void {
    if (this._optionsCopy) {
      super._Render(sizeOnly);
      return;
    }
    this._NotReady();
    drawTogether(this);
  }

  /** For `drawTogether`. */
  measure(): boolean {
    return this._Measure();
  }

  draw(): void {
    const context = this._context;
    // While gauges measure, the page need not lay out the empty drawings in them. One in the drawing of another widget has none.
    if (context?.getContainer() === this.element) this.element.append(context.getSvgDocument());
    this._Draw();
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    if (event.type !== 'valueChange') {
      super._HandleEvent(event);
      return;
    }
    this._UserOptionChange('transientValue', event.newValue);
    if (event.complete) this._UserOptionChange('value', event.newValue);
  }
}
