import type { BaseOptions, Id } from '../plx/component/contract.ts';
import type { ShortDesc } from '../plx/scene/displayable.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';

export type OnOff = 'on' | 'off';
export type NodeStyle = CSSStyle | string | Readonly<Record<string, string | number | null | undefined>>;

/** One entry of the tree, with the entries below it. */
export interface TreeNodeOptions {
  readonly id?: Id;
  readonly label?: string;
  readonly labelStyle?: NodeStyle;
  readonly value?: number;
  readonly color?: string;
  readonly pattern?: string;
  readonly categories?: readonly string[];
  readonly selectable?: OnOff | 'auto';
  readonly drilling?: OnOff | 'inherit';
  readonly shortDesc?: ShortDesc;
  readonly tooltip?: string;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly style?: NodeStyle;
  readonly svgStyle?: NodeStyle;
  readonly nodes?: readonly TreeNodeOptions[];
  /** The one that holds several trees together. */
  readonly bArtificialRoot?: boolean;
  readonly _itemData?: unknown;
  readonly _noTemplate?: boolean;
}

export interface RendererHolder {
  readonly renderer?: ((context: Readonly<Record<string, unknown>>) => unknown) | null;
}

/** What treemap and sunburst have in common. */
export interface TreeViewOptions<Node extends TreeNodeOptions = TreeNodeOptions> extends BaseOptions {
  skin?: string;
  nodes?: readonly Node[];
  /** The node that is shown as the root. */
  rootNode?: Id;
  /** How many levels are drawn. */
  displayLevels?: number;
  drilling?: OnOff;
  sorting?: OnOff;
  selectionMode?: 'none' | 'single' | 'multiple';
  highlightMatch?: 'any' | 'all';
  highlightMode?: 'descendants' | 'categories';
  hoverBehavior?: string;
  hoverBehaviorDelay?: number | string;
  animationUpdateColor?: string;
  /** What the size and the colour of a node stand for. */
  sizeLabel?: string;
  colorLabel?: string;
  touchResponse?: 'auto' | 'touchStart';
  nodeDefaults?: { readonly labelStyle?: NodeStyle; readonly labelMinLength?: number };
  styleDefaults?: BaseOptions['styleDefaults'] & {
    _attributeTypeTextStyle?: CSSStyle;
    _attributeValueTextStyle?: CSSStyle;
    _currentTextStyle?: CSSStyle;
    _drillTextStyle?: CSSStyle;
    _labelStyle?: CSSStyle;
    _dropSiteFillColor?: string;
    _dropSiteOpacity?: number;
    _dropSiteBorderColor?: string;
  };
  _statusMessageStyle?: CSSStyle;
}
