import { renderEmptyText as renderMessage } from '../../../plx/component/emptyText.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Chart } from '../chart.ts';

/** Says why there is no chart. */
export function renderEmptyText(chart: Chart, container: Container, space: Rectangle): void {
  const { emptyText, translations } = chart.getOptions();
  const text = emptyText ?? translations?.labelNoData;
  if (!text) return;
  const message = renderMessage(container, text, space, chart.getEventManager());
  message.setClassName('kx-chart-empty-text');
}
