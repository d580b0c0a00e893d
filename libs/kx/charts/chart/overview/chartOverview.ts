import type { Id } from '../../../plx/component/contract.ts';
import { Overview } from '../../../plx/overview/overview.ts';
import type { Chart } from '../chart.ts';
import { getOverviewContent } from './overviewContent.ts';

/** A small copy of the whole chart, with a window that marks the visible range. */
export class ChartOverview extends Overview {
  readonly #chart: Chart;
  #content: Chart | undefined;

  constructor(chart: Chart) {
    super(chart.getCtx(), chart.processEvent);
    this.#chart = chart;
  }

  override select(selection: readonly Id[]): void {
    this.#content?.select(selection);
  }

  /** Adds the small chart below the panels that dim everything outside the window. */
  protected override renderData(width: number, height: number): void {
    super.renderData(width, height);
    const content = this.#chart.__createSmallChart();
    // The main chart already provides its content, so the copy is hidden from screen readers and the mouse.
    content.setMouseEnabled(false);
    content.setAriaProperty('hidden', true, true);
    this.addChildAt(content, 1);
    content.render(getOverviewContent(this.#chart.getOptions()), width, height);
    this.#content = content;
  }
}
