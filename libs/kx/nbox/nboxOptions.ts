import type { BaseOptions, Id } from '../plx/component/contract.ts';
import type { ShortDesc } from '../plx/scene/displayable.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';

type Style = CSSStyle | string | Readonly<Record<string, string | number | null | undefined>>;

interface Styled {
  readonly style?: Style;
  readonly svgStyle?: Style;
  readonly className?: string;
  readonly svgClassName?: string;
}

export interface NBoxMarker extends Styled {
  readonly shape?: string;
  /** Image to show instead of a shape. */
  readonly source?: string;
  readonly width?: number;
  readonly height?: number;
  readonly color?: string;
  readonly pattern?: string;
  readonly borderColor?: string;
  readonly borderWidth?: number;
  readonly borderRadius?: string;
}

export interface NBoxIcon extends NBoxMarker {
  /** Initials of a person without an image. */
  readonly initials?: string;
  /** Name of the color behind the initials. */
  readonly background?: string;
  /** Side length of the pattern that style sheets can add to the background. */
  readonly backgroundSize?: number;
  /** Minimum side length of the icon, including its padding. `width` and `height` override it. */
  readonly preferredSize?: number;
  readonly preferredSizeTouch?: number;
  /** For nodes without labels. */
  readonly preferredSizeNoLabel?: number | string;
  /** Padding on each side of an image or of initials, as a fraction of the side length. */
  readonly sourcePaddingRatio?: number;
  /** Padding on each side of a shape, as a fraction of the side length. */
  readonly shapePaddingRatio?: number;
}

export interface NBoxNodeOptions extends Styled {
  readonly id?: Id;
  readonly row: string;
  readonly column: string;
  readonly label?: string;
  readonly secondaryLabel?: string;
  readonly color?: string;
  readonly indicatorColor?: string;
  readonly indicatorIcon?: NBoxMarker | null;
  readonly icon?: NBoxIcon | null;
  readonly categories?: readonly string[];
  readonly groupCategory?: string;
  readonly _groupCategories?: readonly string[];
  /** Position in the whole grid, from 0 to 1. Default: the middle of the cell. */
  readonly xPercentage?: number;
  readonly yPercentage?: number;
  readonly shortDesc?: ShortDesc;
  readonly _itemData?: unknown;
}

export interface NBoxBand {
  readonly id: string;
  readonly label?: string;
}

export interface NBoxCellOptions extends Styled {
  readonly row: string;
  readonly column: string;
  readonly label?: string;
  readonly labelHalign?: 'start' | 'center' | 'end';
  readonly showCount?: 'on' | 'off' | 'auto';
}

export type GroupAttribute =
  'color' | 'indicatorColor' | 'indicatorIconShape' | 'indicatorIconColor' | 'indicatorIconPattern';

export interface NBoxLayoutValues {
  readonly componentGap: number;
  readonly titleGap: number;
  readonly titleComponentGap: number;
  readonly cellGap: number;
  readonly cellInnerPadding: number;
  readonly cellLabelGap: number;
  readonly minimumCellSize: number;
  readonly gridGap: number;
  readonly nodeIndicatorGap: number;
  readonly nodeSwatchSize: number;
  readonly nodeSingleLabelGap: number;
  readonly nodeDualLabelGap: number;
  readonly nodeInterLabelGap: number;
  readonly nodeStartLabelGap: number;
  /** Gap before the label of a node that has neither an indicator nor an icon. */
  readonly nodeLabelOnlyStartLabelGap: number;
  readonly nodeEndLabelGap: number;
  readonly maximumLabelWidth: number;
  readonly drawerHeaderHeight: number;
  readonly drawerStartGap: number;
  readonly drawerLabelGap: number;
  readonly drawerButtonGap: number;
  readonly drawerCountHorizontalGap: number;
  readonly drawerCountVerticalGap: number;
}

export interface NBoxStyles {
  readonly animationDuration?: number | string;
  readonly columnsTitleStyle?: CSSStyle;
  readonly rowsTitleStyle?: CSSStyle;
  readonly columnLabelStyle?: CSSStyle;
  readonly rowLabelStyle?: CSSStyle;
  readonly hoverBehaviorDelay?: number | string;
  readonly cellDefaults?: {
    readonly backgroundColor?: string;
    readonly maximizedBackgroundColor?: string;
    /** In the format of a computed `box-shadow`. */
    readonly _panelShadow?: string;
    readonly borderRadius?: number;
    readonly labelStyle?: CSSStyle;
    readonly countLabelStyle?: CSSStyle;
    readonly bodyCountLabelStyle?: CSSStyle;
    readonly showCount?: 'on' | 'off' | 'auto';
  };
  readonly nodeDefaults?: {
    readonly color?: string;
    readonly indicatorColor?: string;
    readonly borderColor?: string;
    readonly borderWidth?: number;
    readonly borderRadius?: number;
    readonly hoverColor?: string;
    readonly selectionColor?: string;
    readonly alphaFade?: number;
    readonly labelStyle?: CSSStyle;
    readonly secondaryLabelStyle?: CSSStyle;
    readonly categoryLabelStyle?: CSSStyle;
    readonly indicatorIconDefaults?: NBoxMarker;
    readonly iconDefaults?: NBoxIcon;
  };
  readonly drawerDefaults?: {
    readonly background?: string;
    readonly borderColor?: string;
    readonly borderRadius?: number;
    readonly countBorderRadius?: number;
    readonly labelStyle?: CSSStyle;
    readonly countLabelStyle?: CSSStyle;
  };
}

export interface NBoxOptions extends BaseOptions {
  skin?: string;
  /** Ordered from the bottom to the top. */
  rows?: readonly NBoxBand[];
  columns?: readonly NBoxBand[];
  cells?: readonly NBoxCellOptions[];
  nodes?: readonly NBoxNodeOptions[];
  rowsTitle?: string;
  columnsTitle?: string;
  cellContent?: 'auto' | 'counts';
  cellMaximize?: 'on' | 'off';
  maximizedRow?: string | null;
  maximizedColumn?: string | null;
  groupBehavior?: 'none' | 'withinCell' | 'acrossCells';
  groupAttributes?: readonly GroupAttribute[];
  otherThreshold?: number;
  otherColor?: string;
  _groupLabels?: Readonly<Record<string, string>>;
  /** The group that is open. */
  _drawer?: { readonly id: string } | null;
  selectionMode?: 'none' | 'single' | 'multiple';
  highlightMatch?: 'any' | 'all';
  hoverBehavior?: string;
  labelTruncation?: 'on' | 'ifRequired';
  touchResponse?: 'auto' | 'touchStart';
  /** Replaces the grid if there are no nodes because they failed to load. */
  emptyText?: string;
  styleDefaults?: NBoxStyles;
  __layout?: NBoxLayoutValues;
  _statusMessageStyle?: CSSStyle;
}
