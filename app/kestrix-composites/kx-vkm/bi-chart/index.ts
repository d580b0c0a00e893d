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
 * Draws a report. Reads its properties when it's added to the page, so another report or other rows need a new element.
 * Emits "drillAction" with the item that the user wants to drill into.
 */
export const biChart = element(
  'kx-vkm-bi-chart',
  {
    /** Values of the report's row. */
    props: object<Values>(),
    /** Data to draw, by the roles in the report's configuration. */
    item: list(object<Values>()),
    /** Descriptions of the columns from the report service. */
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
