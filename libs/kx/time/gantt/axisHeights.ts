import type { AxisKey } from '../axis/timeAxes.ts';
import type { TimeAxisSettings } from '../timeOptions.ts';

const axisNames: Readonly<Record<AxisKey, string>> = { majorAxis: 'major', minorAxis: 'minor' };
/** Space on each side of a label. */
const PADDING = 4;
const MIN_HEIGHT = 21;
const BORDER = 1;

function createBlock(className: string, text = ''): HTMLElement {
  const block = document.createElement('div');
  block.className = className;
  block.textContent = text;
  return block;
}

/** Measures how high the style sheets make an axis. The gantt's own classes can affect that. */
function measureHeight(key: AxisKey, element: Element | undefined): number {
  const host = createBlock(`${element?.className ?? ''} kx-gantt kx-plxbase`);
  Object.assign(host.style, { display: 'block', position: 'absolute', visibility: 'hidden' });
  const label = createBlock(`kx-gantt-${axisNames[key]}-axis-label`, 'FooBar');
  const axis = createBlock(`kx-gantt-${axisNames[key]}-axis`);
  host.append(label, axis);
  (element ?? document.body).append(host);
  const [labelHeight = 0, axisHeight = 0] = [label, axis].map(
    (block) => Number.parseInt(getComputedStyle(block).height, 10) || 0,
  );
  host.remove();
  return Math.max(labelHeight + 2 * PADDING, MIN_HEIGHT, axisHeight - BORDER) + BORDER;
}

/** Returns the height including borders, so that a table next to the gantt can have a header of the same height. */
export function getAxisHeight(
  key: AxisKey,
  settings: TimeAxisSettings | null | undefined,
  element: Element | undefined,
): number {
  return settings ? Math.max(measureHeight(key, element), settings.height ?? 0) : 0;
}
