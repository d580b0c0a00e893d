/*
 * Defines the element kx-nbox and connects it to the NBox component that draws it. The property
 * list is the single source for the element's metadata, the widget's defaults and the type of its
 * options. KxNBox adds what the base class has to know: which style classes belong to which
 * options, how rows become nodes, and how test locators map to the component's ids. Importing the
 * module registers both kx-nbox and the kx-nbox-node element used in templates.
 */
import './nbox.css';
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, list, number, object, oneOf, record, string } from '../../elements/property.ts';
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
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { NBox } from '../nbox.ts';
import { NBoxAutomation } from '../nboxAutomation.ts';
import { strings } from '../nboxDefaults.ts';
import type { GroupAttribute, NBoxBand, NBoxCellOptions } from '../nboxOptions.ts';
import { locatorToSubId, subIdToLocator } from './locators.ts';

/**
 * Shared by both icons of a node; the main icon extends it with initials and a background.
 */
const marker = {
  shape: string,
  source: string,
  width: number,
  height: number,
  color: string,
  pattern: string,
  borderColor: string,
  borderWidth: number,
  borderRadius: string,
  svgClassName: string,
  svgStyle: anything(),
};

// Templates describe nodes with this element. It's never instantiated.
export const kxNBoxNode = element('kx-nbox-node', {
  row: string,
  column: string,
  label: string,
  secondaryLabel: string,
  color: string,
  indicatorColor: string,
  indicatorIcon: record(marker),
  icon: record({ ...marker, initials: string, background: string }),
  categories: list(string),
  groupCategory: string,
  xPercentage: number,
  yPercentage: number,
  shortDesc: anything(),
  svgClassName: string,
  svgStyle: anything(),
});
// Registers metadata alone, without a widget class, in contrast to the call of defineWidget at the
// end.
register(kxNBoxNode.tag, { metadata: kxNBoxNode.metadata });

/**
 * Used for both the first display and later changes of the data, which therefore accept the same
 * effects and default to none.
 */
const animation = oneOf('auto', 'alphaFade', 'slideToLeft', 'slideToRight', 'zoom', 'none').or('none');

/**
 * A default given with or() also reaches the widget through KxNBox.defaults, so it has to be
 * changed only here. The translations are derived from the keys of the default strings: a new
 * string becomes a translatable property without a change to this list.
 */
export const kxNBox = element(
  'kx-nbox',
  {
    ...plxProperties,
    /** The data. The template in the slot "nodeTemplate" converts each of its rows to a node. */
    data: object<DataProvider>(),
    /** Name by which the template refers to the row. */
    as: string.or(''),
    rows: list(object<NBoxBand>()).or([]),
    columns: list(object<NBoxBand>()).or([]),
    cells: list(object<NBoxCellOptions>()).or([]),
    rowsTitle: string,
    columnsTitle: string,
    cellContent: oneOf('auto', 'counts').or('auto'),
    cellMaximize: oneOf('on', 'off').or('on'),
    maximizedRow: string.writeback(),
    maximizedColumn: string.writeback(),
    groupBehavior: oneOf('none', 'withinCell', 'acrossCells').or('none'),
    groupAttributes: list(string.as<GroupAttribute>()),
    otherThreshold: number.or(0),
    otherColor: string,
    /** The group that is open. */
    _drawer: anything().writeback(),
    animationDuration: number,
    animationOnDataChange: animation,
    animationOnDisplay: animation,
    hiddenCategories: list(string).or([]).writeback(),
    highlightedCategories: list(string).or([]).writeback(),
    highlightMatch: oneOf('any', 'all').or('all'),
    hoverBehavior: oneOf('dim', 'none').or('none'),
    labelTruncation: oneOf('on', 'ifRequired').or('on'),
    selection: list(anything()).or([]).writeback(),
    selectionMode: oneOf('none', 'single', 'multiple').or('multiple'),
    touchResponse: oneOf('touchStart', 'auto').or('auto'),
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  { methods: plxMethods, slots: ['nodeTemplate'] },
);

/**
 * Both helpers prepend "styleDefaults/". Entries that lie elsewhere, such as _statusMessageStyle,
 * or that need another CSS property, such as a shadow or a border color, are written out in full
 * below.
 */
const text = (path: string) => ({ path: `styleDefaults/${path}`, property: StyleProcessor.TEXT });
const background = (path: string) => ({ path: `styleDefaults/${path}`, property: 'background-color' });

/** Shows the rows of a data provider in a grid, positioned by two of their properties. */
export class KxNBox extends PlxBaseComponent<OptionsOf<typeof kxNBox>, NBox> {
  static override readonly widgetName = 'kxNBox';
  /**
   * Taken from the element's definition, so that widget and element can't disagree about defaults.
   */
  static override readonly defaults = kxNBox.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): NBox {
    return new NBox(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-nbox'];
  }

  /**
   * Pairs style classes with option paths and the CSS property that belongs to each. For example,
   * background('nodeDefaults/color') stands for the path styleDefaults/nodeDefaults/color and the
   * property background-color. The inherited entries come first, so an entry here replaces an
   * inherited one of the same class. A class with several options has a list.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    return {
      ...super._GetChildStyleClasses(),
      'kx-nbox-title': [text('columnsTitleStyle'), text('rowsTitleStyle')],
      'kx-nbox-label': [
        text('columnLabelStyle'),
        text('rowLabelStyle'),
        { path: '_statusMessageStyle', property: StyleProcessor.TEXT },
      ],
      'kx-nbox-cell': [
        background('cellDefaults/backgroundColor'),
        text('cellDefaults/labelStyle'),
        { path: 'styleDefaults/cellDefaults/_panelShadow', property: 'box-shadow' },
      ],
      'kx-nbox-cell-count': [text('cellDefaults/countLabelStyle'), text('cellDefaults/bodyCountLabelStyle')],
      'kx-nbox-cell-maximized': background('cellDefaults/maximizedBackgroundColor'),
      'kx-nbox-node': [
        background('nodeDefaults/color'),
        text('nodeDefaults/labelStyle'),
        text('nodeDefaults/secondaryLabelStyle'),
      ],
      'kx-nbox-category': text('nodeDefaults/categoryLabelStyle'),
      'kx-nbox-drawer': [
        background('drawerDefaults/background'),
        { path: 'styleDefaults/drawerDefaults/borderColor', property: 'border-top-color' },
        text('drawerDefaults/labelStyle'),
        text('drawerDefaults/countLabelStyle'),
      ],
    };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['data'] };
  }

  /**
   * Describes how rows become nodes: the template in the slot yields kx-nbox-node elements, and
   * the result is stored in the option "nodes". The template name has to match the slot declared
   * for kxNBox, and the element name has to match the tag of kxNBoxNode.
   */
  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    return { data: { templateName: 'nodeTemplate', templateElementName: 'kx-nbox-node', resultPath: 'nodes' } };
  }

  protected override _LoadResources(): void {
    // The icons are passed as style classes, not as image files.
    this.store.write('_resources', {
      overflow: 'kx-fwk-icon kx-fwk-icon-dots-horizontal',
      close: 'kx-fwk-icon kx-fwk-icon-cross',
    });
  }

  /**
   * Locators name a node by its id, the component by its index, so the automation has to
   * translate. The callback runs only for node locators; the others are converted without it.
   */
  protected override _ConvertLocatorToSubId(locator: SubIdLocator): string | undefined {
    return locatorToSubId(locator, (id) => this.#automation?.getNodeIndexFromId(id));
  }

  /**
   * The opposite direction: here the automation is asked for the id that belongs to a node's
   * index.
   */
  protected override _ConvertSubIdToLocator(subId: string): SubIdLocator {
    return subIdToLocator(subId, (index) => this.#automation?.getNodeIdFromIndex(index));
  }

  /**
   * Looked up anew on each access instead of being stored, so it always belongs to the current
   * component. It's undefined as long as there is no component.
   */
  get #automation(): NBoxAutomation | undefined {
    const automation = this._component?.getAutomation();
    return automation instanceof NBoxAutomation ? automation : undefined;
  }
}

defineWidget(kxNBox, KxNBox);

export type KxNBoxElement = ElementOf<typeof kxNBox, KxNBox>;

/**
 * Lets TypeScript infer the element's type from its tag name, for example in createElement and
 * querySelector.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-nbox': KxNBoxElement;
  }
}
