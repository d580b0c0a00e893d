import type { BaseOptions, Id } from '../plx/component/contract.ts';
import type { ShortDesc } from '../plx/scene/displayable.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';

export type OnOff = 'on' | 'off';
export type NodeStyle = CSSStyle | string | Readonly<Record<string, string | number | null | undefined>>;

/** A node of the tree, with its child nodes. */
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
  /** True for the root that joins several trees. */
  readonly bArtificialRoot?: boolean;
  readonly _itemData?: unknown;
  readonly _noTemplate?: boolean;
}

export interface RendererHolder {
  readonly renderer?: ((context: Readonly<Record<string, unknown>>) => unknown) | null;
}

/** Options that treemap and sunburst share. */
export interface TreeViewOptions<Node extends TreeNodeOptions = TreeNodeOptions> extends BaseOptions {
  skin?: string;
  nodes?: readonly Node[];
  /** Node that is displayed as the root. */
  rootNode?: Id;
  /** Number of displayed levels. */
  displayLevels?: number;
  drilling?: OnOff;
  sorting?: OnOff;
  selectionMode?: 'none' | 'single' | 'multiple';
  highlightMatch?: 'any' | 'all';
  highlightMode?: 'descendants' | 'categories';
  hoverBehavior?: string;
  hoverBehaviorDelay?: number | string;
  animationUpdateColor?: string;
  /** Texts that explain the size and the color of the nodes. */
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
