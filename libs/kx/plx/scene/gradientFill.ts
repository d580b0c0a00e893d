export type GradientBounds = readonly [x: number, y: number, width: number, height: number];

const isSame = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((item, index) => item === other[index]);

/**
 * Colors with their opacities and their positions from 0 to 1. Without positions, they are evenly spaced. Without
 * bounds, the gradient covers the box of each shape that uses it.
 */
export class GradientFill {
  readonly #colors: readonly string[];
  readonly #alphas: readonly (number | undefined)[];
  readonly #stops: readonly number[];
  readonly #bounds: GradientBounds | undefined;

  constructor(
    colors: readonly string[],
    alphas?: readonly (number | undefined)[],
    stops?: readonly number[],
    bounds?: GradientBounds,
  ) {
    this.#colors = colors;
    this.#alphas = alphas ?? [];
    this.#stops = stops ?? colors.map((_, index) => index / Math.max(1, colors.length - 1));
    this.#bounds = bounds?.some((side) => side !== 0) ? bounds : undefined;
  }

  getColors(): readonly string[] {
    return this.#colors;
  }

  getAlphas(): readonly (number | undefined)[] {
    return this.#alphas;
  }

  getStops(): readonly number[] {
    return this.#stops;
  }

  getBounds(): GradientBounds | undefined {
    return this.#bounds;
  }

  equals(other: unknown): boolean {
    return (
      other instanceof GradientFill &&
      isSame(this.#colors, other.#colors) &&
      isSame(this.#alphas, other.#alphas) &&
      isSame(this.#stops, other.#stops) &&
      isSame(this.#bounds ?? [], other.#bounds ?? [])
    );
  }
}

/** The angle is in degrees, counterclockwise: 0 goes from left to right, 90 from bottom to top. */
export class LinearGradientFill extends GradientFill {
  readonly #angle: number;

  constructor(
    angle: number | undefined,
    colors: readonly string[],
    alphas?: readonly (number | undefined)[],
    stops?: readonly number[],
    bounds?: GradientBounds,
  ) {
    super(colors, alphas, stops, bounds);
    const degrees = angle || 0;
    this.#angle = Math.abs(degrees) > 360 ? degrees % 360 : degrees;
  }

  getAngle(): number {
    return this.#angle;
  }

  override equals(other: unknown): boolean {
    return other instanceof LinearGradientFill && this.#angle === other.#angle && super.equals(other);
  }
}
