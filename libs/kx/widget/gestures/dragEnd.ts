/**
 * Calls back once when a drag is over. Its source may be redrawn in the meantime: the end is then told to the old element alone, and by
 * some browsers not at all.
 */
export function awaitDragEnd(source: Element, end: (event: DragEvent) => void, signal: AbortSignal): void {
  source.addEventListener('dragend', (event) => event instanceof DragEvent && end(event), { signal });
  // Browsers tell of no mouse while it drags.
  const handleMouse = ({ buttons }: MouseEvent) => {
    if (buttons === 0 && !source.isConnected) end(new DragEvent('dragend'));
  };
  document.addEventListener('mousemove', handleMouse, { signal });
}
