/*
 * Defines the `kx-spark-chart` element, a small chart without texts, and the widget that draws it
 * with a `SparkChart`. Items come either straight from `items` or from a data provider, whose rows
 * the item template turns into the same option. Before each render, the element's `title` is moved
 * into the description that the chart uses. For UI tests, `getDataItem` wraps an item of the drawn
 * chart in getter methods.
 */
import './chart.css';
import './itemElements.ts';
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Logger } from '../../kernel/logger.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  PlxBaseComponent,
  plxMethods,
  plxProperties,
  StyleProcessor,
} from '../../plx/base/index.ts';
import type { EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { ReferenceObject } from '../axis/axisOptions.ts';
import { strings } from '../chart/chartTexts.ts';
import { SparkChart } from '../spark/sparkChart.ts';

/**
 * Used for both the first display and later data changes, which are set separately and have no
 * animation by default.
 */
const animation = oneOf('auto', 'alphaFade', 'slideToLeft', 'slideToRight', 'zoom', 'none').or('none');

/**
 * The keys of `translations` are taken from `strings`, so a text added there can be translated
 * here without another change.
 */
export const kxSparkChart = element(
  'kx-spark-chart',
  {
    ...plxProperties,
    as: string.or(''),
    data: object<DataProvider>(),
    items: anything(),
    referenceObjects: list(object<ReferenceObject>()).or([]),
    tooltip: record({ renderer: onlyBound<(context: object) => unknown>() }).or({}),
    type: oneOf('line', 'area', 'lineWithArea', 'bar').or('line'),
    /** Defaults to the color of the first series in the theme. */
    color: string,
    areaColor: string.or(''),
    areaSvgClassName: string.or(''),
    areaSvgStyle: object().or({}),
    svgClassName: string.or(''),
    svgStyle: object().or({}),
    firstColor: string.or(''),
    lastColor: string.or(''),
    highColor: string.or(''),
    lowColor: string.or(''),
    animationDuration: number,
    animationOnDataChange: animation,
    animationOnDisplay: animation,
    visualEffects: oneOf('auto', 'none').or('auto'),
    baselineScaling: oneOf('min', 'zero').or('min'),
    lineWidth: number.or(1),
    lineStyle: oneOf('solid', 'dashed', 'dotted').or('solid'),
    lineType: string.or('straight'),
    markerShape: string.or('auto'),
    markerSize: number.or(5),
    barGapRatio: number.or(0.25),
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  { methods: ['getDataItem', ...plxMethods], slots: ['itemTemplate', 'tooltipTemplate'] },
);

/**
 * Reuses the texts of the large chart. The name comes after the spread, so that it replaces the
 * chart's own.
 */
const texts = { ...strings, componentName: 'Spark chart' };
Config.addStrings({ root: { 'kx-kxSparkChart': texts } }).catch((error: unknown) =>
  Logger.error('Failed to add the texts of spark charts:', error),
);

export class KxSparkChart extends PlxBaseComponent<OptionsOf<typeof kxSparkChart>, SparkChart> {
  static override readonly widgetName = 'kxSparkChart';
  static override readonly defaults = kxSparkChart.defaults;
  /**
   * The element's `title`. It's removed from the element, because the browser would show it in a tooltip of its own.
   */
  #title: string | undefined;

  /**
   * Returns an item for an application's UI tests. Each value has a getter method, such as `getValue()` or
   * `getColor()`.
   */
  getDataItem(index: number): object | null {
    // Returns null both before the component exists and when it has no item at this index.
    const item = this._component?.getAutomation().getDataItem(index);
    return item ? this._AddAutomationGetters(item) : null;
  }

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): SparkChart {
    this._focusable({ applyHighlight: true });
    return new SparkChart(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-sparkchart'];
  }

  protected override _GetChildStyleClasses(): ChildStyleClasses {
    // The combined class supplies two options at once, the duration of animations and the color.
    return {
      ...super._GetChildStyleClasses(),
      'kx-plxbase kx-sparkchart': [
        { path: 'animationDuration', property: StyleProcessor.ANIMATION_DURATION },
        { path: 'color', property: 'color' },
      ],
    };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['items', 'data'] };
  }

  protected override _GetRecordLists(): Readonly<Record<string, string>> {
    return { items: 'kx-spark-chart-item' };
  }

  /**
   * The result goes into `items`, so fetched rows and items set by the application take the same
   * path from there on.
   */
  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    return {
      data: { templateName: 'itemTemplate', templateElementName: 'kx-spark-chart-item', resultPath: 'items' },
    };
  }

  protected override _Render(sizeOnly = false): void {
    const { element: rootElement } = this;
    // The attribute is gone after the first render, so the field keeps its text for later ones. A
    // new title replaces the old one at the next render.
    if (rootElement.title) {
      this.#title = rootElement.title;
      rootElement.removeAttribute('title');
    }
    // Must come before the base class renders, so that this render already uses the text. A title
    // takes the place of a `shortDesc` set by the application.
    if (this.#title) this.store.write('shortDesc', this.#title);
    super._Render(sizeOnly);
  }

  /**
   * Names each getter after its key: `value` becomes `getValue`, and `selected` becomes
   * `isSelected`. Only the item's own enumerable fields get one.
   */
  protected _AddAutomationGetters(item: object): object {
    const getters = Object.entries(item).map(([key, value]) => {
      const name = `${key === 'selected' ? 'is' : 'get'}${key.charAt(0).toUpperCase()}${key.slice(1)}`;
      return [name, { value: () => value }];
    });
    // Works on a copy, so the item itself gains no methods. Properties defined in this way aren't
    // enumerable, so listing the fields of the result shows only the data.
    const record = Object.defineProperties({ ...item }, Object.fromEntries(getters));
    // Added separately, because its name doesn't follow from its key: it returns `low`. For `{
    // value: 2, low: 1 }`, `getValue()` gives 2 and `getFloatValue()` gives 1.
    return Object.defineProperty(record, 'getFloatValue', { value: () => Reflect.get(item, 'low') });
  }
}

defineWidget(kxSparkChart, KxSparkChart);

export type KxSparkChartElement = ElementOf<typeof kxSparkChart, KxSparkChart>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-spark-chart': KxSparkChartElement;
  }
}
