/**
 * Describes the line around a shape as a value that can't change: color, opacity, width, dashes,
 * and how corners and ends are drawn. Nothing here touches the page. A different look needs a new
 * `Stroke`, and `equals` tells whether two of them look the same.
 */
export interface DashProps {
  readonly dashArray?: string;
  readonly dashOffset?: number | string;
}

export interface LineProps {
  readonly lineJoin?: string;
  readonly lineCap?: string;
  readonly miterLimit?: number;
}

/** Line around a shape. With a fixed width, it doesn't get wider when the shape is scaled. */
export class Stroke {
  readonly #color: string | undefined;
  readonly #alpha: number;
  readonly #width: number;
  readonly #isFixedWidth: boolean;
  readonly #dash: DashProps | undefined;
  readonly #line: LineProps | undefined;

  constructor(
    color: string | undefined,
    alpha = 1,
    width?: number,
    isFixedWidth = false,
    dash?: DashProps,
    line?: LineProps,
  ) {
    this.#color = color;
    this.#alpha = alpha;
    // Only a missing width or NaN becomes 1. A width of 0 is kept.
    this.#width = width === undefined || Number.isNaN(width) ? 1 : width;
    this.#isFixedWidth = isFixedWidth;
    this.#dash = dash;
    this.#line = line;
  }

  /** Returns undefined for solid lines. */
  static getDefaultDashProps(lineStyle: string | undefined, width: number): DashProps | undefined {
    // Dashes grow with the line but have a minimum. Dashed: width 2.5 is rounded up to 3 and gives
    // "6", width 4 gives "8". Dotted: width 1 gives "2".
    const roundedWidth = Math.ceil(width);
    if (lineStyle === 'dashed') return { dashArray: String(Math.max(6, 2 * roundedWidth)) };
    return lineStyle === 'dotted' ? { dashArray: String(Math.max(2, roundedWidth)) } : undefined;
  }

  getColor(): string | undefined {
    return this.#color;
  }

  getAlpha(): number {
    return this.#alpha;
  }

  getWidth(): number {
    return this.#width;
  }

  isFixedWidth(): boolean {
    return this.#isFixedWidth;
  }

  getDashProps(): DashProps | undefined {
    return this.#dash;
  }

  getLineProps(): LineProps | undefined {
    return this.#line;
  }

  /**
   * Compares dash and line properties by content, so separately created objects can be equal.
   * Colors are compared as text.
   */
  equals(other: Stroke | undefined): boolean {
    return (
      !!other &&
      this.#color === other.#color &&
      this.#alpha === other.#alpha &&
      this.#width === other.#width &&
      this.#isFixedWidth === other.#isFixedWidth &&
      this.#dash?.dashArray === other.#dash?.dashArray &&
      this.#dash?.dashOffset === other.#dash?.dashOffset &&
      this.#line?.lineJoin === other.#line?.lineJoin &&
      this.#line?.lineCap === other.#line?.lineCap &&
      this.#line?.miterLimit === other.#line?.miterLimit
    );
  }
}
