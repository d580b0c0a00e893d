import { EdgeScroll, followPointer, viewAround } from 'kxs/kxgestureutils';

/** Pixels: a press that moves less is a tap. */
const slack = 6;
/** Within this distance of the window's upper or lower edge, the page scrolls along. */
const edge = 120;

/**
 * Lets a pointer carry a row of a list, while the others make room. Rows are only shifted meanwhile: one that changed its
 * place in the page would lose the pointer. Tells the place where it was dropped, unless it was tapped. Returns a function
 * that ends it.
 */
export function dragCard(press: PointerEvent, row: HTMLElement, onDrop: (place: number) => void): () => void {
  const rows = [...(row.parentElement?.children ?? [])].filter((child) => child instanceof HTMLElement);
  const from = rows.indexOf(row);
  const room = row.offsetHeight + Number.parseFloat(getComputedStyle(row.parentElement ?? row).rowGap);
  const last = rows.at(-1) ?? row;
  const highest = (rows[0] ?? row).offsetTop - row.offsetTop;
  const lowest = last.offsetTop + last.offsetHeight - row.offsetTop - row.offsetHeight;
  const start = press.clientY + scrollY;
  let place: number | undefined;

  /** Which way a row makes room: each does once the carried one covers half of it. */
  const giveWay = (other: HTMLElement, at: number, top: number) => {
    const middle = other.offsetTop + other.offsetHeight / 2;
    if (at < from) return top < middle ? 1 : 0;
    return at > from && top + row.offsetHeight > middle ? -1 : 0;
  };

  const draw = ({ clientY }: PointerEvent) => {
    const shift = Math.min(lowest, Math.max(highest, clientY + scrollY - start));
    const ways: number[] = rows.map((other, at) => giveWay(other, at, row.offsetTop + shift));
    for (const [at, other] of rows.entries())
      other.style.translate = `0 ${at === from ? shift : (ways[at] ?? 0) * room}px`;
    place = ways.reduce((sum, way) => sum - way, from);
  };

  const edges = new EdgeScroll(
    viewAround(() => row),
    draw,
    edge,
  );
  const move = (event: PointerEvent) => {
    if (place === undefined) {
      if (Math.abs(event.clientY - press.clientY) < slack) return;
      // From now on the row has the pointer, so letting go is no click on the handle.
      row.setPointerCapture(press.pointerId);
      row.classList.add('arranged-cards-carried');
    }
    draw(event);
    edges.move(event);
  };
  const end = (up?: PointerEvent) => {
    edges.stop();
    row.classList.remove('arranged-cards-carried');
    for (const other of rows) other.style.removeProperty('translate');
    if (up && place !== undefined) onDrop(place);
  };
  return followPointer(press, { move, end });
}
