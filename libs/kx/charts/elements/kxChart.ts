/*
 * Connects the `kx-chart` element and its widget to the `Chart` component that draws the picture.
 * On the way in, rows from a data provider pass through the item template, are grouped into series
 * and groups, and then take on the settings of the series and group templates. On the way out,
 * `_HandleEvent` turns the component's selection, viewport and drill events into option changes
 * and widget events. Selections and finished viewport changes are written back to the options, so
 * that a later render starts from what the user last chose.
 */
import './chart.css';
import './itemElements.ts';
import type { ElementOf } from '../../elements/element.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import * as dateTexts from '../../locale/intlConverterUtils.ts';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  type FetchedRows,
  type OptionValues,
  PlxBaseComponent,
  type RendererOption,
  type Shaped,
  StyleProcessor,
} from '../../plx/base/index.ts';
import type { ComponentEvent, EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { Chart } from '../chart/chart.ts';
import { converterPaths } from '../chart/chartDefaults.ts';
import { strings } from '../chart/chartTexts.ts';
import { kxChart } from './chartProperties.ts';
import { locatorToSubId, subIdToLocator } from './chartSubIds.ts';
import { orderByTime, toSeries } from './rowsToSeries.ts';

type ChartOptions = OptionsOf<typeof kxChart>;

/** Types that show each row as a separate part of a whole. */
const typesOfSlices: readonly unknown[] = ['pie', 'funnel', 'pyramid'];

const viewportFields = ['endGroup', 'startGroup', 'xMax', 'xMin', 'yMax', 'yMin'] as const;
/**
 * Selections also report the range on the second y axis, which viewport events leave out.
 */
const selectionFields = [...viewportFields, 'y2Max', 'y2Min'] as const;
const dataFields = ['data', 'seriesData', 'groupData', 'itemData'] as const;

/** Event and its details, by the type of the drilled part. */
const drills: Readonly<Record<string, readonly [type: string, fields: readonly string[]]>> = {
  item: ['itemDrill', ['id', 'series', 'group', 'data', 'itemData', 'seriesData', 'groupData']],
  group: ['groupDrill', ['group', 'groupData', 'id', 'items']],
  series: ['seriesDrill', ['id', 'items', 'series', 'seriesData']],
  multiSeries: ['multiSeriesDrill', ['items', 'series', 'seriesData']],
};
/**
 * Details of the general `drill` event, which is sent when the component names no type of drilled
 * part.
 */
const plainDrillFields = ['id', 'series', 'group', 'data', 'seriesData', 'groupData', 'itemData', 'component'];

/**
 * Returns an entry for every requested field, with undefined where the source lacks it or isn't an
 * object. Callers can therefore destructure the result without checking the source first.
 */
function pick(source: unknown, fields: readonly string[]): PlainRecord {
  const read = (field: string): unknown =>
    typeof source === 'object' && source !== null ? Reflect.get(source, field) : undefined;
  return Object.fromEntries(fields.map((field) => [field, read(field)]));
}

/**
 * Zero, false and empty text count as values, so an ID of 0 or a range that starts at 0 isn't
 * lost.
 */
const hasValue = (value: unknown) => value !== undefined && value !== null;

// Runs on import and isn't awaited. A failure is logged, because otherwise it would end as an
// unhandled rejection.
Config.addStrings({ root: { 'kx-kxChart': strings } }).catch((error: unknown) =>
  Logger.error('Failed to add the texts of charts:', error),
);

/** Draws the rows of a data provider, or series defined by the application, as a chart of any type. */
export class KxChart extends PlxBaseComponent<ChartOptions, Chart> {
  static override readonly widgetName = 'kxChart';
  static override readonly defaults = kxChart.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Chart {
    return new Chart(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-chart'];
  }

  protected override _GetChildStyleClasses(): ChildStyleClasses {
    // Builds one entry for each path, all with the same text property, so that a single class can
    // style several parts of the chart.
    const text = (...paths: readonly string[]) => paths.map((path) => ({ path, property: StyleProcessor.TEXT }));
    return {
      ...super._GetChildStyleClasses(),
      'kx-plx-color-ramp': { path: 'styleDefaults/colors', property: 'color' },
      'kx-chart-label': text(
        'xAxis/tickLabel/style',
        'yAxis/tickLabel/style',
        'y2Axis/tickLabel/style',
        'legend/textStyle',
        'subtitle/style',
        'footnote/style',
      ),
      'kx-chart-strong-label': text(
        'xAxis/titleStyle',
        'yAxis/titleStyle',
        'y2Axis/titleStyle',
        'legend/titleStyle',
        'styleDefaults/_dataLabelStyle',
        'styleDefaults/stackLabelStyle',
      ),
      'kx-chart-title': text('title/style'),
      'kx-chart-pie-center': text('pieCenter/labelStyle'),
    };
  }

  protected override _GetComponentNoClonePaths(): NoClonePaths {
    return { ...super._GetComponentNoClonePaths(), ...converterPaths, series: true, groups: true };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['groups', 'series', 'data'] };
  }

  /**
   * The tags are the ones that the imported item elements register. The path `series/items` stands
   * for the list inside each series.
   */
  protected override _GetRecordLists(): Readonly<Record<string, string>> {
    return { series: 'kx-chart-series', 'series/items': 'kx-chart-item', groups: 'kx-chart-group' };
  }

  /**
   * Rows are shaped with the item template alone. The two derived templates can't apply until the
   * rows have been grouped, which happens in `_ProcessTemplates`.
   */
  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    return {
      data: {
        templateName: 'itemTemplate',
        templateElementName: 'kx-chart-item',
        resultPath: 'series',
        derivedTemplates: ['seriesTemplate', 'groupTemplate'],
      },
    };
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      { path: 'pieCenter/renderer', slot: 'pieCenterTemplate' },
    ];
  }

  protected override _LoadResources(): void {
    this._SetLocaleHelpers({ IntlNumberConverter }, dateTexts);
    this.store.write('_resources', {
      select: 'kx-chart-select-icon',
      pan: 'kx-chart-pan-icon',
      zoom: 'kx-chart-zoom-icon',
    });
  }

  /**
   * An empty `drag` record doesn't make the chart draggable; it needs at least one entry.
   */
  protected override _IsDraggable(): boolean {
    const dnd = this.store.read('dnd');
    return isPlainRecord(dnd) && isPlainRecord(dnd.drag) && Object.keys(dnd.drag).length > 0;
  }

  /**
   * Each row contains its series and group, but the chart expects a list of items for each series, ordered by group.
   */
  protected override _ProcessTemplates(
    dataProperty: string,
    rows: FetchedRows,
    engine: BindingTemplateEngine | undefined,
    ...others: readonly [isTree: boolean, parentKey?: unknown, useCache?: boolean, isChildFetch?: boolean]
  ): OptionValues {
    // Takes only the values from the base result. Its paths are dropped, because one list of rows
    // becomes two options here.
    const { values } = super._ProcessTemplates(dataProperty, rows, engine, ...others);
    const [items] = values;
    // Checks only that the value is a list, not what its entries look like. Anything else is
    // treated as no rows, which gives an empty list to group.
    const isShapedList = (value: unknown): value is readonly Shaped[] => Array.isArray(value);
    const shapedRows = isShapedList(items) ? items : [];
    // Slices have no time axis, so their rows keep the order of the data. For other types,
    // `orderByTime` comes first, because `toSeries` works on the rows in the order it receives
    // them.
    const hasSlices = typesOfSlices.includes(this.store.read('type'));
    const { series, groups } = toSeries(
      hasSlices ? shapedRows : orderByTime(shapedRows, this.readOption('timeAxisType')),
      hasSlices,
    );
    // Paths and values belong together by position: the first list goes to `series`, the second to
    // `groups`.
    return {
      paths: ['series', 'groups'],
      values: [
        this.#describe('seriesTemplate', 'kx-chart-series', series, engine),
        this.#describe('groupTemplate', 'kx-chart-group', groups, engine),
      ],
    };
  }

  protected override _ConvertLocatorToSubId(locator: SubIdLocator): string | undefined {
    return locatorToSubId(locator);
  }

  protected override _ConvertSubIdToLocator(subId: string): SubIdLocator {
    return subIdToLocator(subId);
  }

  /**
   * Event types that aren't handled here must still reach the base class.
   */
  protected override _HandleEvent(event: ComponentEvent): void {
    if (event.type === 'selection') this.#handleSelection(event);
    else if (event.type === 'viewportChange') this.#handleViewport(event);
    else if (event.type === 'drill') this.#handleDrill(event);
    else super._HandleEvent(event);
  }

  /** Adds to each series or group the settings that its template defines. */
  #describe(
    slot: string,
    elementName: string,
    entries: readonly { readonly id?: unknown; readonly items?: readonly unknown[] }[],
    engine: BindingTemplateEngine | undefined,
  ): readonly object[] {
    // Without an engine or a template for this slot, the entries are returned unchanged.
    const template = engine && this._TemplateHandler.getTemplate(slot);
    if (!template) return entries;
    return entries.map((entry, index) => {
      // The entry's own fields are spread last, so they win over the general ones. A template can
      // read `series.items` directly as well as `series.data.items`.
      const context = { data: entry, key: entry.id, index, componentElement: this._getRootElement(), ...entry };
      const settings = this._TemplateHandler.processNodeTemplate(
        'data',
        engine,
        template,
        elementName,
        context,
        entry.id,
      );
      // Settings from the template win over fields of the same name in the entry, and all other
      // fields, such as `items`, stay.
      return { ...entry, ...settings };
    });
  }

  /**
   * Stores the selected items. While the user is still drawing a marquee, only reports the items that it would select.
   */
  #handleSelection(event: Extract<ComponentEvent, { type: 'selection' }>): void {
    const { selection } = event;
    // An event without a selection changes nothing and reports nothing. An empty list does go on,
    // and clears the stored selection.
    if (!selection) return;
    const items = selection.map((item) => {
      const { id } = pick(item, ['id']);
      // A plain widget, which has no `host`, always reports all three values.
      if (!this.host) return pick(item, ['id', 'series', 'group']);
      // An element stores just the ID if there is one, even 0. Without an ID, an item of series
      // "Won" in group "b" is stored as `{ series: 'Won', group: 'b' }`.
      return hasValue(id) ? id : pick(item, ['series', 'group']);
    });
    // Has the same length and order as `items`, so entries with the same index describe the same
    // item.
    const selectionData = selection.map((item) => pick(item, dataFields));
    const details = {
      ...pick(event, selectionFields),
      selectionData,
      ...(!this.host && pick(event, ['component'])),
    };
    // Only an explicit false counts as unfinished, so an event without `complete` is stored.
    // Viewport events work the other way round and need an explicit true.
    if (pick(event, ['complete']).complete === false) this._trigger('selectInput', null, { ...details, items });
    else this._UserOptionChange('selection', items, details);
  }

  /** Stores the range in the options, so that the next render shows the same range. */
  #handleViewport(event: Extract<ComponentEvent, { type: 'viewportChange' }>): void {
    const range = pick(event, viewportFields);
    const isComplete = pick(event, ['complete']).complete === true;
    if (isComplete) {
      const { xMin, xMax, yMin, yMax } = range;
      // The groups are set to null, so that an earlier start or end group doesn't remain beside
      // the new numbers.
      this.#storeViewport('xAxis', xMin, xMax, { viewportStartGroup: null, viewportEndGroup: null });
      this.#storeViewport('yAxis', yMin, yMax);
    }
    // Comes after the range is stored, so listeners to the final event already find it in the
    // options.
    this._trigger(isComplete ? 'viewportChange' : 'viewportChangeInput', null, range);
  }

  #storeViewport(axis: 'xAxis' | 'yAxis', viewportMin: unknown, viewportMax: unknown, others: object = {}): void {
    // A range counts only with both ends. If a gesture reports just `xMin` and `xMax`, the y axis
    // keeps the range it had.
    const range = hasValue(viewportMin) && hasValue(viewportMax) ? { viewportMin, viewportMax } : {};
    const previousAxis = this.store.read(axis);
    const changed = { ...others, ...range };
    // Writes a new record with the old fields first. With the title "Week" and a range from 0.5 to
    // 1.5, the title stays and only the viewport fields change. If the old value isn't a record,
    // nothing is spread.
    this.store.write(axis, { ...(isPlainRecord(previousAxis) && previousAxis), ...changed });
    // Hands over each changed field under its full path, for example `xAxis/viewportMin`.
    for (const [name, value] of Object.entries(changed)) this._KeepInDrawing(`${axis}/${name}`, value);
  }

  #handleDrill(event: Extract<ComponentEvent, { type: 'drill' }>): void {
    const { subType } = pick(event, ['subType']);
    if (!subType) {
      this._trigger('drill', null, pick(event, plainDrillFields));
      return;
    }
    // An unknown type gives an empty list, so `type` is undefined and no event is sent.
    const [type, fields] = drills[String(subType)] ?? [];
    // Only elements have a separate event for each type of drilled part.
    if (this.host && type && fields) this._trigger(type, null, pick(event, fields));
  }
}

defineWidget(kxChart, KxChart);

export type KxChartElement = ElementOf<typeof kxChart, KxChart>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-chart': KxChartElement;
  }
}
