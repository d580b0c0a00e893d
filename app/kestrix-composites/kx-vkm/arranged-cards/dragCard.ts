/** Pixels: a press that moves less is a tap. */
const slack = 6;
/** Within this distance of the window's upper or lower edge, the page scrolls along. */
const edge = 120;
/** Pixels a frame, at the very edge. */
const speed = 14;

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
  let pointer = press.clientY;
  let place: number | undefined;
  let frame = 0;

  /** Which way a row makes room: each does once the carried one covers half of it. */
  const giveWay = (other: HTMLElement, at: number, top: number) => {
    const middle = other.offsetTop + other.offsetHeight / 2;
    if (at < from) return top < middle ? 1 : 0;
    return at > from && top + row.offsetHeight > middle ? -1 : 0;
  };

  const draw = () => {
    const pull = Math.max(0, pointer - innerHeight + edge) - Math.max(0, edge - pointer);
    scrollBy(0, (Math.min(edge, Math.max(-edge, pull)) / edge) * speed);
    const shift = Math.min(lowest, Math.max(highest, pointer + scrollY - start));
    const ways: number[] = rows.map((other, at) => giveWay(other, at, row.offsetTop + shift));
    for (const [at, other] of rows.entries())
      other.style.translate = `0 ${at === from ? shift : (ways[at] ?? 0) * room}px`;
    place = ways.reduce((sum, way) => sum - way, from);
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(draw);
  };

  const listeners = new AbortController();
  const end = () => {
    listeners.abort();
    cancelAnimationFrame(frame);
    row.classList.remove('arranged-cards-carried');
    for (const other of rows) other.style.removeProperty('translate');
  };
  const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', listener: (event: PointerEvent) => void) =>
    document.addEventListener(type, (event) => event.pointerId === press.pointerId && listener(event), {
      signal: listeners.signal,
    });

  on('pointermove', ({ clientY }) => {
    pointer = clientY;
    if (place !== undefined || Math.abs(pointer - press.clientY) < slack) return;
    // From now on the row has the pointer, so letting go is no click on the handle.
    row.setPointerCapture(press.pointerId);
    row.classList.add('arranged-cards-carried');
    draw();
  });
  on('pointerup', () => {
    if (place !== undefined) draw();
    end();
    if (place !== undefined) onDrop(place);
  });
  on('pointercancel', end);
  return end;
}
