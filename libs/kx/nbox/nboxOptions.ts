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
  /** A picture, instead of a shape. */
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
  /** Of a person without a picture. */
  readonly initials?: string;
  /** By name, the colour behind the initials. */
  readonly background?: string;
  /** The side of the pattern that style sheets can lay over the background. */
  readonly backgroundSize?: number;
  /** The side of the icon with its padding, where the names need less. An icon has it unless `width` and `height` say otherwise. */
  readonly preferredSize?: number;
  readonly preferredSizeTouch?: number;
  /** Where there are no names. */
  readonly preferredSizeNoLabel?: number | string;
  /** What stays free on each side of a picture or of initials, as a share of the whole. */
  readonly sourcePaddingRatio?: number;
  /** Of a shape. */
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
  /** Where it stands in the whole grid, from 0 to 1; by default in the middle of its cell. */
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
    /** As browsers compute `box-shadow`. */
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
  /** From the bottom. */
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
  /** In place of the grid, where there are no nodes because they could not be loaded. */
  emptyText?: string;
  styleDefaults?: NBoxStyles;
  __layout?: NBoxLayoutValues;
  _statusMessageStyle?: CSSStyle;
}
