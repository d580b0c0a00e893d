/*
 * Draws the message of a gantt without content, with one text for valid options that have no data
 * and another for invalid options. A missing translation gives an empty text instead of undefined.
 */
import { BaseComponent } from '../../../plx/component/baseComponent.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Gantt } from '../gantt.ts';
import { getStyleClass } from '../styleClasses.ts';

/** Says why there is nothing to see. */
export function renderEmptyText(gantt: Gantt, canvas: Container, bounds: Rectangle): Container {
  const { translations = {}, _statusMessageStyle: style } = gantt.getOptions();
  const { labelNoData = '', labelInvalidData = '' } = translations;
  const text = gantt.hasValidOptions() ? labelNoData : labelInvalidData;
  const node = BaseComponent.renderEmptyText(canvas, text, bounds, gantt.getEventManager(), style);
  node.setClassName(getStyleClass('nodata'));
  return node;
}
