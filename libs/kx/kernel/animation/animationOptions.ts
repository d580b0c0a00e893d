/**
 * Options of all effects. Each effect uses only some of them. Times, lengths and angles are written as in a style
 * sheet.
 */
export interface EffectOptions {
  readonly duration?: string;
  readonly delay?: string;
  readonly timingFunction?: string;
  /** With "all", the element keeps the styles from the end of the effect. */
  readonly persist?: string;
  readonly direction?: string;
  readonly axis?: string;
  readonly transformOrigin?: string;
  readonly offsetX?: string;
  readonly offsetY?: string;
  readonly startMaxHeight?: string;
  readonly endMaxHeight?: string;
  readonly startMaxWidth?: string;
  readonly endMaxWidth?: string;
  readonly overflow?: string;
  readonly diameter?: string | number;
  readonly color?: string;
  readonly startOpacity?: string | number;
  readonly endOpacity?: string | number;
  readonly flipTarget?: string;
  readonly startAngle?: string;
  readonly endAngle?: string;
  readonly perspective?: string;
  readonly backfaceVisibility?: string;
}
