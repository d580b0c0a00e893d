/*
 * Declares the options of the chart and its items. Names with an underscore are set in the chart's
 * defaults.
 */
import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { OnOff } from '../axis/axisOptions.ts';

/**
 * getDirections reads these by their parts: "bottom" fills upwards, and "End" starts at the right,
 * or at the left on right-to-left pages.
 */
export type LayoutOrigin = 'topStart' | 'topEnd' | 'bottomStart' | 'bottomEnd';

export interface PictoChartItemOptions {
  readonly id?: Id;
  readonly name?: string;
  /** Number of pictograms that represent the item. */
  readonly count?: number;
  /**
   * Falls back to _defaultColor of the chart.
   */
  readonly color?: string;
  /** "none" leaves the space empty. */
  readonly shape?: string;
  /**
   * If set, the item is drawn with images instead of shapes.
   */
  readonly source?: string;
  readonly sourceSelected?: string;
  readonly sourceHover?: string;
  readonly sourceHoverSelected?: string;
  /**
   * If missing, the name serves as the only category.
   */
  readonly categories?: readonly string[];
  readonly drilling?: OnOff | 'inherit';
  readonly shortDesc?: string;
}

export interface PictoChartOptions extends BaseOptions {
  skin?: string;
  items?: readonly PictoChartItemOptions[];
  emptyText?: string;
  drilling?: OnOff;
  highlightMatch?: 'any' | 'all';
  hoverBehavior?: string;
  hoverBehaviorDelay?: number | string;
  layout?: 'horizontal' | 'vertical';
  layoutOrigin?: LayoutOrigin;
  selectionMode?: 'none' | 'single' | 'multiple';
  _defaultColor?: string;
  _noneShapeColor?: string;
  _defaultSize?: number;
  _defaultShape?: string;
  /**
   * Gap between pictograms as a share of their size, so it shrinks along with them.
   */
  _gapRatio?: number;
  _statusMessageStyle?: CSSStyle;
}
