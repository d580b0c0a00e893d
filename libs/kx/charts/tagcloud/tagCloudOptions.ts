/*
 * Declares the options of a tag cloud and of its words. They are plain data: defaults, fallbacks
 * and precedence are applied by the code that reads them.
 */
import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { StyleOption } from '../axis/axisOptions.ts';

export interface TagCloudItemOptions {
  readonly id?: Id;
  readonly label?: string;
  /**
   * Determines the font size relative to the other items. A missing value counts as 0.
   */
  readonly value?: number;
  /** Defaults to the label. */
  readonly categories?: readonly string[];
  /**
   * Wins over the color of the common style, but loses to a color in the item's own style.
   */
  readonly color?: string;
  /**
   * If set, `style` is ignored as a whole; the two aren't merged.
   */
  readonly svgStyle?: StyleOption;
  readonly style?: StyleOption;
  readonly svgClassName?: string;
  readonly className?: string;
  /** Page that opens when the user clicks the word. */
  readonly url?: string;
  readonly shortDesc?: string;
}

export interface TagCloudOptions extends BaseOptions {
  skin?: string;
  items?: readonly TagCloudItemOptions[];
  emptyText?: string;
  hideAndShowBehavior?: string;
  highlightMatch?: 'any' | 'all';
  hoverBehavior?: string;
  layout?: 'rectangular' | 'cloud';
  selectionMode?: 'none' | 'single' | 'multiple';
  touchResponse?: 'auto' | 'touchStart';
  styleDefaults?: {
    animationDuration?: number | string;
    hoverBehaviorDelay?: number | string;
    _style?: CSSStyle;
    svgStyle?: StyleOption;
    style?: StyleOption;
  };
  _statusMessageStyle?: CSSStyle;
}
