/*
 * Connects the `kx-timeline` element to the `Timeline` component that draws it. Most methods are
 * hooks in which the base class learns what is special about timelines: style classes, option
 * paths, templates and resources. Items of the data provider are described by `itemTemplate`, then
 * `arrange` groups them and `#makeSeries` describes each group. In the other direction,
 * `_HandleEvent` passes user actions on to the application. Loading the module also adds the
 * default texts and defines the element.
 */
import type { ElementOf } from '../../../elements/element.ts';
import { Config } from '../../../kernel/l10n/config.ts';
import { Logger } from '../../../kernel/logger.ts';
import type { BindingTemplateEngine } from '../../../kernel/templateEngine.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  type RendererOption,
  StyleProcessor,
} from '../../../plx/base/index.ts';
import type { ComponentEvent, EventCallback } from '../../../plx/component/contract.ts';
import type { Context } from '../../../plx/scene/context.ts';
import type { NoClonePaths } from '../../../plx/util/jsonUtils.ts';
import type { SubIdLocator } from '../../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../../widget/bridge/defineWidget.ts';
import type { TemplateItem } from '../../elements/itemFields.ts';
import { TimeWidget } from '../../elements/timeWidget.ts';
import { createVerticalScaleConverters } from '../../scaleConverters.ts';
import type { TimeResources } from '../../timeOptions.ts';
import { Timeline } from '../timeline.ts';
import { noClonePaths } from '../timelineDefaults.ts';
import { strings } from '../timelineTexts.ts';
import { kxTimeline } from './timelineProperties.ts';
import { groupItems, type SeriesItems } from './toSeries.ts';

// Nothing waits for the texts, so the element is defined even if adding them fails. The handler
// logs the failure, which would otherwise be an unhandled rejection.
Config.addStrings({ root: { 'kx-kxTimeline': strings } }).catch((error: unknown) =>
  Logger.error('Failed to add the texts of timelines:', error),
);

/** Draws dated items from a data provider, and reports user actions. */
export class KxTimeline extends TimeWidget<OptionsOf<typeof kxTimeline>, Timeline> {
  static override readonly widgetName = 'kxTimeline';
  static override readonly defaults = kxTimeline.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Timeline {
    return new Timeline(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-timeline'];
  }

  /**
   * Pairs CSS classes with the options that hold the matching text styles:
   * `kx-timeline-item-title` belongs to `styleDefaults/item/titleStyle`. The path of the message
   * is written in full because it lies outside `styleDefaults`.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    const text = (path: string) => ({ path: `styleDefaults/${path}`, property: StyleProcessor.TEXT });
    return {
      ...super._GetChildStyleClasses(),
      'kx-timeline-minor-axis-label': text('minorAxis/labelStyle'),
      'kx-timeline-major-axis-label': text('majorAxis/labelStyle'),
      'kx-timeline-series-label': text('series/labelStyle'),
      'kx-timeline-item-title': text('item/titleStyle'),
      'kx-timeline-item-description': text('item/descriptionStyle'),
      'kx-timeline-no-data-message': { path: '_statusMessageStyle', property: StyleProcessor.TEXT },
    };
  }

  protected override _GetComponentNoClonePaths(): NoClonePaths {
    return { ...super._GetComponentNoClonePaths(), ...noClonePaths };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['data'] };
  }

  /**
   * Keys are paths of lists in the options, values the elements that describe their records. The
   * tags must match those registered in timelineProperties.ts.
   */
  protected override _GetRecordLists(): Readonly<Record<string, string>> {
    return { series: 'kx-timeline-series', 'series/items': 'kx-timeline-item' };
  }

  /**
   * The result goes to `series` rather than `data`, because `arrange` returns the items already
   * grouped.
   */
  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    return {
      data: {
        templateName: 'itemTemplate',
        templateElementName: 'kx-timeline-item',
        resultPath: 'series',
        derivedTemplates: ['seriesTemplate'],
      },
    };
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      { path: 'itemBubbleContentRenderer', slot: 'itemBubbleContentTemplate' },
    ];
  }

  /**
   * Own entries follow the inherited ones, so they win where names are equal.
   */
  protected override getResources(): TimeResources {
    return {
      ...super.getResources(),
      converterVert: createVerticalScaleConverters(),
      prev: 'kx-fwk-icon-caret-start',
      next: 'kx-fwk-icon-caret-end',
    };
  }

  /**
   * The property name is ignored, since `data` is the only one configured above. The closure hands
   * the template engine to `#makeSeries`, as `groupItems` passes on just the series.
   */
  protected override arrange(
    _dataProperty: string,
    items: readonly TemplateItem[],
    engine: BindingTemplateEngine | undefined,
  ): unknown {
    return groupItems(items, (series) => this.#makeSeries(series, engine));
  }

  /**
   * The type becomes the name of the triggered event and is therefore left out of its detail. A
   * move or resize without `itemContexts` goes to the base class, like other events.
   */
  protected override _HandleEvent(event: ComponentEvent): void {
    if ((event.type === 'move' || event.type === 'resize') && 'itemContexts' in event) {
      const { type, ...detail } = event;
      this._trigger(type, null, detail);
    } else super._HandleEvent(event);
  }

  /**
   * The third item of the first series becomes `timelineItem[0][2]`. Parts other than items and
   * the tooltip have no such text and give undefined.
   */
  protected override _ConvertLocatorToSubId({
    subId,
    seriesIndex,
    itemIndex,
  }: SubIdLocator & Readonly<Record<string, unknown>>): string | undefined {
    if (subId === 'kx-timeline-item') return `timelineItem[${seriesIndex}][${itemIndex}]`;
    return subId === 'kx-timeline-tooltip' ? 'tooltip' : undefined;
  }

  /**
   * Reverses `_ConvertLocatorToSubId`: `timelineItem[0][2]` gives series 0 and item 2. The tooltip
   * is handled first because it has no indices.
   */
  protected override _ConvertSubIdToLocator(subId: string): SubIdLocator {
    if (subId === 'tooltip') return { subId: 'kx-timeline-tooltip' };
    const [seriesIndex, itemIndex] = this._GetIndexPath(subId);
    return { subId: 'kx-timeline-item', seriesIndex, itemIndex };
  }

  #makeSeries(series: SeriesItems, engine: BindingTemplateEngine | undefined): TemplateItem {
    const { id, items } = series;
    // What a series template can read about its items. `index` counts within the series, not
    // within the data provider.
    const members = { items: items.map((item, at) => ({ data: item._itemData, key: item.id, index: at })) };
    const seriesRecord = this.describeGroup('seriesTemplate', 'kx-timeline-series', 'data', engine, series, members);
    // Without a record from the template, the id serves as the label: 7 becomes "7". Only
    // undefined counts as no id, so 0 still gives a label.
    return seriesRecord ?? (id === undefined ? {} : { label: String(id) });
  }
}

// Has to follow the class, which can't be used before its declaration has run.
defineWidget(kxTimeline, KxTimeline);

export type KxTimelineElement = ElementOf<typeof kxTimeline, KxTimeline>;

/**
 * Gives `createElement` and `querySelector` the type of this element for its tag, instead of a
 * general one.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-timeline': KxTimelineElement;
  }
}
