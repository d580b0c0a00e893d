/*
 * Describes the options a treemap accepts, as types alone, so nothing here exists at run time.
 * Settings for the whole view sit at the top, `nodeDefaults` holds values shared by the nodes, and
 * a node can carry its own options and nest children through `nodes`. Header colours and the label
 * styles for hover, selection and drilling can be given only in the defaults, since a node's own
 * `header` has the narrower type.
 */
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { NodeStyle, OnOff, RendererHolder, TreeNodeOptions, TreeViewOptions } from '../treeOptions.ts';

export type LabelDisplay = 'header' | 'node' | 'off';
export type LabelHalign = 'start' | 'center' | 'end';

export interface HeaderOptions {
  readonly isolate?: OnOff | 'auto';
  readonly labelHalign?: LabelHalign;
  readonly labelStyle?: NodeStyle;
  readonly useNodeColor?: OnOff;
}

export interface TreemapNodeOptions extends TreeNodeOptions {
  readonly groupLabelDisplay?: LabelDisplay;
  readonly labelDisplay?: LabelDisplay;
  readonly labelHalign?: LabelHalign;
  readonly labelValign?: 'top' | 'center' | 'bottom';
  readonly header?: HeaderOptions;
  readonly nodes?: readonly TreemapNodeOptions[];
}

export interface HeaderDefaults extends HeaderOptions {
  readonly backgroundColor?: string;
  readonly borderColor?: string;
  readonly hoverBackgroundColor?: string;
  readonly hoverOuterColor?: string;
  readonly hoverInnerColor?: string;
  readonly selectedBackgroundColor?: string;
  readonly selectedInnerColor?: string;
  readonly selectedOuterColor?: string;
  readonly _labelStyle?: CSSStyle;
  readonly _hoverLabelStyle?: CSSStyle;
  readonly _selectedLabelStyle?: CSSStyle;
  readonly _drillableLabelStyle?: CSSStyle;
  readonly _drillableHoverLabelStyle?: CSSStyle;
  readonly _drillableSelectedLabelStyle?: CSSStyle;
}

/**
 * The match is case-sensitive: `_hoverLabelStyle` ends in `LabelStyle` and is included, while
 * `_labelStyle` has a small l and is not. A new style field that follows the pattern joins the
 * union by itself.
 */
export type HeaderStyleKey = 'labelStyle' | Extract<keyof HeaderDefaults, `_${string}LabelStyle`>;

export interface TreemapOptions extends TreeViewOptions<TreemapNodeOptions> {
  layout?: 'squarified' | 'sliceAndDiceHorizontal' | 'sliceAndDiceVertical';
  groupGaps?: 'outer' | 'all' | 'none';
  /** Narrow gaps between the nodes, or borders that look raised. */
  nodeSeparators?: 'gaps' | 'bevels';
  /** Node that is displayed alone. */
  isolatedNode?: unknown;
  nodeContent?: RendererHolder;
  nodeDefaults?: TreeViewOptions['nodeDefaults'] &
    Pick<TreemapNodeOptions, 'groupLabelDisplay' | 'labelDisplay' | 'labelHalign' | 'labelValign'> & {
      readonly hoverColor?: string;
      readonly selectedInnerColor?: string;
      readonly selectedOuterColor?: string;
      readonly header?: HeaderDefaults;
    };
}
