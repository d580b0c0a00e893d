/*
 * Serves as the common base for widgets that show items along a time axis. Rows from a data
 * provider pass through the inherited template processing, and a subclass then arranges the
 * resulting items into groups, optionally cached by data property until that property's data is
 * updated. In the other direction, viewport events from the component are written back to the
 * options and then triggered as an event of the widget. Shared property definitions, date formats
 * and icons are supplied along with it.
 */
import { anything, either, list, number, oneOf, string } from '../../elements/property.ts';
import { Logger } from '../../kernel/logger.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import { IntlDateTimeConverter } from '../../locale/dates/intlDateTimeConverter.ts';
import * as dateTexts from '../../locale/intlConverterUtils.ts';
import { LocaleData } from '../../locale/localeData.ts';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import type { PlxComponent } from '../../plx/base/contract.ts';
import { type FetchedRows, type OptionValues, PlxBaseComponent, plxProperties } from '../../plx/base/index.ts';
import type { ComponentEvent } from '../../plx/component/contract.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import { createDatedScaleConverters, createScaleConverters } from '../scaleConverters.ts';
import type { TimeConverter, TimeResources } from '../timeOptions.ts';
import { type TemplateItem, toTemplateItems } from './itemFields.ts';

const date = { year: 'numeric', month: 'short', day: 'numeric' } as const;
const minute = { ...date, hour: 'numeric', minute: '2-digit' } as const;

/** Formats dates with their time of day, and with seconds if they aren't zero. */
function createDateTimeConverter(): TimeConverter {
  const [toMinute, toSecond] = [minute, { ...minute, second: '2-digit' } as const].map(
    (options) => new IntlDateTimeConverter(options),
  );
  // Picks the converter for each text: 10:30:00 is written without seconds, 10:30:15 with them.
  return { format: (text) => (new Date(text).getSeconds() > 0 ? toSecond : toMinute)?.format(text) };
}

/** Date formats and button icons of gantts and timelines. */
const createTimeResources = (): TimeResources => ({
  zoomIn: 'kx-fwk-icon-plus',
  zoomOut: 'kx-fwk-icon-minus',
  converter: createScaleConverters(),
  datedConverter: createDatedScaleConverters(),
  defaultDateConverter: new IntlDateTimeConverter(date),
  defaultDateTimeConverter: createDateTimeConverter(),
  firstDayOfWeek: LocaleData.getFirstDayOfWeek(),
});

const time = either(string, number);
const animation = oneOf('auto', 'none').or('none');

/** Properties that gantts and timelines have in common. */
export const timeProperties = {
  ...plxProperties,
  /** Name of the item's data in templates. */
  as: string.or(''),
  start: time.or(''),
  end: time.or(''),
  viewportStart: time.or('').writeback(),
  viewportEnd: time.or('').writeback(),
  animationOnDataChange: animation,
  animationOnDisplay: animation,
  referenceObjects: list(anything()).or([]),
  selection: list(anything()).or([]).writeback(),
  selectionMode: oneOf('none', 'single', 'multiple').or('none'),
  /** Description for screen readers. */
  shortDesc: string,
};

/** Items of the same row or series. A separate template can describe the row or series. */
interface ItemGroup {
  readonly id: unknown;
  readonly index: number;
  readonly items: readonly TemplateItem[];
}

/**
 * Object() turns null and undefined into an empty object, so a missing ability counts as not
 * enabled.
 */
const isEnabled = (ability: unknown) => Object.values(Object(ability)).includes('enabled');

/** Draws items from data providers along a time axis, and reports the visible times. */
export abstract class TimeWidget<Options extends BaseOptions, Component extends PlxComponent> extends PlxBaseComponent<
  Options,
  Component
> {
  /**
   * Groups the items that templates have created. Expects the items of all rows of the provider, since any of them can
   * belong to the same group.
   */
  protected abstract arrange(
    dataProperty: string,
    items: readonly TemplateItem[],
    engine: BindingTemplateEngine | undefined,
    isTree: boolean,
  ): unknown;

  /**
   * Subclasses can override this to supply other resources; the result is stored when resources
   * are loaded.
   */
  protected getResources(): TimeResources {
    return createTimeResources();
  }

  protected override _LoadResources(): void {
    this._SetLocaleHelpers({ IntlNumberConverter }, dateTexts);
    this.store.write('_resources', this.getResources());
  }

  protected override _IsDraggable(): boolean {
    // Wrapping in Object() lets the destructuring work even if the option is missing. Moving and
    // resizing need a value of 'enabled', whereas for dragging one truthy value is enough.
    const { move, resize, drag } = Object(this.store.read('dnd'));
    return isEnabled(move) || isEnabled(resize) || Object.values(Object(drag)).some(Boolean);
  }

  protected override _ProcessTemplates(
    dataProperty: string,
    rows: FetchedRows,
    engine: BindingTemplateEngine | undefined,
    isTree: boolean,
    parentKey?: unknown,
    useCache = false,
    isChildFetch = false,
  ): OptionValues {
    // The inherited processing runs even if arranged groups are cached, because its paths are part
    // of the result.
    const created = super._ProcessTemplates(dataProperty, rows, engine, isTree, parentKey, useCache, isChildFetch);
    const cachedValue = useCache ? this._TemplateHandler.getComponentResults(dataProperty) : undefined;
    // The arranged value replaces the separate items as the single entry of `values`. Entries that
    // aren't objects are dropped before arranging, and a value that isn't an array counts as no
    // items.
    const value = cachedValue ?? this.arrange(dataProperty, toTemplateItems(created.values[0]), engine, isTree);
    if (useCache) this._TemplateHandler.setComponentResults(dataProperty, value);
    return { paths: created.paths, values: [value] };
  }

  protected override _GetDPEventHandler(): ReturnType<PlxBaseComponent['_GetDPEventHandler']> {
    const handle = super._GetDPEventHandler();
    return (event) => {
      // Drops the cached groups before the inherited handler runs, so that processing it sets off
      // can't pick up groups of the old data.
      if (event.type === 'dataUpdated') this._TemplateHandler.setComponentResults(event.dataProperty, undefined);
      handle(event);
    };
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    // Only viewport changes that carry a `minorAxisScale` key are handled here, even if its value
    // is undefined. Everything else takes the inherited path.
    if (event.type !== 'viewportChange' || !('minorAxisScale' in event)) {
      super._HandleEvent(event);
      return;
    }
    const { viewportStart, viewportEnd, minorAxisScale } = event;
    this._UserOptionChange('viewportStart', viewportStart);
    this._UserOptionChange('viewportEnd', viewportEnd);
    // The major scale is optional in the event, and an empty one leaves the option as it was.
    if ('majorAxisScale' in event && event.majorAxisScale) {
      this._UserOptionChange('majorAxis.scale', event.majorAxisScale);
    }
    if (minorAxisScale) this._UserOptionChange('minorAxis.scale', minorAxisScale);
    // Read after the update above, so the triggered event reports the new scale if there is one,
    // and otherwise the scale already in the options. Null becomes undefined.
    const majorAxisScale = this.readOption('majorAxis.scale') ?? undefined;
    this._trigger('viewportChange', null, { viewportStart, viewportEnd, majorAxisScale, minorAxisScale });
  }

  /**
   * Processes the template in the slot. Undefined without a template. If the template fails, the group has no label.
   */
  protected describeGroup(
    slot: string,
    elementName: string,
    dataProperty: string,
    engine: BindingTemplateEngine | undefined,
    { id, index, items }: ItemGroup,
    extraContext: Readonly<Record<string, readonly object[]>>,
  ): TemplateItem | undefined {
    const template = this._TemplateHandler.getTemplate(slot);
    if (!template || !engine) return undefined;
    const componentElement = this._getRootElement();
    // The first item's data stands for the whole group, and is undefined for an empty group.
    // `extraContext` is spread last, so its entries win over those of the same name.
    const context = { data: items[0]?._itemData, key: id, id, index, componentElement, ...extraContext };
    try {
      return this._TemplateHandler.processNodeTemplate(dataProperty, engine, template, elementName, context, id);
    } catch (error) {
      Logger.error(`Failed to process the template in "${slot}":`, error);
      // An empty object, unlike undefined, tells the caller that a template exists, and the error
      // stays confined to this group.
      return {};
    }
  }
}
