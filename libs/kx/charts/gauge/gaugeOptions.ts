import type { BaseOptions } from '../../plx/component/contract.ts';
import type { Scaling, StyleOption } from '../axis/axisOptions.ts';

type Rendered = 'on' | 'off' | 'auto';

/** Part of the range, from the previous threshold's `max` to its own. The last one extends to the end of the range. */
export interface GaugeThreshold {
  readonly max?: number | null;
  readonly color?: string | null;
  readonly borderColor?: string | null;
  readonly shortDesc?: string | null;
}

export interface GaugeReferenceLine {
  readonly value: number;
  readonly color?: string | null;
  readonly lineWidth?: number | null;
  readonly lineStyle?: 'solid' | 'dashed' | 'dotted' | null;
}

export interface GaugeLabel {
  readonly text?: string;
  readonly style?: StyleOption;
  readonly position?: 'auto' | 'center' | 'start';
}

export type MetricLabelPosition =
  'auto' | 'center' | 'insideIndicatorEdge' | 'outsideIndicatorEdge' | 'outsidePlotArea' | 'withLabel';

/** How the gauge displays the value as text. */
export interface MetricLabel {
  readonly rendered?: Rendered;
  readonly scaling?: Scaling;
  readonly style?: StyleOption;
  /** "percent" shows the share of the range that the value fills. */
  readonly textType?: 'number' | 'percent';
  readonly position?: MetricLabelPosition;
}

export interface GaugeOptions extends BaseOptions {
  skin?: string;
  orientation?: 'horizontal' | 'vertical' | 'circular';
  min?: number;
  max?: number;
  value?: number | null;
  /** Undefined if the user can set any value. */
  step?: number;
  thresholds?: readonly GaugeThreshold[];
  color?: string;
  borderColor?: string;
  visualEffects?: 'auto' | 'none';
  emptyText?: string;
  /** Can also be the text of an attribute, where "false" means false. */
  readOnly?: boolean | string;
  /** Elements use this name for `readOnly`. */
  readonly?: boolean | string;
  metricLabel?: MetricLabel;
  label?: GaugeLabel;
  /** Alternative name of `label`. */
  title?: GaugeLabel;
  shortDesc?: string;
  tooltip?: { readonly renderer?: ((context: object) => unknown) | null };
  className?: string;
  style?: StyleOption;
  svgClassName?: string;
  svgStyle?: StyleOption;
  _selectingCursor?: boolean;
  _statusMessageStyle?: StyleOption;
  _thresholdColors?: readonly string[];
  __layout?: { readonly outerGap: number; readonly labelGap: number };
}

export interface StatusMeterOptions extends GaugeOptions {
  /** In degrees, counterclockwise from three o'clock. */
  startAngle?: number;
  /** In degrees, clockwise. Counterclockwise in right-to-left languages. */
  angleExtent?: number;
  /** As a share of the outer radius. */
  innerRadius?: number;
  /** Thickness of the indicator, relative to the plot area. */
  indicatorSize?: number;
  /**
   * "all" shows all thresholds behind the indicator. "onIndicator" shows only the current one, as the color of the
   * indicator.
   */
  thresholdDisplay?: 'onIndicator' | 'all' | 'currentOnly';
  plotArea?: {
    readonly rendered?: Rendered;
    readonly color?: string;
    readonly borderColor?: string;
    readonly borderRadius?: string;
    readonly className?: string;
    readonly style?: StyleOption;
    readonly svgClassName?: string;
    readonly svgStyle?: StyleOption;
  };
  borderRadius?: string;
  referenceLines?: readonly GaugeReferenceLine[];
  /** Renders content in the hole of a ring. */
  center?: { readonly renderer?: ((context: object) => unknown) | null };
}
