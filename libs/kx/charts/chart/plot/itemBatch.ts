import type { Container } from '../../../plx/scene/container.ts';
import { Path } from '../../../plx/shapes/path.ts';
import type { Chart } from '../chart.ts';

/** Maximum number of items that are fast enough to draw one by one. */
const MAX_SEPARATE_ITEMS = 100;

/** Whether items are drawn without their own shapes, because there are many and the chart is moving. */
export const shouldBatch = (chart: Chart, count: number): boolean => chart.isMoving && count > MAX_SEPARATE_ITEMS;

/**
 * Draws items while their chart moves, when users can't point at them. Each run of items with the same look becomes one
 * path. At the end of the movement, all items are drawn normally again.
 */
export class ItemBatch {
  readonly #chart: Chart;
  readonly #container: Container;
  #look: readonly unknown[] = [];
  #outlines: string[] = [];
  #paint: ((path: Path) => void) | undefined;

  constructor(chart: Chart, container: Container) {
    this.#chart = chart;
    this.#container = container;
  }

  /** `look` contains the values that `paint` depends on. Items with equal values share a path. */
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
