import type { StyleOption } from '../axis/axisOptions.ts';
import type { GaugeOptions } from './gaugeOptions.ts';

/** How a shape looks that is selected, not selected, under the pointer, or selected by the user just now. */
export interface RatingState {
  /** A kind of marker; "dot" is a small circle in the middle. */
  readonly shape?: string;
  readonly color?: string;
  readonly borderColor?: string;
  /** The address of a picture in place of a marker. */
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
  /** Whether the user has set the value. */
  changed?: boolean;
  disabled?: boolean;
  /** "fit" leaves a little room around the shapes. */
  size?: string;
  preserveAspectRatio?: 'none' | 'meet';
}
