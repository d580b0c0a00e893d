import type { PanDirection } from '../panzoom/index.ts';
import type { FetchChildren } from '../plx/base/contract.ts';
import type { BaseOptions, Id } from '../plx/component/contract.ts';
import type { ShortDesc } from '../plx/scene/displayable.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import type { Css } from '../plx/style/styleText.ts';
import type { DataProvider } from '../providers/contract.ts';
import type { KeySet } from '../providers/keys/keySet.ts';
import type { DiagramDataSource } from '../providers/older/otherDataSources.ts';
import type { ButtonIcon } from './items/containerButton.ts';
import type { ContextHandler, DataContext, ItemRenderer, ItemRenderers } from './items/itemState.ts';
import type { DiagramLayoutContext } from './layout/layoutContext.ts';

export type DiagramStyle = CSSStyle | string | Css;

/** Name of a dash pattern, or a style with its own pattern. */
export type LinkStroke = string | (Css & { readonly _type?: string });

interface ItemColors {
  readonly hoverInnerColor?: string;
  readonly hoverOuterColor?: string;
  readonly selectionColor?: string;
}

/** A marker, or an image if it has a source. */
export interface DiagramIcon {
  readonly shape?: string;
  readonly source?: string;
  readonly sourceSelected?: string;
  readonly sourceHover?: string;
  readonly sourceHoverSelected?: string;
  readonly width?: number;
  readonly height?: number;
  readonly color?: string;
  readonly pattern?: string;
  readonly opacity?: number;
  readonly borderRadius?: number | string;
  readonly borderColor?: string;
  readonly borderWidth?: number;
  readonly style?: Css;
  readonly svgStyle?: Css;
  readonly className?: string;
  readonly svgClassName?: string;
  /** Position on the node's background. */
  readonly positionX?: number | string;
  readonly positionY?: number | string;
  readonly halign?: 'left' | 'right' | 'center' | 'start' | 'end';
  readonly valign?: 'top' | 'bottom' | 'middle';
}

interface Item extends ItemColors {
  readonly id?: Id;
  readonly label?: string;
  readonly labelStyle?: DiagramStyle;
  readonly shortDesc?: ShortDesc;
  readonly categories?: readonly string[];
  readonly selectable?: 'auto' | 'off';
  readonly _itemData?: unknown;
  /** Set for rows of a data provider that have no template. */
  readonly _noTemplate?: boolean;
}

/** A node as the application defines it. Styles and classes with "Svg" in their names override those without it. */
export interface DiagramNodeOptions extends Item {
  readonly icon?: DiagramIcon;
  readonly backgroundStyle?: DiagramStyle;
  readonly backgroundSvgStyle?: DiagramStyle;
  readonly backgroundClassName?: string;
  readonly backgroundSvgClassName?: string;
  /** Style of the container while it's open. */
  readonly containerStyle?: DiagramStyle;
  readonly containerSvgStyle?: DiagramStyle;
  readonly containerClassName?: string;
  readonly containerSvgClassName?: string;
  /** Whether a container has a button to open and close it. */
  readonly showDisclosure?: 'on' | 'off';
  /** Icon in the overview, if it differs from the node's own icon. */
  readonly overview?: { readonly icon?: DiagramIcon };
  /** Child nodes, which make the node a container. */
  readonly nodes?: readonly DiagramNodeOptions[] | null;
  readonly _containerStyle?: CSSStyle;
}

export interface DiagramLinkOptions extends Item {
  readonly startNode?: Id;
  readonly endNode?: Id;
  readonly color?: string;
  readonly width?: number;
  readonly style?: LinkStroke;
  readonly svgStyle?: LinkStroke;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly startConnectorType?: string;
  readonly endConnectorType?: string;
  readonly _style?: LinkStroke;
  /** Additional width of the area that responds to the pointer, in pixels. */
  readonly _hitDetectionOffset?: number;
  /** Links that a promoted link represents. */
  readonly _links?: readonly DiagramLinkOptions[];
}

/** Zoom 0 shows the whole content. Without a center, the middle of the content is used. */
export interface PanZoomState {
  readonly zoom?: number | undefined;
  readonly centerX?: number | null | undefined;
  readonly centerY?: number | null | undefined;
}

export interface DiagramStyleDefaults {
  animationDuration?: number | string;
  hoverBehaviorDelay?: number | string;
  /** Opacity of items that aren't highlighted. */
  _highlightAlpha?: number;
  _overviewStyles?: {
    readonly overview?: { readonly backgroundColor?: string; readonly padding?: string };
    readonly overviewContent?: { readonly padding?: string };
    readonly viewport?: { readonly backgroundColor?: string; readonly borderColor?: string };
    readonly node?: { readonly shape?: string; readonly svgStyle?: Css; readonly svgClassName?: string };
  };
  nodeDefaults?: DiagramNodeOptions;
  linkDefaults?: DiagramLinkOptions;
  /** Defaults for links that represent several others, whose ends are hidden in closed containers. */
  promotedLink?: DiagramLinkOptions;
}

/** Positions nodes and links. An asynchronous layout returns a promise. */
export type DiagramLayout = (context: DiagramLayoutContext) => unknown;

export interface DiagramOptions extends BaseOptions {
  skin?: string;
  layout?: DiagramLayout | null;
  /** Provides nodes and links level by level. If it isn't set, `nodes` and `links` are used. */
  data?: DiagramDataSource<DiagramNodeOptions, DiagramLinkOptions> | null;
  /** The rows of `nodeData` and `linkData` are already converted to `nodes` and `links`. */
  nodeData?: DataProvider | null;
  linkData?: DataProvider | null;
  /** Containers that are open. */
  expanded?: KeySet | 'all' | null;
  nodeContent?: ItemRenderers;
  linkContent?: Pick<ItemRenderers, 'renderer' | 'hoverRenderer' | 'selectionRenderer' | 'focusRenderer'>;
  tooltip?: { readonly renderer?: ItemRenderer | null };
  nodes?: readonly DiagramNodeOptions[];
  links?: readonly DiagramLinkOptions[];
  emptyText?: string;
  selectionMode?: 'none' | 'single' | 'multiple';
  maxZoom?: number;
  /** 0 means the zoom that shows the whole content. */
  minZoom?: number;
  panDirection?: PanDirection;
  highlightMatch?: 'any' | 'all';
  nodeHighlightMode?: 'node' | 'nodeAndIncomingLinks' | 'nodeAndOutgoingLinks' | 'nodeAndLinks';
  linkHighlightMode?: 'link' | 'linkAndNodes';
  hoverBehavior?: 'none' | 'dim';
  panning?: string;
  zooming?: string;
  panZoomState?: PanZoomState;
  overview?: {
    readonly rendered?: 'on' | 'off';
    readonly fitArea?: 'content' | 'canvas';
    readonly preserveAspectRatio?: 'meet' | 'none';
    readonly halign?: 'start' | 'end' | 'left' | 'right' | 'center';
    readonly valign?: 'top' | 'middle' | 'bottom';
  };
  touchResponse?: 'auto' | 'touchStart';
  promotedLinkBehavior?: 'none' | 'lazy' | 'full';
  styleDefaults?: DiagramStyleDefaults;
  _statusMessageStyle?: CSSStyle;
  _resources?: { readonly expand?: ButtonIcon; readonly collapse?: ButtonIcon };
  _contextHandler?: ContextHandler;
  /** Removes the template content of an item. The default type is "node". */
  _cleanTemplate?: (id: Id, type?: DataContext['type']) => void;
  _fetchDataHandler?: FetchChildren;
}

/** Returns the style of the link that is shown while the user drags from a port. */
export type LinkStyler = (context: {
  readonly dataContext: DataContext;
  readonly portElement: Element | undefined;
}) => Pick<DiagramLinkOptions, 'svgStyle' | 'svgClassName'> | null | undefined;
