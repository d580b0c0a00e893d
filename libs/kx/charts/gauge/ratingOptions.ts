import type { StyleOption } from '../axis/axisOptions.ts';
import type { GaugeOptions } from './gaugeOptions.ts';

/** Look of a shape that is selected, not selected, under the pointer, or selected by the user. */
export interface RatingState {
  /** Type of marker. "dot" is a small circle in the center. */
  readonly shape?: string;
  readonly color?: string;
  readonly borderColor?: string;
  /** URL of an image that replaces the marker. */
  readonly source?: string;
  readonly className?: string;
  readonly style?: StyleOption;
  readonly svgClassName?: string;
  readonly svgStyle?: StyleOption;
}

export interface RatingOptions extends GaugeOptions {
  orientation?: 'horizontal' | 'vertical';
  selectedState?: RatingState;
  unselectedState?: RatingState;
  hoverState?: RatingState;
  changedState?: RatingState;
  /** True if the user has set the value. */
  changed?: boolean;
  disabled?: boolean;
  /** "fit" leaves a small gap around the shapes. */
  size?: string;
  preserveAspectRatio?: 'none' | 'meet';
}
