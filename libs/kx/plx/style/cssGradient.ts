import { ColorUtils } from './colorUtils.ts';

/** Color stops of a gradient, in three parallel lists. */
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

  /** Positions of the stops, from 0 to 1. */
  getRatios(): readonly number[] {
    return this.#ratios;
  }

  setRatios(ratios: readonly number[]): void {
    this.#ratios = ratios;
  }
}

/**
 * The angle defines where the gradient starts, in degrees: 0 is the left, 90 the bottom. CSS angles are different:
 * `toString` converts them.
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
