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

/** By its name, or with a pattern of its own. */
export type LinkStroke = string | (Css & { readonly _type?: string });

interface ItemColors {
  readonly hoverInnerColor?: string;
  readonly hoverOuterColor?: string;
  readonly selectionColor?: string;
}

/** A marker, or a picture where there is a source. */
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
  /** Where it stands on the background of its node. */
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
  /** Set for rows of a data provider that no template describes. */
  readonly _noTemplate?: boolean;
}

/** A node, as the application gives it. Where a style or class has a twin with "Svg" in its name, that one wins. */
export interface DiagramNodeOptions extends Item {
  readonly icon?: DiagramIcon;
  readonly backgroundStyle?: DiagramStyle;
  readonly backgroundSvgStyle?: DiagramStyle;
  readonly backgroundClassName?: string;
  readonly backgroundSvgClassName?: string;
  /** Of a container that is open. */
  readonly containerStyle?: DiagramStyle;
  readonly containerSvgStyle?: DiagramStyle;
  readonly containerClassName?: string;
  readonly containerSvgClassName?: string;
  /** Whether a container has a button that opens and closes it. */
  readonly showDisclosure?: 'on' | 'off';
  /** How the node looks in the overview, where that is not its own way. */
  readonly overview?: { readonly icon?: DiagramIcon };
  /** With nodes inside it is a container. */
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
  /** How much wider than the line is what answers to the pointer. */
  readonly _hitDetectionOffset?: number;
  /** What a promoted link stands for. */
  readonly _links?: readonly DiagramLinkOptions[];
}

/** Zoom 0 means that everything is shown. Without a centre the middle of the content is it. */
export interface PanZoomState {
  readonly zoom?: number | undefined;
  readonly centerX?: number | null | undefined;
  readonly centerY?: number | null | undefined;
}

export interface DiagramStyleDefaults {
  animationDuration?: number | string;
  hoverBehaviorDelay?: number | string;
  /** The opacity of what is not highlighted. */
  _highlightAlpha?: number;
  _overviewStyles?: {
    readonly overview?: { readonly backgroundColor?: string; readonly padding?: string };
    readonly overviewContent?: { readonly padding?: string };
    readonly viewport?: { readonly backgroundColor?: string; readonly borderColor?: string };
    readonly node?: { readonly shape?: string; readonly svgStyle?: Css; readonly svgClassName?: string };
  };
  nodeDefaults?: DiagramNodeOptions;
  linkDefaults?: DiagramLinkOptions;
  /** For links that stand for several, whose ends are hidden in containers that are closed. */
  promotedLink?: DiagramLinkOptions;
}

/** Places nodes and links. Where that takes a while, it returns a promise. */
export type DiagramLayout = (context: DiagramLayoutContext) => unknown;

export interface DiagramOptions extends BaseOptions {
  skin?: string;
  layout?: DiagramLayout | null;
  /** Where nodes and links come from, level by level. Else they are `nodes` and `links`. */
  data?: DiagramDataSource<DiagramNodeOptions, DiagramLinkOptions> | null;
  /** Their rows are `nodes` and `links` by now. */
  nodeData?: DataProvider | null;
  linkData?: DataProvider | null;
  /** The containers that are open. */
  expanded?: KeySet | 'all' | null;
  nodeContent?: ItemRenderers;
  linkContent?: Pick<ItemRenderers, 'renderer' | 'hoverRenderer' | 'selectionRenderer' | 'focusRenderer'>;
  tooltip?: { readonly renderer?: ItemRenderer | null };
  nodes?: readonly DiagramNodeOptions[];
  links?: readonly DiagramLinkOptions[];
  emptyText?: string;
  selectionMode?: 'none' | 'single' | 'multiple';
  maxZoom?: number;
  /** 0 stands for that at which everything can be seen. */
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
  /** Ends what a template shows of a node, or of another kind of item. */
  _cleanTemplate?: (id: Id, type?: DataContext['type']) => void;
  _fetchDataHandler?: FetchChildren;
}

/** What a drag from a port of a node shows: the look of the link that it would make. */
export type LinkStyler = (context: {
  readonly dataContext: DataContext;
  readonly portElement: Element | undefined;
}) => Pick<DiagramLinkOptions, 'svgStyle' | 'svgClassName'> | null | undefined;
