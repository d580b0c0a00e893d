/** What an effect can be told; each uses its own share. Times, lengths and angles are written as in a style sheet. */
export interface EffectOptions {
  readonly duration?: string;
  readonly delay?: string;
  readonly timingFunction?: string;
  /** With "all" the element stays as the effect leaves it. */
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
