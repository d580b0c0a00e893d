import { findUsedControl } from '../../kernel/dom/isFormFieldTarget.ts';
import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';

export const heightOf = ({ element }: TableRow): number => element.getBoundingClientRect().height;

/**
 * Whether a row is above the visible rows, or above the control that the user is using. What the user sees or uses then
 * has to stay in place when the height of the row changes. `growth` is the change of the rows above it.
 */
export function isAboveView({ frame, parts: { layout } }: TableHost, row: Element, growth = 0): boolean {
  const control = findUsedControl(frame.body);
  const { top: edge, bottom } = layout.visibleRange;
  const controlTop = control instanceof Element ? control.getBoundingClientRect().top : edge;
  if (control && controlTop > edge && controlTop < bottom)
    return (row.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING) > 0 && !row.contains(control);
  return layout.scrollTop > 0 && row.getBoundingClientRect().top - growth < edge - 1;
}

/**
 * Keeps the visible rows, or the control that the user is using, in place while rows above them grow. Custom elements
 * draw their content after the row is inserted. Call the returned function when the rows are complete.
 * `previousHeights` are those of the rows before they were drawn again.
 */
export function followGrowth(
  host: TableHost,
  drawn: readonly TableRow[],
  previousHeights = drawn.map(heightOf),
): () => void {
  const { layout } = host.parts;
  const heights = new Map(drawn.map(({ element }, at) => [element, previousHeights[at] ?? 0]));
  const update = () => {
    let growth = 0;
    for (const [row, previousHeight] of heights) {
      const { height } = row.getBoundingClientRect();
      const change = height - previousHeight;
      if (change !== 0 && isAboveView(host, row, growth)) growth += change;
      heights.set(row, height);
    }
    if (Math.abs(growth) >= 1) layout.scrollBy(growth);
  };
  const observer = new ResizeObserver(update);
  for (const row of heights.keys()) observer.observe(row);
  return () => {
    observer.disconnect();
    update();
  };
}

/**
 * Gives rows that were drawn again their previous heights until their custom elements have drawn their content.
 * Otherwise the rows below would move up and down again. Call the returned function when the rows are complete.
 */
export function holdHeights(drawn: readonly TableRow[], previousHeights: readonly number[]): () => void {
  const styles = drawn.map(({ element: { style } }) => ({ style, minBlockSize: style.minBlockSize }));
  for (const [at, { style }] of styles.entries()) style.minBlockSize = `${previousHeights[at]}px`;
  return () => {
    for (const { style, minBlockSize } of styles) style.minBlockSize = minBlockSize;
  };
}
