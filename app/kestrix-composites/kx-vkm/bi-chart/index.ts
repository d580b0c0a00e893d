import { Composite } from 'kxs/kxcomposite';
import { type ElementOf, element, list, object, type PropertiesOf } from 'kxs/kxelement';
import type { Values } from '../../../templates/record.ts';
import view from './view.html?raw';
import { BiChartViewModel } from './viewModel.ts';
import 'kxs/kxchart';
import 'kxs/kxselectsingle';
import './styles.css';

export type { DrillActionDetail } from '../../../reports/reportDrill.ts';

/**
 * Draws a report. It reads its properties when it comes into the page: another report, or other rows, need another element.
 * Its event tells which item the user wants to look into.
 */
export const biChart = element(
  'kx-vkm-bi-chart',
  {
    /** The values of the report's row. */
    props: object<Values>(),
    /** What there is to draw, by the roles of the report's configuration. */
    item: list(object<Values>()),
    /** What the report service tells of its columns. */
    columns: object<Values>(),
  },
  { events: { drillAction: { bubbles: true, cancelable: false } } },
);

export type BiChartProperties = PropertiesOf<typeof biChart>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-bi-chart': ElementOf<typeof biChart>;
  }
}

Composite.register(biChart.tag, { view, viewModel: BiChartViewModel, metadata: biChart.metadata });
