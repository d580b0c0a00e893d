import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Chart } from '../chart.ts';

export { renderDataCursor } from './dataCursor.ts';
export { positionDragButtons } from './dragButtons.ts';
export { _setEventHandlers } from './pointerHandlers.ts';

/** Draws the whole chart. */
export function render(_chart: Chart, _container: Container, _space: Rectangle): void {}

/** Draws only what a change of the viewport changes. */
export function rerenderAxisAndPlotArea(_chart: Chart, _container: Container): void {}
