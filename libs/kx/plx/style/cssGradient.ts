import { ColorUtils } from './colorUtils.ts';

/** Stops of a gradient: three lists side by side. */
export class CSSGradient {
  static readonly LINEAR = 0;
  static readonly RADIAL = 1;

  readonly type: number;
  #colors: readonly string[] = [];
  #alphas: readonly number[] = [];
  #ratios: readonly number[] = [];

  constructor(type: number) {
    this.type = type;
  }

  getColors(): readonly string[] {
    return this.#colors;
  }

  setColors(colors: readonly string[]): void {
    this.#colors = colors;
  }

  getAlphas(): readonly number[] {
    return this.#alphas;
  }

  setAlphas(alphas: readonly number[]): void {
    this.#alphas = alphas;
  }

  /** Places of the stops, from 0 to 1. */
  getRatios(): readonly number[] {
    return this.#ratios;
  }

  setRatios(ratios: readonly number[]): void {
    this.#ratios = ratios;
  }
}

/**
 * The angle tells where the gradient starts, in degrees: 0 starts at the left, 90 at the bottom. Style sheets count otherwise;
 * `toString` returns their form.
 */
export class CSSLinearGradient extends CSSGradient {
  static readonly LEFT = 0;
  static readonly BOTTOM_LEFT = 45;
  static readonly BOTTOM = 90;
  static readonly BOTTOM_RIGHT = 135;
  static readonly RIGHT = 180;
  static readonly TOP_RIGHT = 225;
  static readonly TOP = 270;
  static readonly TOP_LEFT = 315;

  #angle = CSSLinearGradient.LEFT;

  constructor() {
    super(CSSGradient.LINEAR);
  }

  getAngle(): number {
    return this.#angle;
  }

  setAngle(angle: number): void {
    this.#angle = angle;
  }

  override toString(): string {
    const stops = this.getColors().map((color, index) => {
      const alpha = this.getAlphas()[index] ?? 1;
      return `${alpha === 1 ? color : ColorUtils.setAlpha(color, alpha)} ${(this.getRatios()[index] ?? 0) * 100}%`;
    });
    return `linear-gradient(${[`${90 - this.#angle}deg`, ...stops].join(', ')})`;
  }
}
