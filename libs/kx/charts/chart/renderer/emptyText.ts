/*
 * Draws a centered-out message in the room of a chart that has nothing to plot, with the wording
 * taken from the options.
 */
import { renderEmptyText as renderMessage } from '../../../plx/component/emptyText.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { Chart } from '../chart.ts';

const STYLE = 'font-size: 14px; color: var(--ink-2, #4f546a);';

/** Shows a text in place of a chart without data. */
export function renderEmptyText(chart: Chart, container: Container, space: Rectangle): void {
  const { emptyText, translations } = chart.getOptions();
  // An empty string as `emptyText` turns the message off, because `??` falls back to the
  // translation only for null and undefined.
  const text = emptyText ?? translations?.labelNoData;
  if (!text) return;
  renderMessage(container, text, space, chart.getEventManager(), new CSSStyle(STYLE));
}
