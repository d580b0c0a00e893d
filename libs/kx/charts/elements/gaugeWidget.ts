import { list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import type { PlxComponent } from '../../plx/base/contract.ts';
import { PlxBaseComponent, plxProperties } from '../../plx/base/index.ts';
import type { ComponentEvent } from '../../plx/component/contract.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { GaugeThreshold } from '../gauge/gaugeOptions.ts';
import { strings } from '../gauge/gaugeTexts.ts';

import { drawInBatch } from './drawInBatch.ts';

const animation = oneOf('auto', 'alphaFade', 'slideToLeft', 'slideToRight', 'zoom', 'none').or('none');

export const metricLabel = {
  rendered: oneOf('on', 'off', 'auto'),
  scaling: oneOf('auto', 'none', 'thousand', 'million', 'billion', 'trillion', 'quadrillion'),
  style: object(),
  textType: oneOf('number', 'percent'),
};

/** Properties that all gauges have. */
export const gaugeProperties = {
  ...plxProperties,
  min: number.or(0),
  max: number.or(100),
  value: number.writeback(),
  /** Value during a drag or a preview. */
  transientValue: number.readOnly().writeback(),
  thresholds: list(object<GaugeThreshold>()),
  /** Colors default to those of the theme. */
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

/** Options that aren't cloned here, because the component makes its own copies. */
const noClonePaths: NoClonePaths = { label: true, metricLabel: true, plotArea: true, translations: true };

/** Base class of gauges. Updates the element's properties when the user changes the value. */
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
    return noClonePaths;
  }

  /** Draws a new gauge together with others that are added to the page at the same time. */
  protected override _Render(sizeOnly = false): void {
    if (this._optionsCopy) {
      super._Render(sizeOnly);
      return;
    }
    this._NotReady();
    drawInBatch(this);
  }

  /** Called by `drawInBatch`. */
  measure(): boolean {
    return this._Measure();
  }

  draw(): void {
    const context = this._context;
    // Adds the SVG only now, so that the browser doesn't lay out empty SVGs while gauges measure. A gauge inside
    // another widget's drawing has no SVG of its own.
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
