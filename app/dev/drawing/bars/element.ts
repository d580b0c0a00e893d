/*
 * Registers the `kx-dev-sales-bars` element and connects its properties to the `Bars` drawing.
 * `element` declares the properties and their defaults, and the widget class creates the drawing
 * and tells the base class how to treat particular options. `defineWidget` joins the two as soon
 * as the module is imported, so an import for its side effect is enough.
 */
import { defineWidget, type OptionsOf } from 'kxs/kxcomponentcore';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { IntlConverterUtils } from 'kxs/kxconverterutils-i18n';
import { anything, type ElementOf, element, list, object, oneOf, onlyBound, string } from 'kxs/kxelement';
import { type ChildStyleClasses, PlxBaseComponent, plxProperties, type RendererOption } from 'kxs/kxplx-base';
import type { Context, EventCallback } from 'kxs/kxplx-toolkit';
import { Bars, type BarsOptions } from './bars.ts';

/**
 * The two `writeback` properties hold state that the user changes by selecting and hovering, so
 * the element can report them back.
 */
const salesBars = element(
  'kx-dev-sales-bars',
  {
    ...plxProperties,
    items: anything(),
    selectionMode: oneOf('none', 'single', 'multiple').or('none'),
    selection: list(anything()).or([]).writeback(),
    highlightedCategories: list(string).or([]).writeback(),
    badge: onlyBound<(context: Readonly<Record<string, unknown>>) => unknown>(),
    dnd: object<NonNullable<BarsOptions['dnd']>>(),
  },
  { slots: ['contextMenu'] },
);

class SalesBarsWidget extends PlxBaseComponent<OptionsOf<typeof salesBars>, Bars> {
  static override readonly widgetName: string = 'kxDevSalesBars';
  static override readonly defaults: object = salesBars.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Bars {
    return new Bars(context, callback);
  }

  protected override _LoadResources(): void {
    this._SetLocaleHelpers({ IntlNumberConverter }, IntlConverterUtils);
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['items'] };
  }

  /**
   * Marks `badge` as a renderer, so it goes through the base class before `Bars` calls it with the
   * item and size.
   */
  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [{ path: 'badge' }];
  }

  /**
   * Text styles from this CSS class arrive as `labelStyle`, which the drawing uses both to measure
   * and to draw the names.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    return { 'sales-bars-label': { path: 'labelStyle', property: 'CSS_TEXT_PROPERTIES' } };
  }

  /**
   * The comparison is strict: `null` alone turns dragging off.
   */
  protected override _IsDraggable(): boolean {
    return this.readOption('dnd.drag') !== null;
  }
}

defineWidget(salesBars, SalesBarsWidget);

declare global {
  interface HTMLElementTagNameMap {
    'kx-dev-sales-bars': ElementOf<typeof salesBars, SalesBarsWidget>;
  }
}
