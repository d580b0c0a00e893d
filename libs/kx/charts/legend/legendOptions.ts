import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { OnOff, StyleOption } from '../axis/axisOptions.ts';

export type Alignment = 'start' | 'center' | 'end';

export interface LegendItem {
  /** Category that the item hides, shows and highlights. Defaults to the text. */
  readonly id?: Id;
  readonly text?: string;
  readonly type?: string;
  readonly symbolType?: string;
  readonly markerShape?: string;
  readonly color?: string;
  readonly markerColor?: string;
  readonly lineWidth?: number;
  readonly lineStyle?: string;
  readonly pattern?: string;
  readonly borderColor?: string;
  readonly _borderWidth?: number;
  readonly style?: StyleOption;
  readonly svgStyle?: StyleOption;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly markerStyle?: StyleOption;
  readonly markerSvgStyle?: StyleOption;
  readonly markerClassName?: string;
  readonly markerSvgClassName?: string;
  /** URL of the image, if the type is "image". */
  readonly source?: string;
  readonly shortDesc?: string;
  readonly drilling?: OnOff | 'inherit';
  /** Styles of the two boxes of a box plot. */
  readonly _boxPlot?: {
    readonly q2Color?: string;
    readonly q3Color?: string;
    readonly q2Style?: StyleOption;
    readonly q3Style?: StyleOption;
  };
  /** Updated when the category is hidden or shown. */
  categoryVisibility?: 'hidden' | 'visible';
  readonly _getDataContext?: () => unknown;
}

export interface LegendSection {
  readonly title?: string;
  readonly titleStyle?: StyleOption;
  readonly titleHalign?: Alignment;
  readonly collapsible?: OnOff | boolean;
  /** Updated in place when the user expands or collapses the section. */
  expanded?: OnOff | boolean;
  readonly sections?: readonly LegendSection[];
  readonly items?: readonly LegendItem[];
}

export interface LegendGaps {
  readonly outerGapWidth: number;
  readonly outerGapHeight: number;
  readonly titleGapWidth: number;
  readonly titleGapHeight: number;
  readonly symbolGapWidth: number;
  readonly symbolGapHeight: number;
  readonly rowGap: number;
  readonly columnGap: number;
  readonly sectionGapHeight: number;
  readonly sectionGapWidth: number;
}

export interface LegendOptions extends BaseOptions {
  skin?: string;
  title?: string;
  titleStyle?: StyleOption;
  sections?: readonly LegendSection[];
  orientation?: string;
  position?: string;
  backgroundColor?: string;
  borderColor?: string;
  textStyle?: StyleOption;
  _sectionTitleStyle?: CSSStyle;
  titleHalign?: Alignment;
  hideAndShowBehavior?: string;
  hoverBehavior?: string;
  hoverBehaviorDelay?: number | string;
  highlightMatch?: 'any' | 'all';
  scrolling?: 'asNeeded' | 'off';
  halign?: Alignment;
  hAlign?: Alignment;
  valign?: 'top' | 'middle' | 'bottom';
  vAlign?: 'top' | 'middle' | 'bottom';
  drilling?: OnOff;
  symbolWidth?: number | string;
  symbolHeight?: number | string;
  layout?: LegendGaps;
  _color?: string;
  _markerShape?: string;
  _lineWidth?: number;
  /** Set by each render. True if the legend is higher than its space. */
  _isScrollingLegend?: boolean;
}
