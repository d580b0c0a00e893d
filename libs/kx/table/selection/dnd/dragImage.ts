import { copyAppearance } from '../../../widget/gestures/dragImage.ts';
import { tableClass } from '../../classes.ts';
import type { TableHost } from '../../host.ts';

const stateClasses = ['kx-selected', 'kx-focus', 'kx-focus-highlight', 'kx-hover', tableClass.active];

/** Only visible rows are added to the image, since thousands may be selected. */
function isInView({ top, bottom }: DOMRect, view: DOMRect): boolean {
  return bottom > view.top && top < view.bottom;
}

/** Shows copies of the dragged rows, arranged as in the table. The caller must remove the image from the document. */
export function makeRowsImage({ frame, parts }: TableHost, rows: readonly HTMLElement[]) {
  const view = parts.layout.scroller.getBoundingClientRect();
  const visibleRows = rows
    .map((row) => ({ row, box: row.getBoundingClientRect() }))
    .filter(({ box }) => isInView(box, view));
  const [first] = visibleRows;
  const corner = { left: frame.table.getBoundingClientRect().left, top: first?.box.top ?? 0 };
  const image = document.createElement('div');
  image.className = tableClass.containerDragImage;
  for (const { row, box } of visibleRows) {
    const copy = copyAppearance(row);
    for (const element of [copy, ...copy.querySelectorAll('*')]) element.classList.remove(...stateClasses);
    copy.classList.add(tableClass.rowDragImage);
    const [top, width] = [`${box.top - corner.top}px`, `${box.width}px`];
    // The image has its own background.
    const style = { background: '', boxShadow: '' };
    Object.assign(copy.style, { ...style, position: 'absolute', top, width });
    for (const cell of copy.children) if (cell instanceof HTMLElement) cell.style.background = '';
    image.append(copy);
  }
  const bottom = visibleRows.at(-1)?.box.bottom ?? corner.top;
  image.style.inlineSize = `${first?.box.width ?? 0}px`;
  image.style.blockSize = `${bottom - corner.top}px`;
  document.body.append(image);
  return { image, corner };
}
