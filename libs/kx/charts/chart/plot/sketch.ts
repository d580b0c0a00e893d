import type { Container } from '../../../plx/scene/container.ts';
import { Path } from '../../../plx/shapes/path.ts';
import type { Chart } from '../chart.ts';

/** Fewer are drawn fast enough one by one. */
const MANY = 100;

/** Whether so many items can do without a shape of their own, as long as the chart moves. */
export const isSketched = (chart: Chart, count: number): boolean => chart.isMoving && count > MANY;

/**
 * Draws items that nobody can point at while their chart moves: one path for each run of those that look alike. The picture in which
 * the movement ends has them all again.
 */
export class Sketch {
  readonly #chart: Chart;
  readonly #container: Container;
  #look: readonly unknown[] = [];
  #outlines: string[] = [];
  #paint: ((path: Path) => void) | undefined;

  constructor(chart: Chart, container: Container) {
    this.#chart = chart;
    this.#container = container;
  }

  /** `paint` gives a path what `look` tells of. */
  add(outline: string, look: readonly unknown[], paint: (path: Path) => void): void {
    if (look.some((part, index) => part !== this.#look[index])) this.end();
    this.#look = look;
    this.#paint ??= paint;
    this.#outlines.push(outline);
  }

  end(): void {
    if (this.#outlines.length === 0) return;
    const path = new Path(this.#chart.getCtx(), this.#outlines.join(''));
    this.#paint?.(path);
    this.#container.addChild(path);
    this.#paint = undefined;
    this.#outlines = [];
  }
}
