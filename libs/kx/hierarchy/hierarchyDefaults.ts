/*
 * Supplies the option values a tree view starts from, along with its English texts. The
 * constructor builds a fresh set of common options, lays the options of the specific view over
 * them, and passes the result to the base class under the key `mirel`.
 */
import { strings as chartStrings } from '../charts/chart/chartTexts.ts';
import { BaseComponentDefaults } from '../plx/component/baseComponentDefaults.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { NoClonePaths } from '../plx/util/jsonUtils.ts';
import type { TreeNodeOptions, TreeViewOptions } from './treeOptions.ts';

const { FONT_FAMILY_MIREL, FONT_FAMILY_MIREL_11, FONT_FAMILY_MIREL_12, FONT_FAMILY_MIREL_BOLD_12 } =
  BaseComponentDefaults;

/** English defaults. An application can replace them with the `translations` option. */
export const strings = {
  ...chartStrings,
  labelSize: 'Size:',
  labelColor: 'Color:',
  stateIsolated: 'Isolated',
  tooltipIsolate: 'Show only this',
  tooltipRestore: 'Show all',
} as const;

/**
 * A function rather than a constant, so that each call makes new `CSSStyle` objects and a change
 * to one set of defaults doesn't reach another; `strings` is shared. `Number.MAX_VALUE` levels
 * means no limit: a countdown that subtracts 1 per level leaves this number unchanged and doesn't
 * reach 0.
 */
const createCommonDefaults = (): TreeViewOptions => ({
  skin: CSSStyle.SKIN_MIREL,
  translations: strings,
  animationDuration: 500,
  animationOnDataChange: 'none',
  animationOnDisplay: 'none',
  displayLevels: Number.MAX_VALUE,
  drilling: 'off',
  highlightMatch: 'all',
  hoverBehavior: 'none',
  hoverBehaviorDelay: 200,
  selectionMode: 'multiple',
  sorting: 'off',
  touchResponse: 'auto',
  nodeDefaults: { labelStyle: new CSSStyle(FONT_FAMILY_MIREL_11), labelMinLength: 1 },
  styleDefaults: {
    _attributeTypeTextStyle: new CSSStyle(`${FONT_FAMILY_MIREL_BOLD_12}color:#4F4F4F`),
    _attributeValueTextStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
    _currentTextStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
    _drillTextStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
    _labelStyle: new CSSStyle(FONT_FAMILY_MIREL),
    _dropSiteFillColor: '#D9F4FA',
    _dropSiteOpacity: 0.5,
    _dropSiteBorderColor: '#ccf6ff',
  },
  _statusMessageStyle: new CSSStyle(FONT_FAMILY_MIREL),
  _resources: {},
});

/** Defaults of a specific view. Its `nodeDefaults` are merged with those of all tree views. */
export class TreeViewDefaults<
  Node extends TreeNodeOptions,
  Options extends TreeViewOptions<Node>,
> extends BaseComponentDefaults<Options> {
  constructor(viewDefaults: Options, context?: ConstructorParameters<typeof BaseComponentDefaults>[1]) {
    const common = createCommonDefaults();
    // The outer spread is shallow and would replace the whole object. With this merge, a view that
    // sets only `labelMinLength` keeps the common `labelStyle`, and a view without `nodeDefaults`
    // gets the common ones.
    const nodeDefaults = { ...common.nodeDefaults, ...viewDefaults.nodeDefaults };
    super({ mirel: { ...common, ...viewDefaults, nodeDefaults } }, context);
  }

  /** Trees can be large and are never modified, so they aren't cloned. */
  override getNoCloneObject(): NoClonePaths {
    return { nodes: true };
  }
}
