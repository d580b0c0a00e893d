import type { Id } from '../../../plx/component/contract.ts';
import { Overview } from '../../../plx/overview/overview.ts';
import type { Chart } from '../chart.ts';
import { getOverviewContent } from './overviewContent.ts';

/** The chart once more, small and whole, with a window over the part that is on show. */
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

  /** The small chart lies under the panels, which dim what is not on show. */
  protected override renderData(width: number, height: number): void {
    super.renderData(width, height);
    const content = this.#chart.__createSmallChart();
    // What it shows, the chart itself tells, also to screen readers.
    content.setMouseEnabled(false);
    content.setAriaProperty('hidden', true, true);
    this.addChildAt(content, 1);
    content.render(getOverviewContent(this.#chart.getOptions()), width, height);
    this.#content = content;
  }
}
