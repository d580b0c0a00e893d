/*
 * Holds what the treemap and sunburst elements share: a table of properties, and a base class
 * between the element and its drawing component. Rows flow from the provider in `data` through the
 * node template into the option `nodes`. Drilling goes the other way: the class first asks the
 * application through an event, then writes `rootNode` and renders again. Subclasses spread the
 * table into their own and supply the tag that their templates use for nodes.
 */
import { anything, list, number, object, oneOf, record, string } from '../../elements/property.ts';
import type { PlainRecord } from '../../kernel/plainRecord.ts';
import type { PlxComponent, StyleRecord } from '../../plx/base/contract.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  PlxBaseComponent,
  plxProperties,
  StyleProcessor,
} from '../../plx/base/index.ts';
import type { ComponentEvent } from '../../plx/component/contract.ts';
import type { TreeDataProvider } from '../../providers/contract.ts';
import { ExpandAllKeySet } from '../../providers/keys/keySet.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import { strings } from '../hierarchyDefaults.ts';

const animation = oneOf('auto', 'alphaFade', 'slideToLeft', 'slideToRight', 'zoom', 'none').or('none');

/** Properties that treemap and sunburst share. */
export const treeViewProperties = {
  ...plxProperties,
  /** The tree. The template in the slot "nodeTemplate" converts each of its rows to a node. */
  data: object<TreeDataProvider>(),
  /** Name by which the template refers to the row. */
  as: string.or(''),
  animationDuration: number,
  animationOnDataChange: animation,
  animationOnDisplay: animation,
  animationUpdateColor: string,
  colorLabel: string,
  sizeLabel: string,
  displayLevels: number,
  drilling: oneOf('on', 'off').or('off'),
  hiddenCategories: list(string).or([]).writeback(),
  highlightedCategories: list(string).or([]).writeback(),
  highlightMatch: oneOf('any', 'all').or('all'),
  highlightMode: oneOf('categories', 'descendants').or('categories'),
  hoverBehavior: oneOf('dim', 'none').or('none'),
  hoverBehaviorDelay: number.or(200),
  /** Node that is displayed as the root. Updated when the user drills. */
  rootNode: anything().writeback(),
  selection: list(anything()).or([]).writeback(),
  selectionMode: oneOf('none', 'single', 'multiple').or('multiple'),
  sorting: oneOf('on', 'off').or('off'),
  touchResponse: oneOf('touchStart', 'auto').or('auto'),
  translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
};

/**
 * Makes one record per path, so a single CSS class can set the text style of several options: two
 * paths give two records.
 */
const text = (...paths: readonly string[]): readonly StyleRecord[] =>
  paths.map((path) => ({ path, property: StyleProcessor.TEXT }));

/** Base class of the treemap and sunburst elements. Displays the node that the user drills into. */
export abstract class TreeViewWidget<
  Options extends BaseOptions,
  Component extends PlxComponent,
> extends PlxBaseComponent<Options, Component> {
  /**
   * Subclasses set this as a field, which is initialized only after the base constructor has
   * finished. Code that runs in that constructor would still read undefined.
   */
  protected abstract readonly nodeElementName: string;

  /**
   * The inherited entries come first, so an entry below replaces an inherited one of the same
   * class name.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    return {
      ...super._GetChildStyleClasses(),
      'kx-treeview-label': text('nodeDefaults/labelStyle', 'styleDefaults/_attributeValueTextStyle'),
      'kx-treeview-strong-label': text('styleDefaults/_attributeTypeTextStyle'),
      'kx-treeview-current-crumb': text('styleDefaults/_currentTextStyle'),
      'kx-treeview-crumb': text('styleDefaults/_drillTextStyle'),
      'kx-treeview-empty': text('_statusMessageStyle'),
    };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['data'] };
  }

  /**
   * Uses a key set of its own and doesn't consult the `expanded` property of the sunburst, so
   * collapsing a node there leaves this configuration unchanged.
   */
  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    return {
      data: {
        templateName: 'nodeTemplate',
        templateElementName: this.nodeElementName,
        resultPath: 'nodes',
        expandedKeySet: new ExpandAllKeySet(),
      },
    };
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    if (event.type !== 'drill') {
      super._HandleEvent(event);
      return;
    }
    const { id, data, itemData }: PlainRecord = { ...event };
    // Asks before anything changes: if a listener prevents the event, neither `rootNode` nor the
    // drawing is touched. Writing the option first would leave a refused drill to be undone.
    if (!this._trigger('beforeDrill', null, { id, data, itemData })) return;
    this._UserOptionChange('rootNode', id);
    this._Render();
  }
}
