import { EdgeScroll, followPointer, viewAround } from 'kxs/kxgestureutils';

/** Minimum movement of a drag, in pixels. Anything less is a tap. */
const minDragDistance = 6;
/** Distance from the window's upper or lower edge at which the page starts to scroll, in pixels. */
const scrollEdge = 120;

/**
 * Drags a row of a list with the pointer, while the other rows make room. The rows stay in place in the DOM until the
 * drop, since a row that moves there would lose the pointer.
 * Calls `onDrop` with the row's new index, unless the user only tapped. Returns a function that ends the drag.
 */
export function dragCard(press: PointerEvent, row: HTMLElement, onDrop: (index: number) => void): () => void {
  const rows = [...(row.parentElement?.children ?? [])].filter((child) => child instanceof HTMLElement);
  const startIndex = rows.indexOf(row);
  const rowDistance = row.offsetHeight + Number.parseFloat(getComputedStyle(row.parentElement ?? row).rowGap);
  const last = rows.at(-1) ?? row;
  const minShift = (rows[0] ?? row).offsetTop - row.offsetTop;
  const maxShift = last.offsetTop + last.offsetHeight - row.offsetTop - row.offsetHeight;
  const start = press.clientY + scrollY;
  let index: number | undefined;

  /**
   * Returns the direction in which a row makes room: 1 is down, -1 is up, 0 is none. A row moves when the dragged row
   * covers half of it.
   */
  const shiftDirection = (other: HTMLElement, otherIndex: number, top: number) => {
    const middle = other.offsetTop + other.offsetHeight / 2;
    if (otherIndex < startIndex) return top < middle ? 1 : 0;
    return otherIndex > startIndex && top + row.offsetHeight > middle ? -1 : 0;
  };

  const draw = ({ clientY }: PointerEvent) => {
    const shift = Math.min(maxShift, Math.max(minShift, clientY + scrollY - start));
    const directions: number[] = rows.map((other, rowIndex) => shiftDirection(other, rowIndex, row.offsetTop + shift));
    for (const [rowIndex, other] of rows.entries())
      other.style.translate = `0 ${rowIndex === startIndex ? shift : (directions[rowIndex] ?? 0) * rowDistance}px`;
    index = directions.reduce((sum, direction) => sum - direction, startIndex);
  };

  const edgeScroll = new EdgeScroll(
    viewAround(() => row),
    draw,
    scrollEdge,
  );
  const move = (event: PointerEvent) => {
    if (index === undefined) {
      if (Math.abs(event.clientY - press.clientY) < minDragDistance) return;
      // The row captures the pointer from now on, so that releasing it doesn't click the handle.
      row.setPointerCapture(press.pointerId);
      row.classList.add('arranged-cards-carried');
    }
    draw(event);
    edgeScroll.move(event);
  };
  const end = (up?: PointerEvent) => {
    edgeScroll.stop();
    row.classList.remove('arranged-cards-carried');
    for (const other of rows) other.style.removeProperty('translate');
    if (up && index !== undefined) onDrop(index);
  };
  return followPointer(press, { move, end });
}
