import type { BaseOptions } from '../../plx/component/contract.ts';
import type { Scaling, StyleOption } from '../axis/axisOptions.ts';

type Rendered = 'on' | 'off' | 'auto';

/** A part of the range. It reaches from the threshold below it up to its own `max`, the last one to the end of the range. */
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

/** How the value stands in the gauge. */
export interface MetricLabel {
  readonly rendered?: Rendered;
  readonly scaling?: Scaling;
  readonly style?: StyleOption;
  /** "percent" tells how much of the range the value fills. */
  readonly textType?: 'number' | 'percent';
  readonly position?: MetricLabelPosition;
}

export interface GaugeOptions extends BaseOptions {
  skin?: string;
  orientation?: 'horizontal' | 'vertical' | 'circular';
  min?: number;
  max?: number;
  value?: number | null;
  /** Without one the user can set any value. */
  step?: number;
  thresholds?: readonly GaugeThreshold[];
  color?: string;
  borderColor?: string;
  visualEffects?: 'auto' | 'none';
  emptyText?: string;
  /** Also as the text of an attribute, where "false" means what it says. */
  readOnly?: boolean | string;
  /** How elements spell it. */
  readonly?: boolean | string;
  metricLabel?: MetricLabel;
  label?: GaugeLabel;
  /** Another name for the label. */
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
  /** In degrees against the clock, from three o'clock. */
  startAngle?: number;
  /** In degrees with the clock, against it where reading goes from right to left. */
  angleExtent?: number;
  /** As a part of the outer one. */
  innerRadius?: number;
  /** How thick the indicator is, measured by the plot area. */
  indicatorSize?: number;
  /** "all" shows the thresholds behind the indicator, "onIndicator" by its colour alone. */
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
  /** Draws into the hole of a ring. */
  center?: { readonly renderer?: ((context: object) => unknown) | null };
}
